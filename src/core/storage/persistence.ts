// What survives a reload: the site state of this learner space, and one snapshot of learning records for each owner.
//
// On a full device one of them may be the only copy of somebody's work, and must not be written over:
//
//   state        site state                   plan keys                  a save writes
//   (usual)      the current owner's          the current owner's        both records
//   `uncopied`   the current owner's          lack these of his texts    both; the snapshot keeps the texts
//   `damaged`    an unreadable text, whose    the current owner's        the snapshot
//                copy has found no room
//   `stranded`   the only copy of what the    the same                   neither
//                last owner has

import { readAccountSession, sourceAccountId, type AccountSession } from '../session/account_session';
import { accountStateKey, browserLearnerId, learnerStorageKey, learningOwnerId } from '../session/learner_scope';
import {
  asIds,
  asList,
  asNumber,
  asRecord,
  asText,
  isOneOf,
  isRecord,
  parseJson,
  type JsonRecord,
} from '../values/outside';
import { anyRecord } from '../values/readers';
import { queryParameter } from '../routing/page_address';
import { narrowJson } from './narrow_json';
import { preferenceChoices } from './preferences';
import { readProgressMap } from '../learning/progress_merge';
import { CLOUD_EPOCH_KEY, pageMayWork } from './restore_guard';
import { signals } from '../signals';
import { emptyOwnerState, state, unusedState, type AppState, type DocumentVisit, type LearningRecords } from '../state';
import {
  deviceStorage,
  readStored,
  replacedMembers,
  setAside,
  STORAGE_FULL_MESSAGE,
  tryStore,
  writeStored,
} from './storage';
import { planTextKeys, STORAGE_KEY, type SpaceKey, type StorageKey } from './storage_keys';

export const DOCUMENT_HISTORY_LENGTH = 20;

/** The order matters: older scripts on other devices compare texts in which the fields stand like this. */
export const recordFields = [
  'progress',
  'playlistQueue',
  'playlistIndex',
  'playlistMode',
  'documentHistory',
  'learningMethods',
  'reviewSentences',
] as const;

const choiceFields = [
  'subtitleMode',
  'subtitleFont',
  'subtitleColor',
  'subtitleBoxColor',
  'subtitleSize',
  'libraryLayout',
  'skin',
] as const;

const switchFields = ['playlistPanelOpen', 'profilePlaylistOpen', 'profileDocumentOpen', 'studyMetaOpen'] as const;

const siteFields = [
  ...(['authed', 'account', 'speed', 'playerGuideSeen'] as const),
  ...choiceFields,
  ...switchFields,
  ...recordFields,
] as const;

/** That of the address, until a sign-out goes on from the learner's space to the account's own. */
let loadedLearner: string | undefined;

const ownKey = (key: SpaceKey): StorageKey => learnerStorageKey(key, loadedLearner);

const pick = <Source extends object>(source: Source, fields: readonly (keyof Source)[]): JsonRecord =>
  Object.fromEntries(fields.map((field) => [field, source[field]]));

const readDocumentVisit = ({ courseId, panel, updatedAt }: JsonRecord): DocumentVisit => ({
  courseId: asText(courseId),
  panel: asText(panel),
  updatedAt: asText(updatedAt),
});

export const readDocumentHistory = (visits: unknown): DocumentVisit[] =>
  asList(visits).filter(isRecord).slice(0, DOCUMENT_HISTORY_LENGTH).map(readDocumentVisit);

const readPlace = (index: unknown): number => (Number.isInteger(asNumber(index, -1)) ? asNumber(index, -1) : -1);

const readLearningRecords = (saved: JsonRecord): LearningRecords => ({
  progress: readProgressMap(saved.progress),
  learningMethods: asRecord(saved.learningMethods),
  reviewSentences: asList(saved.reviewSentences),
  playlistQueue: asIds(saved.playlistQueue),
  playlistIndex: readPlace(saved.playlistIndex),
  playlistMode: isOneOf(preferenceChoices.playlistMode, saved.playlistMode) ? saved.playlistMode : 'sequential',
  documentHistory: readDocumentHistory(saved.documentHistory),
});

