// The subtitle files of a legacy course, asked for at two addresses in two rounds, and kept for the page's life.

import { mediaUrl, sameOriginMediaProxyUrl } from '../../catalogue/media_address';
import { wait } from '../../core/lifetime';
import { fetchWithin } from '../../core/session/transport';
import { readCues } from '../subtitle_files';
import type { Cue } from '../vtt';

const TIME_LIMIT = 12_000;
const BETWEEN_ROUNDS = 300;

/** By address without its query: a file with a new signature is still the same file. */
const subtitleCueCache = new Map<string, readonly Cue[]>();

export const credentialsFor = (address: string): RequestCredentials =>
  address.startsWith('/media/') ? 'same-origin' : 'omit';

const download = (address: string, cache: RequestCache): Promise<Cue[]> =>
  fetchWithin(address, { cache, credentials: credentialsFor(address) }, TIME_LIMIT, async (reply) =>
    reply.ok ? readCues(await reply.text()) : [],
  ).catch(() => []);

const firstDelivered = async (addresses: readonly string[], cache: RequestCache): Promise<Cue[] | undefined> => {
  for (const address of addresses) {
    const cues = await download(address, cache);
    if (cues.length > 0) return cues;
  }
  return undefined;
};

/** Empty when the file cannot be loaded. If a forced reload fails, the older list stays. */
export const fetchVtt = async (path: string, { forceRefresh = false } = {}): Promise<readonly Cue[]> => {
  const proxied = sameOriginMediaProxyUrl(path);
  const key = proxied.replace(/\?.*/s, '');
  const cached = subtitleCueCache.get(key);
  if (cached && !forceRefresh) return cached;

  const addresses = [...new Set([proxied, mediaUrl(path)])].filter(Boolean);
  const cues =
    (await firstDelivered(addresses, 'default')) ??
    (await wait(BETWEEN_ROUNDS).then(() => firstDelivered(addresses, 'no-cache')));
  if (cues) subtitleCueCache.set(key, cues);
  return cues ?? cached ?? [];
};
