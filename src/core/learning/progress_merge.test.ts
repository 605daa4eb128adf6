/*
 * Pins down how the device's copy of a course's progress and the server's become one, and what is
 * still to be uploaded afterwards. Small builders make entries that differ in place, day and
 * revision, and most merge cases run them through one course `c`. The outcome is judged by the
 * merged fields together with `progressDirty`, because a merge that keeps local work must also
 * leave it marked as unsent. The older interface, which merges whole entries, has its own table at
 * the end.
 */
import { describe, expect, test } from 'vitest';
import {
  fingerprint,
  isLearningComplete,
  mergeLaterProgress,
  mergeLearningMilestones,
  mergeRevisionProgress,
  pendingProgress,
  playbackProgressTime,
  progressAcknowledgements,
  progressDirty,
  readProgressMap,
  type ProgressEntry,
} from './progress_merge';

const onDay = (day: number) => `2024-03-0${day}T08:00:00.000Z`;
const played = (time: number, day: number, revision = 1): ProgressEntry => ({ time, updatedAt: onDay(day), revision });
/**
 * The fingerprint skips `_v3` fields, so adding it does not make the entry differ from it. A
 * spread that later changes a content field keeps the old fingerprint and so becomes dirty.
 */
const synced = (entry: ProgressEntry): ProgressEntry => ({ ...entry, _v3SyncedFingerprint: fingerprint(entry) });

/**
 * The copies are frozen, so a merge that wrote into either of them would throw instead of passing
 * unnoticed.
 */
const merge = (local: ProgressEntry, remote: ProgressEntry, accepted?: ProgressEntry) =>
  mergeRevisionProgress({ c: Object.freeze(local) }, { c: Object.freeze(remote) }, accepted && { c: accepted }).c!;

test('a fingerprint holds the content alone, in an order that ignores case', () => {
  // Sorting by character code would put `Zone` before `completed`.
  const entry = { time: 5, revision: 3, _v3Conflict: true, Zone: 1, completed: false };
  expect(fingerprint(entry)).toBe('{"completed":false,"time":5,"Zone":1}');
});

test('pending is what the server lacks and no conflict holds back', () => {
  const clean = synced(played(5, 1));
  // `changed` still carries the fingerprint made at time 5. `held` has no fingerprint and is dirty
  // too, so only its conflict mark keeps it out.
  const progress = { clean, unseen: played(5, 1), changed: { ...clean, time: 6 }, held: { _v3Conflict: true } };
  expect(Object.keys(pendingProgress(progress))).toEqual(['unseen', 'changed']);
});

test('only records count as entries', () => {
  expect(readProgressMap({ good: { time: 1 }, list: [], nothing: null, text: 'x' })).toEqual({ good: { time: 1 } });
});

// With the clock at 0, a time may run ahead by the tolerance of 60,000 ms: one minute still
// counts, one second more gives 0. `updatedAt` goes before `lastViewedAt`.
test.for([
  [{ updatedAt: '1970-01-01T00:01:00Z', lastViewedAt: '1970-01-01T00:00:01Z' }, 60_000],
  [{ updatedAt: '1970-01-01T00:01:01Z' }, 0],
  [{ lastViewedAt: '1970-01-01T00:00:01Z' }, 1000],
  [{ updatedAt: 'yesterday' }, 0],
] as const)('seen from the time 0, %o was played at %i', ([entry, time]) => {
  expect(playbackProgressTime(entry, 0)).toBe(time);
});

describe('of two copies', () => {
  const sent = played(10, 2);
  const future = { ...sent, updatedAt: '2999-01-01' };

  // Each row gives the local copy, the remote copy, the copy the server accepted, and the time
  // that must win. In the row that leaves the place, the time is 10 both in the entry and in its
  // synced fingerprint, so the later date alone does not help it.
  test.for<[string, ProgressEntry, ProgressEntry, ProgressEntry | undefined, number]>([
    ['an unsent later play wins over a higher revision', played(10, 3), played(20, 2, 4), undefined, 10],
    ['an unsent earlier play loses', played(10, 1), played(20, 2, 4), undefined, 20],
    ['a tie goes to the server', played(10, 2), played(20, 2), undefined, 20],
    ['a later play that the server has seen loses', synced(played(10, 3)), played(20, 2, 4), undefined, 20],
    [
      'a later change that leaves the place loses',
      { ...synced(played(10, 1)), updatedAt: onDay(3) },
      played(20, 2, 4),
      undefined,
      20,
    ],
    [
      'an unsent play wins over what it began from, whatever its time',
      { ...synced(played(20, 3)), ...played(10, 1) },
      played(20, 3),
      undefined,
      10,
    ],
    ['a play from the far future loses', future, played(20, 1, 4), undefined, 20],
    ["an accepted one becomes the server's", sent, played(20, 1, 2), sent, 20],
    ['one changed after it was sent wins, whatever its time', played(15, 1), played(10, 2, 2), sent, 15],
  ])('%s', ([, local, remote, accepted, time]) => {
    const merged = merge(local, remote, accepted);
    expect([merged.time, merged.revision]).toEqual([time, remote.revision]);
    // The merged entry carries the fingerprint of the remote copy, so it is dirty exactly when the
    // local place has won.
    expect(progressDirty(merged)).toBe(time !== remote.time);
  });

  test('a lower revision changes nothing', () => {
    // Revision 3 is behind 5, so the local entry comes back as it was: not even the 90 per cent is
    // taken over.
    const local = { ...played(10, 1, 5), _v3Conflict: true };
    expect(merge(local, { ...played(20, 2, 3), watchPercent: 90 })).toEqual(local);
  });

  test('the milestones of the loser are kept, and go up again', () => {
    const milestones = { watchPercent: 75, masteryCompleted: true, completedAt: onDay(1) };
    const merged = merge(
      { ...played(10, 1), ...milestones, methodSteps: 1 },
      { ...played(20, 2), watchPercent: 40, methodSteps: 3, masteryCompleted: false },
    );
    // The remote copy wins by its day, yet 75 beats its 40 and its `false` does not erase mastery.
    // The server lacks these values, which makes the entry dirty.
    expect(merged).toMatchObject({ time: 20, ...milestones, methodSteps: 3 });
    expect(progressDirty(merged)).toBe(true);
  });

  test("the device's alternatives survive; its conflict mark and the server's bookkeeping do not", () => {
    const local = { ...played(10, 1), _v3Conflict: true, _v3Alternatives: ['mine'] };
    const remote = played(20, 2);
    const merged = merge(local, { ...remote, _v3Conflict: true, _v3Alternatives: ['theirs'] });
    // The merge also sets `_v3SyncedHeardAt` to undefined here, which `toEqual` ignores.
    expect(merged).toEqual({ ...synced(remote), _v3Alternatives: ['mine'] });
  });
});

