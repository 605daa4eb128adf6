// The report of a start assessment. What was not measured is shown as missing, never as zero.

import {
  assessmentDomains,
  hasValidAnswers,
  isBand,
  isIntegerWithin,
  lacksBandCoverage,
  type AssessmentDomain,
  type AssessmentDomainResult,
  type AssessmentResult,
  type ItemEvidence,
} from '../../core/learning/assessment_result';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { chevron, icon2 } from '../../core/shell/icons';
import { practiceStartingPoint } from '../../plans/starting_point';
import { skillLabels } from '../recommendations/matching';

/**
 * Doubles as a signal: `domainNextStepText` compares the topic with it to learn whether a starting
 * point was confirmed.
 */
const UNCONFIRMED = '起点待复核';

/**
 * The four `when…` texts are the possible next steps, and `domainNextStepText` picks one of them.
 * `answerWord` goes before the learner's choice in the typical answers.
 */
const domainTexts = {
  listening: {
    caption: '首听表现',
    icon: 'headphones',
    answerWord: '首听',
    whenBelowRange: '先用有画面或字幕提示的短句练习，听后核对听到的关键词。',
    whenUnconfirmed: '先听一段未听过的短材料，听完复述一条信息，再用原句核对。',
    whenPlaced: '从这个难度试练。首遍听完先说一条信息，再用原句核对。',
    whenMissing: '先用试听检查声音，再补做听力。',
  },
  reading: {
    caption: '阅读表现',
    icon: 'book',
    answerWord: '阅读',
    whenBelowRange: '先读短句，划出人物和动作，再看看是哪一句支持你的答案。',
    whenUnconfirmed: '先选一段未读过的短文，读完概括一句，再找出支持概括的原句。',
    whenPlaced: '从这个难度试练。概括内容后，从原文找一句依据。',
    whenMissing: '补做一组新的短文，确认阅读起点。',
  },
};

/**
 * Keyed by `evidenceStatus`. A status that is absent or not listed gets the fallback line in
 * `statusOf`.
 */
const statusTexts = new Map<string | undefined, string>([
  ['conflicting-evidence', '表现有波动，建议复核'],
  ['insufficient-band-coverage', '对应难度新题不足，本次不更新起点'],
  ['below-task-range', '建议先做基础练习'],
  ['repeated-task-evidence', '整体作答支持这个难度'],
]);

const statusOf = (data: AssessmentDomainResult): string => {
  if (!hasValidAnswers(data)) return '暂无有效作答';
  // Conflicting evidence reads differently once a band is confirmed: the starting point stands,
  // and only the harder material wavered. Without a confirmed band the general line from the map
  // is used.
  const wavers = isBand(data.confirmedBand) && data.evidenceStatus === 'conflicting-evidence';
  return wavers
    ? '练习起点已复核，较高难度的表现有波动'
    : (statusTexts.get(data.evidenceStatus) ?? '仍需新题进一步验证');
};

/**
 * A label is shown only when there are at least eight valid answers and either a confirmed band or
 * a practice band backed by repeated evidence. With 7 of 7 right the label is withheld, since
 * seven answers are too few.
 */
const topicOf = (data: AssessmentDomainResult): string => {
  const isRepeated = isBand(data.practiceBand) && data.evidenceStatus === 'repeated-task-evidence';
  const isConfirmed = hasValidAnswers(data, 8) && (isBand(data.confirmedBand) || isRepeated);
  // The confirmed label goes before the practice label. When both are missing or empty, even a
  // confirmed result falls back to the unconfirmed text.
  return (isConfirmed && (data.confirmedLabel || data.practiceLabel)) || UNCONFIRMED;
};

/**
 * The order of the checks matters. A result below the task range is usually unconfirmed as well,
 * so it must be caught before the topic is looked at, or it would get the more general advice.
 */
const domainNextStepText = (domain: AssessmentDomain, data: AssessmentDomainResult): string => {
  const texts = domainTexts[domain];
  if (!hasValidAnswers(data)) return texts.whenMissing;
  if (data.evidenceStatus === 'below-task-range') return texts.whenBelowRange;
  return topicOf(data) === UNCONFIRMED ? texts.whenUnconfirmed : texts.whenPlaced;
};

const ratio = (domain: AssessmentDomain, data: AssessmentDomainResult): Markup => {
  // A dash stands for what was not measured, and the early return also keeps a `valid` of 0 out of
  // the division below.
  if (!hasValidAnswers(data)) return html`<div class="v3-result-ratio"><strong>—</strong><span>待补充证据</span></div>`;
  const { valid, correct } = data;
  return html`
    <div class="v3-result-ratio">
      <strong>${correct}<small> / ${valid}</small></strong>
      <span>有效答对 · ${Math.round((100 * correct) / valid)}% 正确率</span>
    </div>
    <progress max="${valid}" value="${correct}"
      aria-label="${skillLabels[domain]}本次有效题答对 ${correct} / ${valid}"></progress>`;
};

