// Whatever the learner, the host and the network do, only one thing sounds and at most one lease is held.

import { expect } from 'vitest';
import { stableHash } from '../../../src/core/values/ids';
import { installAndroidHost } from '../support/android_host';
import { test, type Device } from '../support/harness';
import { BEDTIME_AUDIO, BEDTIME_TOGGLE, sounds, startBedtime, storeQueue, stories } from '../support/listening';
import { goTo, setHidden, source } from '../support/player';

const STEPS = 90;
const LEARN_START = '/api/playback/start';
const FILMS = ['news-rooftop-bees', 'science-why-whales-sing'];

/**
 * Lets the tests read the witness with its types inside evaluate, where the code runs in the page.
 */
declare global {
  interface Window {
    witness: { faults: string[]; leases: Set<string>; played: Set<HTMLMediaElement> };
  }
}

/**
 * Runs in the page. A lease is held from the moment that the app reads it until the app sends its stop. The learn
 * page's has no name, and its sound begins within the tap, before the lease is there.
 */
const installWitness = (): void => {
  // The names below and the fields on window are the same objects, so a test that reads
  // window.witness sees the current state. The function is sent to the page as text and can use
  // nothing from this module.
  const { faults, leases, played } = (window.witness = {
    faults: [] as string[],
    leases: new Set<string>(),
    played: new Set<HTMLMediaElement>(),
  });
  const send = window.fetch.bind(window);
  window.fetch = async (address, request) => {
    // Takes the last word of the path: /api/playback/start gives start, and a query after it does
    // not matter. An address that is not a string gives false and is passed on without being
    // judged.
    const action = typeof address === 'string' && /(\w+)(\?|$)/.exec(address)?.[1];
    const asks = action === 'authorize' || action === 'start';
    // Struck off before the request is sent, so a stop counts even if its answer is late or lost.
    if (action === 'stop') leases.delete(JSON.parse(request?.body as string).playbackLease);
    if (asks && leases.size > 0) faults.push('a lease was asked for while one was held');
    const reply = await send(address, request);
    // A refused request brings no lease, so there is nothing to note.
    if (!asks || !reply.ok) return reply;
    const read = reply.text.bind(reply);
    // The lease is noted when the app reads the body, not when the reply arrives. A reply without
    // the field adds undefined, which a Set holds like any other value, and a stop without the
    // field takes it out again.
    const text = async () => {
      const body = await read();
      if (leases.add(JSON.parse(body).playbackLease).size > 1) faults.push('two leases were held');
      return body;
    };
    // These two own properties hide the methods of the reply. json goes through text, so the lease
    // is noted whichever of them the app calls.
    return Object.assign(reply, { text, json: async () => JSON.parse(await text()) });
  };
  // Keeps every element that has played, so one that was taken out of the document but still
  // sounds is counted as well.
  const judge = ({ target }: Event) => {
    const sounding = [...played.add(target as HTMLMediaElement)].filter(({ paused }) => !paused);
    if (sounding.length > 1) faults.push('two things sounded');
    // The learn page's video is let off here, because it may sound before its lease arrives.
    if (leases.size === 0 && sounding.some(({ id }) => id !== 'learningVideo')) {
      faults.push('something sounded without a lease');
    }
  };
  // Media events do not bubble, so the document sees them only in the capture phase. timeupdate
  // repeats during play and so catches a lease that ends under a running sound.
  for (const type of ['playing', 'timeupdate']) document.addEventListener(type, judge, true);
};

/** Does nothing when the control is not there. */
const tap = (device: Device, selector: string) =>
  device.evaluate((selector) => document.querySelector<HTMLElement>(selector)?.click(), selector);

/**
 * Leaves a twentieth of a second, so that the media reaches its end by itself. Paused media and
 * media whose length is not known yet are passed over.
 */
const nearEnd = (device: Device) =>
  device.$$eval('audio, video', (all: HTMLMediaElement[]) => {
    for (const media of all) if (!media.paused && media.duration) media.currentTime = media.duration - 0.05;
  });

const onLearnPage = async (device: Device, id: string) => {
  await goTo(device, `learn/${id}`);
  await device.waitForSelector('#learningVideo[src]', { state: 'attached' });
  await tap(device, '.play-main');
};

test('the learn page waits for the lease of bedtime, and a film for that of the learn page', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true, initScript: installWitness });
  await startBedtime(phone);
  // Bedtime's stop follows its last heartbeat, and the learn page's stop follows its start.
  const heartbeat = server.switches.hold(source('heartbeat'));
  // Both holds are set before the learn page opens. Otherwise the requests could get through
  // before the test can look between them.
  const start = server.switches.hold(LEARN_START);
  await onLearnPage(phone, FILMS[0]!);
  // The video sounds while bedtime's heartbeat is still held, so before the learn page has a
  // lease.
  await sounds(phone, 'video', FILMS[0]!);
  heartbeat.release();
  // With the heartbeat answered, bedtime can send its stop, and then the learn page asks, exactly
  // once.
  await expect.poll(() => server.switches.requests(LEARN_START)).toHaveLength(1);

  await goTo(phone, `watch/${FILMS[1]}`);
  await phone.waitForSelector('[data-source-video]', { state: 'attached' });
  // Time for a film that does not wait to ask for its lease.
  await phone.waitForTimeout(500);
  // Now the learn page gets the lease that it no longer needs and must end it before the film may
  // ask for its own.
  start.release();
  await sounds(phone, 'video', FILMS[1]!);
  expect(await phone.evaluate(() => window.witness.faults)).toEqual([]);
});

