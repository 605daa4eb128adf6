// How two versions of a learner's plan become one. A course that has left the plan stands in its archive, with one entry
// that holds the work of all devices. Plans of older scripts may have several entries for a course.

import { compareCodes } from '../../core/values/lists';
import {
  asList,
  asRecord,
  asText,
  asTexts,
  hasKey,
  isFilled,
  isRecord,
  memberOf,
  type JsonRecord,
} from '../../core/values/outside';

/** The app fills an empty plan by itself, and notes which tasks were opened. Neither is the learner's work. */
export const ownPlan = (plan: JsonRecord) => {
  const { assignments } = asRecord(plan.recommendations);
  const work = Object.entries(asRecord(plan.work)).flatMap(([courseId, work]) => {
    const own = Object.entries(asRecord(work)).filter(([name, tasks]) => name !== 'opened' && isFilled(tasks));
    return own.length > 0 ? [[courseId, own] as const] : [];
  });
  const courseIds = asTexts(plan.courseIds).filter((id) => !hasKey(asRecord(assignments), id));
  return { ...plan, courseIds, work };
};

interface ArchivedCourse {
  courseId?: unknown;
  /** ISO time. */
  at?: unknown;
  work?: unknown;
}

/** A line that both notes have stands there once. */
const joinedNote = (older: unknown, newer: unknown): string => {
  const text = asText(newer);
  const missing = asText(older)
    .split('\n')
    .filter((line) => !text.includes(line));
  return [text, ...missing].filter(Boolean).join('\n');
};

const joinedWork = (older: unknown, newer: unknown): JsonRecord => {
  const [before, after] = [asRecord(older), asRecord(newer)];
  const ticked = Object.entries(asRecord(before.done)).filter(([, mark]) => mark === true);
  const notes = Object.entries(asRecord(before.notes)).map(([taskId, note]) => [
    taskId,
    joinedNote(note, memberOf(after.notes, taskId)),
  ]);
  return {
    ...after,
    done: { ...asRecord(after.done), ...Object.fromEntries(ticked) },
    notes: { ...asRecord(after.notes), ...Object.fromEntries(notes) },
    opened: { ...asRecord(before.opened), ...asRecord(after.opened) },
  };
};

/** One entry for each course. The latest says when and why the course left. Oldest first. */
export const joinedArchive = <Entry extends ArchivedCourse>(entries: readonly Entry[]): Entry[] => {
  const joined = new Map<unknown, Entry>();
  for (const entry of [...entries].sort((one, other) => compareCodes(asText(one.at), asText(other.at)))) {
    const earlier = joined.get(entry.courseId);
    joined.delete(entry.courseId);
    joined.set(entry.courseId, earlier ? { ...entry, work: joinedWork(earlier.work, entry.work) } : entry);
  }
  return [...joined.values()];
};

const archiveOf = (plan: JsonRecord): JsonRecord[] => asList(plan.archived).filter(isRecord);

const holds = (plan: JsonRecord, courseId: string): boolean => asTexts(plan.courseIds).includes(courseId);

/**
 * The plan without the courses that the learner has taken out or exchanged. Another device may still hold such a course,
 * and an older script puts it back. Only a later choice of the learner does that here. Older scripts noted no time of the
 * choice: then all `versions` hold the course, although they know when it was taken out.
 */
export const withoutDeclined = (plan: JsonRecord, ...versions: JsonRecord[]): JsonRecord => {
  const work = asRecord(plan.work);
  const isHeldByAll = ({ courseId, at }: JsonRecord) =>
    versions.every(
      (version) =>
        holds(version, asText(courseId)) &&
        archiveOf(version).some((entry) => entry.courseId === courseId && entry.at === at),
    );
  const archived = joinedArchive(archiveOf(plan));
  const wasChosenSince = ({ courseId, at }: JsonRecord) =>
    asText(asRecord(memberOf(work, asText(courseId))).chosenAt) >= asText(at);
  const declined = archived
    .filter((entry) => entry.feedback !== 'replaced' && !wasChosenSince(entry) && !isHeldByAll(entry))
    .map(({ courseId }) => asText(courseId))
    .filter((id) => holds(plan, id));
  if (declined.length === 0) return plan;
  const withItsWork = (entry: JsonRecord): JsonRecord => {
    const id = asText(entry.courseId);
    return declined.includes(id) ? { ...entry, work: joinedWork(entry.work, memberOf(work, id)) } : entry;
  };
  return {
    ...plan,
    courseIds: asTexts(plan.courseIds).filter((id) => !declined.includes(id)),
    work: Object.fromEntries(Object.entries(work).filter(([id]) => !declined.includes(id))),
    archived: archived.map(withItsWork),
  };
};

/** The courses of the cloud, and those of this device that the learner has chosen or worked on. */
export const withCoursesOfBoth = (plan: JsonRecord, mine: JsonRecord, theirs: JsonRecord): JsonRecord => {
  const { courseIds, work } = ownPlan(mine);
  const own = new Set([...courseIds, ...work.map(([id]) => id)]);
  const joined = {
    ...plan,
    courseIds: [...new Set([...asTexts(theirs.courseIds), ...asTexts(mine.courseIds).filter((id) => own.has(id))])],
    archived: joinedArchive([...archiveOf(theirs), ...archiveOf(mine)]),
  };
  return withoutDeclined(joined, mine, theirs);
};
