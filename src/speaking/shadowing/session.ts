// The record of one shadowing session, and the adapter through which a host lends the engine its media and services.

import type { Course } from '../../catalogue/course';
import type { PronunciationResult } from '../../core/learning/pronunciation';
import type { PracticeAttempt } from './attempts';
import type { PracticeCue } from './practice_cues';

export type ShadowingCourse = Pick<Course, 'id' | 'title' | 'titleZh' | 'sourceSystem' | 'continuousReadingReview'>;

export type ContinuousReadingStage =
  | 'original'
  /** Manual mode: the original has ended, and the learner has yet to start the take. */
  | 'waiting'
  /** The microphone is being asked for. */
  | 'preparing'
  /** The microphone is still connected, and is being woken. */
  | 'gap'
  | 'recording'
  | 'saving'
  | 'done'
  | 'advancing'
  | 'paused'
  | 'report';

export interface ShadowingTake {
  blob: Blob;
  durationMs: number;
  heard: boolean;
}

export interface StageReport {
  stage: ContinuousReadingStage;
  /** The sentence's place in the round. */
  index: number;
  total: number;
}

export type HelpKind = 'linking' | 'practice';

export interface ContinuousReadingAdapter {
  /** Asked before every step, and ten times a second meanwhile. Without it, the course's own review decides. */
  canPractice?: (candidate: { video: HTMLMediaElement; course: ShadowingCourse }) => boolean;
  /** Asked once for a session. */
  canScore?: () => boolean;
  assess: (
    course: ShadowingCourse,
    attempt: PracticeAttempt,
    audio: Blob,
    signal: AbortSignal,
  ) => Promise<PronunciationResult>;
  /** Only for takes in which voice was heard. */
  onRecorded?: (cue: PracticeCue, take: ShadowingTake) => unknown;
  onCueChange?: (cue: PracticeCue, report: StageReport) => void;
  notify?: (message: string) => void;
  /** Stops whatever the host is doing with the media or the microphone. */
  prepare?: () => void;
  /** Yields a fresh media address that is safe to load. Without it, the present one is loaded again. */
  recoverOriginal?: (course: ShadowingCourse, signal: AbortSignal) => Promise<string>;
  /** The learner has closed the report. Without it, the engine puts the media back by itself. */
  restorePlayer?: (time: number, rate: number) => void;
  sentenceHelp?: (course: ShadowingCourse, cue: PracticeCue, kind: HelpKind) => Promise<string>;
  /** The ways back into the source player, whose dialog speaks of neither scores nor help. */
  player?: { exit: () => void; practiseAlone: (cueIndex: number) => void };
}

/** One pass over a list of sentences: the first of a session, or a retry of chosen ones. */
export interface Round {
  cues: readonly PracticeCue[];
  /** Passes the last sentence when the round is complete. */
  index: number;
  attempts: PracticeAttempt[];
  startedAt: number;
  /** Set when the report opens. */
  elapsedMs: number;
  /** Overall scores of the round before, by cue index. */
  previousScores: ReadonlyMap<number, number>;
}

export interface ContinuousReadingSession extends Round {
  course: ShadowingCourse;
  stage: ContinuousReadingStage;
  /** Says more about the stage than its usual label. */
  label?: string;
  /** While it is empty, the view explains the mode. */
  notice: string;
  returnTime: number;
  /** Also the rate of an original that is not slowed. */
  returnRate: number;
  canScore: boolean;
  manual: boolean;
  slow: boolean;
  showChinese: boolean;
  /** The sentence whose take has just been completed; -1 for none. */
  completedIndex: number;
  /** The learner wants the next sentence as soon as the running take is saved. */
  advanceAfterRecording: boolean;
  /** The media address, kept while the element is released for the report. */
  parkedSource: string;
  /** The object address of the latest take with voice. */
  replayAddress: string;
  replaying: boolean;
  helpBusy: boolean;
  /** A record of its own, so that a late answer is written into one that is no longer shown. */
  help?: { answer: string };
}

export const openRound = (cues: readonly PracticeCue[], previousScores = new Map<number, number>()): Round => ({
  cues,
  index: 0,
  attempts: [],
  startedAt: Date.now(),
  elapsedMs: 0,
  previousScores,
});

type Opening = Pick<ContinuousReadingSession, 'course' | 'cues' | 'returnTime' | 'returnRate' | 'canScore' | 'manual'>;

export const openSession = (opening: Opening): ContinuousReadingSession => ({
  ...opening,
  ...openRound(opening.cues),
  stage: 'original',
  notice: '',
  slow: false,
  showChinese: false,
  completedIndex: -1,
  advanceAfterRecording: false,
  parkedSource: '',
  replayAddress: '',
  replaying: false,
  helpBusy: false,
});
