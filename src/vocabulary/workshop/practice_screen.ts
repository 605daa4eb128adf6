// A running set: its header, the cards around its questions, and the steps from one card to the next.

import { joinMeta } from '../../core/values/labels';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { speakOfCard } from '../card_voice';
import type { Collection } from '../collection';
import { belowWord, cat, link, primary, secondary, statusLine, unreadWords, workshopAction } from '../pieces';
import { MODES2 } from '../rules/practice_records';
import type { PracticeQuestion } from '../rules/questions';
import type { WordRow } from '../rules/word_rows';
import { saveChallenge } from './answers';
import { questionCard } from './question_card';
import {
  asksForChoice,
  currentWordId,
  emptyDraft,
  isIndependent,
  type Purpose,
  type WordWorkshopSession,
  type WorkshopResult,
} from './session';
import { continueToday, isReviewed, setLabel, todaySelection } from './sets';
import {
  collectionOf,
  persist,
  putSetAside,
  showFailure,
  stop,
  type Workshop,
  type WorkshopCommands,
} from './workshop_state';

/**
 * The position in this array is the step number that practiceHeader passes to stepIndicator, so a
 * change of order here has to be made there too.
 */
const STEPS = ['看懂', '听辨', '回忆'];

/**
 * Players are counted from 0 in the question and from 1 on the screen. Both optional parts are
 * compared with undefined because 0 is a real value for each: player 0 is shown as 1, and a retry
 * of the question at index 0 has retryOf 0.
 */
const questionTitle = ({ mode, retryOf, player }: PracticeQuestion): string =>
  joinMeta([player !== undefined && `玩家 ${player + 1}`, retryOf !== undefined && '再试一次', MODES2[mode].label]);

const stepIndicator = (current: number): Markup[] =>
  STEPS.map(
    (step, index) =>
      html`${index > 0 && html`<i aria-hidden="true">›</i>`}<span
        ${index === current && html`aria-current="step"`}>${index + 1} ${step}</span>`,
  );

// The study-time meter counts word study while there is an element with the class `vw-training-head`.
const practiceHeader = ({ stage, ids, studyPos, questions, pos }: WordWorkshopSession): Markup => {
  // During study the question is left undefined, although the set already holds its questions, and
  // that one value switches the title, the counter and the step below.
  const question = stage === 'study' ? undefined : questions[pos];
  // Here `done` counts what is finished, so the bar and the text differ by one: at the third of
  // ten questions pos is 2, the text reads 3/10 and the bar stands at 2.
  const [done, total] = question ? [pos, questions.length] : [studyPos, ids.length];
  // Study is step 0, a question with options is step 1, and the other modes, which want the word
  // from the learner, are step 2.
  const step = question ? (asksForChoice(question) ? 1 : 2) : 0;
  return html`
    <header class="ws-head vw-training-head">
      ${workshopAction('pause', '‹', { look: 'v3-header-back', label: '暂存并返回单词首页' })}
      <h1>${question ? questionTitle(question) : '语境学词'}</h1>
      <span>${done + 1}/${total}</span>
      <p aria-label="学习步骤">${stepIndicator(step)}</p>
      <progress max="${total}" value="${done}" aria-label="练习进度"></progress>
    </header>`;
};

/**
 * The test for the button's caption is the same as the one in the study-next command, so the
 * caption foretells whether another word or the practice follows.
 */
const studyCard = ({ host }: Workshop, { ids, studyPos }: WordWorkshopSession, row: WordRow): Markup => html`
  <article class="ws-study">
    ${host.wordContent(row, { compact: true })}
    <p class="ws-guide">联系这句话，想一想怎么用</p>
    <div class="ws-kept"><span>✓ 已在词表</span>${workshopAction('note', row.note.note ? '查看笔记' : '＋ 添加笔记')}</div>
    <div class="ws-foot">
      ${workshopAction('study-next', studyPos + 1 < ids.length ? '认读完成，下一词' : '开始练习', belowWord)}
      ${workshopAction('hear', '再听一次', secondary)}
    </div>
  </article>`;

const noteCard = ({ host }: Workshop, row: WordRow): Markup => html`
  <article class="ws-note">
    <h2>给 <span lang="en">${row.card.term}</span> 记一笔</h2>
    ${host.notes(row)}${workshopAction('note-close', '返回词卡', link)}
  </article>`;

/** The id of the verdict. The button below it gets the focus, and a screen reader reads the verdict with it. */
const VERDICT = 'ws-verdict';

