/*
 * Runs the lease machine against a fake server that records each request and can refuse it, then
 * compares what was sent with what the callers were told.
 */
import { expect, test, vi } from 'vitest';
import { createPlaybackLease } from './lease_machine';

const openLease = (refusal?: Error) => {
  const sent: string[] = [];
  const request = async (operation: string, courseId: string) => {
    // Noted before the refusal, so refused requests are listed too.
    sent.push(`${operation} ${courseId}`);
    if (refusal) throw refusal;
  };
  return { sent, ...createPlaybackLease({ request, onChange: vi.fn() }) };
};

test('one request serves all starts for a course, until one is forced', async () => {
  const { start, sent } = openLease();
  expect(await Promise.all([start('a'), start('a'), start('')])).toEqual([true, true, false]);
  expect([await start('a'), sent.length]).toEqual([true, 1]);
  expect([await start('a', { force: true }), sent.length]).toEqual([true, 2]);
});

test.for([undefined, new Error('refused')])('a stop voids the start under way and follows it (%s)', async (refusal) => {
  const { start, stop, snapshot, sent } = openLease(refusal);
  // The stop clears the pending start at once, so its late answer, even a refusal, becomes false.
  const [answer] = await Promise.all([start('a'), stop()]);
  expect([answer, snapshot().active, sent]).toEqual([false, false, ['start a', 'stop a']]);
});

test('a refusal reaches the caller, and leaves nothing to stop', async () => {
  const { start, stop, snapshot, sent } = openLease(new Error('refused'));
  await expect(start('a')).rejects.toThrow('refused');
  await stop();
  // The stop raised the generation to 1, but sent nothing because the refusal left no lease active
  // or pending.
  expect([snapshot(), sent]).toEqual([{ generation: 1, courseId: 'a', active: false, pending: false }, ['start a']]);
});
