// What the steps without a task show below the picture: the goals, the review, and the episodes to read along with.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import { isContinuousReadingPilot } from '../../catalogue/continuous/pilots';
import type { Course } from '../../catalogue/course';
import { focusQuietly } from '../../core/elements';
import { GOOD_FROM } from '../../core/learning/pronunciation';
import { html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { asNumber, asRecord, asText, asTexts } from '../../core/values/outside';
import { state } from '../../core/state';
import { getCurrentCues } from '../../player/learn/cues';
import { courseSummaries } from '../../player/learn/study_documents';
import { cardBasicMeaning } from '../../words/card_texts';
import { currentCourseWordCards } from '../../words/learn_page/word_panel';
import { lessonCueKey } from './anchors';
import { hardMarks } from './notes_and_marks';

/**
 * Stands in for the whole list when the study guide has no goals, and is never mixed with goals
 * from the guide.
 */
const USUAL_GOALS = [
  '首遍听懂主题，并尝试用自己的话复述。',
  '逐句回听不理解的部分，积累有用表达。',
  '听原声后开口跟读，对比并复习难句。默认目标可按自身水平调整。',
];

const pilotsView = (): Markup => {
  const pilots = state.courses.filter((course) => isContinuousReadingPilot(course));
  return html`
    <h3>选择连续跟读节目</h3>
    <p>只对已开放的试点节目提供连续跟读，进入课程后点击“开始连续跟读”。</p>
    ${pilots.map(
      (course) =>
        html`<button type="button" data-route="learn" data-course="${course.id}">${knownCourseTitle(course) || course.channel} →</button>`,
    )}
    ${pilots.length === 0 && html`<p>当前课程列表没有可用试点节目，请返回精听库刷新后重试。</p>`}`;
};

const goalsView = (course: Course): Markup => {
  const goals = asTexts(course.studyGuide?.learningGoals);
  return html`
    <h3>本集目标 · ${knownCourseTitle(course)}</h3>
    <p>${courseSummaries(course).zh}</p>
    <ul>${(goals.length > 0 ? goals : USUAL_GOALS).map((goal) => html`<li>${goal}</li>`)}</ul>`;
};

/**
 * Gives no button when the captions have no cue at that index. That covers captions that haven't
 * loaded, and the NaN and -1 that `savedSentences` passes for a sentence it can't place.
 */
const cueButton = (attribute: string, cueIndex: number, label: string): MarkupValue =>
  getCurrentCues()[cueIndex] && html`<button type="button" ${attribute}="${cueIndex}">${label}</button>`;

const savedSentences = (course: Course): Markup[] => {
  // Saved sentences have no fixed shape, so the text is taken from the first filled field of
  // three. A missing index becomes NaN rather than 0, which would play the first sentence.
  const saved = state.reviewSentences
    .map(asRecord)
    .filter(({ courseId }) => courseId === course.id)
    .map(({ cueIndex, sentence, en, text }) => ({ cueIndex: asNumber(cueIndex, NaN), text: sentence || en || text }));
  // Keeps the order of the cues, so a key's position in this list is its cue index.
  const cueKeys = getCurrentCues().map(lessonCueKey);
  // Leaves out a mark whose sentence is saved too. With a saved sentence at cue 4, a mark whose
  // key is also found at 4 is dropped, and the saved one stays.
  const marked = [...hardMarks(course)]
    .map(([key, mark]) => ({ cueIndex: cueKeys.indexOf(key), text: asRecord(mark).text }))
    .filter(({ cueIndex }) => !saved.some((sentence) => sentence.cueIndex === cueIndex));
  return [...saved, ...marked].map(
    ({ cueIndex, text }) =>
      html`<span lang="en">${asText(text) || '已保存句子'}</span>${cueButton('data-cue-play', cueIndex, '回听原句')}`,
  );
};

const savedWords = (course: Course): Markup[] =>
  currentCourseWordCards(course).map((card) => html`<b lang="en">${card.term || '词卡'}</b> ${cardBasicMeaning(card)}`);

/**
 * `flatMap` filters and renders in one pass: an empty array drops the record.
 */
const weakSentences = (course: Course): Markup[] =>
  state.pronunciationRecords.flatMap(({ courseId, cueIndex, sentence, latestScore, bestScore }) => {
    // The latest score outranks the best one, so a sentence that once got 90 and now gets 60 is
    // listed again. `??` keeps a score of 0, and a record with no score counts as 100, so that it
    // isn't called weak.
    const score = latestScore ?? bestScore ?? 100;
    if (courseId !== course.id || score >= GOOD_FROM) return [];
    return html`
      <span><span lang="en">${sentence || '跟读句子'}</span> · ${Math.round(score)} 分 </span>
      ${cueButton('data-cue-shadow', cueIndex, '再次跟读')}`;
  });

const reviewGroup = (title: string, items: Markup[], whenEmpty: string, line?: string): Markup => html`
  <h4>${title} · ${items.length}</h4>
  ${line && html`<p>${line}</p>`}
  ${items.length > 0 ? html`<ul>${items.map((item) => html`<li>${item}</li>`)}</ul>` : html`<p>${whenEmpty}</p>`}`;

const reviewView = (course: Course): Markup => html`
  <h3>复习本集内容</h3>
  ${reviewGroup('已保存句子', savedSentences(course), '本集暂无已保存句子。')}
  ${reviewGroup('本集词卡', savedWords(course), '本集暂无已保存词卡，可在“词句理解”中学习和收藏。')}
  ${reviewGroup(
    '待加强跟读',
    weakSentences(course),
    '暂无需要加强的评分记录；这不代表本集已全部掌握。',
    '这里展示本集最近评分低于 80 分的句子。',
  )}`;

/**
 * The keys decide where a step leads: `enterLearningMethodStep` shows a step found here below the
 * picture and otherwise opens shadowing or the dialog. Adding a step's id here therefore takes it
 * away from its dialog. `pilots` is no step and is reached by its own button.
 */
export const methodDetails = { pilots: pilotsView, 'goal-preview': goalsView, 'review-consolidation': reviewView };

/**
 * Needs the navigator on the page, and does nothing without it. Redrawing the navigator empties
 * and hides this area, so a caller that does both must redraw first.
 */
export const showLearningMethodDetail = (kind: keyof typeof methodDetails, course: Course): void => {
  const host = document.querySelector<HTMLElement>('.lm-method__detail');
  if (!host) return;
  setMarkup(host, methodDetails[kind](course));
  // Must come before the next two calls, since a hidden element can neither take the focus nor be
  // scrolled to.
  host.hidden = false;
  focusQuietly(host);
  host.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
};
