// Shows on the open page that its sentences have arrived, have failed, or are being loaded again. The film plays on.

import { partOf } from '../../core/elements';
import { insertMarkup } from '../../core/markup';
import { state } from '../../core/state';
import { refreshSentenceActive } from './cue_following';
import { forgetCues, loadCues } from './cue_loading';
import { getCurrentCues } from './cues';
import { refreshStudyPanel } from './lower_panel';
import { subtitleErrorBox } from './page_view';
import { prepareNativeFullscreenTrack } from './picture/native_track';
import { shownPage, type LearnPage } from './shown_page';

const panelsOfSentences = ['sentences', 'transcript', 'first-listen', 'sentence-practice', 'language'];

/** The sentence for which the pronunciation panel is to open as soon as the sentences are there. */
let cueToSpeak: number | undefined;

export const speakOnArrival = (cueIndex: number | undefined): void => {
  cueToSpeak = cueIndex;
};

/**
 * Opens the practice for which the page was opened. It waits for the film, and for the end of a task, in which the learner
 * may be writing.
 */
export const openAwaitedPractice = ({ course, ports, lifetime }: LearnPage): void => {
  if (!course.videoPath || ports.lesson.dialogIsOpen()) return;
  ports.shadowing.openPendingPreparation();

  const cueIndex = cueToSpeak;
  if (cueIndex === undefined || !getCurrentCues(course)[cueIndex]) return;
  lifetime.after(0, () => {
    if (cueToSpeak !== cueIndex) return;
    cueToSpeak = undefined;
    ports.shadowing.openPanel(cueIndex);
  });
};

/** Offers what needs both the media and the sentences. Called when either has arrived. */
export const offerPractice = (page: LearnPage): void => {
  const { media, course, slot, ports } = page;
  if (!course.videoPath) return;
  ports.shadowing.bind({ video: media, course, cues: getCurrentCues(course), host: slot });
  prepareNativeFullscreenTrack(media);
  openAwaitedPractice(page);
};

export const refreshLoadedCues = (): void => {
  const page = shownPage();
  if (!page) return;
  page.player.querySelector('.subtitle-error')?.remove();
  insertMarkup(partOf(page.player, '[data-subtitle-overlay]'), 'beforebegin', subtitleErrorBox());
  page.railRows = undefined;
  if (panelsOfSentences.includes(state.panel)) refreshStudyPanel({ keepPlace: true });
  refreshSentenceActive('auto');
  page.ports.lesson.refreshExperience();
  offerPractice(page);
};

/** Loads the subtitles again, with as many automatic retries as at first. */
export const retrySubtitles = ({ course }: LearnPage): void => {
  forgetCues(course.id);
  refreshLoadedCues();
  void loadCues(course, refreshLoadedCues);
};
