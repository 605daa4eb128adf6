// A film's sound goes on under a locked screen, where the host allows that.

import type { Player } from '../player_record';
import type { Positions } from '../session/positions';
import { backgroundListening } from './lock_screen';

/** Returns the pulse; call it every second. */
export const listenInBackground = ({ video, options, signals, lifetime }: Player, positions: Positions) => {
  const { pulse, dispose } = backgroundListening(video, {
    allowVideo: true,
    title: () => options.course.title ?? '',
    onStop: () => positions.save(),
  });
  signals.modeChanged.listen(pulse);
  lifetime.add(dispose);
  return pulse;
};
