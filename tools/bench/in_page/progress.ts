// Merges a history of which each side has played half the courses later.

import { mergeRevisionProgress, type ProgressMap } from '../../../src/core/learning/progress_merge';
import { medianTime } from '../timing';

/**
 * Builds one side's 2,000 progress entries, and measure times the merge of two such histories over
 * the same course ids. Both are built once, before the timing.
 */
const history = (side: 0 | 1): ProgressMap =>
  Object.fromEntries(
    Array.from({ length: 2000 }, (_, index) => {
      const courseId = `course-${index}`;
      const time = index % 2 === side ? 240.5 : 60.25;
      // Hours past 23 roll into later days; the seconds decide which side is later, as course 0
      // gets 00:04:00 locally and 00:01:00 remotely.
      const updatedAt = new Date(Date.UTC(2024, 0, 1, index, 0, time)).toISOString();
      const marks = { masteryReady: false, masteryCompleted: false, completed: false, completionVersion: 2 };
      const position = { time, duration: 300, activeCue: 7, watchPercent: time / 3, updatedAt };
      return [courseId, { courseId, revision: 1 + side, ...position, methodSteps: 2, methodTotal: 6, ...marks }];
    }),
  );

export const measure = () => {
  const [local, remote] = [history(0), history(1)];
  return medianTime(() => mergeRevisionProgress(local, remote));
};
