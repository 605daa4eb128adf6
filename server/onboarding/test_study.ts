// For tests: study time without the wait.

import type { RunningServer } from '../start';

/** Sends reports like a page on which somebody studies, every 15 s of the server's clock. */
export const studyFor = async (
  server: RunningServer,
  seconds: number,
  ...reporters: ((report: object) => Promise<unknown>)[]
) => {
  const begun = Math.random();
  for (let seq = 0; seq <= seconds / 15; seq += 1) {
    if (seq > 0) server.switches.shiftClock(15_000);
    for (const [device, send] of reporters.entries()) await send({ session: `${begun}-${device}`, seq, kind: 'video' });
  }
};

/** Moves the server's clock to noon in Beijing, so that no test meets midnight by chance. */
export const waitForNoon = (server: RunningServer) =>
  server.switches.shiftClock((28 * 3_600_000 - (Date.now() % 86_400_000)) % 86_400_000);
