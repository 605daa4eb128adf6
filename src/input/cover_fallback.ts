// A cover that fails to load leaves a line of text or a button to try again. The discovery cards have their own.

import type { ClickRule } from '../core/clicks';
import { html, insertMarkup } from '../core/markup';

const covers = '.thumb img, .learning-upgrade-course-cover img, .transcript-library-cover img';

const retryButton = html`<button type="button" data-cover-retry aria-label="封面暂未加载，点击重试">重试封面</button>`;

export const handleCoverError = ({ target: image }: Event): void => {
  if (!(image instanceof HTMLImageElement) || image.hidden) return;
  if (image.matches('.home112-document-cover img')) {
    image.hidden = true;
  } else if (image.matches(covers)) {
    image.hidden = true;
    // No button may lie inside another control, so there a line of text takes its place.
    const notice = image.closest('button, a') ? '封面暂未加载 · 点击进入学习' : retryButton;
    insertMarkup(image, 'afterend', html`<div class="learner-cover-fallback">${notice}</div>`);
  }
};

export const coverRetryRule: ClickRule = {
  name: 'cover-retry',
  selector: '[data-cover-retry]',
  act: (control) => {
    const fallback = control.closest('.learner-cover-fallback');
    const image = fallback?.parentElement?.querySelector('img');
    if (!image) return;
    image.hidden = false;
    image.setAttribute('src', image.src);
    fallback?.remove();
  },
};
