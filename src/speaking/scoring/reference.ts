// What a recording belongs to: its owner, and the sentence or word of an episode.

import { cleanLabel } from '../../core/values/labels';
import { asPracticeKind, type PracticeKind } from '../../core/learning/pronunciation';
import { asRecord, asText } from '../../core/values/outside';

export const LONGEST_REFERENCE = 500;

export interface RecordingReference {
  readonly owner: string;
  /** The course's id at its source. */
  readonly courseId: string;
  /** For a word, the sentence that has it. */
  readonly cueIndex: number;
  readonly referenceText: string;
  readonly start: number;
  readonly end: number | null;
  readonly translation: string;
  readonly kind: PracticeKind;
}

const cleanText = (value: unknown): string => cleanLabel(typeof value === 'number' ? String(value) : asText(value));

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

export const isCueIndex = (value: unknown): value is number => Number.isInteger(value) && (value as number) >= 0;

/** Null for what cannot be scored. A cue can be given as it is, since its `text` and `index` are read. */
export const recordingReference = (value: unknown): RecordingReference | null => {
  const given = asRecord(value);
  const { start, end } = given;
  const courseId = cleanText(given.courseId);
  const cueIndex = given.cueIndex ?? given.index;
  const referenceText = cleanText(given.referenceText ?? given.text);
  if (!courseId || !referenceText || referenceText.length > LONGEST_REFERENCE) return null;
  if (!isCueIndex(cueIndex) || !isFiniteNumber(start) || start < 0) return null;
  return Object.freeze({
    owner: cleanText(given.owner),
    courseId,
    cueIndex,
    referenceText,
    start,
    end: isFiniteNumber(end) ? end : null,
    translation: cleanText(given.translation).slice(0, LONGEST_REFERENCE),
    kind: asPracticeKind(given.kind),
  });
};

/** Leaves out the translation, which may arrive later and does not change what was said. */
const referenceKey = (value: unknown): string => {
  const reference = recordingReference(value);
  if (!reference) return '';
  const { owner, courseId, cueIndex, referenceText, start, end, kind } = reference;
  return JSON.stringify([owner, courseId, cueIndex, referenceText, start, end, kind]);
};

export const sameRecordingReference = (one: unknown, other: unknown): boolean => {
  const key = referenceKey(one);
  return key !== '' && key === referenceKey(other);
};
