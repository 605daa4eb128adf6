// The sheet of the three lesson tasks. It borrows the page's lower panel, and returns everything as it was.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { showAttribute, showText } from '../../core/controls';
import { findAll, findByAttribute, focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Lifetime } from '../../core/lifetime';
import { elementFrom, html, type Markup } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import { trapModalFocus } from '../../core/shell/focus';
import { isOnBackdrop, showAppDialog } from '../../core/shell/dialogs';
import { state } from '../../core/state';
import { openAwaitedPractice } from '../../player/learn/cue_arrival';
import { refreshStudyPanel } from '../../player/learn/lower_panel';
import { shownPage, type LearnPage } from '../../player/learn/shown_page';
import { pauseEpisode } from '../../player/learn/media/pausing';
import {
  endSentenceVisit,
  isFindingPlace,
  noteWatchedTime,
  recordCourseProgress,
  returnToFilm,
  takeSavedPlace,
} from '../../player/learn/media/progress_recorder';
import { stopReader } from '../../player/learn/media/speech_reader';
import { closeSubtitleSettings } from '../../player/learn/picture/subtitle_settings';
import { wasAskedFor } from '../../player/watching';
import { closeWordPopup } from '../../words/learn_page/popup';
import { stopLessonRange } from './excerpt';

const lessonDialogModes = {
  'first-listen': { label: '首遍理解', panel: 'first-listen' },
  'sentence-listen': { label: '逐句精听', panel: 'sentence-practice' },
  'language-understanding': { label: '词句理解', panel: 'language' },
};

interface LessonDialogSession {
  dialog: HTMLDialogElement;
  page: LearnPage;
  stepId: string;
  /** The state of the page before the first opening. */
  before: { time: number; rate: number; panel: string; panelTop: number; top: number; left: number };
  /** The page was opened for a sentence, so `before.time` is not a place to which the film was watched. */
  visitsSentence: boolean;
  lifetime: Lifetime;
}

let session: LessonDialogSession | undefined;

export const lessonDialogIsOpen = (): boolean => session !== undefined;

const showsTask = (): boolean => Object.values(lessonDialogModes).some(({ panel }) => panel === state.panel);

const dialogView = (course: Course): Markup => html`
  <dialog class="lt-dialog" aria-labelledby="lt-dialog-title">
    <header>
      <small>本集学习工作台</small><h2 id="lt-dialog-title"></h2><p>${knownCourseTitle(course)}</p>
      <button type="button" data-lesson-close aria-label="关闭学习对话框" autofocus>×</button>
    </header>
    <nav aria-label="切换学习任务">
      ${Object.entries(lessonDialogModes).map(
        ([stepId, { label }]) => html`<button type="button" data-lesson-mode="${stepId}">${label}</button>`,
      )}
    </nav>
    <footer>回听仅播放对应片段 · 关闭后回到原观看位置</footer>
  </dialog>`;

const returnToPlace = (page: LearnPage, { time, rate }: LessonDialogSession['before']): void => {
  const watchedOn = state.videoTime !== time;
  returnToFilm(page.media, time);
  page.media.playbackRate = rate;
  if (watchedOn) recordCourseProgress({ force: true, page });
};

export const closeLessonDialog = ({ refresh = true, focus = true } = {}): void => {
  if (!session) return;
  const { page, stepId, before, visitsSentence, lifetime } = session;
  session = undefined;
  stopLessonRange();
  stopReader();
  // A redraw opens the dialog of a due sentence again, and the film goes on standing there.
  const endsVisit = visitsSentence && (refresh || !state.visitedSentence);
  const savedPlace = endsVisit ? takeSavedPlace(page.course) : 0;
  if (savedPlace > 0) endSentenceVisit();
  returnToPlace(page, savedPlace > 0 ? { ...before, time: savedPlace } : before);
  closeWordPopup();
  lifetime.end();

  // If the route has changed, the panel of the next page is chosen already.
  if (showsTask()) state.panel = before.panel;
  if (refresh) {
    // Notes that the learner has closed the dialog, so that no later redraw opens it again.
    if (state.pendingJournalReview) state.pendingJournalReview = { ...state.pendingJournalReview, putAside: true };
    refreshStudyPanel();
  }
  page.panel.scrollTop = before.panelTop;
  if (state.view !== 'learn') return;
  window.scrollTo({ top: before.top, left: before.left, behavior: 'instant' });
  if (focus) focusQuietly(findByAttribute(partOf(document, '.lm-method > ol'), 'data-learning-step', stepId));
  // The film may have come while the dialog was open.
  if (refresh) openAwaitedPractice(page);
};

