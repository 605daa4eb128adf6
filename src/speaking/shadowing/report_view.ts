// The report of a round. It is drawn again as the scores come in.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import { dimensions } from '../../core/learning/pronunciation';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import {
  latestAttempts,
  practiceRecommendations,
  scoredAttempts,
  summarizeAttempts,
  type AttemptStatus,
  type PracticeAttempt,
  type PracticeSummary,
} from './attempts';
import type { ContinuousReadingSession } from './session';
import { wordingFor } from './wording';

/**
 * `scored` is excluded because such a row shows its number instead. The type forces a text for
 * each other status, including one added later.
 */
const statusLabels: Record<Exclude<AttemptStatus, 'scored'>, string> = {
  pending: '等待分析',
  assessing: '正在分析',
  failed: '评分失败',
  unscored: '未评分',
  silent: '未检测到声音',
  skipped: '已跳过',
};

/**
 * A score of 0 is shown as 0; the dash stands for a missing one.
 */
const scoreView = ({ scores }: PracticeSummary): Markup =>
  html`<div class="cr-score"><strong>${scores.overall ?? '—'}</strong><span>综合分</span></div>`;

const metricsView = ({ scores }: PracticeSummary): Markup => {
  // A dimension without a key in the scores is left out altogether, while one whose key is there
  // without a value gets a dash.
  const metrics = dimensions.map(
    ({ key, label }) => hasKey(scores, key) && html`<div><dt>${label}</dt><dd>${scores[key] ?? '—'}</dd></div>`,
  );
  return html`<dl class="cr-metrics">${metrics}</dl>`;
};

const unscoredView = ({ unavailable }: PracticeSummary): MarkupValue =>
  unavailable > 0 && html`<p class="cr-error">${unavailable} 句未获得评分，可在下方查看原因并重新练习。</p>`;

/**
 * `scoring` means that takes are still pending. It changes the explanation for an empty list and
 * locks the retry.
 */
const recommendationsView = (attempts: readonly PracticeAttempt[], scoring: boolean): Markup => {
  const recommendations = practiceRecommendations(attempts);
  const { length } = recommendations;
  const whyNone = scoring
    ? '等待分析完成后再生成重练建议。'
    : '本轮暂无低于80分的有效评分句；这不等于已经完全掌握，仍可在下方自主重练。';
  const entries = recommendations.map(
    ({ en, score, advice }) =>
      html`<article><b><span lang="en">${en}</span> · ${score}分</b><p>${advice}</p></article>`,
  );
  // Locked until scoring is over, because a retry closes the queue and the takes still waiting
  // would get no score. The number in the label is that of the sentences listed above it.
  const retry = html`
    <button type="button" class="v3-secondary cr-primary" data-cr="retry-weak"
      ${scoring && 'disabled'}>${scoring ? '分析完成后可重练' : `连续重练这${length}句`}</button>`;
  return html`
    <section class="cr-recommendations">
      <h3>下一步练什么</h3>
      <p>${length > 0 ? '优先重练以下句子，最多3句。建议来自本次有效评分，不是额外AI诊断。' : whyNone}</p>
      ${entries}${length > 0 && retry}
      <small>重练会开启新一轮录音与评分，沿用现有权限和额度；分数差仅供练习参考。</small>
    </section>`;
};

const comparisonsView = ({ attempts, previousScores }: ContinuousReadingSession): MarkupValue =>
  scoredAttempts(attempts).map(({ attempt, scores: { overall } }) => {
    // Scores of the previous round are matched by `cueIndex`, since a retry round holds fewer
    // sentences and their positions shift. The test is for undefined, so an earlier score of 0 is
    // still compared.
    const before = previousScores.get(attempt.cueIndex);
    if (before === undefined) return undefined;
    // Rounded to one decimal to hide binary remainders: from 78.9 to 81.3 gives 2.4, shown as
    // +2.4. A loss brings its own minus sign.
    const gain = Math.round((overall - before) * 10) / 10;
    const change = `上轮 ${before} → 本轮 ${overall}（${gain > 0 ? '+' : ''}${gain}）`;
    return html`<p class="cr-comparison"><span lang="en">${attempt.en}</span>：${change}</p>`;
  });

/**
 * The buttons carry `cueIndex`, the place in the subtitles, and not the row's place in the report.
 * `run.retry` looks sentences up by that number.
 */
const rowView = ({ cueIndex, en, status, result, error }: PracticeAttempt, inPlayer: boolean): Markup => {
  const practiseAlone = html`
    <button type="button" class="v3-cr-review-action" data-cr="practise-alone"
      data-v3-cr-assess="${cueIndex}">单句录音测评</button>`;
  return html`
    <article>
      <p lang="en">${en}</p>
      <b>${status === 'scored' ? `${result?.scores.overall} 分` : statusLabels[status]}</b>
      ${error && html`<small>${error}</small>`}
      <button type="button" data-cr="retry" data-index="${cueIndex}">重新练习</button>
      ${inPlayer && practiseAlone}
    </article>`;
};

export const reportView = (session: ContinuousReadingSession, inPlayer: boolean): Markup => {
  const { course, cues, attempts } = session;
  const wording = wordingFor(inPlayer);
  // The total comes from the sentences of the round, not from the attempts, so a round that was
  // ended early shows how much was left.
  const summary = summarizeAttempts(attempts, cues.length);
  const { completed, total, scored, pending } = summary;
  // At least one minute is shown: 20 seconds round to 0 and become 1, 90 seconds become 2.
  const minutes = Math.max(1, Math.round(session.elapsedMs / 60_000));
  const rows = latestAttempts(attempts).map((attempt) => rowView(attempt, inPlayer));
  // The heading calls the round complete when `index` has run past the last sentence, as the loop
  // in `run.ts` does before it finishes by itself. In the player the scores, advice and
  // comparisons are left out, and each row offers a single assessed practice instead.
  return html`
    <div class="cr-report">
      <p class="cr-eyebrow">${wording.reportTitle}</p>
      <h2>${session.index >= total ? '本轮练习完成' : '本次练习已结束'}</h2>
      <p class="cr-course">${knownCourseTitle(course)}</p>
      ${!inPlayer && scoreView(summary)}
      <p>已处理 ${completed} / ${total} 句 · 有效评分 ${scored} 句 · ${minutes} 分钟</p>
      ${!inPlayer && metricsView(summary)}
      <p role="status">${pending > 0 ? `还有 ${pending} 条录音正在分析，请保留此页面。` : wording.reportEnded}</p>
      ${!inPlayer && [unscoredView(summary), recommendationsView(attempts, pending > 0), comparisonsView(session)]}
      <h3>逐句记录</h3>
      <div class="cr-results">${rows.length > 0 ? rows : html`<p>本次尚未完成录音。</p>`}</div>
      <footer class="v3-sheet-foot">
        <button type="button" class="v3-primary cr-primary"
          data-cr="return">${pending > 0 ? '结束剩余分析并返回原片' : '返回原片'}</button>
      </footer>
      <p class="cr-privacy">${wording.reportPrivacy}</p>
    </div>`;
};
