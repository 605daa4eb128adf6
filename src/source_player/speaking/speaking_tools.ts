// What the speaking folder adds to the player, and what the account adds for scoring.

import type { JsonRecord } from '../../core/values/outside';
import type { mountPrivateWorks } from '../../speaking/own_recordings/shelf';
import type { mountRecorder } from '../../speaking/recording/recorder';
import type { recorderView } from '../../speaking/recording/recorder_view';
import type { pronunciationHistory, pronunciationResult } from '../../speaking/results/score_views';
import type { AssessmentClient } from '../../speaking/scoring/source_assessment';

export interface SpeakingTools {
  recorderView: typeof recorderView;
  mountRecorder: typeof mountRecorder;
  mountPrivateWorks: typeof mountPrivateWorks;
  pronunciationResult: typeof pronunciationResult;
  pronunciationHistory: typeof pronunciationHistory;
}

/** Absent for a visitor who is not signed in. Where nothing is scored, `assessmentAvailability` alone says so. */
export interface ScoringOptions {
  assessApi?: AssessmentClient['assess'];
  assessmentAvailability?: AssessmentClient['unavailable'];
  scoreHistoryApi?: () => Promise<JsonRecord>;
}
