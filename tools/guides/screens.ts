// The pictures of the app's own screens, from which the welcome film and the manuals are made.

import { createDevice, visit, type Device } from '../devices';
import type { Preview } from '../preview';

/**
 * Photographs the app's screens and returns them as JPEG data addresses by name. The table
 * `screens` says where each picture is taken, what must have appeared and what is done before the
 * shot. Its keys also form `ScreenName`, so the film and the manuals can name only screens that
 * are in the table. `photographScreens` walks through it in order with two devices, one signed in
 * and one not.
 */
const EPISODE = 'story-last-keeper';
const WORD = '[data-source-transcript] [data-source-word-token]';

interface Screen {
  route: string;
  /** The picture is taken once this is there. */
  shows: string;
  guest?: true;
  /**
   * Runs once `shows` is there and before the picture is taken, for a state that the route alone
   * does not reach.
   */
  act?: (phone: Device) => Promise<unknown>;
}

/**
 * The transcript of `EPISODE` must contain this word, or the double click times out. Waiting for
 * the enabled save button keeps a half-loaded card out of the picture.
 */
const lookUpWord = async (phone: Device) => {
  await phone.locator(WORD, { hasText: 'lighthouse' }).first().dblclick();
  await phone.waitForSelector('[data-source-word-save]:enabled');
};

/**
 * `satisfies` checks the entries but keeps their keys; annotated as `Record<string, Screen>`, the
 * table would make `ScreenName` any string.
 */
const screens = {
  welcome: { route: 'welcome', shows: '.v3-welcome-shell', guest: true },
  login: { route: 'login', shows: '[name=phone]', guest: true },
  assessment: { route: 'assessment-entry', shows: '[data-assessment-start]' },
  home: { route: 'home', shows: '.bcn-magazine-card' },
  library: { route: 'library', shows: '[data-cover-queue]' },
  overview: { route: `content/${EPISODE}`, shows: '[data-study-entry]' },
  watch: { route: `watch/${EPISODE}/watch`, shows: WORD },
  wordCard: { route: `watch/${EPISODE}/watch`, shows: WORD, act: lookUpWord },
  read: { route: `watch/${EPISODE}/read`, shows: '[data-voice-record]' },
  write: { route: `watch/${EPISODE}/write`, shows: '[data-study-dictation-play]' },
  words: { route: 'words', shows: '.vw-section-navigation' },
  review: { route: 'review', shows: '#lm-review-word-cards' },
  bedtime: { route: `bedtime/${EPISODE}`, shows: '.v3-main' },
  checkin: { route: 'checkin', shows: '.qw-calendar-heading' },
  inbox: { route: 'inbox', shows: '.inbox-message' },
} satisfies Record<string, Screen>;

export type ScreenName = keyof typeof screens;

/** Data addresses. */
export type Screens = Record<ScreenName, string>;

export const photographScreens = async ({ browser, origin }: Preview): Promise<Screens> => {
  const guest = await createDevice(browser, origin, { pixelRatio: 1.5, theme: 'C' });
  const member = await createDevice(browser, origin, { pixelRatio: 1.5, theme: 'C', signedIn: true });
  const taken: Record<string, string> = {};
  for (const [name, screen] of Object.entries<Screen>(screens)) {
    const phone = screen.guest ? guest : member;
    // A page of its own, or the player of the picture before would float over this one.
    await phone.goto('about:blank');
    await visit(phone, screen.route);
    await phone.waitForSelector(screen.shows);
    await screen.act?.(phone);
    await phone.waitForTimeout(1500);
    taken[name] =
      `data:image/jpeg;base64,${(await phone.screenshot({ type: 'jpeg', quality: 78 })).toString('base64')}`;
  }
  // The cast holds because the loop has stored one picture for each key of `screens`.
  return taken as Screens;
};
