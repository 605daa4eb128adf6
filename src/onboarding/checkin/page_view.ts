// The check-in page, and its entry in the home page's greeting.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import { renderV4Icon } from '../../core/shell/icons';
import { calendarMarkup, calendarModel, campaignDays } from './calendar';
import { CHECKIN_SECONDS, CHECKIN_TIERS, nextTier, type Checkin, type CheckinStatus } from './status';

/**
 * All that the page and its entry are drawn from. The campaign code keeps these values, except
 * `signedIn`, which it adds from the app state at each drawing.
 */
export interface CheckinPage {
  signedIn: boolean;
  /**
   * Absent until a status has been read, and again after a failed request for it.
   */
  snapshot?: CheckinStatus;
  /**
   * Empty when there is nothing to say. A notice also brings up the refresh link beside the join
   * and sign buttons.
   */
  notice: string;
  loading: boolean;
  /**
   * While this or `joining` is set, no new status is requested.
   */
  signing: boolean;
  joining: boolean;
  /** Empty for the latest. */
  calendarMonth: string;
}

/**
 * `action` becomes `data-qw`, the only link between a button and its command. A new action needs
 * an entry among the page's commands or those of the dialog that shows it.
 */
export const primaryButton = (action: string, label: string, disabled = false): Markup =>
  html`<button type="button" class="qw-primary" data-qw="${action}" ${disabled && 'disabled'}>${label}</button>`;

export const linkButton = (action: string, label: string): Markup =>
  html`<button type="button" class="qw-link" data-qw="${action}">${label}</button>`;

interface CheckinAction {
  /**
   * Written to `data-checkin-state` on the action section.
   */
  state: 'guest' | 'loading' | 'error' | 'signed' | 'ended' | 'join' | 'ready' | 'learning';
  title: MarkupValue;
  hint?: string;
  controls?: MarkupValue;
}

const refreshLink = (): Markup => linkButton('refresh', '刷新进度');

/**
 * The first condition that fits decides, so the order matters. The sign-in comes first, then
 * whether there is a snapshot, and only then what the snapshot says.
 */
const checkinAction = (page: CheckinPage): CheckinAction => {
  const { signedIn, snapshot, notice, loading, signing, joining } = page;
  if (!signedIn) {
    const controls = primaryButton('checkin-login', '登录并返回签到');
    return { state: 'guest', title: '登录后签到', hint: '登录已有账号即可查看今日学习进度。', controls };
  }
  if (!snapshot) {
    // Only a load without a snapshot shows this state. During a refresh the known status stays on
    // the page.
    if (loading) return { state: 'loading', title: '正在读取签到状态' };
    return { state: 'error', title: '暂时无法读取签到状态', controls: primaryButton('refresh', '重新加载') };
  }
  const { signed, ended, canJoin, enrolled, canSign, todaySeconds } = snapshot.checkin;
  // Comes before the end of the campaign, so a learner who has signed today still sees that, even
  // if the campaign has ended. The button is disabled and only confirms it.
  if (signed)
    return { state: 'signed', title: '今日签到已完成', controls: primaryButton('sign', '今日已签到 ✓', true) };
  if (ended) return { state: 'ended', title: '本期签到活动已结束' };
  if (canJoin) {
    // `enrolled` together with `canJoin` changes only the title. The button leads to the same
    // rules either way.
    const title = enrolled ? '本期活动已结束' : '一起来，每天学 10 分钟';
    const join = primaryButton('join-rules', joining ? '正在参加…' : '查看规则并参加');
    return { state: 'join', title, controls: [join, notice && refreshLink()] };
  }
  if (canSign) {
    // Disabled during a load as well, because `sign` ignores a click while a status is on its way.
    const sign = primaryButton('sign', signing ? '正在提交…' : '立即签到', signing || loading);
    return { state: 'ready', title: '学习已达标，可以签到', controls: [sign, notice && refreshLink()] };
  }
  // Rounded up, while `studyTime` rounds the studied minutes down, so the two add up to the goal:
  // with 30 seconds missing it says 1 more minute. At 0 or below the time is reached but signing
  // is not yet allowed, and the title says that it is being checked.
  const minutes = Math.ceil((CHECKIN_SECONDS - todaySeconds) / 60);
  return {
    state: 'learning',
    title: minutes > 0 ? html`再学 ${minutes}&nbsp;分钟<wbr>即可签到` : '正在核对今日学习时长',
    hint: '达标后回到这里，点「立即签到」。',
    controls: [primaryButton('learn', '继续学习'), refreshLink()],
  };
};

