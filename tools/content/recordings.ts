// The built-in recordings of single words. Only those that are missing are made: delete a file to have it spoken anew.

import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { makeClip } from '../../server/words/clip_maker';
import { recordingFiles } from '../../src/words/recordings';
import { inProject } from '../project';

const folder = inProject('src/web/assets/served/word-audio');

/** Left to itself, the voice takes "read" for a past tense. */
const respelled = (text: string) => (text === 'read' ? 'reed' : text);

export const makeRecordings = (): void => {
  mkdirSync(folder, { recursive: true });
  const wanted = new Set(recordingFiles.values());
  for (const file of readdirSync(folder)) if (!wanted.has(file)) rmSync(join(folder, file));
  for (const [text, file] of recordingFiles) {
    if (!existsSync(join(folder, file))) writeFileSync(join(folder, file), makeClip({ text: respelled(text) }));
  }
};
