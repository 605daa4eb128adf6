import { expect } from 'vitest';
import { test, visit } from './support/harness';
import { visitLegacy } from './support/legacy_interface';

test.for([
  { legacy: false, signedIn: true, route: 'continuous', tab: 'library', back: 'library' },
  { legacy: false, signedIn: true, route: 'review', tab: 'learning', back: 'home' },
  { legacy: true, signedIn: true, route: 'manual', tab: 'profile', back: 'profile' },
])(
  '$route lies under $tab and leads back to $back (legacy: $legacy, signed in: $signedIn)',
  async ({ legacy, signedIn, route, tab, back }, { openDevice }) => {
    const phone = await openDevice({ signedIn });
    await (legacy ? visitLegacy : visit)(phone, route);
    await expect.poll(() => phone.locator('nav [aria-current]').last().getAttribute('data-route')).toBe(tab);

    await phone.click('.later-view button');
    await expect.poll(() => phone.getAttribute('body', 'data-view')).toBe(back);
    expect(await phone.locator('.later-view').count()).toBe(0);
  },
);

test('the legacy interface leads from its unfinished home page to a finished one', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'home');
  await phone.click('.later-view button');
  await expect.poll(() => phone.getAttribute('body', 'data-view')).not.toBe('home');
  expect(await phone.locator('.later-view').count()).toBe(0);
});

test.for(['home', 'library'])(
  'the legacy %s leads to the current one, still signed in',
  async (route, { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await visitLegacy(phone, route);
    await phone.getByRole('link', { name: '前往新版界面' }).click();
    await expect.poll(() => phone.locator('.v3-nav [aria-current]').getAttribute('data-route')).toBe(route);
    await phone.click('.v3-nav [data-route=profile]');
    await expect.poll(() => phone.innerText('[data-personal-appearance]')).toContain('小梧');
  },
);
