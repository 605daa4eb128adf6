// How two versions of a cloud document become one: which fields are the learner's work, which are joined without
// asking, and about which the learner is asked once both devices have filled them differently.

import { stableHash } from '../../core/values/ids';
import { compareCodes, firstOfEach } from '../../core/values/lists';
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
  memberOf,
  type JsonRecord,
} from '../../core/values/outside';
import { DOCUMENT_HISTORY_LENGTH } from '../../core/storage/persistence';
import type { MirroredFamily } from '../../core/storage/storage_keys';
import { LATELY } from '../journal/word_values';
import type { CloudDocument } from './cloud_documents';
import { ownPlan, withCoursesOfBoth, withoutDeclined } from './plan_versions';

/** The owner's snapshot. Only its learning fields travel; the others stay as the device has them. */
export const SNAPSHOT_KIND = 'quillonAccountStateV1';

const PLAN_KIND = 'bcnActionPlanV1';

/** The most lines seen in films that the device keeps. */
export const MOST_SEEN_CUES = 100;

const ALL = 'all';

type Fields = readonly string[] | typeof ALL;

interface DocumentRule {
  /** Fields that the learning server brings to every device by itself. The device's copy stays. */
  server?: Fields;
  /** Fields that change when something is merely opened, shown or played. They make no new version. */
  passing?: Fields;
  /** Joins both versions of what was noted in passing, at each meeting. */
  unite?: (mine: unknown, theirs: unknown) => unknown;
  /** Lists to which both devices may have added. */
  joined?: readonly string[];
  /**
   * Fields of which the learner is never asked: the version of the device in hand counts as the newest. Fields that no
   * rule names are asked about.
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

const joinedLists = (mine: unknown, theirs: unknown): unknown[] =>
  firstOfEach([...asList(theirs), ...asList(mine)], (entry) => JSON.stringify(entry));

const byTime =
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
    joined: ['practiceEvents'],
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

const ruleOf = (kind: string): DocumentRule => (hasKey(rules, kind) ? rules[kind] : {});

const areIn = (fields: Fields | undefined, name: string): boolean => fields === ALL || isOneOf(fields ?? [], name);

export const isMeaningful = ([name, value]: [string, unknown]): boolean => {
  if (name === 'playlistIndex') return asNumber(value, -1) >= 0;
  return isFilled(value) && !(name === 'playlistMode' && value === 'sequential');
};

/** Whether the learning server brings all of such a document to every device. */
export const comesByItself = (kind: string): boolean => ruleOf(kind).server === ALL;

/** Whether a document of this kind can hold work at all. */
export const mayHoldWork = (kind: string): boolean => !comesByItself(kind) && ruleOf(kind).passing !== ALL;

/** The learner's own work in the document, as a text. Empty when there is none. */
export const ownText = ({ kind, value }: Pick<CloudDocument, 'kind' | 'value'>): string => {
  if (!mayHoldWork(kind) || !isFilled(value)) return '';
  const { server, passing } = ruleOf(kind);
  if (!isRecord(value) || !(server ?? passing)) return JSON.stringify(value);
  const fields = Object.entries(kind === PLAN_KIND ? ownPlan(value) : value);
  const own = fields.filter((field) => !areIn(server, field[0]) && !areIn(passing, field[0]) && isMeaningful(field));
  return own.length > 0 ? JSON.stringify(own) : '';
};

const serverRecords = ({ kind, value }: CloudDocument): [string, unknown][] =>
  Object.entries(asRecord(value)).filter(([name, record]) => areIn(ruleOf(kind).server, name) && record !== null);

/** The records that the server keeps: the device's, as the later ones, with the cloud's for those that it lacks. */
const laterRecords = (mine: CloudDocument, theirs: CloudDocument): JsonRecord => {
  const own = serverRecords(mine);
  return Object.fromEntries([...serverRecords(theirs), ...(own.some(isMeaningful) ? own : [])]);
};

/** Two versions of the same thing, of which the learner has to choose one. */
export type Clash = readonly [mine: unknown, theirs: unknown];

const holdsTimes = (name: string): boolean => /^(at|opened|.+At)$/.test(name);

/** The content of an entry, without the times at which things were done. */
const contentOf = (entry: unknown): string => {
  const { text, values } = asRecord(entry);
  return JSON.stringify(text ?? values ?? entry, (name, member: unknown) => (holdsTimes(name) ? undefined : member));
};

const eachMember = (mine: JsonRecord, theirs: JsonRecord, settle: (name: string) => unknown): JsonRecord =>
  Object.fromEntries([...new Set([...Object.keys(theirs), ...Object.keys(mine)])].map((name) => [name, settle(name)]));

/** Stands for one entry at its place, which is named by the members that lead there. */
const entryMark = (place: readonly string[], entry: unknown): string =>
  stableHash(JSON.stringify([place, contentOf(entry)])).toString(36);

/** The marks of the entries that a device and the cloud last had in common. */
export type SharedEntries = ReadonlySet<string>;

const isAsked = (kind: string, name: string): boolean => {
  const { server, passing, joined, newest } = ruleOf(kind);
  return ![server, passing, joined, newest].some((fields) => areIn(fields, name));
};

/** Of the entries that the learner may be asked about. */
export const entryMarks = ({ kind, value }: CloudDocument): string[] => {
  const marksIn = (entry: unknown, depth: number, place: string[]): string[] =>
    depth > 0 && isRecord(entry)
      ? Object.entries(entry).flatMap(([name, member]) =>
          place.length > 0 || isAsked(kind, name) ? marksIn(member, depth - 1, [...place, name]) : [],
        )
      : [entryMark(place, entry)];
  const { depth = 1 } = ruleOf(kind);
  return depth > 0 && isRecord(value) ? marksIn(value, depth, []) : [];
};

/** Says which of two entries stays. */
type Choose = (mine: unknown, theirs: unknown, place: readonly string[]) => unknown;

const chooseMine: Choose = (mine) => mine;

/** An entry that only one side has changed needs no question. */
const chooseChanged =
  (shared: SharedEntries, otherwise: Choose): Choose =>
  (mine, theirs, place) => {
    if (shared.has(entryMark(place, theirs))) return mine;
    return shared.has(entryMark(place, mine)) ? theirs : otherwise(mine, theirs, place);
  };

const settleEntries = (mine: unknown, theirs: unknown, depth: number, choose: Choose, place: string[]): unknown => {
  if (!isFilled(theirs) || contentOf(mine) === contentOf(theirs)) return mine;
  if (!isFilled(mine)) return theirs;
  if (depth === 0 || !isRecord(mine) || !isRecord(theirs)) return choose(mine, theirs, place);
  return eachMember(mine, theirs, (name) =>
    settleEntries(memberOf(mine, name), memberOf(theirs, name), depth - 1, holdsTimes(name) ? chooseMine : choose, [
      ...place,
      name,
    ]),
  );
};

/** One version with the work of both. Where they differ in an entry, `choose` decides. */
const settled = ({ kind, value: mine }: CloudDocument, { value: theirs }: CloudDocument, choose: Choose): unknown => {
  const { joined, depth = 1 } = ruleOf(kind);
  const chooseIn = (name: string) => (isAsked(kind, name) ? choose : chooseMine);
  if (depth === 0 || !isRecord(mine) || !isRecord(theirs)) return settleEntries(mine, theirs, 0, chooseIn(''), []);
  const both = eachMember(mine, theirs, (name) =>
    areIn(joined, name)
      ? joinedLists(mine[name], theirs[name]).sort(byTime('at'))
      : settleEntries(mine[name], theirs[name], depth - 1, chooseIn(name), [name]),
  );
  return kind === PLAN_KIND ? withCoursesOfBoth(both, mine, theirs) : both;
};

interface Meeting {
  /** What the device and the cloud are to hold. Each is the given document itself where nothing changes. */
  here: CloudDocument;
  there: CloudDocument;
  /** What the learner has to decide first. */
  clashes: readonly Clash[];
}

/** What has changed since both were last the same. */
interface Changes {
  mine: boolean;
  theirs: boolean;
  shared: SharedEntries;
}

const coursesOf = ({ value }: CloudDocument): string[] => asTexts(asRecord(value).courseIds);

/** Both get the cloud's version. */
const meetingWithNewer = (mine: CloudDocument, theirs: CloudDocument): Meeting => {
  const isPlan = mine.kind === PLAN_KIND;
  const value = isPlan ? withoutDeclined(asRecord(theirs.value), asRecord(mine.value)) : theirs.value;
  const newer = { ...theirs, value };
  return { here: newer, there: newer, clashes: [] };
};

/**
 * The app fills a plan on each device by itself, and may add to it later. As long as nobody has worked on the plan, all
 * devices show that of the cloud, or the one that has more than that.
 */
const meetingOfFilledPlans = (mine: CloudDocument, theirs: CloudDocument): Meeting => {
  const [here, there] = [coursesOf(mine), coursesOf(theirs)];
  if (there.some((id) => !here.includes(id))) return meetingWithNewer(mine, theirs);
  return { here: mine, there: here.length > there.length ? mine : theirs, clashes: [] };
};

const meetingOfWork = (mine: CloudDocument, theirs: CloudDocument, changed: Changes): Meeting => {
  const [own, other] = [ownText(mine), ownText(theirs)];
  const clashes: Clash[] = [];
  if (mine.kind === PLAN_KIND && own === other) return meetingOfFilledPlans(mine, theirs);
  // The rest of the two documents may still differ.
  if (own === other) return { here: mine, there: theirs, clashes };
  if (!changed.theirs || (changed.mine && !other)) return { here: mine, there: mine, clashes };
  if (!changed.mine || !own) return meetingWithNewer(mine, theirs);
  const ask: Choose = (entry, otherEntry) => {
    clashes.push([entry, otherEntry]);
    return entry;
  };
  const both = { ...mine, value: settled(mine, theirs, chooseChanged(changed.shared, ask)) };
  return clashes.length > 0 ? { here: mine, there: theirs, clashes } : { here: both, there: both, clashes };
};

const sortedText = (value: unknown): string =>
  JSON.stringify(value, (_name, member: unknown) =>
    isRecord(member)
      ? Object.fromEntries(Object.entries(member).sort(([one], [other]) => compareCodes(one, other)))
      : member,
  );

export const meet = (mine: CloudDocument, theirs: CloudDocument, changed: Changes): Meeting => {
  // A journal may be megabytes, too much to go through for nothing.
  if (comesByItself(mine.kind)) {
    const isLacking = !serverRecords(mine).some(isMeaningful) && serverRecords(theirs).some(isMeaningful);
    return { here: isLacking ? theirs : mine, there: theirs, clashes: [] };
  }

  const { here, there, clashes } = meetingOfWork(mine, theirs, changed);
  const records = laterRecords(mine, theirs);
  const united = ruleOf(mine.kind).unite?.(mine.value, theirs.value);
  const complete = (document: CloudDocument, before: CloudDocument, parts: JsonRecord) => {
    const value =
      isRecord(document.value) && !Array.isArray(united)
        ? { ...document.value, ...parts, ...asRecord(united) }
        : (united ?? document.value);
    return sortedText(value) === sortedText(before.value) ? before : { ...document, value };
  };
  // Changed records of the server are no reason to send a document, but they go along with other changes.
  const isSent = complete(there, theirs, {}) !== theirs;
  // The cloud forgets what no longer counts, or it would carry each word that was ever looked at.
  const isPassing = ruleOf(mine.kind).passing === ALL;
  const sent = isPassing ? { ...there, value: united } : complete(there, theirs, records);
  return { here: complete(here, mine, records), there: isSent ? sent : theirs, clashes };
};

export type CloudChoice = 'local' | 'remote';

/**
 * What the device holds after a choice. The choice settles the clashes only; all else has the work of both. Returns
 * `mine` itself where nothing changes.
 */
export const decided = (
  mine: CloudDocument,
  theirs: CloudDocument,
  choice: CloudChoice,
  shared: SharedEntries,
): CloudDocument => {
  const choose = chooseChanged(shared, chooseMine);
  const both = choice === 'local' ? settled(mine, theirs, choose) : settled(theirs, mine, choose);
  const value = isRecord(both) ? { ...both, ...laterRecords(mine, theirs) } : both;
  return sortedText(value) === sortedText(mine.value) ? mine : { ...mine, value };
};
