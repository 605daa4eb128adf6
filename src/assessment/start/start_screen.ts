// The start assessment at work. The server owns the attempt, so the screen holds no answer that it has not
// acknowledged, and takes one step at a time.

import {
  learnerAddress,
  learnerProfileAddress,
  readLearnerProfileReply,
  type LearnerProfileReply,
} from '../../accounts/profile/learner_profile';
import { answerClicks, onFirstTap, type Commands } from '../../core/clicks';
import { findAll, focusIsLost, focusQuietly, jumpTo, partOf, revealSection } from '../../core/elements';
import { createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import { html, insertMarkup, setMarkup, type MarkupValue } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { isRecord } from '../../core/values/outside';
import { browserLearnerId } from '../../core/session/learner_scope';
import { keepFocusedTitle } from '../../core/shell/focus';
import { cancellation, failureMessage, failureStatus, type JsonApi } from '../../core/session/transport';
import { mountRecorder } from '../../speaking/recording/recorder';
import { playEnglish, stopEnglishAudio } from '../../words/speech';
import { createRecommendationPlaylist, type PlaylistHooks } from '../recommendations/playlist';
import { recommendationPlaylistView } from '../recommendations/playlist_view';
import { readFeedback } from '../recommendations/saved_playlist';
import {
  isCompleted,
  isOpen,
  readAttempt,
  readOverview,
  type AssessmentAttempt,
  type CompletedAttempt,
} from './attempt';
import { playQuestionAudio, skipUnavailableAudio, type HearingHost } from './hearing';
import { mayStart, playSoundCheckClip, startAssessmentIntroView, WARM_UP_SENTENCE, type Intro } from './intro_view';
import { abandonedView, questionView } from './question_view';
import { createRecordingPlayer } from './recording_player';
import { assessmentResultReport } from './result_report';
import { createSubmissions } from './submissions';

export interface AssessmentOptions extends Pick<PlaylistHooks, 'getCourses' | 'getCompletedIds' | 'refreshCourses'> {
  account: string;
  /** The learner's profile reply. The screen keeps it up to date in place. */
  data: LearnerProfileReply;
  /** Begins with the latest report, if there is one. */
  opensReport?: boolean;
  api: JsonApi;
  /** A completed attempt has become the latest result in `data`. */
  onResult?: (data: LearnerProfileReply) => void;
  onPlaylist?: (courseIds: string[]) => void;
  onClip?: (courseId: string, start: number, end: number) => void;
}

const stepFailure = (failure: unknown): string =>
  failureStatus(failure) === 409
    ? '进度可能已在另一设备更新，请恢复最新进度。当前答案不会覆盖已保存答案。'
    : failureMessage(failure, '连接中断，请重试，已保存的答案仍在。');

/** Whether the action is the one that completes the attempt. */
const finishes = (action: string, { answered, maximum, question }: AssessmentAttempt): boolean =>
  answered === maximum - 1 &&
  (action === 'next' || action === 'unavailable' || (action === 'first' && question?.domain === 'reading'));

export const mountAssessment = (root: HTMLElement, options: AssessmentOptions): Dispose => {
  const { account, data, api } = options;
  const lifetime = createLifetime();
  const player = createRecordingPlayer();
  const recorder = createSlot();
  const intro: Intro = { confirmed: false, loadError: '' };
  let attempt: AssessmentAttempt | undefined;
  let runningStep: Promise<void> | undefined;
  let status = '';
  /** The question or report on screen; empty for the intro. */
  let shownPlace = '';

  const isAlive = () => !lifetime.ended && root.isConnected;

  /** A reply that comes after the screen has gone is a failure, of which nobody is told. */
  const ask: JsonApi = async (address, body) => {
    const reply = await api(address, body);
    if (!isAlive()) throw cancellation();
    return reply;
  };
  const request = (body?: object) => ask(learnerAddress('assessment', account, browserLearnerId()), body);
  const read = async (attemptId: string) => readAttempt(await request({ action: 'read', attemptId }));
  const submissions = createSubmissions(request);

  const statusLine = () => partOf(root, '[data-assessment-status]');
  const showStatus = (text: string) => {
    status = text;
    statusLine().textContent = text;
    statusLine().classList.remove('is-error');
  };

  const reportView = ({ id, result, completedAt, keepsPlaylist }: CompletedAttempt): MarkupValue => {
    const entry = playlist.view();
    const abilities = {
      canPlayList: options.onPlaylist !== undefined,
      canClip: options.onClip !== undefined,
      canRefresh: options.refreshCourses !== undefined || keepsPlaylist,
    };
    const historical = (data.latestCompletedAssessment?.id ?? id) !== id;
    return [
      assessmentResultReport(result, {
        completedAt,
        historical,
        playlist: entry && recommendationPlaylistView(entry, abilities),
      }),
      html`<button type="button" class="v3-link v3-assessment-back" data-assessment-home>返回测评记录</button>`,
    ];
  };

  const currentView = (): MarkupValue => {
    if (!attempt) return startAssessmentIntroView(data.profile, intro);
    if (attempt.abandoned) return abandonedView(attempt);
    if (isCompleted(attempt)) return reportView(attempt);
    return attempt.question && questionView(attempt, attempt.question, data.profile?.revision);
  };

  /** A control that has done its part is disabled. After a hearing the question has its turn, then the verdict. */
  const leadOn = () => {
    if (!focusIsLost() && !document.activeElement?.matches(':disabled')) return;
    const canAnswer = root.querySelector('[data-assessment-option]:enabled');
    focusQuietly(root.querySelector<HTMLElement>(canAnswer ? 'h2' : '.v3-assessment-locked'));
  };

  const render = () => {
    if (!isAlive()) return;
    // The warm-up may hold a recording, so it outlasts a redraw of the intro.
    const warmUp = attempt ? null : root.querySelector('.v3-warmup');
    const focused = warmUp?.querySelector<HTMLElement>(':focus');
    const restoreTitle = keepFocusedTitle();
    player.stop();
    if (!warmUp) recorder.clear();
    const view = [
      html`<p class="v3-assessment-status" data-assessment-status role="status">${status}</p>`,
      currentView(),
    ];
    const place = attempt ? `${attempt.id} ${attempt.question?.id}` : '';
    // Within a question the keyboard keeps its place, and a screen reader hears what has changed.
    if (attempt && place === shownPlace) {
      updateMarkup(root, view);
      return leadOn();
    }

    setMarkup(root, view);
    if (warmUp) partOf(root, '.v3-warmup').replaceWith(warmUp);
    else if (!attempt) recorder.hold(mountRecorder(partOf(root, '[data-voice-practice]')));
    focusQuietly(focused);
    restoreTitle?.();
    if (place !== shownPlace) {
      revealSection(root.querySelector('h1'));
      jumpTo(0);
    }
    shownPlace = place;
  };

  const playlist = createRecommendationPlaylist({ ...options, request, render, getProfile: () => data.profile });

  const showAttempt = (shown: AssessmentAttempt, fromHistory = false) => {
    const { attempts = [] } = intro;
    const latestId = data.latestCompletedAssessment?.id ?? attempts.find(({ complete }) => complete)?.id;
    // The list may be older than another device's work on the attempt.
    const wasOpen = attempts.some((listed) => listed.id === shown.id && isOpen(listed));
    attempt = shown;
    intro.attempts = attempts.map((listed) => (listed.id === shown.id ? shown : listed));
    data.pendingAttempt = [shown, ...intro.attempts].find(isOpen)?.id ?? null;
    if (isCompleted(shown)) {
      const { id, completedAt, result } = shown;
      if (!fromHistory || wasOpen || id === latestId) {
        Object.assign(data, { latestResult: result, latestCompletedAssessment: { id, completedAt, result } });
        options.onResult?.(data);
      }
      playlist.open(shown);
    } else {
      playlist.close();
    }
    render();
  };

  const loadOverview = async () => {
    intro.loadError = '';
    try {
      const [listReply, profileReply] = await Promise.all([
        request(),
        ask(learnerProfileAddress(account, browserLearnerId())),
      ]);
      const overview = readOverview(listReply);
      if (!overview || !isRecord(profileReply.profile)) throw new Error('暂时无法读取可用题目，请重试。');
      const profile = readLearnerProfileReply(profileReply);
      intro.confirmed &&= profile.profile?.revision === data.profile?.revision;
      Object.assign(intro, overview);
      Object.assign(data, profile, { pendingAttempt: overview.attempts.find(isOpen)?.id ?? null });
    } catch (failure) {
      intro.loadError = failureMessage(failure, '测评连接中断，请重试。');
    }
    render();
  };

  const offerRecovery = (failure: unknown) => {
    if (!isAlive()) return;
    showStatus(stepFailure(failure));
    statusLine().classList.add('is-error');
    insertMarkup(statusLine(), 'beforeend', [
      html`<button type="button" data-assessment-recover>恢复最新进度</button>`,
      submissions.unanswered() && html`<button type="button" data-assessment-retry>重试刚才的提交</button>`,
    ]);
    statusLine().scrollIntoView({ block: 'nearest' });
  };

  /** A step that comes while another runs is dropped. */
  const runStep = (step: () => Promise<void>): Promise<void> => {
    if (runningStep) return Promise.resolve();
    root.setAttribute('aria-busy', 'true');
    runningStep = step()
      .catch(offerRecovery)
      .finally(() => {
        runningStep = undefined;
        root.removeAttribute('aria-busy');
      });
    return runningStep;
  };

  const postAction = async (action: string, fields: object = {}, redraw = true) => {
    const before = attempt;
    if (!before) return;
    const target = { attemptId: before.id, revision: before.revision, questionId: before.question?.id };
    const reply = await submissions
      .submitOperation({ action, ...target, ...fields })
      .catch(async (failure: unknown) => {
        // When only the last reply was lost, the report is there all the same.
        const stored = isAlive() && finishes(action, before) ? await read(before.id).catch(() => undefined) : undefined;
        if (!isCompleted(stored)) throw failure;
        submissions.forget();
        return stored;
      });
    if (redraw || reply.complete) showAttempt(reply);
    else attempt = reply;
  };

  const start = async () => {
    if (!mayStart(intro)) return;
    const open = intro.attempts?.find(isOpen);
    const confirmation = { profileRevision: data.profile?.revision, profileConfirmed: true };
    const begun = await (open
      ? submissions.submitOperation({ action: 'restart', attemptId: open.id, revision: open.revision, ...confirmation })
      : submissions.submit({ action: 'start', ...confirmation }));
    intro.attempts = intro.attempts?.filter((listed) => listed !== open);
    showAttempt(begun);
  };

  const recover = async () => {
    submissions.forget();
    if (attempt) showAttempt(await read(attempt.id));
    else await loadOverview();
  };

  const leaveAttempt = () => {
    attempt = undefined;
    playlist.close();
    return loadOverview();
  };

  const updatePlaylist = async ({ dataset }: HTMLElement) => {
    const given = readFeedback({ kind: dataset.resultFeedback, skill: dataset.feedbackSkill });
    await playlist.update(given && { ...given, id: dataset.feedbackCourse! });
    focusQuietly(root.querySelector<HTMLElement>('[data-result-playlist-refresh]'));
  };

  const hearing: HearingHost = {
    root,
    player,
    question: () => (isAlive() ? attempt?.question : undefined),
    runningStep: () => runningStep,
    runStep,
    postAction,
    showStatus,
    render,
  };

  /** The control shows that it was pressed until the answer comes, which may take a while. */
  const asStep = (step: (data: DOMStringMap) => Promise<void>) => (control: HTMLElement) =>
    runStep(() => {
      showStatus('');
      control.setAttribute('aria-busy', 'true');
      return step(control.dataset).finally(() => control.removeAttribute('aria-busy'));
    });

  const retry = asStep(async () => {
    const submission = submissions.unanswered();
    if (submission) showAttempt(await submissions.submit(submission));
  });

  const commands: Commands = {
    '[data-assessment-warmup]': () => playEnglish(WARM_UP_SENTENCE, { onError: ({ message }) => showStatus(message) }),
    '[data-assessment-sound]': (button) => playSoundCheckClip(button as HTMLButtonElement, player),
    '[data-assessment-play]': () => playQuestionAudio(hearing),
    '[data-assessment-unavailable]': () => skipUnavailableAudio(hearing),
    '[data-result-playlist-start]': () =>
      options.onPlaylist?.(findAll(root, '[data-result-recommended-course]').map(({ dataset }) => dataset.course!)),
    '[data-result-play-clip]': ({ dataset }) =>
      options.onClip?.(dataset.resultPlayClip!, Number(dataset.clipStart), Number(dataset.clipEnd)),
    '[data-result-playlist-refresh], [data-result-feedback]': updatePlaylist,
    '[data-assessment-start]': asStep(start),
    '[data-assessment-read]': asStep(async ({ assessmentRead }) => showAttempt(await read(assessmentRead!), true)),
    '[data-assessment-interrupt]': asStep(() => postAction('audio-issue')),
    // The answer to one question gives way to the next, which a double tap must not answer unread.
    '[data-assessment-option]': onFirstTap(
      asStep(({ assessmentOption: selected }) =>
        postAction(attempt?.question?.firstSelected === null ? 'first' : 'supported', { selected }),
      ),
    ),
    '[data-assessment-next]': onFirstTap(asStep(() => postAction('next'))),
    '[data-assessment-recover]': asStep(recover),
    // A hearing that could not be reported was stopped, so it begins again.
    '[data-assessment-retry]': (control) =>
      submissions.unanswered()?.action === 'listen-start' ? playQuestionAudio(hearing) : retry(control),
    '[data-assessment-home]': asStep(leaveAttempt),
  };

  const followTick = ({ target }: Event) => {
    const box = target as HTMLInputElement;
    if (box.matches('[data-assessment-confirm]')) {
      intro.confirmed = box.checked;
      partOf<HTMLButtonElement>(root, '[data-assessment-start]').disabled = !mayStart(intro);
    } else if (box.matches('[data-assessment-familiar]')) {
      // A tick that was not saved must not look as if it were.
      void runStep(() => postAction('familiar', { familiar: box.checked })).then(
        () => (box.checked = attempt?.question?.familiar === true),
      );
    }
  };

  answerClicks(root, lifetime, commands);
  lifetime.listen(root, 'change', followTick);
  for (const stop of [playlist.close, recorder.clear, stopEnglishAudio, player.stop, player.forget]) lifetime.add(stop);
  render();
  const report = options.opensReport && data.latestCompletedAssessment?.id;
  void runStep(report ? async () => showAttempt(await read(report), true) : loadOverview);
  return lifetime.end;
};
