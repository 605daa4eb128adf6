/*
 * Checks which episode nextEpisode names and for which reason. Most cases are rows of a table with
 * a title, the facts that differ and the expected outcome; the facts are spread over a small
 * catalogue and an empty progress, so a row states only what matters to it. The fixtures share one
 * timeline of numbered days, because many rules compare when a lesson was left, completed or
 * played with when the level became known. Moving a fixture by a day can therefore turn an outcome
 * round.
 */
import { expect, test } from 'vitest';
import type { Course } from '../catalogue/course';
import { kidsCourse, learnCourse } from '../catalogue/test_courses';
import type { ProgressEntry, ProgressMap } from '../core/learning/progress_merge';
import { nextEpisode, type LearningFacts } from './next_episode';
import { placedAt } from './personal/test_placement';
import { clearedCourse, resultAt } from './test_plans';

/** Their bands are those of an episode of the level and of the step below it. */
const ofBands = (id: string, practiceBands: number[], members: Partial<Course> = {}) =>
  clearedCourse(id, { ...members, v3Eligibility: { ...clearedCourse(id).v3Eligibility, practiceBands } });

/**
 * The order matters, since the catalogue decides where nothing else does. The draft stands before
 * the other courses of band 0, so it would show up in the beginner's cases if drafts were offered.
 * The dialogue holds band 0 as well, but its highest band is 1, which makes it harder than the
 * garden. The garden and the kite have equal bands, and the garden is listed first.
 */
const courses = [
  ofBands('press', [2, 3]),
  ofBands('draft', [0], { status: 'draft' }),
  ofBands('dialogue', [0, 1]),
  ofBands('garden', [0]),
  ofBands('kite', [0]),
  ofBands('news', [1, 2]),
];

/**
 * Takes one digit only, as the zero before it is fixed.
 */
const dayAt = (day: number) => `2026-10-0${day}T08:00:00Z`;
/**
 * Played to its end on day 1 but not completed. Such a course is no longer open, and when it comes
 * again the reason is 'practise' and not 'revisit'.
 */
const seen = { time: 60, duration: 60, watchPercent: 100, updatedAt: dayAt(1) };
/**
 * The day sets only the completion; updatedAt stays at day 1. So completed(3) was completed after
 * a lesson left on day 2, though its last update is older.
 */
const completed = (day: number): ProgressEntry => ({ ...seen, masteryCompleted: true, completedAt: dayAt(day) });
/**
 * A part of the facts, to be spread into a row. Unlike the other times, leftAt is a number of
 * milliseconds.
 */
const left = (id: string, day: number) => ({ left: [{ id, leftAt: Date.parse(dayAt(day)) }] });
/**
 * Has no confirmedAt, so this level alone makes no lesson give way that was left earlier. Rows
 * that need that add the time themselves.
 */
const beginner = { age: 30, englishLevel: 'beginner' };
/**
 * With an entry for each course nothing is open any more, and nextEpisode gets to its last steps,
 * where it looks for what is being heard again and then for what to repeat.
 */
const everySeen = Object.fromEntries(courses.map(({ id }) => [id, seen]));
const everyCompleted = Object.fromEntries(courses.map(({ id }) => [id, completed(1)]));

