// Merges a history of which each side has played half the courses later, and uploads what the server lacks.

import { createProgressSync } from '../../../src/accounts/progress/progress_exchange';
import { asRecord } from '../../../src/core/outside';
import { mergeRevisionProgress, readProgressMap, type ProgressMap } from '../../../src/core/learning/progress_merge';
import { medianTime } from '../timing';

const history = (side: 0 | 1): ProgressMap =>
  Object.fromEntries(
    Array.from({ length: 2000 }, (_, index) => {
      const courseId = `course-${index}`;
      const time = index % 2 === side ? 240.5 : 60.25;
      const updatedAt = new Date(Date.UTC(2024, 0, 1, index, 0, time)).toISOString();
      const marks = { masteryReady: false, masteryCompleted: false, completed: false, completionVersion: 2 };
      const position = { time, duration: 300, activeCue: 7, watchPercent: time / 3, updatedAt };
      return [courseId, { courseId, revision: 1 + side, ...position, methodSteps: 2, methodTotal: 6, ...marks }];
    }),
  );

const largestUploadOf = async (local: ProgressMap, remote: ProgressMap): Promise<number> => {
  const sizes: number[] = [];
  const sync = createProgressSync({
    records: { progress: local },
    userId: '',
    request: async (body) => {
      const sent = readProgressMap(asRecord(body).progress);
      sizes.push(Object.keys(sent).length);
      return { progress: body ? sent : remote };
    },
    revisioned: () => true,
    isCurrent: () => true,
    isOnline: () => true,
    isVisible: () => true,
    save: () => true,
  });
  await sync.read();
  await sync.uploaded();
  return Math.max(...sizes);
};

export const measure = async () => {
  const [local, remote] = [history(0), history(1)];
  return {
    merge: await medianTime(() => mergeRevisionProgress(local, remote)),
    largestUpload: await largestUploadOf(local, remote),
  };
};
