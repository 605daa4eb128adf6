// The practice events of a study record. A year has hundreds of lessons, and all of them have to fit on the device, so an
// event holds only what is counted.

import { stableHash } from '../values/ids';
import { firstOfEach } from '../values/lists';
import { asRecord, memberOf } from '../values/outside';
import { listOf, number, recordOf, text } from '../values/readers';

export interface PracticeEvent {
  kind: string;
  /** Stands for the sentence (`shortCueKey`). Older events have the cue key itself, which spells the sentence out. */
  cueKey: string;
  term?: string;
  score?: number;
  /** Only beside a score. Scores are counted one by one; of other practice, only the sentences are. */
  at?: string;
}

const isLong = (cueKey = ''): boolean => cueKey.startsWith('cue:');

export const shortCueKey = (cueKey: string): string => (isLong(cueKey) ? stableHash(cueKey).toString(36) : cueKey);

/** The events in the form in which they are stored, and of equal ones the first. */
export const countedEvents = (events: readonly Partial<PracticeEvent>[]): Partial<PracticeEvent>[] => {
  const counted = events.map(({ kind, cueKey = '', term, score, at }) => {
    const event = { kind, cueKey: shortCueKey(cueKey), term };
    return score === undefined ? event : { ...event, score, at };
  });
  return firstOfEach(counted, (event) => JSON.stringify(event));
};

export const readEvents = listOf(
  recordOf<PracticeEvent>({ kind: text, cueKey: text, term: text, score: number, at: text }),
);

/** Shortens the events of older scripts. Returns the study record itself when it has none. */
export const withCountedEvents = (work: unknown): unknown => {
  const events = readEvents(memberOf(work, 'practiceEvents')) ?? [];
  return events.some(({ cueKey }) => isLong(cueKey))
    ? { ...asRecord(work), practiceEvents: countedEvents(events) }
    : work;
};
