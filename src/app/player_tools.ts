// The tools that other folders add to the source player, and the account's services for them.

import type { Course } from '../catalogue/course';
import { ownerMark } from '../core/late_answers';
import { apiJson, requireJson } from '../core/session/transport';
import { state } from '../core/state';
import type { SourcePlayerTools } from '../source_player/player_record';
import type { ScoringOptions } from '../source_player/speaking/speaking_tools';
import { mountPrivateWorks } from '../speaking/own_recordings/shelf';
import { mountRecorder } from '../speaking/recording/recorder';
import { recorderView } from '../speaking/recording/recorder_view';
import { pronunciationHistory, pronunciationResult } from '../speaking/results/score_views';
import { createSourceAssessmentClient } from '../speaking/scoring/source_assessment';
import { mountV3ContinuousReading } from '../speaking/shadowing/player_entry';
import { studyNavigation, studyPanels } from '../study/study_frame';
import { mountStudyTools } from '../study/tools/study_tools';

/**
 * Gathers the study, speaking and shadowing functions into one object for the source player, and
 * builds the scoring services of a course on request. The tools are the same for every player, so
 * they are a constant. The scoring services depend on the sign-in and on the current owner, so
 * `scoringOptions` reads both anew at each call.
 */
export const playerTools: SourcePlayerTools = {
  study: { navigation: studyNavigation, panels: studyPanels, mount: mountStudyTools },
  speaking: { recorderView, mountRecorder, mountPrivateWorks, pronunciationResult, pronunciationHistory },
  shadowing: mountV3ContinuousReading,
};

export const scoringOptions = (course: Course): ScoringOptions => {
  // A visitor gets an empty object, so the three services are absent and no assessment client is
  // created.
  if (!state.authed) return {};
  const { assess, unavailable } = createSourceAssessmentClient({ course, ...ownerMark() });
  return {
    assessApi: assess,
    assessmentAvailability: unavailable,
    // Each call sends a new request, and a failure reaches the caller as a rejected promise.
    scoreHistoryApi: () => apiJson('/api/pronunciation/history').then(requireJson),
  };
};
