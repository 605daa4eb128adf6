// Subtitles for tests: one cue every two seconds.

import type { LearnCue } from '../../player/learn/cues';

export const cuesOf = (...lines: (string | Partial<LearnCue>)[]): LearnCue[] =>
  lines.map((line, index) => ({
    start: index * 2,
    end: index * 2 + 1.5,
    sourceEnd: index * 2 + 1,
    sourceLanguage: 'en',
    number: index + 1,
    en: '',
    zh: '',
    ...(typeof line === 'string' ? { en: line } : line),
  }));
