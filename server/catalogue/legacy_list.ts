// The legacy course list, which holds the episodes of the learn source, and their files under /media/.

import { notFound } from '../core/failures';
import { sendFile } from '../core/files';
import { requireSession } from '../core/guard';
import type { RouteFamily } from '../core/services';
import { legacyCourse } from './courses';
import {
  coverFile,
  documentFile,
  documentsOf,
  mediaFile,
  sampleFolder,
  subtitleFile,
  tracks,
  type Episode,
} from './episode';
import { playableEpisodes, requireEpisode } from './episodes';

/**
 * Covers are missing here on purpose, because the route below sends them without a session. A new
 * kind of file must be added to this list before /media/ will send it.
 */
const filesForMembers = (episode: Episode) => [
  mediaFile(episode),
  ...documentsOf(episode).map((kind) => documentFile(episode, kind)),
  ...tracks.map((track) => subtitleFile(episode, track)),
];

export const legacyListRoutes: RouteFamily = (app, services) => {
  app.get('/api/courses', (request) => {
    requireSession(services, request);
    const courses = playableEpisodes('learn').map((episode) => legacyCourse(episode, services.now()));
    return { liveLocalMode: false, courses };
  });

  app.get<{ Params: { id: string } }>('/api/courses/:id/media', (request) => {
    requireSession(services, request);
    // An audio episode also has its path in videoPath, for example audio/x.m4a for the id x.
    const videoPath = mediaFile(requireEpisode('learn', request.params.id));
    return { media: { videoPath }, mediaGrant: { transport: 'proxy' } };
  });

  app.get<{ Params: { '*': string } }>('/media/*', (request, reply) => {
    const path = request.params['*'];
    const episodes = playableEpisodes('learn');
    // The whole path must equal a listed one, so nothing else in the sample folder can be fetched.
    // Covers come before the session check, since visitors see them too. An unlisted path is a 404
    // even for a visitor.
    if (episodes.map(coverFile).includes(path)) return sendFile(reply, sampleFolder, path, 'revalidated');
    if (!episodes.flatMap(filesForMembers).includes(path)) throw notFound();
    requireSession(services, request);
    return sendFile(reply, sampleFolder, path, 'private');
  });
};
