// Speaking: what a score costs the server, and what many takes leave behind in the page.

import { playableEpisodes } from '../../server/catalogue/episodes';
import { sampleRate } from '../../server/speaking/recording';
import { spokenWav } from '../../server/speaking/test_speech';
import { wait } from '../../src/core/lifetime';
import { createDevice } from '../devices';
import type { Leftovers } from './in_page/speaking';
import { budget, measureInPage, type Measurement, type Row } from './measurement';
import { median } from './timing';

const SENTENCE = 'Every evening the keeper climbs the stairs and lights the lamp.';
const ROUNDS = 9;

const timeOf = async (work: () => Promise<unknown>): Promise<number> => {
  const start = performance.now();
  await work();
  return performance.now() - start;
};

export const measureScoring: Measurement = async ({ browser, origin }) => {
  const device = await createDevice(browser, origin, { signedIn: true });
  // The device serves only to get the cookies of a signed-in session. The requests below leave
  // from Node, which has no cookie store of its own, so each carries them in a header.
  const cookie = (await device.context().cookies()).map(({ name, value }) => `${name}=${value}`).join('; ');
  await device.context().close();
  const wav = await spokenWav(SENTENCE);
  // Milliseconds of sound, at two bytes for each sample. The budget below is half of that, so a
  // take of 4 seconds may take 2000 ms to score.
  const length = (wav.length / 2 / sampleRate) * 1000;
  const take = { courseId: playableEpisodes('learn')[0]!.id, cueIndex: 0, start: 0, referenceText: SENTENCE };
  const body = JSON.stringify({ ...take, audioBase64: wav.toString('base64') });
  const score = async () => {
    const headers = { cookie, 'content-type': 'application/json' };
    const reply = await fetch(`${origin}/api/pronunciation/assess`, { method: 'POST', headers, body });
    // A refusal can come much sooner than a score, so it ends the measurement instead of counting
    // as a fast one.
    if (!reply.ok) throw new Error(`The take was refused: ${await reply.text()}`);
  };

  // The server runs in this process, and its worker is a thread of it.
  const memoryBefore = process.memoryUsage.rss();
  // Timed apart and kept out of `scores`, because it includes the worker's start. Memory was read
  // before it, so what the worker takes on starting counts as gained.
  const first = await timeOf(score);
  let mostMemory = 0;
  const scores: number[] = [];
  const otherAnswers: number[] = [];
  const askMeanwhile = async () => {
    // Both loops watch `scores`, so the questions stop once the ninth score is in. The list is
    // still empty when this loop starts, so at least one answer is timed and `Math.max` below has
    // a value.
    while (scores.length < ROUNDS) {
      otherAnswers.push(
        await timeOf(async () => (await fetch(`${origin}/api/auth/me`, { headers: { cookie } })).text()),
      );
      mostMemory = Math.max(mostMemory, process.memoryUsage.rss());
      await wait(10);
    }
  };
  const scoreAgain = async () => {
    while (scores.length < ROUNDS) scores.push(await timeOf(score));
  };
  // The scores follow one another while the small requests run beside them. If scoring held up the
  // server's main thread, those answers would be late, and the slowest of them shows it.
  await Promise.all([scoreAgain(), askMeanwhile()]);

  return [
    {
      what: `the score of a take of ${(length / 1000).toFixed(1)} s`,
      unit: 'ms',
      ours: median(scores),
      ...budget(length / 2),
    },
    { what: 'the first score, which starts the worker', unit: 'ms', ours: first },
    { what: 'the slowest other answer meanwhile', unit: 'ms', ours: Math.max(...otherAnswers), ...budget(50) },
    { what: 'memory gained by the scorer', unit: 'MB', ours: (mostMemory - memoryBefore) / 1e6, ...budget(400) },
  ];
};

export const measureTakes: Measurement = async (preview) => {
  const leftovers = await measureInPage<Leftovers>(preview, 'speaking');
  // The page names the kinds of leftovers, and each becomes a row. With 50 made and 1 left the
  // ratio reads 0.02; no ratio is wanted, so these rows only inform.
  return Object.entries(leftovers).map(([unit, { made, left }]): Row => ({
    what: `${unit} left after 50 takes`,
    unit,
    ours: left,
    against: { name: 'made', value: made },
  }));
};