// The rows follow the order of the decisions in nextEpisode: the level, what was left, the plan,
// what fits, and at last the repeats. A placement at B1 means difficulty 2, so the news with its
// highest band 2 comes before the press with 3. With both of them seen, the dialogue is one step
// away from band 2 and the garden two. In the last row 84 % of 3600 would be 3024, so a saved time
// of 3010 lies below the rounded share although nobody has started again.
test.for<[string, Partial<LearningFacts>, string]>([
  ['without a named level the first of the catalogue comes', {}, 'discover press'],
  ['a beginner begins at the easiest level', { profile: beginner }, 'discover garden'],
  ['and so does who is not sure', { profile: { ...beginner, englishLevel: 'unsure' } }, 'discover garden'],
  ['the middle level begins with what is made for it', { profile: { englishLevel: 'intermediate' } }, 'discover news'],
  ['a listening placement says more than that', { placed: placedAt('B1'), profile: beginner }, 'discover news'],
  ['the lesson that was left comes before the plan', { ...left('news', 2), plannedIds: ['kite'] }, 'continue news'],
  [
    'unless it is none of the plan, and another was completed since',
    { ...left('news', 2), plannedIds: ['kite'], progress: { press: completed(3) } },
    'plan kite',
  ],
  [
    'one of the plan goes on even then',
    { ...left('news', 2), plannedIds: ['kite', 'news'], progress: { press: completed(3) } },
    'continue news',
  ],
  [
    'and without a plan any does',
    { ...left('news', 2), profile: beginner, progress: { press: completed(3) } },
    'continue news',
  ],
  ['the plan passes over what was seen', { plannedIds: ['kite', 'news'], progress: { kite: seen } }, 'plan news'],
  [
    'also when it was looked at again',
    { plannedIds: ['kite', 'news'], progress: { kite: { ...seen, time: 3 } } },
    'plan news',
  ],
  [
    'the next of the plan that was begun, such as in bed, goes on',
    { plannedIds: ['kite', 'news'], progress: { kite: { time: 9, duration: 60 } } },
    'continue kite',
  ],
  [
    'after the plan comes what fits its result',
    { result: resultAt(2), profile: beginner, plannedIds: ['press'], progress: { press: seen } },
    'discover news',
  ],
  [
    'and when nothing of the band is left, the nearest',
    { result: resultAt(2), profile: beginner, plannedIds: [], progress: { press: seen, news: completed(1) } },
    'discover dialogue',
  ],
  ['when all was seen, the plan is practised', { plannedIds: ['kite'], progress: everySeen }, 'practise kite'],
  ['when all is completed, it comes again', { plannedIds: ['kite'], progress: everyCompleted }, 'revisit kite'],
  [
    'but first the one that is being heard again',
    { plannedIds: ['kite'], progress: { ...everyCompleted, news: { ...completed(1), time: 30 } } },
    'continue news',
  ],
  [
    'which is none that was completed and left before its end',
    {
      plannedIds: ['kite'],
      // Its completion has rounded 83.6 %.
      progress: { ...everyCompleted, news: { ...completed(1), time: 3010, duration: 3600, watchPercent: 84 } },
    },
    'revisit kite',
  ],
])('%s', ([, facts, expected]) => {
  // The facts come last, so a row with its own progress replaces the empty one.
  const { course, reason } = nextEpisode({ courses, progress: {}, ...facts })!;
  // One text holds both the reason and the id, so a failure shows the two together.
  expect(`${reason} ${course.id}`).toBe(expected);
});

/**
 * The level becomes known on day 3. A lesson left on day 2 is older than that and may give way,
 * one left on day 4 was chosen afterwards. The press with its bands 2 and 3 does not hold band 0,
 * while the dialogue does.
 */
const assessed = { result: resultAt(0), assessedAt: dayAt(3), plannedIds: ['kite'] };
/**
 * A2 means difficulty 1. The press is a full step above it, and a band must be less than one step
 * away to fit.
 */
const placed = placedAt('A2', { completedAt: dayAt(3) });