const studyTime = ({ todaySeconds }: Checkin): Markup => html`
  <p class="qw-checkin-minutes">今日学习 <b>${Math.floor(todaySeconds / 60)} / ${CHECKIN_SECONDS / 60}</b> 分钟</p>
  <progress max="${CHECKIN_SECONDS}" value="${todaySeconds}" aria-label="今日签到学习进度"></progress>`;

/**
 * The end of the campaign goes before the next tier, as no more days can be added.
 */
const tierHeadline = ({ count, ended }: Checkin): string => {
  const next = nextTier(count);
  if (ended) return `本期已结束 · 累计 ${count} 天`;
  return next ? `再签 ${next - count} 天，到达 ${next} 天` : '三个目标都已到达';
};

/**
 * A reached tier keeps its mark after the end. The others then read as not reached instead of
 * naming the missing days, and none is marked as the current step.
 */
const tierRow = ({ count, ended }: Checkin, tier: number): Markup => {
  const earned = count >= tier;
  const missing = ended ? '未达标' : `还差 ${tier - count} 天`;
  return html`
    <li ${earned && html`class="is-earned"`} ${!ended && tier === nextTier(count) && html`aria-current="step"`}>
      <span>累计 ${tier} 天</span><b>${earned ? '✓ 已达标' : missing}</b>
    </li>`;
};

const milestones = (checkin: Checkin): Markup => {
  const { count } = checkin;
  const top = Math.max(...CHECKIN_TIERS);
  return html`
    <section class="qw-checkin-tiers">
      <header class="qw-checkin-hero">
        <h3>一天一天，慢慢变多</h3><strong>${count}<small> 天</small></strong><span>本期累计</span>
      </header>
      <p>${tierHeadline(checkin)}</p>
      <progress max="${top}" value="${Math.min(count, top)}" aria-label="累计签到 ${count} 天，最高目标 ${top} 天"></progress>
      <ul>${CHECKIN_TIERS.map((tier) => tierRow(checkin, tier))}</ul>
    </section>`;
};

/**
 * The calendar is left out when `calendarModel` has no valid day for today. The period relies on
 * `campaignDays` giving the start before the end. 2028-01-20 becomes 2028/01/20, and an unknown
 * day becomes a dash.
 */
const record = ({ checkin, today }: CheckinStatus, month: string): Markup => {
  const calendar = calendarModel(checkin, today, month);
  const period = Object.values(campaignDays(checkin.campaign)).map((day) => day.replace(/-/g, '/') || '—');
  return html`
    ${milestones(checkin)}
    ${calendar && calendarMarkup(calendar)}
    ${checkin.campaign && html`<p class="qw-checkin-period">活动期间 ${period.join(' — ')}</p>`}`;
};

/**
 * The class `qw-checkin-action` on the section is also what the campaign code uses to keep the
 * focus on the current button through an update, so the controls must stay inside it.
 */
export const checkinMarkup = (page: CheckinPage): Markup => {
  const { snapshot, notice, calendarMonth } = page;
  const { state, title, hint, controls } = checkinAction(page);
  return html`
    <div class="qw-page qw-checkin-page">
      <header class="qw-page-head"><h2>今日签到</h2>${linkButton('rules', '活动规则')}</header>
      <section class="qw-checkin-action" data-checkin-state="${state}">
        <h3>${title}</h3>
        ${snapshot && studyTime(snapshot.checkin)}
        ${hint && html`<p>${hint}</p>`}
        ${controls}
        ${notice && html`<p class="qw-notice" role="status">${notice}</p>`}
      </section>
      ${snapshot && record(snapshot, calendarMonth)}
    </div>`;
};

/**
 * Without a status, be it before the first load or after a failed one, the entry shows a neutral
 * invitation and no error.
 */
const entrySummary = (checkin: Checkin | undefined): string => {
  if (!checkin) return '每天学一点';
  if (checkin.signed) return '今日已签到';
  return checkin.canSign ? '今日可签到' : '学满 10 分钟可签到';
};

export const membershipEntryBody = ({ snapshot }: CheckinPage): Markup => html`
  <button type="button" data-route="checkin">
    ${renderV4Icon('calendar')}<b>每日签到</b><small data-membership-summary>${entrySummary(snapshot?.checkin)}</small>
  </button>`;
