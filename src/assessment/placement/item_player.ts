// Plays the passes of one question, and keeps its hearing in step with the audio element.

import { createSlot, type Lifetime } from '../../core/lifetime';
import { releaseMediaElement } from '../../core/media/media_elements';
import { clamp } from '../../core/values/numbers';
import { canPlay, isPlaying, passKey, type Hearing, type Playhead } from './hearing';

/** This close to its end a pass is not continued, because the element would start over. */
const END_MARGIN = 0.05;
const STALL_LIMIT = 10_000;

interface ItemPlayerOptions {
  hearing: Hearing;
  /** The length that the question names, until the element knows its own. */
  duration: number;
  lifetime: Lifetime;
  onChange: () => void;
}

export interface ItemPlayer {
  /** Continues an interrupted pass, or starts the next. */
  play: () => void;
  /** Ends the pass where it stands. */
  stop: () => void;
  /** Notes how far the pass has come. */
  captureListenPosition: () => void;
  playhead: () => Playhead;
}

export const createItemPlayer = (audio: HTMLAudioElement, options: ItemPlayerOptions): ItemPlayer => {
  const { hearing, lifetime, onChange } = options;
  const stall = createSlot();
  const duration = () => (Number.isFinite(audio.duration) ? audio.duration : options.duration);

  const change = (changes: Partial<Hearing>) => {
    Object.assign(hearing, changes);
    onChange();
  };

  const captureListenPosition = () => {
    const pass = passKey(hearing);
    if (hearing.playCount > 0) hearing.listenSeconds[pass] = Math.max(hearing.listenSeconds[pass], audio.currentTime);
  };

  /** A pass that could not be heard is not counted. */
  const undoPass = (error: string) => {
    const playCount = hearing.pass === 'ended' ? hearing.playCount : Math.max(0, hearing.playCount - 1);
    const wasHeard = playCount > 0 || hearing.firstLocked;
    change({ playCount: Math.max(playCount, Number(wasHeard)), pass: wasHeard ? 'ended' : 'ready', error });
  };

  /** When a download hangs, it begins anew, and the learner decides when the pass goes on. */
  const giveUpWaiting = () => {
    if (!isPlaying(hearing)) return;
    hearing.pass = 'interrupted';
    audio.load();
    onChange();
  };
  const expectProgress = () => stall.hold(lifetime.after(STALL_LIMIT, giveUpWaiting));

  const refuseStart = () => undoPass('浏览器阻止了音频播放，请再次点击播放。');
  const refuseContinuing = () =>
    change({ pass: 'interrupted', error: '浏览器没有恢复本遍音频，请再次点击“继续本遍”。' });

  const play = () => {
    if (!canPlay(hearing)) return;
    const continues = hearing.pass === 'interrupted';
    // A recording that has failed is only loaded again here, after a tap, and so never without end.
    if (audio.error) audio.load();
    if (!continues) {
      hearing.playCount += 1;
      hearing.listenSeconds[passKey(hearing)] = 0;
      // Chromium 83 may never finish a seek, even to where the sound stands, that is begun as the download ends.
      if (audio.currentTime > 0) audio.currentTime = 0;
    }
    change({ pass: 'playing', error: '' });
    expectProgress();
    audio.play().catch(() => {
      if (!lifetime.ended && isPlaying(hearing) && !audio.error) (continues ? refuseContinuing : refuseStart)();
    });
  };

  const stop = () => {
    captureListenPosition();
    // Set before the pause event comes, which would otherwise count as an interruption.
    hearing.pass = 'ended';
    audio.pause();
  };

  const reactions: Record<string, () => void> = {
    loadedmetadata: () => {
      const furthest = hearing.listenSeconds[passKey(hearing)];
      const isUnderWay = hearing.pass === 'interrupted' || isPlaying(hearing);
      if (isUnderWay && furthest > 0) audio.currentTime = clamp(furthest, 0, duration() - END_MARGIN);
      onChange();
    },
    playing: () => {
      if (!audio.paused) change({ pass: 'playing', error: '' });
    },
    timeupdate: () => {
      captureListenPosition();
      expectProgress();
      onChange();
    },
    'waiting stalled': () => {
      // A stalled download does no harm while there is still enough to play.
      if (isPlaying(hearing) && audio.readyState < audio.HAVE_FUTURE_DATA) change({ pass: 'buffering' });
    },
    pause: () => {
      if (audio.ended || audio.error || !audio.paused || !isPlaying(hearing)) return;
      captureListenPosition();
      if (hearing.listenSeconds[passKey(hearing)] > 0) change({ pass: 'interrupted' });
      else refuseStart();
    },
    ended: () => {
      captureListenPosition();
      change({ pass: 'ended' });
    },
    error: () => undoPass('这段录音未能载入。请检查网络后重试，本题不会被跳过。'),
  };
  for (const [types, react] of Object.entries(reactions)) lifetime.listen(audio, types, react);
  lifetime.add(() => releaseMediaElement(audio));

  return { play, stop, captureListenPosition, playhead: () => ({ position: audio.currentTime, duration: duration() }) };
};