// Each row changes one condition of whatGivesWay. Of 60 seconds, 30 are half and keep the press in
// any case. 15 are a quarter, which is enough only if another course was played out on an earlier
// day: day 1 is earlier than a lesson left on day 2, but not than one left on day 1. 5 seconds are
// too few even then. A completion on day 1 shows that the learner was no newcomer on day 2.
test.for<[string, Partial<LearningFacts>, string]>([
  ['a hard one gives way to the plan of a later assessment', { ...left('press', 2), ...assessed }, 'plan kite'],
  ['one that fits goes on', { ...left('dialogue', 2), ...assessed }, 'continue dialogue'],
  ['so does a hard one of the plan', { ...left('press', 2), ...assessed, plannedIds: ['press'] }, 'continue press'],
  ['and one that was chosen in spite of the plan', { ...left('press', 4), ...assessed }, 'continue press'],
  [
    'and one that is half seen, since the level may only have been found again',
    { ...left('press', 2), ...assessed, progress: { press: { time: 30, duration: 60 } } },
    'continue press',
  ],
  [
    'and one that is seen to a quarter, by somebody who had played another to its end on an earlier day',
    { ...left('press', 2), ...assessed, progress: { news: seen, press: { time: 15, duration: 60 } } },
    'continue press',
  ],
  [
    'but not if the other was played on the same day',
    { ...left('press', 1), ...assessed, progress: { news: seen, press: { time: 15, duration: 60 } } },
    'plan kite',
  ],
  [
    'nor if this one was only looked into',
    { ...left('press', 2), ...assessed, progress: { news: seen, press: { time: 5, duration: 60 } } },
    'plan kite',
  ],
  [
    'and where the last one gives way, the one before it goes on',
    { ...assessed, left: [...left('press', 2).left, ...left('dialogue', 1).left] },
    'continue dialogue',
  ],
  [
    'and one of somebody who had completed a lesson by then',
    { ...left('press', 2), ...assessed, progress: { news: completed(1) } },
    'continue press',
  ],
  ['a listening placement counts as well', { ...left('press', 2), placed }, 'discover dialogue'],
  [
    'and a level that was only named',
    { ...left('press', 2), profile: { ...beginner, confirmedAt: dayAt(3) } },
    'discover garden',
  ],
  [
    'but not that somebody is unsure of it',
    { ...left('press', 2), profile: { age: 30, englishLevel: 'unsure', confirmedAt: dayAt(3) } },
    'continue press',
  ],
])('of the lessons that were left before the level was known, %s', ([, facts, expected]) => {
  const { course, reason } = nextEpisode({ courses, progress: {}, ...facts })!;
  expect(`${reason} ${course.id}`).toBe(expected);
});

test('of two that are equally far from the level the easier one comes first', () => {
  // The highest bands 4 and 0 are both two steps from band 2, and neither course fits. The hard
  // one is listed first, so the catalogue's order alone would give the wrong answer.
  const around = [ofBands('hard', [3, 4]), ofBands('easy', [0])];
  expect(nextEpisode({ courses: around, progress: {}, result: resultAt(2) })?.course.id).toBe('easy');
});

// The last column is the whole order in which the courses are offered. At band 2 the story comes
// before the talk, whose lowest band 3 is a full step away. Without a level there is nothing to
// fit, so the story comes after all lessons.
test.for<[string, Partial<LearningFacts>, string[]]>([
  ['a measured level', { result: resultAt(2), profile: { age: 30 } }, ['press', 'unreviewed', 'story', 'talk']],
  ['a named level', { profile: { englishLevel: 'intermediate' } }, ['press', 'unreviewed', 'story', 'talk']],
  ['no level', {}, ['press', 'unreviewed', 'talk', 'story']],
])('with %s a bedtime story comes after all lessons that fit', ([, facts, expected]) => {
  // Its bands suit the middle level exactly, and it is listed first below, so only its being a
  // bedtime story can put it behind the others.
  const story = ofBands('story', [1, 2], { channel: '晚安故事', publishDate: '2026-10-09' });
  const lessons = [ofBands('press', [2, 3]), learnCourse('unreviewed', { level: 2 }), ofBands('talk', [3, 4])];
  const evening = [story, ...lessons];
  // Filled during the loop: the same object goes into each call, so a call sees what the earlier
  // ones have offered.
  const progress: ProgressMap = {};
  const offered = evening.map(() => {
    const { id } = nextEpisode({ courses: evening, progress, ...facts })!.course;
    // Marking the course as seen closes it, and the next call has to name another. Without this
    // each pass would return the first course again.
    progress[id] = seen;
    return id;
  });
  expect(offered).toEqual(expected);
});

