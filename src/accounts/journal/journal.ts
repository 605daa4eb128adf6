// The main page's one journal: its binding to the signed-in learner, and the guarded way to write a field.

import { rememberOwner } from '../../core/late_answers';
import { readAccountSession, sourceAccountId } from '../../core/session/account_session';
import { accountHeaders } from '../../core/session/device';
import { learnerStorageKey } from '../../core/session/learner_scope';
import { listen } from '../../core/lifetime';
import { heldLocks, lockForLife } from '../../core/page_locks';
import { showToast } from '../../core/shell/toast';
import { asRecord, isOneOf, parseJson, type JsonRecord } from '../../core/values/outside';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { deviceStorage } from '../../core/storage/storage';
import { STORAGE_KEY } from '../../core/storage/storage_keys';
import { apiJson, fetchJsonPayload, uncachedRequest } from '../../core/session/transport';
import { knownLearners } from '../profile/profile_sync';
import { journalCacheKey } from './journal_cache';
import { createJournalClient, type JournalEdit } from './journal_client';
import { importDeviceRecords } from './journal_import';
import { sendLeftEdits } from './left_edits';
import { readJournalKey, RefusedOperation, type JournalFields, type JournalKind } from './journal_rules';

let status = '学习记录仅保存在本机';

/** The site state as the page found it, before the first save of this visit. */
let startupSiteState: JsonRecord = {};

/**
 * Another device may have gone on with what this one has, be it from earlier days or a copy from the cloud. So only what
 * the server turns out to lack is copied.
 */
const importWhatIsMissing = (): void => {
  const ownsSiteState = readAccountSession(startupSiteState.account)?.userId === learningJournal.owner;
  try {
    importDeviceRecords(
      learningJournal,
      deviceStorage(),
      ownsSiteState ? asRecord(startupSiteState.learningMethods) : {},
    );
  } catch {
    showToast('旧记录尚未全部迁移，原本机记录仍保留。');
  }
};

/** A space that is open in another tab, and so holds its lock, goes on with its edits and sends them itself. */
const sendEditsOfOtherSpaces = async (): Promise<void> => {
  const isCurrent = rememberOwner();
  // The journal often comes before the profile, which names the other learners.
  const learners = await knownLearners();
  const locked = (await heldLocks(navigator.locks)) ?? [];
  await sendLeftEdits(
    {
      // Without the name of this space's learner, which stands in the everyday headers.
      api: (path, body) => fetchJsonPayload(path, uncachedRequest(accountHeaders(), body)),
      storage: deviceStorage(),
      account: sourceAccountId(state.account),
      learners,
      isCurrent,
    },
    [journalCacheKey(learningJournal.owner), ...locked],
  );
};

export const learningJournal = createJournalClient({
  storage: deviceStorage,
  request: (body) => apiJson('/api/learning/journal', body),
  arrived: () => {
    importWhatIsMissing();
    void sendEditsOfOtherSpaces();
  },
  changed: (text) => {
    status = text;
    signals.journalChanged.announce();
  },
});

export const journalStatus = (): string => status;

const journalOwner = (): string => (state.authed && state.account?.userId) || '';

/** False between a change of account and the next binding. */
const followsAccount = (): boolean => learningJournal.owner === journalOwner();

export const journalFields = (): JournalFields => (followsAccount() ? learningJournal.view() : {});

export const journalConflicts = () => (followsAccount() ? learningJournal.conflicts() : []);

const isUndisputed = (kinds: JournalKind[]): boolean =>
  !journalConflicts().some(({ key }) => isOneOf(kinds, readJournalKey(key)?.kind));

/**
 * Whether the account's records have arrived, also those of other devices, and no record of these kinds waits for the
 * learner's choice. Own edits may still wait to be sent, as they do without a connection.
 */
export const journalIsComplete = (...kinds: JournalKind[]): boolean =>
  followsAccount() && learningJournal.hasArrived && isUndisputed(kinds);

/** False when the storage is full; then both versions stay. */
export const resolveJournalConflict = (key: string, keepLocal: boolean): boolean => {
  try {
    if (followsAccount()) learningJournal.resolve(key, keepLocal);
    return true;
  } catch {
    return false;
  }
};

export const bindLearningJournal = (): void => {
  if (followsAccount()) return;
  const owner = journalOwner();
  learningJournal.bind(owner);
  if (!owner) return;
  void lockForLife(navigator.locks, journalCacheKey(owner));
  void learningJournal.sync();
};

export const unbindLearningJournal = (): void => learningJournal.bind();

/** Says whether the edits are stored and wait to be sent. Either all are, or none. */
export const journalSetAll = (edits: JournalEdit[]): boolean => {
  if (!learningJournal.owner || !followsAccount()) return false;
  try {
    learningJournal.setAll(edits);
    return true;
  } catch (failure) {
    const reason = failure instanceof RefusedOperation ? failure.message : '本机存储不可用';
    showToast(`${reason}，请先复制笔记；本次修改未进入同步队列。`);
    return false;
  }
};

export const journalSet = (key: string, value: unknown): boolean => journalSetAll([{ key, value }]);

/** A failed exchange sets no timer; these are the moments at which another try is worth it. */
export const installLearningJournal = (): void => {
  startupSiteState = asRecord(parseJson(deviceStorage().getItem(learnerStorageKey(STORAGE_KEY))));
  listen(window, 'online focus', () => {
    if (followsAccount()) void learningJournal.sync();
  });
};
