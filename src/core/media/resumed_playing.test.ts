// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { announceResumedPlaying } from './resumed_playing';

// One call serves all the cases, since it listens on the document in the capture phase and so
// hears each film appended later.
announceResumedPlaying();

// In the first case seeking replaces the 3 with 9. Then 9.1 passes 9 + 0.05, and the announced
// event clears the entry, so 9.4 adds none.
test.each([
  ['runs on after a jump', 2, 'waiting 3, seeking 9, timeupdate 9.1, timeupdate 9.4', 1],
  ['has run out of data', 2, 'waiting 9, timeupdate 9.04', 0],
  ['has no data where it was sent', 2, 'waiting 3, seeking 9, timeupdate 9', 0],
  ['has data, of which the browser tells', 4, 'seeking 9, timeupdate 9.4', 0],
])('a film that %s is announced as playing', (_, readyState, moments, times) => {
  const film = document.body.appendChild(document.createElement('video'));
  let announced = 0;
  film.addEventListener('playing', () => (announced += 1));
  for (const moment of moments.split(', ')) {
    const [type, time] = moment.split(' ') as [string, string];
    const facts = { readyState, currentTime: Number(time), paused: false, seeking: false };
    // Own properties hide the prototype's getters; configurable lets the next moment redefine
    // them.
    for (const [name, value] of Object.entries(facts)) Object.defineProperty(film, name, { value, configurable: true });
    film.dispatchEvent(new Event(type));
  }
  expect(announced).toBe(times);
});
