// What the parts of the start assessment share. `steps.ts` talks to the server, `drawing.ts` draws, `hearing.ts` plays
// the recording of a question, and `start_screen.ts` answers the learner.

import type { LearnerProfileReply } from '../../accounts/profile/learner_profile';
import type { Lifetime, Slot } from '../../core/lifetime';
import type { JsonApi } from '../../core/session/transport';
import type { createRecommendationPlaylist, PlaylistHooks } from '../recommendations/playlist';
import type { AssessmentAttempt, AssessmentQuestion } from './attempt';
import type { Intro } from './intro_view';
import type { RecordingPlayer } from './recording_player';
import type { createSubmissions } from './submissions';

export interface AssessmentOptions extends Pick<PlaylistHooks, 'getCourses' | 'getCompletedIds' | 'refreshCourses'> {
  account: string;
  /** The learner's profile reply. The screen keeps it up to date in place. */
  data: LearnerProfileReply;
  /** Begins with the latest report, if there is one. */
  opensReport?: boolean;
  api: JsonApi;
  /** A completed attempt has become the latest result in `data`. */
  onResult?: (data: LearnerProfileReply) => void;
  onPlaylist?: (courseIds: string[]) => void;
  onClip?: (courseId: string, start: number, end: number) => void;
}

export interface AssessmentScreen {
  root: HTMLElement;
  options: AssessmentOptions;
  lifetime: Lifetime;
  player: RecordingPlayer;
  /** The recorder of the warm-up. */
  recorder: Slot;
  submissions: ReturnType<typeof createSubmissions>;
  playlist: ReturnType<typeof createRecommendationPlaylist>;
  intro: Intro;
  /** Absent while the intro is shown. */
  attempt?: AssessmentAttempt;
  /** The step that is under way. It never fails. */
  runningStep?: Promise<void>;
  status: string;
  /** The question or report on screen; empty for the intro. */
  shownPlace: string;
}

export const isAlive = ({ root, lifetime }: AssessmentScreen): boolean => !lifetime.ended && root.isConnected;

export const shownQuestion = (screen: AssessmentScreen): AssessmentQuestion | null | undefined =>
  isAlive(screen) ? screen.attempt?.question : undefined;
