// One synchronisation of the stored records with the cloud, and the learner's choice between two versions.

import * as v from 'valibot';
import { asRecord, asText, type JsonRecord } from '../../core/values/outside';
import { storedKeys, writeStored } from '../../core/storage/storage';
import { hasLeftEdits, learnersWithChoices, sendLeftEdits } from '../journal/left_edits';
import { readLearners } from '../profile/learner_profile';
import { hasLeftProgress, sendLeftProgress } from '../progress/left_progress';
import {
  collectCloudLearningStorage,
  readDocumentSet,
  storedDocument,
  writeDocument,
  type CloudDocument,
  type DocumentSet,
} from './cloud_documents';
import { documentId, portable, storageKey, type CloudAccount } from './cloud_keys';
import { createIntake, dispensableLessons, inOrderOfNeed } from './device_room';
import { decided, meet, type Clash, type CloudChoice } from './document_merge';
import { mayHoldWork, ownText } from './document_rules';
import { copyFilter, isEmptyCopy } from './lesson_copies';
import { conflictRecordKey, sharedVersions, type SharedVersions } from './shared_versions';
import { toSentForm, toStoredForm } from './study_day_documents';

/** The server's question about all documents of this device at once. The device answers it record by record. */
const DOCUMENT_SET_CONFLICT = 'browser/owner';

/** The number of tries: another device may write to the cloud between a read and the offer that follows. */
const MOST_ROUNDS = 4;

const optionalText = v.nullish(v.string());

// Members that a reply lacks stay absent, so that one status can be laid over another.
const serverStatus = v.object({
  enabled: v.nullish(v.boolean()),
  state: optionalText,
  error: optionalText,
  conflicts: v.nullish(v.array(v.object({ key: v.string(), kind: optionalText, domain: optionalText }))),
});

/** A record that both devices have worked on. */
export interface BrowserConflict {
  mine: CloudDocument;
  theirs: CloudDocument;
  clashes: readonly Clash[];
  /** The account that the documents belong to. */
  cloud: CloudAccount;
  /** Whose record it is, and on which episode. */
  subject?: string;
}

export interface CloudSyncStatus extends v.InferOutput<typeof serverStatus> {
  browserConflicts?: BrowserConflict[];
  /** How many documents were written into the storage. */
  restored?: number;
  /** The learner has chosen the cloud's version of a record. */
  reloadRequired?: boolean;
  /** The device had no room for some of the documents. */
  isPartial?: boolean;
  hasUnsentWork?: boolean;
  /**
   * The names of the learners who have two versions of a record to choose from, each in the own space. Another run
   * changes nothing about it. The account's holder has no name here.
   */
  choosers?: string[];
}

export interface CloudConnection {
  /** Speaks for the account's holder unless it is given a learner. */
  api: (path: string, body?: object, learner?: string) => Promise<JsonRecord>;
  storage: Storage;
  account: string;
  learners: readonly string[];
  /** Whose space the page shows, if it shows one. Empty for the account's holder. */
  openLearner?: string;
  /** Asked after every request. Once it says no, the storage is not touched again. */
  isCurrent: () => boolean;
}

class Outdated extends Error {}

const withoutSetConflict = (status: CloudSyncStatus): CloudSyncStatus => {
  const conflicts = status.conflicts?.filter(({ key }) => key !== DOCUMENT_SET_CONFLICT);
  const isSettled = status.state === 'conflict' && conflicts?.length === 0;
  return { ...status, ...(conflicts && { conflicts }), ...(isSettled && { state: 'pending' }) };
};

