// The synchronisation panel at work: it shows the status, starts a run, and takes the learner's choices in a conflict.

import { closestTo, findAll, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { signals } from '../../core/signals';
import { deviceStorage } from '../../core/storage/storage';
import {
  cloudStatusText,
  conflictItems,
  conflictView,
  hasFailed,
  needsReopening,
  type ConflictItem,
} from './cloud_panel_view';
import {
  cloudServer,
  hasUnsentWork,
  resolveCloudBrowserConflict,
  resolveCloudLearningConflict,
  syncCloudLearningBrowser,
  type CloudConnection,
  type CloudSyncStatus,
} from './cloud_sync';
import { nameSubjects } from './conflict_subjects';
import type { CloudChoice } from './document_merge';

interface CloudPanelOptions extends Pick<CloudConnection, 'account' | 'api' | 'openLearner'> {
  /**
   * Taken as an empty list when left out.
   */
  learners?: readonly string[];
  /** Whether the panel still belongs to the account. */
  isCurrent?: () => boolean;
  /**
   * When given, the panel leaves for the workspace page instead of synchronising: the main page must not rewrite the
   * storage that it works from.
   */
  openWorkspace?: () => Promise<void>;
  /**
   * Reloads the page when not given.
   */
  onReload?: () => void;
  autoStart?: boolean;
  onBusy?: (busy: boolean) => void;
}

/**
 * The panel keeps one `status` that reads and runs replace, and `draw` derives all visible parts
 * from it. The returned function ends the lifetime, which removes the listeners and makes
 * `isCurrent` false, so an answer that arrives later draws nothing.
 */
export const mountCloudSync = (root: HTMLElement, options: CloudPanelOptions): Dispose => {
  const { account, api, openWorkspace, onBusy, onReload = () => location.reload() } = options;
  const lifetime = createLifetime();
  const compact = root.hasAttribute('data-cloud-compact');
  const statusLine = partOf(root, '[data-cloud-status]');
  const syncButton = partOf<HTMLButtonElement>(root, '[data-cloud-sync]');
  const reloadButton = partOf<HTMLButtonElement>(root, '[data-cloud-reload]');
  let status: CloudSyncStatus = {};
  let busy = false;

  const isCurrent = () => !lifetime.ended && root.isConnected && (options.isCurrent?.() ?? true);

  // Built anew for each use and given `isCurrent`, so that the work behind it can also tell when
  // the panel has gone or the account has changed.
  const connection = (): CloudConnection => ({
    api,
    account,
    isCurrent,
    storage: deviceStorage(),
    learners: options.learners ?? [],
    openLearner: options.openLearner,
  });

  // False until the first status has arrived, because the initial status is empty.
  const canSync = () => Boolean(status.enabled) && status.state !== 'deleted';

  const draw = () => {
    if (!isCurrent()) return;
    const items = conflictItems(status);
    const reopen = needsReopening(status);
    statusLine.textContent = cloudStatusText(status, { compact });
    // The full page offers one step at a time.
    syncButton.hidden = !canSync() || reopen || (!compact && items.length > 0);
    // Set on each draw, since `showWork` has disabled all buttons. In the compact panel the button
    // stays in sight but disabled during a conflict; on the full page it is hidden. With
    // `restored: 1` and one conflict, the full page therefore offers only the choices, and the
    // reload button after them.
    syncButton.disabled = items.length > 0 || reopen;
    if (compact) syncButton.textContent = hasFailed(status) ? '重试同步' : '同步';
    reloadButton.hidden = !reopen || (!compact && items.length > 0);
    reloadButton.disabled = false;
    setMarkup(partOf(root, '[data-cloud-conflicts]'), items.map(conflictView));
  };

  // Nothing here enables the buttons again; that is left to the next `draw`, which also builds the
  // conflict buttons anew.
  const showWork = (text: string) => {
    statusLine.textContent = text;
    for (const button of findAll<HTMLButtonElement>(root, 'button')) button.disabled = true;
  };

  const setBusy = (value: boolean) => {
    busy = value;
    onBusy?.(value);
  };

  const withSubjects = async (outcome: CloudSyncStatus): Promise<CloudSyncStatus> => ({
    ...outcome,
    browserConflicts: await nameSubjects(outcome.browserConflicts ?? [], api, account),
  });

  const perform = async (work: () => Promise<CloudSyncStatus>) => {
    setBusy(true);
    if (openWorkspace) {
      showWork('正在保存当前学习进度…');
      await openWorkspace();
    } else {
      showWork('正在同步学习记录…');
      // A success replaces the whole status, so that settled conflicts vanish. A failure keeps the
      // old one and adds the error, which leaves open questions on the page to be tried again.
      status = await work()
        .then(withSubjects)
        .catch(() => ({ ...status, state: 'pending', error: 'SYNC_UNAVAILABLE' }));
    }
    setBusy(false);
    draw();
  };

  const synchronise = () => syncCloudLearningBrowser(connection());

  // The device's own conflicts carry both documents with them, whereas one found by the server is
  // known only by its key.
  const choose = (item: ConflictItem, choice: CloudChoice): Promise<CloudSyncStatus> =>
    'conflict' in item
      ? resolveCloudBrowserConflict(connection(), item.conflict, choice)
      : resolveCloudLearningConflict(connection(), item.key, choice);

  // Does nothing during a run or without an account.
  const readStatus = async () => {
    if (busy || !account) return;
    const reply = await cloudServer(connection())
      .status()
      .catch(() => undefined);
    // A run that has begun meanwhile shows a later status.
    if (busy || !isCurrent()) return;
    // The status and the buttons stay as they were, so a short loss of the network takes no choice
    // away.
    if (!reply) {
      statusLine.textContent = '暂时无法确认同步状态，本机记录已保留。';
      return;
    }
    // What an earlier run has left in the status stays unless the reply has the same field. Unsent
    // work is worked out last, from the device's storage.
    status = { ...status, ...reply, hasUnsentWork: hasUnsentWork(connection()) };
    draw();
  };

  /** The journals send their edits by themselves. */
  const followJournal = () => {
    // Only a raised flag is looked at again, so this can take the notice of unsent work away but
    // never bring it up.
    if (busy || !status.hasUnsentWork || !isCurrent()) return;
    status = { ...status, hasUnsentWork: hasUnsentWork(connection()) };
    draw();
  };

  const start = async () => {
    await readStatus();
    // The learner may have clicked while the status was being read, hence the test of `busy`. Open
    // conflicts wait for a choice and are not run over.
    const ready = !busy && isCurrent() && canSync() && conflictItems(status).length === 0;
    if (options.autoStart && ready) await perform(synchronise);
  };

  // One listener on the root also serves the conflict buttons, which each draw replaces.
  lifetime.listen(root, 'click', (event) => {
    const button = closestTo(event, '[data-cloud-sync], [data-cloud-choice], [data-cloud-reload]');
    if (!button || busy) return;
    const { cloudChoice, cloudIndex, cloudReload } = button.dataset;
    // The index counts in the same `conflictItems` list that was drawn. The sync button has none,
    // so `Number(undefined)` gives NaN, no item is found, and a plain run starts.
    const item = conflictItems(status)[Number(cloudIndex)];
    // The attribute has no value and reads as an empty string, so it must be compared with
    // `undefined` and not tested for truth.
    if (cloudReload !== undefined) onReload();
    else void perform(item ? () => choose(item, cloudChoice === 'remote' ? 'remote' : 'local') : synchronise);
  });
  lifetime.listen(window, 'online focus', () => void readStatus());
  lifetime.add(signals.journalChanged.listen(followJournal));
  void start();
  return lifetime.end;
};
