// What the controls of the learn page do. None of them redraws the page, which would stop the film.

import type { ClickRule, Commands } from '../../core/clicks';
import { closestTo, focusQuietly, partOf } from '../../core/elements';
import { elementFrom } from '../../core/markup';
import { isOneOf } from '../../core/values/outside';
import { state } from '../../core/state';
import { takeLearnStart } from '../../core/learning/learn_start';
import { trySaveLocal } from '../../core/storage/persistence';
import { preferenceChoices } from '../../core/storage/preferences';
import { cueRange } from '../excerpt';
import { retrySubtitles } from './cue_arrival';
import { practiceRates, showCardText, showLoop } from './cue_cards';
import { refreshSentenceActive } from './cue_following';
import { cueIndexOf, keepCueVisibleInside } from './cue_rows';
import { getCurrentCues } from './cues';
import { refreshStudyPanel } from './lower_panel';
import { pauseEpisode } from './media/pausing';
import { chooseSpeed, continueFromCue, playCue, replayVideo, requestPlay, togglePlay } from './media/playback';
import { speakCue } from './media/speech_reader';
import { studyMeta } from './page_view';
import { exitPlayerFullscreen, showCueRail, togglePlayerFullscreen } from './picture/fullscreen';
import { closeMiniPlayer, restoreMiniPlayerToSource, scheduleMiniPlayerUpdate } from './picture/mini_player';
import { subtitleOptionRules, toggleSubtitleSettings } from './picture/subtitle_settings';
import { isPractising, resumeFollowing, selectPracticeCue, setCueTextHidden } from './practice_selection';
import { onPage, shownPage, type LearnPage } from './shown_page';

const selectCard = ({ panel, panelRows, ports }: LearnPage, index: number): void => {
  // The index comes from an attribute of the page. One without a cue, NaN included, changes
  // nothing and leaves a running excerpt alone.
  if (!getCurrentCues()[index]) return;
  ports.lesson.stopExcerpt();
  selectPracticeCue(index);
  refreshSentenceActive();
  // The selection holds even if the panel has no card for it; only the scrolling and the focus are
  // left out.
  const card = panelRows?.rowOf(index);
  if (!card) return;
  keepCueVisibleInside(panel, card, 'auto');
  focusQuietly(partOf(card, '.practice-cue-select'));
};

const toggleCardText = (_: LearnPage, index: number, button: HTMLElement): void => {
  // The attribute still tells the state before the click. With "false" or no attribute the text
  // gets hidden, with "true" it is shown again.
  const hidden = button.getAttribute('aria-pressed') !== 'true';
  setCueTextHidden(index, hidden);
  showCardText(button.closest('.practice-cue')!, hidden);
};

const toggleLoop = ({ ports }: LearnPage, index: number): void => {
  // A second click on the control of the looping card ends the loop and leaves the selection as it
  // is.
  if (state.practiceLoopIndex === index) return ports.lesson.stopExcerpt();
  selectPracticeCue(index);
  const excerpt = ports.lesson.playExcerpt(cueRange(getCurrentCues()[index]), true);
  // A cue without a usable range yields an excerpt that is in phase "error" from the start. Its
  // card must not be shown as looping.
  if (excerpt && excerpt.phase !== 'error') showLoop(index);
};

const stopPractice = ({ ports }: LearnPage): void => {
  // Callers run this before they start another sound. An excerpt pauses its media element when it
  // ends, so stopping it afterwards could halt what has just begun.
  ports.lesson.stopExcerpt();
  ports.shadowing.stopSource();
};

/** In a lesson's task the list keeps its place, and the sentence is only played. */
const hearCue = (page: LearnPage, index: number, inLesson: boolean): void => {
  // An index without a cue goes to `playCue` even in a lesson, because there is no range to play.
  const cue = getCurrentCues()[index];
  if (inLesson && cue) page.ports.lesson.playExcerpt(cueRange(cue));
  else playCue(page, index);
};

const openPanel = ({ panel }: LearnPage, { dataset }: HTMLElement): void => {
  // The state is set before the panel is refreshed. A control with an empty `data-panel` passes on
  // the empty string, as only a missing value falls back to the sentences.
  state.panel = dataset.panel ?? 'sentences';
  state.subtitleSettingsOpen = false;
  // Only the list of sentences takes up following the film again; opening another panel leaves
  // that as it was.
  if (state.panel === 'sentences') resumeFollowing();
  refreshStudyPanel();
  // On a phone the panel lies below the fold. On this event the shell moves it up.
  document.dispatchEvent(new Event('qlw:show-following-cues'));
  // Without a heading of the sentences, the first element inside the panel's content serves as the
  // target. With "nearest", nothing scrolls if it is already in full view.
  const top = document.querySelector('.following-cues-head') ?? panel.firstElementChild?.firstElementChild;
  top?.scrollIntoView({ block: 'nearest', behavior: 'auto' });
};

const pickSpeed = (page: LearnPage, speed: number, option: HTMLElement): void => {
  // The number comes from an attribute, so NaN or a speed that is not on offer ends here and is
  // never stored.
  if (!isOneOf(preferenceChoices.speed, speed)) return;
  chooseSpeed(page, speed);
  // The choices stay open as long as one has the focus, and would cover the sentences.
  if (document.documentElement.hasAttribute('data-pointer-focus')) option.blur();
};

