// An attempt that has no report: its current question, or the note that it was abandoned.

import { joinMeta } from '../../core/values/labels';
import { html, type Markup } from '../../core/markup';
import type { AssessmentAttempt, AssessmentQuestion } from './attempt';

/**
 * Draws an attempt that has no report, either its current question or the note that it was
 * stopped. Everything shown follows from the saved answers and marks of the question, so nothing
 * is remembered here between redraws. The same fields decide which options are open, whether the
 * recording may be played and what the status line says, so a change to the rules of hearing has
 * to be made in each of them. During a hearing, other code writes to the audio elements drawn
 * here.
 */
const UNSURE = 'unsure';

/**
 * An attempt without planned numbers began under earlier rules and gets a note instead of counts.
 * Missing progress counts as 0 answered.
 */
const domainProgress = ({ planned, progress }: AssessmentAttempt): string => {
  if (!planned) return '这是原版本未完成记录，将保留开始时的题量与规则。';
  const [heard, read] = [progress?.listening.answered ?? 0, progress?.reading.answered ?? 0];
  return `听力 ${heard} / ${planned.listening} · 文字理解 ${read} / ${planned.reading}`;
};

/** A listening question takes one answer after each of its two hearings. */
const takesAnswer = ({ domain, heard, firstSelected, replayedSinceFirst, supportedSelected }: AssessmentQuestion) =>
  domain === 'reading' || (heard && (firstSelected === null || (replayedSinceFirst && supportedSelected === null)));

const optionButtons = (question: AssessmentQuestion): Markup[] => {
  const { domain, options, firstSelected, supportedSelected } = question;
  // This choice is added here and not sent among the options, so its id must not be used by a real
  // one.
  const unsure = { id: UNSURE, text: domain === 'listening' ? '不确定 / 没听懂' : '不确定 / 没读懂' };
  return [...options, unsure].map(({ id, text }) => {
    // An option chosen after both hearings carries both labels, joined by "、". While an answer is
    // null it matches no id, so nothing is marked.
    const chosen = [id === firstSelected && '首听', id === supportedSelected && '复听'].filter(Boolean).join('、');
    return html`
      <button type="button" data-assessment-option="${id}" ${chosen && html`aria-pressed="true"`}
        ${!takesAnswer(question) && 'disabled'}>${text}${chosen && html`<small>${chosen}</small>`}</button>`;
  });
};

/**
 * Until the first answer, the learner can mark the question as familiar. After it, that box gives
 * way to the locked answer and the button for the next question.
 */
const afterOptions = ({ options, firstSelected, supportedSelected, playing, familiar }: AssessmentQuestion): Markup => {
  if (firstSelected === null) {
    return html`
      <label class="v3-check">
        <input type="checkbox" data-assessment-familiar ${familiar && 'checked'}>
        <span>我之前见过这道题（不用于难度判断）</span>
      </label>`;
  }
  // The "unsure" answer is not among the options, so the search finds nothing and the fallback
  // names it. A full stop at the end is cut because the sentence adds its own.
  const chosen = options.find(({ id }) => id === firstSelected)?.text.replace(/\.$/, '') ?? '不确定';
  // The tabindex lets the drawing code put the focus here when no option can be answered. The next
  // button stays disabled while a hearing is unclosed.
  return html`
    <p class="v3-assessment-locked" tabindex="-1">首听答案已保存并锁定：${chosen}。${supportedSelected !== null && '复听答案已单独保存。'}</p>
    <button type="button" class="v3-primary" data-assessment-next ${playing && 'disabled'}>下一题</button>`;
};

/**
 * The first match wins. An unclosed hearing comes before all else, since it has to be recovered
 * first; the last line tells a second hearing that awaits its answer from a finished question.
 */
const restingStatus = (question: AssessmentQuestion): string => {
  const { playing, heard, firstSelected, supportedSelected, replayedSinceFirst, canReplay } = question;
  if (playing) return '上次播放未结束，请恢复后重试。';
  if (!heard) return '准备好后点击播放。';
  if (firstSelected === null) return '已听完，可以作答。';
  if (canReplay) return '可以再听一次。';
  return replayedSinceFirst && supportedSelected === null ? '已复听，可以再答一次。' : '本题已作答。';
};

