// Sound stops when the learner leaves a view or the app, and the microphone never opens behind their back.

import { expect } from 'vitest';
import { test, visit, type Device } from './support/harness';
import { installIosShell } from './support/ios_shell';

/**
 * An oscillator feeds a live stream, so the element needs no file and has no end of its own; when
 * it falls silent, something has paused it. The call resolves once playback has begun.
 */
const startEndlessSound = (device: Device, id: string, tag: 'audio' | 'video' = 'audio') =>
  device.evaluate(
    async ({ id, tag }) => {
      const context = new AudioContext();
      const [tone, output] = [context.createOscillator(), context.createMediaStreamDestination()];
      tone.connect(output);
      tone.start();
      const media = Object.assign(document.createElement(tag), { id, srcObject: output.stream });
      await document.body.appendChild(media).play();
    },
    { id, tag },
  );

/**
 * Gives the ids in document order, which is the order of starting, as each element is appended to
 * the body.
 */
const sounding = (device: Device) =>
  device.$$eval('audio, video', (all: HTMLMediaElement[]) => all.filter(({ paused }) => !paused).map(({ id }) => id));

/**
 * An own property of the document hides the browser's value. It must be configurable, or the
 * second call, back to visible, would throw.
 */
const setVisibility = (device: Device, visibility: DocumentVisibilityState) =>
  device.evaluate((value) => {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, visibility);

const dispatch = (device: Device, name: string) =>
  device.evaluate((name) => void window.dispatchEvent(new Event(name)), name);

/**
 * A refusal is turned into text inside the page, so that name and message can be compared
 * together.
 */
const askForMicrophone = (device: Device) =>
  device.evaluate(() =>
    navigator.mediaDevices.getUserMedia({ audio: true }).then(
      () => 'open',
      (failure: Error) => `${failure.name}: ${failure.message}`,
    ),
  );

const followLink = async (device: Device) => {
  await device.getByRole('button', { name: '用户协议' }).click();
  await device.getByRole('heading', { name: '用户协议' }).waitFor();
};

/**
 * Each row names a way of leaving, performs it, and lists the ids that may go on: the retained
 * video on a route change, the background sound behind a hidden page or lock screen, and nothing
 * on a pause or a call.
 */
const departures: [string, (device: Device) => Promise<void>, string[]][] = [
  ['a route change', followLink, ['retained']],
  ['a hidden page', (device) => setVisibility(device, 'hidden'), ['background']],
  ['listening behind the lock screen', (device) => dispatch(device, 'qlw:native-listening-background'), ['background']],
  ['a paused app', (device) => dispatch(device, 'qlw:native-pause'), []],
  ['a phone call', (device) => dispatch(device, 'qlw:native-interruption'), []],
];

test.for(departures)('%s stops every sound but what may go on', async ([, depart, spared], { openDevice }) => {
  const phone = await openDevice();
  const shell = await installIosShell(phone);
  await visit(phone, 'about');
  await startEndlessSound(phone, 'ordinary');
  await startEndlessSound(phone, 'background');
  await startEndlessSound(phone, 'retained', 'video');
  await phone.evaluate(() => {
    // The two exceptions are marked differently: the background sound by an attribute, the
    // retained video by a function on the window that returns it. The ordinary sound has no mark.
    document.getElementById('background')!.dataset.backgroundAudio = 'true';
    window.__bcnRetainedVideo = () => document.querySelector<HTMLVideoElement>('#retained');
  });
  // Makes sure that all three play first; a sound that had not started would pass as stopped.
  expect(await sounding(phone)).toHaveLength(3);

  await depart(phone);
  expect(await sounding(phone)).toEqual(spared);
  // The audio session has to follow what is left: playback while something is spared, auto after
  // silence.
  expect(await shell.audioSession()).toBe(spared.length > 0 ? 'playback' : 'auto');
});

test('the microphone stays shut while the page is hidden or the app paused', async ({ openDevice }) => {
  const phone = await openDevice();
  const shell = await installIosShell(phone);
  await visit(phone, 'about');

  await setVisibility(phone, 'hidden');
  // The host may resume the app before the page is visible again.
  await dispatch(phone, 'qlw:native-resume');
  expect(await askForMicrophone(phone)).toBe('AbortError: 应用已暂停，请返回后重试。');
  await setVisibility(phone, 'visible');
  // Now the page is visible but the app is paused, the reverse of the case before. Either state
  // alone has to keep the microphone shut.
  await dispatch(phone, 'qlw:native-pause');
  expect(await askForMicrophone(phone)).toBe('AbortError: 应用已暂停，请返回后重试。');
  // The refused requests must not have reached the host either.
  expect(await shell.received('quillonAudio')).not.toContain('prepare-recording');

  await dispatch(phone, 'qlw:native-resume');
  expect(await askForMicrophone(phone)).toBe('open');
  expect(await shell.audioSession()).toBe('play-and-record');
});

test('a suspension closes the open microphone, and cancels one that is granted afterwards', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'about');
  const outcome = await phone.evaluate(async () => {
    const open = await navigator.mediaDevices.getUserMedia({ audio: true });
    // Deliberately not awaited: the interruption is sent in the same turn, before the grant can
    // arrive.
    const pending = navigator.mediaDevices.getUserMedia({ audio: true });
    window.dispatchEvent(new Event('qlw:native-interruption'));
    // The first stream is looked at before the second request settles, so it must have been closed
    // by the event itself. A stream granted after all would not equal the expected message.
    return [open.active, await pending.catch((failure: Error) => failure.message)];
  });
  expect(outcome).toEqual([false, '录音请求已取消，请重新开始。']);
});
