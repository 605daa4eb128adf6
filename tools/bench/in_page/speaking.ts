// Fifty takes through the real recorder, every other one in the compatibility mode, each converted and celebrated.

import { partOf } from '../../../src/core/elements';
import { wait } from '../../../src/core/lifetime';
import { elementFrom } from '../../../src/core/markup';
import { recordedBlobToAssessmentWav } from '../../../src/speaking/recording/assessment_audio';
import { mountRecorder } from '../../../src/speaking/recording/recorder';
import { recorderView } from '../../../src/speaking/recording/recorder_view';

/**
 * Runs the takes through one mounted recorder, then counts how many streams, audio contexts and
 * object addresses were made and how many are still open. watchResources must run before
 * mountRecorder, since it counts what passes through its replacements and not what was opened
 * earlier. A take is started, held for TAKE_LENGTH, stopped and assessed before the next one
 * begins, and the count comes last.
 */
const TAKES = 50;
/** Long enough to hold a beep of the test microphone. */
const TAKE_LENGTH = 700;

export type Leftovers = Record<'streams' | 'contexts' | 'addresses', { made: number; left: number }>;

/** From now on notes what the page opens. Returns the way to count it. */
const watchResources = (): (() => Leftovers) => {
  const streams: MediaStream[] = [];
  const contexts: AudioContext[] = [];
  const addresses: string[] = [];
  const revoked = new Set<string>();
  const { getUserMedia } = navigator.mediaDevices;
  const { createObjectURL, revokeObjectURL } = URL;
  // push returns the new length, so that length minus one is the place of the item just added,
  // which is handed on to the caller.
  const noted = <Item>(list: Item[], item: Item) => list[list.push(item) - 1]!;
  navigator.mediaDevices.getUserMedia = async (wanted) => noted(streams, await getUserMedia(wanted));
  // Context is the class behind the proxy, so constructing it does not enter this trap again.
  window.AudioContext = new Proxy(AudioContext, { construct: (Context) => noted(contexts, new Context()) });
  URL.createObjectURL = (blob) => noted(addresses, createObjectURL(blob));
  URL.revokeObjectURL = (address) => {
    revoked.add(address);
    revokeObjectURL(address);
  };
  const count = <Item>(list: Item[], isOpen: (item: Item) => boolean) => ({
    made: list.length,
    left: list.filter(isOpen).length,
  });
  return () => ({
    streams: count(streams, ({ active }) => active),
    contexts: count(contexts, ({ state }) => state !== 'closed'),
    addresses: count(addresses, (address) => !revoked.has(address)),
  });
};

export const measure = async (): Promise<Leftovers> => {
  const count = watchResources();
  const root = document.body.appendChild(elementFrom(recorderView({ assessment: true })));
  const recorder = mountRecorder(root, {
    getReference: () => ({ courseId: 'bench', cueIndex: 0, referenceText: 'Hello.', start: 0 }),
    // A fixed score stands in for the server's judgement, but the conversion has to succeed first.
    assess: ({ blob }) => recordedBlobToAssessmentWav(blob).then(() => ({ scores: { overall: 90 } })),
  });
  // Polls until the phase is another one, and returns at once if it already is.
  const leave = async (phase: string) => {
    while (root.dataset.phase === phase) await wait(5);
  };
  for (let take = 0; take < TAKES; take += 1) {
    partOf(root, take % 2 ? '[data-voice-record-compatible]' : '[data-voice-record]').click();
    await leave('requesting');
    await wait(TAKE_LENGTH);
    recorder.stop();
    await leave('finishing');
    await recorder.assess();
  }
  recorder();
  // Closing an audio context takes a moment.
  await wait(500);
  return count();
};
