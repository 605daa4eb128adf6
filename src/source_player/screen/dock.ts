// The row of controls under the text, with its seek bar, its speed menu and its box of further tools.

import { answerClicks } from '../../core/clicks';
import { closeWhenLeft, showAttribute, showText } from '../../core/controls';
import { closestTo, findAll, focusQuietly, partOf } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import { coverPage, uncoverPage } from '../../core/routing/covers';
import { playerIcon } from '../../core/shell/control_icons';
import { showOnSeekBar, timeOfDuration } from '../../player/controls/control_state';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player } from '../player_record';
import { languageLabels, playbackRates, rateLabel, transcriptLanguages, type Preferences } from '../preferences';
import type { ReadingFollow } from './reading_follow';

interface Parts {
  preferences: Preferences;
  sentences: SentencePlayback;
  follow: ReadingFollow;
  showTranscriptPanel: () => void;
}

/**
 * Only the rate 1 starts as pressed. The first `draw` of the speed menu puts the learner's own
 * rate in its place.
 */
const rateButton = (rate: number): Markup =>
  html`<button type="button" data-player-rate="${rate}" aria-pressed="${String(rate === 1)}">${rateLabel(rate)}</button>`;

const moreBox = (): Markup => html`
  <details class="v3-dock-more">
    <summary aria-label="更多播放操作">${playerIcon('more')}<span>更多</span></summary>
    <div class="v3-dock-menu">
      <button type="button" data-source-loop aria-pressed="false">
        <span>单句循环</span><small data-player-order-label>顺序</small>
      </button>
      <button type="button" data-player-captions aria-pressed="true">
        <span>附加字幕</span><small data-player-captions-state>开</small>
      </button>
      <button type="button" data-player-language>
        <span>文稿语言</span><small data-player-language-label>双语</small>
      </button>
      <button type="button" data-player-transcript><span>显示文稿</span></button>
      <button type="button" data-player-queue><span>播放列表</span></button>
    </div>
  </details>`;

/**
 * Labels and pressed states in this markup are mere starting values, which the `draw` functions
 * replace. The data attributes are the hooks by which the mount functions find their buttons, so
 * one renamed here has to be renamed there too.
 */
export const dockView = (): Markup => html`
  <div class="v3-player-dock" role="group" aria-label="播放操作">
    <div class="v3-dock-seek">
      <input type="range" data-source-seek min="0" max="100" step="0.1" value="0" aria-label="音频播放进度">
      <span data-source-time>0:00 / 0:00</span>
    </div>
    <div class="v3-dock-buttons">
      <button type="button" data-player-speed aria-expanded="false"
        aria-controls="v3-player-speed-menu"><b data-player-speed-label>1×</b><span>倍速</span></button>
      <button type="button" data-player-repeat title="复读当前句原声">${playerIcon('repeat')}<span>重听</span></button>
      <button type="button" data-source-prev aria-label="上一句">${playerIcon('previous')}<span>上一句</span></button>
      <button type="button" class="v3-play-main" data-source-play aria-label="播放">${playerIcon('play')}</button>
      <button type="button" data-source-next aria-label="下一句">${playerIcon('next')}<span>下一句</span></button>
      <button type="button" data-source-fullscreen aria-label="全屏">${playerIcon('fullscreen')}<span>全屏</span></button>
      ${moreBox()}
    </div>
    <div data-player-speed-menu id="v3-player-speed-menu" class="v3-dock-menu v3-speed-menu" role="group"
      aria-label="选择播放倍速" hidden>${playbackRates.map(rateButton)}</div>
  </div>`;

/** A key activates a button without a click of the pointer. */
const byKeyboard = ({ detail }: MouseEvent): boolean => detail === 0;

/**
 * Opening and closing both go through `show`, which keeps the menu's `hidden`, the button's
 * `aria-expanded` and the page cover in step. Changing `hidden` anywhere else would leave the
 * other two behind.
 */
