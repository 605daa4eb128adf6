// What the parts of one mounted player share: its options, a small state, and the signals by which they hear of
// each other. `session/` talks to the course service, `media/` drives the video element, `screen/` draws and listens
// to the learner. `mount_player.ts` builds them in order and hands each the earlier ones that it may call.

import type { Course } from '../catalogue/course';
import type { DeviceHeaders } from '../core/session/device';
import { createTurns, type OwnerMark, type Turns } from '../core/late_answers';
import { createLifetime, type Lifetime } from '../core/lifetime';
import type { Markup } from '../core/markup';
import type { Position, SourcePosition } from '../core/learning/resume_positions';
import { createSignal } from '../core/signals';
import { validStudyMode, type StudyMode } from '../core/learning/study_steps';
import type { CueLike } from '../player/cue_keys';
import type { Cue } from '../player/vtt';
import { OPENING } from '../player/watching';
import type { Stretch } from '../player/watched_cues';
import type { CoachApi } from '../study/tools/coach_client';
import type { mountStudyTools } from '../study/tools/study_tools';
import type { WordLookupSelection } from '../words/word_card';
import type { WordApi } from '../words/word_card_service';
import type { MediaTransport, SourceAuthorization, SourceSession } from './session/source_requests';
import type { MountReadAlongEntry, ReadAlongTake } from './speaking/read_along';
import type { ScoringOptions, SpeakingTools } from './speaking/speaking_tools';

/** What other folders add to the player. Without a tool, its controls are not drawn. */
export interface SourcePlayerTools {
  /** The study modes besides watching. */
  study?: {
    navigation: (course: Course, mode: StudyMode) => Markup;
    panels: () => Markup;
    mount: typeof mountStudyTools;
  };
  /** The recorders, the views of their scores, and the shelf of own recordings. */
  speaking?: SpeakingTools;
  /** The continuous read-along, whose entry stands in the speaking panel. */
  shadowing?: MountReadAlongEntry;
}

interface WatchedCue {
  courseId: string;
  start: number;
  end: number;
  cueIndex: number;
  sentence: string;
  translation: string;
}

/** The sentence of a saved word or of a difficult sentence, and the way back to its practice. */
export interface WordPracticeContext extends Stretch {
  sentence: string;
  /** The name of the practice, as in "返回单词练习". */
  practice: string;
  onReturn: () => unknown;
}

export interface SourcePlayerOptions extends OwnerMark, ScoringOptions {
  course: Course;
  deviceHeaders: () => DeviceHeaders;
  /** The study mode that the route asks for. */
  mode?: string;
  tools?: SourcePlayerTools;
  /** Replaces every saved position. */
  startAt?: number;
  /** Together with `startAt` a passage, at whose end playback pauses. */
  endAt?: number;
  /** The episode is a task of a learning plan. */
  returnToPlan?: boolean;
  /** The player only replays this sentence, and stays inside it. */
  wordPracticeContext?: WordPracticeContext;
  /** Absent while nobody is signed in. */
  wordApi?: WordApi | null;
  /** Present for a learner who is signed in. */
  coachApi?: CoachApi;
  /** Answers in place of the course service. */
  requestMedia?: MediaTransport;
  /** Awaited before the authorisation, so that the previous player's lease has ended by then. */
  beforeStart?: () => Promise<unknown>;
  readCloudPosition?: () => Position | undefined;
  /** Asks the account for the place at which the episode goes on. Never fails or waits for long. */
  refreshPosition?: () => Promise<unknown>;
  saveCloudPosition?: (position: SourcePosition, session: SourceSession) => void;
  /** Something is playing that does not move the position. Called again and again while it does. */
  noteHeard?: () => void;
  onLogin: (mode: StudyMode) => void;
  onSession?: (session: SourceSession) => void;
  onStudyMode?: (mode: StudyMode) => void;
  onWatchedCue?: (cue: WatchedCue) => void;
  onWordPack?: (courseId: string) => unknown;
  /** The episode was watched to its end, and not just a part of it. */
  onEpisodeEnd?: () => void;
  onMiniRestore?: () => void;
  onMiniClose?: () => void;
}

export interface Subtitles {
  load: 'idle' | 'loading' | 'loaded' | 'failed';
  /** The sentences of the episode. Every index of a sentence points into this list. */
  rows: readonly Cue[];
  chinese: readonly Cue[];
  /** Every file that the authorisation names has arrived. */
  isWhole: boolean;
}

export const NO_SUBTITLES: Subtitles = { load: 'idle', rows: [], chinese: [], isWhole: false };

/** The dialog over the transcript in which one row is worked on. */
export interface InlineCue {
  kind: 'word' | 'shadow';
  index: number;
}

export type PracticeKind = 'replay' | 'record' | 'word-record' | 'score' | 'word-score' | 'review' | 'note';

export interface PracticeDetail {
  score?: number;
  term?: string;
}

