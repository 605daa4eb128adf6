// Whether a film that has just loaded arrived where it was sent. Paused on its way there, Chromium 83 says that it stands
// at the start, and whoever reads the time of the paused film would take that for the learner's place.

import { listen, type Dispose } from '../lifetime';

export const keepFirstPlace = (media: HTMLMediaElement): Dispose => {
  let place = 0;
  let isFirst = true;
  const stops = [
    listen(media, 'loadedmetadata', () => (isFirst = true)),
    listen(media, 'seeking', () => (place = media.currentTime)),
    listen(media, 'seeked', () => {
      if (isFirst && media.paused && media.currentTime === 0 && place > 0) media.currentTime = place;
      isFirst = false;
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
};
