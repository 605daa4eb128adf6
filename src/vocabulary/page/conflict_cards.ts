// The cards on which the learner chooses between two devices' versions of a record.

import { resolveJournalConflict } from '../../accounts/journal/journal';
import { onFirstTap, type ClickRule } from '../../core/clicks';
import { html, type Markup } from '../../core/markup';
import { showToast } from '../../core/shell/toast';
import { conflictTexts, type JournalConflict } from './conflict_texts';

const choice = (key: string, keepLocal: boolean, label: string): Markup =>
  html`<button type="button" data-journal-conflict="${key}" data-keep-local="${String(keepLocal)}">${label}</button>`;

const conflictCard = (conflict: JournalConflict): Markup => {
  const { about, local, remote } = conflictTexts(conflict);
  return html`
    <article class="v3-cloud-conflict v3-journal-conflict">
      <h3>同一条记录有不同修改</h3>
      <small>${about}</small>
      <p>本机：${local}</p>
      <p>账号中：${remote}</p>
      <div>${choice(conflict.key, true, '保留本机版本')}${choice(conflict.key, false, '采用账号版本')}</div>
    </article>`;
};

export const conflictCards = (conflicts: JournalConflict[]): Markup[] => conflicts.map(conflictCard);

const settleConflict = ({ dataset }: HTMLElement): void => {
  if (resolveJournalConflict(dataset.journalConflict ?? '', dataset.keepLocal === 'true')) return;
  showToast('本机存储不可用，两个版本均已保留；请释放空间后重试。');
};

export const journalConflictRule: ClickRule = {
  name: 'journal-conflict',
  selector: '[data-journal-conflict]',
  act: onFirstTap(settleConflict),
};
