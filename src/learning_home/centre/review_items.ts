// The due words and sentences themselves: the first of each as a preview, or a round of them.

import type { DueSentence } from '../../accounts/journal/journal_reviews';
import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { isOffered, type Course } from '../../catalogue/course';
import { timeLabel2 } from '../../core/values/labels';
import { coursesById, isCatalogAwaited, unlessAwaited } from '../../core/learning/courses';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { renderV4Icon } from '../../core/shell/icons';
import { state } from '../../core/state';
import { cardBasicMeaning, cardSentenceMeaning } from '../../words/card_texts';
import type { DueWord } from '../../vocabulary/rules/daily_practice';
import { CORE_COURSE } from '../../words/word_card';
import type { ReviewScopeModel } from './review_scope';

/**
 * The round is cut from the front of the list: 7 words give 5 cards and the hint, exactly 5 give
 * no hint. The hint in `wordRound` spells the number out, so both must change together.
 */
const WORDS_PER_ROUND = 5;
/**
 * Also written out in words, in the hint of `sentenceRound`.
 */
const SENTENCES_PER_ROUND = 10;

/** The current interface's catalogue has the Chinese titles, and the slow lessons that the legacy list lacks. */
export const findReviewCourse = (id: string): Course | undefined =>
  (state.v3Catalog && coursesById(state.v3Catalog).get(id)) ?? coursesById(state.courses).get(id);

const hint = (text: string): Markup => html`<p class="lc-hint">${text}</p>`;

/**
 * An empty id or CORE_COURSE is settled before the lookup, as there is no course to lead back to.
 * A course that is not found or not offered gets a text without a button. Otherwise
 * `data-resume="false"` makes `learningCourseRule` start the course over instead of going on.
 */
const reviewSource = (courseId = ''): MarkupValue => {
  if (!courseId || courseId === CORE_COURSE) return '未关联课程；词卡记录仍保留。';
  const course = findReviewCourse(courseId);
  if (!course || !isOffered(course)) return unlessAwaited('来源课程暂不可用，复习记录仍保留。');
  return html`来自 ${fullCourseTitle(course)}<button type="button" data-learning-course="${courseId}"
    data-resume="false">回到来源课程</button>`;
};

/**
 * Leaves out the meaning and the saved sentence, so that the preview gives no answer away. The
 * button carries no key: it starts a review, not this particular word.
 */
const wordPreview = ({ card }: DueWord, invitation: string): Markup => html`
  <article class="lc-word">
    <header><h3 lang="en">${card.term}</h3></header>
    <p>${invitation}</p>
    <p class="lc-source">${reviewSource(card.courseId)}</p>
    <button type="button" class="v3-secondary" data-review-start>练习词卡</button>
  </article>`;

/**
 * The grade travels as the key and result on the button. `comeback` is only a label and schedules
 * nothing, so its wording has to follow the scheduling rule.
 */
const gradeButton = (key: string, result: 'again' | 'good', verdict: string, comeback: string): Markup => html`
  <button type="button" data-review-result="${result}" data-review-key="${key}">
    <b>${verdict}</b><i> · </i><small>${comeback}</small>
  </button>`;

/** A disclosure, so that the learner can think first. */
const answer = (key: string, name: string, content: Markup): Markup => html`
  <details data-review-details="${key}">
    <summary>${name}</summary>
    <div>
      ${content}
      <div class="lc-grade">
        ${gradeButton(key, 'again', '没记住', '10分钟后')}${gradeButton(key, 'good', '记住了', '至少明天再练')}
      </div>
    </div>
  </details>`;

/**
 * Two ids with different jobs: `card.id` names the card to be spoken, `key` names the item to be
 * graded. The negative tabindex lets a script focus the task without making it a tab stop.
 */
const wordTask = ({ card, key }: DueWord): Markup => html`
  <article class="lc-word lt-task" data-word-card-id="${card.id}" tabindex="-1">
    <header>
      <h3 lang="en">${card.term}</h3>
      <button type="button" data-action="speakWordCardTerm"
        data-word-card-id="${card.id}">${renderV4Icon('volume')}听发音</button>
    </header>
    <p class="lc-source">${reviewSource(card.courseId)}</p>
    ${answer(
      key,
      '揭晓释义与原句',
      html`
        <p class="lc-meaning">${cardBasicMeaning(card) || '暂无释义'}</p>
        <p lang="en">${card.sentence}</p>
        <p>${cardSentenceMeaning(card)}</p>`,
    )}
  </article>`;

