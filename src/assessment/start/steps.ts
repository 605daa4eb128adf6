// The steps of the start assessment. The server owns the attempt, so the screen holds no answer that it has not
// acknowledged, and takes one step at a time.

import { learnerAddress, learnerProfileAddress, readLearnerProfileReply } from '../../accounts/profile/learner_profile';
import { browserLearnerId } from '../../core/session/learner_scope';
import { coverPage, uncoverPage } from '../../core/routing/covers';
import { cancellation, failureMessage } from '../../core/session/transport';
import { isRecord, type JsonRecord } from '../../core/values/outside';
import { isCompleted, isOpen, readAttempt, readOverview, type AssessmentAttempt } from './attempt';
import { offerRecovery, render } from './drawing';
import { mayStart } from './intro_view';
import { isAlive, type AssessmentScreen } from './screen_record';

/** Fails when the screen has gone before the reply. Nobody is told of that. */
const ask = async (screen: AssessmentScreen, address: string, body?: object): Promise<JsonRecord> => {
  const reply = await screen.options.api(address, body);
  // Checked after the wait, because the learner may have left in the meantime. Every request
  // passes through here, so no step goes on to change a screen that has gone.
  if (!isAlive(screen)) throw cancellation();
  return reply;
};

/**
 * Without a body this asks for the overview; with one it carries out the action named there.
 */
export const request = (screen: AssessmentScreen, body?: object): Promise<JsonRecord> =>
  ask(screen, learnerAddress('assessment', screen.options.account, browserLearnerId()), body);

const read = async (screen: AssessmentScreen, attemptId: string): Promise<AssessmentAttempt> =>
  readAttempt(await request(screen, { action: 'read', attemptId }));

/**
 * `fromHistory` marks an attempt that the learner picked from the list, which may be old and must
 * not pass for the newest result.
 */
const showAttempt = (screen: AssessmentScreen, shown: AssessmentAttempt, fromHistory = false): void => {
  const { intro, playlist, options } = screen;
  const { data, onResult } = options;
  const { attempts = [] } = intro;
  // Must be read before `data` is changed below. When the profile names no latest assessment, the
  // first complete one in the list stands in.
  const latestId = data.latestCompletedAssessment?.id ?? attempts.find(({ complete }) => complete)?.id;
  // The list may be older than another device's work on the attempt.
  const wasOpen = attempts.some((listed) => listed.id === shown.id && isOpen(listed));
  screen.attempt = shown;
  // Replaces the listed copy but adds nothing, so an attempt that has just begun is not in the
  // list until the overview is loaded again.
  intro.attempts = attempts.map((listed) => (listed.id === shown.id ? shown : listed));
  // The shown attempt is looked at first, which also covers a new one that is not listed yet. If
  // none is open the field becomes `null`.
  data.pendingAttempt = [shown, ...intro.attempts].find(isOpen)?.id ?? null;
  if (isCompleted(shown)) {
    const { id, completedAt, result } = shown;
    // A report from the list counts as the latest result only if it has that id, or if the list
    // still had it as open, as when it was finished on another device. Opening an older report
    // therefore leaves `data` as it was and does not call `onResult`.
    if (!fromHistory || wasOpen || id === latestId) {
      // Changes the object in place, because the host holds the same one and reads the result from
      // it.
      Object.assign(data, { latestResult: result, latestCompletedAssessment: { id, completedAt, result } });
      onResult?.(data);
    }
    playlist.open(shown);
    // A report that another page has asked for lies over no list.
    if (intro.availability) {
      // Lets the page's way back close the report. `isOpen` turns false as soon as `leaveAttempt`
      // clears the attempt.
      coverPage('assessment report', {
        isOpen: () => isAlive(screen) && screen.attempt !== undefined,
        close: () => void runStep(screen, () => leaveAttempt(screen)),
      });
    }
  } else {
    playlist.close();
  }
  render(screen);
};

/** A step that comes while another runs is dropped. */
export const runStep = (screen: AssessmentScreen, step: () => Promise<void>): Promise<void> => {
  const { root } = screen;
  // The promise returned here resolves at once and says nothing about the step that is still
  // running.
  if (screen.runningStep) return Promise.resolve();
  root.setAttribute('aria-busy', 'true');
  // A failure ends here as an offer to recover, so callers may ignore the promise. The step has to
  // fail by rejecting, since a throw before it returns a promise would pass both handlers by.
  screen.runningStep = step()
    .catch((failure: unknown) => offerRecovery(screen, failure))
    .finally(() => {
      // Cleared after failure as well as success; otherwise every later step would be dropped.
      screen.runningStep = undefined;
      root.removeAttribute('aria-busy');
    });
  return screen.runningStep;
};

