// What survives a reload: the site state of this learner space, and one snapshot of learning records for each owner.

import { readAccountSession, sourceAccountId, type AccountSession } from '../session/account_session';
import {
  accountOwner,
  accountStateKey,
  browserLearnerId,
  learnerStorageKey,
  learningOwnerId,
} from '../session/learner_scope';
import { asList, asNumber, asRecord, asText, isOneOf, isRecord, isText, type JsonRecord } from '../outside';
import { anyRecord } from '../readers';
import { queryParameter } from '../routing/page_address';
import { preferenceChoices } from './preferences';
import { readProgressMap } from '../learning/progress_merge';
import { pageMayWork, readCloudEpoch } from './restore_guard';
import { signals } from '../signals';
import { emptyOwnerState, state, type AppState, type DocumentVisit, type LearningRecords } from '../state';
import { deviceStorage, readStored, storedKeys, tryStore } from './storage';
import { isInFamily, planTextKeys, STORAGE_KEY, studyKeyFamilies } from './storage_keys';

export const DOCUMENT_HISTORY_LENGTH = 20;

const recordFields = [
  'progress',
  'learningMethods',
  'reviewSentences',
  'playlistQueue',
  'playlistIndex',
  'playlistMode',
  'documentHistory',
] as const;

const siteFields = [
  'authed',
  'account',
  'progress',
  'subtitleMode',
  'subtitleFont',
  'subtitleColor',
  'subtitleBoxColor',
  'subtitleSize',
  'speed',
  'playerGuideSeen',
  'playlistQueue',
  'playlistIndex',
  'playlistMode',
  'playlistPanelOpen',
  'profilePlaylistOpen',
  'profileDocumentOpen',
  'documentHistory',
  'studyMetaOpen',
  'learningMethods',
  'reviewSentences',
  'libraryLayout',
  'skin',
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

// Leaving a learner space rewrites the address before the page goes, and a last save must not land in another space.
let loadedLearner: string | undefined;

const ownKey = (key: string): string => learnerStorageKey(key, loadedLearner);

const stateFields = (fields: readonly (keyof AppState)[]): JsonRecord =>
  Object.fromEntries(fields.map((field) => [field, state[field]]));

const readDocumentVisit = ({ courseId, panel, updatedAt }: JsonRecord): DocumentVisit => ({
  courseId: asText(courseId),
  panel: asText(panel),
  updatedAt: asText(updatedAt),
});

const readLearningRecords = (saved: JsonRecord): LearningRecords => ({
  progress: readProgressMap(saved.progress),
  learningMethods: asRecord(saved.learningMethods),
  reviewSentences: asList(saved.reviewSentences),
  playlistQueue: asList(saved.playlistQueue).filter(isText),
  playlistIndex: asNumber(saved.playlistIndex, -1),
  playlistMode: isOneOf(preferenceChoices.playlistMode, saved.playlistMode) ? saved.playlistMode : 'sequential',
  documentHistory: asList(saved.documentHistory)
    .filter(isRecord)
    .slice(0, DOCUMENT_HISTORY_LENGTH)
    .map(readDocumentVisit),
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

const readStoredRecord = (key: string) => readStored(deviceStorage(), key, anyRecord);

const readPlanTexts = (): JsonRecord =>
  Object.fromEntries(Object.entries(planTextKeys).map(([field, key]) => [field, deviceStorage().getItem(ownKey(key))]));

/** A text that the snapshot lacks is removed. */
const writePlanTexts = (snapshot: JsonRecord): void => {
  for (const [field, key] of Object.entries(planTextKeys)) {
    tryStore(deviceStorage(), ownKey(key), asText(snapshot[field]) || null);
  }
};

/** A cloud synchronisation rewrites the snapshots only, so once one has run on this device they are the truth. */
const hydrateCloudSiteCache = (saved: JsonRecord, account: AccountSession): JsonRecord => {
  const snapshot = readCloudEpoch(deviceStorage()) && readStoredRecord(accountStateKey(account));
  if (!snapshot) return saved;
  writePlanTexts(snapshot);
  return snapshot;
};

/** Fills the state from the device at start-up. Whatever cannot be read keeps its start value. */
export const loadLocal = (): void => {
  loadedLearner = browserLearnerId();
  const saved = readStoredRecord(ownKey(STORAGE_KEY)) ?? {};
  applyPreferences(saved);
  state.authed = Boolean(saved.authed);
  state.account = state.authed ? readAccountSession(saved.account) : null;
  if (state.account) Object.assign(state, readLearningRecords(hydrateCloudSiteCache(saved, state.account)));
};

const persistAccountState = (): void => {
  const key = accountStateKey();
  if (!key || !pageMayWork()) return;
  deviceStorage().setItem(key, JSON.stringify({ ...stateFields(recordFields), ...readPlanTexts() }));
};

/** Throws when the storage is full. */
export const saveLocal = (): void => {
  if (!pageMayWork()) return;
  deviceStorage().setItem(ownKey(STORAGE_KEY), JSON.stringify(stateFields(siteFields)));
  if (state.authed) persistAccountState();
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

/** On a full device the site state makes room: it holds the same records, and is written anew for the next owner. */
const keepSnapshot = (): void => {
  try {
    persistAccountState();
  } catch {
    const key = ownKey(STORAGE_KEY);
    const siteState = deviceStorage().getItem(key);
    if (siteState === null) return;
    deviceStorage().removeItem(key);
    try {
      persistAccountState();
    } finally {
      tryStore(deviceStorage(), key, siteState);
    }
  }
};

const removeOwnerKeys = (): void => {
  if (!accountOwner()) return;
  const storage = deviceStorage();
  const families = [accountStateKey(), ...studyKeyFamilies(accountOwner())];
  for (const key of storedKeys(storage)) {
    if (families.some((family) => isInFamily(key, family))) storage.removeItem(key);
  }
};

/** Takes the owner's records out of the state: into the snapshot or, without `preserve`, off the device. */
export const clearAccountData = ({ preserve = true } = {}): void => {
  signals.accountClearing.announce();
  if (preserve) keepSnapshot();
  else removeOwnerKeys();
  Object.assign(state, emptyOwnerState(), {
    currentId: '',
    reviewSyncMessage: '',
    reviewSessionCompleted: 0,
    transcriptIndex: [],
    transcriptDocuments: {},
  } satisfies Partial<AppState>);
  // Only now, because the snapshot had to copy them first.
  writePlanTexts({});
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
  const snapshot = readStoredRecord(key) ?? {};
  Object.assign(state, readLearningRecords(snapshot));
  if (!Number.isInteger(state.playlistIndex)) state.playlistIndex = -1;
  writePlanTexts(snapshot);
};

/** Signs this device out. The caller saves. */
export const forgetSession = (options?: { preserve?: boolean }): void => {
  clearAccountData(options);
  Object.assign(state, {
    authed: false,
    account: null,
    v3Profile: undefined,
    v3SourceAccounts: {},
    courses: [],
    categories: [],
    catalogLoaded: false,
  } satisfies Partial<AppState>);
};
