// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { state, type AppState } from '../../core/state';
import { edgeScrollSpeed } from './drag';
import {
  addToPlaylist,
  commitPlaylistOrder,
  movePlaylistSelection,
  nextPlaylistCourse,
  removeFromPlaylist,
  swapNeighbours,
} from './play_queue';

/** Every course is one letter. */
const queueOf = (letters: string) => letters.split('');

/**
 * With the view 'library' and no open course, the tracked course is the one at `playlistIndex`.
 * Cases that need something else override it through `more`.
 */
const holdQueue = (letters: string, more: Partial<AppState> = {}) =>
  Object.assign(state, { playlistQueue: queueOf(letters), view: 'library', currentId: '' }, more);

// Courses in capitals cannot be played.
test.for([
  ['sequential', 'abc', 'a', false, 'b'],
  ['sequential', 'abc', 'c', false, null],
  ['sequential', 'aBc', 'a', false, 'c'],
  ['sequential', 'Abc', 'z', false, 'b'],
  ['loop', 'Abc', 'c', false, 'b'],
  ['loop', 'aB', 'a', false, 'a'],
  ['loop', 'AB', 'A', false, null],
  ['repeat-one', 'abc', 'b', false, 'b'],
  ['repeat-one', 'abc', 'b', true, 'c'],
  ['repeat-one', 'abc', 'c', true, null],
  ['repeat-one', 'abc', 'z', false, 'a'],
  ['shuffle', 'aBc', 'c', false, 'a'],
  ['shuffle', 'aB', 'a', false, 'a'],
  ['shuffle', '', 'a', false, null],
] as const)('%s over %s, from %s (by hand: %s), goes to %s', ([playlistMode, letters, currentId, manual, next]) => {
  holdQueue(letters, { playlistMode });
  // Capitals sort before 'a', so the comparison makes them unplayable. A current course outside
  // the queue, such as 'z', has position -1, and the search starts at the front. The shuffle cases
  // leave one other course at most to draw from, so chance cannot change their result.
  expect(nextPlaylistCourse({ currentId, manual, hasCourse: (id) => id >= 'a' })).toBe(next);
});

test('courses that have failed are passed over', () => {
  holdQueue('abc', { playlistMode: 'loop' });
  expect(nextPlaylistCourse({ currentId: 'a', excludeIds: ['b'], hasCourse: () => true })).toBe('c');
});

test.for<[string, Partial<AppState>, () => void, string, number]>([
  ['the first course added is tracked', { playlistIndex: -1 }, () => addToPlaylist('z'), 'zabc', 0],
  ['an added course pushes the tracked one on', { playlistIndex: 2 }, () => addToPlaylist('z'), 'zabc', 3],
  ['the open course is tracked once added', { playlistIndex: 2, currentId: 'z' }, () => addToPlaylist('z'), 'zabc', 0],
  ['nothing is added twice', { playlistIndex: 1 }, () => addToPlaylist('c'), 'abc', 1],
  ['the index stays inside', { playlistIndex: 2 }, () => removeFromPlaylist('c'), 'ab', 1],
  ['an empty queue tracks nothing', { playlistIndex: 2 }, () => commitPlaylistOrder([]), '', -1],
  [
    'what plays is followed',
    { playlistIndex: 0, view: 'watch', currentId: 'b' },
    () => commitPlaylistOrder(queueOf('acb')),
    'acb',
    2,
  ],
])('%s', ([, before, edit, letters, index]) => {
  // The overrides come before the edit, since the edit reads the old index to learn which course
  // to follow. Index 2 means c, which moves to 3 when z is put in front. If c itself is removed,
  // the index falls back to the last place, 1.
  holdQueue('abc', before);
  edit();
  expect([state.playlistQueue.join(''), state.playlistIndex]).toEqual([letters, index]);
});

test.for([
  ['bd', 'a', 'bdace'],
  ['bd', '', 'acebd'],
  ['ae', 'd', 'bcaed'],
])('the selection %s moves before "%s"', ([selected, beforeId, letters]) => {
  // The block keeps the order of the queue, even if its courses were apart. For a and e before d,
  // the rest is bcd, and the block goes in at place 2: bc, ae, d.
  expect(movePlaylistSelection(queueOf('abcde'), new Set(selected), beforeId).join('')).toBe(letters);
});

test('a move that changes nothing yields the very same list', () => {
  const queue = queueOf('abc');
  const moves = [
    movePlaylistSelection(queue, new Set('a'), 'b'),
    movePlaylistSelection(queue, new Set('ac'), 'c'),
    movePlaylistSelection(queue, new Set('a'), 'z'),
    movePlaylistSelection(queue, new Set()),
    swapNeighbours(queue, 'a', -1),
    swapNeighbours(queue, 'c', 1),
    swapNeighbours(queue, 'z', 1),
  ];
  // Compares identity, not content: the end of a drag relies on it to tell whether anything has
  // moved.
  for (const moved of moves) expect(moved).toBe(queue);
});

test('a drag scrolls the faster the deeper it is in an edge band, which a short list narrows', () => {
  // The bands are 60 high here. At 60 the pointer has just left the upper one, so the speed is 0
  // and not the slowest.
  expect([-20, 30, 60, 300, 570, 640].map((y) => edgeScrollSpeed(y, 0, 600))).toEqual([-750, -425, 0, 0, 425, 750]);
  // A height of 90 gives bands of 30. At 15 the pointer is halfway into one, and 45 lies free
  // between them.
  expect([15, 45].map((y) => edgeScrollSpeed(y, 0, 90))).toEqual([-425, 0]);
});