interface PlayerState {
  mode: StudyMode;
  /** The host shows the player over another page. */
  floating: boolean;
  session?: SourceSession;
  /** Kept through pauses, unlike the lease. A denial or a disconnect removes it. */
  authorization?: SourceAuthorization;
  /** The film has fallen silent with the line, and plays on when that is back. For the learner it still runs. */
  awaitsLine: boolean;
  /** The film before it in the queue has ended, and this one is to play without a tap. */
  followsFilm: boolean;
  /** A call or a pause has come before the film could sound, which then waits for a tap. */
  heldBack: boolean;
  /** A start is under way, which handles its own pauses and media errors. */
  starting: boolean;
  subtitles: Subtitles;
  /** The row that the learner has chosen for practice. */
  selectedRow?: number;
  inlineCue?: InlineCue;
  /** The word whose card is open. */
  word?: WordLookupSelection;
  /** The transcript shows only the sentences that are marked as difficult. */
  difficultOnly: boolean;
  /** The sentence that is being repeated. */
  loop?: Cue;
  /** The end of the sentence that is being played alone. */
  lineEnd?: number;
  /** In word practice, the stretch of its sentence. Absent if the subtitles don't confirm it. */
  wordRange?: Stretch;
  /** In the mode "listen", playing stops after each sentence. */
  listensBySentence: boolean;
  /** Present while the read-along has the element. The player then does not save, release, recover or end. */
  lent?: { row?: number };
}

const createPlayerSignals = () => ({
  /** Good or neutral news for the status line. */
  status: createSignal<[text: string]>(),
  /** A command has failed; the film goes on. */
  complaint: createSignal<[text: string]>(),
  /** Playback cannot go on until the learner retries. */
  failed: createSignal<[failure: unknown]>(),
  /** A line over the picture. An empty text removes it. */
  hint: createSignal<[text: string]>(),
  /** The session or the authorisation has come or gone. */
  accessChanged: createSignal(),
  modeChanged: createSignal(),
  subtitlesChanged: createSignal(),
  /** Which sentences are marked as difficult may have changed. */
  marksChanged: createSignal(),
  subtitleFileFailed: createSignal(),
  positionNotStored: createSignal(),
  seekStarted: createSignal<[time: number]>(),
  /** The media has failed a seek, not the service. The seek is still pending while the listeners run. */
  seekFailed: createSignal<[failure: unknown]>(),
  /** Playback was stopped on purpose, along with everything that was about to play. */
  halted: createSignal(),
  /** A sentence that was played alone has reached its end, and the film is paused. */
  lineFinished: createSignal(),
  episodeFinished: createSignal(),
  /** Recorders and replays of takes have to fall silent. */
  practiceStopped: createSignal<[how: { preservePlayback: boolean }]>(),
  /** The player needs its element again, which ends a read-along. */
  mediaReclaimed: createSignal(),
  readAlongRecorded: createSignal<[take: ReadAlongTake]>(),
  /** For the record that the study tools keep. */
  practised: createSignal<[kind: PracticeKind, cue: CueLike, detail?: PracticeDetail]>(),
  /** The listener for this kind moves its elements into `content`, and takes them back when the dialog has closed. */
  inlineCueOpened: createSignal<[cue: InlineCue, content: HTMLElement]>(),
  inlineCueClosed: createSignal<[cue: InlineCue]>(),
  wordChanged: createSignal(),
  /** The film has played on. `changed` follows when the caption of the moment is drawn. */
  momentReached: createSignal(),
  /** Time, play state, practice or preferences may have changed. */
  changed: createSignal(),
  layoutChanged: createSignal(),
});

export interface Player {
  root: HTMLElement;
  video: HTMLVideoElement;
  options: SourcePlayerOptions;
  state: PlayerState;
  signals: ReturnType<typeof createPlayerSignals>;
  lifetime: Lifetime;
  /** Each start takes a turn. A denial, a disconnect and the end of the player outdate it. */
  turns: Turns;
}

/** Without the study tools, only "watch" has a panel. */
export const playableMode = ({ course, tools }: Pick<SourcePlayerOptions, 'course' | 'tools'>, mode: unknown) =>
  tools?.study ? validStudyMode(course, mode) : 'watch';

export const createPlayer = (root: HTMLElement, video: HTMLVideoElement, options: SourcePlayerOptions): Player => ({
  root,
  video,
  options,
  state: {
    mode: playableMode(options, options.mode),
    floating: false,
    awaitsLine: false,
    followsFilm: false,
    heldBack: false,
    starting: false,
    subtitles: NO_SUBTITLES,
    listensBySentence: false,
    difficultOnly: false,
  },
  signals: createPlayerSignals(),
  lifetime: createLifetime(),
  turns: createTurns(),
});

/**
 * Whether the learner works on single sentences. The media time then says nothing about how far the episode was
 * watched.
 */
export const isPractising = ({ state }: Player): boolean =>
  state.selectedRow !== undefined || state.loop !== undefined || state.lineEnd !== undefined;

/** Whether the learner goes through the episode sentence by sentence. */
export const stepsBySentence = ({ state }: Player): boolean => state.mode === 'listen' && state.listensBySentence;

/** Whether another screen has asked for a part of the episode. */
export const playsExcerpt = ({ options }: Pick<Player, 'options'>): boolean => {
  const { startAt = 0, endAt, returnToPlan, wordPracticeContext } = options;
  return startAt >= OPENING || endAt !== undefined || returnToPlan === true || wordPracticeContext !== undefined;
};

export const isAuthorised = ({ state, lifetime }: Player): boolean =>
  state.authorization !== undefined && state.session !== undefined && !lifetime.ended;

export const mayPlayInBackground = ({ state }: Player): boolean =>
  state.mode === 'watch' && window.BcnListening !== undefined;

export const mayPlayNow = (player: Player): boolean => !document.hidden || mayPlayInBackground(player);
