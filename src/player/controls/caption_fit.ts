// A caption on the picture shares it with the controls. A long one is set smaller until it has room between them; one
// that has no room even then waits until the controls have gone.

import { showStyle } from '../../core/controls';
import { gather, type Lifetime } from '../../core/lifetime';

const SCALES = [1, 0.9, 0.8, 0.7, 0.6, 0.5];

interface FittedCaption {
  /** Holds the picture and what lies on it. */
  box: HTMLElement;
  caption: HTMLElement;
  /** The height that the controls leave, in pixels. */
  room: () => number;
  lifetime: Lifetime;
}

/** Returns the fitting, which has to be called when the picture has changed its size. */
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

  // The sentence, the learner's caption style and the controls each change by themselves.
  // Measuring lays the page out, which the next frame does anyway.
  const observer = new MutationObserver(gather(lifetime.nextFrame, fit));
  observer.observe(caption, { childList: true, attributeFilter: ['style'] });
  observer.observe(box, { attributeFilter: ['class'] });
  lifetime.add(() => observer.disconnect());
  return fit;
};
