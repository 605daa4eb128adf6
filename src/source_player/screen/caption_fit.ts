// A caption on the picture shares it with the controls. A long one is set smaller until it has room between the play
// button and the seek bar; one that has no room even then waits until the controls have gone.

import { showStyle } from '../../core/controls';
import { partOf } from '../../core/elements';
import { gather } from '../../core/lifetime';
import type { Player } from '../player_record';

const SCALES = [1, 0.9, 0.8, 0.7, 0.6, 0.5];

/** Returns the fitting, which has to be called when the picture has changed its size. */
export const keepCaptionFitted = ({ root, lifetime }: Player): (() => void) => {
  const box = partOf(root, '.v3-source-media');
  const caption = partOf(root, '[data-source-current-caption]');
  const edges = (selector: string) => partOf(box, selector).getBoundingClientRect();

  const room = (): number => {
    if (!box.classList.contains('controls-visible')) return box.clientHeight;
    // A low picture has no play button.
    const ceiling = Math.max(edges('[data-media-captions]').bottom, edges('[data-media-toggle]').bottom);
    return edges('[data-media-seek]').top - ceiling;
  };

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