const mountSpeedMenu = ({ root, lifetime }: Player, preferences: Preferences) => {
  const button = partOf(root, '[data-player-speed]');
  const label = partOf(button, '[data-player-speed-label]');
  const menu = partOf(root, '[data-player-speed-menu]');
  const choices = findAll(menu, '[data-player-rate]');

  const show = (open: boolean, { focus = false } = {}) => {
    // A browser's own control may have set a rate that is not on the menu.
    const chosen = menu.querySelector<HTMLElement>('[aria-pressed="true"]') ?? choices[0];
    // This comes before the scrolling and the cover: a hidden menu has no layout to scroll in, and
    // `isOpen` reads the same property.
    menu.hidden = !open;
    showAttribute(button, 'aria-expanded', open);
    if (open) chosen?.scrollIntoView({ block: 'nearest' });
    if (open) coverPage(menu, { isOpen: () => menu.isConnected && !menu.hidden, close: () => show(false) });
    else uncoverPage();
    // Focus goes to the chosen rate on opening and back to the button on closing, but only when a
    // caller asks for it. Both click handlers ask for it only after a key, and Escape does so each
    // time.
    if (focus) focusQuietly(open ? chosen : button);
  };

  // Captured, so that the same key does not close the settings or leave fullscreen as well.
  const closeByEscape = (event: KeyboardEvent) => {
    // A key pressed inside the open box of further tools passes on untouched, so that Escape can
    // serve that box first.
    if (event.key !== 'Escape' || menu.hidden || closestTo(event, '.v3-dock-more[open]')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    show(false, { focus: true });
  };
  const closeByOutsideClick = (event: Event) => {
    // The speed button is excepted because its own handler toggles the menu: closed here first,
    // the menu would look hidden to that handler and open again. Clicks inside the menu are left
    // to the rate buttons, which also take care of the focus.
    if (!menu.hidden && !closestTo(event, '[data-player-speed-menu], [data-player-speed]')) show(false);
  };

  answerClicks(root, lifetime, {
    '[data-player-speed]': (_button, event) => show(Boolean(menu.hidden), { focus: byKeyboard(event) }),
    '[data-player-rate]': ({ dataset }, event) => {
      preferences.rememberRate(Number(dataset.playerRate));
      show(false, { focus: byKeyboard(event) });
    },
  });
  // Both listeners sit on the root and not on the dock, so that keys and clicks elsewhere in the
  // player reach them too.
  lifetime.listen(root, 'keydown', closeByEscape, { capture: true });
  lifetime.listen(root, 'click', closeByOutsideClick, { capture: true });

  return {
    close: () => show(false),
    draw: () => {
      const rate = preferences.shownRate();
      showText(label, rateLabel(rate));
      // A rate that no button carries leaves all choices unpressed. The label still shows it, and
      // `show` then falls back to the first choice.
      for (const choice of choices) showAttribute(choice, 'aria-pressed', Number(choice.dataset.playerRate) === rate);
    },
  };
};

const mountMoreBox = ({ root, state, lifetime }: Player, parts: Parts) => {
  const { preferences, sentences, follow, showTranscriptPanel } = parts;
  const box = partOf<HTMLDetailsElement>(root, '.v3-dock-more');
  const loopButton = partOf(box, '[data-source-loop]');
  const captionButton = partOf(box, '[data-player-captions]');
  const languageButton = partOf(box, '[data-player-language]');
  const transcriptButton = partOf(box, '[data-player-transcript]');

  // The language defaults to the current one, read anew at each call, so the plain transcript
  // button changes only the visibility. The panel is brought forward as well, since a transcript
  // set to visible could still lie behind another panel.
  const showTranscript = ({ resume = false, language = preferences.current.language }) => {
    showTranscriptPanel();
    follow.setVisible(true, { resume });
    preferences.remember({ language, visible: true });
  };

  // Steps through the list and wraps at its end: with three languages, index 2 gives (2 + 1) % 3 =
  // 0. A language that is not in the list has index -1 and so leads to the first one.
  const nextLanguage = () => {
    const index = transcriptLanguages.indexOf(preferences.current.language);
    return transcriptLanguages[(index + 1) % transcriptLanguages.length];
  };

  answerClicks(box, lifetime, {
    '[data-source-loop]': sentences.toggleLoop,
    '[data-player-captions]': preferences.toggleCaptions,
    '[data-player-language]': () => showTranscript({ language: nextLanguage() }),
    '[data-player-transcript]': () => showTranscript({ resume: true }),
    // This button is shown when a low screen has no room for the queue's own line.
    '[data-player-queue]': () => partOf(root, '.v3-playlist-toggle').click(),
  });
  closeWhenLeft(box, lifetime);

  return {
    draw: () => {
      const captionsOn = preferences.current.caption !== 'off';
      const language = languageLabels[preferences.current.language];
      showAttribute(loopButton, 'aria-pressed', state.loop !== undefined);
      showText(partOf(loopButton, 'small'), state.loop ? '单句' : '顺序');
      // Outside the watch mode the caption button is hidden, but the preference itself stays as it
      // was.
      captionButton.hidden = state.mode !== 'watch';
      showAttribute(captionButton, 'aria-pressed', captionsOn);
      showText(partOf(captionButton, 'small'), captionsOn ? '开' : '关');
      showAttribute(languageButton, 'aria-label', `切换文稿语言，当前${language}`);
      showText(partOf(languageButton, 'small'), language);
      // Both conditions are needed: a transcript that is switched on while another panel is in
      // front still needs the button to bring it back.
      transcriptButton.hidden = follow.isVisible() && root.dataset.activePanel === 'transcript';
    },
  };
};

/** The controls over the picture also update the play button here, and answer the seek bar. */
export const mountDock = (player: Player, parts: Parts) => {
  // Nothing here listens for changes of time, rate or mode. Whoever mounts the dock has to call
  // `draw` when one of them changes, or the controls show old values.
  const { root, video, lifetime } = player;
  const { preferences, sentences } = parts;
  const dock = partOf(root, '.v3-player-dock');
  const seekBar = partOf<HTMLInputElement>(dock, '[data-source-seek]');
  const timeText = partOf(dock, '[data-source-time]');
  const speedMenu = mountSpeedMenu(player, preferences);
  const more = mountMoreBox(player, parts);

  answerClicks(dock, lifetime, {
    '[data-source-play]': sentences.toggleMedia,
    '[data-source-prev]': () => sentences.moveSentence(-1),
    '[data-source-next]': () => sentences.moveSentence(1),
    '[data-player-repeat]': () => sentences.playLine(sentences.practiceIndex()),
  });

  return {
    closeSpeedMenu: speedMenu.close,
    // Text and seek bar both take their position from `sentences.time()` rather than from the
    // video element, so the two agree with each other.
    draw: () => {
      showText(timeText, timeOfDuration(sentences.time(), video.duration));
      showOnSeekBar(seekBar, sentences.time(), video.duration);
      speedMenu.draw();
      more.draw();
    },
  };
};