test('where nobody has reviewed the bands, the difficulty says what suits a beginner', () => {
  // The easiest is neither first nor last in the list. Difficulty 1 gives the bands 0 and 1, which
  // hold a beginner's band; 2 and 3 begin at bands 1 and 2.
  const listed = [3, 1, 2].map((level) => ({ id: `level-${level}`, level }));
  const { course } = nextEpisode({ courses: listed, progress: {}, profile: beginner })!;
  expect(course.id).toBe('level-1');
});

/**
 * The ages reach from 4 to 120, so this review lets in adults as well and only the level can lead
 * them elsewhere.
 */
const slowReview = { ageReview: 'approved', minAge: 4, maxAge: 120, practiceBands: [0] };
const partlyReviewed = [
  kidsCourse('garden', 'slow', { v3Eligibility: slowReview }),
  kidsCourse('kite', 'slow'),
  learnCourse('news', { level: 2 }),
  learnCourse('press', { level: 4 }),
];

// For the beginner both slow lessons fit, and the reviewed one goes first. The child of 9 is below
// the age of 10 up to which a missing review weighs more than the distance from the level, so even
// the highest level leads to the reviewed lesson.
test.for<[string, Partial<LearningFacts>, string]>([
  ['an adult of the highest level', { profile: { age: 30, englishLevel: 'summit' } }, 'press'],
  ['whoever was measured there', { profile: { age: 30 }, result: resultAt(4) }, 'press'],
  ['the middle level', { profile: { age: 30, englishLevel: 'intermediate' } }, 'news'],
  ['a beginner', { profile: beginner }, 'kids-garden'],
  ['a beginner who has heard that', { profile: beginner, progress: { 'kids-garden': seen } }, 'kids-kite'],
  ['a child, for whom only that was reviewed,', { profile: { age: 9, englishLevel: 'summit' } }, 'kids-garden'],
])('where only a slow lesson was reviewed, %s is led to what fits', ([, facts, expected]) => {
  expect(nextEpisode({ courses: partlyReviewed, progress: {}, ...facts })?.course.id).toBe(expected);
});

test('what was just finished is not offered again, even if nothing else fits and a story was heard since', () => {
  // Played later than the garden, but in bed, so it does not count as the last lesson.
  const inBed = { ...seen, updatedAt: dayAt(3), bedtimeAt: dayAt(3) };
  const progress = { garden: { ...seen, updatedAt: dayAt(2) }, press: seen, story: inBed };
  const around = [ofBands('garden', [0]), ofBands('story', [1]), ofBands('press', [2, 3])];
  // The garden of day 2 is the last lesson, and the story of day 3 was heard since, so both are
  // put back. The press of day 1 is left, although its bands are far from a beginner's.
  expect(nextEpisode({ courses: around, progress, profile: beginner })?.course.id).toBe('press');
});

test('nobody is offered a course that was reviewed for another age', () => {
  const grown = clearedCourse('grown', { v3Eligibility: { minAge: 7 } });
  const nextAt = (age: number) => nextEpisode({ courses: [grown], progress: {}, profile: { age } })?.course.id;
  // The lowest age is included. At 6 no course is left to repeat either, and the result is
  // undefined.
  expect([nextAt(7), nextAt(6)]).toEqual(['grown', undefined]);
});

test.for<Partial<Course>>([{ isPublished: false }, { status: 'offline' }, { status: 'archived' }, { hasMedia: false }])(
  'no page leads to a film with %o, also if it was begun or planned',
  (members) => {
    // The unavailable course would suit a beginner far better than the news of level 4, so it is
    // missing only because of the member under test.
    const gone = [learnCourse('gone', { level: 1, ...members }), learnCourse('news', { level: 4 })];
    // It is both left and planned, which covers the two ways that come before the search for a
    // fitting course.
    const facts = { courses: gone, progress: {}, profile: beginner, plannedIds: ['gone'], ...left('gone', 1) };
    expect(nextEpisode(facts)?.course.id).toBe('news');
  },
);
