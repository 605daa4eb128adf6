// The least host that scores: a bare video element, and the server's scorer behind the engine's queue.

import { assessLegacyTake } from '../../../../src/speaking/scoring/legacy_assessment';
import { createContinuousReading } from '../../../../src/speaking/shadowing/engine';
import { fetchCues } from '../../../../src/player/subtitle_files';
import { sourceHeaders } from '../../../../src/core/session/device';
import { readAuthorization, createSourceRequest } from '../../../../src/source_player/session/source_requests';

/**
 * Runs in the page and resolves as soon as the round is prepared, not when it is over.
 */
export const shadow = async (id: string, sentences: number): Promise<void> => {
  const course = {
    id,
    title: '没有守塔人的灯塔',
    sourceSystem: 'learn',
    continuousReadingReview: { status: 'ready' },
  } as const;
  const files = readAuthorization(
    await createSourceRequest({ course, deviceHeaders: sourceHeaders })('authorize', { contentId: id }),
  );
  // The signal is never aborted.
  const cues = await fetchCues(files.en, {
    headers: sourceHeaders(),
    signal: new AbortController().signal,
    preserveLines: false,
  });
  const video = document.body.appendChild(Object.assign(document.createElement('video'), { src: files.video }));
  // At triple speed a sentence of six seconds is over in two.
  video.playbackRate = 3;

  const engine = createContinuousReading({
    // Turns what the engine hands over into the take that the scorer expects. A missing duration
    // becomes 0, the translation stays empty, and only the result goes back to the engine.
    assess: async (_course, { cueIndex, en, start, durationMs = 0 }, blob, signal) => {
      const take = { courseId: id, cueIndex, referenceText: en, translation: '', start, durationMs, blob };
      return (await assessLegacyTake(take, signal)).result;
    },
  });
  // Binding comes before preparing, and the shortened cue list makes the round end after the given
  // number of sentences.
  engine.bind({ video, course, cues: cues.slice(0, sentences), host: document.body });
  engine.prepare();
};
