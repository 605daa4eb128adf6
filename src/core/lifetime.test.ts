/*
 * Checks that stops end what was started, run once and keep their order. Fake timers stand in for
 * real ones, so each test moves time on by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createLifetime, createSlot, inTurns } from './lifetime';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('nothing that a lifetime started happens after its end', () => {
  const [lifetime, target, work] = [createLifetime(), new EventTarget(), vi.fn()];
  // One `pause` and the tick at 10 ms make the two calls; the timer at 15 ms is stopped before it
  // is due.
  lifetime.listen(target, 'play pause', work);
  lifetime.every(10, work);
  lifetime.after(15, work);
  target.dispatchEvent(new Event('pause'));
  vi.advanceTimersByTime(10);
  lifetime.end();
  target.dispatchEvent(new Event('play'));
  vi.advanceTimersByTime(100);
  expect(work).toHaveBeenCalledTimes(2);
  expect(lifetime.signal.aborted).toBe(true);
});

test('each stop runs once, in order, and a late one at once', () => {
  const lifetime = createLifetime();
  const stopped: string[] = [];
  lifetime.add(() => stopped.push('first'));
  lifetime.add(() => stopped.push('early'))();
  lifetime.add(() => stopped.push('second'));
  lifetime.end();
  lifetime.end();
  lifetime.add(() => stopped.push('late'));
  expect(stopped).toEqual(['early', 'first', 'second', 'late']);
});

// The slot empties itself before it runs the stop, so the nested `clear` finds nothing to stop.
test('a slot stops what it held once, even when the stop clears the slot again', () => {
  const slot = createSlot();
  const stop = vi.fn(() => slot.clear());
  slot.hold(stop);
  slot.clear();
  expect([stop.mock.calls.length, slot.filled]).toEqual([1, false]);
});

// Each item takes 5 ms of a mocked clock and a turn lasts 8: the second item starts at 5, the
// third would start at 10, so a turn does two.
test('a long list is worked through in turns, and a stop leaves the rest', () => {
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const done: string[] = [];
  const work = (item: string) => {
    now += 5;
    done.push(item);
  };
  const stop = inTurns(['a', 'b', 'c', 'd', 'e'], work);
  vi.runOnlyPendingTimers();
  expect(done).toEqual(['a', 'b']);
  vi.runOnlyPendingTimers();
  stop();
  vi.runAllTimers();
  expect(done).toEqual(['a', 'b', 'c', 'd']);
});
