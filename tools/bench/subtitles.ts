// Parsing a long subtitle file, against its budget and against other parsers.

import type { ParsingTimes } from './in_page/subtitles';
import { budget, measureInPage, type Measurement } from './measurement';

export const measureSubtitles: Measurement = async (preview) => {
  const { ours, rivals } = await measureInPage<ParsingTimes>(preview, 'subtitles');
  const parsing = { what: 'parsing 2,000 bilingual cues', unit: 'ms', ours };
  return [
    { ...parsing, ...budget(10) },
    ...Object.entries(rivals).map(([name, value]) => ({ ...parsing, against: { name, value } })),
  ];
};