/** The account's cloud addresses. Each of them fails with `Outdated` when its answer no longer counts. */
export const cloudServer = ({ api, account, isCurrent }: Pick<CloudConnection, 'api' | 'account' | 'isCurrent'>) => {
  const ask = async (path: string, body?: object) => {
    const reply = await api(`/api/v3/${path}?account=${encodeURIComponent(account)}`, body);
    if (!isCurrent()) throw new Outdated();
    return reply;
  };
  const askStatus = async (path: string, body?: object): Promise<CloudSyncStatus> =>
    v.parse(serverStatus, await ask(path, body));
  const choose = (key: string, choice: CloudChoice) => askStatus('cloud/conflict', { key, choice });

  return {
    status: async () => withoutSetConflict(await askStatus('cloud/status')),
    choose,
    /** Call it before `documents`: the server then counts what it sends as held by this device. */
    finish: async () => {
      const status = await askStatus('cloud/sync', {});
      if (!status.conflicts?.some(({ key }) => key === DOCUMENT_SET_CONFLICT)) return status;
      await choose(DOCUMENT_SET_CONFLICT, 'remote');
      return withoutSetConflict(await askStatus('cloud/sync', {}));
    },
    /** `revisions` go back with the next offer as they came. Some servers send none. */
    documents: async () => {
      const { documents, revisions } = await ask('cloud/browser');
      return { documents: toStoredForm(readDocumentSet(documents)), revisions };
    },
    offer: (documents: DocumentSet, revisions: unknown) =>
      ask('cloud/browser', { documents: toSentForm(documents), revisions }),
    sourceAccounts: async () => asRecord((await ask('cloud/scopes')).sourceAccounts),
    learnerIds: async (known: readonly string[] = []) => {
      const { learners } = await ask('learners');
      return Array.isArray(learners) ? learners.map((learner) => asText(asRecord(learner).id)).filter(Boolean) : known;
    },
    learnerNames: async (ids: readonly string[]) => {
      const learners = ids.some(Boolean) ? readLearners((await ask('learners')).learners) : [];
      return ids.map((id) => learners.find((learner) => learner.id === id)?.name ?? '');
    },
  };
};

type CloudServer = ReturnType<typeof cloudServer>;

const whileCurrent = (work: Promise<CloudSyncStatus>): Promise<CloudSyncStatus> =>
  work.catch((failure: unknown) => {
    if (failure instanceof Outdated) return { state: 'account-changed' };
    throw failure;
  });

const cloudAccount = async (server: CloudServer, { account, learners }: CloudConnection): Promise<CloudAccount> => ({
  account,
  sourceAccounts: await server.sourceAccounts(),
  learners: await server.learnerIds(learners),
});

interface Outcome {
  /** What the cloud lacks. It is offered next. */
  offer: CloudDocument[];
  conflicts: BrowserConflict[];
  restored: number;
  isPartial: boolean;
  hasUnsentWork: boolean;
}

/** Brings the device's documents and the cloud's together. */
const bringTogether = (
  storage: Storage,
  remote: DocumentSet,
  cloud: CloudAccount,
  versions: SharedVersions,
): Outcome => {
  const local = collectCloudLearningStorage(storage, cloud);
  const withoutCopies = copyFilter(storage, cloud);
  const offer = Object.values(local)
    .filter((document) => !remote[documentId(document)])
    .map(withoutCopies)
    .filter((document) => !isEmptyCopy(document));
  const shared: CloudDocument[] = [];
  const conflicts: BrowserConflict[] = [];
  const intake = createIntake(storage, cloud);
  const refused: CloudDocument[] = [];
  let hasUnsentWork = false;
  versions.share(Object.values(remote).filter(versions.isOwnOffer));
  for (const { stored, reserve } of inOrderOfNeed(remote, local)) {
    const theirs = withoutCopies(stored);
    const mine = local[documentId(stored)];
    const changed = {
      mine: !mine || !versions.include(mine),
      theirs: !versions.include(theirs),
      shared: versions.entriesOf(theirs),
    };
    const { here, there, clashes } = mine ? meet(mine, theirs, changed) : { here: theirs, there: theirs, clashes: [] };
    if (here !== mine && !isEmptyCopy(here) && !intake.take(here, reserve)) {
      // Once noted as shared, or offered, it would give way to whatever the device has in its place.
      refused.push(here);
      hasUnsentWork ||= mine !== undefined && changed.mine;
      continue;
    }
    if (there !== stored) offer.push(there);
    // Also beside an offer, whose answer may get lost: the device holds all of this version now.
    if (clashes.length === 0) shared.push(theirs);
    if (mine && clashes.length > 0) conflicts.push({ mine, theirs, clashes, cloud });
  }
  const restored = intake.end();
  versions.share(shared);
  const dispensable = offer.length > 0 ? [] : dispensableLessons(storage, remote, refused, cloud);
  if (dispensable.length === 0) return { offer, conflicts, restored, isPartial: refused.length > 0, hasUnsentWork };
  const others = { ...remote };
  versions.forget(dispensable, () => {
    for (const lesson of dispensable) {
      storage.removeItem(storageKey(lesson, cloud) ?? '');
      delete others[documentId(lesson)];
    }
  });
  // What was refused has room now, and what has left stays away.
  const next = bringTogether(storage, others, cloud, versions);
  return { ...next, restored: restored + next.restored, isPartial: true };
};

