// The controls that lie over the picture: their markup, when they show and hide, and what they ask of the player.

import { answerClicks } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { playerIcon, skipIcon } from '../../core/shell/control_icons';
import { closestTo, findAll, partOf } from '../../core/elements';
import { createLifetime, createSlot, type Lifetime } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import type { StorageKey } from '../../core/storage/storage_keys';
import { mountCaptionStyle } from './caption_style';
import { paintSeekBar, seekBarTime, showOnSeekBar, showPlayState, timeOfDuration } from './control_state';
import { mountSettingsDialog } from './settings_dialog';

const HIDE_DELAY = 5000;
/** Pixels. */
const SWIPE_DISTANCE = 10;
const SHORT_HEIGHT = 148;
const NARROW_WIDTH = 320;
/** The words of the caption count as controls, too. */
const CONTROLS = 'button, input, select, summary, a, [role="button"], [data-source-word-token]';

export const mediaControls = (): Markup => html`
  <div data-media-controls>
    <div>
      <button type="button" data-media-captions aria-pressed="true">附加字幕 · 开</button>
      <button type="button" data-media-caption-settings aria-label="字幕设置" aria-haspopup="dialog">设置</button>
      <span data-media-startup role="status" aria-live="polite" hidden></span>
      <span data-media-cue-count></span>
      <button type="button" data-media-fullscreen aria-label="全屏">${playerIcon('fullscreen')}</button>
    </div>
    <div>
      <button type="button" data-media-skip="-10" aria-label="后退10秒">${skipIcon(false)}</button>
      <button type="button" data-media-toggle aria-label="暂停">${playerIcon('pause')}</button>
      <button type="button" data-media-skip="10" aria-label="前进10秒">${skipIcon(true)}</button>
    </div>
    <div>
      <span data-media-time>0:00 / 0:00</span>
      <input type="range" data-media-seek min="0" max="100" step="0.1" value="0" aria-label="画面播放进度" />
    </div>
  </div>
`;

interface MediaControlsOptions {
  video: HTMLMediaElement;
  /** The media time to show and to skip from. During a seek that is the seek's target. */
  time: () => number;
  /** Whether the film plays or is about to, so that `toggle` would pause it. */
  isRunning: () => boolean;
  toggle: () => void;
  toggleCaptions: () => void;
  seek: (time: number) => void;
  scrub: (time: number) => void;
  fullscreen: () => void;
  /** The key under which the caption style is stored. */
  storageKey: StorageKey;
}

/** Calls `onTap` for a click on the picture itself that did not end a swipe. */
const watchTaps = (box: HTMLElement, lifetime: Lifetime, onTap: () => void): void => {
  let pressed: PointerEvent | undefined;
  let swiped = false;
  lifetime.listen(box, 'pointerdown', (event: PointerEvent) => {
    pressed = event;
    swiped = false;
  });
  lifetime.listen(box, 'pointermove', ({ clientX, clientY }: PointerEvent) => {
    if (pressed && Math.hypot(clientX - pressed.clientX, clientY - pressed.clientY) > SWIPE_DISTANCE) swiped = true;
  });
  lifetime.listen(box, 'pointercancel', () => {
    pressed = undefined;
    swiped = true;
  });
  // Captured, because a button's own handler may replace the icon that was hit. The way from the icon up to the button
  // would then be lost.
  const judgeClick = (event: Event) => {
    pressed = undefined;
    if (!swiped && !closestTo(event, CONTROLS)) onTap();
  };
  lifetime.listen(box, 'click', judgeClick, { capture: true });
};

const markWhileDragged = (bar: HTMLInputElement, video: HTMLMediaElement, lifetime: Lifetime): void => {
  const unmark = () => delete bar.dataset.dragging;
  lifetime.listen(bar, 'pointerdown input', () => {
    bar.dataset.dragging = 'true';
    paintSeekBar(bar, video.duration);
  });
  lifetime.listen(bar, 'change pointercancel', unmark);
  // The change event comes after the pointer is up, and has to find the value that the learner chose.
  lifetime.listen(bar, 'pointerup', () => lifetime.after(0, unmark));
};

const markSmallSizes = (box: HTMLElement, overlay: HTMLElement, lifetime: Lifetime): void => {
  if (typeof ResizeObserver !== 'function') return;
  const observer = new ResizeObserver(() => {
    const { offsetWidth: width, offsetHeight: height } = box;
    overlay.classList.toggle('is-short', height > 0 && height <= SHORT_HEIGHT);
    overlay.classList.toggle('is-narrow', width > 0 && width <= NARROW_WIDTH);
  });
  observer.observe(box);
  lifetime.add(() => observer.disconnect());
};

