// What the home page asks of the magazine service: the newest issue with its cover, and the weather.
import type { RouteFamily } from '../core/services';
import { sendCover } from './catalogue';
import type { Episode } from './episode';
import { playableEpisodes, releaseOf } from './episodes';

const coursePrefix = 'bcn-magazine-';

const issueOf = (episode: Episode, now: number) => {
  const id = episode.id.slice(coursePrefix.length);
  return {
    id,
    number: Number(id.replace('issue-', '')),
    title: episode.titleZh,
    durationSeconds: episode.duration,
    publishedAt: releaseOf(episode, now).time,
  };
};

export const magazineRoutes: RouteFamily = (app, { now }) => {
  app.get('/api/v3/magazine/latest', () => {
    const [newest] = playableEpisodes('learn')
      .filter(({ id }) => id.startsWith(coursePrefix))
      .sort((one, other) => one.daysAgo - other.daysAgo);
    return { issue: newest ? issueOf(newest, now()) : null };
  });

  app.get<{ Params: { issue: string } }>('/api/v3/magazine/:issue/cover', ({ params }, reply) =>
    sendCover(reply, coursePrefix + params.issue),
  );

  // This server knows no weather and makes none up. Without one, the greeting shows no icon.
  app.get('/api/v3/magazine/weather', () => ({ weather: null }));
};