const verdicts = {
  self: { look: 'is-self', label: '已记下你的自检', caption: '自检不评分；后面的独立练习帮你确认。' },
  right: { look: 'is-correct', label: '答对了！再进步一点', caption: '这次表现已保存，到期后再检验记忆。' },
  helped: { look: 'is-correct', label: '借助提示完成', caption: '借助提示不算独立答对，稍后换顺序再试。' },
  wrong: { look: 'is-wrong', label: '找到薄弱点，就是进步', caption: '已记录这一项需要加强，稍后换顺序再试。' },
};

/** The learner's memory of a word is not changed by a game. */
const playCaptions: Partial<Record<Purpose, string>> = {
  duel: '本机对战只计分，不影响你的记忆进度。',
  challenge: '关卡成绩单独保存，不影响复习安排。',
};

/**
 * The order of the tests matters. A self-check comes first, so "self-yes" and "self-no" get the
 * same neutral verdict whatever `correct` says; a correct answer that is not independent falls
 * through to "helped".
 */
const verdictOn = (result: WorkshopResult) => {
  if (result.selfChecked) return verdicts.self;
  if (isIndependent(result)) return verdicts.right;
  return result.correct ? verdicts.helped : verdicts.wrong;
};

/**
 * Yields nothing for a correct result, nor for one without an answer, as the forgot command
 * records it. The language mark is left off for questions with options, since those options can be
 * Chinese. A question without its own answer shows the term instead.
 */
const comparison = (question: PracticeQuestion, { correct, answer }: WorkshopResult, term: string): MarkupValue =>
  !correct &&
  answer &&
  html`
    <dl>
      <div><dt>刚才的答案</dt><dd ${!asksForChoice(question) && html`lang="en"`}><s>${answer}</s></dd></div>
      <div><dt>正确答案</dt><dd ${!asksForChoice(question) && html`lang="en"`}>${question.answer ?? term}</dd></div>
    </dl>`;

/**
 * By the time this is shown the current answer is already among the results. With ten questions,
 * nine results still give "continue", and the tenth leads to the next set of today or to the
 * summary.
 */
const captionOfNext = ({ busy }: Workshop, session: WordWorkshopSession, words: Collection): string => {
  if (busy) return '正在准备…';
  if (session.results.length < session.questions.length) return '继续练习';
  // Today's selection is worked out only for a reviewed set; the others get an empty list, so
  // `next` is undefined and the summary is announced.
  const [next] = isReviewed(session) ? todaySelection(words, true).sets : [];
  return next ? `接着${setLabel(next)}` : '查看学习小结';
};

const feedbackCard = (
  workshop: Workshop,
  session: WordWorkshopSession,
  words: Collection,
  { result, row }: { result: WorkshopResult; row: WordRow },
) => {
  const { host, busy } = workshop;
  const { questions, purpose } = session;
  // In a duel or a challenge the caption from playCaptions replaces the one of the verdict; the
  // look and the label stay those of the verdict.
  const { look, label, caption } = verdictOn(result);
  const next = { ...primary, describedBy: VERDICT, disabled: busy };
  return html`
    <article class="ws-feedback ${look}">
      <header>${cat(result.correct ? 'proud' : 'hero')}<h2 id="${VERDICT}">${label}</h2></header>
      ${comparison(questions[result.index]!, result, row.card.term)}
      ${host.wordContent(row, { compact: true })}
      <p class="ws-guide">${playCaptions[purpose] ?? caption}</p>
      <div class="ws-foot">${workshopAction('next', captionOfNext(workshop, session, words), next)}</div>
    </article>`;
};

/**
 * Takes the number as it is shown, from 1, whereas `player` in a question starts at 0. The caller
 * adds the one.
 */
const handOverCard = (player: number): Markup => html`
  <section class="ws-turn" data-player="${player}">
    <strong class="ws-badge">${player}</strong>
    <h2>请交给玩家 ${player}</h2>
    <p>另一位伙伴先转过身，准备好了再看题目。</p>
    ${workshopAction('turn-ready', '我准备好了', primary)}${workshopAction('pause', '暂存返回', link)}
  </section>`;

const removedWord = (): Markup =>
  html`<h2>这个词暂不在当前词本</h2><p>其他学习记录仍然保留。可以暂存后重新同步词本。</p>`;

/** After a reload the set is there before the cards, which may also fail to load. */
const missingWordCard = ({ cardsReady, loading }: Collection): Markup => html`
  <section class="v3-empty ws-missing">
    ${cardsReady ? removedWord() : unreadWords(loading)}
    ${workshopAction('pause', '暂存返回', secondary)}${cardsReady && workshopAction('leave', '结束这组', secondary)}
  </section>`;

