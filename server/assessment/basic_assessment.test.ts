/*
 * Drives the learners space in a simulated browser window against a test server, from opening a
 * stored attempt to reading its result. Presses on the page reach the server through `api`, and
 * each later step polls until the page has caught up. The answers are chosen so that four of the
 * eight are right and the first miss falls in band 2, which is what the expected label and score
 * rest on.
 */
import { Window } from 'happy-dom';
import { expect, onTestFinished, vi } from 'vitest';
import { mountV3Learners } from '../../src/accounts/learners/learners_space';
import { findAll, partOf } from '../../src/core/elements';
import { sampleClient, test } from '../test_client';
import { readingItems } from './bank/bank';

test('the learners space takes up the basic assessment that a sample learner began, and shows its result', async ({
  server,
}) => {
  const client = await sampleClient(server.origin);
  const { userId: account } = (await client.get('/api/auth/me')).body.user;
  const { id: learner } = (await client.get('/api/v3/learners')).body.learners[1];
  const page = new Window({ url: server.origin });
  // The mounted page code runs outside any real browser, so these globals must be in place before
  // `createElement` and the mount below.
  for (const name of ['window', 'document', 'location', 'Element'] as const) vi.stubGlobal(name, page[name]);
  onTestFinished(() => void vi.unstubAllGlobals());
  page.localStorage.setItem(`bcnV3Learner:${account}`, learner);

  const root = document.createElement('div');
  const api = async (address: string, body?: object) => (await client.send(body ? 'POST' : 'GET', address, body)).body;
  onTestFinished(mountV3Learners(root, { account, courses: [], api }));
  const press = async (find: () => HTMLElement | null | undefined) => {
    // A press waits until the page is no longer busy and the element exists, then looks it up
    // again, because a redraw may have replaced it.
    await expect.poll(() => !root.hasAttribute('aria-busy') && find()).toBeTruthy();
    find()!.click();
  };

  await press(() => root.querySelector<HTMLElement>('[data-learner-action=readAttempt]'));
  for (let answered = 0; answered < 8; answered += 1) {
    // Without this wait, the next line could still read the passage of the question just answered.
    await expect.poll(() => root.textContent).toContain(`已完成 ${answered} 题`);
    const { band, options } = readingItems.find(({ passage }) => passage === partOf(root, 'blockquote').textContent)!;
    // The bank lists the right option first, so bands 0 and 1 are answered right and bands 2 and 3
    // wrong.
    await press(() => findAll(root, 'button').find(({ textContent }) => textContent === options[band < 2 ? 0 : 1]));
  }
  await expect.poll(() => root.textContent).toContain('文字理解结果 · 进阶');
  expect(root.textContent).toContain('4 / 8 题');
});
