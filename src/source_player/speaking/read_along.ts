// The player's side of the continuous read-along, which does not know the course service. The player gives it a
// playable element, holds the lease, marks its sentence, and takes the element back afterwards.

import type { Course } from '../../catalogue/course';
import { showText } from '../../core/controls';
import { focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { cancellation, failureStatus } from '../../core/session/transport';
import { translationOf } from '../../player/cue_lists';
import { HAS_PICTURE, waitForMediaReady, type LoadRequest } from '../../player/media_waits';
import type { Cue } from '../../player/vtt';
import { stopEnglishAudio } from '../../words/speech';
import type { PlayerParts } from '../player_parts';
import { isAuthorised, type Player } from '../player_record';

export interface ReadAlongTake {
  blob: Blob;
  durationMs: number;
  reference: { start: number; end: number; referenceText: string; translation: string };
}

interface Cancellable {
  signal: AbortSignal;
}

/** Sentences are named by their index in `getCues`. */
export interface ReadAlongHooks {
  video: HTMLMediaElement;
  course: Course;
  getCues: () => (Cue & { translation: string })[];
  canPlay: () => boolean;
  getStartCueIndex: () => number;
  /** Prepares the element for the read-along. Fails when the read-along may not begin. */
  prepare: (request: Cancellable) => Promise<void>;
  /** Returns a new media address, for which it always asks for a new authorisation. */
  recoverOriginal: (request: Cancellable) => Promise<string>;
  /** Leaves the player paused at `time`. */
  restorePlayer: (request: Cancellable & { time: number; rate: number }) => Promise<void>;
  onOwnershipChange: (active: boolean) => void;
  onCueChange: (cueIndex: number) => void;
  onRecorded: (cueIndex: number, take: Omit<ReadAlongTake, 'reference'>) => void;
  /** The learner wants to record this sentence for a score. */
  onSinglePractice: (cueIndex: number) => void;
  notify: (message: string) => void;
}

export interface ReadAlongEntry {
  /** Checks again whether the read-along can run, and ends it if not. */
  refresh: () => void;
  /** Ends the read-along without restoring the player. */
  cancel: () => void;
  dispose: Dispose;
}

export type MountReadAlongEntry = (root: Element, hooks: ReadAlongHooks) => ReadAlongEntry;

type MediaHooks = Pick<ReadAlongHooks, 'canPlay' | 'prepare' | 'recoverOriginal' | 'restorePlayer'>;

const lendMedia = (player: Player, { lease, engine, fullscreen }: PlayerParts): MediaHooks => {
  const { video, state, signals, lifetime, turns } = player;
  const canPlay = () => isAuthorised(player);

  /** Each step of a hook fails as cancelled if the player has started anew or gone meanwhile. */
  const beginJob = (signal: AbortSignal) => {
    const sameStart = turns.join();
    const isWanted = () => sameStart() && !signal.aborted && !lifetime.ended;
    const checkLive = () => {
      if (!isWanted()) throw cancellation('跟读已取消');
      if (!canPlay()) throw new Error('请先连接原账号并验证本期观看权限。');
    };
    const continuousSource = async ({ renew = false } = {}): Promise<string> => {
      checkLive();
      const address = await engine.playableAddress(isWanted, { renew }).catch((failure: unknown) => {
        if (isWanted() && [401, 403].includes(failureStatus(failure))) signals.failed.announce(failure);
        throw failure;
      });
      checkLive();
      return address ?? '';
    };
    return { checkLive, continuousSource };
  };

  // While the learner speaks or pauses there are no heartbeats, so the lease may have lapsed by the next sentence.
  let renewing = false;
  lifetime.listen(video, 'play', async () => {
    if (!state.lent || video.paused || renewing || lease.isFresh()) return;
    renewing = true;
    lease.distrust();
    // The player shows a denial. After any other failure the next sentence asks again.
    await beginJob(lifetime.signal)
      .continuousSource()
      .catch(() => undefined);
    renewing = false;
  });

  return {
    canPlay,
    prepare: async ({ signal }) => {
      const { continuousSource } = beginJob(signal);
      engine.stopShadow({ continuousToo: false });
      stopEnglishAudio();
      state.loop = undefined;
      state.selectedRow = undefined;
      engine.halt();
      fullscreen.leave();
      await fullscreen.hasLeft();
      const address = await continuousSource();
      const isLoaded = address === engine.loadedAddress() && video.getAttribute('src') && !engine.feed.isSpent();
      if (!isLoaded) engine.loadSource(address, engine.time());
    },
    recoverOriginal: ({ signal }) => beginJob(signal).continuousSource({ renew: true }),
    restorePlayer: async ({ time, rate, signal }) => {
      const { checkLive, continuousSource } = beginJob(signal);
      const request: LoadRequest = {};
      const restoring = createLifetime();
      restoring.listen(signal, 'abort', restoring.end);
      restoring.add(() => {
        request.cancelLoad?.();
        void lease.release();
      });
      try {
        const address = await continuousSource();
        if (address === video.getAttribute('src') && video.readyState >= HAS_PICTURE) engine.moveTo(time);
        else {
          const metadata = waitForMediaReady(video, request);
          engine.loadSource(address, time);
          await metadata;
          checkLive();
        }
        video.playbackRate = rate;
        await waitForMediaReady(video, request, true);
        checkLive();
        signals.status.announce('已返回播放器，点播放继续。');
        signals.changed.announce();
      } finally {
        restoring.end();
      }
    },
  };
};

export const mountReadAlong = (player: Player, parts: PlayerParts): void => {
  const { root, video, options, state, signals, lifetime } = player;
  const { engine, positions, sentences, preferences, modes } = parts;
  const mountEntry = options.tools?.shadowing;
  const panel = root.querySelector('[data-source-panel="shadow"]');
  if (!mountEntry || !panel) return;
  const statusLine = partOf(panel, '[data-source-shadow-status]');

  const entry = mountEntry(partOf(panel, '[data-v3-continuous-host]'), {
    ...lendMedia(player, parts),
    video,
    course: options.course,
    getCues: () =>
      state.subtitles.rows.map((cue) => ({ ...cue, translation: translationOf(cue, state.subtitles.chinese) })),
    getStartCueIndex: sentences.practiceIndex,
    onOwnershipChange: (active) => {
      if (active) positions.save();
      // A read-along that was cut off may leave the element at its slow rate.
      else video.playbackRate = preferences.current.rate;
      engine.setLent(active);
    },
    onCueChange: (row) => {
      if (!state.lent || state.lent.row === row) return;
      state.lent = { row };
      signals.changed.announce();
    },
    onRecorded: (row, { blob, durationMs }) => {
      const cue = state.subtitles.rows[row];
      if (!cue) return;
      signals.practised.announce('record', cue);
      const { start, end, text: referenceText } = cue;
      const reference = { start, end, referenceText, translation: translationOf(cue, state.subtitles.chinese) };
      signals.readAlongRecorded.announce({ blob, durationMs, reference });
    },
    onSinglePractice: (row) => {
      modes.setMode('read');
      void sentences.goToRow(row, false);
      sentences.selectRow(row);
      partOf(panel, '[data-cue-shadow-practice]').scrollIntoView({ block: 'start' });
      focusQuietly(partOf(panel, '[data-voice-record]'));
    },
    notify: (message) => {
      signals.complaint.announce(message);
      showText(statusLine, message);
    },
  });

  // The film plays, so the message no longer holds.
  lifetime.listen(video, 'playing', () => showText(statusLine, ''));
  signals.subtitlesChanged.listen(entry.refresh);
  signals.accessChanged.listen(entry.refresh);
  signals.mediaReclaimed.listen(entry.cancel);
  lifetime.add(entry.dispose);
};
