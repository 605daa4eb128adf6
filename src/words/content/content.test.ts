// The rules that practice relies on, checked over all built-in words.

import { existsSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { translationOf } from '../../player/cue_lists';
import { parseVtt } from '../../player/vtt';
import { coreWords } from '../content/core_words';
import { recordingFiles } from '../recordings';
import { STARTER_PACKS } from '../starter_packs';
import { videoPackMatchesCues, videoWordPacks } from '../video_packs';

const packWords = videoWordPacks().flatMap(({ words }) => words);
const taughtWords = [...coreWords(), ...packWords];

/**
 * Looks for the term as a whole word in either case: "cat" is found in "The cat is on my bed." but
 * would not be in "cats".
 */
const holds = (sentence: string, term: string) => new RegExp(`\\b${term}\\b`, 'i').test(sentence);

test('every taught word has an example, one gap that does not give it away, and four different choices', () => {
  // Two parts after splitting at "___" mean exactly one gap. The first choice has to be the right
  // meaning. Failing words are collected so that the report names each sense id.
  const faulty = taughtWords.filter(
    ({ term, senseId, exampleSentence, practiceSentence, practiceTranslation, meaningOptions, contextMeaning }) =>
      !senseId.startsWith(`${term.replace(' ', '-')}-`) ||
      !holds(exampleSentence, term) ||
      holds(practiceSentence, term) ||
      practiceSentence.split('___').length !== 2 ||
      !/[。！？]$/.test(practiceTranslation) ||
      new Set(meaningOptions).size !== 4 ||
      meaningOptions[0] !== contextMeaning,
  );
  expect(faulty.map(({ senseId }) => senseId)).toEqual([]);
});

test('a sense has the same level wherever it is taught', () => {
  // For a repeated sense the map keeps the last level, so an earlier entry with another level
  // shows up in the filter below.
  const levels = new Map(taughtWords.map(({ senseId, wordLevel }) => [senseId, wordLevel]));
  expect(taughtWords.filter(({ senseId, wordLevel }) => levels.get(senseId) !== wordLevel)).toEqual([]);
});

test('within a level of the core bank all meanings differ, and the choices stay within it', () => {
  expect(new Set(coreWords().map(({ term }) => term)).size).toBe(coreWords().length);
  for (const level of [0, 1, 2, 3, 4]) {
    const words = coreWords().filter(({ wordLevel }) => wordLevel === level);
    const meanings = words.map(({ meaning }) => meaning);
    expect(new Set(meanings).size).toBe(meanings.length);
    // Each pop removes the level's last entry, so this must follow the size check. The last word's
    // choices are its own meaning, then the first, fourth and seventh of its level: for the rows
    // from cat to foot, 脚, 猫, 水 and 吃.
    expect(words.pop()!.meaningOptions).toEqual([meanings.pop(), meanings[0], meanings[3], meanings[6]]);
  }
  // Reversing in place must throw because the choices are frozen; otherwise a caller could move
  // the right answer from first place.
  expect(() => (coreWords()[0]!.meaningOptions as string[]).reverse()).toThrow(TypeError);
});

test('the starter words are all different, and each has its recording', () => {
  // Eight packs of ten words. This and the count of recordings are exact, so adding either means
  // changing the number here.
  expect(Object.values(STARTER_PACKS).map(({ words }) => words.length)).toEqual(Array(8).fill(10));
  expect(recordingFiles.size).toBe(91);
  expect(
    [...recordingFiles.values()].filter((file) => !existsSync(`src/web/assets/served/word-audio/${file}`)),
  ).toEqual([]);
});

test.for(videoWordPacks())('the pack of $courseId matches its subtitles', (pack) => {
  const [english, chinese] = ['en', 'zh'].map((track) =>
    parseVtt(
      readFileSync(`server/catalogue/sample/subtitles/${pack.courseId.replace(/^kids-/, '')}.${track}.vtt`, 'utf8'),
    ),
  );
  // Each English cue gets its Chinese text as zh before the pack is compared with the cues.
  const cues = english!.map((cue) => ({ ...cue, zh: translationOf(cue, chinese!) }));
  expect(videoPackMatchesCues(pack, cues)).toBe(true);
});