test('the tour does not talk over bedtime listening', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await startBedtime(phone);
  await goTo(phone, 'inbox');
  await phone.waitForSelector('[data-first-login-guide]');
  const isPaused = () => phone.$eval(BEDTIME_AUDIO, (audio: HTMLAudioElement) => audio.paused);
  // The inbox alone does not stop bedtime, so the pause below is the work of the tour.
  expect(await isPaused()).toBe(false);
  await tap(phone, '[data-first-login-guide]');
  await phone.waitForSelector('.first-login-tour');
  expect(await isPaused()).toBe(true);
});

test.for([1, 2, 3])('a random walk with the seed %d', async (seed, { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true, initScript: installWitness });
  const host = await installAndroidHost(phone);
  // In a loop the queue does not run out, so a film that ends during the walk has one to follow
  // it.
  await storeQueue(phone, FILMS, 'loop');
  await startBedtime(phone);

  let draws = 0;
  // Hashes the number of the draw with the seed, for example "1 of walk 2", so a seed gives the
  // same choices in every run. The shift makes the hash unsigned, and the index cannot be
  // negative.
  const pick = <Choice>(choices: readonly Choice[]): Choice =>
    choices[(stableHash(`${(draws += 1)} of walk ${seed}`) >>> 8) % choices.length]!;
  const anyRequest = () => pick([...['session', 'authorize', 'heartbeat', 'stop'].map(source), LEARN_START]);
  // Takes the newest call that carries a token, whatever its kind. Before the first one this is
  // undefined.
  const lastToken = async () => (await host.calls()).findLast(({ data }) => data.token)?.data.token;
  const onBedtimePage = async (control: string) => {
    await goTo(phone, 'bedtime');
    await phone.waitForSelector('[data-bedtime-page]');
    await tap(phone, control);
  };
  const steps: Record<string, () => unknown> = {
    // The same step stands here under two names, which makes opening a film twice as likely as any
    // other step.
    film: () => goTo(phone, `watch/${pick(FILMS)}`),
    'another film': () => goTo(phone, `watch/${pick(FILMS)}`),
    'film control': () => tap(phone, pick(['[data-source-play]', '[data-source-retry]', '[data-source-next]'])),
    'learn page': () => onLearnPage(phone, pick(FILMS)),
    bedtime: () => onBedtimePage(BEDTIME_TOGGLE),
    story: () => onBedtimePage(pick(['[data-bedtime-action="next"]', '[data-bedtime-play]'])),
    page: () => goTo(phone, pick(['home', 'library', 'profile', 'review'])),
    end: () => nearEnd(phone),
    // The list holds false twice, so the page is shown twice as often as it is hidden.
    hide: () => setHidden(phone, pick([true, false, false])),
    interruption: () => host.dispatch(pick(['qlw:native-interruption', 'bcn:recording-start', 'bcn:foreground-audio'])),
    'lock screen': async () => host.dispatch('bcn:listening', { token: await lastToken(), command: 'pause' }),
    // This step and the two after it only set up trouble for a later request, so it strikes while
    // other steps are running.
    refusal: () => server.switches.fail(anyRequest()),
    'broken answer': () => server.switches.drop(anyRequest()),
    'late answer': () => server.switches.delay(anyRequest(), pick([100, 400])),
  };

  const walked: string[] = [];
  while (walked.length < STEPS) {
    const [name, step] = pick(Object.entries(steps));
    walked.push(name);
    await step();
    // The next step meets the players in the middle of their work, or after it. Either way the rules must hold.
    await phone.waitForTimeout(pick([0, 0, 30, 200]));
    // Checked after each step, with the steps so far as the message, so a failure shows the way
    // that led to it.
    expect(await phone.evaluate(() => window.witness.faults), walked.join(', ')).toEqual([]);
  }

  // Trouble that was set up and not yet met is cleared, so that what follows tests the players
  // alone.
  server.switches.reset();
  await setHidden(phone, false);
  // Neither a film nor bedtime goes on over this page.
  await goTo(phone, 'review');
  // Whatever the walk left behind, the last lease has to be given back once nothing plays.
  await expect.poll(() => phone.evaluate(() => window.witness.leases.size)).toBe(0);
  // A film and then a story must still start normally, which a player that got stuck during the
  // walk could not do.
  await goTo(phone, `watch/${FILMS[0]}`);
  await sounds(phone, 'video', FILMS[0]!);
  await onBedtimePage(`[data-bedtime-play="${stories.boat}"]`);
  await sounds(phone, BEDTIME_AUDIO, stories.boat);
  expect(await phone.evaluate(() => window.witness.faults)).toEqual([]);
});
