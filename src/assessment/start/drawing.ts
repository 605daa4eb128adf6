// Draws the start assessment: the intro, a question or a report, and above them the status line.

import { findAll, focusIsLost, focusQuietly, jumpTo, partOf, revealSection } from '../../core/elements';
import { html, insertMarkup, setMarkup, type MarkupValue } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { failureMessage, failureStatus } from '../../core/session/transport';
import { keepFocusedTitle } from '../../core/shell/focus';
import { mountRecorder } from '../../speaking/recording/recorder';
import { recommendationPlaylistView } from '../recommendations/playlist_view';
import { isCompleted, type CompletedAttempt } from './attempt';
import { startAssessmentIntroView } from './intro_view';
import { abandonedView, questionView } from './question_view';
import { assessmentResultReport } from './result_report';
import { isAlive, type AssessmentScreen } from './screen_record';

/**
 * Turns the screen record into markup and puts it on the page. With no attempt it draws the intro,
 * otherwise the abandoned note, the report or the current question, with the status line above. A
 * redraw of the same question updates the markup in place, whereas a new place replaces it and
 * scrolls to the top. The status text lives in the record and so survives a redraw, but the error
 * mark and the recovery buttons are added to the line itself, after the text is set.
 */
const statusLine = ({ root }: AssessmentScreen) => partOf(root, '[data-assessment-status]');

/**
 * The text is also kept on the screen record, from which render writes the line again. Setting
 * textContent removes any recovery buttons left inside the line.
 */
export const showStatus = (screen: AssessmentScreen, text: string): void => {
  screen.status = text;
  statusLine(screen).textContent = text;
  statusLine(screen).classList.remove('is-error');
};

/**
 * A 409 is a conflict with what the server holds, so the learner is told to restore the latest
 * progress and not that the connection broke.
 */
const stepFailure = (failure: unknown): string =>
  failureStatus(failure) === 409
    ? '进度可能已在另一设备更新，请恢复最新进度。当前答案不会覆盖已保存答案。'
    : failureMessage(failure, '连接中断，请重试，已保存的答案仍在。');

export const offerRecovery = (screen: AssessmentScreen, failure: unknown): void => {
  // A request may fail after the screen has gone, and then there is no line to write to.
  if (!isAlive(screen)) return;
  // Must come before the mark and the buttons, because it clears both.
  showStatus(screen, stepFailure(failure));
  const line = statusLine(screen);
  line.classList.add('is-error');
  // The retry button appears only while a submission is still without an answer; recovery is
  // offered either way.
  insertMarkup(line, 'beforeend', [
    html`<button type="button" data-assessment-recover>恢复最新进度</button>`,
    screen.submissions.unanswered() && html`<button type="button" data-assessment-retry>重试刚才的提交</button>`,
  ]);
  line.scrollIntoView({ block: 'nearest' });
};

const reportView = (
  { options, playlist }: AssessmentScreen,
  { id, result, completedAt, keepsPlaylist }: CompletedAttempt,
): MarkupValue => {
  const entry = playlist.view();
  const abilities = {
    canPlayList: options.onPlaylist !== undefined,
    canClip: options.onClip !== undefined,
    canRefresh: options.refreshCourses !== undefined || keepsPlaylist,
  };
  // A report is historical when another attempt is the latest completed one. If no latest one is
  // known, the id is compared with itself and the report counts as current.
  const historical = (options.data.latestCompletedAssessment?.id ?? id) !== id;
  return [
    assessmentResultReport(result, {
      completedAt,
      historical,
      playlist: entry && recommendationPlaylistView(entry, abilities),
    }),
    html`<button type="button" class="v3-link v3-assessment-back" data-assessment-home>返回测评记录</button>`,
  ];
};

/**
 * The order matters: an abandoned attempt gets its note before anything else about it is looked
 * at, and the question comes last.
 */
const currentView = (screen: AssessmentScreen): MarkupValue => {
  const { attempt, intro, options } = screen;
  const { profile } = options.data;
  if (!attempt) return startAssessmentIntroView(profile, intro);
  if (attempt.abandoned) return abandonedView(attempt);
  if (isCompleted(attempt)) return reportView(screen, attempt);
  return attempt.question && questionView(attempt, attempt.question, profile?.revision);
};

/**
 * Called when the control that was just used may be disabled. The focus goes to the question if it can be answered now,
 * and else to the verdict.
 */
const leadOn = (root: HTMLElement): void => {
  // Focus that still rests on a usable control is left where it is.
  if (!focusIsLost() && !document.activeElement?.matches(':disabled')) return;
  const canAnswer = root.querySelector('[data-assessment-option]:enabled');
  focusQuietly(root.querySelector<HTMLElement>(canAnswer ? 'h2' : '.v3-assessment-locked'));
};

/** The parts of the intro in which something may be recorded or heard. */
const LASTING = '.v3-warmup, .v3-assessment-sound';

/** Stops the sound, too, but for that of an intro which is only drawn anew. */
export const render = (screen: AssessmentScreen): void => {
  if (!isAlive(screen)) return;
  const { root, attempt, recorder, player, shownPlace } = screen;
  // Taken from the old page before it is replaced, since these same elements are moved into the
  // new one. With an attempt on the screen the list is empty, so sound and recorder are cleared
  // below.
  const lasting = attempt ? [] : findAll(root, LASTING);
  const focused = lasting.map((part) => part.querySelector<HTMLElement>(':focus')).find(Boolean);
  const restoreTitle = keepFocusedTitle();
  if (lasting.length === 0) {
    player.stop();
    recorder.clear();
  }
  const view = [
    html`<p class="v3-assessment-status" data-assessment-status role="status">${screen.status}</p>`,
    currentView(screen),
  ];
  // Attempt "a1" at question "q3" gives "a1 q3", and without a question "a1 undefined", so passing
  // from the last question to the report counts as a new place. The intro is the empty place.
  const place = attempt ? `${attempt.id} ${attempt.question?.id}` : '';
  // Within a question the keyboard keeps its place, and a screen reader hears what has changed.
  if (attempt && place === shownPlace) {
    updateMarkup(root, view);
    return leadOn(root);
  }

  setMarkup(root, view);
  // Puts the old elements in place of the fresh ones, matched by position, so a recording and its
  // listeners outlive the redraw. A recorder is mounted only when there was no intro to carry
  // over.
  if (lasting.length > 0) findAll(root, LASTING).forEach((part, index) => part.replaceWith(lasting[index]!));
  else if (!attempt) recorder.hold(mountRecorder(partOf(root, '[data-voice-practice]')));
  // Replacing the markup takes the focused element off the page for a moment, which loses its
  // focus.
  focusQuietly(focused);
  restoreTitle?.();
  // An intro that is only drawn anew must not scroll the page.
  if (place === shownPlace) return;
  revealSection(root.querySelector('h1'));
  jumpTo(0);
  screen.shownPlace = place;
};
