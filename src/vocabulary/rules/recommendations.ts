// Chooses the authored words to offer next, and the meaning with which a saved word is taught.

import type { WordFit } from '../../accounts/journal/word_values';
import { lazy } from '../../core/values/lazy';
import { firstOfEach } from '../../core/values/lists';
import { STARTER_PACKS } from '../../words/starter_packs';
import { coreWords } from '../../words/content/core_words';
import { videoWordSourceAvailable, type VideoWord, type VideoWordPack } from '../../words/video_packs';
import type { WordCard } from '../../words/word_card';
import { SET_SIZE } from './daily_practice';
import { liesWithin, wordWasSeen, type SeenCue } from './seen_cues';
import {
  freshFeedback,
  graded,
  packWord,
  RECENT_PAST,
  registeredMatches,
  resolveWordLevel,
  type LevelFacts,
} from './word_level';
import { type WordRow } from './word_rows';

type RecommendedWord = WordCard & { id: string; senseId: string; wordLevel: number };

export interface WordRecommendation {
  level: number;
  reason: string;
  /** The number of new words a day, for a learner who has not chosen one. */
  dailyNew: 3 | 5;
  core: RecommendedWord[];
  video: RecommendedWord[];
}

interface Learning {
  profile?: LevelFacts;
  rows: WordRow[];
  /** The packs whose film is in the catalogue. */
  packs: readonly VideoWordPack[];
  seenCues: SeenCue[];
  fit?: WordFit;
  now: number;
}

export const selectVideoWords = (pack: VideoWordPack, level: number) => {
  const offered = pack.words.filter((word) => videoWordSourceAvailable(pack, word) && graded(word));
  const words = firstOfEach(offered, ({ senseId }) => senseId);
  return {
    suitable: words.filter(({ wordLevel }) => wordLevel <= level),
    optional: words.filter(({ wordLevel }) => wordLevel > level),
  };
};

const savedSenses = (rows: WordRow[]): Set<string> =>
  new Set(
    rows.flatMap(({ card }) => {
      if (card.senseId?.trim()) return card.senseId;
      const senses = [...new Set(registeredMatches(card).map(({ senseId }) => senseId))];
      return senses.length === 1 ? senses : [];
    }),
  );

/** When the word's sentence was last watched; 0 if that is long ago. */
const recentAt = (word: VideoWord, courseId: string, seenCues: SeenCue[], now: number): number => {
  const recent = seenCues.filter((cue) => cue.courseId === courseId && cue.at <= now && now - cue.at <= RECENT_PAST);
  if (!wordWasSeen(word, courseId, recent)) return 0;
  return Math.max(...recent.filter((cue) => liesWithin(cue, word)).map(({ at }) => at));
};

const hardestFirst = (one: RecommendedWord, other: RecommendedWord): number =>
  other.wordLevel - one.wordLevel || one.id.localeCompare(other.id);

const videoPool = ({ packs, seenCues, now }: Learning, level: number) =>
  packs
    .flatMap((pack) =>
      selectVideoWords(pack, level).suitable.map((word) => ({
        ...packWord(pack, word),
        id: `${pack.id}:${word.id}`,
        seenAt: recentAt(word, pack.courseId, seenCues, now),
      })),
    )
    .sort((one, other) => other.seenAt - one.seenAt || hardestFirst(one, other));

/**
 * One core word first. Then up to two words from films, if possible from one just watched. Core words fill the rest of
 * the set.
 */
export const recommendWords = (learning: Learning): WordRecommendation => {
  const { profile, rows, fit, now } = learning;
  const { level, reason, corroborated } = resolveWordLevel(profile, rows, fit, now);
  const gradedWords = coreWords()
    .filter((word) => graded(word) && word.wordLevel <= level)
    .sort(hardestFirst);
  const videoWords = videoPool(learning, level);
  const watchedWords = videoWords.filter(({ seenAt }) => seenAt > 0);

  const chosen = savedSenses(rows);
  const core: RecommendedWord[] = [];
  const video: RecommendedWord[] = [];
  const take = (pool: RecommendedWord[], into: RecommendedWord[], most: number) => {
    for (const word of pool) {
      if (into.length >= most || core.length + video.length >= SET_SIZE) return;
      if (!chosen.has(word.senseId)) into.push(word);
      chosen.add(word.senseId);
    }
  };
  take(gradedWords, core, 1);
  take(watchedWords, video, 2);
  take(videoWords, video, 1);
  take(gradedWords, core, SET_SIZE);
  take(videoWords, video, SET_SIZE);

  const dailyNew = corroborated && freshFeedback(fit, now)?.difficulty !== 'hard' ? 5 : 3;
  return { level, reason, dailyNew, core, video };
};

const starterGlosses = lazy(
  () => new Map(Object.values(STARTER_PACKS).flatMap(({ words }) => words.map(({ term, meaning }) => [term, meaning]))),
);

/** One short meaning is easier to learn and to ask than all meanings of a dictionary. */
export const teachingRow = (row: WordRow): WordRow => {
  const { card, note } = row;
  const inFilm = card.videoPackId && (card.contextMeaning || card.basicMeaning);
  const starterGloss = !card.courseId && starterGlosses().get(card.term.toLowerCase());
  return { ...row, meaning: note.meaning.trim() || inFilm || starterGloss || row.meaning };
};
