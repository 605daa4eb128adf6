// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import {
  addPracticeEvent,
  damagedStudyText,
  emptyStudyWork,
  entryOf,
  readStudyWork,
  setCueNote,
  setStudyDifficult,
  studyDifficultRecord,
} from './study_work';
import { rowsOf } from './test_rows';

/**
 * One row more than the 300 events or notes that are kept. The texts are all the same, so only the
 * times tell the rows apart.
 */
const rows = rowsOf(...Array.from({ length: 301 }, () => 'Bees dance.'));
const first = rows[0]!;

test('bad members of stored work are dropped, and any id is an ordinary key', () => {
  // Written as JSON text because parsing makes "__proto__" an ordinary member, which an object
  // literal would not.
  localStorage.setItem('work', '{"answers":{"__proto__":"mine","q":1},"cloze":[],"practiceEvents":"x","later":1}');
  const work = readStudyWork(localStorage, 'work');
  // A plain lookup of "constructor" would find the one that every object inherits.
  expect(['__proto__', 'q', 'constructor'].map((id) => entryOf(work.answers, id))).toEqual([
    'mine',
    undefined,
    undefined,
  ]);
  // An unknown member such as "later" is kept, so reading and storing again does not lose it.
  expect([work.cloze, work.practiceEvents, work]).toEqual([{}, undefined, expect.objectContaining({ later: 1 })]);
  expect(damagedStudyText(localStorage, 'work')).toContain('"practiceEvents":"x"');
  localStorage.setItem('work', JSON.stringify(work));
  expect(damagedStudyText(localStorage, 'work')).toBeUndefined();
});

test('a text with escapes is whole, and one that breaks off is damaged', () => {
  const isDamaged = (stored: string) => {
    localStorage.setItem('work', stored);
    return damagedStudyText(localStorage, 'work') === stored;
  };
  // The first text holds a JSON escape, which changes when it is parsed and written again but is
  // no damage. The second ends inside a string.
  expect(['{"answers":{"q":"\\u542c"}}', '{"answers":{"q":"听'].map(isDamaged)).toEqual([false, true]);
});

test('a mark that was taken off keeps its record and its first time', () => {
  // Taking the mark off on Friday sets the flag to false and leaves the time of Monday alone.
  const marked = setStudyDifficult(emptyStudyWork(), first, true, 'Monday');
  const record = studyDifficultRecord(setStudyDifficult(marked, first, false, 'Friday'), first);
  expect(record).toMatchObject({ difficult: false, markedAt: 'Monday', updatedAt: 'Friday' });
});

test('the oldest of 301 events goes, and a score beyond 100 is not kept', () => {
  // Rows start two seconds apart, so the scores run 0, 2, 4 and so on. The event with 0 is the one
  // that goes.
  const work = rows.reduce(
    (sofar, row) => addPracticeEvent(sofar, 'score', row, { score: row.start }, ''),
    emptyStudyWork(),
  );
  const scores = work.practiceEvents?.map(({ score }) => score);
  // The fiftieth event left has exactly 100, which is allowed. The next would have 102, so it
  // stays as an event but without a score.
  expect([scores?.length, scores?.[0], scores?.[49], scores?.[50]]).toEqual([300, 2, 100, undefined]);
});

test('with 300 notes one can be changed or removed, and none added', () => {
  // Leaves out the first row, which is thereby free to be the note too many.
  const full = rows.slice(1).reduce((work, row) => setCueNote(work, row, 'note', '')!, emptyStudyWork());
  // A refused note gives undefined, which shows up here as 0 and not as 300.
  const notesAfter = (index: number, text: string) =>
    Object.keys(setCueNote(full, rows[index]!, text, '')?.cueNotes ?? {}).length;
  expect([notesAfter(1, 'changed'), notesAfter(1, ' '), notesAfter(0, 'new')]).toEqual([300, 299, 0]);
});
