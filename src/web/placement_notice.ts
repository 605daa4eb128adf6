// What the placement page shows while it has no test to offer: its frame, one line, and the way back.

import { installAppearance } from '../core/shell/appearance';
import { learnerUrl } from '../core/session/learner_scope';
import { html, setMarkup } from '../core/markup';

const noticeView = (home: string) => html`
  <div class="lp-shell">
    <header class="lp-header">
      <a class="lp-brand" href="${home}" aria-label="返回柏川首页">
        <span class="bcn-brand-mark" aria-hidden="true"></span><b>柏川·英语</b><small>听力测评</small>
      </a>
    </header>
    <main class="lp-main">
      <section class="lp-error">
        <p>听力定级测试还在准备中。</p>
        <a class="lp-button" href="${home}">返回学习首页</a>
      </section>
    </main>
  </div>`;

export const showPlacementNotice = (root: HTMLElement): void => {
  installAppearance();
  setMarkup(root, noticeView(learnerUrl('./#home')));
};
