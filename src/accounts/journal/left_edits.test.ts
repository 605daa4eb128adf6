/*
 * Runs `sendLeftEdits` for one stored edit against a fake service that refuses it every time, and
 * checks that the rounds of sending come to an end.
 */
import { Storage } from 'happy-dom';
import { expect, test } from 'vitest';
import { journalCacheKey, journalEditsKey } from './journal_cache';
import { journalKey } from './journal_rules';
import { sendLeftEdits } from './left_edits';

test('a service that never takes a review is asked a few times only', async () => {
  const key = journalKey('abc', 'difficult', 'hello');
  const reviewed = (dueAt: number) => ({ status: 'hard', text: 'Hello', start: 1, interval: 0, dueAt });
  const pending = { [key]: { key, value: reviewed(2), base: 0, id: 'a' } };
  const storage = new Storage();
  storage.setItem(journalCacheKey('me'), JSON.stringify({ fields: {}, pending: {}, conflicts: [] }));
  storage.setItem(journalEditsKey('me'), JSON.stringify(pending));
  // The device's due time 2 is later than the server's 1, so `applyReply` keeps the edit after a
  // refusal and gives it a new id. The stored edits differ after each round.
  const reply = { fields: { [key]: { value: reviewed(1), revision: 1 } }, accepted: [], conflicts: [key] };
  let requests = 0;
  const api = async () => {
    requests += 1;
    if (requests > 100) throw new Error('without end');
    return reply;
  };
  await sendLeftEdits({ api, storage, account: 'me', learners: [], isCurrent: () => true });
  expect(requests).toBeGreaterThan(0);
  expect(requests).toBeLessThan(10);
});