const run = async (connection: CloudConnection): Promise<CloudSyncStatus> => {
  const { storage, account } = connection;
  const server = cloudServer(connection);
  const versions = sharedVersions(storage, account);
  const status = await server.status();
  if (!status.enabled) return status;

  const cloud = await cloudAccount(server, connection);
  const journals = { ...connection, learners: cloud.learners };
  // No other page writes the journals now.
  await sendLeftEdits(journals);
  let restored = 0;
  for (let round = 1; round <= MOST_ROUNDS; round += 1) {
    const outcome = await server.finish();
    // Until a service has this device's documents, it may not call the account synchronised.
    const mayLackDocuments = round === 1 && outcome.state !== 'deleted';
    if (outcome.state !== 'synced' && !mayLackDocuments) return { ...outcome, restored };
    const { documents: stored, revisions } = await server.documents();
    const documents = versions.withShortEvents(stored);
    const met = bringTogether(storage, documents, cloud, versions);
    restored += met.restored;
    if (met.offer.length === 0) {
      await sendLeftProgress(journals);
      const choosers = await server.learnerNames(learnersWithChoices(journals));
      const hasUnsentWork = met.hasUnsentWork || hasLeftEdits(journals) || hasLeftProgress(journals);
      const { conflicts: browserConflicts, isPartial } = met;
      return { ...outcome, browserConflicts, restored, isPartial, hasUnsentWork, choosers };
    }
    versions.noteOffer(met.offer);
    const offered = Object.fromEntries(met.offer.map((document) => [documentId(document), document]));
    await server.offer({ ...documents, ...offered }, revisions);
  }
  return { ...status, state: 'pending', restored };
};

/**
 * Stores the outcome of the learner's choice, and notes the cloud's version as the one in common. The next run then
 * takes the device's for the newer, and sends it. If the cloud has changed since the question, the run asks again. Says
 * whether the device's record has changed.
 */
const settle = (
  { storage, account }: CloudConnection,
  { mine, theirs, cloud }: BrowserConflict,
  choice: CloudChoice,
): boolean => {
  const latest = storedDocument(storage, storageKey(mine, cloud) ?? '', mine) ?? mine;
  if (choice === 'remote' && ownText(latest) !== ownText(mine)) return false;
  // A backup of both versions, which nothing reads: whichever the learner picks, no work is lost.
  const backup = { local: latest, remote: theirs, choice, at: new Date().toISOString() };
  writeStored(storage, conflictRecordKey(account, documentId(mine)), JSON.stringify(backup));
  const versions = sharedVersions(storage, account);
  const outcome = decided(latest, theirs, choice, versions.entriesOf(theirs));
  const isNew = outcome !== latest && writeDocument(storage, outcome, cloud);
  versions.share([theirs]);
  return isNew;
};

export const syncCloudLearningBrowser = (connection: CloudConnection): Promise<CloudSyncStatus> =>
  whileCurrent(run(connection));

const runAfter = async (connection: CloudConnection, choice: CloudChoice): Promise<CloudSyncStatus> => ({
  ...(await run(connection)),
  reloadRequired: choice === 'remote',
});

/** For a conflict that a run has found. */
export const resolveCloudBrowserConflict = async (
  connection: CloudConnection,
  conflict: BrowserConflict,
  choice: CloudChoice,
): Promise<CloudSyncStatus> => {
  const isNew = settle(connection, conflict, choice);
  const status = await whileCurrent(runAfter(connection, choice));
  return { ...status, restored: (status.restored ?? 0) + Number(isNew) };
};

/** For a conflict that the server reports. */
export const resolveCloudLearningConflict = (connection: CloudConnection, key: string, choice: CloudChoice) =>
  whileCurrent(
    cloudServer(connection)
      .choose(key, choice)
      .then(() => runAfter(connection, choice)),
  );

/** Whether the device holds work that the cloud lacks, as far as this device knows. */
export const hasUnsentWork = (connection: CloudConnection): boolean => {
  const { storage, account, learners } = connection;
  const versions = sharedVersions(storage, account);
  const cloud = { account, learners, sourceAccounts: {} };
  const isUnsent = (key: string) => {
    const address = portable(key, cloud);
    const copy = address && mayHoldWork(address.kind) && storedDocument(storage, key, address);
    return copy ? !versions.include(copy) : false;
  };
  return hasLeftEdits(connection) || hasLeftProgress(connection) || storedKeys(storage).some(isUnsent);
};
