// What happens when the media fails: first the last seek is tried again, then the film is reconnected, and then the
// learner is told.

import { mayPlayNow, type Player } from '../player_record';
import type { Lease } from '../session/lease';
import type { Positions } from '../session/positions';
import { hasRetryableError, mediaErrors, type MediaEngine } from './engine';
import type { Scrubbing } from './scrubbing';

export const RECONNECTING = '正在重新连接，播放位置已保留。';

/** If the media fails again within this time, another reconnect would not help. */
const RECONNECT_INTERVAL = 30_000;

interface Parts {
  lease: Lease;
  positions: Positions;
  engine: MediaEngine;
  scrubbing: Scrubbing;
}

export const createRecovery = (player: Player, { lease, positions, engine, scrubbing }: Parts) => {
  const { video, state, signals, lifetime } = player;
  let lastReconnectAt = -Infinity;

  /** Says whether it has taken over. `from` is the place at which a start was to begin. */
  const reconnect = ({ from, cutShort = false }: { from?: number; cutShort?: boolean } = {}): boolean => {
    const wanted = from !== undefined || (!state.starting && (cutShort || engine.wantsPlayback()));
    const curable = (cutShort || hasRetryableError(video)) && !engine.feed.isStream();
    const rested = performance.now() - lastReconnectAt >= RECONNECT_INTERVAL;
    if (!wanted || !curable || !rested || !state.authorization || state.lent || !mayPlayNow(player)) return false;
    lastReconnectAt = performance.now();
    lease.distrust();
    signals.status.announce(RECONNECTING);
    void engine.seekTo(engine.pendingSeek()?.time ?? from ?? positions.resumePlaybackTime());
    return true;
  };

  /** Says whether the film, which has failed to load by its address, will come in pieces when it is loaded again. */
  const switchToPieces = ({ timedOut = false } = {}): boolean => {
    const code = video.error?.code;
    const didNotCome = timedOut || code === mediaErrors.network || code === mediaErrors.unsupported;
    return didNotCome && engine.feed.useBufferedPlaybackFallback(engine.loadedAddress());
  };

  const recoverOrFail = (failure: unknown) => {
    if (!scrubbing.retry() && !reconnect()) signals.failed.announce(failure);
  };

  signals.seekFailed.listen(recoverOrFail);

  lifetime.listen(video, 'error', () => {
    const code = video.error?.code;
    if (!code || !state.authorization || state.lent || engine.pendingSeek()?.renewing) return;
    if (state.starting && state.mode === 'watch') return;
    // The address lapses during a long pause. The next play gets a new one.
    if (!lease.isFresh() && video.paused && code <= mediaErrors.network) return;
    if (switchToPieces()) return void engine.seekTo(engine.time());
    recoverOrFail(new Error('视频暂时无法播放，请重试。播放位置已保留。'));
  });

  return { reconnect, switchToPieces };
};

export type Recovery = ReturnType<typeof createRecovery>;
