// The page of played courses, and the card of the last one in the personal centre.

import { expect } from 'vitest';
import { press } from './support/accounts';
import { test, visit } from './support/harness';
import { openCentre } from './support/personal_centre';
import { addProgress, PROGRESS } from './support/records';
import { countOf, focusIsOn, textOf } from './support/screen';

const SEARCH = '[data-playback-history-search]';

test('the records are searched and filtered under the fingers, and come sixteen at a time', async ({
  openDevice,
  server,
}) => {
  // Fifteen records beside the three that the learner has already make 18: a first page of 16,
  // then the remaining two.
  const gone = Array.from({ length: 15 }, (_, index) => [`gone-${index}`, { time: 5, revision: 1 }]);
  addProgress(server, Object.fromEntries(gone));
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  await press(phone, '查看全部');
  await countOf(phone, '.lr-record').toBe(16);
  await press(phone, '查看更多记录');
  await countOf(phone, '.lr-record').toBe(18);
  await countOf(phone, '[data-learning-course]').toBe(4);

  await press(phone, '已播完');
  // The pattern is tied to the end of the text, so no other record may follow the finished one.
  await textOf(phone, '[data-playback-history-list]').toMatch(/小睡一会儿[\s\S]*已完成[\s\S]*从头播放$/);
  // Typed key by key, since each letter can redraw the list. Were the field replaced or its focus
  // lost, the later letters would go astray.
  await phone.locator(SEARCH).pressSequentially('SATURN rings');
  await textOf(phone, '[data-playback-history-list]').toBe('没有符合条件的记录。');
  await focusIsOn(phone, SEARCH);
  // The search text stays while the filter changes. Both apply together: the course about Saturn
  // is absent among the finished ones and found among those in progress.
  await press(phone, '进行中');
  await textOf(phone, '.lr-record h3').toContain('土星环');
  await textOf(phone, '.lr-tools [aria-pressed=true]').toBe('进行中');
});

test('a failed read says so beside the records that are held, and can be tried again', async ({
  openDevice,
  server,
}) => {
  // Fails until reset() is called, so that a repeated read can't succeed before the message is
  // checked.
  server.switches.fail(PROGRESS, { times: Infinity });
  const phone = await openDevice({ signedIn: true });
  // The page would try again by itself, and could be faster than the tap.
  await phone.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }));
  await visit(phone, 'course-records/playback');
  await textOf(phone, '[data-playback-sync]').toBe('暂未同步 · 重试');
  await countOf(phone, '.lr-record').toBe(3);

  server.switches.reset();
  await press(phone, '暂未同步 · 重试');
  await textOf(phone, '[data-playback-sync]').toBe('✓ 已同步');
});

test("the centre's card follows another device, also behind an open sheet", async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  await textOf(phone, '.lr-resume').toMatch(/最近播放\s+今天的最后一个面包/);
  // The sheet is opened before the new record arrives, because the redraw of the card behind it
  // must not close it.
  await phone.click('[data-personal-appearance]');

  const played = { time: 12, duration: 30, updatedAt: new Date().toISOString(), revision: 1 };
  addProgress(server, { 'story-last-keeper': played });
  await expect
    .poll(async () => {
      // The event makes the page read again. It is sent in each round, so the test doesn't depend
      // on a single one being heard in time.
      await phone.evaluate(() => window.dispatchEvent(new Event('online')));
      return phone.innerText('.lr-resume');
    })
    .toContain('已播至 0:12 / 0:30');
  await countOf(phone, '.v3-profile-sheet[open]').toBe(1);
});

test('a course goes on where it was left, and one that was finished starts again', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // Gives undefined until the media has loaded its metadata. Otherwise the 0 of an unloaded player
  // would pass for a course that starts again.
  const position = () =>
    expect.poll(() =>
      phone.evaluate(() => {
        const media = document.querySelector<HTMLMediaElement>('[data-player-layer] video, [data-player-layer] audio');
        return media?.readyState ? Math.round(media.currentTime) : undefined;
      }),
    );
  // Held still, so that the position does not depend on when it is read.
  await phone.addInitScript(() => (HTMLMediaElement.prototype.play = () => Promise.resolve()));
  await openCentre(phone);
  await press(phone, '继续播放');
  await position().toBe(13);

  await visit(phone, 'course-records/playback');
  await press(phone, '从头播放');
  await position().toBe(0);
});