const applyPreferences = (saved: JsonRecord): void => {
  for (const field of choiceFields) {
    if (isOneOf<string>(preferenceChoices[field], saved[field])) Object.assign(state, { [field]: saved[field] });
  }
  for (const field of switchFields) {
    const value = saved[field];
    if (typeof value === 'boolean') state[field] = value;
  }
  const speed = asNumber(saved.speed);
  if (isOneOf(preferenceChoices.speed, speed)) state.speed = speed;
  state.playerGuideSeen = Boolean(saved.playerGuideSeen);
  const skin = queryParameter('skin');
  if (isOneOf(preferenceChoices.skin, skin)) state.skin = skin;
};

/** Includes the plan texts. Undefined when there is no snapshot. */
const readSnapshot = (key: StorageKey | ''): (JsonRecord & LearningRecords) | undefined =>
  (key &&
    readStored(deviceStorage(), key, (value) =>
      isRecord(value) ? { ...value, ...readLearningRecords(value) } : undefined,
    )) ||
  undefined;

type PlanField = keyof typeof planTextKeys;

const planFields = Object.keys(planTextKeys) as PlanField[];

const planKey = (field: PlanField) => ownKey(planTextKeys[field]);

/** What this page knows of the stored records besides their content. */
const nothingKnown = () => ({
  /** The owner that the stored site state names, and the text that said so. */
  owner: '' as StorageKey | '',
  text: null as string | null,
  /** In a learner's space: the site state of the account itself, as last looked at. */
  accountText: null as string | null,
  /** The cloud synchronisation whose snapshots the site state has taken in. */
  cloudEpoch: null as string | null,
  // The table above says what these three forbid.
  uncopied: [] as PlanField[],
  damaged: false,
  stranded: false,
});

let stored = nothingKnown();

/** False while the plan keys hold the texts of an owner who has left. */
export const planKeysAreOwn = (): boolean => !stored.stranded;

const readPlanTexts = (snapshotKey: StorageKey | ''): JsonRecord => {
  const texts = Object.fromEntries(planFields.map((field) => [field, deviceStorage().getItem(planKey(field))]));
  stored.uncopied = stored.uncopied.filter((field) => texts[field] === null);
  const snapshot = stored.uncopied.length > 0 ? readSnapshot(snapshotKey) : undefined;
  for (const field of stored.uncopied) texts[field] = asText(snapshot?.[field]) || null;
  return texts;
};

/** A plan text that the snapshot lacks is removed from its key. */
const writePlanTexts = (snapshot: JsonRecord, fields = planFields): void => {
  for (const field of fields) tryStore(deviceStorage(), planKey(field), null);
  stored.uncopied = fields.filter(
    (field) => !tryStore(deviceStorage(), planKey(field), asText(snapshot[field]) || null),
  );
};

const accountNamedBy = (site: JsonRecord): AccountSession | null =>
  site.authed ? readAccountSession(site.account) : null;

const ownerNamedBy = (site: JsonRecord) => accountStateKey(accountNamedBy(site));

/** Looks only at a text that has changed since the last look. */
const isAnothers = (key: StorageKey, seen: 'text' | 'accountText', isOwn: (site: JsonRecord) => boolean): boolean => {
  const text = deviceStorage().getItem(key);
  if (text === stored[seen]) return false;
  const site = parseJson(text);
  if (isRecord(site) && !isOwn(site)) return true;
  stored[seen] = text;
  return false;
};

