// What the page and the host do to a playing film: hiding it, leaving it, or starting another sound.

import { asRecord } from '../../core/values/outside';
import { stopEnglishAudio } from '../../words/speech';
import { endGap, watchForPause } from '../background/between_films';
import { endWaitingSession } from '../background/lock_screen';
import { mayPlayInBackground, type Player } from '../player_record';
import type { Lease } from '../session/lease';
import type { Positions } from '../session/positions';
import type { MediaEngine } from './engine';

interface Parts {
  lease: Lease;
  positions: Positions;
  engine: MediaEngine;
}

export const watchInterruptions = (player: Player, { lease, positions, engine }: Parts): void => {
  const { video, state, lifetime } = player;
  // Before the authorisation nothing plays, and a halt would give back the lease that is about to come.
  const isUnderWay = () => state.authorization !== undefined || state.awaitsLine;
  const playsOnInBackground = () => mayPlayInBackground(player) && isUnderWay();
  const haltFilm = () => isUnderWay() && engine.halt();

  const interrupt = ({ spared = false } = {}) => {
    engine.stopShadow({ preservePlayback: spared });
    if (!spared) haltFilm();
  };

  // Android may end a hidden web view without another event, so this is the last safe moment to save.
  lifetime.listen(document, 'visibilitychange', () => {
    if (!document.hidden) return;
    interrupt({ spared: playsOnInBackground() });
    positions.save();
  });
  lifetime.listen(window, 'pagehide', () => {
    positions.save();
    lease.leavePage();
    interrupt();
  });
  lifetime.listen(window, 'qlw:media-interrupted', ({ detail }: CustomEvent<unknown>) => {
    const { retainedVideo, allowBackgroundAudio } = asRecord(detail);
    interrupt({ spared: retainedVideo === video || (allowBackgroundAudio === true && playsOnInBackground()) });
  });
  lifetime.listen(window, 'qlw:native-pause bcn:foreground-audio', () => interrupt());
  Object.assign(state, endGap());
  if (!state.followsFilm) endWaitingSession();
  const holdBack = () => {
    state.heldBack = true;
    haltFilm();
  };
  const stopWatching = lifetime.add(watchForPause(holdBack));
  lifetime.listen(video, 'playing', () => {
    stopWatching();
    state.heldBack = false;
  });
  // Practice goes on, because the recorder may be the player's own.
  lifetime.listen(window, 'bcn:recording-start', () => {
    haltFilm();
    stopEnglishAudio();
  });
};
