// What a long history costs: the time of one merge.

import { budget, measureInPage, type Measurement } from './measurement';

export const measureProgressSync: Measurement = async (preview) => [
  { what: 'merging 2,000 progress entries', unit: 'ms', ours: await measureInPage(preview, 'progress'), ...budget(20) },
];