/** The source player only replays the sentence, so the learner grades it here. */
const replayedSentence = (course: Course, { key, start, text }: DueSentence): Markup => html`
  <article class="lc-word lt-task" tabindex="-1">
    <header>
      <h3>难句</h3>
      <button type="button" data-journal-replay="${key}">${renderV4Icon('volume')}回听原句</button>
    </header>
    <p>来自 ${fullCourseTitle(course)} · ${timeLabel2(start)}</p>
    ${answer(key, '揭晓原文', html`<p lang="en">${text}</p>`)}
  </article>`;

/** The learn page replays and grades a sentence, but knows only the courses of the legacy list. */
const sentenceTask = (sentence: DueSentence): Markup => {
  const { courseId, start, key } = sentence;
  // Looked up twice on purpose: `known` may come from either catalogue and supplies the title,
  // while `playable` must be in the legacy list, or the learn page could not open it.
  const known = findReviewCourse(courseId);
  const playable = coursesById(state.courses).get(courseId);
  // A course found only in the current catalogue is graded right here. A legacy course that is not
  // offered goes on to the text below instead.
  if (!playable && known && isOffered(known)) return replayedSentence(known, sentence);
  // False while the catalogue is awaited, so a course that may still arrive is not reported as
  // gone.
  const action =
    playable && isOffered(playable)
      ? html`
        <button type="button" data-journal-open="${key}" data-route="learn" data-course="${courseId}"
          data-start-at="${start}">回听并复习这句 →</button>`
      : !isCatalogAwaited() && html`<span>保留记录，待课程恢复后复习</span>`;
  return html`
    <article class="lc-sentence lt-task" tabindex="-1">
      <h3>${known ? fullCourseTitle(known) : unlessAwaited('课程暂不可用')}</h3>
      <p>难句 · 原片 ${timeLabel2(start)}</p>
      ${action}
    </article>`;
};

/**
 * `words` holds the due words followed by the new ones, `due` counts the former. With 3 due and 4
 * new, the heading says 3, the cards are the 3 due and 2 new, and the hint appears because 7 is
 * more than 5.
 */
const wordRound = (words: DueWord[], due: number): Markup => html`
  <section class="lc-words journal-word-review">
    <h2>${due > 0 ? `词卡复习 · ${due} 个到期` : '词卡复习'}</h2>
    <p>先回想词义，再揭晓原句；新收藏的词卡会进入本轮，收藏列表仍保留全部词卡。</p>
    ${words.slice(0, WORDS_PER_ROUND).map(wordTask)}
    ${words.length > WORDS_PER_ROUND && hint('本轮先练5个，完成后继续下一批。')}
  </section>`;

const sentenceRound = (sentences: DueSentence[]): Markup => html`
  <section class="lc-sentences">
    <h2>难句回听</h2>
    ${sentences.slice(0, SENTENCES_PER_ROUND).map(sentenceTask)}
    ${sentences.length > SENTENCES_PER_ROUND && hint('本轮先练10句，完成后展示下一批。')}
  </section>`;

/**
 * Due words must stay in front, since `wordRound` cuts from the front and new words would
 * otherwise push them out. With nothing to review both entries are false, and the caller has to
 * say so.
 */
export const reviewRound = ({ words, newWords, sentences }: ReviewScopeModel): MarkupValue => [
  words.length + newWords.length > 0 && wordRound([...words, ...newWords], words.length),
  sentences.length > 0 && sentenceRound(sentences),
];

/**
 * A new word stands in only when no word is due. The hint ignores new words: 1 due word, 1
 * sentence and 5 new words show no hint, as both due items are already visible.
 */
export const reviewPreview = ({ words, newWords, sentences }: ReviewScopeModel): MarkupValue => [
  words[0] && wordPreview(words[0], '到期词卡 · 先回想，再揭晓'),
  !words[0] && newWords[0] && wordPreview(newWords[0], '先回想，再揭晓'),
  sentences[0] && sentenceTask(sentences[0]),
  (words.length > 1 || sentences.length > 1) && hint('这里只预览首项；开始复习可继续全部到期任务。'),
];
