// Which storage keys travel to the cloud, and the address that each has there. A key names its owner in a form of
// its own family; an address names no account at all, so a document can never be written for somebody else.

import { validId } from '../../catalogue/course';
import { CONTENT_SOURCES, type ContentSource } from '../../core/session/account_session';
import { learningOwnerId, ownerStateKey } from '../../core/session/learner_scope';
import { mirroredKey, recordKey, type MirroredFamily, type StorageKey } from '../../core/storage/storage_keys';
import { asList, asText, hasKey, isOneOf, isText, parseJson } from '../../core/values/outside';

/** The scope of the account itself; every other scope is a learner's id. */
const OWNER_SCOPE = 'owner';

export interface DocumentAddress {
  /** The key's family. */
  kind: string;
  scope: string;
  /** What the key says besides family and owner. */
  tail: string;
}

export interface CloudAccount {
  account: string;
  learners: readonly string[];
  /** The account's identity at each content source. */
  sourceAccounts: Partial<Record<ContentSource, unknown>>;
}

type Place = Omit<DocumentAddress, 'kind'>;

/** Translates what follows the family's name and its colon, both ways. Undefined for a text of another form. */
interface KeyFamily {
  read: (rest: string, cloud: CloudAccount) => Place | undefined;
  write: (place: Place, cloud: CloudAccount) => string | undefined;
}

/** Empty for a text that is no valid encoding. */
const decode = (text = ''): string => {
  try {
    return decodeURIComponent(text);
  } catch {
    return '';
  }
};

/** The scope of each owner, under every form in which a key may name that owner. */
const ownerMap = (account: string, learners: readonly string[]): Map<string, string> => {
  const scopes = new Map([[account, OWNER_SCOPE]]);
  for (const id of learners) scopes.set(learningOwnerId(account, id), id).set(JSON.stringify([account, id]), id);
  return scopes;
};

const scopeOf = (owner: string, { account, learners }: CloudAccount): string | undefined =>
  ownerMap(account, learners).get(owner);

const ownerOf = (scope: string, { account }: CloudAccount): string =>
  scope === OWNER_SCOPE ? account : learningOwnerId(account, scope);

const SNAPSHOT_PREFIX = recordKey('quillonAccountStateV1', '');

/** The owner inside a snapshot's key; empty for any other text. */
const snapshotOwner = (key: string): string =>
  key.startsWith(SNAPSHOT_PREFIX) ? decode(key.slice(SNAPSHOT_PREFIX.length)) : '';

const placeIn = (scope: string | undefined, tail = ''): Place | undefined => (scope ? { scope, tail } : undefined);

/** A key that goes on after the owner, such as that of a recovery copy, stays on the device. */
const byOwner: KeyFamily = {
  read: (rest, cloud) => (rest.includes(':') ? undefined : placeIn(scopeOf(decode(rest), cloud))),
  write: ({ scope }, cloud) => encodeURIComponent(ownerOf(scope, cloud)),
};

const bySnapshotKey: KeyFamily = {
  read: (rest, cloud) => (rest.includes(':') ? undefined : placeIn(scopeOf(snapshotOwner(decode(rest)), cloud))),
  write: ({ scope }, cloud) => encodeURIComponent(ownerStateKey(ownerOf(scope, cloud))),
};

const byOwnerAndCourse: KeyFamily = {
  read: (rest, cloud) => {
    const [owner, course, ...surplus] = rest.split(':');
    return decode(course) && surplus.length === 0 ? placeIn(scopeOf(decode(owner), cloud), course) : undefined;
  },
  write: ({ scope, tail }, cloud) => `${encodeURIComponent(ownerOf(scope, cloud))}:${tail}`,
};

/** Keys with an encoded list of owner, learner and further items, and perhaps more after a colon. */
const byList = (listedOwner: typeof ownerOf): KeyFamily => ({
  read: (rest, cloud) => {
    const [list, ...suffix] = rest.split(':');
    const [ownerPart, learner, ...items] = asList(parseJson(decode(list)));
    if (!isText(ownerPart) || !isText(learner)) return undefined;
    const wrapped = snapshotOwner(ownerPart);
    const ownerScope = scopeOf(wrapped || ownerPart, cloud);
    const scope = ['', 'self', OWNER_SCOPE].includes(learner)
      ? ownerScope
      : cloud.learners.find((id) => id === learner);
    return placeIn(ownerScope && scope, JSON.stringify([learner, ...items, suffix.join(':'), wrapped !== '']));
  },
  write: ({ scope, tail }, cloud) => {
    const items = asList(parseJson(tail));
    if (items.length < 2) return undefined;
    const [suffix, wrapped] = items.splice(-2);
    const owner = listedOwner(scope, cloud);
    const list = encodeURIComponent(JSON.stringify([wrapped ? ownerStateKey(owner) : owner, ...items]));
    return asText(suffix) ? `${list}:${asText(suffix)}` : list;
  },
});

const identityAt = (source: unknown, { sourceAccounts }: CloudAccount): string | undefined =>
  isOneOf(CONTENT_SOURCES, source) ? /^[a-f0-9]{64}$/.exec(asText(sourceAccounts[source]))?.[0] : undefined;

const bySourceIdentity: KeyFamily = {
  read: (rest, cloud) => {
    const [source, identity, encodedLearner, courseId, ...surplus] = rest.split(':');
    if (!validId(courseId) || surplus.length > 0 || identity !== identityAt(source, cloud)) return undefined;
    const learner = decode(encodedLearner);
    const scope = learner === 'self' ? OWNER_SCOPE : cloud.learners.find((id) => id === learner);
    return placeIn(scope, JSON.stringify([source, courseId]));
  },
  write: ({ scope, tail }, cloud) => {
    const [source, courseId] = asList(parseJson(tail));
    const learner = scope === OWNER_SCOPE ? 'self' : encodeURIComponent(scope);
    return [asText(source), identityAt(source, cloud), learner, asText(courseId)].join(':');
  },
};

const keyFamilies: Record<MirroredFamily, KeyFamily> = {
  bcnBedtimeV1: byOwner,
  bcnStudyDaysV1: byOwner,
  bcnWordSessionV1: byOwner,
  bcnWordWorkshopV2: byOwner,
  bcnWordExposureV1: byOwner,
  qlwLearningJournalV1: byOwner,
  quillonAccountStateV1: byOwner,
  qlwLessonWorkV1: byOwnerAndCourse,
  bcnWordSeenCuesV1: bySnapshotKey,
  bcnActionPlanV1: byList((_scope, { account }) => account),
  bcnCourseStudyV1: byList(ownerOf),
  bcnV3SourcePosition: bySourceIdentity,
};

export const documentId = ({ kind, scope, tail }: DocumentAddress): string => JSON.stringify([kind, scope, tail]);

/** Undefined for a key that stays on the device. */
export const portable = (key: string, cloud: CloudAccount): DocumentAddress | undefined => {
  const [kind = '', ...rest] = key.split(':');
  const place = cloud.account && hasKey(keyFamilies, kind) && keyFamilies[kind].read(rest.join(':'), cloud);
  return place ? { kind, ...place } : undefined;
};

/** Undefined unless the key leads back to this very address, so that no document reaches another's key. */
export const storageKey = (address: DocumentAddress, cloud: CloudAccount): StorageKey | undefined => {
  const { kind } = address;
  const rest = hasKey(keyFamilies, kind) && keyFamilies[kind].write(address, cloud);
  const key = rest ? mirroredKey(kind, rest) : undefined;
  const wayBack = key && portable(key, cloud);
  return wayBack && documentId(wayBack) === documentId(address) ? key : undefined;
};
