// Ties the words of word_packs.txt to the subtitles of their episodes, and writes the table that the app carries.

import { readFileSync, writeFileSync } from 'node:fs';
import { courseId, editionCourse } from '../../server/catalogue/courses';
import type { Episode } from '../../server/catalogue/episode';
import { digest } from '../../server/core/guard';
import { discoveryLevel } from '../../src/catalogue/difficulty';
import { readRows } from '../../src/words/content/rows';
import type { VideoWord, VideoWordPack } from '../../src/words/video_packs';
import { inProject } from '../project';
import { passageOf } from './passages';
import { subtitles } from './speech';

/**
 * Makes a TypeScript module that holds the word packs as one long string. The source is cut at
 * each line beginning with "pack "; a piece's first row names the episode, and each further row is
 * a word. `passageOf` finds the sentences of a word by their numbers, so the episodes must come
 * with timed sentences. The module is written once, after the last pack, so a mistake leaves the
 * old one in place.
 */
const partsOfWord = 15;

const videoWord = (episode: Episode, row: string[]): VideoWord => {
  const [term = '', senseId = '', numbers = '', partOfSpeech = '', level, levelReason = '', contextMeaning = ''] = row;
  // Parts 6 to 9, counted from 0, are the choices of meaning, and the first of them is also
  // `contextMeaning`. The right meaning therefore has to stand first in the row.
  const [
    exampleSentence = '',
    exampleTranslation = '',
    practiceSentence = '',
    practiceTranslation = '',
    usageNote = '',
  ] = row.slice(10);
  // The count is exact, so a part too many is refused as well. The defaults above never reach a
  // pack.
  if (row.length !== partsOfWord) throw new Error(`word_packs.txt: "${term}" of ${episode.id} lacks a part.`);
  const cues = passageOf(episode, numbers);
  // `passageOf` hands back the episode's own sentence objects, which is why `indexOf` can find the
  // first. The index counts from 0: where sentences are numbered from 1 without gaps, "3-4" gives
  // index 2 and count 2.
  return {
    id: senseId,
    term,
    senseId,
    cueIndex: episode.sentences.indexOf(cues[0]!),
    cueCount: cues.length,
    start: cues[0]!.start,
    end: cues.at(-1)!.end,
    sentence: cues.map(({ en }) => en).join(' '),
    translation: cues.map(({ zh }) => zh).join(' '),
    contextMeaning,
    partOfSpeech,
    wordLevel: Number(level),
    levelReason,
    gradeStatus: 'reviewed',
    exampleSentence,
    exampleTranslation,
    usageNote,
    meaningOptions: row.slice(6, 10),
    practiceSentence,
    practiceTranslation,
  };
};

const wordPack = (episode: Episode, rows: string[][]): VideoWordPack => {
  // The subtitles contain the times too, so a moved sentence changes both digests even if its
  // words stay the same.
  const subtitleSha256 = (['en', 'zh'] as const).map((track) => digest(subtitles(episode.sentences, track)));
  return {
    id: `video-words-1:${courseId(episode)}`,
    courseId: courseId(episode),
    title: episode.title,
    channel: episode.programme,
    sourceSystem: episode.source,
    discoveryLevel: episode.source === 'kids' ? 'slow' : discoveryLevel(editionCourse(episode, 0)),
    contentVersion: (episode.source === 'learn' ? 'subtitle-sha256:' : '') + subtitleSha256[0],
    wordGradePolicy: 'sense-word-grade-v1',
    review: { type: 'sample-content', subtitleSha256, recommendationEligible: false },
    words: rows.map((row) => videoWord(episode, row)),
  };
};

/** One line for each word. */
const packTable = (packs: VideoWordPack[]): string => {
  // Breaks the line before each object whose first key is `id`, so `id` must stay first in packs
  // and words. Quotes inside a text are escaped in JSON and cannot match.
  const rows = JSON.stringify(packs).replace(/\{"id"/g, '\n$&');
  // The JSON stands in a template literal, which would use up its backslashes and end at a
  // backtick. With the escapes, reading the literal gives back the same JSON.
  return `// Made by \`npm run content\` from tools/content/word_packs.txt. Being a text, it costs the page nothing until it is read.

export const videoWordPackRows = \`${rows.replace(/[\\`$]/g, '\\$&')}\`;
`;
};

export const makeWordPacks = (episodes: Episode[]): void => {
  const [, ...manuscripts] = readFileSync(inProject('tools/content/word_packs.txt'), 'utf8').split(/^pack /m);
  const packs = manuscripts.map(readRows).map(([heading, ...rows]) => {
    const episode = episodes.find(({ id }) => id === heading?.[0]);
    if (!episode) throw new Error(`word_packs.txt: there is no episode ${heading?.[0]}.`);
    return wordPack(episode, rows);
  });
  writeFileSync(inProject('src/words/content/video_word_packs.ts'), packTable(packs));
};