/** The plan keys name no account, so a page that went on now would take another account's plan for its owner's. */
export const anotherOwnerIsStored = (): boolean => {
  if (loadedLearner === undefined) return false;
  // A learner's space has a site state of its own, which a sign-out in a tab of the account does not touch.
  const accountId = loadedLearner && sourceAccountId(state.account);
  const isOfAccount = (site: JsonRecord) => sourceAccountId(accountNamedBy(site)) === accountId;
  return (
    (accountId !== '' && isAnothers(STORAGE_KEY, 'accountText', isOfAccount)) ||
    isAnothers(ownKey(STORAGE_KEY), 'text', (site) => ownerNamedBy(site) === stored.owner)
  );
};

/** A damaged member comes from the snapshot, before the next save writes over that, too. */
const recordsIn = (site: JsonRecord): object => {
  const records = readLearningRecords(site);
  const damaged = replacedMembers(site, records);
  if (damaged.length === 0) return records;
  setAside(deviceStorage(), ownKey(STORAGE_KEY), stored.text ?? '');
  const snapshot = readSnapshot(stored.owner) ?? emptyOwnerState();
  return { ...records, ...pick(snapshot, damaged as (keyof LearningRecords)[]) };
};

/** A cloud synchronisation rewrites the snapshots only, so they are the truth at the first start after it. */
const hydrateCloudSiteCache = (site: JsonRecord): boolean => {
  const isNew = stored.cloudEpoch !== null && stored.cloudEpoch !== site.cloudEpoch;
  const snapshot = isNew && readSnapshot(stored.owner);
  if (!snapshot) return false;
  Object.assign(state, pick(snapshot, recordFields));
  writePlanTexts(snapshot);
  trySaveLocal();
  return true;
};

/** Fills the state from the device at start-up. Whatever cannot be read keeps its start value. */
export const loadLocal = (learner = browserLearnerId()): void => {
  const storage = deviceStorage();
  loadedLearner = learner;
  stored = {
    ...nothingKnown(),
    text: storage.getItem(ownKey(STORAGE_KEY)),
    accountText: storage.getItem(STORAGE_KEY),
    cloudEpoch: storage.getItem(CLOUD_EPOCH_KEY),
  };
  const readable = readStored(storage, ownKey(STORAGE_KEY), anyRecord);
  const site = readable ?? {};
  stored.damaged = Boolean(stored.text) && !readable;
  stored.owner = ownerNamedBy(site);
  applyPreferences(site);
  state.authed = Boolean(site.authed);
  state.account = state.authed ? readAccountSession(site.account) : null;
  if (!state.account || hydrateCloudSiteCache(site)) return;

  Object.assign(state, recordsIn(site));
  const uncopied = asList(site.uncopiedPlanTexts);
  const missing = planFields.filter((field) => uncopied.includes(field) && storage.getItem(planKey(field)) === null);
  if (missing.length > 0) writePlanTexts(readSnapshot(stored.owner) ?? {}, missing);
};

const snapshotText = (key: StorageKey): string =>
  narrowJson(JSON.stringify({ ...pick(state, recordFields), ...readPlanTexts(key) }));

const persistAccountState = (): void => {
  const key = accountStateKey();
  if (key) writeStored(deviceStorage(), key, snapshotText(key));
};

const writeSiteState = (fields: JsonRecord): void => {
  const site = { ...fields, cloudEpoch: stored.cloudEpoch, uncopiedPlanTexts: stored.uncopied };
  const text = narrowJson(JSON.stringify(site));
  writeStored(deviceStorage(), ownKey(STORAGE_KEY), text);
  Object.assign(stored, { text, owner: ownerNamedBy(fields) });
};

/** A damaged site state is free for writing once its copy has found room, for which this tries again. */
const siteStateIsFree = (): boolean => {
  stored.damaged &&= !setAside(deviceStorage(), ownKey(STORAGE_KEY), stored.text ?? '');
  return !stored.damaged && !stored.stranded;
};

