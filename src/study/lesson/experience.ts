// The short first lesson: hear a few sentences, check them, and say how hard they were.

import { journalFields, journalSet } from '../../accounts/journal/journal';
import { journalKey } from '../../accounts/journal/journal_rules';
import { knownCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { currentCourse } from '../../catalogue/legacy_library';
import type { ClickRule } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { asRecord, asText, hasKey } from '../../core/values/outside';
import { go } from '../../core/routing/router';
import { state } from '../../core/state';
import { cueRange } from '../../player/excerpt';
import { getCurrentCues, type LearnCue } from '../../player/learn/cues';
import { writeQuestion } from '../assistant';
import { playLessonExcerpt, stopLessonRange } from './excerpt';
import { journalStatusLine } from './task_panels';

/**
 * The longest cue still offered, measured from its start to `sourceEnd`. One of exactly 30 passes.
 */
const LONGEST_CUE = 30;

/**
 * Sentences for each length of lesson. Any other number of minutes gets a single sentence.
 */
const cuesByMinutes: Record<number, number> = { 10: 3, 20: 5 };

/**
 * The keys are saved in the journal as the learner's answer. If one were renamed, an earlier
 * rating would show neither a pressed button nor advice.
 */
export const feelings = {
  hard: { label: '有些吃力', advice: '下次可先选更短、语速更清晰的材料。' },
  fit: { label: '难度合适', advice: '可以继续当前材料，逐步增加练习。' },
  easy: { label: '比较轻松', advice: '下次可尝试同主题的更长材料。' },
};

/**
 * A sentence needs English text to check against and a range that can be played. A click on listen
 * can therefore rely on `cueRange` for the sentences chosen here.
 */
const suitsPractice = (cue: LearnCue): boolean =>
  cue.en !== '' && cueRange(cue) !== null && cue.sourceEnd - cue.start <= LONGEST_CUE;

/**
 * Filters before it counts, so an unsuitable cue takes no place. For 10 minutes, if only the first
 * cue is unsuitable, the lesson has the second to the fourth.
 */
export const experienceCues = (cues: readonly LearnCue[], minutes: number): LearnCue[] =>
  cues.filter(suitsPractice).slice(0, cuesByMinutes[minutes] ?? 1);

/**
 * `data-index` counts within this list, not within all cues of the course. Drawing and clicks both
 * have to go through it to mean the same sentence.
 */
const sentencesOf = (course: Course) => experienceCues(getCurrentCues(course), state.experiencePreferences.minutes);

const ratingKey = (course: Course): string => journalKey(course.id, 'experience', 'v1');

/**
 * Empty for a feeling that is not in the table, which includes a course not rated yet.
 */
const experienceAdvice = (feeling: string): string =>
  hasKey(feelings, feeling) ? `${feelings[feeling].advice}这是你的自评建议，不代表测评等级。` : '';

/**
 * The text sits in closed details, so the learner hears the sentence before reading it.
 */
const sentenceRow = ({ en, zh }: LearnCue, index: number): Markup => html`
  <li>
    <button type="button" data-experience-lesson="listen" data-index="${index}">听第 ${index + 1} 句原声</button>
    <details>
      <summary>核对原文</summary>
      <p lang="en">${en}</p><p>${zh}</p>
      <button type="button" data-experience-lesson="help" data-index="${index}">请 AI 解释这句</button>
    </details>
  </li>`;

const waitingLine = (): Markup => html`
  <p role="status">正在等待有效原字幕；未加载时不会用示例句子替代。</p>
  <button type="button" data-experience-lesson="refresh">刷新字幕状态</button>`;

/**
 * Gives false for a course other than the one in the short lesson, and this is also how the
 * section goes away after `exit`. Without usable sentences it shows a waiting line, and the rating
 * buttons are disabled.
 */
export const renderExperienceLesson = (course: Course): MarkupValue => {
  if (course.id !== state.experienceCourseId) return false;
  const sentences = sentencesOf(course);
  const ready = sentences.length > 0;
  const amount = ready ? ` ${sentences.length} 个句子` : '少量句子';
  // With no saved rating this is an empty string, so no button is pressed and the advice stays
  // blank.
  const felt = asText(asRecord(journalFields()[ratingKey(course)]?.value).feeling);
  return html`
    <section class="lt-experience" aria-label="短体验">
      <h2>短体验 · 先听，再核对</h2>
      <p>按约 ${state.experiencePreferences.minutes} 分钟安排${amount}。这是练习建议，不是定级或整课完成证明。</p>
      ${ready ? html`<ol>${sentences.map(sentenceRow)}</ol>` : waitingLine()}
      <div class="ws-fit" role="group" aria-label="练习后，你的感受是？（自评）">
        <p>练习后，你的感受是？（自评）</p>
        ${Object.entries(feelings).map(
          ([feeling, { label }]) => html`
            <button type="button" data-experience-lesson="feedback" data-value="${feeling}" data-difficulty="${feeling}"
              aria-pressed="${String(feeling === felt)}" ${!ready && 'disabled'}>${label}</button>`,
        )}
      </div>
      <p data-experience-result role="status">${experienceAdvice(felt)}</p>
      <p>${journalStatusLine()}</p>
      <button type="button" data-experience-lesson="exit">结束短体验，回到普通学习</button>
    </section>`;
};

/**
 * Does nothing where the page has no place for the lesson or no course is current.
 */
export const refreshExperienceLesson = (): void => {
  const host = document.querySelector('[data-experience-host]');
  const course = currentCourse();
  if (host && course) setMarkup(host, renderExperienceLesson(course));
};

/**
 * Saves the feeling together with the preferences it was given under, then changes the result line
 * and the buttons in place. If the journal does not take it, the line says so and the buttons keep
 * showing the earlier rating.
 */
const rate = (course: Course, feeling: string): void => {
  const saved = journalSet(ratingKey(course), { ...state.experiencePreferences, feeling, at: Date.now() });
  const result = saved ? experienceAdvice(feeling) : '自评暂未保存，请检查存储状态后重试。';
  showText(partOf(document, '[data-experience-result]'), result);
  if (!saved) return;
  for (const button of findAll(document, '[data-experience-lesson="feedback"]')) {
    showAttribute(button, 'aria-pressed', button.dataset.value === feeling);
  }
};

/**
 * The question is written before the route changes, because the assistant's page fills its box
 * from the stored text when it is drawn. It replaces whatever unsent question was there.
 */
const askAssistant = (course: Course, { en }: LearnCue): void => {
  stopLessonRange();
  writeQuestion(`请解释课程《${knownCourseTitle(course)}》中这句话的含义与听辨重点：${en}`);
  go('ai');
};

/**
 * The id has to be emptied before the refresh, since `renderExperienceLesson` compares it with the
 * course to decide whether to draw.
 */
const exit = (): void => {
  stopLessonRange();
  state.experienceCourseId = '';
  refreshExperienceLesson();
};

const handleExperienceLesson = ({ dataset: { experienceLesson: command, index, value = '' } }: HTMLElement): void => {
  const course = currentCourse();
  // Also ends here when no course is current or the lesson has been left, since undefined does not
  // equal the emptied id.
  if (course?.id !== state.experienceCourseId) return;
  // Buttons without an index give `NaN` and so no sentence. That is fine for refresh, exit and
  // feedback, while listen and help do nothing without one.
  const sentence = sentencesOf(course)[Number(index)];
  if (command === 'refresh') refreshExperienceLesson();
  if (command === 'exit') exit();
  if (command === 'feedback') rate(course, value);
  if (command === 'listen' && sentence) playLessonExcerpt(cueRange(sentence));
  if (command === 'help' && sentence) askAssistant(course, sentence);
};

export const experienceLessonRule: ClickRule = {
  name: 'experience-lesson',
  selector: '[data-experience-lesson]',
  act: handleExperienceLesson,
};