/** Whether the action is the one that completes the attempt. */
const finishes = (action: string, { answered, maximum, question }: AssessmentAttempt): boolean =>
  answered === maximum - 1 &&
  (action === 'next' || action === 'unavailable' || (action === 'first' && question?.domain === 'reading'));

export const postAction = async (
  screen: AssessmentScreen,
  action: string,
  fields: object = {},
  redraw = true,
): Promise<void> => {
  const { attempt: before, submissions } = screen;
  if (!before) return;
  // Names the attempt as it stood when the control was pressed, so the server can tell which
  // revision and question the action was meant for.
  const target = { attemptId: before.id, revision: before.revision, questionId: before.question?.id };
  const reply = await submissions.submitOperation({ action, ...target, ...fields }).catch(async (failure: unknown) => {
    // When only the last reply was lost, the report is there all the same.
    const mayBeDone = isAlive(screen) && finishes(action, before);
    // Read again only for an action that could have been the last, such as `next` with 23 of 24
    // answered. If the read fails too, its error is discarded and the first failure is the one
    // reported.
    const stored = mayBeDone ? await read(screen, before.id).catch(() => undefined) : undefined;
    if (!isCompleted(stored)) throw failure;
    // The attempt is complete on the server, so the unanswered submission must not be offered for
    // another try.
    submissions.forget();
    return stored;
  });
  // Without `redraw` the new attempt is only stored, which leaves the page as it is. Completion is
  // shown regardless, since the report has to replace the question.
  if (redraw || reply.complete) showAttempt(screen, reply);
  else screen.attempt = reply;
};

export const loadOverview = async (screen: AssessmentScreen): Promise<void> => {
  const { intro, options } = screen;
  const { account, data } = options;
  intro.loadError = '';
  try {
    // Both replies are needed, and nothing is copied to the screen until both have passed their
    // checks, so a failure does not leave half an update.
    const [listReply, profileReply] = await Promise.all([
      request(screen),
      ask(screen, learnerProfileAddress(account, browserLearnerId())),
    ]);
    const overview = readOverview(listReply);
    if (!overview || !isRecord(profileReply.profile)) throw new Error('暂时无法读取可用题目，请重试。');
    const profile = readLearnerProfileReply(profileReply);
    // The tick confirmed one revision of the profile: if revision 1 was confirmed and the reply
    // brings revision 2, it is withdrawn. This has to come before `data` takes over the new
    // profile.
    intro.confirmed &&= profile.profile?.revision === data.profile?.revision;
    Object.assign(intro, overview);
    Object.assign(data, profile, { pendingAttempt: overview.attempts.find(isOpen)?.id ?? null });
  } catch (failure) {
    // The failure stays here and is drawn as a message in the intro, so `runStep` does not see it.
    // An overview loaded earlier is kept.
    intro.loadError = failureMessage(failure, '测评连接中断，请重试。');
  }
  render(screen);
};

export const start = async (screen: AssessmentScreen): Promise<void> => {
  const { intro, submissions, options } = screen;
  // Checked again although the button is disabled, so the step does not rely on the state of the
  // page.
  if (!mayStart(intro)) return;
  // An attempt that is still open is restarted under its id and revision; only without one is a
  // new attempt begun.
  const open = intro.attempts?.find(isOpen);
  const confirmation = { profileRevision: options.data.profile?.revision, profileConfirmed: true };
  const begun = await (open
    ? submissions.submitOperation({ action: 'restart', attemptId: open.id, revision: open.revision, ...confirmation })
    : submissions.submit({ action: 'start', ...confirmation }));
  // The restarted attempt would otherwise stay in the list as open. Without one the filter removes
  // nothing.
  intro.attempts = intro.attempts?.filter((listed) => listed !== open);
  showAttempt(screen, begun);
};

export const openListed = async (screen: AssessmentScreen, attemptId: string): Promise<void> =>
  showAttempt(screen, await read(screen, attemptId), true);

export const retrySubmission = async (screen: AssessmentScreen): Promise<void> => {
  const { submissions } = screen;
  const submission = submissions.unanswered();
  // Sends the stored submission as it was, rather than building a new one from what is on screen
  // now. With nothing unanswered the step does nothing.
  if (submission) showAttempt(screen, await submissions.submit(submission));
};

export const recover = async (screen: AssessmentScreen): Promise<void> => {
  // Gives up the unanswered submission first; what the server has is then read and shown, whether
  // or not that submission reached it.
  screen.submissions.forget();
  if (screen.attempt) showAttempt(screen, await read(screen, screen.attempt.id));
  else await loadOverview(screen);
};

export const leaveAttempt = (screen: AssessmentScreen): Promise<void> => {
  // The attempt is cleared before the page is uncovered, so the cover already finds the report
  // closed, and the overview that follows draws the intro.
  screen.attempt = undefined;
  screen.playlist.close();
  uncoverPage();
  return loadOverview(screen);
};
