// What the folders above the learn page put into it.

import { html } from '../core/markup';
import type { LearnPorts } from '../player/learn/ports';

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
    panel: () => html``,
    nextCourseId: () => '',
    prepare: nothing,
  },

  returnsToLearning: () => false,
  supportWidget: nothing,
};
