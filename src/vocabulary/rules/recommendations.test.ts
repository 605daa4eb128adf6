/*
 * Tests the starting level, the order and completeness of the word offers, and the meaning picked
 * for teaching, against the authored core words and film packs. Each case hands `recommend` only
 * the facts that differ from a learner without any. Profiles and assessments come from `reported`
 * and `assessed`, practice from answer histories such as `failing` and `firm`, turned into rows by
 * `words` or `allOf`. Times count back from NOW, which is also passed in as the present, so the
 * age limits are met or missed exactly.
 */
import { expect, test } from 'vitest';
import type { WordFit } from '../../accounts/journal/word_values';
import { readLearnerProfileReply } from '../../accounts/profile/learner_profile';
import { videoWordPacks } from '../../words/video_packs';
import { coreWords } from '../../words/content/core_words';
import type { WordCard } from '../../words/word_card';
import { answered, cardOf, DAY, NOW, rowOf } from '../test_words';
import { recommendWords, teachingRow } from './recommendations';
import { packWord, reviewedWordLevel } from './word_level';
import type { WordMemory } from './word_memory';

type Learning = Parameters<typeof recommendWords>[0];

/**
 * The spread comes last, so a case can replace any default, even the packs.
 */
const recommend = (learning: Partial<Learning>) =>
  recommendWords({ rows: [], packs: videoWordPacks(), seenCues: [], now: NOW, ...learning });

const reported = (englishLevel: string) => readLearnerProfileReply({ profile: { englishLevel } });
/**
 * The default of 8 valid answers is enough for an assessment to count. The table passes 7 for
 * listening to fall back to the self-report.
 */
const domain = (practiceBand: number, valid = 8) => ({
  evidenceStatus: 'repeated-task-evidence',
  practiceBand,
  valid,
  correct: 6,
});
/**
 * The profile also reports "summit", which leads to level 3. An accepted assessment therefore
 * shows as level 2, and a rejected one as level 3 with the self-report's reason.
 */
const assessed = (result: object, at = NOW) =>
  readLearnerProfileReply({
    profile: { englishLevel: 'summit' },
    latestCompletedAssessment: { id: 'a', completedAt: new Date(at).toISOString(), result },
  });
/**
 * The weaker domain decides: the lower of 2 and 3 gives level 2.
 */
const measured = { domains: { listening: domain(2), reading: domain(3) } };
/**
 * The latest result lacks coverage, so the level has to come from the retained one, and the reason
 * has to give the retained one's day.
 */
const retained = {
  domains: { listening: { coverageStatus: 'incomplete-band-coverage' } },
  retainedRecommendation: { id: 'b', completedAt: '2026-01-05T08:00:00Z', result: measured },
};

const fit = (difficulty: WordFit['difficulty'], level: number, daysAgo = 1): WordFit => ({
  version: 1,
  difficulty,
  level,
  at: NOW - daysAgo * DAY,
});
/**
 * The due time is part of the term, so groups whose memories fall due at different times don't
 * share words. Level 3 is where the "summit" learner starts.
 */
const words = (count: number, value: WordMemory, wordLevel = 3) =>
  Array.from({ length: count }, (_, index) => rowOf(cardOf(`w${value.dueAt}-${index}`, { wordLevel }), value));
/**
 * Three wrong answers over two days meet the rule for a failing skill: 3 attempts, 2 failures and
 * a day between first and last. With `daysAgo` 30 the last one is 31 days old, past the 30 days
 * that count.
 */
const failing = (daysAgo = 0) =>
  answered(...[3, 2, 1].map((ago) => ({ at: NOW - (ago + daysAgo) * DAY, correct: false })));
/**
 * The gaps of 2, 4 and 8 days outlast the ladder's intervals of 1, 3 and 7, so a repeat can find
 * its skill due and climb. Listening is included because a word without a listening skill doesn't
 * count towards a higher level.
 */
