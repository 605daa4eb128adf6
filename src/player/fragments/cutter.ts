// Cuts an MP4 file into the segments that a media source takes, as its bytes arrive. This file and the parser are
// built apart from the script, and loaded by the few browsers that need them.

import { createFile, MP4BoxBuffer, type Movie } from 'mp4box';

const segmentSizes = { nbSamples: 72, nbSamplesPerFragment: 36, rapAlignement: false };

export interface Film {
  /** The codecs of the video and audio tracks. */
  codecs: string[];
  hasPicture: boolean;
  duration: number;
  /** Whether the header stands before the media data. */
  isProgressive: boolean;
}

/** The hooks are called during `append` or `flush`, and what they throw comes out of that call. */
interface CutterHooks {
  onReady: (film: Film) => void;
  onSegment: (segment: ArrayBuffer) => void;
  onError: () => void;
}

export type Cutter = ReturnType<typeof createCutter>;

export const createCutter = ({ onReady, onSegment, onError }: CutterHooks) => {
  const file = createFile(true);
  let trackIds: number[] = [];

  file.onError = onError;
  file.onSegment = (trackId, _user, segment, nextSample) => {
    onSegment(segment);
    file.releaseUsedSamples(trackId, nextSample);
  };
  file.onReady = ({ tracks, duration, timescale, isProgressive }: Movie) => {
    const kept = tracks.filter(({ video, audio }) => video ?? audio);
    trackIds = kept.map(({ id }) => id);
    const codecs = kept.map(({ codec }) => codec);
    onReady({ codecs, hasPicture: kept.some(({ video }) => video), duration: duration / timescale, isProgressive });
  };

  /** Forgets what has been read of the track, so that all from the chosen sample on is read again. */
  const rewindTrack = (trackId: number, time: number): number => {
    const track = file.getTrackById(trackId);
    track.samples.forEach((_, sample) => file.releaseSample(track, sample));
    file.seekTrack(time, true, track);
    track.lastValidSample = track.nextSample;
    return track.samples[track.nextSample]?.offset ?? Infinity;
  };

  return {
    /** Returns the position from which the parser wants to read next. */
    append: (bytes: ArrayBuffer, position: number): number =>
      file.appendBuffer(MP4BoxBuffer.fromArrayBuffer(bytes, position)),

    /** Call it in `onReady`. Returns the initialization segment of all tracks. */
    describe: (): ArrayBuffer => {
      for (const id of trackIds) file.setSegmentOptions(id, undefined, segmentSizes);
      return file.initializeSegmentation().buffer;
    },

    /**
     * Goes to the last point at or before the time at which decoding can begin. Returns the position from which to
     * read.
     */
    seek: (time: number): number => {
      file.stream.buffers.length = 0;
      return Math.min(...trackIds.map((id) => rewindTrack(id, time)));
    },

    start: (): void => file.start(),
    flush: (): void => file.flush(),
    stop: (): void => file.stop(),
  };
};
