// The library with 5,000 courses: searching, drawing a change, and scrolling, each against its budget.

import { budget, measureInPage, type Measurement, type Row } from './measurement';
import type { LibraryTimes } from './in_page/library';

const withinBudget = (what: string, ours: number, limit: number): Row => ({
  what: `5,000 courses, ${what}`,
  unit: 'ms',
  ours,
  ...budget(limit),
});

export const measureLibrary: Measurement = async (preview) => {
  const times = await measureInPage<LibraryTimes>(preview, 'library');
  return [
    withinBudget('first search', times.firstSearch, 50),
    withinBudget('search', times.search, 50),
    withinBudget('drawing one changed card', times.changedCard, 8),
    {
      what: '5,000 courses, taking in a changed catalogue',
      unit: 'ms',
      ours: times.intake,
      against: { name: 'parsing its JSON', value: times.parsing },
      // Every member of a course is checked, and compared with the one before. That spares drawing what is the same.
      wantedRatio: 4,
    },
    {
      what: '5,000 courses, a frame of scrolling',
      unit: 'ms',
      ours: times.scrollingFrame,
      against: { name: 'a frame at rest', value: times.restingFrame },
      wantedRatio: 1.05,
    },
  ];
};
