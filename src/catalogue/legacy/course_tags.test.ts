/*
 * Checks which three tags a course gets and in which order: the main one first, then those on the
 * subject, without repeats.
 */
import { expect, test } from 'vitest';
import type { Course } from '../course';
import { selectListeningLibraryTags } from './course_tags';

const paths = [
  {
    courses: ['by-id', { courseId: 'by-record' }],
    defaults: { cefr: { entry: 'B1', target: 'B2' }, ieltsTrainingReference: { minimumBand: 5, maximumBand: 6.5 } },
  },
];

// In the last row the blank `mainTag` is passed over for `Exam`, and `EXAM` is dropped as its
// repeat.
test.for<[Partial<Course>, string[]]>([
  [{ id: 'by-record', mainTag: '自带' }, ['CEFR B1–B2', '雅思训练参考 5–6.5', '人物与文化']],
  [{ level: 3, topic: 'News English' }, ['B1-B2', '新闻英语', 'News English']],
  [{ level: 0, mediaType: 'video' }, ['基础精听', '人物与文化', '视频精听']],
  [{ mediaType: 'audio', channel: '电台' }, ['精听', '播客听力', '电台']],
  [{ mainTag: ' ', learningGoal: 'Exam', auxiliaryTags: ['EXAM', '口音'] }, ['Exam', '口音', '人物与文化']],
])('%j is tagged %j', ([members, tags]) => {
  // The members come after the default id, so a row may replace it.
  expect(selectListeningLibraryTags({ id: 'course', ...members }, paths)).toEqual(tags);
});
