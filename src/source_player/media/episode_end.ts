// Notices the end of the episode. A download that breaks off also sends "ended", and some media never does.

import { hasEnded } from '../../core/learning/resume_positions';
import { hasDuration } from '../../player/media_waits';
import { awaitsNextFilm } from '../background/between_films';
import { endWaitingSession } from '../background/lock_screen';
import { isPractising, playsExcerpt, type Player } from '../player_record';
import type { Positions } from '../session/positions';
import type { MediaEngine } from './engine';
import type { Recovery } from './recovery';
import type { SentencePlayback } from './sentence_playback';

/**
 * Seconds. In a film of 60 s the end begins at 59.995, so an element that stops just short of its
 * duration still counts.
 */
const AT_THE_END = 0.005;
/**
 * Milliseconds. It is less than the one second between two checks, so the check after the one that
 * first finds the film at its end can finish it.
 */
const STUCK_FOR = 900;

interface Parts {
  positions: Positions;
  engine: MediaEngine;
  recovery: Recovery;
  sentences: SentencePlayback;
}

/** Returns a check for media that is stuck at its end. Call it every second. */
export const watchEpisodeEnd = (player: Player, { positions, engine, recovery, sentences }: Parts): (() => void) => {
  const { video, options, state, signals, lifetime } = player;
  // Keeps the "ended" event and the check from finishing the same run twice.
  let handled = false;
  let atEndSince: number | undefined;

  const isAtEnd = () => hasDuration(video) && video.currentTime >= video.duration - AT_THE_END;

  const finishEpisode = () => {
    if (handled || !state.authorization || state.lent || video.error) return;
    // A break-off at 20 of 60 s leaves `handled` unset, so that the real end can still be noticed
    // after the reconnect.
    if (hasDuration(video) && !hasEnded({ time: video.currentTime, duration: video.duration })) {
      if (!recovery.reconnect({ cutShort: true }))
        signals.failed.announce(new Error('视频提前中断，播放位置已保留，请重试。'));
      return;
    }
    handled = true;
    // A sentence or loop that ends with the media is not the end of the episode, so nothing is
    // saved or announced here.
    if (sentences.finishAtMediaEnd()) return;
    engine.halt();
    positions.save();
    signals.status.announce('本期播放结束，可以回听原句或继续练习。');
    signals.hint.announce('本期播放结束');
    signals.episodeFinished.announce();
    if (state.mode === 'watch' && !playsExcerpt(player) && !isPractising(player)) options.onEpisodeEnd?.();
  };

  lifetime.listen(video, 'ended', () => {
    // This has to come first, because `onEpisodeEnd` may ask to wait for the next film.
    finishEpisode();
    // Otherwise the lock screen would go on showing the film.
    if (!engine.isRunning() && !awaitsNextFilm()) endWaitingSession();
  });
  // A loop that jumps back from the end clears the mark, and its next round can end again.
  lifetime.listen(video, 'seeking emptied', () => (handled &&= isAtEnd()));

  return () => {
    // Media that has ended may also report itself paused.
    const running = !video.paused || video.ended;
    if (!isAtEnd() || !running || video.seeking || engine.pendingSeek()) {
      atEndSince = undefined;
      return;
    }
    atEndSince ??= performance.now();
    if (video.ended || performance.now() - atEndSince >= STUCK_FOR) finishEpisode();
  };
};
