// A learner's play queue. The device that sends last decides; two lists are never merged.

import * as v from 'valibot';
import { preferenceChoices } from '../../src/core/storage/preferences';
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
});

const playlists = recordsOfKind<v.InferOutput<typeof playlistSchema>>('playlist');

export const addSamplePlaylist = (store: Store, owner: Owner, queue: string[]) =>
  playlists(store, owner).put('queue', { queue, index: 0, mode: 'sequential', panelOpen: true, profileOpen: true });

export const playlistRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  app.get('/api/learning/playlist', (request) => ({
    playlist: playlists(store, requireLearner(services, request)).get('queue') ?? null,
  }));

  // The answer repeats the list value for value: one that differs would make the app send again at every save.
  app.post('/api/learning/playlist', (request) => {
    const records = playlists(store, requireLearner(services, request));
    const playlist = readBody(request, playlistSchema);
    records.put('queue', playlist);
    return { playlist };
  });
};
