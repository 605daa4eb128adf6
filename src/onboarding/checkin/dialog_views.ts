// The campaign's three dialogs: its rules, joining it, and the cheer after a check-in.

import { classes, html, type Markup } from '../../core/markup';
import { linkButton, primaryButton } from './page_view';
import { CHECKIN_TIERS, nextTier } from './status';

const CONFETTI_PIECES = 18;

/**
 * Shared with the code that joins the campaign, which puts this label back on the button when an
 * attempt has ended.
 */
export const JOIN_LABEL = '同意规则并参加';

/**
 * Pairs of title and text, used in the rules dialog and again in the enrolment dialog. The 10
 * minutes and 365 days are plain words here and do not follow `CHECKIN_SECONDS` or the campaign's
 * dates.
 */
const membershipRulesText = [
  [
    '手动签到',
    '当天有效学习满 10 分钟后，由你本人点「立即签到」并提交成功，才算一天。打开应用、学满时长、进入签到页或恢复网络，都不会自动签到。',
  ],
  ['每天一次', '按北京时间计日，当天 24:00 前有效。一个账号在手机和平板上每天最多签一次。漏签不清零，也不补签。'],
  ['活动周期', '第一次阅读规则并确认参加后开始累计，活动持续 365 天。此前的学习记录不会变成签到天数。'],
];

/**
 * Pairs of title and praise, taken in turn by the number of signed days. Adding or removing a pair
 * changes which day gets which.
 */
const praises = [
  ['今天也做到了！', '十分钟不长，难得的是你又坐了下来。'],
  ['又前进了一步！', '耳朵会记得你听过的每一句。'],
  ['坚持得真好！', '每天一点点，英语就这样慢慢变成你的。'],
  ['为你鼓掌！', '没有人催你，你还是来了，这很了不起。'],
] as const;

/**
 * Closing works through `data-qw="close"`, which `showDialog` answers for whatever dialog it
 * opens.
 */
const closeButton = (label: string, className = ''): Markup =>
  html`<button type="button" class="qw-close ${className}" data-qw="close" aria-label="${label}">×</button>`;

const rulesMarkup = (): Markup => html`
  <div class="qw-rules">
    <h3>认真学，也记得签。</h3>
    ${membershipRulesText.map(([title, text]) => html`<section><h4>${title}</h4><p>${text}</p></section>`)}
  </div>`;

export const rulesDialog = (): Markup => html`
  <dialog class="qw-dialog qw-rules-dialog" aria-label="签到活动规则">
    <header class="qw-page-head"><strong>活动规则</strong>${closeButton('关闭规则')}</header>
    ${rulesMarkup()}
  </dialog>`;

/**
 * The join code looks up the `confirm-join` button and the `data-join-status` paragraph in this
 * dialog. The paragraph starts empty and later takes the message of a failed attempt, so both must
 * stay.
 */
export const enrollmentDialog = (): Markup => html`
  <dialog class="qw-dialog qw-enroll-dialog" aria-label="参加签到活动">
    <header class="qw-page-head"><h2>和柏柏猫一起，每天学一点</h2>${closeButton('关闭活动说明')}</header>
    <div class="qw-enroll-content">
      <ol class="qw-enroll-steps">
        <li>确认参加后开始累计，活动持续 365 天。</li>
        <li>每天有效学习满 10 分钟，再点「立即签到」。</li>
        <li>每天记 1 次，漏签不清零，不补签。</li>
      </ol>
      <ul class="qw-enroll-tiers">${CHECKIN_TIERS.map((tier) => html`<li>累计 ${tier} 天</li>`)}</ul>
      <details><summary>查看完整活动规则</summary>${rulesMarkup()}</details>
    </div>
    <footer class="qw-enroll-actions">
      <p data-join-status class="qw-notice" role="status"></p>
      ${primaryButton('confirm-join', JOIN_LABEL)}${linkButton('close', '暂不参加')}
    </footer>
  </dialog>`;

/**
 * The places are computed, not random, so they are the same on each drawing. Piece 3 gets 3 × 37 =
 * 111, which leaves 11%, and a delay of 270 ms. The delays repeat after five pieces.
 */
const confetti = (): Markup[] =>
  Array.from(
    { length: CONFETTI_PIECES },
    (_, piece) => html`<i style="--i:${piece};--x:${(piece * 37) % 100}%;--delay:${(piece % 5) * 90}ms"></i>`,
  );

export const celebrationMarkup = (count: number, previousCount: number): Markup => {
  // A tier counts as reached only if this check-in crossed it: going from 6 to 7 days would match
  // a tier of 7 but not one of 6. If several were crossed at once, `pop` takes the last in the
  // order of `CHECKIN_TIERS`.
  const milestone = CHECKIN_TIERS.filter((tier) => tier > previousCount && tier <= count).pop();
  const next = nextTier(count);
  // On ordinary days the praises rotate: day 1 takes the first, day 4 the fourth and day 5 the
  // first again. `Math.max` keeps a count of 0 from giving the index -1.
  const [title, praise] = milestone
    ? [`${milestone} 天，到达！`, `累计 ${count} 天！这份坚持真的了不起！`]
    : praises[Math.max(0, count - 1) % praises.length]!;
  return html`
    <dialog class="qw-dialog qw-celebration" aria-label="签到成功奖励" aria-labelledby="qw-celebration-title">
      <div class="qw-celebration-confetti" aria-hidden="true">${confetti()}</div>
      ${closeButton('关闭签到奖励', 'qw-celebration-close')}
      <div class="${classes('qw-celebration-medal', milestone !== undefined && 'is-milestone')}"
        aria-hidden="true">${milestone ? '🏆' : '🌟'}</div>
      <p class="qw-celebration-eyebrow">${milestone ? '签到里程碑 · 大声为你喝彩' : '今日签到成功 · 为你的坚持喝彩'}</p>
      <h2 id="qw-celebration-title">${title}</h2>
      <p class="qw-celebration-praise">${praise}</p>
      <div class="qw-celebration-earned">
        <strong>+1<small> 签到天</small></strong><span>本期已累计 <b>${count}</b> 天</span>
      </div>
      <p class="qw-celebration-next">
        ${next ? html`距离下一个目标还有 <b>${next - count} 天</b>` : '三个目标都已到达，为你喝彩！'}
      </p>
      ${primaryButton('close', '收下鼓励，明天继续！')}
    </dialog>`;
};
