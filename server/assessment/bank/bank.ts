// The question bank of the start assessment: five bands of twelve questions in each of two domains.

import { fileURLToPath } from 'node:url';
import type { AssessmentDomain } from '../../../src/core/learning/assessment_result';
import { servedRecordings } from '../recordings';
import type { Item } from './item';
import { lowerListening } from './listening_lower';
import { upperListening } from './listening_upper';
import { lowerReading } from './reading_lower';
import { upperReading } from './reading_upper';

export const recordingFolder = fileURLToPath(new URL('recordings', import.meta.url));

export const recordings = servedRecordings(recordingFolder, '/api/v3/assessment/audio');

export const listeningItems = [...lowerListening, ...upperListening];
export const readingItems = [...lowerReading, ...upperReading];

export const bank: Record<AssessmentDomain, readonly Item[]> = { listening: listeningItems, reading: readingItems };

export const bandLabels: Record<AssessmentDomain, readonly string[]> = {
  listening: ['起步 · 单词与短句', '基础 · 日常对话', '进阶 · 经过与原因', '高阶 · 观点与推断', '精深 · 言外之意'],
  reading: ['起步 · 单词与短句', '基础 · 生活短文', '进阶 · 经过与原因', '高阶 · 观点与推断', '精深 · 论证与语气'],
};

const itemsById = new Map([...listeningItems, ...readingItems].map((item) => [item.id, item]));

export const itemOf = (id: string): Item => {
  const item = itemsById.get(id);
  if (!item) throw new Error(`The bank has no question ${id}.`);
  return item;
};
