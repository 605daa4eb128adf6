// One synchronisation of the stored records with the cloud, and the learner's two kinds of choice in a conflict.

import * as v from 'valibot';
import { asRecord, asText } from '../../core/values/outside';
import type { JsonApi } from '../../core/session/transport';
import {
  collectCloudLearningStorage,
  holdsAsMuch,
  readDocumentSet,
  restoreCloudLearningStorage,
  type BrowserConflict,
  type CloudDocument,
  type DocumentSet,
} from './cloud_documents';
import { isKnownScope, storageKey, type CloudAccount } from './cloud_keys';
import { sharedVersions } from './shared_versions';
import { conflictRecordKey, unsettledDocuments } from './unsettled_documents';

/** The server's conflict item that stands for this device's whole set of documents. */
export const DOCUMENT_SET_CONFLICT = 'browser/owner';

export type CloudChoice = 'local' | 'remote';

const optionalText = v.nullish(v.string());

// What a reply leaves out stays out, so that one status can be laid over another.
const serverStatus = v.object({
  enabled: v.nullish(v.boolean()),
  state: optionalText,
  error: optionalText,
  conflicts: v.nullish(v.array(v.object({ key: v.string(), kind: optionalText, domain: optionalText }))),
});

export interface CloudSyncStatus extends v.InferOutput<typeof serverStatus> {
  /** How many documents were not restored because the device's copy differs. */
  browserConflicts?: number;
  browserConflictsDetails?: BrowserConflict[];
  /** How many documents were written into the storage. */
  restored?: number;
  learnerIds?: string[];
  reloadRequired?: boolean;
}

export interface CloudConnection {
  api: JsonApi;
  storage: Storage;
  account: string;
  learners: string[];
  /** Asked after every request; once it says no, the storage is not touched again. */
  isCurrent: () => boolean;
}

class Outdated extends Error {}