const listenToDialog = (dialog: HTMLDialogElement, lifetime: Lifetime): void => {
  let pressedOnBackdrop = false;
  lifetime.listen(
    dialog,
    'pointerdown mousedown',
    (event: MouseEvent) => (pressedOnBackdrop = isOnBackdrop(dialog, event)),
  );
  lifetime.listen(dialog, 'click', (event: MouseEvent) => {
    if (pressedOnBackdrop && isOnBackdrop(dialog, event)) closeLessonDialog();
  });
  // Heard on the document, because after a redraw of the panel the focus is on the body.
  lifetime.listen(document, 'keydown', (event: KeyboardEvent) =>
    trapModalFocus(event, state.wordPopup ? '.lt-dialog [data-word-popover]' : '.lt-dialog'),
  );
  lifetime.listen(dialog, 'cancel', (event) => {
    event.preventDefault();
    if (state.wordPopup) closeWordPopup();
    else closeLessonDialog();
  });
  // Newer browsers close a dialog at a second Escape without asking.
  lifetime.listen(dialog, 'close', () => closeLessonDialog());
};

const borrowPanel = (page: LearnPage, stepId: string): LessonDialogSession => {
  const { course, shell, media, panel } = page;
  if (!isFindingPlace(media)) noteWatchedTime(page);
  const visitsSentence = wasAskedFor(state.visitedSentence);
  const before = {
    time: state.videoTime,
    rate: media.playbackRate,
    panel: showsTask() ? 'sentences' : state.panel,
    panelTop: panel.scrollTop,
    top: window.scrollY,
    left: window.scrollX,
  };
  pauseEpisode();
  stopReader();
  // The popup would lie behind the dialog, where it cannot be reached.
  closeWordPopup();

  const placeholder = elementFrom(html`<div class="lt-panel-placeholder" aria-hidden="true"></div>`);
  Object.assign(placeholder.style, { height: `${panel.offsetHeight}px`, gridArea: getComputedStyle(panel).gridArea });
  const dialog = elementFrom<HTMLDialogElement>(dialogView(course));
  panel.replaceWith(placeholder);
  partOf(dialog, 'footer').before(panel);
  shell.append(dialog);
  document.documentElement.classList.add('lt-dialog-open');
  showAppDialog(dialog, { staysInPlace: true });

  const lifetime = createLifetime();
  listenToDialog(dialog, lifetime);
  lifetime.add(() => {
    placeholder.replaceWith(panel);
    dialog.close();
    dialog.remove();
    document.documentElement.classList.remove('lt-dialog-open');
  });
  return { dialog, page, stepId, before, visitsSentence, lifetime };
};

/** If the dialog is open already, it changes to this step. Does nothing for a step without a task. */
export const openLessonDialog = (stepId: string): void => {
  const page = shownPage();
  if (!page || !hasKey(lessonDialogModes, stepId)) return;
  session ??= borrowPanel(page, stepId);
  session.stepId = stepId;

  const { label, panel } = lessonDialogModes[stepId];
  state.panel = panel;
  closeSubtitleSettings();
  showText(partOf(session.dialog, '#lt-dialog-title'), label);
  for (const tab of findAll(session.dialog, '[data-lesson-mode]')) {
    showAttribute(tab, 'aria-pressed', tab.dataset.lessonMode === stepId);
  }
  refreshStudyPanel();
  page.panel.scrollTop = 0;
};
