// What a visitor sees in place of the start assessment, which needs to know who is learning.

import { html, type Markup } from '../core/markup';
import { v3Frame } from '../core/shell/frame';

const invitation = (): Markup => html`
  <section class="v3-card v3-assessment-hero">
    <h1>先了解自己<br>再找到合适的起点</h1>
    <span class="v3-mascot" role="img" aria-label="陪伴学习的异瞳猫"></span>
    <p>登录后确认年龄、年级与英语情况，再由实际作答调整题目。</p>
    <button type="button" class="v3-primary" data-route="login">登录并建立学习档案</button>
    <p>测评可以稍后再做，自由浏览不受影响。</p>
  </section>
  <button type="button" class="v3-assessment-browse" data-route="library">直接浏览节目 →</button>`;

export const v3AssessmentEntry = (): Markup => v3Frame('学习起点测评', invitation());