/** The account's cloud addresses. Each of them fails with `Outdated` when its answer no longer counts. */
export const cloudServer = ({ api, account, isCurrent }: Pick<CloudConnection, 'api' | 'account' | 'isCurrent'>) => {
  const ask = async (path: string, body?: object) => {
    const reply = await api(`/api/v3/${path}?account=${encodeURIComponent(account)}`, body);
    if (!isCurrent()) throw new Outdated();
    return reply;
  };
  const askStatus = async (path: string, body?: object): Promise<CloudSyncStatus> =>
    v.parse(serverStatus, await ask(path, body));

  return {
    status: () => askStatus('cloud/status'),
    finish: () => askStatus('cloud/sync', {}),
    choose: (key: string, choice: CloudChoice) => askStatus('cloud/conflict', { key, choice }),
    documents: async () => readDocumentSet((await ask('cloud/browser')).documents),
    offer: (documents: DocumentSet) => ask('cloud/browser', { documents }),
    sourceAccounts: async () => asRecord((await ask('cloud/scopes')).sourceAccounts),
    learnerIds: async (known: string[] = []) => {
      const { learners } = await ask('learners');
      return Array.isArray(learners) ? learners.map((learner) => asText(asRecord(learner).id)).filter(Boolean) : known;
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
  learners,
  sourceAccounts: await server.sourceAccounts(),
});

/** The server notices when this would overwrite what another device has sent, and then reports a conflict. */
const offerOf = (local: DocumentSet, remote: DocumentSet, mayWin: (id: string, copy: CloudDocument) => boolean) => ({
  ...remote,
  ...Object.fromEntries(Object.entries(local).filter(([id, copy]) => !remote[id] || mayWin(id, copy))),
});

const run = async (connection: CloudConnection): Promise<CloudSyncStatus> => {
  const { storage, account, learners } = connection;
  const server = cloudServer(connection);
  const unsettled = unsettledDocuments(storage, account);
  const shared = sharedVersions(storage, account);
  const status = await server.status();
  if (!status.enabled) return status;

  const cloud = await cloudAccount(server, connection);
  const local = collectCloudLearningStorage(storage, cloud);
  const remote = await server.documents();
  const offer = offerOf(local, remote, (id, copy) => !unsettled.includes(id) && !shared.include(copy));
  if (JSON.stringify(offer) !== JSON.stringify(remote)) await server.offer(offer);
  const outcome = await server.finish();
  if (outcome.state !== 'synced') return outcome;

  const learnerIds = await server.learnerIds(learners);
  unsettled.includeAll();
  const latest = await server.documents();
  const { restored, conflicts, details } = restoreCloudLearningStorage(
    storage,
    latest,
    { ...cloud, learners: learnerIds },
    { isUntouched: shared.include },
  );
  const differing = details.map(({ id }) => id);
  unsettled.narrowTo(differing);
  shared.note(Object.entries(latest).flatMap(([id, document]) => (differing.includes(id) ? [] : [document])));
  return {
    ...outcome,
    browserConflicts: conflicts.length,
    browserConflictsDetails: details,
    restored: restored.length,
    learnerIds,
  };
};

/** Nothing reads these back. They keep both versions on the device, whichever the learner picks. */
const backUp = (
  { storage, account }: CloudConnection,
  id: string,
  versions: { local?: CloudDocument; remote?: CloudDocument },
  choice: CloudChoice,
): void => {
  const { local = null, remote = null } = versions;
  const backup = { local, remote, choice, at: new Date().toISOString() };
  storage.setItem(conflictRecordKey(account, id), JSON.stringify(backup));
};

const settleDocument = async (connection: CloudConnection, id: string, choice: CloudChoice) => {
  const { storage, account } = connection;
  const server = cloudServer(connection);
  const cloud = await cloudAccount(server, connection);
  const documents = await server.documents();
  const remote = documents[id];
  if (!remote || !isKnownScope(remote.scope, cloud)) throw new Error('这份草稿不属于当前学习者');
  if (!storageKey(remote, cloud)) throw new Error('不支持的学习草稿');
  const local = collectCloudLearningStorage(storage, cloud)[id];
  backUp(connection, id, { local, remote }, choice);

  if (choice === 'remote') {
    const { restored } = restoreCloudLearningStorage(storage, { [id]: remote }, cloud, { replace: true });
    unsettledDocuments(storage, account).remove(id);
    sharedVersions(storage, account).note([remote]);
    return { state: 'resolved', restored: restored.length };
  }
  if (!local) throw new Error('本机草稿已变化，请刷新后重试');
  await server.offer({ ...documents, [id]: local });
  return server.finish();
};

/** Takes over the server's version of what both sides have changed. The device's other work stays for the next run. */
const adoptServerDocuments = async (connection: CloudConnection, known: CloudAccount): Promise<CloudSyncStatus> => {
  const { storage, account, learners } = connection;
  const server = cloudServer(connection);
  const unsettled = unsettledDocuments(storage, account);
  const shared = sharedVersions(storage, account);
  const learnerIds = await server.learnerIds(learners);
  unsettled.includeAll();
  const remote = await server.documents();
  const cloud = { ...known, learners: learnerIds };
  const local = collectCloudLearningStorage(storage, cloud);
  const isKept = (copy: CloudDocument, document: CloudDocument) =>
    holdsAsMuch(copy, document) || shared.include(document);
  const taken = Object.entries(remote).filter(([id, document]) => !local[id] || !isKept(local[id], document));
  for (const [id, document] of taken)
    if (local[id]) backUp(connection, id, { local: local[id], remote: document }, 'remote');
  const { restored } = restoreCloudLearningStorage(storage, Object.fromEntries(taken), cloud, { replace: true });
  unsettled.narrowTo([]);
  shared.note(Object.values(remote));
  return { restored: restored.length, learnerIds };
};

/** Lays what was changed on the device over the server's documents, after a backup of each that this would replace. */
const offerDeviceDocuments = async (connection: CloudConnection, cloud: CloudAccount): Promise<void> => {
  const server = cloudServer(connection);
  const shared = sharedVersions(connection.storage, connection.account);
  const remote = await server.documents();
  const local = collectCloudLearningStorage(connection.storage, cloud);
  const offer = offerOf(local, remote, (_id, copy) => !shared.include(copy));
  for (const [id, document] of Object.entries(offer)) {
    const replaces = remote[id] && JSON.stringify(remote[id].value) !== JSON.stringify(document.value);
    if (replaces) backUp(connection, id, { local: document, remote: remote[id] }, 'local');
  }
  await server.offer(offer);
};

const settleServerItem = async (connection: CloudConnection, key: string, choice: CloudChoice) => {
  const server = cloudServer(connection);
  const cloud = await cloudAccount(server, connection);
  const aboutDocuments = key === DOCUMENT_SET_CONFLICT;
  if (aboutDocuments && choice === 'local') await offerDeviceDocuments(connection, cloud);
  const outcome = await server.choose(key, choice);
  const adopted = aboutDocuments && choice === 'remote' ? await adoptServerDocuments(connection, cloud) : {};
  return { ...outcome, ...adopted, reloadRequired: choice === 'remote' };
};

export const syncCloudLearningBrowser = (connection: CloudConnection): Promise<CloudSyncStatus> =>
  whileCurrent(run(connection));

/** For one document that a run did not restore. */
export const resolveCloudBrowserConflict = (connection: CloudConnection, id: string, choice: CloudChoice) =>
  whileCurrent(settleDocument(connection, id, choice));

/** For a conflict that the server reports. */
export const resolveCloudLearningConflict = (connection: CloudConnection, key: string, choice: CloudChoice) =>
  whileCurrent(settleServerItem(connection, key, choice));
