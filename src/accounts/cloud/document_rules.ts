// What the fields of a cloud document are: which are the learner's work, which are joined without asking, and about
// which the learner is asked once both devices have filled them differently.

import { firstOfEach } from '../../core/values/lists';
import {
  asList,
  asNumber,
  asRecord,
  asTexts,
  hasKey,
  isFilled,
  isOneOf,
  isRecord,
  isText,
  type JsonRecord,
} from '../../core/values/outside';
import { inOneOrder, sortedText } from '../../core/values/sorted_text';
import { DOCUMENT_HISTORY_LENGTH } from '../../core/storage/persistence';
import type { MirroredFamily } from '../../core/storage/storage_keys';
import { LATELY } from '../journal/word_values';
import type { CloudDocument } from './cloud_documents';
import { ownPlan } from './plan_versions';

/** The owner's snapshot. Only its learning fields travel; the others stay as the device has them. */
export const SNAPSHOT_KIND = 'quillonAccountStateV1';

export const PLAN_KIND = 'bcnActionPlanV1';

/** The most lines seen in films that the device keeps. */
export const MOST_SEEN_CUES = 100;

export const ALL = 'all';

type Fields = readonly string[] | typeof ALL;

interface DocumentRule {
  /** Fields that the learning server brings to every device by itself. The device's copy stays. */
  server?: Fields;
  /** Fields that change when something is merely opened, shown or played. They make no new version. */
  passing?: Fields;
  /** Joins both versions of what was noted in passing, at each meeting. */
  unite?: (mine: unknown, theirs: unknown) => unknown;
  /** Lists to which both devices may have added, and from which they may have removed. */
  joined?: readonly string[];
  /** Lists to which both devices only add. */
  grown?: readonly string[];
  /**
   * Fields of which the learner is never asked. Where both devices have changed an entry, the version that was saved
   * later stays, or else that of the device in hand. Fields that no rule names are asked about.
   */
  newest?: Fields;
  /** How deep the single entries lie that the two versions may differ in. At 0 the document is one entry. */
  depth?: number;
}

const latestTimes = (mine: unknown, theirs: unknown): JsonRecord => {
  const now = Date.now();
  const latestLast = [mine, theirs]
    .flatMap((times) => Object.entries(asRecord(times)))
    .filter(([, at]) => asNumber(at) <= now && now - asNumber(at) < LATELY)
    .sort(([, one], [, other]) => asNumber(one) - asNumber(other));
  return Object.fromEntries(latestLast);
};

export const joinedLists = (mine: unknown, theirs: unknown): unknown[] =>
  firstOfEach([...asList(theirs), ...asList(mine)], sortedText);

export const byTime =
  (name: string) =>
  (one: unknown, other: unknown): number => {
    const [first, second] = [asRecord(one)[name], asRecord(other)[name]].map((time) =>
      isText(time) ? Date.parse(time) : asNumber(time),
    );
    return (first || 0) - (second || 0);
  };

/** The latest first, and each thing once, however often it was seen. */
const latestOf = (mine: unknown, theirs: unknown, time: string, names: readonly string[]): unknown[] =>
  firstOfEach(joinedLists(mine, theirs).sort(byTime(time)).reverse(), (entry) =>
    JSON.stringify(names.map((name) => asRecord(entry)[name])),
  );

/** In one order on all devices, so that two lists of the same days have the same text. */
export const unitedDays = (mine: unknown, theirs: unknown): string[] =>
  [...new Set([...asTexts(mine), ...asTexts(theirs)])].sort();

const latestCues = (mine: unknown, theirs: unknown): unknown[] =>
  latestOf(mine, theirs, 'at', ['courseId', 'start']).slice(0, MOST_SEEN_CUES).reverse();

const latestVisits = (mine: unknown, theirs: unknown): JsonRecord => {
  const lists = [mine, theirs].map((value) => asRecord(value).documentHistory);
  const visits = latestOf(lists[0], lists[1], 'updatedAt', ['courseId', 'panel']);
  return visits.length > 0 ? { documentHistory: visits.slice(0, DOCUMENT_HISTORY_LENGTH) } : {};
};

