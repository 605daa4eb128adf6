// The sentence that is drawn over the picture.

import { partOf } from '../../../core/elements';
import { html, type Markup } from '../../../core/markup';
import { updateMarkup } from '../../../core/markup_update';
import { state } from '../../../core/state';
import type { Preference } from '../../../core/storage/preferences';
import { shownTime } from '../media/progress_recorder';
import { keepCaptionFitted } from '../../controls/caption_fit';
import { HAS_METADATA } from '../../media_waits';
import { getCurrentCues, type LearnCue } from '../cues';
import type { LearnPage } from '../shown_page';
import { applyCaptionLook } from './caption_preferences';
import { areToolsAway } from './player_chrome';

const SHOWN_BEFORE = 0.08;
const SHOWN_AFTER = 0.45;

type Language = 'en' | 'zh';
type SubtitleMode = Preference<'subtitleMode'>;

export const languagesOf: Record<SubtitleMode, Language[]> = { off: [], en: ['en'], zh: ['zh'], both: ['en', 'zh'] };

/** In a mode with one language, the line is there even when it is empty. */
export const subtitleLines = (cue: LearnCue | undefined, time: number, mode: SubtitleMode) => {
  if (!cue || time + SHOWN_BEFORE < cue.start || time - SHOWN_AFTER > cue.end) return [];
  const lines = languagesOf[mode].map((language) => ({ language, text: cue[language] }));
  return lines.filter(({ text }) => text || mode !== 'both');
};

export const subtitleOverlay = (): Markup =>
  html`<div class="video-subtitle word-enabled off" data-subtitle-overlay></div>`;

export const refreshVideoSubtitle = ({ media, player, course, ports }: LearnPage): void => {
  const overlay = partOf(player, '[data-subtitle-overlay]');
  // A film that has not loaded shows its cover, and no sentence belongs to that.
  const cue = media.readyState < HAS_METADATA ? undefined : getCurrentCues(course)[state.activeCue];
  const lines = subtitleLines(cue, shownTime(media), state.subtitleMode);
  overlay.classList.toggle('off', lines.length === 0);
  applyCaptionLook(overlay, '--subtitle');
  // Updates in place, so that a second tap on a word still meets the same element.
  updateMarkup(
    overlay,
    lines.map(({ language, text }) => {
      const content = language === 'en' ? ports.words.clickableText(text, state.activeCue, 'subtitle') : text;
      return html`<p class="subtitle-line ${language}">${content}</p>`;
    }),
  );
};

/**
 * The height between the tools above and the platform's controls below. The style sheet lifts the caption over the
 * latter.
 */
const captionRoom = ({ media, player }: LearnPage, overlay: HTMLElement): number => {
  const { top, bottom } = media.getBoundingClientRect();
  const ceiling = areToolsAway(player) ? top : partOf(player, '.player-tool-row').getBoundingClientRect().bottom;
  const style = getComputedStyle(overlay);
  const lift = parseFloat(style.getPropertyValue('--caption-lift')) + parseFloat(style.marginBottom);
  return bottom - lift - Math.max(top, ceiling);
};

export const mountSubtitleOverlay = (page: LearnPage): void => {
  const { player, lifetime } = page;
  const caption = partOf(player, '[data-subtitle-overlay]');
  const fit = keepCaptionFitted({ box: player, caption, room: () => captionRoom(page, caption), lifetime });
  lifetime.listen(window, 'resize', fit);
};
