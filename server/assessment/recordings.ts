// A folder of spoken questions as `npm run content` makes it: one MP3 file for each, and a list of their lengths.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

export interface Recording {
  duration: number;
  /** Changes with what is said, and how. */
  version: string;
}

export const recordingListFile = 'recordings.json';

export const recordingFile = (id: string) => `${id}.mp3`;

export const readRecordings = (folder: string) =>
  JSON.parse(readFileSync(join(folder, recordingListFile), 'utf8')) as Record<string, Recording>;
