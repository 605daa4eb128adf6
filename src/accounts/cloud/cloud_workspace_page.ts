// The cloud-workspace page, on which the stored records are synchronised while no main page writes them.

import { readAccountSession, sourceAccountId } from '../../core/session/account_session';
import { partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { cloudReturnUrl } from '../../core/storage/restore_guard';
import { deviceStorage } from '../../core/storage/storage';
import { failureMessage } from '../../core/session/transport';
import { createPageRequest, WORKSPACE_HEADERS_KEY } from '../page_requests';
import { createCloudLease } from './cloud_lease';
import { mountCloudSync } from './cloud_panel';
import { cloudSyncView } from './cloud_panel_view';
import { cloudServer, type CloudConnection } from './cloud_sync';

/**
 * In milliseconds, between two looks at the lease while another page synchronises.
 */
const WAIT_POLL = 1000;

export const mountCloudWorkspace = (root: HTMLElement): Dispose => {
  const lifetime = createLifetime();
  const content = partOf(root, '[data-cloud-content]');
  const backButton = partOf<HTMLButtonElement>(root, '[data-cloud-return]');
  const lease = createCloudLease(deviceStorage());
  const request = createPageRequest({
    headersKey: WORKSPACE_HEADERS_KEY,
    timeout: 60_000,
    timeoutMessage: '连接等待超时，本机记录已保留，请稍后重试',
    failureMessage: '暂时无法同步',
  });

  let runIsBusy = false;

  // Must be asked again after each wait, since the page may end or lose the lease meanwhile.
  const isCurrent = () => !lifetime.ended && !lease.isLost();

  // The check comes before the request, so a page that has lost the lease sends nothing more.
  const api: CloudConnection['api'] = async (path, body, learner) => {
    if (!isCurrent()) throw new Error('学习空间已在其他页面更新，请返回后重试');
    return request(path, body, undefined, learner);
  };

  // The lease is handed back while the lifetime still runs, because ending it sets off
  // `lease.abandon`. Replacing the address keeps this page out of the history, so the browser's
  // back button doesn't return to it.
  const leave = () => {
    lease.handBack();
    lifetime.end();
    backButton.disabled = true;
    location.replace(cloudReturnUrl(location.href));
  };

  // Kept so that `offerRestart` can take it off; otherwise one click would both leave and reload.
  const stopLeavingByButton = lifetime.listen(backButton, 'click', leave);

  const offerRestart = () => {
    content.textContent = '上一次同步已中断，本机记录仍保留。请重新打开此页恢复同步。';
    backButton.textContent = '重新打开同步';
    backButton.disabled = false;
    stopLeavingByButton();
    lifetime.listen(backButton, 'click', () => location.reload());
  };

  // Ends in one of two ways: with the lease free the page leaves by itself, and with a run that
  // broke off it offers a restart.
  const waitForOtherPage = () => {
    content.textContent = '另一个页面正在同步，完成后会自动重新打开学习空间。';
    backButton.disabled = true;
    const stopPolling = lifetime.every(WAIT_POLL, async () => {
      await lease.look();
      const other = lease.otherPage();
      // The page may have ended during the look, and then its text and button must stay as they
      // are.
      if (lifetime.ended || other === 'syncing') return;
      stopPolling();
      if (other === 'none') leave();
      else offerRestart();
    });
  };

  // A run keeps the lease even in a hidden tab; without one, only a visible page does. Both
  // conditions change separately, so it is called for each.
  const keepLeaseWhileNeeded = () => lease.keep(runIsBusy || !document.hidden);

  const showPanel = (account: string, learners: readonly string[]) => {
    content.removeAttribute('role');
    setMarkup(content, cloudSyncView());
    const onBusy = (busy: boolean) => {
      // Has to be set before `keepLeaseWhileNeeded` reads it.
      runIsBusy = busy;
      backButton.disabled = busy;
      keepLeaseWhileNeeded();
    };
    const panel = partOf(content, '[data-cloud-panel]');
    lifetime.add(
      mountCloudSync(panel, { account, learners, api, isCurrent, onBusy, onReload: leave, autoStart: true }),
    );
  };

  const open = async () => {
    const account = sourceAccountId(readAccountSession((await api('/api/auth/me')).user));
    if (!account) throw new Error('请返回学习空间，登录后再同步');
    const server = cloudServer({ api, account, isCurrent });
    const { enabled } = await server.status();
    // Looked at only after the requests, so that the decision to wait or take rests on a recent
    // state.
    await lease.look();
    if (lease.otherPage() === 'syncing') return waitForOtherPage();
    // Where synchronisation isn't enabled, the panel appears without a lease and with no learners.
    if (enabled) lease.take();
    showPanel(account, enabled ? await server.learnerIds() : []);
  };

  const showFailure = (failure: unknown) => {
    // A request still under way when the page is left may fail afterwards, which concerns nobody.
    if (lifetime.ended) return;
    // The main page would only send the learner back here.
    if (lease.otherPage() === 'syncing') waitForOtherPage();
    else content.textContent = failureMessage(failure, '同步暂时无法完成，本机记录已保留。');
  };

  lifetime.add(lease.abandon);
  lifetime.listen(document, 'visibilitychange', keepLeaseWhileNeeded);
  // In the middle of a run the lease is left to go stale, so that the next page takes the run up again.
  lifetime.listen(window, 'pagehide', () => {
    if (!runIsBusy && lease.otherPage() === 'none') lease.handBack();
    lifetime.end();
  });
  open().catch(showFailure);
  return lifetime.end;
};
