// The edition's catalogue and its covers, which every visitor may read.

import type { FastifyReply } from 'fastify';
import { notFound } from '../core/failures';
import { sendFile } from '../core/files';
import { queryText } from '../core/input';
import type { RouteFamily } from '../core/services';
import { courseId, editionCourse } from './courses';
import { coverFile, sampleFolder, type Episode } from './episode';
import { allEpisodes, isReleased, playableEpisodes, releaseOf } from './episodes';

/**
 * `contentId` is the same id that the course carries in the catalogue, which is how an event is
 * matched to its course. A draft or withdrawn episode gets no event, as only released ones are
 * passed in.
 */
const releaseEvent = (episode: Episode, now: number) => ({
  id: `release-${courseId(episode)}`,
  contentId: courseId(episode),
  kind: 'episode',
  evidenceRef: `content-version:${episode.version}`,
  siteReleasedAt: releaseOf(episode, now).time,
  status: 'published',
});

const sendCover = (reply: FastifyReply, id: string | undefined) => {
  // The file name comes from the episode that is found, not from the request. A missing id or one
  // like `../episodes` matches nothing and ends in 404.
  const episode = playableEpisodes().find((candidate) => courseId(candidate) === id);
  if (!episode) throw notFound();
  return sendFile(reply, sampleFolder, coverFile(episode), 'revalidated');
};

export const catalogueRoutes: RouteFamily = (app, services) => {
  // Includes drafts, withdrawn episodes and programmes of other editions, which the app leaves out by itself.
  app.get('/api/v3/catalog', () => {
    // Read once, so that courses, events and the latest day all describe the same moment, even
    // around midnight.
    const now = services.now();
    const released = allEpisodes().filter(isReleased);
    // Sorted as text, so the last entry is the latest day. With nothing released it is undefined,
    // and JSON leaves the field out.
    const days = released.map((episode) => releaseOf(episode, now).day).sort();
    return {
      product: 'summit',
      courses: allEpisodes().map((episode) => editionCourse(episode, now)),
      events: released.map((episode) => releaseEvent(episode, now)),
      sync: {
        status: 'current',
        checkedAt: new Date(now).toISOString(),
        latestProgramDate: days.at(-1),
      },
    };
  });

  app.get('/api/v3/cover', (request, reply) => sendCover(reply, queryText(request, 'course')));

  // This address takes the id without its prefix: `moon` is looked up as `kids-moon`.
  app.get<{ Params: { id: string } }>('/api/content-covers/:id', ({ params }, reply) =>
    sendCover(reply, `kids-${params.id}`),
  );
};