export const mountMediaControls = (root: HTMLElement, options: MediaControlsOptions) => {
  const { video } = options;
  const lifetime = createLifetime();
  const box = partOf(root, '.v3-source-media');
  const overlay = partOf(box, '[data-media-controls]');
  const captionSwitch = partOf(overlay, '[data-media-captions]');
  const startupLine = partOf(overlay, '[data-media-startup]');
  const cueCounter = partOf(overlay, '[data-media-cue-count]');
  const timeText = partOf(overlay, '[data-media-time]');
  const seekBar = partOf<HTMLInputElement>(overlay, '[data-media-seek]');
  const playButtons = findAll(root, '[data-source-play], [data-media-toggle]');
  const hideTimer = createSlot();
  let usesKeyboard = false;

  const setVisible = (visible: boolean) => {
    hideTimer.clear();
    overlay.classList.toggle('is-hidden', !visible);
    box.classList.toggle('controls-visible', visible);
    root.dataset.controlsVisible = String(visible);
  };
  const hide = () => {
    if (!settings.isOpen()) setVisible(false);
  };
  const hideUnlessNeeded = () => {
    const needed = !startupLine.hidden || video.paused || (usesKeyboard && root.contains(document.activeElement));
    if (!needed) hide();
  };
  const restartHideTimer = () => {
    if (!video.paused) hideTimer.hold(lifetime.after(HIDE_DELAY, hideUnlessNeeded));
  };
  const reveal = () => {
    setVisible(true);
    restartHideTimer();
  };

  lifetime.listen(root, 'keydown', () => {
    usesKeyboard = true;
    reveal();
  });
  lifetime.listen(root, 'pointerdown', () => (usesKeyboard = false));
  // When the controls appear they push the caption up, away from a second tap on one of its words.
  lifetime.listen(root, 'focusin', (event) => closestTo(event, '.v3-current-caption') || reveal());
  lifetime.listen(overlay, 'focusout', restartHideTimer);
  lifetime.listen(video, 'play pause ended', reveal);
  lifetime.listen(partOf(root, '.v3-fullscreen-topbar'), 'click', reveal);
  lifetime.listen(box, 'pointermove', ({ pointerType }: PointerEvent) => {
    if (pointerType === 'mouse') reveal();
  });
  watchTaps(box, lifetime, () => (overlay.classList.contains('is-hidden') ? reveal() : hide()));
  markSmallSizes(box, overlay, lifetime);
  lifetime.add(mountCaptionStyle(root, options.storageKey));
  const settings = mountSettingsDialog(root, { lifetime, usesKeyboard: () => usesKeyboard, onToggle: reveal });

  answerClicks(overlay, lifetime, {
    '[data-media-toggle]': options.toggle,
    '[data-media-captions]': options.toggleCaptions,
    '[data-media-fullscreen]': options.fullscreen,
    '[data-media-caption-settings]': settings.open,
    '[data-media-skip]': ({ dataset }) => options.seek(options.time() + Number(dataset.mediaSkip)),
  });
  lifetime.listen(overlay, 'change', reveal);
  for (const button of findAll(overlay, 'button')) lifetime.listen(button, 'click', reveal);

  for (const bar of findAll<HTMLInputElement>(root, '[data-media-seek], [data-source-seek]')) {
    lifetime.listen(bar, 'change', () => {
      if (Number.isFinite(video.duration)) options.scrub(seekBarTime(bar, video.duration));
    });
    markWhileDragged(bar, video, lifetime);
  }
  reveal();

  return {
    update: (counter: string, captionsOn: boolean) => {
      showAttribute(captionSwitch, 'aria-pressed', captionsOn);
      showText(captionSwitch, `附加字幕 · ${captionsOn ? '开' : '关'}`);
      for (const button of playButtons) showPlayState(button, options.isRunning());
      showText(timeText, timeOfDuration(options.time(), video.duration));
      showOnSeekBar(seekBar, options.time(), video.duration);
      showText(cueCounter, counter);
      overlay.hidden = root.dataset.studyMode !== 'watch';
    },
    /** Shows a line such as "正在加载…" in place of the counter. An empty text removes it. */
    setStartup: (text: string) => {
      if (text === startupLine.textContent) return;
      startupLine.textContent = text;
      startupLine.hidden = !text;
      startupLine.toggleAttribute('data-waiting', text.endsWith('…'));
      cueCounter.hidden = Boolean(text);
      reveal();
    },
    reveal,
    openSettings: settings.open,
    closeSettings: settings.close,
    dispose: lifetime.end,
  };
};
