// How two versions of a cloud document become one: which fields are the learner's work, which are joined without
// asking, and about which the learner is asked once both devices have filled them differently.

import { stableHash } from '../../core/values/ids';
import { firstOfEach } from '../../core/values/lists';
import {
  asList,
  asNumber,
  asRecord,
  asText,
  asTexts,
  hasKey,
  isFilled,
  isOneOf,
  isRecord,
  isText,
  memberOf,
  type JsonRecord,
} from '../../core/values/outside';
import { inOneOrder, sortedText } from '../../core/values/sorted_text';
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

const joinedLists = (mine: unknown, theirs: unknown): unknown[] =>
  firstOfEach([...asList(theirs), ...asList(mine)], sortedText);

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

type DocumentContent = Pick<CloudDocument, 'kind' | 'value'>;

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

const isAsked = (kind: string, name: string): boolean => {
  const { server, passing, joined, grown, newest } = ruleOf(kind);
  return ![server, passing, joined, grown, newest].some((fields) => areIn(fields, name));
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
const contentOf = (entry: unknown): string =>
  JSON.stringify(inOneOrder(entry), (name, member: unknown) => (holdsTimes(name) ? undefined : member));

/** What the learner has written. Nobody is asked about the rest, such as whether it was handed in. */
const wordsOf = (entry: unknown): unknown => {
  const { text, values } = asRecord(entry);
  return text ?? values ?? entry;
};

/** An emptied answer leaves its record behind. */
const holdsWork = (entry: unknown): boolean => [wordsOf(entry)].flat().some(isFilled);

/** Leaves out a member of which `settle` returns nothing. */
const eachMember = (mine: JsonRecord, theirs: JsonRecord, settle: (name: string) => unknown): JsonRecord => {
  const names = new Set([...Object.keys(theirs), ...Object.keys(mine)]);
  const members = Array.from(names, (name) => [name, settle(name)] as const);
  return Object.fromEntries(members.filter(([, member]) => member !== undefined));
};

/** A mark that also tells emoji apart: `stableHash` passes over the second half of such characters. */
export const fullMark = (mark: string, text: string): string => {
  const secondHalves = text.replace(/[^\udc00-\udfff]+/g, '');
  return secondHalves ? `${mark}+${stableHash(secondHalves).toString(36)}` : mark;
};

/** The same mark as older scripts have made it. It still counts, or learners would be asked needlessly. */
export const olderMark = (mark: string): string => mark.replace(/\+.*/, '');

/** Stands for one entry at its place, which is named by the members that lead there. */
const entryMark = (place: readonly string[], entry: unknown): string => {
  const text = JSON.stringify([place, contentOf(entry)]);
  return fullMark(stableHash(text).toString(36), text);
};

/**
 * The marks of the entries that a device and the cloud last had in common. Older scripts have marked only what the
 * learner is asked about, and of that the words alone. So an entry without a mark isn't always a new one.
 */
export type SharedEntries = ReadonlySet<string>;

/** Of the entries that may change or go. */
export const entryMarks = ({ kind, value }: CloudDocument): string[] => {
  const { server, passing, joined, grown, depth = 1 } = ruleOf(kind);
  const marksIn = (entry: unknown, levels: number, place: string[]): string[] => {
    if (!isFilled(entry)) return [];
    if (levels === 0 || !isRecord(entry)) return [entryMark(place, entry)];
    return Object.entries(entry).flatMap(([name, member]) => marksIn(member, levels - 1, [...place, name]));
  };
  return Object.entries(depth > 0 ? asRecord(value) : {})
    .filter(([name]) => ![server, passing, grown].some((fields) => areIn(fields, name)))
    .flatMap(([name, field]) => [
      ...marksIn(field, depth - 1, [name]),
      ...(areIn(joined, name) ? asList(field).map((item) => entryMark([name], item)) : []),
    ]);
};

/** Says which of two entries stays. */
type Choose = (mine: unknown, theirs: unknown, place: readonly string[]) => unknown;

const chooseMine: Choose = (mine) => mine;

const settleEntries = (mine: unknown, theirs: unknown, depth: number, choose: Choose, place: string[]): unknown => {
  const both = [mine, theirs];
  const hasMembers = both.some(isRecord) && both.every((entry) => isRecord(entry) || !isFilled(entry));
  if (depth === 0 || !hasMembers) return contentOf(mine) === contentOf(theirs) ? mine : choose(mine, theirs, place);
  return eachMember(asRecord(mine), asRecord(theirs), (name) =>
    settleEntries(memberOf(mine, name), memberOf(theirs, name), depth - 1, choose, [...place, name]),
  );
};

const marksOf = (place: readonly string[], entry: unknown): string[] => {
  const mark = entryMark(place, entry);
  return [mark, olderMark(mark)];
};

/** The items of both lists, without those that one side has removed. */
const settleLists = (mine: unknown, theirs: unknown, place: readonly string[], shared: SharedEntries): unknown[] => {
  const marks = [mine, theirs].map((list) => new Set(asList(list).flatMap((item) => marksOf(place, item))));
  const isRemoved = (item: unknown) => {
    const known = marksOf(place, item).find((mark) => shared.has(mark));
    return known !== undefined && !marks.every((list) => list.has(known));
  };
  return joinedLists(mine, theirs)
    .filter((item) => !isRemoved(item))
    .sort(byTime('at'));
};

/**
 * The rule for an entry that differs. What only one side has changed or removed stays so, and where that isn't known,
 * work stays. Where both have written something, `ask` decides.
 */
const chooseChanged = (mine: CloudDocument, theirs: CloudDocument, shared: SharedEntries, ask: Choose): Choose => {
  const { passing, joined } = ruleOf(mine.kind);
  const ageOf = byTime('updatedAt');
  return (entry, other, place) => {
    const [field = ''] = place;
    // A place names fields and ids by turns, and an id may look like the name of a time.
    if (place.some((name, level) => level % 2 === 0 && holdsTimes(name)))
      return asText(entry) < asText(other) ? other : entry;
    const [isUnchanged, isOtherUnchanged] = [entry, other].map((one) =>
      [one, wordsOf(one)].flatMap((part) => marksOf(place, part)).some((mark) => shared.has(mark)),
    );
    if (isUnchanged !== isOtherUnchanged) return isUnchanged ? other : entry;
    if (areIn(joined, field)) return settleLists(entry, other, place, shared);
    if (!holdsWork(entry) || !holdsWork(other)) return holdsWork(entry) || !isFilled(other) ? entry : other;
    // Older marks take both for unchanged when only their emoji differ.
    if (!isUnchanged && isAsked(mine.kind, field) && contentOf(wordsOf(entry)) !== contentOf(wordsOf(other)))
      return ask(entry, other, place);
    const isOlder = (ageOf(entry, other) || ageOf(mine.value, theirs.value)) < 0;
    return isOlder && !areIn(passing, field) ? other : entry;
  };
};

/** One version with the work of both. */
const settled = (mine: CloudDocument, theirs: CloudDocument, shared: SharedEntries, ask: Choose): unknown => {
  const { grown, depth = 1 } = ruleOf(mine.kind);
  const choose = chooseChanged(mine, theirs, shared, ask);
  const [own, other] = [mine.value, theirs.value];
  if (depth === 0 || !isRecord(own) || !isRecord(other)) return settleEntries(own, other, 0, choose, []);
  const both = eachMember(own, other, (name) =>
    areIn(grown, name)
      ? joinedLists(own[name], other[name]).sort(byTime('at'))
      : settleEntries(own[name], other[name], depth - 1, choose, [name]),
  );
  return mine.kind === PLAN_KIND ? withCoursesOfBoth(both, own, other) : both;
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

/** Both get the cloud's version. The device keeps the time when it last had the record open. */
const meetingWithNewer = (mine: CloudDocument, theirs: CloudDocument): Meeting => {
  const isPlan = mine.kind === PLAN_KIND;
  const value = isPlan ? withoutDeclined(asRecord(theirs.value), asRecord(mine.value)) : theirs.value;
  const newer = { ...theirs, value };
  const { updatedAt } = asRecord(mine.value);
  const isOpenedSince = isRecord(value) && byTime('updatedAt')(mine.value, value) > 0;
  return { here: isOpenedSince ? { ...newer, value: { ...value, updatedAt } } : newer, there: newer, clashes: [] };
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
  const clashes: Clash[] = [];
  // Older marks don't tell emoji apart. If the cloud's version is the later one, it may have a changed one.
  const isLater = byTime('updatedAt')(theirs.value, mine.value) > 0;
  const isSameWork = (!changed.mine && !changed.theirs && !isLater) || ownText(mine) === ownText(theirs);
  if (mine.kind === PLAN_KIND && isSameWork) return meetingOfFilledPlans(mine, theirs);
  // The rest of the two documents may still differ.
  if (isSameWork) return { here: mine, there: theirs, clashes };
  if (!changed.mine) return meetingWithNewer(mine, theirs);
  if (!changed.theirs) return { here: mine, there: mine, clashes };
  const ask: Choose = (entry, otherEntry) => {
    clashes.push([entry, otherEntry]);
    return entry;
  };
  const both = { ...mine, value: settled(mine, theirs, changed.shared, ask) };
  return clashes.length > 0 ? { here: mine, there: theirs, clashes } : { here: both, there: both, clashes };
};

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
    if (document === before && united === undefined && !isFilled(parts)) return before;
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
  const [first, second] = choice === 'local' ? [mine, theirs] : [theirs, mine];
  const both = settled(first, second, shared, chooseMine);
  const value = isRecord(both) ? { ...both, ...laterRecords(mine, theirs) } : both;
  return sortedText(value) === sortedText(mine.value) ? mine : { ...mine, value };
};
