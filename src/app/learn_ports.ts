// Connects the learn page to the folders above it.

import { returnsToLearning } from '../learning_home/centre/centre_state';
import type { LearnPorts } from '../player/learn/ports';
import { pauseBedtime } from '../source_player/bedtime/host';
import { renderPlaylistPanel } from '../source_player/queue/legacy_panels';
import { nextPlaylistCourse } from '../source_player/queue/play_queue';
import { playQueuedCourse } from '../source_player/queue/queue_start';
import { closeRetainedPlayer } from '../source_player/retained_player';
import {
  continuousReading,
  openPendingContinuousPreparation,
  startContinuousReading,
} from '../speaking/learn_page/continuous_host';
import { refreshPronunciationPanel } from '../speaking/learn_page/panel_drawing';
import { stopPronunciationSourcePlayback } from '../speaking/learn_page/panel_playback';
import { renderPronunciationPanel } from '../speaking/learn_page/panel_view';
import { openPronunciationPanel } from '../speaking/learn_page/sentence_panel';
import { closeLessonDialog, lessonDialogIsOpen } from '../study/lesson/dialog';
import { playLessonExcerpt, stopLessonRange } from '../study/lesson/excerpt';
import { refreshExperienceLesson, renderExperienceLesson } from '../study/lesson/experience';
import { renderCourseMasteryPanel } from '../study/lesson/mastery';
import { learningMethodMarkup } from '../study/lesson/method_navigator';
import { hardCues } from '../study/lesson/notes_and_marks';
import { syncLessonTextVisibility } from '../study/lesson/task_input';
import { renderFirstListenTasks, renderLanguageTasks, renderSentenceTasks } from '../study/lesson/task_panels';
import { renderClickableText } from '../words/learn_page/clickable_text';
import { renderWordPopup } from '../words/learn_page/popup_view';
import { renderCurrentWordPanelList, renderWordPanel } from '../words/learn_page/word_panel';
import { mountLearnersReader } from './document_reader';

/**
 * Fills the ports of the learn page with functions from the lesson, speaking, word and queue
 * folders, so that the page need not import them itself. Functions that already fit are passed
 * straight through, and small arrow functions adapt the others. `endLearnPractice` is the other
 * half: it closes the lesson dialog, stops the excerpt and the pronunciation source, and then
 * unbinds the continuous reading.
 */
export const learnPorts: LearnPorts = {
  lesson: {
    experienceLesson: renderExperienceLesson,
    learningMethod: learningMethodMarkup,
    masteryPanel: renderCourseMasteryPanel,
    panels: {
      'first-listen': renderFirstListenTasks,
      'sentence-practice': renderSentenceTasks,
      language: renderLanguageTasks,
    },
    hardCues,
    playExcerpt: playLessonExcerpt,
    stopExcerpt: stopLessonRange,
    dialogIsOpen: lessonDialogIsOpen,
    syncTextVisibility: syncLessonTextVisibility,
    refreshExperience: refreshExperienceLesson,
  },

  shadowing: {
    panel: renderPronunciationPanel,
    openPanel: openPronunciationPanel,
    refreshPanel: refreshPronunciationPanel,
    stopSource: stopPronunciationSourcePlayback,
    // The host is asked for at each call, here and in the ports below, so none is fetched while
    // this module loads.
    bind: (binding) => continuousReading().bind(binding),
    start: startContinuousReading,
    openPendingPreparation: openPendingContinuousPreparation,
    ownsMedia: (media) => continuousReading().ownsMedia(media),
    handleEnded: (media) => continuousReading().handleEnded(media),
  },

  words: {
    clickableText: renderClickableText,
    panel: renderWordPanel,
    popup: renderWordPopup,
    refreshList: renderCurrentWordPanelList,
  },

  queue: {
    panel: renderPlaylistPanel,
    // Callers keep the excluded ids in a Set, whereas the queue takes an array. Without an
    // argument nothing is excluded, and if the queue has no further course, the result is still a
    // string, not undefined.
    nextCourseId: (excluded = new Set()) => nextPlaylistCourse({ excludeIds: [...excluded] }) ?? '',
    play: (courseId) => {
      // The continuous reading hears of the course before the queue starts it, so it is prepared
      // when playback sets in.
      continuousReading().playUnasked(courseId);
      playQueuedCourse(courseId, { followsFilm: true });
    },
  },

  // Both are started at once, and neither waits for the other. A caller that awaits the result
  // goes on when both are done, and a failure of either rejects the whole.
  endOtherPlayers: () => Promise.all([pauseBedtime(), closeRetainedPlayer()]),
  returnsToLearning,
  mountDocumentReader: () => mountLearnersReader(document),
};

/** Returns the page's panel and media element from whatever has borrowed them, before the page is replaced or left. */
export const endLearnPractice = (): void => {
  // Neither a refresh nor a return of the focus is wanted, because the page under the dialog is
  // about to go.
  closeLessonDialog({ refresh: false, focus: false });
  stopLessonRange();
  stopPronunciationSourcePlayback();
  // Undoes what the `bind` port set up, after the players have been stopped.
  continuousReading().unbind();
};