test('a server that drops when a course was heard last gets it once, and the device keeps it', () => {
  const heard = { ...played(10, 1), heardAt: onDay(3), bedtimeAt: onDay(2), lessonAt: onDay(1) };
  const merged = merge(heard, played(10, 1, 2), heard);
  expect(merged).toMatchObject({ heardAt: onDay(3), bedtimeAt: onDay(2), lessonAt: onDay(1) });
  expect(progressDirty(merged)).toBe(false);
  // Nothing is acknowledged this time. The sent moment survives because the merge carries
  // `_v3SyncedHeardAt` over from the local entry; without that, every read would make the entry
  // dirty again.
  const readAgain = merge(merged, played(10, 1, 2));
  expect([readAgain.heardAt, progressDirty(readAgain)]).toEqual([onDay(3), false]);
  expect(progressDirty({ ...readAgain, heardAt: onDay(4) })).toBe(true);
});

test('a course that only one side knows is kept', () => {
  const [mine, theirs] = [played(1, 1), played(2, 2)];
  expect(mergeRevisionProgress({ mine }, { theirs })).toEqual({ mine, theirs: synced(theirs) });
});

test.for<[ProgressEntry, ProgressEntry, number]>([
  [{ completionVersion: 2 }, { completed: true }, 1],
  [{ completionVersion: 2, masteryCompleted: true }, { completed: true }, 2],
  [{ completionVersion: 2 }, { completed: true, masteryCompleted: true }, 2],
])('%o with the old completion %o stays complete, under version %i', ([chosen, other, version]) => {
  // The version falls back to 1 only where the merged entry would otherwise be incomplete. Mastery
  // from either side completes it under version 2.
  const merged = mergeLearningMilestones(chosen, other);
  expect([isLearningComplete(merged), merged.completionVersion]).toEqual([true, version]);
});

test.for<[string, object, string[] | undefined, boolean]>([
  ['listed', { c: played(99, 1) }, ['c'], true],
  ['listed without a copy', {}, ['c'], false],
  ['equal but not listed', { c: played(10, 2) }, [], false],
  ['equal, with the position as a text', { c: { time: '10', updatedAt: onDay(2) } }, undefined, true],
  ['at the same moment in another spelling', { c: { time: 10, updatedAt: '2024-03-02T08:00Z' } }, undefined, false],
])('a sent entry that comes back %s', ([, stored, accepted, taken]) => {
  const sent = { c: played(10, 2) };
  // A list decides alone, even when it is empty or the stored time is 99 instead of 10. Without
  // one, `updatedAt` must match as text, while the position is compared as a number.
  expect(progressAcknowledgements(sent, { progress: readProgressMap(stored), accepted })).toEqual(taken ? sent : {});
});

test.for([
  [onDay(2), onDay(1), 'local'],
  [onDay(1), onDay(1), 'remote'],
  [undefined, onDay(1), 'remote'],
  [undefined, undefined, 'remote'],
  ['unreadable', onDay(1), 'local'],
  [onDay(1), 'unreadable', 'local'],
] as const)('in the legacy interface, of %s here and %s there the whole %s entry is kept', ([here, there, winner]) => {
  // No milestones are merged here, so the 80 per cent is lost when the remote entry wins. A
  // missing time counts as 0 and a tie goes to the remote copy; an unreadable one is NaN, which
  // fails the comparison and keeps the local copy.
  const copies = { local: { updatedAt: here, watchPercent: 80 }, remote: { updatedAt: there, time: 3 } };
  expect(mergeLaterProgress({ c: copies.local }, { c: copies.remote })).toEqual({ c: copies[winner] });
});
