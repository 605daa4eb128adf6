// Cloud documents: learning records from a device's storage, mirrored for the account's other devices. A device offers
// all of its documents, and names the revisions on which they are based. For a device that names none, the server
// remembers the revisions that it holds. An offer that would overwrite a later document is held back until the learner
// has chosen a side.

import { isDeepStrictEqual } from 'node:util';
import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { CONTENT_SOURCES } from '../../src/core/session/account_session';
import { badRequest } from '../core/failures';
import { requireSession, type Session } from '../core/guard';
import { emptyBody, readBody, text } from '../core/input';
import { accountOwner, recordsOfKind } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';
import { sourceConnection } from './sign_in/connections';
import { learnersOf } from './profiles';

const conflictKey = 'browser/owner';

const documentSchema = v.object({ kind: text(100), scope: text(200), tail: text(4000), value: v.unknown() });
const revisionsSchema = v.record(v.string(), v.number());
const offerSchema = v.object({
  documents: v.record(v.string(), documentSchema),
  revisions: v.optional(revisionsSchema),
});
const choiceSchema = v.object({ key: v.literal(conflictKey), choice: v.picklist(['local', 'remote']) });

type CloudDocument = v.InferOutput<typeof documentSchema>;
type DocumentSet = Record<string, CloudDocument>;
/** By document id. */
type Revisions = v.InferOutput<typeof revisionsSchema>;

interface DeviceCopy {
  /** The revisions that the device holds. */
  revisions: Revisions;
  heldBack?: DocumentSet;
  /** The device is about to fetch all documents. It holds them only after it has asked for them. */
  willFetch?: boolean;
}

const documentRecords = recordsOfKind<{ document: CloudDocument; revision: number }>('cloud-document');
const copyRecords = recordsOfKind<DeviceCopy>('cloud-device');

const openCloud = (store: Store, session: Session) => {
  const documents = documentRecords(store, accountOwner(session));
  const copies = copyRecords(store, accountOwner(session));
  const copy = () => copies.get(session.deviceId) ?? { revisions: {} };
  const note = (change: Partial<DeviceCopy>) => copies.put(session.deviceId, { ...copy(), ...change });
  const latestRevisions = (): Revisions =>
    Object.fromEntries(documents.entries().map(([id, { revision }]) => [id, revision]));

  /** The kinds of the documents that the offer would overwrite although the device has not seen them. */
  const unseenKinds = (offer: DocumentSet = {}, { revisions } = copy()): string[] => {
    const unseen = Object.entries(offer).filter(([id, document]) => {
      const stored = documents.get(id);
      return stored && stored.revision !== revisions[id] && !isDeepStrictEqual(stored.document, document);
    });
    return unseen.map(([, { kind }]) => kind);
  };

  const accept = (offer: DocumentSet) => {
    const { revisions } = copy();
    for (const [id, document] of Object.entries(offer)) {
      const stored = documents.get(id);
      const isChange = !isDeepStrictEqual(stored?.document, document);
      const revision = (stored?.revision ?? 0) + (isChange ? 1 : 0);
      // An equal document is written, too: an older script compares texts, in which the order of fields counts.
      documents.put(id, { document, revision });
      // An unchanged document may only repeat what the device has just read, and proves nothing.
      if (isChange) revisions[id] = revision;
    }
    note({ revisions, heldBack: undefined });
  };

  const status = (stateWithoutConflict: string) => {
    const { heldBack } = copy();
    if (!heldBack) return { enabled: true, state: stateWithoutConflict, conflicts: [] };
    const [kind, ...others] = new Set(unseenKinds(heldBack));
    // The name tells the learner what the choice is about. Several kinds have no common name.
    const name = kind && others.length === 0 ? kind : 'browser';
    return { enabled: true, state: 'conflict', conflicts: [{ key: conflictKey, kind: name }] };
  };

  return {
    status: () => {
      const isUpToDate = isDeepStrictEqual(copies.get(session.deviceId)?.revisions, latestRevisions());
      return status(isUpToDate ? 'synced' : 'idle');
    },
    beginRun: () => {
      if (copy().willFetch) note({ willFetch: undefined });
    },
    fetch: () => {
      const revisions = latestRevisions();
      if (copy().willFetch) note({ revisions, willFetch: undefined });
      return {
        documents: Object.fromEntries(documents.entries().map(([id, { document }]) => [id, document])),
        revisions,
      };
    },
    offer: (offer: DocumentSet, revisions = copy().revisions) => {
      if (unseenKinds(offer, { revisions }).length > 0) note({ heldBack: offer });
      else accept(offer);
      return status('pending');
    },
    finishRun: () => {
      if (!copy().heldBack) note({ willFetch: true });
      return status('synced');
    },
    choose: (choice: 'local' | 'remote') => {
      if (choice === 'local') accept(copy().heldBack ?? {});
      else note({ heldBack: undefined, willFetch: true });
      return { ...status('resolved'), choice };
    },
  };
};

const readOffer = (store: Store, { accountId }: Session, request: FastifyRequest) => {
  const { documents, revisions } = readBody(request, offerSchema);
  const scopes = ['owner', ...learnersOf(store, accountId).map(({ id }) => id)];
  for (const [id, { kind, scope, tail }] of Object.entries(documents)) {
    if (id !== JSON.stringify([kind, scope, tail]) || !scopes.includes(scope)) throw badRequest();
  }
  return { documents, revisions };
};

export const cloudRoutes: RouteFamily = (app, services) => {
  const { store } = services;
  const withCloud =
    (work: (cloud: ReturnType<typeof openCloud>, request: FastifyRequest, session: Session) => unknown) =>
    (request: FastifyRequest) => {
      const session = requireSession(services, request);
      return store.transaction(() => work(openCloud(store, session), request, session));
    };

  app.get(
    '/api/v3/cloud/status',
    withCloud((cloud) => cloud.status()),
  );
  app.get(
    '/api/v3/cloud/scopes',
    withCloud((cloud, _request, session) => {
      // Every run and every choice begins here. If an earlier run broke off before its last read, this ends it.
      cloud.beginRun();
      const keys = CONTENT_SOURCES.map(
        (source) => [source, sourceConnection(store, session, source)?.accountKey] as const,
      );
      return { sourceAccounts: Object.fromEntries(keys) };
    }),
  );
  app.get(
    '/api/v3/cloud/browser',
    withCloud((cloud) => cloud.fetch()),
  );
  app.post(
    '/api/v3/cloud/browser',
    {
      // A device may offer all that it can store. Before so much arrives, the server asks who sends it.
      bodyLimit: 16 * 1024 * 1024,
      onRequest: async (request) => void requireSession(services, request),
    },
    withCloud((cloud, request, session) => {
      const { documents, revisions } = readOffer(store, session, request);
      return cloud.offer(documents, revisions);
    }),
  );
  app.post(
    '/api/v3/cloud/sync',
    withCloud((cloud, request) => {
      readBody(request, emptyBody);
      return cloud.finishRun();
    }),
  );
  app.post(
    '/api/v3/cloud/conflict',
    withCloud((cloud, request) => cloud.choose(readBody(request, choiceSchema).choice)),
  );
};
