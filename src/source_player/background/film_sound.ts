// A film's sound goes on under a locked screen, where the host allows that.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Player } from '../player_record';
import type { MediaEngine } from '../media/engine';
import type { Positions } from '../session/positions';
import { backgroundListening } from './lock_screen';

/** Returns the pulse; call it every second. */
export const listenInBackground = (
  { video, options, state, signals, lifetime }: Player,
  { positions, engine }: { positions: Positions; engine: MediaEngine },
) => {
  const { pulse, dispose } = backgroundListening(video, {
    allowVideo: true,
    title: () => fullCourseTitle(options.course),
    // Without a session the host may put the page to sleep, and the film would not go on.
    keepAlive: () => state.awaitsLine || (state.followsFilm && state.starting) || engine.pendingSeek()?.play === true,
    onStop: () => {
      // The film may still be on its way.
      state.heldBack = true;
      engine.halt();
      positions.save();
    },
    // Comes after the message of the pause, and explains it. A complaint leaves the retry button, without which a film that
    // was still waiting for the line could not be played. If it still waits, its own message stays.
    onStatus: (text, isFailure) =>
      void lifetime.after(0, () => {
        if (isFailure || (state.heldBack && !state.authorization)) signals.complaint.announce(text);
        else if (state.authorization) signals.status.announce(text);
      }),
  });
  signals.modeChanged.listen(pulse);
  lifetime.add(dispose);
  return pulse;
};
