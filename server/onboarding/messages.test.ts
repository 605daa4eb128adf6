/*
 * Sends the same question and the same reply more than once through a client of the sample
 * account, and checks that each is stored once. Different words, or the same words after the
 * repeat window has passed, must be stored as something new.
 */
import { expect } from 'vitest';
import { sampleClient, test } from '../test_client';

const MESSAGES = '/api/support/messages';

test('what is sent again because its answer was lost stands there once', async ({ server }) => {
  const client = await sampleClient(server.origin);
  const question = { category: 'course', subject: '字幕', body: '慢了半秒' };
  const sent = async (operation: string, body: object) => (await client.post(`${MESSAGES}/${operation}`, body)).body;
  const { createdId: conversationId, conversations } = await sent('send', question);
  expect(await sent('send', question)).toMatchObject({ createdId: conversationId, conversations });
  expect((await sent('send', { ...question, body: '又慢了' })).createdId).not.toBe(conversationId);

  const words = async () =>
    (await client.get(MESSAGES)).body.conversations
      .find(({ id }: { id: string }) => id === conversationId)
      .messages.map(({ body }: { body: string }) => body);
  const reply = { conversationId, body: '第三句也是' };
  await sent('reply', reply);
  await sent('reply', reply);
  expect(await words()).toEqual(['慢了半秒', '第三句也是']);
  // Eleven minutes lie beyond the window for repeats, so the same reply now counts as a third
  // message.
  server.switches.shiftClock(11 * 60_000);
  await sent('reply', reply);
  expect(await words()).toHaveLength(3);
});
