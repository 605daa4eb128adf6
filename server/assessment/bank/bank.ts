// The question bank of the start assessment: five bands of 24 questions in each of two domains, enough for two assessments in a row.

import { fileURLToPath } from 'node:url';
import type { AssessmentDomain } from '../../../src/core/learning/assessment_result';
import { servedRecordings } from '../recordings';
import type { Item } from './item';
import { listeningBand0 } from './listening/band_0';
import { listeningBand1 } from './listening/band_1';
import { listeningBand2 } from './listening/band_2';
import { listeningBand3 } from './listening/band_3';
import { listeningBand4 } from './listening/band_4';
import { readingBand0 } from './reading/band_0';
import { readingBand1 } from './reading/band_1';
import { readingBand2 } from './reading/band_2';
import { readingBand3 } from './reading/band_3';
import { readingBand4 } from './reading/band_4';

/**
 * Resolved from the place of this module, so it does not depend on the directory in which the
 * server was started.
 */
export const recordingFolder = fileURLToPath(new URL('recordings', import.meta.url));

/**
 * `endHearing` takes the length of a recording from here, by the id of its question.
 */
export const recordings = servedRecordings(recordingFolder, '/api/v3/assessment/audio');

/**
 * The order of the bands has no effect on the choice of questions: `freshItems` filters by the
 * `band` of each item. An item in the wrong list would still be asked in the band that it names
 * itself.
 */
export const listeningItems = [
  ...listeningBand0,
  ...listeningBand1,
  ...listeningBand2,
  ...listeningBand3,
  ...listeningBand4,
];
export const readingItems = [...readingBand0, ...readingBand1, ...readingBand2, ...readingBand3, ...readingBand4];

/**
 * The keys are the domains by which the adaptation looks up its questions, so a new domain needs a
 * list here.
 */
export const bank: Record<AssessmentDomain, readonly Item[]> = { listening: listeningItems, reading: readingItems };

/**
 * The index is the band, from 0 to 4. Band 3 of listening, for example, is '高阶 · 观点与推断'. The
 * entries must therefore stay in the order of the bands.
 */
export const bandLabels: Record<AssessmentDomain, readonly string[]> = {
  listening: ['起步 · 单词与短句', '基础 · 日常对话', '进阶 · 经过与原因', '高阶 · 观点与推断', '精深 · 言外之意'],
  reading: ['起步 · 单词与短句', '基础 · 生活短文', '进阶 · 经过与原因', '高阶 · 观点与推断', '精深 · 论证与语气'],
};

/**
 * One map for both domains, so an id must be unique across them. Of two items with the same id the
 * later one would win without an error, and a reading item would hide a listening item.
 */
const itemsById = new Map([...listeningItems, ...readingItems].map((item) => [item.id, item]));

/**
 * Stored attempts keep only the ids of their questions and look up the texts here. Once a question
 * is removed, this throws for each old attempt that still refers to it.
 */
export const itemOf = (id: string): Item => {
  const item = itemsById.get(id);
  if (!item) throw new Error(`The bank has no question ${id}.`);
  return item;
};
