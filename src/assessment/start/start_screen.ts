// The start assessment at work: what its controls do.

import { answerClicks, onFirstTap, type Commands } from '../../core/clicks';
import { findAll, focusQuietly, partOf } from '../../core/elements';
import { createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import { playEnglish, stopEnglishAudio } from '../../words/speech';
import { createRecommendationPlaylist } from '../recommendations/playlist';
import { readFeedback } from '../recommendations/saved_playlist';
import { render, showStatus } from './drawing';
import { playQuestionAudio, skipUnavailableAudio } from './hearing';
import { mayStart, playSoundCheckClip, WARM_UP_SENTENCE } from './intro_view';
import { createRecordingPlayer } from './recording_player';
import type { AssessmentOptions, AssessmentScreen } from './screen_record';
import {
  leaveAttempt,
  loadOverview,
  openListed,
  postAction,
  recover,
  request,
  retrySubmission,
  runStep,
  start,
} from './steps';
import { createSubmissions } from './submissions';

/**
 * The callbacks refer to `screen` while it is still being built. That works because they read it
 * when they are called, so none of them may run before the record is complete.
 */
const createScreen = (root: HTMLElement, options: AssessmentOptions): AssessmentScreen => {
  const screen: AssessmentScreen = {
    root,
    options,
    lifetime: createLifetime(),
    player: createRecordingPlayer(),
    recorder: createSlot(),
    submissions: createSubmissions((body) => request(screen, body)),
    playlist: createRecommendationPlaylist({
      ...options,
      // These entries come after the spread, so nothing in `options` can replace them.
      request: (body) => request(screen, body),
      render: () => render(screen),
      // Reads the profile at each call, because `loadOverview` assigns a newer one into the same
      // `data` object.
      getProfile: () => options.data.profile,
    }),
    intro: { confirmed: false, loadError: '' },
    status: '',
    shownPlace: '',
  };
  return screen;
};

const updatePlaylist = async ({ root, playlist }: AssessmentScreen, { dataset }: HTMLElement): Promise<void> => {
  // Without feedback `given` is falsy and is passed on as it is, so the refresh button and the
  // feedback buttons share this path.
  const given = readFeedback({ kind: dataset.resultFeedback, skill: dataset.feedbackSkill });
  await playlist.update(given && { ...given, id: dataset.feedbackCourse! });
  // Looked up again after the update, since the control that was pressed may have been redrawn by
  // then.
  focusQuietly(root.querySelector<HTMLElement>('[data-result-playlist-refresh]'));
};

/**
 * Commands wrapped in `asStep` go through `runStep` and are dropped while another step runs.
 * Playing and skipping call their own functions instead, as a skip pressed during a step has to
 * wait for it and not get lost.
 */
const createCommands = (screen: AssessmentScreen): Commands => {
  const { root, options, player, submissions } = screen;

  /** The control shows that it was pressed until the answer comes, which may take a while. */
  const asStep = (step: (data: DOMStringMap) => Promise<void>) => (control: HTMLElement) =>
    runStep(screen, () => {
      // This happens inside the step, so a press that is dropped neither clears the message nor
      // marks its control as busy.
      showStatus(screen, '');
      control.setAttribute('aria-busy', 'true');
      // `finally` removes the mark after a failure too; the failure itself goes on to `runStep`,
      // which offers a way to recover.
      return step(control.dataset).finally(() => control.removeAttribute('aria-busy'));
    });
  // Made apart from the table because the retry command chooses between this step and a new
  // hearing.
  const retry = asStep(() => retrySubmission(screen));

  return {
    '[data-assessment-warmup]': () =>
      playEnglish(WARM_UP_SENTENCE, { onError: ({ message }) => showStatus(screen, message) }),
    '[data-assessment-sound]': (button) => playSoundCheckClip(button as HTMLButtonElement, player),
    '[data-assessment-play]': () => playQuestionAudio(screen),
    '[data-assessment-unavailable]': () => skipUnavailableAudio(screen),
    '[data-result-playlist-start]': () =>
      options.onPlaylist?.(findAll(root, '[data-result-recommended-course]').map(({ dataset }) => dataset.course!)),
    '[data-result-play-clip]': ({ dataset }) =>
      options.onClip?.(dataset.resultPlayClip!, Number(dataset.clipStart), Number(dataset.clipEnd)),
    '[data-result-playlist-refresh], [data-result-feedback]': (control) => updatePlaylist(screen, control),
    '[data-assessment-start]': asStep(() => start(screen)),
    '[data-assessment-read]': asStep(({ assessmentRead }) => openListed(screen, assessmentRead!)),
    '[data-assessment-interrupt]': asStep(() => postAction(screen, 'audio-issue')),
    // The answer to one question gives way to the next, which a double tap must not answer unread.
    '[data-assessment-option]': onFirstTap(
      asStep(({ assessmentOption: selected }) =>
        postAction(screen, screen.attempt?.question?.firstSelected === null ? 'first' : 'supported', { selected }),
      ),
    ),
    '[data-assessment-next]': onFirstTap(asStep(() => postAction(screen, 'next'))),
    '[data-assessment-recover]': asStep(() => recover(screen)),
    // A hearing that could not be reported was stopped, so it begins again.
    '[data-assessment-retry]': (control) =>
      submissions.unanswered()?.action === 'listen-start' ? playQuestionAudio(screen) : retry(control),
    '[data-assessment-home]': asStep(() => leaveAttempt(screen)),
  };
};

/**
 * One listener on the root receives the changes of every field, so a box that matches neither
 * selector is ignored.
 */
const takeTick = (screen: AssessmentScreen, box: HTMLInputElement): void => {
  const { root, intro } = screen;
  if (box.matches('[data-assessment-confirm]')) {
    // Kept in the record as well as in the box, so that a redraw can restore it and `start` can
    // check it again.
    intro.confirmed = box.checked;
    // The button is switched directly, without a redraw. It may stay disabled after a tick, for
    // instance when the overview did not load.
    partOf<HTMLButtonElement>(root, '[data-assessment-start]').disabled = !mayStart(intro);
  } else if (box.matches('[data-assessment-familiar]')) {
    // A tick that was not saved must not look as if it were.
    void runStep(screen, () => postAction(screen, 'familiar', { familiar: box.checked })).then(
      () => (box.checked = screen.attempt?.question?.familiar === true),
    );
  }
};

export const mountAssessment = (root: HTMLElement, options: AssessmentOptions): Dispose => {
  const screen = createScreen(root, options);
  const { lifetime, playlist, recorder, player } = screen;
  answerClicks(root, lifetime, createCommands(screen));
  lifetime.listen(root, 'change', ({ target }) => takeTick(screen, target as HTMLInputElement));
  // Tied to the lifetime, so leaving the screen closes the playlist, frees the recorder, silences
  // both kinds of sound and drops the downloaded recording.
  for (const stop of [playlist.close, recorder.clear, stopEnglishAudio, player.stop, player.forget]) lifetime.add(stop);
  // Draws the intro before anything has been loaded, so the learner does not face an empty page
  // while the first step runs.
  render(screen);
  // Without a completed assessment there is no report to open, and the screen begins with the
  // overview. If there is one, the overview is not loaded until the learner leaves the report.
  const report = options.opensReport && options.data.latestCompletedAssessment?.id;
  void runStep(screen, () => (report ? openListed(screen, report) : loadOverview(screen)));
  // Ending the lifetime also makes `isAlive` false, so replies that arrive later are turned into
  // cancellations.
  return lifetime.end;
};