const firm = answered(
  ...[27, 25, 21, 13].flatMap((ago) => [
    { at: NOW - ago * DAY, mode: 'listening' as const },
    { at: NOW - (ago - 1) * DAY },
  ]),
);
/** The answers of a learner who need not spell. The word has settled half a year ago. */
const known = answered(
  ...[200, 199, 196, 189].flatMap((ago) =>
    (['meaning', 'audio'] as const).map((mode) => ({ at: NOW - ago * DAY, mode })),
  ),
);
const summit = reported('summit');

const authored: WordCard[] = [...coreWords(), ...videoWordPacks().flatMap((pack) => pack.words)];
/**
 * Saves a whole level under the authored sense ids, so that no new word of it is left. That is the
 * other way to rise, besides the feedback "easy".
 */
const allOf = (wordLevel: number, value: WordMemory) =>
  authored
    .filter((word) => word.wordLevel === wordLevel)
    .map(({ term = '', senseId }) => rowOf(cardOf(term, { id: senseId, senseId, wordLevel }), value));

// The columns are the facts, the level, a part of the reason and the daily number. "Hard" lowers
// the level by one at most: far below level 3 it still gives 2. With "easy" at level 1, five firm
// words of level 0 first open level 1, and the feedback then lifts the learner to 2. Three weak
// words beside five firm ones take the risen level 4 back to 3.
test.for<[string, Partial<Learning>, number, string, number]>([
  ['nothing known', {}, 0, '3 个基础词试起', 3],
  ['a beginner', { profile: reported('beginner') }, 0, '初学基础', 3],
  ['a self-report', { profile: summit }, 3, '自报基础试学 L3', 3],
  ['an assessment', { profile: assessed(measured) }, 2, '先从 L2 词义开始', 5],
  ['an earlier assessment', { profile: assessed(retained) }, 2, '仍按 2026-01-05 的', 5],
  [
    'too few answers',
    { profile: assessed({ domains: { listening: domain(1, 7), reading: domain(1) } }) },
    3,
    '自报',
    3,
  ],
  ['an assessment of tomorrow', { profile: assessed(measured, NOW + DAY) }, 3, '自报', 3],
  ['"hard" above the level', { profile: assessed(measured), fit: fit('hard', 3) }, 2, '新词暂从 L2', 3],
  ['"hard" far below it', { profile: summit, fit: fit('hard', 0) }, 2, '新词暂从 L2', 3],
  ['"hard" eight days ago', { profile: summit, fit: fit('hard', 3, 8) }, 3, '自报', 3],
  ['"easy" alone', { profile: summit, fit: fit('easy', 3) }, 3, '自报', 3],
  ['"easy" and five firm words', { profile: summit, fit: fit('easy', 3), rows: words(5, firm) }, 4, '高一档', 3],
  ['five firm words alone', { profile: summit, rows: words(5, firm) }, 3, '自报', 3],
  ['five firm words, the last new ones', { profile: summit, rows: allOf(3, firm) }, 4, '高一档', 3],
  [
    'the last new words of a level, not yet firm',
    { profile: summit, rows: allOf(3, answered({ at: NOW })) },
    3,
    '自报',
    3,
  ],
  [
    '"easy" at the level that firm words have opened',
    { fit: fit('easy', 1), rows: words(5, known, 0) },
    2,
    '高一档',
    3,
  ],
  ['a level after the other', { rows: [...allOf(0, known), ...allOf(1, known)] }, 2, '高一档', 3],
  [
    'three weak words beside those',
    { profile: summit, fit: fit('easy', 3), rows: [...words(5, firm), ...words(3, failing())] },
    3,
    '暂降一档',
    3,
  ],
  ['weak words of last month', { profile: summit, rows: words(3, failing(30)) }, 3, '自报', 3],
  ['weak words below the level', { profile: summit, rows: words(3, failing(), 2) }, 3, '自报', 3],
])('the level after %s', ([, learning, level, reason, dailyNew]) => {
  // The reason tells apart paths that end at the same level, such as a plain self-report of 3 and
  // a rise to 4 that was taken back.
  expect(recommend(learning)).toMatchObject({ level, dailyNew, reason: expect.stringContaining(reason) });
});

