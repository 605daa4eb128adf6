// How two versions of a cloud document become one, and what the learner has to decide first.

import {
  asList,
  asRecord,
  asText,
  asTexts,
  isFilled,
  isRecord,
  memberOf,
  type JsonRecord,
} from '../../core/values/outside';
import { sortedText } from '../../core/values/sorted_text';
import type { CloudDocument } from './cloud_documents';
import { contentOf, entryMark, olderMark, type SharedEntries } from './document_marks';
import {
  ALL,
  areIn,
  byTime,
  comesByItself,
  holdsTimes,
  isAsked,
  isMeaningful,
  joinedLists,
  ownText,
  PLAN_KIND,
  ruleOf,
} from './document_rules';
import { withCoursesOfBoth, withoutDeclined } from './plan_versions';

/** Two versions of the same thing, of which the learner has to choose one. */
export type Clash = readonly [mine: unknown, theirs: unknown];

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

const serverRecords = ({ kind, value }: CloudDocument): [string, unknown][] =>
  Object.entries(asRecord(value)).filter(([name, record]) => areIn(ruleOf(kind).server, name) && record !== null);

/** The records that the server keeps: the device's, as the later ones, with the cloud's for those that it lacks. */
const laterRecords = (mine: CloudDocument, theirs: CloudDocument): JsonRecord => {
  const own = serverRecords(mine);
  return Object.fromEntries([...serverRecords(theirs), ...(own.some(isMeaningful) ? own : [])]);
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
