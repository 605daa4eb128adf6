// The picture, the current caption, and the controls over them.

import type { Course } from '../../catalogue/course';
import { coverAddress } from '../../catalogue/media_address';
import { showAttribute } from '../../core/controls';
import { partOf } from '../../core/elements';
import { classes, html, setMarkup, type Markup } from '../../core/markup';
import { recordKey } from '../../core/storage/storage_keys';
import { keepCaptionFitted } from '../../player/controls/caption_fit';
import { displayCaptionIndex } from '../../player/controls/caption_placement';
import { mediaControls, mountMediaControls } from '../../player/controls/media_controls';
import { cueAt, pastEchoes, sentenceNumbers } from '../../player/cue_lists';
import type { Cue } from '../../player/vtt';
import type { MediaEngine } from '../media/engine';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player } from '../player_record';
import type { Preferences } from '../preferences';
import { wordTokens } from './word_tokens';

interface Parts {
  preferences: Preferences;
  engine: MediaEngine;
  sentences: SentencePlayback;
  toggleFullscreen: () => void;
}

const downloadButton = ({ id }: Course): Markup => html`
  <button type="button" data-media-download data-action="memberDownloads" data-course="${id}" aria-label="下载学习资料"
    aria-haspopup="dialog">下载</button>`;

/** The element also plays an episode without a film, and then shows the cover. */
export const pictureView = (course: Course): Markup => {
  const cover = coverAddress(course);
  // Used twice below, for the attribute on the box and for the button itself, so the two cannot
  // disagree.
  const hasDownload = course.sourceSystem === 'learn';
  return html`
    <div class="${classes('v3-source-media', course.mediaType === 'audio' && 'is-sound-only')}"
      ${hasDownload && 'data-has-download'}>
      <video data-source-video preload="metadata" ${cover && html`poster="${cover}"`} playsinline webkit-playsinline
        x5-playsinline="true" x5-video-player-type="h5-page" controlslist="nodownload nofullscreen"></video>
      <div class="v3-current-caption" data-source-current-caption aria-live="off" hidden></div>
      ${mediaControls()}${hasDownload && downloadButton(course)}
    </div>`;
};

/** The index of the cue on screen at `time`, or -1. */
export const shownCueIndex = (course: Course, cues: readonly Cue[], time: number): number =>
  displayCaptionIndex(cues, time, course, pastEchoes(cues, cueAt(cues, time)));

/** The height in pixels between the controls on the picture. */
const captionRoom = (box: HTMLElement): number => {
  // With the controls out of sight, the caption may use the full height of the picture.
  if (!box.classList.contains('controls-visible')) return box.clientHeight;
  const edges = (selector: string) => partOf(box, selector).getBoundingClientRect();
  // A low picture has no play button.
  const ceiling = Math.max(edges('[data-media-captions]').bottom, edges('[data-media-toggle]').bottom);
  // With the two buttons ending at 60 and 180 and the seek bar starting at 300, 120 pixels are
  // left. All edges are measured from the top of the window, so scrolling does not change the
  // difference.
  return edges('[data-media-seek]').top - ceiling;
};

/**
 * Caption and counter have no listener of their own here. They change only when the returned
 * `draw` is called, which may be often, so `drawCaption` avoids needless work.
 */
export const mountPicture = (player: Player, { preferences, engine, sentences, toggleFullscreen }: Parts) => {
  const { root, video, options, state, signals, lifetime } = player;
  const box = partOf(root, '.v3-source-media');
  const caption = partOf(root, '[data-source-current-caption]');
  // What `drawCaption` drew last, as one string. It spares the word spans from being rebuilt while
  // the same sentence is on screen.
  let shownLines = '';

  const controls = mountMediaControls(root, {
    video,
    time: sentences.time,
    isRunning: engine.isRunning,
    toggle: sentences.toggleMedia,
    toggleCaptions: preferences.toggleCaptions,
    seek: sentences.seek,
    scrub: sentences.scrub,
    fullscreen: toggleFullscreen,
    storageKey: recordKey('bcnV3CaptionStyle', options.owner, options.learner),
  });

  // English and Chinese are separate lists, and an index in one need not fit the other. Each is
  // therefore searched by time.
  const indexIn = (cues: readonly Cue[]) => shownCueIndex(options.course, cues, sentences.time());

  const drawCaption = () => {
    // Outside the watch step there is no caption, whatever the learner has chosen. The preference
    // itself is not touched.
    const language = state.mode === 'watch' ? preferences.current.caption : 'off';
    const { rows, chinese } = state.subtitles;
    const index = indexIn(rows);
    // Between two sentences the index is -1. `rows[-1]` is undefined, so the text falls back to an
    // empty string, and the same holds for the Chinese line.
    const en = language === 'both' || language === 'en' ? (rows[index]?.text ?? '') : '';
    const zh = language === 'both' || language === 'zh' ? (chinese[indexIn(chinese)]?.text ?? '') : '';
    // Below the picture, the caption keeps its room between two sentences. Otherwise the page would jump each time.
    showAttribute(root, 'data-captioned', language !== 'off' && rows.length > 0);
    // The index belongs in the comparison because two rows can have the same text. If rows 4 and 5
    // both say "Yes.", the text alone would look unchanged, and the words would keep the tokens
    // made for row 4.
    const lines = [index, en, zh].join('\n');
    if (lines === shownLines) return;
    shownLines = lines;
    // One language is enough to show the caption. It hides when both texts are empty, whether
    // captions are off or no cue is on screen.
    caption.hidden = !en && !zh;
    setMarkup(caption, [
      en && html`<span lang="en">${wordTokens(en, index)}</span>`,
      zh && html`<span lang="zh">${zh}</span>`,
    ]);
  };

  signals.hint.listen(controls.setStartup);
  lifetime.add(controls.dispose);

  // `room` is passed as a function, not a number, because the free height differs with the
  // controls visible or not and has to be measured when it is needed.
  return {
    controls,
    fitCaption: keepCaptionFitted({ box, caption, room: () => captionRoom(box), lifetime }),
    draw: () => {
      drawCaption();
      // Several rows can share one sentence number, so the counter takes its total from the last
      // number and not from the count of rows. Were the numbers 1, 1, 2, row index 1 would read "1
      // / 2".
      const numbers = sentenceNumbers(state.subtitles.rows);
      // `Math.max` turns -1, when no sentence is playing, into the first row. Without rows there
      // is no number at all, and the counter stays empty.
      const current = numbers[Math.max(0, sentences.playingIndex())];
      const counter = current ? `${current} / ${numbers[numbers.length - 1]}` : '';
      // The captions button gets the stored preference, not the language used in `drawCaption`, so
      // it does not switch off merely because the step has changed.
      controls.update(counter, preferences.current.caption !== 'off');
    },
  };
};