const pack = videoWordPacks()[0]!;
const filmWord = pack.words[0]!;
const { courseId } = pack;
const { term, start, end, cueIndex, sentence } = filmWord;
/**
 * The first case below gives this word a false level of 4, which only proves something while its
 * authored level is another.
 */
const coreWord = coreWords()[20]!;

// The authored level wins over the card's own. A known id with a foreign term gives no level at
// all, a card without ids is found by its line, and a start that is off by 1 exceeds the allowed
// 0.02.
test.for<[string, WordCard, number | undefined]>([
  ['a core word', { ...coreWord, wordLevel: 4 }, coreWord.wordLevel],
  ['another term with its id', { ...coreWord, term: 'tide' }, undefined],
  ["a pack word's line", { term, sources: [{ courseId, start, cueIndex, sentence }] }, filmWord.wordLevel],
  ['another line', { term, courseId, start: start + 1, cueIndex, sentence }, undefined],
  ['an estimate', cardOf('tide', { wordLevel: 3 }), 3],
])('the level of a card of %s', ([, card, level]) => {
  expect(reviewedWordLevel(card)).toBe(level);
});

test('a film word that was just watched follows the first core word, and not after a month', () => {
  const seenAfter = (daysAgo: number) => {
    // One cue with the word's own times and text only counts as watched if the word's sentence is
    // a single cue.
    const seenCues = [{ courseId, start, end, cueIndex, sentence, at: NOW - daysAgo * DAY }];
    // Place 1 is the first film word, since one core word opens the level. The film word must be
    // of level 0, where a beginner starts.
    return recommend({ profile: reported('beginner'), seenCues }).words[1]?.senseId;
  };
  expect(seenAfter(1)).toBe(filmWord.senseId);
  // Without a recent cue, film words are sorted by id, so the test needs another one to come
  // first.
  expect(seenAfter(31)).not.toBe(filmWord.senseId);
});

test.for([
  ['beginner', [0, 1, 2, 3, 4]],
  ['intermediate', [2, 3, 4, 1]],
  ['summit', [3, 4, 2]],
] as const)('day after day, the %s level is offered every sense of the levels %j once', ([englishLevel, levels]) => {
  const saved: WordCard[] = [];
  // The saved words count as settled, so the level climbs once its words run out. The easiest
  // level still stays one below the reported one, which is why "summit" ends with level 2 and
  // never gets to 1.
  const offer = () =>
    recommend({ profile: reported(englishLevel), rows: saved.map((card) => rowOf(card, known)) }).words;
  // The loop only ends because saved senses drop out of the next offer.
  for (let words = offer(); words.length > 0; words = offer()) saved.push(...words.slice(0, 5));
  const suitable = authored.filter(({ wordLevel }) => levels.some((level) => level === wordLevel));
  const senses = new Set(suitable.map(({ senseId }) => senseId));
  // Equal sets show that no sense is missing, and the equal count that none was offered twice.
  expect([new Set(saved.map(({ senseId }) => senseId)), saved.length]).toEqual([senses, senses.size]);
  // A set keeps the order of insertion, so this compares the order in which the levels first came
  // up.
  expect([...new Set(saved.map(({ wordLevel }) => wordLevel))]).toEqual(levels);
});

test("the learner's meaning is taught before the film's, and a starter gloss before the dictionary's", () => {
  const basicMeaning = 'n. 很多词义';
  const inFilm = rowOf({ ...packWord(pack, filmWord), basicMeaning });
  const ownMeaning = { ...inFilm, note: { ...inFilm.note, meaning: '我的' } };
  // From the second row on, each lacks what decided the one before: the learner's note, then the
  // film, then the missing course that lets a starter gloss apply. "Cat" also shows that glosses
  // are looked up in lower case.
  const rows = [
    ownMeaning,
    inFilm,
    rowOf(cardOf('Cat', { basicMeaning })),
    rowOf(cardOf('cat', { basicMeaning, courseId })),
  ];
  expect(rows.map((row) => teachingRow(row).meaning)).toEqual(['我的', filmWord.contextMeaning, '猫', basicMeaning]);
});
