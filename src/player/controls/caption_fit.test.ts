// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { createLifetime } from '../../core/lifetime';
import { settle } from '../../core/test_clock';
import { keepCaptionFitted } from './caption_fit';

test('a caption is fitted anew when a longer sentence takes over its lines', async () => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div><div><p>Bees.</p></div></div>';
  const box = document.querySelector<HTMLElement>('div')!;
  const caption = box.querySelector('div')!;
  const scale = () => Number(box.style.getPropertyValue('--caption-fit'));
  // The height is simulated as characters times scale. "Bees." gives 5 at scale 1; the later
  // sentence has 29 characters, which gives 20.3 at 0.7 and 17.4 at 0.6, the first height within
  // the 20 allowed.
  Object.defineProperty(caption, 'offsetHeight', { get: () => caption.textContent.length * scale() });
  const lifetime = createLifetime();
  keepCaptionFitted({ box, caption, room: () => 20, lifetime })();
  expect(scale()).toBe(1);

  // Edits the text node in place, so no child is added or removed and only the observer's
  // `characterData` option reports it.
  caption.querySelector('p')!.firstChild!.nodeValue = 'Bees dance for their sisters.';
  await settle(100);
  expect([scale(), box.dataset.captionFits]).toEqual([0.6, 'true']);
  lifetime.end();
});
