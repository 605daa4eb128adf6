// A click on a control with `data-route`: prepare the next page, then go there.

import { abandonCourseEntry, COURSE_VIEWS, prepareOwnSignIn } from '../accounts/course_entry';
import { captureAccountDrafts } from '../accounts/form_drafts';
import { prepareDocumentStart } from '../accounts/personal_centre/document_visits';
import { learningScene } from '../catalogue/legacy/learning_scenes';
import { v3Enabled } from '../core/shell/appearance';
import type { ClickRule } from '../core/clicks';
import { asNumber, isOneOf } from '../core/values/outside';
import { askLearnStart, type LearnStart } from '../core/learning/learn_start';
import { trySaveLocal } from '../core/storage/persistence';
import { go } from '../core/routing/router';
import { isLegalView, isSignInView } from '../core/routing/routes';
import { state } from '../core/state';
import { rememberLearningReturn } from '../learning_home/centre/centre_state';
import { playShownCourse } from '../player/learn/commands';
import { enterCourse } from '../source_player/episode_entry';
import { preparePlaylistCourse } from '../source_player/queue/play_queue';
import { playV3QueueRow } from '../source_player/queue/queue_start';
import { vocabularyFeature } from '../vocabulary/word_page';

/** "0" is a time to start at, but an empty attribute is none. */
const optionalNumber = (text: string | undefined): number | undefined => (text ? asNumber(text) : undefined);

const sceneStart = (asked: string): LearnStart => {
  const { id } = learningScene(asked);
  if (id === 'shadow') return { cue: 0, speaks: true };
  return { panel: id === 'intensive' ? 'sentence-practice' : 'sentences' };
};

const learnStartOf = (asked: DOMStringMap): LearnStart => {
  if (asked.learningScene) return sceneStart(asked.learningScene);
  return (
    prepareDocumentStart(asked) ?? {
      plays: asked.resume === 'true',
      at: optionalNumber(asked.startAt),
      cue: optionalNumber(asked.cueIndex),
      speaks: asked.openPronunciation === 'true',
    }
  );
};

/** Says whether the course was open already, and now plays on. */
const prepareLearnPage = (course: string, asked: DOMStringMap): boolean => {
  rememberLearningReturn(course);
  if (asked.queuePlay === 'true' && preparePlaylistCourse(course)) return playShownCourse(course);
  askLearnStart(course, learnStartOf(asked));
  return false;
};

const prepareTranscript = (): void => {
  state.transcriptDocumentKind = '';
  state.transcriptReadingMode = '';
  state.transcriptTextError = '';
};

const followInQueue = (courseId: string): void => {
  const position = state.playlistQueue.indexOf(courseId);
  if (position < 0) return;
  state.playlistIndex = position;
  trySaveLocal();
};

/** Reading the legal texts, to which the form links, is part of signing in: the same course opens afterwards. */
const isSigningIn = (): boolean => isSignInView(state.view) || isLegalView(state.view);

const handleRouteClick = async (control: HTMLElement, event: MouseEvent): Promise<void> => {
  const { route: view = '', course = '' } = control.dataset;
  if (control.matches('a[href]')) event.preventDefault();

  abandonCourseEntry();
  if (v3Enabled() && view === 'login' && !isSigningIn()) prepareOwnSignIn();
  // A learner who corrects the profile before the assessment returns to the assessment.
  if (view === 'learner-info') state.v3ProfileReturn = state.view === 'assessment-entry' ? state.view : undefined;
  if (v3Enabled() && (view === 'words' || view === 'learning')) {
    vocabularyFeature().enter(control.dataset.wordMode || 'home');
  }
  state.experienceOpen = false;
  captureAccountDrafts();
  state.authError = '';
  if (view === 'learn' && prepareLearnPage(course, control.dataset)) return;
  if (view === 'watch' && control.dataset.queuePlay === 'true') return playV3QueueRow(course);
  if (view === 'transcript') prepareTranscript();

  if (v3Enabled() && course && isOneOf(COURSE_VIEWS, view)) {
    await enterCourse(view, course);
  } else {
    go(view, course);
  }
  followInQueue(course);
};

export const routeRule: ClickRule = {
  name: 'route',
  selector: '[data-route]',
  // Leaves out the support dialog's link to the inbox: its own command closes the dialog first.
  guard: (control) => control.dataset.action !== 'closeSupport',
  act: handleRouteClick,
};
