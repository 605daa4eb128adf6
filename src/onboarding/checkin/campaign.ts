// The daily check-in at work: the account's status, joining, signing a day, and the one dialog that is open.

import { writeReturnContext } from '../../accounts/return_context';
import { answerClicks, type Commands } from '../../core/clicks';
import { findAll, focusIsLost, focusQuietly, partOf } from '../../core/elements';
import { createTurns } from '../../core/late_answers';
import { createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import type { Markup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { go } from '../../core/routing/router';
import { accountHeaders } from '../../core/session/device';
import {
  failureCode,
  failureMessage,
  failureStatus,
  fetchJsonPayload,
  uncachedRequest,
} from '../../core/session/transport';
import { openAppDialog } from '../../core/shell/dialogs';
import { state } from '../../core/state';
import { calendarModel, shiftMonth } from './calendar';
import { celebrationMarkup, enrollmentDialog, JOIN_LABEL, rulesDialog } from './dialog_views';
import { checkinMarkup, membershipEntryBody, type CheckinPage } from './page_view';
import {
  CHECKIN_ENROLLMENT_VERSION,
  ENROLLED_EVENT,
  MEMBERSHIP_RULE_VERSION,
  readCheckinStatus,
  type CheckinStatus,
} from './status';

const PAGE = '[data-membership-page]';

const ACTION = '.qw-checkin-action';

/** The statuses with which a server without a campaign answers. */
export const NOT_OFFERED = [404, 405, 501, 503];

interface Campaign extends Omit<CheckinPage, 'signedIn'> {
  requestJob?: Promise<void>;
  /** The button that was pressed has gone or is disabled, so the next one to appear gets the focus. */
  focusWaits: boolean;
}

const startValues = (): Campaign => ({
  notice: '',
  loading: false,
  signing: false,
  joining: false,
  calendarMonth: '',
  focusWaits: false,
});

let campaign = startValues();
const turns = createTurns();
const openDialog = createSlot();

/**
 * The campaign belongs to the account, so the request names no learner. Fails with `doubt` when `confirms` refuses the
 * reply.
 */
const ask = async (path: string, body: object | undefined, doubt: string, confirms = (_: CheckinStatus) => true) => {
  const reply = await fetchJsonPayload(`/api/membership/${path}`, uncachedRequest(accountHeaders(), body));
  const status = readCheckinStatus(reply);
  if (!status || !confirms(status)) throw new Error(doubt);
  return status;
};

const shownPage = (): CheckinPage => ({ ...campaign, signedIn: state.authed });

/** What the entry on the home page shows, from what is known already. */
export const membershipEntry = (): Markup => membershipEntryBody(shownPage());

const refreshViews = (): void => {
  const page = shownPage();
  const goesOn = focusIsLost() ? campaign.focusWaits : Boolean(document.activeElement?.closest(ACTION));
  for (const entry of findAll(document, '[data-membership-entry]')) updateMarkup(entry, membershipEntry());
  for (const root of findAll(document, PAGE)) updateMarkup(root, checkinMarkup(page));
  const next = document.querySelector<HTMLElement>(`${ACTION} button:enabled`);
  campaign.focusWaits = goesOn && !next;
  if (goesOn && !document.activeElement?.matches(`${ACTION} button:enabled`)) focusQuietly(next);
};

const adopt = (snapshot: CheckinStatus, notice: string): void => {
  if (snapshot.checkin.campaign?.id !== campaign.snapshot?.checkin.campaign?.id) campaign.calendarMonth = '';
  Object.assign(campaign, { snapshot, notice });
};

const loadFailureText = (failure: unknown): string =>
  NOT_OFFERED.includes(failureStatus(failure))
    ? '签到服务正在准备中，请稍后再试。'
    : failureMessage(failure, '连接暂不可用，请重试。');

const requestStatus = async (): Promise<void> => {
  const stillCounts = turns.join();
  try {
    const status = await ask('status', undefined, '签到数据尚未同步，请稍后再试。');
    if (stillCounts()) adopt(status, '');
  } catch (failure) {
    if (stillCounts()) Object.assign(campaign, { snapshot: undefined, notice: loadFailureText(failure) });
  }
  if (!stillCounts()) return;
  Object.assign(campaign, { loading: false, requestJob: undefined });
  refreshViews();
};

/**
 * Calls share a request that is under way. During a check-in or an enrolment none is sent, because its older answer
 * could undo what was done.
 */
export const loadCheckinStatus = async ({ quiet = true } = {}): Promise<void> => {
  if (state.authed && !campaign.loading && !campaign.signing && !campaign.joining) {
    if (!quiet) campaign.notice = campaign.snapshot ? '正在刷新…' : '';
    campaign.loading = true;
    campaign.requestJob = requestStatus();
  }
  refreshViews();
  await campaign.requestJob;
};

const showDialog = (markup: Markup, opener?: Element | null): void => {
  openDialog.clear();
  const { dialog, lifetime } = openAppDialog(markup, { opener });
  openDialog.hold(lifetime.end);
  lifetime.add(openDialog.clear);
  answerClicks(dialog, lifetime, {
    '[data-qw="close"]': openDialog.clear,
    '[data-qw="confirm-join"]': () => joinActivity(dialog),
  });
  focusQuietly(dialog.querySelector('button'));
};

const openEnrollment = (): void => {
  const checkin = campaign.snapshot?.checkin;
  if (!checkin?.canJoin || campaign.joining) return;
  if (checkin.enrollmentVersion === CHECKIN_ENROLLMENT_VERSION) return showDialog(enrollmentDialog());
  campaign.notice = '活动规则正在更新，请刷新后再参加。';
  refreshViews();
};

const joinActivity = async (dialog: HTMLElement): Promise<void> => {
  if (campaign.joining || !campaign.snapshot?.checkin.canJoin) return;
  // A status that is on its way may not know of the enrolment.
  const stillCounts = turns.take();
  Object.assign(campaign, { loading: false, requestJob: undefined, notice: '' });
  const button = partOf<HTMLButtonElement>(dialog, '[data-qw="confirm-join"]');
  const show = (joining: boolean, problem = '') => {
    campaign.joining = button.disabled = joining;
    button.textContent = joining ? '正在参加…' : JOIN_LABEL;
    partOf(dialog, '[data-join-status]').textContent = problem;
    if (focusIsLost()) focusQuietly(button);
  };
  show(true);
  refreshViews();
  try {
    const body = { accepted: true, ruleVersion: CHECKIN_ENROLLMENT_VERSION };
    const isEnrolled = ({ checkin }: CheckinStatus) => checkin.enrolled && Boolean(checkin.campaign?.id);
    const status = await ask('join', body, '参加结果尚未确认，请重试核对。', isEnrolled);
    if (!stillCounts()) return;
    show(false);
    adopt(status, '已参加活动，今天开始累计。学满 10 分钟后记得回来签到。');
    if (dialog.isConnected) openDialog.clear();
    refreshViews();
    window.dispatchEvent(new Event(ENROLLED_EVENT));
  } catch (failure) {
    if (!stillCounts()) return;
    const problem = failureMessage(failure, '暂未确认参加成功，请重试。');
    show(false, problem);
    if (!dialog.isConnected) campaign.notice = problem;
    refreshViews();
  }
};

const signFailureText = (failure: unknown): string =>
  failureCode(failure) === 'STUDY_REQUIRED'
    ? '学习时长正在核验，请稍后手动重试。'
    : failureMessage(failure, '签到未确认成功，请手动重试；不会自动补签。');

const celebrate = ({ today, checkin: before }: CheckinStatus, { duplicate, checkin }: CheckinStatus): void => {
  const page = document.querySelector(PAGE);
  const isNew = !duplicate && checkin.count > before.count && checkin.days.includes(today);
  if (!isNew || !page || document.querySelector('dialog[open]')) return;
  showDialog(celebrationMarkup(checkin.count, before.count), page.querySelector('.qw-calendar-heading h3'));
};

const sign = async (): Promise<void> => {
  const before = campaign.snapshot;
  if (campaign.loading || campaign.signing || !before?.checkin.canSign) return;
  const stillCounts = turns.join();
  Object.assign(campaign, { signing: true, notice: '' });
  refreshViews();
  const body = { manual: true, day: before.today, ruleVersion: MEMBERSHIP_RULE_VERSION };
  let failure: unknown;
  const outcome = await ask('checkin', body, '签到结果尚未确认，请手动刷新查看', ({ checkin }) => checkin.signed).catch(
    (reason: unknown) => void (failure = reason),
  );
  if (!stillCounts()) return;
  campaign.signing = false;
  if (!outcome) {
    // The page was left open past midnight, and still shows yesterday's study time.
    if (failureCode(failure) === 'DAY_CHANGED') await loadCheckinStatus();
    if (stillCounts()) campaign.notice = signFailureText(failure);
    return refreshViews();
  }
  campaign.calendarMonth = '';
  adopt(outcome, outcome.duplicate ? '今天已经签到，记录已同步，不会重复累计。' : '签到成功，今日已记入。');
  refreshViews();
  celebrate(before, outcome);
};

/** Without an offset the calendar returns to the latest month. */
const turnCalendar = (offset?: number): void => {
  const { snapshot, calendarMonth } = campaign;
  const shown = snapshot && calendarModel(snapshot.checkin, snapshot.today, calendarMonth);
  campaign.calendarMonth = shown && offset ? shiftMonth(shown.month, offset) : '';
  refreshViews();
};

const openCheckinLogin = (): void => {
  state.v3AuthSource = undefined;
  state.v3AccountIntent = 'signin';
  writeReturnContext({ type: 'checkin' });
  go('login');
};

const pageCommands: Commands = {
  '[data-qw="calendar-prev"]': () => turnCalendar(-1),
  '[data-qw="calendar-next"]': () => turnCalendar(1),
  '[data-qw="calendar-current"]': () => turnCalendar(),
  '[data-qw="join-rules"]': openEnrollment,
  '[data-qw="sign"]': sign,
  '[data-qw="refresh"]': () => loadCheckinStatus({ quiet: false }),
  '[data-qw="rules"]': () => showDialog(rulesDialog()),
  '[data-qw="checkin-login"]': openCheckinLogin,
  '[data-qw="learn"]': () => go('home'),
};

/** Keeps the entries up to date, and fills the page in the view. The page itself invites a learner who has not joined yet. */
export const mountMembership = (surface: HTMLElement): Dispose | undefined => {
  const page = surface.querySelector<HTMLElement>(PAGE);
  if (!page && !surface.querySelector('[data-membership-entry]')) return undefined;
  const lifetime = createLifetime();
  if (page) answerClicks(page, lifetime, pageCommands);
  // An app that was put away in the evening must not show "已签到" the next morning.
  lifetime.listen(document, 'visibilitychange', () => {
    if (!document.hidden) void loadCheckinStatus();
  });
  if (!page) {
    lifetime.afterPaint(() => void loadCheckinStatus());
    return lifetime.end;
  }
  void loadCheckinStatus().then(() => {
    // During the guided tour the page is only on show, and a dialog would cover the tour's card.
    if (lifetime.ended || page.closest('[inert]')) return;
    if (!openDialog.filled && !campaign.snapshot?.checkin.enrolled) openEnrollment();
  });
  return lifetime.end;
};

export const resetCheckin = (): void => {
  turns.cancel();
  campaign = startValues();
  openDialog.clear();
};
