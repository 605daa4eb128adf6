// What the main page needs for studying an episode.

import { ownerMark } from '../../core/late_answers';
import { catalogCourse } from '../../core/learning/courses';
import { v3Frame } from '../../core/shell/frame';
import { state } from '../../core/state';
import { studyOverview } from '../../study/overview';
import type { Wiring } from './wiring';

export const studyWiring = {
  views: {
    content: () =>
      v3Frame('本期学习', studyOverview(catalogCourse(state.currentId), ownerMark(), ['watch']), 'library'),
  },
} satisfies Wiring;
