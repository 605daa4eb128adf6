// What is kept of the recommendations of one attempt, on the server or, for an old attempt, in the open report.

import { assessmentDomains } from '../../core/learning/assessment_result';
import {
  asList,
  asRecord,
  asText,
  asTexts,
  isOneOf,
  isRecord,
  isText,
  type JsonRecord,
} from '../../core/values/outside';
import { oneOf } from '../../core/values/readers';
import { brokenReply } from '../../core/session/transport';
import { FEEDBACK_KINDS, type RecommendationFeedback } from './matching';

/** Course rows are saved as "trial" too. */
export const ROW_KINDS = ['reviewed', 'trial'] as const;
/**
 * A limit for titles, like the one for reasons below; readRows does not apply either of them.
 */
export const SAVED_TITLE_LENGTH = 250;
export const SAVED_REASON_LENGTH = 400;

export interface SavedRecommendationRow {
  id: string;
  kind: (typeof ROW_KINDS)[number];
  title: string;
  reason: string;
}

/**
 * The functions here never change a state in place. They build a new one, so an earlier state
 * stays as it was.
 */
export interface RecommendationState {
  revision: number;
  rows: SavedRecommendationRow[];
  /** The rows of the first save. */
  initialRows: SavedRecommendationRow[];
  /** Every course that has ever been among the rows. */
  seenIds: string[];
  /** By course id. */
  feedback: Record<string, RecommendationFeedback>;
}

export type CourseFeedback = RecommendationFeedback & { id: string };

/**
 * A function and not a shared constant, so that each caller gets arrays and a record of its own.
 * Revision 0 becomes 1 with the first save.
 */
export const emptyRecommendationState = (): RecommendationState => ({
  revision: 0,
  rows: [],
  initialRows: [],
  seenIds: [],
  feedback: {},
});

/**
 * New feedback on a course replaces its earlier feedback whole, skill included. The id serves as
 * the key and is not stored again in the value. Without new feedback the same record comes back,
 * not a copy.
 */
export const feedbackWith = ({ feedback }: RecommendationState, given?: CourseFeedback) =>
  given ? { ...feedback, [given.id]: { kind: given.kind, skill: given.skill } } : feedback;

/**
 * The first rows that are not empty become the initial rows, and later saves leave them alone.
 * Seen ids only grow and keep their order: ["a", "b"] with rows "b" and "c" gives ["a", "b", "c"].
 */
export const withSavedRows = (
  saved: RecommendationState,
  rows: SavedRecommendationRow[],
  given?: CourseFeedback,
): RecommendationState => ({
  revision: saved.revision + 1,
  rows,
  initialRows: saved.initialRows.length > 0 ? saved.initialRows : rows,
  seenIds: [...new Set([...saved.seenIds, ...rows.map(({ id }) => id)])],
  feedback: feedbackWith(saved, given),
});

/**
 * Drops entries that are not records. A row of an unknown kind is kept as "trial".
 */
const readRows = (rows: unknown): SavedRecommendationRow[] =>
  asList(rows)
    .filter(isRecord)
    .map(({ id, kind, title, reason }) => ({
      id: asText(id),
      kind: oneOf(ROW_KINDS)(kind) ?? 'trial',
      title: asText(title),
      reason: asText(reason),
    }));

/** An entry may be just the kind of the feedback. */
export const readFeedback = (entry: unknown): RecommendationFeedback | undefined => {
  const { kind, skill } = isText(entry) ? { kind: entry, skill: undefined } : asRecord(entry);
  // An unknown kind discards the entry, while an unknown skill only loses the skill.
  return isOneOf(FEEDBACK_KINDS, kind) ? { kind, skill: oneOf(assessmentDomains)(skill) } : undefined;
};

export const readRecommendationState = (reply: JsonRecord): RecommendationState => {
  const { revision, rows, initialRows, seenIds } = reply;
  // Only these two fields are required. Reading their absence as an empty state would pass a
  // broken reply off as a list without rows.
  if (typeof revision !== 'number' || !Array.isArray(rows)) throw brokenReply();
  const feedback = Object.entries(asRecord(reply.feedback)).flatMap(([id, entry]) => {
    const given = readFeedback(entry);
    return given ? [[id, given] as const] : [];
  });
  return {
    revision,
    rows: readRows(rows),
    initialRows: readRows(initialRows),
    seenIds: asTexts(seenIds),
    feedback: Object.fromEntries(feedback),
  };
};
