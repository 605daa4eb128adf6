// The caption lies on the picture, between the controls. A long one is set smaller until it fits. One that doesn't fit
// at all waits until the controls have gone.

import { showStyle } from '../../core/controls';
import { gather, type Lifetime } from '../../core/lifetime';

/** The style sheets let no caption fall below 12 pixels. */
const SCALES = [1, 0.9, 0.8, 0.7, 0.6, 0.5, 0.4];

interface FittedCaption {
  /** The element with the picture and all that lies on it. */
  box: HTMLElement;
  caption: HTMLElement;
  /** The height that the controls leave, in pixels. */
  room: () => number;
  lifetime: Lifetime;
}

/** Returns a function that fits the caption. Call it when the picture has changed its size. */
export const keepCaptionFitted = ({ box, caption, room, lifetime }: FittedCaption): (() => void) => {
  const fit = () => {
    if (caption.hidden || caption.parentNode !== box) return;
    const tallest = room();
    const fitsAt = (scale: number) => {
      showStyle(box, '--caption-fit', String(scale));
      return caption.offsetHeight <= tallest;
    };
    box.dataset.captionFits = String(SCALES.some(fitsAt));
  };

  // Sentence, caption style and controls change independently. The next frame lays the page out anyway, so measuring
  // there costs nothing.
  const observer = new MutationObserver(gather(lifetime.nextFrame, fit));
  observer.observe(caption, { childList: true, subtree: true, characterData: true, attributeFilter: ['style'] });
  observer.observe(box, { attributeFilter: ['class'] });
  lifetime.add(() => observer.disconnect());
  return fit;
};
