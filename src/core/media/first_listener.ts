// How can a media element's event be heard before the element's own listeners? Chromium 83 calls those in the order
// of their arrival, capturing or not, so the event has to be caught on its way down through the document.

import { listen, type Dispose } from '../lifetime';

export const listenFirst = (media: HTMLMediaElement, type: string, handler: (event: Event) => void): Dispose => {
  const pick = (event: Event) => {
    if (event.target === media) handler(event);
  };
  return listen(media.ownerDocument, type, pick, { capture: true });
};