/** Throws when the storage is full. */
export const saveLocal = (): void => {
  if (!pageMayWork()) return;
  const isFree = siteStateIsFree();
  if (isFree) writeSiteState(pick(state, siteFields));
  if (state.authed && !stored.stranded) persistAccountState();
  if (!isFree) throw new Error(STORAGE_FULL_MESSAGE);
  signals.savedOnDevice.announce();
};

/** `saveLocal` for a caller that goes on either way. Says whether it worked. */
export const trySaveLocal = (): boolean => {
  try {
    saveLocal();
    return true;
  } catch {
    return false;
  }
};

/** Leaves a site state that names nobody: from a missing one the other tabs would not learn that their owner has left. */
const vacateSiteState = (): void => {
  if (stored.damaged) return;
  const [storage, key] = [deviceStorage(), ownKey(STORAGE_KEY)];
  if (!tryStore(storage, key, '{}')) tryStore(storage, key, null);
  stored.text = storage.getItem(key);
};

/** On a full device site state and plan keys make room, since the snapshot holds the same. False when that fails too. */
const keepSnapshot = (): boolean => {
  const key = accountStateKey();
  if (!key || !pageMayWork()) return true;
  const storage = deviceStorage();
  const text = snapshotText(key);
  if (tryStore(storage, key, text)) return true;

  const twins = [ownKey(STORAGE_KEY), ...planFields.map(planKey)].map((twin) => [twin, storage.getItem(twin)] as const);
  vacateSiteState();
  for (const field of planFields) tryStore(storage, planKey(field), null);
  if (tryStore(storage, key, text)) return true;
  for (const [twin, twinText] of twins) tryStore(storage, twin, twinText);
  return false;
};

/** The site state must never go on naming an owner whose plan keys have been handed to the next. */
const storeOwner = (): void => {
  const isWhole = trySaveLocal() && stored.uncopied.length === 0;
  if (!isWhole && stored.owner !== accountStateKey() && !stored.stranded) {
    vacateSiteState();
    stored.owner = '';
  }
  if (!isWhole) signals.storageFull.announce();
};

/** Takes the owner's records out of the state and, unless they are about to be purged, into the snapshot. */
const clearAccountData = ({ preserve = true } = {}): void => {
  signals.accountClearing.announce();
  if (preserve) stored.stranded ||= !keepSnapshot();
  Object.assign(state, emptyOwnerState(), unusedState());
  // After the snapshot has copied the plan texts.
  if (!stored.stranded) writePlanTexts({});
};

const inLearnerSpace = (account: AccountSession): AccountSession => {
  const learnerId = browserLearnerId();
  if (!learnerId) return account;
  const accountId = sourceAccountId(account);
  return { ...account, sourceAccountId: accountId, learnerId, userId: learningOwnerId(accountId, learnerId) };
};

/** Makes the account the current one. For another owner than before, all learning records are exchanged. */
export const switchAccount = (given: AccountSession | null): void => {
  const account = given && inLearnerSpace(given);
  const key = accountStateKey(account);
  if (key === accountStateKey()) {
    state.account = account;
    return;
  }
  clearAccountData();
  state.account = account;
  const isBack = stored.stranded && key === stored.owner;
  const records = readSnapshot(isBack ? ownKey(STORAGE_KEY) : key);
  if (records) Object.assign(state, pick(records, recordFields));
  if (isBack) stored.stranded = false;
  else if (!stored.stranded) writePlanTexts(records ?? {});
  storeOwner();
};

/** Signs this device out, in memory even when the storage is full. */
export const forgetSession = ({ preserve = true } = {}): void => {
  clearAccountData({ preserve });
  Object.assign(state, {
    authed: false,
    account: null,
    v3Profile: undefined,
    v3SourceAccounts: {},
    courses: [],
    categories: [],
    catalogLoaded: false,
  } satisfies Partial<AppState>);
  // The purge after a deletion still has to find the account's name in the site state.
  if (preserve && stored.owner) storeOwner();
};
