// The addresses of an episode's files at its source. An asset is named by the episode's id. Subtitles have "--" and a
// track after it, and media that has moved has "--" and a random mark.

import { randomBytes } from 'node:crypto';
import { mediaFile, subtitleFile, tracks, type Episode } from '../catalogue/episode';

const assetAddress = ({ source, id }: Episode) => `/api/v3/source/${source}/asset/${id}`;

export const episodeIdOf = (asset: string) => asset.replace(/--[a-z\d]+$/, '');

export const assetFile = (episode: Episode, asset: string) => {
  const track = tracks.find((name) => asset.endsWith(`--${name}`));
  return track ? subtitleFile(episode, track) : mediaFile(episode);
};

export const subtitleAddresses = (episode: Episode) => {
  const offered = episode.marks.includes('bilingual-only') ? ['both'] : tracks;
  return Object.fromEntries(offered.map((track) => [track, `${assetAddress(episode)}--${track}`]));
};

export const movedMediaAddress = (episode: Episode) => `${assetAddress(episode)}--${randomBytes(4).toString('hex')}`;

/**
 * Keeps the address that the player has loaded, if it belongs to this episode. Any other answer would make it load
 * again.
 */
export const mediaAddress = (episode: Episode, loaded: string) => {
  const path = loaded.replace(/^https?:\/\/[^/]+/, '');
  return path.replace(/--[a-f\d]{8}$/, '') === assetAddress(episode) ? path : assetAddress(episode);
};
