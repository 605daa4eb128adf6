// Loads one subtitle file of a source episode. Its address comes from a reply, so it is checked strictly.

import type { DeviceHeaders } from '../core/session/device';
import { fetchWithin } from '../core/session/transport';
import { hasValidTimes } from './cue_lists';
import { parseVtt, type Cue } from './vtt';

const TIME_LIMIT = 15_000;
/**
 * Compared with the length of the decoded string, so it counts UTF-16 units and not bytes. A file
 * of exactly this length is still accepted.
 */
const LONGEST_FILE = 2_000_000;

const subtitleRequestOptions = (
  address: string,
  pageAddress: string,
  headers: DeviceHeaders,
  signal?: AbortSignal,
): RequestInit => {
  // A relative address is resolved against the page first, so `both.vtt` passes while
  // `//other.example/en.vtt` does not.
  if (new URL(address, pageAddress).origin !== new URL(pageAddress).origin) {
    throw new Error('字幕地址不属于当前学习服务');
  }
  // Only the device headers go along; others, such as a learner header, are dropped. Redirects
  // fail because the origin was checked for the first address only.
  return {
    headers: Object.fromEntries(Object.entries(headers).filter(([name]) => /^x-device-/i.test(name))),
    credentials: 'same-origin',
    cache: 'no-store',
    redirect: 'error',
    signal,
  };
};

interface SubtitleRequest {
  headers: DeviceHeaders;
  signal: AbortSignal;
  preserveLines: boolean;
}

/** Leaves out cues without valid times, and sorts the others by time. */
export const readCues = (text: string, options?: { preserveLines: boolean }): Cue[] =>
  parseVtt(text, options)
    .filter(hasValidTimes)
    .sort((one, other) => one.start - other.start);

export const fetchCues = async (
  address: string,
  { headers, signal, preserveLines }: SubtitleRequest,
): Promise<Cue[]> => {
  const request = subtitleRequestOptions(address, location.href, headers, signal);
  const text = await fetchWithin(new URL(address, location.href).href, request, TIME_LIMIT, (reply) => {
    // Without this check an error page would be parsed as subtitles and usually yield an empty
    // list instead of a failure.
    if (!reply.ok) throw new Error(`The subtitle file was answered with ${reply.status}`);
    return reply.text();
  });
  // The text is fully loaded by now, so this spares the parsing and not the download.
  if (text.length > LONGEST_FILE) throw new Error('The subtitle file is too long');
  return readCues(text, { preserveLines });
};