/**
 * A comparison of paired answers is preferred. The plain replay counts are used only when there is
 * none, and even a comparison without pairs does not fall back to them.
 */
const replayLine = ({ replayComparison, replayed, replayCorrect }: AssessmentDomainResult): MarkupValue => {
  if (replayComparison) {
    // Counts that were left out are taken as 0, so a sparse comparison still makes a whole
    // sentence.
    const { paired = 0, corrected = 0, regressed = 0, resolvedUnsure = 0 } = replayComparison;
    if (paired <= 0) return '暂无可配对的有效首听与复听作答。';
    const resolved = resolvedUnsure > 0 ? `另有 ${resolvedUnsure} 题从不确定变为答对。` : '';
    return `首答和复答均有效 ${paired} 题。复听后改对 ${corrected} 题，改错 ${regressed} 题。${resolved}`;
  }
  // `replayed` is checked first because it is the upper limit for `replayCorrect`: 5 right out of
  // 4 replayed is treated as no record. A valid 0 passes and is reported as no replay, which is a
  // different statement.
  if (!isIntegerWithin(replayed, 0) || !isIntegerWithin(replayCorrect, 0, replayed)) return '暂无可核对的复听记录';
  return replayed > 0 ? html`复听答对 <b>${replayCorrect} / ${replayed}</b>，单独记录` : '未进行复听';
};

const typicalAnswer = (
  { prompt, first, correctOption, excerpt, transcript, passage }: ItemEvidence,
  answerWord: string,
) => {
  // The first text that is not empty wins, from the short excerpt to the whole passage. If there
  // is none, the quotation is left out.
  const material = excerpt || transcript || passage;
  // An answer without a selected option is shown as unsure. The right option is named only when
  // the learner did not choose it.
  return html`
    <article>
      <b>${prompt}</b>
      <p>${answerWord}作答 ${first?.selected || '不确定'} · ${first?.correct ? '答对' : `正解 ${correctOption}`}</p>
      ${material && html`<blockquote lang="en">${material}</blockquote>`}
    </article>`;
};

/** Two wrong answers and one right one. */
const typicalAnswersView = (items: ItemEvidence[], answerWord: string): MarkupValue => {
  // Only an explicit `false` makes an item ineligible, so one that lacks the field still counts.
  // Without a prompt or a right option there would be nothing to show.
  const usable = items.filter(({ prompt, eligible, correctOption }) => prompt && eligible !== false && correctOption);
  // The strict comparison puts an item without a first answer in neither group, so an unanswered
  // question does not pass for a wrong one.
  const answered = (correct: boolean) => usable.filter(({ first }) => first?.correct === correct);
  // Wrong answers come first, and neither group fills the other's places: one wrong and three
  // right give two examples, not three.
  const picks = [...answered(false).slice(0, 2), ...answered(true).slice(0, 1)].map((item) =>
    typicalAnswer(item, answerWord),
  );
  // Without picks the value is `false`, so no heading stands over an empty list.
  return picks.length > 0 && html`<div class="v3-result-examples"><h4>典型作答</h4>${picks}</div>`;
};

const evidenceDetails = (domain: AssessmentDomain, data: AssessmentDomainResult): Markup => {
  const { evidenceMessage, stopMessage, note, groups = [], itemEvidence = [] } = data;
  // `stopMessage` and `note` may be missing. They stay in the list as empty entries and are passed
  // over when the paragraphs are made.
  const lines = [
    evidenceMessage || '还需要新的有效作答，才能确认练习起点。',
    stopMessage,
    note,
    ...groups.map(({ label = '', correct = 0, valid = 0 }) => `${label} · 答对 ${correct} / ${valid} 题`),
  ];
  return html`
    <details class="v3-result-evidence">
      <summary>查看答题依据${chevron()}</summary>
      ${lines.map((line) => line && html`<p>${line}</p>`)}
      ${typicalAnswersView(itemEvidence, domainTexts[domain].answerWord)}
    </details>`;
};

/**
 * The conditions are independent, so a domain can carry several of these notes at once. A missing
 * `excluded` counts as 0 and brings no line.
 */
const reservations = (data: AssessmentDomainResult): MarkupValue => [
  lacksBandCoverage(data) &&
    html`<p class="v3-result-excluded" data-result-coverage>本次使用了其他难度的新题，正确率不能用于升降级。以前的报告已保留。</p>`,
  (data.excluded ?? 0) > 0 && html`<p class="v3-result-excluded">${data.excluded} 题未参与判断</p>`,
  data.ceilingReached && html`<p class="v3-result-excluded">已触及本题库上限</p>`,
];