const currentCard = (workshop: Workshop, session: WordWorkshopSession, words: Collection, row: WordRow): Markup => {
  const { stage, questions, results, pos } = session;
  if (stage === 'study') return workshop.noteOpen ? noteCard(workshop, row) : studyCard(workshop, session, row);
  // An answer adds a result but does not move pos. A result at pos therefore means that the
  // question has just been answered, and its feedback is shown until nextQuestion moves on.
  const result = results[pos];
  return result
    ? feedbackCard(workshop, session, words, { result, row })
    : questionCard(workshop, questions[pos]!, row);
};

/** For a set that has not reached its report. Each step is a screen of its own, and begins at its top. */
export const practiceScreen = (workshop: Workshop, session: WordWorkshopSession, words: Collection): Markup => {
  const { purpose, turnReady, stage, studyPos, questions, results, pos } = session;
  // This comes before the word is looked up, so the first player's screen gives nothing away to
  // the second. nextQuestion clears turnReady, which brings the card back before every question of
  // a duel.
  if (purpose === 'duel' && !turnReady) return handOverCard((questions[pos]?.player ?? 0) + 1);
  const row = words.rowOf(currentWordId(session));
  if (!row) return missingWordCard(words);
  return html`
    <section class="ws-practice" data-step="${[stage, studyPos, pos, results.length, workshop.noteOpen].join()}">
      ${practiceHeader(session)}${currentCard(workshop, session, words, row)}${statusLine(workshop.message)}
    </section>`;
};

const hear = (workshop: Workshop): void => {
  const { session, host } = workshop;
  const row = session && collectionOf(workshop).rowOf(currentWordId(session));
  if (!row) return;
  // The flag falls before the sound starts and rises again when it ends. Both places go through
  // workshop.draft rather than a saved reference, because changeDraft puts a new object there
  // while the sound may still be playing.
  workshop.draft.heard = false;
  speakOfCard(row.card, row.card.term, {
    onEnd: () => {
      workshop.draft.heard = true;
      // The end of the sound comes after the command has returned, so the changed text has to be
      // drawn from here.
      host.render();
    },
    onError: (failure) => showFailure(workshop, failure),
  });
};

/** Moves the set on, and stores it. */
const step = (move: (session: WordWorkshopSession, workshop: Workshop) => void) => (workshop: Workshop) => {
  if (!workshop.session) return;
  // Whatever is running is stopped before the move, and the set is stored after it, so that what
  // is stored already has the new position.
  stop(workshop);
  move(workshop.session, workshop);
  persist(workshop);
};

const nextQuestion = step((session, workshop) => {
  // The position is taken from the number of results, not counted up. After three answers it
  // becomes 3, the fourth question, and a second call without a new answer leaves it there.
  session.pos = session.results.length;
  session.turnReady = false;
  session.hint = false;
  // The selected option, the picked tiles and the typed text belong to the old question and would
  // otherwise appear in the next one.
  workshop.draft = emptyDraft();
  if (session.pos < session.questions.length) return;
  // Reached only when each question has its result. The stage changes before the save, so a failed
  // save still leads to the report, which offers to try again.
  session.stage = 'report';
  if (!saveChallenge(workshop)) workshop.message = '关卡成绩未能保存，已有答题草稿保留。';
});

export const practiceCommands: WorkshopCommands = {
  pause: putSetAside,
  hear,
  // The flag belongs to the workshop and not to the session, and neither of these two commands
  // stores anything.
  note: (workshop) => (workshop.noteOpen = true),
  'note-close': (workshop) => (workshop.noteOpen = false),
  'turn-ready': step((session) => (session.turnReady = true)),
  'study-next': step((session, workshop) => {
    // Without this the next word would open with its note card instead of its study card.
    workshop.noteOpen = false;
    workshop.draft = emptyDraft();
    // With three words studyPos goes 0, 1, 2. The next press changes the stage and leaves studyPos
    // at 2, so it does not run past the last word.
    if (session.studyPos + 1 < session.ids.length) session.studyPos += 1;
    else session.stage = 'practice';
  }),
  next: async (workshop) => {
    const { session, host } = workshop;
    if (session && isReviewed(session)) {
      await continueToday(workshop, session);
      // During the wait another set may have taken the place of this one. Moving on then would
      // skip a question of the new set, so the step is taken only if the session is still the same
      // object.
      if (workshop.session !== session) return;
      nextQuestion(workshop);
      host.render();
    } else nextQuestion(workshop);
  },
};
