// Brings a freshly drawn learn page to life, and retires its media element when the page is drawn again or left.

import { ensureCourseMedia, scheduleCourseMediaRefresh, stopCourseMediaTimers } from '../../accounts/course_media';
import type { Course } from '../../catalogue/course';
import { currentCourse } from '../../catalogue/legacy_library';
import { preferredPlaybackUrl } from '../../catalogue/media_address';
import { partOf } from '../../core/elements';
import { rememberOwner } from '../../core/late_answers';
import { courseProgress } from '../../core/learning/courses';
import { takeLearnStart, type LearnStart } from '../../core/learning/learn_start';
import { after, createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import { keepFirstPlace } from '../../core/media/first_place';
import { releaseMediaElement } from '../../core/media/media_elements';
import { updateMarkup } from '../../core/markup_update';
import { updateWhenReleased } from '../../core/shell/idle_redraw';
import { signals } from '../../core/signals';
import { asNumber } from '../../core/values/outside';
import { state } from '../../core/state';
import { listenToCardTools } from './commands';
import { offerPractice, refreshLoadedCues, speakOnArrival } from './cue_arrival';
import { mountCueFollowing, refreshSentenceActive } from './cue_following';
import { dropSubtitleLoad, loadCues } from './cue_loading';
import { findCueIndexAtTime, getCurrentCues } from './cues';
import { adoptPanelRows } from './lower_panel';
import { headingLinks } from './page_view';
import { abandonPlaybackLease } from './media/lease';
import { listenToMedia } from './media/media_events';
import { prewarmCourseMedia } from './media/media_prewarm';
import { addressWait, lineWait, pauseEpisode } from './media/pausing';
import { applySpeed, requestPlay } from './media/playback';
import { showPlaybackLine, updatePlaybackError } from './media/playback_line';
import {
  captureVideoSnapshot,
  isLeftBehind,
  restoreVideo,
  returnToFilm,
  takeSavedPlace,
} from './media/progress_recorder';
import { stopReader } from './media/speech_reader';
import { forgetPlaybackHealth, scheduleVideoProgressWatchdog } from './media/watchdogs';
import { mountFullscreen } from './picture/fullscreen';
import { mountMiniPlayer, showPlaying } from './picture/mini_player';
import { clearNativeFullscreenTrack } from './picture/native_track';
import { mountPlayerChrome } from './picture/player_chrome';
import { refreshSubtitleSettingsPanel } from './picture/subtitle_settings';
import { mountSubtitleOverlay } from './picture/subtitle_overlay';
import { forgetExcerpt, playsExcerpt } from '../excerpt';
import { LONGEST_WAIT } from '../line_return';
import { visitTo } from '../watching';
import type { LearnPorts } from './ports';
import { isPlaying, shownPage, showPage, waitsToPlayOn, type LearnPage } from './shown_page';

const mountedPage = createSlot();

/** Lets the film begin by itself when its address comes, unless that takes too long. */
const playWhenReady = (): void => addressWait.hold(after(LONGEST_WAIT, pauseEpisode));

const cueAtPlace = (course: Course): number => {
  const cues = getCurrentCues(course);
  return cues.length > 0 ? findCueIndexAtTime(state.videoTime, cues) : asNumber(courseProgress(course)?.activeCue);
};

/** Begins a visit of the course, at the place where it was left unless another start is asked for. */
const takeUpCourse = (course: Course, { plays = false, restarts = false, at, cue, speaks }: LearnStart = {}): void => {
  const savedPlace = takeSavedPlace(course);
  addressWait.clear();
  if (plays) playWhenReady();
  speakOnArrival(speaks ? cue : undefined);
  state.videoCourseId = course.id;
  state.videoTime = restarts ? 0 : (at ?? savedPlace);
  state.visitedSentence = at === undefined ? undefined : visitTo(at);
  state.activeCue = (at === undefined ? undefined : cue) ?? cueAtPlace(course);
  Object.assign(state, { miniPlayerDismissed: false, miniPlayerAutoFollowSuppressed: false });
  updatePlaybackError();
};

/** Call it when the account's progress has come. */
export const followAccountPlace = (): void => {
  const page = shownPage();
  if (!page || addressWait.filled || !isLeftBehind(page)) return;
  // The learner has gone on elsewhere, and no longer waits for the line here.
  lineWait.clear();
  returnToFilm(page.media, takeSavedPlace(page.course));
  state.activeCue = cueAtPlace(page.course);
  refreshSentenceActive('auto');
};

const prepareMedia = (page: LearnPage): void => {
  const { media, course, lifetime } = page;
  prewarmCourseMedia(course);
  scheduleCourseMediaRefresh(course);
  lifetime.add(keepFirstPlace(media));
  restoreVideo(page);
  listenToMedia(page);
  scheduleVideoProgressWatchdog(page);
  if (lineWait.filled) showPlaying(true);
  if (!addressWait.filled) return;
  addressWait.clear();
  requestPlay(page, () => {
    const stop = lifetime.listen(media, 'canplay', () => requestPlay(page), { once: true });
    // Once the film has played, a later "canplay" must not undo the learner's pause.
    lifetime.listen(media, 'play', stop, { once: true });
  });
};

const askForCues = (course: Course): void => {
  if (state.cuesCourseId !== course.id) void loadCues(course, refreshLoadedCues);
};

/**
 * Gives the open page its film when the address comes. A redraw would close the task in which the learner may be writing.
 */
const awaitAddress = (page: LearnPage): void => {
  const { media, course, lifetime } = page;
  const waiting = createLifetime();
  lifetime.add(waiting.end);
  waiting.listen(media, 'play', () => playsExcerpt(media) || playWhenReady());
  waiting.listen(media, 'pause', addressWait.clear);
  // Else an impatient second tap on "play" would take back the first.
  waiting.listen(media, 'play pause', () => showPlaying(isPlaying(media) && !playsExcerpt(media)));

  const takeAddress = () => {
    if (!course.videoPath) {
      showPlaybackLine(page);
      // The answer may have been meant for another learner.
      return void ensureCourseMedia(course);
    }
    waiting.end();
    updatePlaybackError();
    const hasStarted = !media.paused;
    forgetExcerpt(media);
    // The film would begin at a sentence that was asked for meanwhile.
    media.currentTime = 0;
    media.src = preferredPlaybackUrl(course.videoPath);
    prepareMedia(page);
    offerPractice(page);
    askForCues(course);
    // The film, or a sentence, was started when nobody listened to the element yet.
    if (hasStarted) for (const type of ['play', 'waiting']) media.dispatchEvent(new Event(type));
  };
  waiting.add(signals.courseMediaAsked.listen(takeAddress));
  void ensureCourseMedia(course);
};

/** The heading leads to the transcript, but the list of transcripts may come later than the page. */
const followTranscripts = ({ course, shell, lifetime }: LearnPage): void => {
  const showLinks = () => updateMarkup(partOf(shell, '.study-top > div'), headingLinks(course));
  lifetime.add(signals.transcriptIndexRead.listen(() => updateWhenReleased(showLinks)));
};

const leaveCourse = (): void => {
  lineWait.clear();
  abandonPlaybackLease();
  dropSubtitleLoad();
  stopCourseMediaTimers();
  forgetPlaybackHealth();
  stopReader();
  addressWait.clear();
  speakOnArrival(undefined);
  // The next visit begins again, at the place that has been saved by then.
  state.videoCourseId = '';
};

const retire = (page: LearnPage): void => {
  captureVideoSnapshot(page);
  page.lifetime.end();
  clearNativeFullscreenTrack();
  releaseMediaElement(page.media);
  state.videoPlaying = false;
};

/** Closes the page when the owner or the whole page goes, since no redraw will. */
export const closeLearnPage = (): void => {
  if (!shownPage()) return;
  mountedPage.clear();
  leaveCourse();
};

const findParts = (shell: HTMLElement, course: Course, ports: LearnPorts): LearnPage => ({
  course,
  shell,
  media: partOf<HTMLMediaElement>(shell, '#learningVideo'),
  player: partOf(shell, '.study-video'),
  slot: partOf(shell, '.study-video-slot'),
  panel: partOf(shell, '.sentence-area'),
  rail: shell.querySelector<HTMLElement>('.fullscreen-cue-list'),
  ports,
  listDrawing: createSlot(),
  lifetime: createLifetime(),
  sameOwner: rememberOwner(),
});

export const mountLearnPage = (root: ParentNode, ports: LearnPorts): Dispose | undefined => {
  const course = currentCourse();
  if (state.pendingJournalReview?.courseId !== course?.id) state.pendingJournalReview = null;
  if (!course) return undefined;
  const page = findParts(partOf(root, '.study-shell'), course, ports);
  const { media, lifetime } = page;
  mountedPage.hold(() => retire(page));
  showPage(page);
  const start = takeLearnStart(course.id);
  if (start || course.id !== state.videoCourseId) takeUpCourse(course, start);

  adoptPanelRows(page);
  mountCueFollowing(page);
  mountMiniPlayer(page);
  mountPlayerChrome(page);
  mountSubtitleOverlay(page);
  mountFullscreen(page);
  followTranscripts(page);
  listenToCardTools(page);
  lifetime.listen(media, 'contextmenu', (event) => event.preventDefault());
  lifetime.listen(window, 'qlw:media-interrupted pagehide', () => {
    captureVideoSnapshot(page);
    abandonPlaybackLease();
    if (!media.paused || waitsToPlayOn(media) || lineWait.filled || addressWait.filled) pauseEpisode();
  });
  lifetime.listen(window, 'pagehide', clearNativeFullscreenTrack);
  ports.lesson.syncTextVisibility();
  refreshSubtitleSettingsPanel(page);
  refreshSentenceActive('auto');

  applySpeed(media);
  if (course.videoPath) prepareMedia(page);
  else awaitAddress(page);
  offerPractice(page);
  // A service may name the subtitles only with the film.
  if (course.videoPath || course.subtitleEnPath || course.subtitleZhPath) askForCues(course);

  return () => (state.view === 'learn' && currentCourse()?.id === course.id ? mountedPage.clear() : closeLearnPage());
};
