// Shows on the open page that its sentences have come, have failed, or are on their way again. The film plays on.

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

/** The sentence whose pronunciation panel the learner has come for, until the sentences are there. */
let cueToSpeak: number | undefined;

export const speakOnArrival = (cueIndex: number | undefined): void => {
  cueToSpeak = cueIndex;
};

/** What needs both the media and the sentences. It runs again when the later of the two arrives. */
export const offerPractice = (page: LearnPage): void => {
  const { media, course, slot, ports, lifetime } = page;
  if (!course.videoPath) return;
  const cues = getCurrentCues(course);
  ports.shadowing.bind({ video: media, course, cues, host: slot });
  ports.lesson.refreshExperience();
  ports.shadowing.openPendingPreparation();
  prepareNativeFullscreenTrack(media);

  const cueIndex = cueToSpeak;
  if (cueIndex === undefined || !cues[cueIndex]) return;
  lifetime.after(0, () => {
    if (cueToSpeak !== cueIndex) return;
    cueToSpeak = undefined;
    ports.shadowing.openPanel(cueIndex);
  });
};

export const refreshLoadedCues = (): void => {
  const page = shownPage();
  if (!page) return;
  page.player.querySelector('.subtitle-error')?.remove();
  insertMarkup(partOf(page.player, '[data-subtitle-overlay]'), 'beforebegin', subtitleErrorBox());
  page.railRows = undefined;
  if (panelsOfSentences.includes(state.panel)) refreshStudyPanel({ keepPlace: true });
  refreshSentenceActive('auto');
  offerPractice(page);
};

/** With all of the automatic retries again. */
export const retrySubtitles = ({ course }: LearnPage): void => {
  forgetCues(course.id);
  refreshLoadedCues();
  void loadCues(course, refreshLoadedCues);
};
