// Chooses the authored words to offer next, and the meaning with which a saved word is taught.

import type { WordFit } from '../../accounts/journal/word_values';
import { TOP_BAND } from '../../core/learning/assessment_result';
import { lazy, remembered } from '../../core/values/lazy';
import { firstOfEach } from '../../core/values/lists';
import { STARTER_PACKS } from '../../words/starter_packs';
import { coreWords } from '../../words/content/core_words';
import { videoWordSourceAvailable, type VideoWord, type VideoWordPack } from '../../words/video_packs';
import type { WordCard } from '../../words/word_card';
import { liesWithin, wordWasSeen, type SeenCue } from './seen_cues';
import {
  freshFeedback,
  graded,
  levelsFrom,
  packWord,
  RECENT_PAST,
  registeredMatches,
  resolveWordLevel,
  reviewedWordLevel,
  type LevelFacts,
} from './word_level';
import { type WordRow } from './word_rows';

type RecommendedWord = WordCard & { id: string; senseId: string; wordLevel: number };

export interface WordRecommendation {
  level: number;
  /** No easier words are offered. */
  easiest: number;
  reason: string;
  /** The number of new words a day, for a learner who has not chosen one. */
  dailyNew: 3 | 5;
  /** The authored words that are not saved yet, in the order in which they are taught. */
  words: RecommendedWord[];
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

export const selectVideoWords = (
  pack: VideoWordPack,
  { level, easiest }: Pick<WordRecommendation, 'level' | 'easiest'>,
) => {
  const offered = pack.words.filter(
    (word) => videoWordSourceAvailable(pack, word) && graded(word) && word.wordLevel >= easiest,
  );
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

const byId = (one: RecommendedWord, other: RecommendedWord): number => one.id.localeCompare(other.id);

const gradedCoreWords = lazy(() => coreWords().filter(graded).sort(byId));

const filmWords = remembered((pack: VideoWordPack) =>
  selectVideoWords(pack, { level: TOP_BAND, easiest: 0 }).suitable.map((word) => ({
    ...packWord(pack, word),
    id: `${pack.id}:${word.id}`,
  })),
);

/**
 * Within a level, one core word comes first. Then come up to two words from films, if possible from one just watched, and
 * then the other core words.
 */
export const recommendWords = ({ profile, rows, packs, seenCues, fit, now }: Learning): WordRecommendation => {
  const saved = savedSenses(rows);
  const isNew = ({ senseId }: RecommendedWord) => !saved.has(senseId);
  const ofCore = gradedCoreWords().filter(isNew);
  const ofFilms = packs.flatMap(filmWords).filter(isNew);
  const hasNewWords = (level: number) =>
    [...ofCore, ...ofFilms].some(({ wordLevel }) => wordLevel === level) ||
    rows.some(({ fresh, card }) => fresh && reviewedWordLevel(card) === level);
  const { level, baseline, reason, corroborated } = resolveWordLevel({ facts: profile, rows, fit, now, hasNewWords });

  // Words from two levels below the learner's own are long known. They are practised if the learner saves them, but never
  // offered. A climb doesn't move that limit, since the words just below the own level come last.
  const easiest = Math.min(baseline, level) - 1;
  const offered = levelsFrom(level).filter((wordLevel) => wordLevel >= easiest);
  const words = offered.flatMap((wordLevel): RecommendedWord[] => {
    const core = ofCore.filter((word) => word.wordLevel === wordLevel);
    const film = ofFilms
      .filter((word) => word.wordLevel === wordLevel)
      .map((word) => ({ word, seenAt: recentAt(word, word.courseId, seenCues, now) }))
      .sort((one, other) => other.seenAt - one.seenAt || byId(one.word, other.word));
    const atOnce = film[1]?.seenAt ? 2 : 1;
    const ofFilm = film.map(({ word }) => word);
    return [...core.slice(0, 1), ...ofFilm.slice(0, atOnce), ...core, ...ofFilm];
  });
  const dailyNew = corroborated && freshFeedback(fit, now)?.difficulty !== 'hard' ? 5 : 3;
  return { level, easiest, reason, dailyNew, words: firstOfEach(words, ({ senseId }) => senseId) };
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
