// The form of the caption and playback settings, and the notes under it.

import { selectOptions, showText, showValue } from '../../core/controls';
import { partOf } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import { catButtonClass, catButtonContent } from '../../core/shell/control_icons';
import {
  applyCaptionPlacement,
  captionPlacement,
  hasBurnedInCaption,
  placementLabels,
} from '../../player/controls/caption_placement';
import { captionAppearance } from '../../player/controls/caption_style';
import type { Player } from '../player_record';
import { languageLabels, playbackRates, rateLabel, type Preferences } from '../preferences';
import type { SubtitleLoader } from '../session/subtitles';
import type { ReadingFollow } from './reading_follow';

/**
 * The values are strings because a select compares text. '1' is the choice until `draw` puts in
 * the real rate.
 */
export const playbackRateOptions = (): Markup[] =>
  selectOptions(
    playbackRates.map((rate) => [String(rate), rateLabel(rate)]),
    '1',
  );

/**
 * Both language selects store the same value 'off' but word it differently, so the caller supplies
 * the label. As `off` comes last in the object, it also replaces a label of that name in
 * `languageLabels`.
 */
const languageOptions = (off: string): Markup[] => selectOptions(Object.entries({ ...languageLabels, off }));

/**
 * The rate, the note and the selected options are only starting values. They become true with the
 * first `draw` of `mountSettings`.
 */
export const settingsView = (): Markup => html`
  <details class="v3-player-settings">
    <summary>字幕与播放设置 <span data-source-speed-label>1×</span></summary>
    <div class="v3-caption-dialog" data-caption-dialog role="dialog" aria-label="字幕与播放设置">
      <header data-caption-drag>
        <strong>字幕与播放设置</strong>
        <button type="button" class="${catButtonClass()}" data-caption-close aria-label="收起字幕设置">
          ${catButtonContent('collapse', '收起')}
        </button>
      </header>
      <div class="v3-source-toolbar">
        <label>附加字幕<select data-source-caption>${languageOptions('关闭附加字幕')}</select></label>
        <label>文稿列表<select data-source-transcript-mode>${languageOptions('收起列表')}</select></label>
        <label>倍速<select data-source-speed>${playbackRateOptions()}</select></label>
        <label>字幕位置<select data-source-caption-placement>
          ${selectOptions(Object.entries(placementLabels))}
        </select></label>
      </div>
      ${captionAppearance()}
      <p data-source-caption-note></p>
      <button type="button" class="v3-link" data-source-subtitles-retry hidden>重新加载字幕</button>
      <p data-source-progress>自动保留本机播放位置。</p>
    </div>
  </details>`;

interface Parts {
  preferences: Preferences;
  subtitles: SubtitleLoader;
  follow: ReadingFollow;
}

/**
 * Choices go one way: a select writes to the preferences, and `draw` reads them back into the
 * form. No handler corrects the form itself, so it may differ from the preferences until the next
 * `draw`.
 */
export const mountSettings = (player: Player, { preferences, subtitles, follow }: Parts) => {
  const { root, options, state, signals, lifetime } = player;
  const speedLabel = partOf(root, '[data-source-speed-label]');
  const note = partOf(root, '[data-source-caption-note]');
  const retryButton = partOf(root, '[data-source-subtitles-retry]');
  // Stays set after a load with a failed file has ended, so that the note and the retry button
  // remain until a new load begins.
  let fileFailed = false;

  /** "off" hides the transcript, and the select returns to the language. */
  const chooseTranscript = (choice: string) => {
    // For 'off' only the visibility is saved. With 'en' stored, choosing 'off' saves `visible:
    // false` and keeps 'en', which the next `draw` puts back in the select. Saving 'off' as the
    // language would lose which one to show later.
    const visible = choice !== 'off';
    follow.setVisible(visible);
    preferences.remember(visible ? { language: choice, visible } : { visible });
  };

  // Returns the element so that `draw` can set it. A value set by code fires no `change` event, so
  // drawing does not call `choose` again.
  const selectFor = (selector: string, choose: (value: string) => void) => {
    const select = partOf<HTMLSelectElement>(root, selector);
    lifetime.listen(select, 'change', () => choose(select.value));
    return select;
  };

  const selects = {
    caption: selectFor('[data-source-caption]', (caption) => preferences.remember({ caption })),
    language: selectFor('[data-source-transcript-mode]', chooseTranscript),
    rate: selectFor('[data-source-speed]', (rate) => preferences.rememberRate(Number(rate))),
    placement: selectFor('[data-source-caption-placement]', (placement) => preferences.remember({ placement })),
  };

  const placeCaption = () => {
    // Before access is granted there is no authorization, and an empty object lets both checks
    // below run without any facts about the film.
    const media = state.authorization ?? {};
    // The learner's choice and the placement that results from it can differ, as course and film
    // also have a say. `root` therefore carries both, under `captionPlacement` and
    // `captionChoice`.
    const placement = captionPlacement(options.course, media, preferences.current.placement);
    // Skipped when `root` already has this placement, because `draw` comes here every time.
    if (root.dataset.captionPlacement !== placement) applyCaptionPlacement(root, placement);
    root.dataset.captionChoice = preferences.current.placement;
    const below = placement === 'below' ? '附加字幕显示在画面下方。' : '';
    const burnedIn = hasBurnedInCaption(media) ? '原片自带的字幕会随视频显示。' : '';
    // A failed file takes the place of the other notes. Otherwise the two sentences are joined, so
    // the note can hold both, one or nothing.
    showText(note, fileFailed ? '部分字幕暂时加载失败，可重试获取。' : below + burnedIn);
    retryButton.toggleAttribute('hidden', !fileFailed);
  };

  // The click does not reset `fileFailed`. The listener to `subtitlesChanged` does, once the load
  // is under way.
  lifetime.listen(retryButton, 'click', () => void subtitles.load());
  signals.subtitleFileFailed.listen(() => (fileFailed = true));
  // The flag can only fall here, not rise. It falls when a load is running; a change announced in
  // any other state leaves it as it was, so a failure survives the arrival of the remaining
  // subtitles.
  signals.subtitlesChanged.listen(() => (fileFailed &&= state.subtitles.load !== 'loading'));
  // `draw` does not write this line, so once the warning appears nothing here takes it back.
  signals.positionNotStored.listen(() =>
    showText(partOf(root, '[data-source-progress]'), '本机空间不足，暂时无法保存播放位置。'),
  );

  return {
    // Safe to repeat, as it only copies the preferences into the form and stores nothing.
    draw: () => {
      const { caption, language, placement } = preferences.current;
      // The rate comes from `shownRate`, not from `current` like the rest. The select and the
      // label in the summary share this one value, so they agree.
      const rate = preferences.shownRate();
      showValue(selects.caption, caption);
      showValue(selects.language, language);
      showValue(selects.rate, String(rate));
      showValue(selects.placement, placement);
      showText(speedLabel, rateLabel(rate));
      placeCaption();
    },
  };
};
