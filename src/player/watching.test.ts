/*
 * Checks when a visit ends and when playing moves the film's place. The rows for `movesPlace` hand
 * over finished states, while later tests build a visit and let `play` pass it through
 * `continueVisit` second by second. There undefined means that the visit is over.
 */
import { expect, test } from 'vitest';
import { continueVisit, movesPlace, visitFromPractice, visitTo, type Visit } from './watching';

const whole = { practised: false, ended: false };
/**
 * Adds both a visit and a passage, where `sentence` adds a visit alone; `movesPlace` tells them
 * apart by that. A start of 0.5 lies before `OPENING`, 30 does not.
 */
const passage = (start: number, reachesOldPlace = true) => ({ visit: visitTo(start), passage: { reachesOldPlace } });
const sentence = (start: number, watchedOn = 0) => ({ visit: { ...visitTo(start), watchedOn } });

test.for([
  ['the film', whole, true],
  ['a sentence played alone, also the last one', { practised: true, ended: true }, false],
  ['a passage from the start', { ...whole, ...passage(0.5) }, true],
  ['a passage from the start of a film that was watched further', { ...whole, ...passage(0.5, false) }, false],
  ['a passage from the middle', { ...whole, ...passage(30) }, false],
  ['a passage from the middle to the end', { ...whole, ...passage(30), ended: true }, true],
  ['a visit for the first sentence', { ...whole, ...sentence(0.5) }, false],
  ['a visit for the last sentence', { ...whole, ...sentence(30), ended: true }, false],
  ['the film, watched on from a sentence to its end', { ...whole, ...sentence(0.5, 20), ended: true }, true],
] as const)('%s', ([, playing, moves]) => {
  expect(movesPlace(playing)).toBe(moves);
});

const sentences = [
  { start: 10, end: 14 },
  { start: 14, end: 16 },
  { start: 120, end: 122 },
];

const LENGTH = 400;

/** Plays each stretch in steps of a second, and jumps from one to the next. */
const play = (
  visit: Visit | undefined,
  stretches: readonly (readonly [from: number, to: number])[],
  { cues = sentences, savedPlace = LENGTH } = {},
) => {
  for (const [from, to] of stretches) {
    for (let time = from; time <= to; time += 1) {
      // The first look of a stretch is a seek, so the jump to it adds no watched time.
      const look = { currentTime: time, seeking: time === from, ended: time === LENGTH };
      visit &&= continueVisit(visit, look, cues, savedPlace);
    }
  }
  return visit;
};

// From 9.95 the part runs to the end of the next sentence, 16, or 16.5 with the overshoot. Playing
// to 70 counts seconds 17 to 70, which makes 54; playing to 80 reaches 60 at second 76. The breaks
// add up as 29 + 20 + 20.
test.for([
  ['hears the sentence again and again, and pauses late', true, visitTo(9.95), Array(20).fill([10, 16])],
  ['watches on for a moment', true, visitTo(9.95), [[10, 70]]],
  ['watches on for a minute', false, visitTo(9.95), [[10, 80]]],
  [
    'watches on for a minute, with breaks and jumps',
    false,
    visitTo(9.95),
    [
      [10, 45],
      [300, 320],
      [50, 70],
    ],
  ],
  ['watches on to the end', false, visitTo(9.95), [[380, LENGTH]]],
  ['watches on before the sentence', false, visitTo(119.95), [[30, 95]]],
  [
    'only drags through the film',
    true,
    visitTo(9.95),
    Array.from({ length: 90 }, (_, place) => [20 + place, 20 + place]),
  ],
  ['hears a long passage', true, visitTo(10, 120), [[10, 122]]],
] as [string, boolean, Visit, [number, number][]][])(
  'a learner who %s is still on a visit: %s',
  ([, isVisit, visit, stretches]) => {
    expect(play(visit, stretches) !== undefined).toBe(isVisit);
  },
);

// The step from 30 to 31 crosses the saved place, but a seek from 20 to 50 does not. With 0 saved,
// the one second up to 17 is enough.
test.for([
  ['whoever plays over the saved place goes on from there', false, 30, [[10, 31]]],
  [
    'whoever jumps past the saved place does not',
    true,
    30,
    [
      [10, 20],
      [50, 60],
    ],
  ],
  ['without a saved place, any watching on counts', false, 0, [[10, 17]]],
  ['but the sentence alone is no place', true, 0, [[10, 16]]],
] as [string, boolean, number, [number, number][]][])('%s', ([, isVisit, savedPlace, stretches]) => {
  expect(play(visitTo(9.95), stretches, { savedPlace }) !== undefined).toBe(isVisit);
});

test.for([
  ['before the saved place begins a visit', true, undefined, 16],
  ['behind it begins none', false, undefined, 122],
  ['behind it ends the visit that another sentence has begun', false, visitTo(16, 16), 122],
  ['behind it leaves the visit for which the film was opened', true, visitTo(9.95), 122],
] as [string, boolean, Visit | undefined, number][])(
  'watching on from a practised sentence %s',
  ([, isVisit, visit, time]) => {
    expect(visitFromPractice(visit, time, 100) !== undefined).toBe(isVisit);
  },
);

test('without subtitles, all that follows the start of a sentence is watched on', () => {
  // 500 lies behind `LENGTH` and the saved place, so neither ends the visit. Seconds count from
  // 501, and 60 is reached at 560.
  expect(play(visitTo(500), [[500, 550]], { cues: [] })).toMatchObject({ watchedOn: 50 });
  expect(play(visitTo(500), [[500, 561]], { cues: [] })).toBeUndefined();
});
