// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { createPlayer, type SourcePlayerOptions } from './player_record';
import { createPreferences } from './preferences';

/**
 * Runs the real preferences on a player from `createPlayer`, with the browser's storage as the
 * only link between two players. Each call of `openPlayer` reads that storage afresh and so stands
 * for a new visit. What one test stores is cleared after it, since the next would otherwise start
 * from those choices.
 */
const key = 'bcnV3PlayerPrefs:owner:child';
/**
 * The order of the fields matters too: one test compares the stored JSON text, which lists them in
 * the order in which `playerPreferences` builds them.
 */
const usual = {
  caption: 'both',
  lastCaption: 'both',
  placement: 'auto',
  language: 'both',
  rate: 1,
  visible: true,
  follow: true,
};

const openPlayer = ({ learner = 'child', sourceSystem = 'learn' } = {}) => {
  // The cast covers a partial object. `mode` and `tools` stay undefined, so the player is created
  // in "watch".
  const options = { owner: 'owner', learner, course: { sourceSystem } } as SourcePlayerOptions;
  const player = createPlayer(document.body, document.createElement('video'), options);
  return { ...player, ...createPreferences(player) };
};

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test.for([
  ['{"caption":', {}],
  ['{"caption":"fr","placement":"constructor","language":"off","rate":1.1}', {}],
  ['{"rate":"1.5","visible":0,"follow":"false"}', {}],
  ['{"caption":"en","lastCaption":"zh"}', { caption: 'en', lastCaption: 'en' }],
  ['{"caption":"off","lastCaption":"off"}', { caption: 'off' }],
  ['{"placement":"below","language":"zh","follow":false}', { placement: 'below', language: 'zh', follow: false }],
] as const)('the stored text %s differs from the usual choices by %j', ([stored, differences]) => {
  localStorage.setItem(key, stored);
  expect(openPlayer().current).toEqual({ ...usual, ...differences });
});

test('captions come back in the language that they had, also on the next visit', () => {
  const first = openPlayer();
  first.remember({ caption: 'zh' });
  first.toggleCaptions();
  // Choosing "zh" also set `lastCaption`, and switching off keeps it.
  expect(localStorage.getItem(key)).toBe(JSON.stringify({ ...usual, caption: 'off', lastCaption: 'zh' }));

  const second = openPlayer();
  second.toggleCaptions();
  expect(second.current.caption).toBe('zh');
});

test('a listed rate reaches the element before the controls hear of it; any other is ignored', () => {
  const { video, signals, rememberRate } = openPlayer();
  const shown: number[] = [];
  signals.changed.listen(() => shown.push(video.playbackRate));
  rememberRate(1.75);
  rememberRate(1.1);
  // One entry for two calls: 1.1 is not a listed rate, so it returns before anything is announced.
  expect(shown).toEqual([1.75]);
  expect(openPlayer().video).toMatchObject({ playbackRate: 1.75, defaultPlaybackRate: 1.75 });
});

test('another learner and the magazine have choices of their own', () => {
  openPlayer().remember({ visible: false });
  // "kids" uses the same key as the default "learn", so it sees the hidden transcript. Only
  // "magazine" and another learner lead to a different key.
  const players = [{ sourceSystem: 'kids' }, { sourceSystem: 'magazine' }, { learner: '' }].map(openPlayer);
  expect(players.map(({ current }) => current.visible)).toEqual([false, true, true]);
});

test('without storage a choice holds for as long as the player lives', () => {
  vi.stubGlobal('localStorage', null);
  // `remember` changes `current` in place, so the reference taken here shows the new language.
  const { current, remember } = openPlayer();
  remember({ language: 'en' });
  expect([current.language, openPlayer().current.language]).toEqual(['en', 'both']);
});
