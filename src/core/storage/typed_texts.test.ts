// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

/** Loads the module as a new start of the app does. */
const start = async (userId: string) => {
  // Without this the second `start` would get the same module back, its map still filled, and
  // would prove nothing about storage.
  vi.resetModules();
  const [texts, { state }] = await Promise.all([import('./typed_texts'), import('../state')]);
  const signIn = (id: string) => Object.assign(state, { account: { userId: id, phone: '' } });
  signIn(userId);
  return { ...texts, signIn };
};

beforeEach(() => localStorage.clear());

test('what was typed outlasts the app, until it has reached its place, and is seen by nobody else', async () => {
  const first = await start('a');
  first.keepTypedText('question', 'half a sent');
  first.keepTypedText('note', '');
  // Another owner makes the next lookup swap the map for what is stored under b, which is nothing.
  first.signIn('b');
  expect(first.typedText('question')).toBeUndefined();

  const second = await start('a');
  expect([second.typedText('question'), second.typedText('note')]).toEqual(['half a sent', '']);
  second.forgetTypedTexts('question', 'note');
  // With the last text gone the key itself is removed, not left holding an empty record.
  expect([second.typedText('question'), localStorage.length]).toEqual([undefined, 0]);
});

test('on a full device the texts last as long as the page', async () => {
  const page = await start('a');
  // `tryStore` catches what `expect.fail` throws, so the write fails but the test does not.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => expect.fail('full'));
  page.keepTypedText('question', 'kept');
  expect(page.typedText('question')).toBe('kept');
});