const startAssessmentAudioControls = (question: AssessmentQuestion): Markup => {
  const { firstSelected, supportedSelected, playing, heard, canReplay, interrupted } = question;
  const isAnswered = firstSelected !== null;
  // Before the first answer one hearing uses the button up; after it, canReplay decides. So a
  // question that was heard but not answered cannot be played again, while an answered one with
  // canReplay can. A second answer or an unclosed hearing closes it in any case.
  const isSpent = playing || supportedSelected !== null || (isAnswered ? !canReplay : heard);
  // The progress bar stays hidden, with placeholder values, until the duration of the recording is
  // known.
  return html`
    <section class="v3-assessment-audio">
      <button type="button" class="${isAnswered ? 'v3-secondary' : 'v3-primary'}" data-assessment-play
        ${isSpent && 'disabled'}>${isAnswered ? '再听一次' : '播放原声'}</button>
      <button type="button" class="v3-link"
        data-assessment-unavailable>${isAnswered ? '保留首听并继续' : '声音故障，跳过本题'}</button>
      <p data-audio-status role="status">${restingStatus(question)}</p>
      <progress data-audio-progress aria-label="音频播放进度" max="1" value="0" hidden></progress>
      <p data-audio-timing></p>
      ${playing && html`<button type="button" class="v3-secondary" data-assessment-interrupt>恢复中断播放</button>`}
    </section>
    ${interrupted && html`<p class="v3-assessment-note">本题播放发生中断，会保留练习记录，不用于首听难度判断。</p>`}`;
};

export const questionView = (
  attempt: AssessmentAttempt,
  question: AssessmentQuestion,
  profileRevision?: number,
): Markup => {
  // The attempt keeps the revision of the profile it began with. If that differs from the current
  // one, or no profile is given, the note about updated details appears.
  const { answered, maximum, planned, profileSnapshot, coverageNotice } = attempt;
  const isListening = question.domain === 'listening';
  return html`
    <section class="v3-assessment-question" data-assessment-question="${question.id}">
      <header>
        <h1>${isListening ? '听一听' : '读一读'}</h1>
        <span>已完成 ${answered} / ${maximum} 题${!planned && '（原版本上限）'}</span>
      </header>
      <progress class="v3-assessment-progress" max="${maximum}" value="${answered}" aria-label="测评进度"></progress>
      <p data-assessment-domain-progress>${domainProgress(attempt)}</p>
      <p>${joinMeta([profileSnapshot?.name, question.bandLabel])}</p>
      <p>起点会随答题调整；这不是最终等级。</p>
      ${coverageNotice && html`<p class="v3-assessment-note" data-assessment-coverage role="status">${coverageNotice}</p>`}
      ${
        attempt.profileRevision !== profileRevision &&
        html`<p class="v3-assessment-note">资料已更新。本次保留开始时的资料和答案；下次新测评采用更新后的资料。</p>`
      }
      ${isListening && startAssessmentAudioControls(question)}
      ${!isListening && question.passage && html`<blockquote class="v3-reading-passage" lang="en">${question.passage}</blockquote>`}
      <h2 tabindex="-1">${question.prompt}</h2>
      ${optionButtons(question)}
      ${afterOptions(question)}
      <button type="button" class="v3-link" data-route="home">暂停，稍后继续</button>
    </section>`;
};

/**
 * Shows the count of answers only. The button leads back to the start page of the assessment, not
 * into this attempt.
 */
export const abandonedView = ({ answered }: AssessmentAttempt): Markup => html`
  <section class="v3-assessment-card v3-assessment-stopped">
    <h1>这次测评已中止</h1>
    <p>已完成 ${answered} 题，原答案与资料仍保留。此记录不会生成新评分或替换已完成报告。</p>
    <button type="button" class="v3-primary" data-assessment-home>返回测评，继续当前进度</button>
  </section>`;
