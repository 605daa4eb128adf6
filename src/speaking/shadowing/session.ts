// The record of one shadowing session, and the interface by which a host lends its media and services to the engine.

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
  /** The microphone is connected, and is being switched on. */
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
  /** Asked before every step, and ten times a second. By default, the course's own review decides. */
  canPractice?: (candidate: { video: HTMLMediaElement; course: ShadowingCourse }) => boolean;
  /** Asked once for each session. */
  canScore?: () => boolean;
  assess: (
    course: ShadowingCourse,
    attempt: PracticeAttempt,
    audio: Blob,
    signal: AbortSignal,
  ) => Promise<PronunciationResult>;
  /** Only called for takes with a voice. */
  onRecorded?: (cue: PracticeCue, take: ShadowingTake) => unknown;
  onCueChange?: (cue: PracticeCue, report: StageReport) => void;
  notify?: (message: string) => void;
  /** Stops all that the host does with the media or the microphone. */
  prepare?: () => void;
  /** Returns a new, safe media address. By default the present one is loaded again. */
  recoverOriginal?: (course: ShadowingCourse, signal: AbortSignal) => Promise<string>;
  /** Called when the learner has closed the report. By default the engine returns the media to its place. */
  restorePlayer?: (time: number, rate: number) => void;
  sentenceHelp?: (course: ShadowingCourse, cue: PracticeCue, kind: HelpKind) => Promise<string>;
  /** The ways back into the source player. When given, the dialog shows neither scores nor help. */
  player?: { exit: () => void; practiseAlone: (cueIndex: number) => void };
}

/** One pass over a list of sentences: the first of a session, or a retry of chosen ones. */
export interface Round {
  cues: readonly PracticeCue[];
  /** The number of sentences when the round is complete. */
  index: number;
  attempts: PracticeAttempt[];
  startedAt: number;
  /** Set when the report opens. */
  elapsedMs: number;
  /** The overall scores of the round before, by cue index. */
  previousScores: ReadonlyMap<number, number>;
}

export interface ContinuousReadingSession extends Round {
  course: ShadowingCourse;
  stage: ContinuousReadingStage;
  /** Shown in place of the stage's usual label. */
  label?: string;
  /** If it is empty, the view explains the mode. */
  notice: string;
  returnTime: number;
  /** Also the rate at which an original plays that is not slowed. */
  returnRate: number;
  canScore: boolean;
  manual: boolean;
  slow: boolean;
  showChinese: boolean;
  /** The sentence whose take has just been completed; -1 for none. */
  completedIndex: number;
  /** The learner wants to go on as soon as the current take is saved. */
  advanceAfterRecording: boolean;
  /** The media address, kept while the element is released for the report. */
  parkedSource: string;
  /** The object address of the latest take with a voice. */
  replayAddress: string;
  replaying: boolean;
  helpBusy: boolean;
  /** Replaced for each question, so that a late answer goes into a record that is no longer shown. */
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
