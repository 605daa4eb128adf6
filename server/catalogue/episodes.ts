// The episodes of this server, and their release days. Those are counted back from today in China, so that the sample
// never looks old.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beijingDay, beijingDayStart, DAY } from '../../src/core/values/beijing_days';
import { lazy } from '../../src/core/values/lazy';
import { Refusal } from '../core/failures';
import { episodeListFile, hasMedia, sampleFolder, type Episode } from './episode';

export const heldEpisodes = lazy(
  () => JSON.parse(readFileSync(join(sampleFolder, episodeListFile), 'utf8')) as Episode[],
);

/** The episodes of the catalogue. */
export const allEpisodes = (): Episode[] => heldEpisodes().filter(({ marks }) => !marks.includes('unlisted'));

export const isReleased = ({ marks }: Episode) => !marks.includes('draft') && !marks.includes('withdrawn');

/** The released episodes that have files; those of one source when it is named. */
export const playableEpisodes = (source?: Episode['source']) =>
  allEpisodes().filter((episode) => isReleased(episode) && hasMedia(episode) && (!source || episode.source === source));

/** Newest first. Includes episodes that are not in the catalogue. */
export const magazineEpisodes = (): Episode[] =>
  heldEpisodes()
    .filter((episode) => episode.articles && isReleased(episode))
    .sort((one, other) => one.daysAgo - other.daysAgo);

export const issueId = ({ id }: Episode) => id.replace('bcn-magazine-', '');

export const requireIssue = (id: string): Episode => {
  const episode = magazineEpisodes().find((candidate) => issueId(candidate) === id);
  if (!episode) throw new Refusal(404, 'ISSUE_UNPUBLISHED', '本期外刊尚未发布。');
  return episode;
};

export const requireEpisode = (source: Episode['source'], id: string): Episode => {
  const episode = playableEpisodes(source).find((candidate) => candidate.id === id);
  if (!episode) throw new Refusal(404, 'CONTENT_UNAVAILABLE', '这期节目暂时无法播放，请选择其他节目。');
  return episode;
};

/** The release is at midnight, because the app ignores a release in the future. */
export const releaseOf = ({ daysAgo }: Episode, now: number) => {
  const day = beijingDay(now - daysAgo * DAY);
  return { day, time: new Date(beijingDayStart(day)).toISOString() };
};