const resultDomainSections = (result: AssessmentResult, withDetails: boolean): Markup[] =>
  assessmentDomains.map((domain) => {
    // A domain that the result lacks is drawn from an empty record, so its section stays and says
    // what is missing instead of disappearing.
    const data = result.domains[domain] ?? {};
    const { icon, caption } = domainTexts[domain];
    return html`
      <section class="v3-result-domain" data-result-domain="${domain}">
        <header>${icon2(icon)}<h2>${skillLabels[domain]}</h2><p>${caption}</p></header>
        ${ratio(domain, data)}
        <h3 data-result-topic="${domain}">${topicOf(data)}</h3>
        <p class="v3-result-status">${statusOf(data)}</p>
        ${data.observedLabel && html`<p class="v3-result-seen">本次作答已观察到 ${data.observedLabel}</p>`}
        ${domain === 'listening' && html`<p class="v3-result-replay">${replayLine(data)}</p>`}
        ${withDetails && html`<p class="v3-result-step"><b>下一步</b> ${domainNextStepText(domain, data)}</p>`}
        ${reservations(data)}
        ${withDetails && evidenceDetails(domain, data)}
      </section>`;
  });

/**
 * The headline depends on every domain having valid answers, so one unmeasured domain makes the
 * whole report incomplete, however good the other is.
 */
const completionCard = ({ domains, planned }: AssessmentResult): Markup => {
  const missing = assessmentDomains.filter((name) => !hasValidAnswers(domains[name])).map((name) => skillLabels[name]);
  // These are the questions answered, not those that were valid, so the total here can be larger
  // than the denominators in the sections below.
  const [heard, read] = [domains.listening?.answered ?? 0, domains.reading?.answered ?? 0];
  const ofPlanned = planned && ` / ${planned.listening + planned.reading} 题`;
  const scope =
    missing.length > 0
      ? `${missing.join('、')}没有有效作答，不能判为零分，也不能由其他部分代替。请查看答题依据；已有学习路径仍可继续。`
      : '以下按本次实际作答分别展示；未测能力不填分数。';
  return html`
    <section class="v3-card" data-result-completion>
      <h2>${missing.length > 0 ? '本次证据尚不完整' : '听读答题报告已保存'}</h2>
      <p>共完成 ${heard + read} 题${ofPlanned}；听力 ${heard} 题，文字理解 ${read} 题。</p>
      <p>${scope}</p>
    </section>`;
};

interface ReportOptions {
  /**
   * Text that does not parse as a date, the empty string included, leaves the day out of the
   * heading.
   */
  completedAt: string;
  /** A later assessment has taken its place. */
  historical?: boolean;
  /**
   * Placed between the domain sections and the explanation of the scope.
   */
  playlist?: MarkupValue;
}

export const assessmentResultReport = (
  result: AssessmentResult,
  { completedAt, historical, playlist }: ReportOptions,
) => {
  // `Date.parse` gives `NaN` for unreadable text, and the check keeps "Invalid Date" off the page.
  // The day is that of the device's own time zone.
  const day = !Number.isNaN(Date.parse(completedAt)) && `${new Date(completedAt).toLocaleDateString('zh-CN')} · `;
  return html`
    <div class="v3-results" data-result-reference>
      <header class="v3-result-heading">
        <p>${day}练习起点参考</p>
        <h1 data-assessment-result>测评结果</h1>
        <div class="v3-result-mascot" aria-hidden="true"></div>
      </header>
      ${completionCard(result)}
      ${resultDomainSections(result, true)}
      ${playlist}
      <section class="v3-card v3-result-scope">
        <p>本次测量听力与文字理解。课程跟读可单独测评发音。</p>
        <details>
          <summary>结果说明 ›</summary>
          <p>${result.notice || '本报告用于选择听读练习起点。题目随作答调整，正确率反映本次抽到的题。'}</p>
        </details>
      </section>
      <section class="v3-card v3-result-next">
        <button type="button" class="v3-primary" data-route="my-plan">${historical ? '查看' : '进入'}我的计划 →</button>
        <button type="button" data-route="words">${icon2('book')}记单词</button>
        <button type="button" data-route="library">${icon2('compass')}发现节目</button>
      </section>
    </div>`;
};

/** A result in brief, above a plan's journey and a note on its material. */
export const journeyWithResult = (result: AssessmentResult, journey: Markup): Markup => html`
  <div class="v3-results v3-results-path">
    <section class="v3-card">
      <h2>最近一次测评</h2>
      <button type="button" class="v3-link" data-route="assessment-entry">测评记录 ›</button>
      ${resultDomainSections(result, false)}
      <p class="v3-result-seen">听力与文字理解分别参考；口语、写作待评估。</p>
    </section>
    ${journey}
    <section class="v3-card v3-result-scope">
      <h2>按自己的节奏选课</h2>
      <p>计划里的节目可以随时更换，也可以自己挑选。</p>
      <details><summary>素材计划说明 ›</summary><p>${practiceStartingPoint(result).reason}</p></details>
    </section>
  </div>`;
