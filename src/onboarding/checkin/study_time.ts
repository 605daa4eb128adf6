// Tells the server every fifteen seconds that the learner is studying. The server counts the time. The page shows
// nothing of this, not even a failure.

import { beijingDay } from '../../core/values/beijing_days';
import { findAll } from '../../core/elements';
import { createOperationId } from '../../core/values/ids';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, insertMarkup } from '../../core/markup';
import { asText, isOneOf, type JsonRecord } from '../../core/values/outside';
import { isOnTour } from '../../core/routing/covers';
import type { View } from '../../core/routing/routes';
import { accountHeaders } from '../../core/session/device';
import { accountStateKey } from '../../core/session/learner_scope';
import { failureStatus, fetchJsonPayload, uncachedRequest } from '../../core/session/transport';
import { state } from '../../core/state';
import { keepToday } from '../../learning_home/model/study_days';
import { loadCheckinStatus, NOT_OFFERED } from './campaign';
import { ENROLLED_EVENT } from './status';

const REPORT_EVERY = 15_000;
const REPORT_TIMEOUT = 7000;
const IDLE_AFTER = 60_000;
/** In seconds. A shorter look makes no study day. */
const LEAST_STUDY = 15;
/** The time since the last report that arrived still counts when the next one comes within half a minute. */
const RETRY_AFTER = 10_000;
const COOL_DOWN = 120_000;

export interface StudyContext {
  /** Empty while nobody is signed in. */
  owner: string;
  /** Absent on a view that is not for studying. */
  kind?: 'video' | 'reading' | 'words';
  courseId: string;
}

const viewKinds: Partial<Record<View, StudyContext['kind']>> = {
  watch: 'video',
  learn: 'video',
  bedtime: 'video',
  transcript: 'reading',
  words: 'words',
  learning: 'words',
  review: 'words',
  'assessment-entry': 'reading',
};

const WORD_PRACTICE = '.vw-training-head, .ws-report, [data-vocabulary] .vw-detail';

/** On these views the time only counts while this element is shown. */
const studyMarks: Partial<Record<View, string>> = {
  words: WORD_PRACTICE,
  learning: WORD_PRACTICE,
  review: WORD_PRACTICE,
  'assessment-entry': '[data-assessment-question]',
};

const READ_ALONG = '.cr-full[open]';

/** The learner writes, answers and speaks while the film rests: in the player's steps beside "看" and in a read-along. */
const EXERCISE = `[data-study-mode]:not([data-study-mode=watch]), ${READ_ALONG}`;

const studyKind = (): StudyContext['kind'] => {
  const mark = studyMarks[state.view];
  if (mark && !document.querySelector(mark)) return undefined;
  const exercises = isOneOf(['watch', 'learn'], state.view) && document.querySelector(EXERCISE);
  return exercises ? 'reading' : viewKinds[state.view];
};

const pageContext = (): StudyContext => ({
  owner: state.authed ? accountStateKey() : '',
  kind: studyKind(),
  courseId: state.currentId,
});

const sendReport = (report: object): Promise<JsonRecord> =>
  fetchJsonPayload('/api/membership/study', uncachedRequest(accountHeaders(), report), REPORT_TIMEOUT);

const offerCheckin = (): void => {
  void loadCheckinStatus();
  const report = document.querySelector('.ws-report');
  if (!report || document.querySelector('[data-membership-nudge]')) return;
  const nudge = html`
    <button type="button" class="qw-study-nudge" data-membership-nudge data-route="checkin">今日学习已达标，去手动签到 ›</button>`;
  insertMarkup(report, 'beforeend', nudge);
};

const isPlaying = ({ paused, ended, seeking, readyState }: HTMLMediaElement): boolean =>
  !paused && !ended && !seeking && readyState >= HTMLMediaElement.HAVE_FUTURE_DATA;

export const startMembershipStudy = ({
  api = sendReport,
  getContext = pageContext,
  onEligible = offerCheckin,
  clock = () => performance.now(),
} = {}): Dispose => {
  const lifetime = createLifetime();
  /** A stretch of study without a break. */
  let session: { id: string; scope: string; seq: number; reportedAt: number } | undefined;
  /** The length of the study that goes on, whether its reports arrive or not. */
  let seconds = 0;
  let lastInputAt = clock();
  let quietUntil = 0;
  let busy = false;
  let eligibleDay = '';

  const isStudying = ({ owner, kind }: StudyContext): boolean => {
    if (!owner || !kind || document.hidden || isOnTour()) return false;
    if (document.querySelector('dialog[open]:not(.cr-full), .support-overlay')) return false;
    if (document.querySelector(`${READ_ALONG}[data-stage=recording]`)) lastInputAt = clock();
    const isAtHand = kind !== 'video' && clock() - lastInputAt <= IDLE_AFTER;
    return isAtHand || findAll<HTMLMediaElement>(document, 'audio, video').some(isPlaying);
  };

  const report = async (owner: string, body: object) => {
    busy = true;
    try {
      const { day, canSign } = await api(body);
      const ownersDay = `${owner}|${asText(day) || beijingDay(Date.now())}`;
      if (canSign === true && getContext().owner === owner && eligibleDay !== ownersDay) {
        eligibleDay = ownersDay;
        onEligible();
      }
    } catch (failure) {
      session = undefined;
      const isRefused = [401, 403, ...NOT_OFFERED].includes(failureStatus(failure));
      quietUntil = clock() + (isRefused ? COOL_DOWN : RETRY_AFTER);
    }
    busy = false;
  };

  const tick = () => {
    if (busy) return;
    const context = getContext();
    if (!isStudying(context)) {
      session = undefined;
      seconds = 0;
      return;
    }
    seconds += 1;
    if (seconds % LEAST_STUDY === 0) keepToday();
    const { owner, kind, courseId } = context;
    const scope = [owner, kind, courseId].join('|');
    if (session?.scope !== scope) session = { id: createOperationId(), scope, seq: 0, reportedAt: 0 };
    const now = clock();
    if (now < quietUntil || now - session.reportedAt < REPORT_EVERY) return;
    const { id, seq } = session;
    session = { ...session, seq: seq + 1, reportedAt: now };
    void report(owner, { session: id, seq, kind, courseId });
  };

  lifetime.listen(window, 'pointerdown keydown scroll touchstart', () => (lastInputAt = clock()), { passive: true });
  lifetime.listen(window, ENROLLED_EVENT, () => {
    quietUntil = 0;
    session = undefined;
  });
  lifetime.every(1000, tick);
  return lifetime.end;
};
