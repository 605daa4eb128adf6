// The sentences as a text track, for a platform that shows a fullscreen film in a player of its own.

import { after, createLifetime, createSlot } from '../../../core/lifetime';
import { elementFrom, html } from '../../../core/markup';
import { state } from '../../../core/state';
import type { Preference } from '../../../core/storage/preferences';
import { getCurrentCues, type LearnCue } from '../cues';
import { applyCaptionLook } from './caption_preferences';
import { languagesOf } from './subtitle_overlay';

const references: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

const attachedTrack = createSlot();

const padded = (value: number, length = 2): string => String(Math.floor(value)).padStart(length, '0');

export const nativeVttTimestamp = (seconds = 0): string => {
  const time = Math.max(0, Math.round(seconds * 1000));
  return `${padded(time / 3_600_000)}:${padded((time / 60_000) % 60)}:${padded((time / 1000) % 60)}.${padded(time % 1000, 3)}`;
};

/** A "<" would begin a tag, and the rest of the line would vanish. */
const trackLine = (text: string): string =>
  text
    .replace(/\r?\n/g, ' ')
    .replace(/-->/g, '→')
    .replace(/[&<>]/g, (sign) => references[sign]!)
    .trim();

/** Empty when no cue has text in the mode's languages. */
export const nativeTrackText = (cues: readonly LearnCue[], mode: Preference<'subtitleMode'>): string => {
  const blocks = cues.flatMap((cue, index) => {
    const lines = languagesOf[mode].map((language) => trackLine(cue[language])).filter(Boolean);
    const times = `${nativeVttTimestamp(cue.start)} --> ${nativeVttTimestamp(cue.end)}`;
    return lines.length > 0 ? `${index + 1}\n${times}\n${lines.join('\n')}\n` : [];
  });
  return blocks.length > 0 ? `WEBVTT\n\n${blocks.join('\n')}` : '';
};

export const clearNativeFullscreenTrack = (): void => attachedTrack.clear();

const attachTrack = (media: HTMLMediaElement, text: string) => {
  const lifetime = createLifetime();
  const address = URL.createObjectURL(new Blob([text], { type: 'text/vtt' }));
  const { subtitleMode: mode } = state;
  const element = elementFrom<HTMLTrackElement>(html`
    <track data-native-fullscreen-track="true" kind="subtitles" srclang="${mode === 'en' ? 'en' : 'zh'}"
      label="${mode === 'both' ? '双语字幕' : '字幕'}" src="${address}">`);
  // The page draws the subtitles itself. If the platform switches the track on, they would show twice.
  const disable = () => (element.track.mode = 'disabled');
  applyCaptionLook(media, '--native-subtitle');
  media.append(element);
  lifetime.listen(element, 'load', disable, { once: true });
  lifetime.after(0, disable);
  lifetime.add(() => {
    element.remove();
    URL.revokeObjectURL(address);
  });
  return lifetime.end;
};

/** Replaces the earlier track. Making the text of a long episode takes a while, so it has a task of its own. */
export const prepareNativeFullscreenTrack = (media: HTMLMediaElement): void =>
  attachedTrack.hold(
    after(0, () => {
      const text = nativeTrackText(getCurrentCues(), state.subtitleMode);
      if (text) attachedTrack.hold(attachTrack(media, text));
    }),
  );
