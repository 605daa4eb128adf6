// The splash shown while the main page starts: its status lines, its offer to reconnect, and what the shell is told.

import { APP_NAME } from './brand';
import { partOf } from '../elements';
import { createLifetime, listen, type Lifetime } from '../lifetime';
import { html, type Markup } from '../markup';
import { hasKey } from '../values/outside';
import { tellShell } from './webkit_shell';

/**
 * Both times count from `mount`, so the offer to reconnect comes 8 s after the first notice.
 */
const SLOW_AFTER = 8000;
const RETRY_AFTER = 16_000;

const stageMessages = { account: '正在连接你的学习空间', courses: '正在整理节目与学习进度' };

type LaunchStage = keyof typeof stageMessages;
type LaunchState = LaunchStage | 'waiting' | 'error' | 'ready';

declare global {
  interface Window {
    BcnLaunch?: typeof launch;
  }
}

/** The main page's own markup carries the same section, so that it shows before any script has run. */
export const launchView = (): Markup => html`
  <section class="v3-launch v3-loading" aria-busy="true" aria-label="正在打开${APP_NAME}">
    <div class="v3-launch-brand">
      <div class="v3-launch-art" aria-hidden="true">
        <img class="v3-launch-classic" src="./assets/v3/cream/logo.png" alt="" width="184" height="184">
      </div>
      <h1>${APP_NAME}</h1>
      <p class="v3-launch-tagline">与世界相遇，用英语发光。</p>
    </div>
    <div class="v3-launch-status">
      <span class="v3-launch-pulse" aria-hidden="true"><i></i><i></i><i></i></span>
      <p data-launch-message role="status" aria-live="polite">正在打开学习空间</p>
      <p data-launch-detail>让每一次学习，都接得上</p>
      <button type="button" data-launch-retry hidden>重新连接</button>
    </div>
  </section>`;

/**
 * The splash in charge, with the lifetime that owns its timers and listeners. There is at most
 * one, as `take` releases the one before.
 */
let mounted: { surface: HTMLElement; lifetime: Lifetime } | undefined;
/**
 * Kept when the splash is released, so that one mounted later can show the stage. `finish` and
 * `fail` clear it.
 */
let currentStage: LaunchStage | undefined;

const report = (launchState: LaunchState): void => tellShell('quillonStartup', launchState);

const firstSection = (): HTMLElement | null => document.querySelector<HTMLElement>('.v3-launch');

const retryButton = (surface: HTMLElement) => partOf<HTMLButtonElement>(surface, '[data-launch-retry]');

const write = (surface: HTMLElement, line: 'message' | 'detail', text: string): void => {
  partOf(surface, `[data-launch-${line}]`).textContent = text;
};

const release = (): void => {
  mounted?.lifetime.end();
  mounted = undefined;
};

/**
 * The release comes before the reload, so that a second click or a returning network can't ask for
 * another one.
 */
const reconnect = (surface: HTMLElement): void => {
  Object.assign(retryButton(surface), { disabled: true, textContent: '正在重新连接…' });
  release();
  location.reload();
};

/**
 * Ends the timers and listeners of the former splash first. Callers add their own to the lifetime
 * it returns.
 */
const take = (surface: HTMLElement): Lifetime => {
  release();
  const lifetime = createLifetime();
  mounted = { surface, lifetime };
  lifetime.listen(retryButton(surface), 'click', () => reconnect(surface));
  return lifetime;
};

/**
 * Mounting the same element again changes nothing, so its timers run on from the first time.
 */
const mount = (surface: HTMLElement | null): void => {
  if (!surface || surface === mounted?.surface) return;
  const lifetime = take(surface);
  report('waiting');
  // The page's own section may be parsed only after the first stage has begun, so it is brought up to date.
  if (currentStage) write(surface, 'message', stageMessages[currentStage]);
  lifetime.after(SLOW_AFTER, () => {
    // The splash may have left the document without a call of `finish`, and the timers then still
    // run.
    if (!surface.isConnected) return;
    surface.dataset.launchState = 'slow';
    write(surface, 'detail', '连接比平时慢一些，请稍候');
  });
  lifetime.after(RETRY_AFTER, () => {
    if (!surface.isConnected) return;
    write(surface, 'detail', '仍在连接，可检查网络后重试');
    retryButton(surface).hidden = false;
  });
};

const stage = (reached: LaunchStage): void => {
  // The name is also checked at run time, because `window.BcnLaunch` can be called from scripts
  // that the compiler doesn't see.
  if (!mounted?.surface.isConnected || !hasKey(stageMessages, reached)) return;
  currentStage = reached;
  write(mounted.surface, 'message', stageMessages[reached]);
  report(reached);
};

/** Does nothing while the splash shows an error. */
const finish = (): void => {
  // The splash has to be out of the document before this is called, or the start is not reported
  // as ready.
  if (firstSection()) return;
  release();
  currentStage = undefined;
  report('ready');
};

/** False when there is no splash to show the failure on. */
const fail = (message = '学习空间暂未打开', detail = '请检查网络后重试，本机记录会保留'): boolean => {
  // Falls back to the splash in the document when none was mounted or the mounted one was
  // replaced.
  const surface = mounted?.surface.isConnected ? mounted.surface : firstSection();
  // Also ends the timers of a slow start, which would otherwise write over the failure's text.
  release();
  currentStage = undefined;
  if (!surface) return false;
  take(surface).listen(window, 'online', () => reconnect(surface));
  report('error');
  surface.dataset.launchState = 'error';
  surface.setAttribute('aria-busy', 'false');
  write(surface, 'message', message);
  write(surface, 'detail', detail);
  // Undoes what `reconnect` may have left on the button, and shows it without waiting for the 16
  // s.
  Object.assign(retryButton(surface), { hidden: false, disabled: false, textContent: '重新连接' });
  return true;
};

export const launch = { mount, stage, finish, fail };

export const installLaunch = (): void => {
  if (window.BcnLaunch) return;
  window.BcnLaunch = launch;
  const mountFirst = () => mount(firstSection());
  // A page that comes back from the browser's back/forward cache has nothing mounted after this,
  // so `pageshow` mounts its splash anew and both waits start again.
  listen(window, 'pagehide', release);
  listen(window, 'pageshow', mountFirst);
  // While the document is being parsed, the section may not exist yet. The `pageshow` of an
  // ordinary load comes later and finds the same element mounted, which does nothing.
  if (document.readyState === 'loading') listen(document, 'DOMContentLoaded', mountFirst, { once: true });
  else mountFirst();
};
