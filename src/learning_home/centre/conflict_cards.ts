// The cards on which the learner chooses between two devices' versions of a record.

import { journalConflicts } from '../../accounts/journal/journal';
import { html, type Markup } from '../../core/markup';
import { conflictTexts } from '../../vocabulary/page/conflict_texts';

/**
 * Draws one card for each conflict that the journal holds, with both versions as text. The buttons
 * carry the conflict's position in journalConflicts(), not its key: both maps keep order and
 * length, so index 1 is the journal's second conflict. Cards drawn before that list changed may
 * therefore point at another conflict.
 */
export const conflictCards = (): Markup[] =>
  journalConflicts()
    .map(conflictTexts)
    .map(
      ({ about, local, remote }, index) => html`
        <article class="v3-cloud-conflict lc-conflict">
          <h3>同一条记录有不同修改</h3>
          <small>${about}</small>
          <p>本机：${local}</p>
          <p>账号中：${remote}</p>
          <div>
            <button type="button" data-journal-conflict="${index}" data-keep-local="true">保留本机版本</button>
            <button type="button" data-journal-conflict="${index}" data-keep-local="false">采用账号版本</button>
          </div>
        </article>`,
    );
