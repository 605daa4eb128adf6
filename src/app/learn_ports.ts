// What the folders above the learn page put into it.

import { returnsToLearning } from '../learning_home/centre/centre_state';
import type { LearnPorts } from '../player/learn/ports';
import { pauseBedtime } from '../source_player/bedtime/host';
import { renderPlaylistPanel } from '../source_player/queue/legacy_panels';
import { nextPlaylistCourse, preparePlaylistCourse } from '../source_player/queue/play_queue';
import { closeRetainedPlayer } from '../source_player/retained_player';
import { mountLearnersReader } from './document_reader';

const nothing = () => undefined;

export const learnPorts: LearnPorts = {
  lesson: {
    experienceLesson: nothing,
    learningMethod: nothing,
    masteryPanel: nothing,
    panels: { 'first-listen': nothing, 'sentence-practice': nothing, language: nothing },
    hardCues: () => () => false,
    playExcerpt: nothing,
    stopExcerpt: nothing,
    dialogIsOpen: () => false,
    syncTextVisibility: nothing,
    refreshExperience: nothing,
  },

  shadowing: {
    panel: nothing,
    openPanel: nothing,
    refreshPanel: nothing,
    stopSource: nothing,
    bind: nothing,
    openPendingPreparation: nothing,
    ownsMedia: () => false,
    handleEnded: () => false,
  },

  words: {
    clickableText: (text) => text,
    panel: nothing,
    popup: nothing,
    refreshList: nothing,
  },

  queue: {
    panel: renderPlaylistPanel,
    nextCourseId: (excluded = new Set()) => nextPlaylistCourse({ excludeIds: [...excluded] }) ?? '',
    prepare: preparePlaylistCourse,
  },

  endOtherPlayers: () => Promise.all([pauseBedtime(), closeRetainedPlayer()]),
  returnsToLearning,
  mountDocumentReader: () => mountLearnersReader(document),
};
