// What a large word book costs: the word page, a search in it, and an answer with its save.

import type { WordPracticeTimes } from './in_page/word_practice';
import { budget, measureInPage, type Measurement } from './measurement';

export const measureWordPractice: Measurement = async (preview) => {
  const { page, search, answer, bareWrite } = await measureInPage<WordPracticeTimes>(preview, 'word_practice');
  return [
    { what: 'word page with 2,000 practised words', unit: 'ms', ours: page, ...budget(50) },
    { what: 'a search among those', unit: 'ms', ours: search, ...budget(50) },
    { what: 'an answer with its save', unit: 'ms', ours: answer, ...budget(50) },
    {
      what: 'the same',
      unit: 'ms',
      ours: answer,
      against: { name: 'one bare write of the journal', value: bareWrite },
    },
  ];
};
