/*
 * Checks the pure calculations behind the learning centre: plain records go in, and the lists,
 * counts and labels to be shown come out. Course progress is joined with planned courses and with
 * positions known only to the player, then sorted into ongoing and completed. Review items are
 * grouped by course and narrowed to a chosen scope, while the total stays that of all sources.
 * Journal entries are laid over the steps stored on the device. Apart from the catalogue in the
 * shared state, which is emptied before the scope cases, each test brings its own data.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { DueSentence } from '../../accounts/journal/journal_reviews';
import { journalKey } from '../../accounts/journal/journal_rules';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { state } from '../../core/state';
import { withJournalSteps } from './journal_updates';
import { buildLearningCourses, withDevicePositions, type LearningCourse } from './my_courses';
import { learningReviewBadge, reviewScopeModel, UNLINKED_REVIEW } from './review_scope';
import { CORE_COURSE } from '../../words/word_card';

/**
 * Takes one digit only, as the zero before it is fixed: `day(4)` gives "2020-01-04T00:00:00Z".
 */
const day = (number: number) => `2020-01-0${number}T00:00:00Z`;

describe('my courses', () => {
  const courses = [{ id: 'old' }, { id: 'new' }, { id: 'done' }, { id: 'planned' }, { id: 'draft', status: 'draft' }];
  const progress: ProgressMap = {
    old: { time: 5, completed: true, completionVersion: 2, lastViewedAt: day(1) },
    done: { completed: true, updatedAt: day(4) },
    new: { watchPercent: 3, updatedAt: day(3) },
    gone: { time: 5, updatedAt: day(2) },
    planned: { time: 0 },
  };
  const idsOf = (items: LearningCourse[]) => items.map(({ courseId }) => courseId);

  test('are the started and the planned ones, the latest first, and keep what has left the catalogue', () => {
    // "old" is started as well as planned and must still be listed once. "constructor" has no
    // progress, but a bare lookup on a plain object would find the inherited function.
    const plannedIds = ['planned', 'old', 'draft', 'constructor'];
    const { ongoing, completed } = buildLearningCourses(courses, progress, plannedIds);
    // Dated courses come first, from day 3 down to day 1. Those without a date follow in the order
    // of the plan.
    expect(idsOf(ongoing)).toEqual(['new', 'gone', 'old', 'planned', 'draft', 'constructor']);
    // "gone" and "constructor" are not in the catalogue and "draft" is not published, so they stay
    // listed but unavailable.
    expect(idsOf(ongoing.filter(({ available }) => available))).toEqual(['new', 'old', 'planned']);
    expect(idsOf(completed)).toEqual(['done']);
  });

  test('include what only the player has a position for', () => {
    const marked = (id: string, routeResumeTime: number) =>
      ({ id, routeStarted: true, routeResumeTime, routeLastStudiedAt: day(2) }) as const;
    const known = { a: { time: 30, updatedAt: day(1), revision: 4 }, b: { time: 3, updatedAt: day(3) } };
    // The further position and the later date are chosen separately: "a" keeps 30 seconds but
    // takes day 2, "b" takes 9 but keeps day 3. A started course at 0 is given 1, and "d", never
    // started, is left out.
    expect(withDevicePositions([marked('a', 9), marked('b', 9), marked('c', 0), { id: 'd' }], known)).toEqual({
      a: { time: 30, updatedAt: day(2), revision: 4 },
      b: { time: 9, updatedAt: day(3) },
      c: { time: 1, updatedAt: day(2) },
    });
  });
});

describe('the scope of the review', () => {
  beforeEach(() => void (state.v3Catalog = []));

  const word = (courseId?: string) => ({ key: '', card: { id: '', term: '', courseId } });
  const model = (scope: string) =>
    reviewScopeModel({
      findCourse: (id) => (['bees', 'new'].includes(id) ? { id, title: id } : undefined),
      words: [word(' '), word('bees'), word(), word(CORE_COURSE)],
      newWords: [word('bees'), word('new')],
      sentences: [{ courseId: 'gone' }, { courseId: 'bees' }] as DueSentence[],
      scope,
    });

  test('offers each source with its count, also those with only new words, and a chosen one that has run out', () => {
    // New words add a source but nothing to its count: "bees" has one word and one sentence, which
    // makes 2, and "new" has 0. A blank course id, a missing one and the core course together make
    // the 3 unlinked.
    expect(model('finished').options.map(({ title, count }) => `${title} ${count}`)).toEqual([
      '未关联课程 3',
      'bees 2',
      '课程暂不可用（记录保留） 1',
      'new 0',
      '课程暂不可用（记录保留） 0',
    ]);
  });

  test.for([
    ['', 4, 2, 2],
    ['bees', 1, 1, 1],
    [UNLINKED_REVIEW, 3, 0, 0],
  ] as const)('"%s" leaves %i words, %i new ones and %i sentences, of the same total', ([scope, ...counts]) => {
    const { words, newWords, sentences, total } = model(scope);
    expect([words, newWords, sentences].map(({ length }) => length)).toEqual(counts);
    // The four words and two sentences of all sources, whatever the scope. New words are not part
    // of it.
    expect(total).toBe(6);
  });
});

test('the badge says 0 only when everything is known', () => {
  const badges = [learningReviewBadge(0, true), learningReviewBadge(3, false), learningReviewBadge(0, false)];
  expect(badges).toEqual(['0', '3+', '…']);
});

test('steps in the journal complete and reopen the steps on this device', () => {
  // "goal-preview" is withdrawn by its false entry and "shadowing-score" is added by its true one.
  // "first-listen" has no entry and stays. "tram" has only a note, which must not touch its steps.
  const methods = { bees: { completedStepIds: ['goal-preview', 'first-listen'] }, tram: { own: true } };
  const fields = {
    [journalKey('bees', 'step', 'goal-preview')]: { value: false, revision: 1 },
    [journalKey('bees', 'step', 'shadowing-score')]: { value: true, revision: 1 },
    [journalKey('tram', 'note', 0)]: { value: 'a note', revision: 1 },
  };
  expect(withJournalSteps(methods, fields)).toEqual({
    bees: expect.objectContaining({ completedStepIds: ['first-listen', 'shadowing-score'] }),
    tram: { own: true },
  });
});
