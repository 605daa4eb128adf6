// What the learn page needs from the folders above it: the lesson, shadowing, words and the play queue.

import type { Course } from '../../catalogue/course';
import type { Dispose } from '../../core/lifetime';
import type { Markup, MarkupValue } from '../../core/markup';
import type { Excerpt, ExcerptRange } from '../excerpt';
import type { LearnCue } from './cues';

export type PanelView = (course: Course, cues: readonly LearnCue[]) => MarkupValue;

interface LessonPort {
  experienceLesson: (course: Course) => MarkupValue;
  learningMethod: (course: Course) => MarkupValue;
  masteryPanel: (course: Course) => MarkupValue;
  panels: Record<'first-listen' | 'sentence-practice' | 'language', PanelView>;
  /** Reads the course's marks once for a whole list of cards. */
  hardCues: (course: Course) => (cue: LearnCue) => boolean;
  /** Tells the learner itself when nothing can be played. */
  playExcerpt: (range: ExcerptRange | null, repeat?: boolean) => Excerpt | undefined;
  stopExcerpt: () => void;
  dialogIsOpen: () => boolean;
  syncTextVisibility: () => void;
  refreshExperience: () => void;
}

interface ShadowingPort {
  panel: PanelView;
  openPanel: (cueIndex: number) => void;
  refreshPanel: () => void;
  /** Ends the panel's playback of the episode's own sound. */
  stopSource: () => void;
  /** Offers continuous shadowing for the element. `cues` is empty until the sentences have arrived. */
  bind: (binding: { video: HTMLMediaElement; course: Course; cues: readonly LearnCue[]; host: Element }) => void;
  /** Begins continuous shadowing at the present position. */
  start: () => void;
  openPendingPreparation: () => void;
  ownsMedia: (media: HTMLMediaElement) => boolean;
  /** Says whether the read-along deals with the end of the media. */
  handleEnded: (media: HTMLMediaElement) => boolean;
}

interface WordsPort {
  clickableText: (text: string, cueIndex: number, source: 'sentence' | 'subtitle') => MarkupValue;
  panel: PanelView;
  popup: () => MarkupValue;
  /** The panel's list of cards follows the active cue. */
  refreshList: () => void;
}

interface QueuePort {
  panel: () => Markup;
  /** Empty when no course is left to play. */
  nextCourseId: (excluded?: ReadonlySet<string>) => string;
  /** Leaves the page for the course, which plays by itself. */
  play: (courseId: string) => void;
}

export interface LearnPorts {
  lesson: LessonPort;
  shadowing: ShadowingPort;
  words: WordsPort;
  queue: QueuePort;
  /** Settles when the other players have given their leases back. */
  endOtherPlayers: () => Promise<unknown>;
  /** Whether the course was opened from the learning centre, to which the back button then leads. */
  returnsToLearning: (courseId: string) => boolean;
  /** For a panel that was written without a redraw of the page. */
  mountDocumentReader: () => Dispose | undefined;
}
