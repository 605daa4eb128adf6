// The shortcuts of the detailed page: some lead to a section of another page, the others to one of the page itself.

import type { ClickRule } from '../../core/clicks';
import { revealSection } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import { go } from '../../core/routing/router';
import { state } from '../../core/state';

interface Destination {
  id: string;
  label: string;
  detail: string;
  /** Where the section stands, if not on this page. */
  view?: 'review' | 'profile';
  /** The shortcut has no button in the bar. Other controls lead to it. */
  unlisted?: true;
  /** The text of its button, when that is not the label. */
  call?: string;
}

const PROFILE_DESTINATIONS: readonly Destination[] = [
  { id: 'lm-review-path', label: '学习路径', detail: '按目标逐步学习', unlisted: true },
  { id: 'lm-review-continue', label: '继续学习', detail: '回到上次位置', unlisted: true },
  {
    id: 'experience-review',
    label: '待复习句',
    detail: '难句与词卡，先复习再学新课',
    view: 'review',
    call: '开始复习',
  },
  { id: 'lm-review-pronunciation', label: '跟读记录', detail: '查看真实评分', view: 'review' },
  { id: 'lm-review-word-cards', label: '我的词卡', detail: '巩固已收藏的词', view: 'review' },
  { id: 'lm-review-conflicts', label: '待确认的修改', detail: '选择保留的版本', view: 'review', unlisted: true },
  { id: 'learner-archives', label: '历史学习档案', detail: '查看其他学习者', view: 'profile', unlisted: true },
  { id: 'lm-review-documents', label: '学习资料', detail: '文稿与练习' },
  { id: 'lm-review-playlist', label: '播放队列', detail: '管理待听内容' },
  { id: 'lm-review-account', label: '账号设置', detail: '密码、安全与服务' },
];

const shortcut = ({ id, label, detail, call = label }: Destination) => html`
  <button type="button" data-product-section="${id}">
    <b>${call}</b><small>${detail}</small>
  </button>`;

export const shortcutBar = (): Markup => html`
  <nav class="profile-shortcuts" aria-label="我的学习快捷入口">
    ${PROFILE_DESTINATIONS.filter(({ unlisted }) => !unlisted).map(shortcut)}
  </nav>`;

const destinationOf = (control: HTMLElement) =>
  PROFILE_DESTINATIONS.find(({ id }) => id === control.dataset.productSection);

export const profileSectionRule: ClickRule = {
  name: 'profile-section',
  selector: '[data-product-section]',
  guard: (control) => destinationOf(control) !== undefined,
  act: (control) => {
    const { id, view } = destinationOf(control)!;
    if (!view) return revealSection(document.getElementById(id));
    state.requestedSection = id;
    go(view);
  },
};
