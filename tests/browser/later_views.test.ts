import { expect } from 'vitest';
import { test, visit } from './support/harness';
import { visitLegacy } from './support/legacy_interface';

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
