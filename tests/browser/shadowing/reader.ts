// A learner who reads along: a microphone that speaks the next of its lines into each take, and the dialog's buttons.

import { spokenWav } from '../../../server/speaking/test_speech';
import type { Device } from '../support/harness';

declare global {
  interface Window {
    grantedTracks: MediaStreamTrack[];
  }
}

const installMicrophone = (recordings: string[]) => {
  const room = new AudioContext();
  let microphone: MediaStreamAudioDestinationNode;
  window.grantedTracks = [];
  navigator.mediaDevices.getUserMedia = async () => {
    microphone = room.createMediaStreamDestination();
    // Without any source the stream would deliver no silence either.
    const hum = new ConstantSourceNode(room, { offset: 0 });
    hum.connect(microphone);
    hum.start();
    window.grantedTracks.push(...microphone.stream.getTracks());
    return microphone.stream;
  };
  const speak = async (recording: string) => {
    const bytes = Uint8Array.from(atob(recording), (letter) => letter.charCodeAt(0));
    const voice = new AudioBufferSourceNode(room, { buffer: await room.decodeAudioData(bytes.buffer) });
    voice.connect(microphone);
    voice.start();
  };
  const { start } = MediaRecorder.prototype;
  MediaRecorder.prototype.start = function (chunkLength) {
    start.call(this, chunkLength);
    const recording = recordings.shift();
    if (recording) void speak(recording);
  };
};

/** Call it before the first visit. An empty line is a take without a word. */
export const giveLines = async (device: Device, lines: readonly string[]): Promise<void> => {
  const recordings = await Promise.all(lines.map(async (line) => line && (await spokenWav(line)).toString('base64')));
  await device.addInitScript(installMicrophone, recordings);
};

/** One word for each time that the microphone was granted. */
export const microphones = (device: Device): Promise<string[]> =>
  device.evaluate(() =>
    window.grantedTracks.map(({ readyState, enabled }) =>
      readyState === 'ended' ? 'closed' : enabled ? 'open' : 'parked',
    ),
  );

export const reach = async (device: Device, stage: string): Promise<void> => {
  await device.waitForSelector(`.cr-dialog[data-stage="${stage}"]`, { timeout: 60_000 });
};

export const press = (device: Device, action: string): Promise<void> => device.click(`[data-cr="${action}"]`);

export const marks = (device: Device): Promise<string[]> => device.locator('.cr-results b').allTextContents();

/** Presses inside the page the moment that a passing stage is there, however slow the machine is. */
export const pressDuring = async (device: Device, stage: string, ...actions: string[]): Promise<void> => {
  const tryPressing = ([stage, ...actions]: string[]) => {
    const dialog = document.querySelector(`.cr-dialog[data-stage="${stage}"]`);
    for (const action of actions) dialog?.querySelector<HTMLElement>(`[data-cr="${action}"]`)?.click();
    return dialog !== null;
  };
  await device.waitForFunction(tryPressing, [stage, ...actions], { timeout: 60_000 });
};
