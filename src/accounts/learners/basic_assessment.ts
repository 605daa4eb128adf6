// A learner's attempts at the basic reading assessment, as the server sends them and the learners space shows them.

import { fullMomentLabel } from '../../core/values/device_days';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { asList, asNumber, asRecord, asText, asTexts, isRecord, type JsonRecord } from '../../core/values/outside';
import { ownerLink } from './owner_link';

/**
 * Members are picked one by one, so whatever else the server sends is left behind. `readAttempt`
 * calls this for finished attempts too.
 */
const readQuestion = ({ id, dimension, passage, prompt, options }: JsonRecord) => ({
  id: asText(id),
  dimension: asText(dimension),
  passage: asText(passage),
  prompt: asText(prompt),
  options: asTexts(options),
});

/**
 * Serves the result as a whole as well as each score within `domainScores`.
 */
const readScore = ({ correct, total }: JsonRecord) => ({ correct: asNumber(correct), total: asNumber(total) });

/**
 * Entries of `domainScores` that are not records are dropped before their members are read.
 */
const readResult = (result: JsonRecord) => ({
  ...readScore(result),
  recommendedStage: asText(result.recommendedStage),
  /** Shown as the server gives it. */
  confidence: typeof result.confidence === 'number' ? String(result.confidence) : asText(result.confidence),
  evidenceNote: asText(result.evidenceNote),
  retestHint: asText(result.retestHint),
  domainScores: asList(result.domainScores)
    .filter(isRecord)
    .map((score) => ({ ...readScore(score), dimension: asText(score.dimension) })),
});

/**
 * Only a real `true` counts as complete; 1 or 'true' would still lead to the question. Question
 * and result are both read in either state, and `quizView` picks the one to show.
 */
export const readAttempt = (reply: JsonRecord) => ({
  id: asText(reply.id),
  revision: asNumber(reply.revision),
  complete: reply.complete === true,
  answered: asNumber(reply.answered),
  totalPlanned: asNumber(reply.totalPlanned),
  question: readQuestion(asRecord(reply.question)),
  result: readResult(asRecord(reply.result)),
});

/**
 * Follows from what the reader returns, so a member added there is known to the views at once.
 */
export type BasicAssessmentAttempt = ReturnType<typeof readAttempt>;

const introduction = (learner: string) => html`
  <p>先核对学习者基础资料，再由答题选择后续难度，不需要选择原系统或 S 阶段。</p>
  <div class="v3-learner-actions">
    ${ownerLink('assessment-entry', learner, '进入统一测评 →')}
    ${ownerLink('learner-info', learner, '完善 / 修改资料 →')}
  </div>`;

/**
 * Its button carries no value, because `leaveAttempt` only clears the attempt on show and sends
 * nothing.
 */
const resultView = ({ result }: BasicAssessmentAttempt) => html`
  <h3>文字理解结果 · ${result.recommendedStage}</h3>
  <p>${result.correct} / ${result.total} 题 · 原算法参考值 ${result.confidence}（未校准）</p>
  <p>${result.evidenceNote}</p>
  ${result.domainScores.map(({ dimension, correct, total }) => html`<p>${dimension}：${correct} / ${total}</p>`)}
  <p>${result.retestHint}</p>
  <p>暂时没有通过适龄、授权及配套审核的计划素材，可以继续自由浏览或复习。</p>
  <button type="button" class="v3-secondary" data-learner-action="leaveAttempt">另开一次测评（保留历史）</button>`;

/**
 * The learners space finds the action by `data-learner-action` and hands it the button's `value`.
 * The label is only for reading, so it may differ from the value, as it does in the history.
 */
const choice = (action: string, value: string, label: string) =>
  html`<button type="button" class="v3-secondary" data-learner-action="${action}" value="${value}">${label}</button>`;

/**
 * Each option is both value and label, so the answer goes out as the option's text and not as its
 * position. An empty passage leaves no empty quotation behind.
 */
const questionView = ({ answered, totalPlanned, question }: BasicAssessmentAttempt) => html`
  <p>已完成 ${answered} 题 · 当前预计 ${totalPlanned} 题</p>
  <p>${question.dimension} · 文字题</p>
  ${question.passage && html`<blockquote>${question.passage}</blockquote>`}
  <h3>${question.prompt}</h3>
  ${question.options.map((option) => choice('answer', option, option))}
  <p>提交后答案锁定；中断后可从原题包恢复。</p>`;

/** No attempt begins here: without one on show, the learner is sent to the unified assessment. */
export const quizView = (attempt: BasicAssessmentAttempt | undefined, learner: string): Markup => {
  // Has to come first, since `complete` cannot be read without an attempt.
  if (!attempt) return introduction(learner);
  return attempt.complete ? resultView(attempt) : questionView(attempt);
};

/**
 * The button's value is the attempt's id, which `readAttempt` sends back to open it.
 */
const historyRow = ({ id, createdAt, complete, packVersion }: JsonRecord): Markup => {
  const began = fullMomentLabel(asText(createdAt));
  return choice('readAttempt', asText(id), `${began} · ${complete ? '已完成' : '待继续'} · ${asText(packVersion)}`);
};

/**
 * Whatever is not a record is dropped before the rows are counted, so a list of nothing else also
 * shows the message for an empty history.
 */
export const attemptHistoryView = ({ attempts }: JsonRecord): MarkupValue => {
  const rows = asList(attempts).filter(isRecord);
  return rows.length > 0 ? rows.map(historyRow) : html`<p>暂无测评</p>`;
};
