// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { bindLearningJournal, journalFields, journalSet, unbindLearningJournal } from '../../accounts/journal/journal';
import { journalKey } from '../../accounts/journal/journal_rules';
import { answerWith } from '../../accounts/test_replies';
import { lessonWorkKey } from '../../core/learning/lesson_work';
import { startAppState, state } from '../../core/state';
import { emptyStudyWork, setStudyDifficult } from '../model/study_work';
import { difficultCues, hardMarks, lessonWork, saveLessonWork, scheduleSentence } from './notes_and_marks';

const course = { id: 'c1' };
/**
 * `as const` keeps `type` and `value` as literals, which the action's type asks for.
 */
const mark = { type: 'difficult', key: '1.00:hi', value: 'hard', text: 'Hi.', start: 1 } as const;

/**
 * The account is set first, so that the journal is bound with a user already in the state.
 */
const signIn = () => {
  Object.assign(state, { authed: true, account: { userId: 'u1' } });
  bindLearningJournal();
};

// `saveLessonWork` finds its course through `currentId`, so it has to be set here. Vitest runs the
// returned function after each test, which unbinds the journal.
beforeEach(() => {
  localStorage.clear();
  startAppState();
  Object.assign(state, { courses: [course], currentId: course.id });
  answerWith({});
  return unbindLearningJournal;
});

// Note 0 is in both places and takes the journal's text, while note 1 is only on the device and
// stays. The same note id under `c2` must not leak in.
test('the journal wins key by key, and what only the device has stays', () => {
  signIn();
  const hard = { status: 'hard', text: 'Hi.', start: 1 };
  const stored = { notes: { 0: 'old', 1: 'only here' }, difficult: { gone: hard, kept: hard } };
  localStorage.setItem(lessonWorkKey('u1', 'c1'), JSON.stringify(stored));
  journalSet(journalKey('c1', 'note', 0), 'new');
  journalSet(journalKey('c2', 'note', 1), 'of another course');
  // A `clear` entry removes the device's mark, whereas `kept`, of which the journal knows nothing,
  // remains.
  journalSet(journalKey('c1', 'difficult', 'gone'), { ...hard, status: 'clear', dueAt: 0, interval: 0 });
  expect(lessonWork(course)).toEqual({ notes: { 0: 'new', 1: 'only here' }, difficult: { kept: hard }, version: 1 });
});

test('marking a sentence again makes it due at once, and "understood" takes it off the list', () => {
  signIn();
  const key = journalKey('c1', 'difficult', mark.key);
  // Due far in the future with an interval of 8, so the test fails if the old schedule outlives
  // the new mark.
  journalSet(key, { status: 'hard', text: 'Hi.', start: 1, dueAt: 9e12, interval: 8 });
  expect(saveLessonWork(mark)).toBe(true);
  // A precision of -6 allows half a million milliseconds, about eight minutes, around the present.
  expect(journalFields()[key]?.value).toMatchObject({ interval: 0, dueAt: expect.closeTo(Date.now(), -6) });
  saveLessonWork({ ...mark, value: 'understood' });
  expect(hardMarks(course).size).toBe(0);
});

// The first cue is marked in the study record but taken back in the journal, the second is only in
// the record, the third only in the journal, and the fourth in neither.
test('the player shows the marks of other devices, and older ones that the journal lacks', () => {
  signIn();
  const cues = [1, 2, 3, 4].map((start) => ({ start, end: start + 1, text: 'Hi.' }));
  const [takenBack, older, elsewhere] = cues;
  const work = [takenBack!, older!].reduce((work, cue) => setStudyDifficult(work, cue, true, ''), emptyStudyWork());
  scheduleSentence(course, takenBack!, false);
  scheduleSentence(course, elsewhere!, true);
  expect(cues.filter(difficultCues(course, work))).toEqual([older, elsewhere]);
});

// Without an account the mark is stored on the device, yet the answer is false because the journal
// didn't take it. A note needs only the device, and is cut to 1500 characters.
test('a guest keeps notes and marks on the device, but no review is promised', () => {
  expect(saveLessonWork({ type: 'note', id: '07', value: 'x'.repeat(2000) })).toBe(true);
  expect(saveLessonWork(mark)).toBe(false);
  expect(lessonWork(course).notes['07']).toHaveLength(1500);
  expect([...hardMarks(course).keys()]).toEqual([mark.key]);
});

// Only the next write fails, so the spy is set just before saving. The device is written first,
// and its failure must end the save before the journal is touched.
test('a full device is told of, and the journal is left alone', () => {
  signIn();
  vi.spyOn(localStorage, 'setItem').mockImplementationOnce(() => {
    throw new Error('full');
  });
  expect(saveLessonWork({ type: 'note', id: '0', value: 'lost?' })).toBe(false);
  expect(document.querySelector('.toast')?.textContent).toContain('请先复制笔记');
  expect(journalFields()).toEqual({});
});
