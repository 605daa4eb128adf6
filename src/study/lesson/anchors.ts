// Finding a quoted phrase, or a marked sentence, in the learn page's subtitles.

import { hasValidTimes } from '../../player/cue_lists';
import type { ExcerptRange } from '../../player/excerpt';
import type { LearnCue } from '../../player/learn/cues';

const MOST_CUES = 5;

interface LessonAnchorRange extends ExcerptRange {
  cueIndex: number;
  endIndex: number;
  /** The English of the cues, as it is written. */
  text: string;
}

const normalizeAnchor = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[’‘]/g, "'")
    .replace(/\s+(?='[a-z])/g, '')
    .replace(/[^a-z0-9']+/g, ' ')
    .trim();

/** Names a sentence's mark in the journal, so it has to come out the same on every device. */
export const lessonCueKey = ({ start, en }: Pick<LearnCue, 'start' | 'en'>): string =>
  `${start.toFixed(2)}:${normalizeAnchor(en)}`;

const spokenIn = (cues: readonly LearnCue[]): string => cues.map(({ en }) => en).join(' ');

/** The earliest and shortest run of cues that holds the anchor in whole words. */
export const matchLessonAnchor = (cues: readonly LearnCue[], anchor: string): LessonAnchorRange | null => {
  const wanted = normalizeAnchor(anchor);
  if (!wanted) return null;
  const holdsAnchor = (run: readonly LearnCue[]) => ` ${normalizeAnchor(spokenIn(run))} `.includes(` ${wanted} `);

  for (const [cueIndex, { start }] of cues.entries()) {
    const longest = cues.slice(cueIndex, cueIndex + MOST_CUES);
    for (const [place, { sourceLanguage, sourceEnd: end }] of longest.entries()) {
      if (sourceLanguage !== 'en') break;
      const run = longest.slice(0, place + 1);
      if (!holdsAnchor(run)) continue;
      if (holdsAnchor(run.slice(1))) break;
      if (hasValidTimes({ start, end }))
        return { cueIndex, endIndex: cueIndex + place, start, end, text: spokenIn(run) };
    }
  }
  return null;
};
