// Which of the cloud's documents a device takes first, and the room that they leave. A busy family's year is about twice
// what a browser stores, and on a phone that it has filled no new note could be saved.

import { tryStore } from '../../core/storage/storage';
import { DAY } from '../../core/values/beijing_days';
import { compareRanks } from '../../core/values/lists';
import { asRecord, asText } from '../../core/values/outside';
import { storedDocument, writeDocument, type CloudDocument, type DocumentSet } from './cloud_documents';
import { documentId, storageKey, type CloudAccount } from './cloud_keys';
import { comesByItself, ownText } from './document_rules';
import { conflictRecordKey } from './shared_versions';

/** In characters. */
const RESERVE = 1_000_000;

/** Lessons that are older leave twice the room, so that later ones still arrive. */
const RECENT = 30 * DAY;

/**
 * The room to leave beside a document that the device lacks, and the document's age. Plans, lists and the like are small
 * and always arrive. What the learning server brings by itself can wait.
 */
const needOf = ({ kind, value }: CloudDocument): readonly [reserve: number, age: number] => {
  if (kind !== 'bcnCourseStudyV1') return [comesByItself(kind) ? RESERVE : 0, 0];
  const age = Date.now() - Date.parse(asText(asRecord(value).updatedAt)) || 0;
  return [age > RECENT ? 2 * RESERVE : RESERVE, age];
};

/** The most needed first, each with the room to leave beside it. */
export const inOrderOfNeed = (remote: DocumentSet, local: DocumentSet) =>
  Object.values(remote)
    .map((stored) => ({ stored, need: local[documentId(stored)] ? ([0, 0] as const) : needOf(stored) }))
    .sort((one, other) => compareRanks(one.need, other.need))
    .map(({ stored, need: [reserve] }) => ({ stored, reserve }));

/**
 * Writes documents into the storage. Browsers don't say how much they still take, so a text of the reserve's length lies
 * there meanwhile.
 */
export const createIntake = (storage: Storage, cloud: CloudAccount) => {
  let kept: number | undefined;
  let hasRoom = true;
  let written = 0;

  const keepFree = (length: number) => {
    const text = 'x'.repeat(length) || null;
    if (length !== kept) hasRoom = tryStore(storage, conflictRecordKey(cloud.account, 'reserve'), text);
    kept = length;
  };

  return {
    /** False when the document has no room beside the reserve. */
    take: (document: CloudDocument, reserve: number): boolean => {
      keepFree(reserve);
      if (!hasRoom) return false;
      try {
        written += Number(writeDocument(storage, document, cloud));
        return true;
      } catch {
        return false;
      }
    },
    /** The number of documents that were written. */
    end: (): number => {
      keepFree(0);
      return written;
    },
  };
};

/**
 * The room that recent work lacks. A document of more than half the reserve doesn't count: it may never fit, and lessons
 * would leave for it and come back with each run.
 */
const lackingRoom = (refused: readonly CloudDocument[]): number =>
  refused
    .filter((document) => needOf(document)[0] <= RESERVE)
    .map((document) => ownText(document).length)
    .filter((length) => length <= RESERVE / 2)
    .reduce((sum, length) => sum + length, 0);

/**
 * The oldest lessons of which the cloud has the same work, when the device is nearly full or has `refused` recent work.
 * They are enough to free the reserve beside that work, and a new device would not have taken them.
 */
export const dispensableLessons = (
  storage: Storage,
  remote: DocumentSet,
  refused: readonly CloudDocument[],
  cloud: CloudAccount,
): CloudDocument[] => {
  const key = conflictRecordKey(cloud.account, 'reserve');
  const hasHalf = tryStore(storage, key, 'x'.repeat(RESERVE / 2));
  tryStore(storage, key, null);
  const lacking = lackingRoom(refused);
  if (hasHalf && lacking === 0) return [];
  const needed = lacking + (hasHalf ? RESERVE / 2 : RESERVE);
  const chosen: CloudDocument[] = [];
  let freed = 0;
  for (const { stored: lesson, reserve } of inOrderOfNeed(remote, {}).reverse()) {
    if (reserve <= RESERVE || freed >= needed) break;
    const key = storageKey(lesson, cloud) ?? '';
    const mine = storedDocument(storage, key, lesson);
    // An old lesson that was opened here again lately counts as a recent one.
    if (!mine || needOf(mine)[0] <= RESERVE || ownText(mine) !== ownText(lesson)) continue;
    chosen.push(lesson);
    freed += storage.getItem(key)?.length ?? 0;
  }
  return chosen;
};
