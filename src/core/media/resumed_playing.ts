// Does media that had to wait play again? After a jump WebKit may say that it waits, and never that it plays. Where the
// time moves on all the same, the page sends itself the event that is missing.

import { listen } from '../lifetime';

const HAVE_FUTURE_DATA = 3;
/** In seconds. Media that has run out of data may still creep on a little. */
const PLAYS_ON = 0.05;

export const announceResumedPlaying = (): void => {
  /** The time at which each element began to wait. */
  const waiting = new WeakMap<HTMLMediaElement, number>();
  const onMedia = (types: string, react: (media: HTMLMediaElement) => void) =>
    listen(document, types, ({ target }) => react(target as HTMLMediaElement), { capture: true });

  onMedia('play waiting stalled seeking', (media) => waiting.set(media, media.currentTime));
  onMedia('playing', (media) => waiting.delete(media));
  onMedia('timeupdate', (media) => {
    const { paused, seeking, readyState } = media;
    // With more data at hand, the browser's own event is on its way.
    if (paused || seeking || readyState >= HAVE_FUTURE_DATA) return;
    const from = waiting.get(media);
    if (from !== undefined && media.currentTime > from + PLAYS_ON) media.dispatchEvent(new Event('playing'));
  });
};
