// A learner's play queue. A device that sends revisions is told when its list is outdated, and then merges the two.

import * as v from 'valibot';
import { randomUUID } from 'node:crypto';
import { preferenceChoices } from '../../src/core/storage/preferences';
import { comesFrom, nextRevisions } from '../../src/source_player/queue/playlist_versions';
import { requireLearner } from '../core/guard';
import { identifier, readBody } from '../core/input';
import { recordsOfKind, type Owner } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';

const playlistSchema = v.object({
  queue: v.array(identifier),
  index: v.number(),
  mode: v.picklist(preferenceChoices.playlistMode),
  panelOpen: v.boolean(),
  profileOpen: v.boolean(),
  revisions: v.optional(v.array(identifier)),
});

const playlists = recordsOfKind<v.InferOutput<typeof playlistSchema>>('playlist');

const emptyPlaylist = { queue: [], index: -1, mode: 'sequential', panelOpen: true, profileOpen: true } as const;

const storedPlaylist = (store: Store, owner: Owner) => ({
  revisions: [],
  ...(playlists(store, owner).get('queue') ?? emptyPlaylist),
});

export const addSamplePlaylist = (store: Store, owner: Owner, queue: string[]) =>
  playlists(store, owner).put('queue', { ...emptyPlaylist, queue, index: 0 });

export const playlistRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  app.get('/api/learning/playlist', (request) => ({
    playlist: storedPlaylist(store, requireLearner(services, request)),
  }));

  // An accepted list has to come back unchanged. The app would take any difference for a change by another device.
  app.post('/api/learning/playlist', (request) => {
    const owner = requireLearner(services, request);
    const playlist = readBody(request, playlistSchema);
    const stored = storedPlaylist(store, owner);
    const { revisions = nextRevisions(randomUUID(), stored.revisions) } = playlist;
    if (!comesFrom(revisions, stored.revisions)) return { playlist: stored };
    const accepted = { ...playlist, revisions };
    playlists(store, owner).put('queue', accepted);
    return { playlist: accepted };
  });
};
