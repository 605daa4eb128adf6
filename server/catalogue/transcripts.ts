// The index of the transcripts. Every episode of the learn source has one: its sentences in both languages.
import { requireSession } from '../core/guard';
import type { RouteFamily } from '../core/services';
import type { Episode } from './episode';
import { playableEpisodes, releaseOf } from './episodes';

const indexEntry = (episode: Episode, now: number) => ({
  courseId: episode.id,
  title: episode.titleZh,
  publishDate: releaseOf(episode, now).day,
  programme: episode.programme,
  segmentCount: episode.sentences.length,
});

export const transcriptRoutes: RouteFamily = (app, services) => {
  app.get('/api/upgrade/transcripts', (request) => {
    requireSession(services, request);
    return { documents: playableEpisodes('learn').map((episode) => indexEntry(episode, services.now())) };
  });
};
