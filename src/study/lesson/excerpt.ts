// Plays a passage on the learn page again, and tells the learner how that goes.

import { findAll, findByAttribute } from '../../core/elements';
import { createSlot } from '../../core/lifetime';
import { showToast } from '../../core/shell/toast';
import { playExcerpt, type Excerpt, type ExcerptPhase, type ExcerptRange } from '../../player/excerpt';
import { showLoop } from '../../player/learn/cue_cards';
import { getCurrentCues } from '../../player/learn/cues';
import { shownPage } from '../../player/learn/shown_page';
import { stopReader } from '../../player/learn/media/speech_reader';

/**
 * Holds the `stop` of the passage now playing, so there is one passage at a time.
 */
const playing = createSlot();

export const stopLessonRange = playing.clear;

/** Found anew for each message, because a redraw of the panel replaces the line on the card. */
const report = (range: ExcerptRange | null, message: string): void => {
  // A missing range finds no cue and gives -1. The message then goes to the selected practice
  // card, or to a toast if there is none.
  const index = getCurrentCues().findIndex(({ start }) => start === range?.start);
  const line =
    findByAttribute(document, 'data-excerpt-status', String(index)) ??
    findAll(document, '.practice-cue.is-selected [data-excerpt-status]')[0];
  if (line) Object.assign(line, { textContent: message, hidden: false });
  else showToast(message);
};

/**
 * Gives undefined when there is no learn page or no range. The earlier passage has been stopped by
 * then all the same.
 */
export const playLessonExcerpt = (range: ExcerptRange | null, repeat = false): Excerpt | undefined => {
  stopLessonRange();
  const page = shownPage();
  if (!page || !range) {
    report(range, '当前片段原声尚未准备好，请稍后重试。');
    return undefined;
  }
  // The reading voice and the shadowing source would otherwise sound over the passage.
  stopReader();
  page.ports.shadowing.stopSource();

  // `error` has no label, because its text comes with the phase from the player.
  const labels: Record<Exclude<ExcerptPhase, 'error'>, string> = {
    loading: '正在加载本段原声…',
    playing: repeat ? '正在循环本段原声' : '正在播放本段原声',
    ended: '本段播放结束，可再次回听',
    cancelled: '原声已停止',
  };
  const onState = (phase: ExcerptPhase, error: string) => {
    report(range, phase === 'error' ? error : labels[phase]);
    // Whichever way the passage ends, be it at its end, by a stop or by an error, no card may go
    // on showing a loop.
    if (phase !== 'loading' && phase !== 'playing') showLoop(-1);
  };
  const excerpt = playExcerpt(page.media, range, { repeat, onState });
  playing.hold(excerpt.stop);
  return excerpt;
};
