// What both the library and the learning home read from a learning path as the server defines it.

import { asRecord, asText, type JsonRecord } from '../core/values/outside';

/** A path names a course by its id, or by a record that holds it. */
export const referredCourseId = (reference: unknown): string =>
  asText(reference) || asText(asRecord(reference).courseId) || asText(asRecord(reference).id);

/** The range of levels. Empty unless both ends are given. */
export const pathLevels = (definition: JsonRecord = {}) => {
  const { cefr, ieltsTrainingReference } = asRecord(definition.defaults);
  const entry = asText(asRecord(cefr).entry);
  const target = asText(asRecord(cefr).target);
  const { minimumBand, maximumBand } = asRecord(ieltsTrainingReference);
  const hasBands = typeof minimumBand === 'number' && typeof maximumBand === 'number';
  return {
    entry,
    target,
    cefrLabel: entry && target && `CEFR ${entry}–${target}`,
    ieltsBands: hasBands ? `${minimumBand}–${maximumBand}` : '',
  };
};
