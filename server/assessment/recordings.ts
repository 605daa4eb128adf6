// A folder of spoken questions that `npm run content` has made: an MP3 file for each, and a list of their lengths.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { lazy } from '../../src/core/values/lazy';
import { notFound } from '../core/failures';
import { sendFile } from '../core/files';
import { requireSession } from '../core/guard';
import type { RouteFamily } from '../core/services';

export interface Recording {
  duration: number;
  /** Changes with the text and the voice. */
  version: string;
}

export const recordingListFile = 'recordings.json';

export const recordingFile = (id: string) => `${id}.mp3`;

export const readRecordings = (folder: string) =>
  JSON.parse(readFileSync(join(folder, recordingListFile), 'utf8')) as Record<string, Recording>;

/** The recordings of a folder as they are served under an address. */
export const servedRecordings = (folder: string, address: string) => {
  const recordings = lazy(() => readRecordings(folder));
  const audioOf = (id: string) => {
    const { version, duration } = recordings()[id]!;
    return { src: `${address}/${recordingFile(id)}?v=${version}`, durationSeconds: duration };
  };
  const routes: RouteFamily = (app, services) => {
    app.get<{ Params: { file: string } }>(`${address}/:file`, (request, reply) => {
      requireSession(services, request);
      if (!request.params.file.endsWith('.mp3')) throw notFound();
      return sendFile(reply, folder, request.params.file, 'private');
    });
  };
  return { audioOf, routes };
};
