// Where the learner stands with one question: two passes through its recording, and a first answer that is locked.

import { timeLabel2 } from '../../core/values/labels';

/** The learner has to hear so many seconds before an answer can be locked while the recording plays. */
const LEAST_HEARD = 3;

export interface PlacementAnswer {
  firstOptionId: string;
  /** The answer after the second pass; until then the first answer. */
  finalOptionId: string;
  playCount: number;
  firstListenedSeconds: number;
  firstAudioDurationSeconds: number;
  firstEndedEarly: boolean;
  firstAnsweredAt: string;
  secondListenedSeconds?: number;
  secondAudioDurationSeconds?: number;
  secondEndedEarly?: boolean;
  finalAnsweredAt?: string;
}

export interface Hearing {
  selectedOptionId: string;
  firstLocked: boolean;
  /** The passes that were started, from 0 to 2. */
  playCount: number;
  /** The state of the latest pass. One that was paused from outside is "interrupted", and can be continued. */
  pass: 'ready' | 'playing' | 'buffering' | 'interrupted' | 'ended';
  /** How far each pass has come, in seconds. */
  listenSeconds: { first: number; second: number };
  /** Shown in place of the status line. */
  error: string;
}

export interface Playhead {
  position: number;
  duration: number;
}

export const newHearing = (): Hearing => ({
  selectedOptionId: '',
  firstLocked: false,
  playCount: 0,
  pass: 'ready',
  listenSeconds: { first: 0, second: 0 },
  error: '',
});

export const passKey = ({ playCount }: Hearing) => (playCount === 2 ? 'second' : 'first');

export const isPlaying = ({ pass }: Hearing): boolean => pass === 'playing' || pass === 'buffering';

export const canPlay = (hearing: Hearing): boolean =>
  hearing.pass === 'interrupted' || (!isPlaying(hearing) && hearing.playCount < 2);

export const canLockEarly = (hearing: Hearing): boolean =>
  hearing.selectedOptionId !== '' && isPlaying(hearing) && hearing.listenSeconds[passKey(hearing)] >= LEAST_HEARD;

export const canLock = (hearing: Hearing): boolean =>
  (hearing.selectedOptionId !== '' && hearing.pass === 'ended') || canLockEarly(hearing);

export const clockLabel = (seconds: number): string => timeLabel2(seconds).padStart(5, '0');

export const playbackStatus = ({ error, pass, firstLocked, playCount }: Hearing, playhead: Playhead): string => {
  const [position, duration] = [clockLabel(playhead.position), clockLabel(playhead.duration)];
  const afterLock =
    playCount === 1 ? '首遍答案已记录；可直接进入下一题，或复听一次' : '二遍音频已结束；可调整最终答案后继续';
  const lines = {
    interrupted: `本遍播放在 ${position} 处被系统中断，可以继续本遍；不会增加播放次数。`,
    buffering: `音频正在缓冲 ${position} / ${duration}，请稍候。`,
    playing: `正在播放 ${position} / ${duration}，可以边听边选择；听懂后可提前提交，不必等到结尾。`,
    ready: `准备好后播放首遍音频（约 ${duration}）`,
    ended: firstLocked ? afterLock : '音频已结束，请锁定首遍答案',
  };
  return error || lines[pass];
};
