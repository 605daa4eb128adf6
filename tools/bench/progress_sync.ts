// What a long history costs: the time of one merge, and the size of the largest upload.

import { budget, measureInPage, type Measurement } from './measurement';

export const measureProgressSync: Measurement = async (preview) => {
  const { merge, largestUpload } = await measureInPage<{ merge: number; largestUpload: number }>(preview, 'progress');
  return [
    { what: 'merging 2,000 progress entries', unit: 'ms', ours: merge, ...budget(20) },
    { what: 'largest upload of those', unit: 'entries', ours: largestUpload, ...budget(24) },
  ];
};
