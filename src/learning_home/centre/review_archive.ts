// "我的积累" under the review: all saved words and all shadowing scores. Thousands of cards would slow every redraw,
// so each list is drawn when its disclosure opens.

import { html, insertMarkup, type Markup } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import { renderPronunciationHistory } from '../../speaking/results/score_archive';
import { renderSavedWordCards } from '../../words/saved_cards';

/** By the id of the disclosure. */
const archives = {
  'lm-review-word-cards': { summary: '查看全部词卡', draw: renderSavedWordCards },
  'lm-review-pronunciation': { summary: '查看跟读历史记录', draw: renderPronunciationHistory },
};

export const renderReviewArchive = (): Markup => html`
  <section class="lc-archive">
    <h2>我的积累</h2>
    <p>复习后仍保留；这里显示全部收藏，不受课程筛选影响。</p>
    ${Object.entries(archives).map(
      ([id, { summary }]) => html`<details class="v3-fold-line" id="${id}"><summary>${summary}</summary></details>`,
    )}
  </section>`;

/** Fills an archive that was opened and is still empty. Does nothing for any other element. */
export const fillArchive = (target: EventTarget | null): void => {
  if (!(target instanceof HTMLDetailsElement) || !target.open || target.childElementCount > 1) return;
  if (hasKey(archives, target.id)) insertMarkup(target, 'beforeend', archives[target.id].draw());
};