const rules: Record<MirroredFamily, DocumentRule> = {
  [SNAPSHOT_KIND]: {
    server: [
      'progress',
      'playlistQueue',
      'playlistIndex',
      'playlistMode',
      'learningMethods',
      'personalPlan',
      'placementResult',
    ],
    passing: ['documentHistory'],
    unite: latestVisits,
    joined: ['reviewSentences'],
    newest: ['placementDraft'],
  },
  qlwLearningJournalV1: { server: ALL },
  // The journal has these notes and marks, too, and its version is the one that is shown.
  qlwLessonWorkV1: { server: ALL },
  bcnV3SourcePosition: { server: ALL },
  bcnStudyDaysV1: { passing: ALL, unite: unitedDays },
  bcnWordExposureV1: { passing: ALL, unite: latestTimes },
  bcnWordSeenCuesV1: { passing: ALL, unite: latestCues },
  // Half-done sets of words. Each answer is kept in the word's own record, too.
  bcnWordSessionV1: { newest: ALL, depth: 0 },
  bcnWordWorkshopV2: { newest: ALL, depth: 0 },
  bcnBedtimeV1: {
    passing: ['version', 'current', 'updatedAt'],
    // Every episode that is played joins the queue.
    joined: ['saved', 'queue'],
    newest: ['order', 'repeat', 'minutes'],
  },
  bcnCourseStudyV1: {
    passing: [
      'visited',
      'listeningMode',
      'dictationMode',
      'dictationIndex',
      'readingIndex',
      'thinkingIndex',
      'transcriptVersion',
      'updatedAt',
    ],
    grown: ['practiceEvents'],
    newest: ['choiceAnswers', 'difficultCues'],
    depth: 2,
  },
  [PLAN_KIND]: {
    passing: ['version', 'resultId', 'recommendations', 'activeCourse', 'activeStage', 'uiPage', 'updatedAt'],
    // `plan_versions.ts` joins them.
    newest: ['courseIds', 'archived'],
    // The levels are the course, its notes and marks, and the task.
    depth: 4,
  },
};

export const ruleOf = (kind: string): DocumentRule => (hasKey(rules, kind) ? rules[kind] : {});

export const areIn = (fields: Fields | undefined, name: string): boolean =>
  fields === ALL || isOneOf(fields ?? [], name);

export const holdsTimes = (name: string): boolean => /^(at|opened|.+At)$/.test(name);

export const isMeaningful = ([name, value]: [string, unknown]): boolean => {
  if (name === 'playlistIndex') return asNumber(value, -1) >= 0;
  return isFilled(value) && !(name === 'playlistMode' && value === 'sequential');
};

/** Whether the learning server brings all of such a document to every device. */
export const comesByItself = (kind: string): boolean => ruleOf(kind).server === ALL;

/** Whether a document of this kind can hold work at all. */
export const mayHoldWork = (kind: string): boolean => !comesByItself(kind) && ruleOf(kind).passing !== ALL;

export type DocumentContent = Pick<CloudDocument, 'kind' | 'value'>;

/** `ownText` with the fields in their present order. The marks of older scripts stand for such a text. */
export const ownTextAsStored = ({ kind, value }: DocumentContent): string => {
  if (!mayHoldWork(kind) || !isFilled(value)) return '';
  const { server, passing } = ruleOf(kind);
  if (!isRecord(value) || !(server ?? passing)) return JSON.stringify(value);
  const fields = Object.entries(kind === PLAN_KIND ? ownPlan(value) : value);
  const own = fields.filter((field) => !areIn(server, field[0]) && !areIn(passing, field[0]) && isMeaningful(field));
  return own.length > 0 ? JSON.stringify(own) : '';
};

/** The learner's own work in the document, as a text. Empty when there is none. */
export const ownText = ({ kind, value }: DocumentContent): string =>
  mayHoldWork(kind) ? ownTextAsStored({ kind, value: inOneOrder(value) }) : '';

export const isAsked = (kind: string, name: string): boolean => {
  const { server, passing, joined, grown, newest } = ruleOf(kind);
  return ![server, passing, joined, grown, newest].some((fields) => areIn(fields, name));
};
