// The recommended programmes of a finished attempt: the current ones, the first ones, all that were ever shown, and the
// feedback.

import * as v from 'valibot';
import { FEEDBACK_KINDS, ASSESSMENT_PLAYLIST_SIZE } from '../../src/assessment/recommendations/matching';
import {
  emptyRecommendationState,
  ROW_KINDS,
  SAVED_REASON_LENGTH,
  SAVED_TITLE_LENGTH,
  withSavedRows,
  type RecommendationState,
} from '../../src/assessment/recommendations/saved_playlist';
import { assessmentDomains } from '../../src/core/learning/assessment_result';
import { Refusal } from '../core/failures';
import { identifier, revision, text } from '../core/input';
import { recordsOfKind, type Owner } from '../core/records';
import type { Store } from '../core/store';

const rowSchema = v.object({
  id: identifier,
  kind: v.picklist(ROW_KINDS),
  title: text(SAVED_TITLE_LENGTH),
  reason: text(SAVED_REASON_LENGTH),
});

/**
 * The revision is the state that the device last saw, and the operation id names this one save, so
 * that sending it again can be recognised.
 */
export const savePlaylistSchema = v.object({
  action: v.literal('recommendation-save'),
  attemptId: identifier,
  revision,
  operationId: identifier,
  rows: v.pipe(v.array(rowSchema), v.maxLength(ASSESSMENT_PLAYLIST_SIZE)),
  feedback: v.optional(
    v.object({ id: identifier, kind: v.picklist(FEEDBACK_KINDS), skill: v.optional(v.picklist(assessmentDomains)) }),
  ),
});

/**
 * Only the latest operation id is kept beside the state, so a repeat is recognised only until
 * another save follows.
 */
const playlistRecords = recordsOfKind<{ state: RecommendationState; lastOperationId: string }>('assessment-playlist');

export const readPlaylist = (store: Store, owner: Owner, attemptId: string): RecommendationState =>
  playlistRecords(store, owner).get(attemptId)?.state ?? emptyRecommendationState();

export const savePlaylist = (store: Store, owner: Owner, save: v.InferOutput<typeof savePlaylistSchema>) => {
  const records = playlistRecords(store, owner);
  // The first save of an attempt finds no record and starts from the empty state, whose revision
  // the device must then send.
  const { state = emptyRecommendationState(), lastOperationId } = records.get(save.attemptId) ?? {};
  // Has to come before the revision check. A device that missed the reply repeats its save with
  // the old revision, which could be refused as a conflict although the save had succeeded.
  if (save.operationId === lastOperationId) return state;
  if (save.revision !== state.revision) throw new Refusal(409, 'RECOMMENDATION_CONFLICT', '推荐已在另一台设备更新。');
  const saved = withSavedRows(state, save.rows, save.feedback);
  // State and operation id are written as one record, so they cannot get out of step.
  records.put(save.attemptId, { state: saved, lastOperationId: save.operationId });
  return saved;
};
