// The listeners that serve every view. They live as long as the page; those for the same event run in this order.

import { refreshAccountPlayback } from '../accounts/progress/progress_sync';
import type { ClickRule } from '../core/clicks';
import { listen } from '../core/lifetime';
import { followHistory } from '../core/routing/way_in';
import { showToast } from '../core/shell/toast';
import { applyPlayerPointerMode } from '../core/shell/pointer_mode';
import { handleCoverError } from './cover_fallback';
import { handleAppClick } from './dispatcher';
import { handleHashChange, handleWebLayoutChange, reopenRoute } from './route_change';
import { closeMenuByKey, closeThemePickerBeside, followMenu } from './shell_clicks';
import { dropStrayTap } from './stray_taps';

const AUDIO_OUTPUT_WARNING = '声音输出未准备好，请暂停后重新播放；如仍无声，请检查系统音量与耳机连接。';

const passive = { passive: true };

const listenToTouch = (): void => {
  const noteTouch = (event: PointerEvent) => {
    if (event.pointerType === 'touch') applyPlayerPointerMode(true);
  };
  listen(document, 'pointerdown', noteTouch, passive);
  listen(document, 'touchstart', () => applyPlayerPointerMode(true), passive);
  listen(window, 'resize', () => applyPlayerPointerMode(), passive);
};

const listenToMarkup = (app: HTMLElement, clickChain: readonly ClickRule[]): void => {
  listen(window, 'mousedown click dblclick', dropStrayTap, { capture: true });
  // The events "error" and "toggle" do not bubble.
  listen(app, 'error', handleCoverError, { capture: true });
  listen(app, 'toggle', followMenu, { capture: true });
  listen(app, 'click', (event: MouseEvent) => void handleAppClick(clickChain, event));
  listen(app, 'keydown', closeMenuByKey);
  listen(document, 'pointerdown', closeThemePickerBeside, passive);
};

const listenToAddress = (): void => {
  // The route change decides where a screen is scrolled to. After "back", the browser would overrule it.
  history.scrollRestoration = 'manual';
  followHistory();
  listen(window, 'hashchange', handleHashChange);
  listen(window, 'pageshow', (event: PageTransitionEvent) => {
    if (!event.persisted) return;
    reopenRoute();
    refreshAccountPlayback();
  });
};

export const registerPageListeners = (app: HTMLElement, clickChain: readonly ClickRule[]): void => {
  listen(window, 'qlw:audio-configuration-error', () => showToast(AUDIO_OUTPUT_WARNING));
  listenToTouch();
  listenToMarkup(app, clickChain);
  listenToAddress();
  listen(window, 'bcn-web-layout-change', handleWebLayoutChange);
};
