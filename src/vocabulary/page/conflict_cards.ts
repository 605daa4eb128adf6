// The cards on which the learner chooses between two devices' versions of a record.

import { resolveJournalConflict } from '../../accounts/journal/journal';
import { onFirstTap, type ClickRule } from '../../core/clicks';
import { html, type Markup } from '../../core/markup';
import { showToast } from '../../core/shell/toast';
import { conflictTexts, type JournalConflict } from './conflict_texts';

/** Each page that shows conflicts has its own words for them. */
export interface ConflictWords {
  heading: string;
  /** Stands before the account's version. */
  remote: string;
  keepLocal: string;
  takeRemote: string;
  /** The message if the choice can't be stored. */
  refusal: string;
}

const conflictCard = (conflict: JournalConflict, words: ConflictWords): Markup => {
  const { about, local, remote } = conflictTexts(conflict);
  const choice = (keepLocal: boolean, label: string): Markup => html`
    <button type="button" data-journal-conflict="${conflict.key}" data-keep-local="${String(keepLocal)}"
      data-refusal="${words.refusal}">${label}</button>`;
  return html`
    <article class="v3-cloud-conflict v3-journal-conflict">
      <h3>${words.heading}</h3>
      <small>${about}</small>
      <p>本机：${local}</p>
      <p>${words.remote}：${remote}</p>
      <div>${choice(true, words.keepLocal)}${choice(false, words.takeRemote)}</div>
    </article>`;
};

export const conflictCards = (conflicts: JournalConflict[], words: ConflictWords): Markup[] =>
  conflicts.map((conflict) => conflictCard(conflict, words));

const settleConflict = ({ dataset }: HTMLElement): void => {
  const { journalConflict = '', keepLocal, refusal = '' } = dataset;
  if (!resolveJournalConflict(journalConflict, keepLocal === 'true')) showToast(refusal);
};

export const journalConflictRule: ClickRule = {
  name: 'journal-conflict',
  selector: '[data-journal-conflict]',
  act: onFirstTap(settleConflict),
};