/** A rule for controls whose attribute `data-<name>` holds a number. */
const numberRule = (
  name: ClickRule['name'],
  act: (page: LearnPage, value: number, control: HTMLElement) => void,
  attribute = `data-${name}`,
): ClickRule => ({
  name,
  selector: `[${attribute}]`,
  act: onPage((page, control) => act(page, Number(control.getAttribute(attribute)), control)),
});

/** A rule that does nothing. It keeps the click from the card behind the control. */
const shield = (name: ClickRule['name'], selector: string): ClickRule => ({ name, selector, act: () => undefined });

/**
 * The name of a number rule also gives its attribute, unless a third argument names another. So
 * "practice-loop" answers to `[data-practice-loop]`, and the value "12" reaches `toggleLoop` as
 * the number 12.
 */
export const learnClickRules: ClickRule[] = [
  numberRule('practice-select', selectCard),
  numberRule('practice-follow', () => {
    resumeFollowing();
    refreshSentenceActive();
  }),
  shield('practice-rate', '[data-practice-rate]'),
  numberRule('practice-hide', toggleCardText),
  numberRule('practice-loop', toggleLoop),
  numberRule('practice-continue', (page, index) => {
    // The order matters: the excerpt has to be over, with its pause, before the film goes on from
    // the cue.
    stopPractice(page);
    resumeFollowing();
    continueFromCue(page, index);
  }),
  shield('practice-more', '.practice-more > summary'),
  numberRule('speed', pickSpeed, 'data-speed-option'),
  ...subtitleOptionRules,
  { name: 'study-panel', selector: '[data-panel]', act: onPage(openPanel) },
  numberRule('cue-play', (page, index) => hearCue(page, index, isPractising())),
  numberRule('cue-speak', (page, index) => {
    // Silences the practice sound first, so that it does not run on under the reading voice.
    stopPractice(page);
    speakCue(index);
  }),
  numberRule('cue', (page, index, row) => {
    // Two kinds of rows share this attribute. A plain row plays its cue at a click, while a
    // practice card is only selected and stays silent.
    if (!row.matches('.practice-cue')) return hearCue(page, index, page.ports.lesson.dialogIsOpen());
    selectPracticeCue(cueIndexOf(row));
    refreshSentenceActive();
  }),
];

export const learnCommands: Commands = {
  playPause: onPage(togglePlay),
  replayVideo: onPage(replayVideo),
  // The wrapper keeps the arguments of the command from `speakCue`, whose first parameter is an
  // index. Without one it chooses the cue itself.
  speakActiveCue: () => speakCue(),
  toggleSubtitleSettings: onPage(toggleSubtitleSettings),
  fullscreen: onPage(togglePlayerFullscreen),
  exitFullscreen: onPage(exitPlayerFullscreen),
  toggleFullscreenCueRail: onPage((page) => showCueRail(page, !state.fullscreenCueRailOpen)),
  restoreMiniPlayer: onPage(restoreMiniPlayerToSource),
  retrySubtitles: onPage(retrySubtitles),

  closeMiniPlayer: () => {
    // The film is paused before its small picture goes, so that it does not play on unseen.
    pauseEpisode();
    closeMiniPlayer();
  },

  dismissPlayerGuide: onPage(({ shell }) => {
    state.playerGuideSeen = true;
    trySaveLocal();
    shell.querySelector('.player-guide')?.remove();
    // Focus that was inside the guide is lost with it, so the main play button receives it.
    focusQuietly(shell.querySelector<HTMLElement>('.play-main'));
  }),

  toggleStudyMeta: onPage(({ shell, course }) => {
    // Flipped before the markup is built again. The new block replaces the old one together with
    // its toggle, which is why the focus is set anew on the toggle found afterwards.
    state.studyMetaOpen = !state.studyMetaOpen;
    trySaveLocal();
    partOf(shell, '.study-meta').replaceWith(elementFrom(studyMeta(course)));
    focusQuietly(partOf(shell, '.study-meta-toggle'));
    scheduleMiniPlayerUpdate();
  }),

  readOfficialDocument: onPage(({ course }, { dataset: { documentPath } }) => {
    // The path is taken from the page, so it must match one of the course's own documents exactly.
    // A course without documents opens none.
    if (!documentPath || !course.officialDocuments?.some(({ path }) => path === documentPath)) return;
    state.officialDocumentPath = documentPath;
    refreshStudyPanel();
  }),
};

/**
 * One listener on the shell serves the cards that are drawn later too, and it ends with the page's
 * lifetime.
 */
export const listenToCardTools = (page: LearnPage): void =>
  void page.lifetime.listen(page.shell, 'change', (event) => {
    // A change of any other control finds no select here and gives NaN, which is not among the
    // rates.
    const rate = Number(closestTo<HTMLSelectElement>(event, '[data-practice-rate]')?.value);
    if (practiceRates.includes(rate)) chooseSpeed(page, rate);
  });

/** For a tap on the queue's row of the open course, which plays without a redraw. False for any other course. */
export const playShownCourse = (courseId: string): boolean => {
  // Without a shown page the comparison fails as well. The learn start is taken only after the
  // course has matched, so a tap for another course does not touch it.
  const page = shownPage();
  if (page?.course.id !== courseId) return false;
  const beginsAgain = takeLearnStart(courseId)?.restarts;
  // A film that has played since it was opened is no film that was left.
  if (beginsAgain && page.media.played.length === 0) replayVideo(page);
  else requestPlay(page);
  // True whether the film begins again or goes on. It tells that the course was the open one, not
  // that playing has succeeded.
  return true;
};
