// What an answer proves about its word. The word's schedule, its tally and its mark as unfamiliar all go by this.

import * as v from 'valibot';
import { text } from '../../accounts/journal/value_shapes';
import { MODES, moment, skillOfMode, time, type MemoryRecord, type Mode } from '../../accounts/journal/word_values';

export interface AnswerEvidence {
  correct: boolean;
  assisted?: boolean;
  /** The learner has judged the answer. */
  selfChecked?: boolean;
  mode?: Mode;
  /** If an answer with this id was counted before, this one changes nothing. */
  attemptId?: string;
  /** When the word was last shown before the set of this answer began; 0 for never. */
  exposedAt?: number;
}

const evidenceShape = v.object({
  correct: v.boolean(),
  assisted: v.optional(v.boolean(), false),
  selfChecked: v.optional(v.boolean(), false),
  mode: v.optional(v.picklist(MODES), 'spelling'),
  attemptId: v.optional(text(200), ''),
  exposedAt: v.optional(time, 0),
});

/** Undefined if the answer or its time could not be stored. */
export const readEvidence = (evidence: AnswerEvidence, now: number): Required<AnswerEvidence> | undefined => {
  const { success, output } = v.safeParse(evidenceShape, evidence);
  return success && v.is(moment, now) ? output : undefined;
};

/** A hint shows the word, so a right answer after one proves nothing. A self-check always shows it. */
export const isRemembered = ({ correct, assisted, selfChecked }: AnswerEvidence): boolean =>
  correct && (!assisted || !!selfChecked);

interface Judgement {
  selfChecked: boolean;
  assisted: boolean;
  remembered: boolean;
  outcome: MemoryRecord['lastOutcome'];
}

/**
 * Right letter tiles and a good self-check count as assisted. Unlike a hint, they leave the word remembered, but they
 * prove nothing: they neither remove a weakness nor make one.
 */
export const judgeEvidence = (evidence: Required<AnswerEvidence>): Judgement => {
  const { correct, mode } = evidence;
  const selfChecked = evidence.selfChecked || !skillOfMode[mode];
  return {
    selfChecked,
    assisted: evidence.assisted || selfChecked || mode === 'tiles',
    remembered: isRemembered(evidence),
    outcome: selfChecked ? 'self' : correct ? 'correct' : 'again',
  };
};
