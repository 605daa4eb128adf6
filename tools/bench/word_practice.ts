// What a large word book costs: the word page, a search in it, and an answer with its save.

import type { WordPracticeTimes } from './in_page/word_practice';
import { budget, measureInPage, openBenchPage, slowProcessor, type Measurement } from './measurement';

export const measureWordPractice: Measurement = async (preview) => {
  const { page, search, answer } = await measureInPage<WordPracticeTimes>(preview, 'word_practice');
  const device = await openBenchPage(preview, 'word_practice');
  await slowProcessor(device);
  const answerAmong = (words: number) => device.evaluate<number>(`bench.measureAnswer(${words})`);
  // The browser speeds code up as it runs, so the second has it easier.
  const [many, few] = [await answerAmong(3000), await answerAmong(50)];
  await device.context().close();
  return [
    { what: 'word page with 2,000 practised words', unit: 'ms', ours: page, ...budget(50) },
    { what: 'a search among those', unit: 'ms', ours: search, ...budget(50) },
    { what: 'an answer with its save', unit: 'ms', ours: answer, ...budget(50) },
    {
      what: 'an answer with 3,000 practised words',
      unit: 'ms',
      ours: many,
      against: { name: 'with 50 of them', value: few },
      wantedRatio: 3,
      slowed: true,
    },
  ];
};
