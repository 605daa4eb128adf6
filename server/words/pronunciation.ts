// How a word sounds in American English, by the pronouncing dictionary: its phones, its syllables, and the clips that
// the voice can make of them.

import { phoneIds } from '../../src/words/clips';
import type { PronunciationVariant } from '../../src/words/word_card';
import type { ClipOrder } from './clip_maker';
import { findLines } from './sorted_file';

/** Phones as the dictionary writes them: a vowel ends in its stress, 0, 1 or 2. */
type Phones = string[];

// Importing the module would take a third of a second, and its source is a sorted list.
const dictionaryFile = new URL(import.meta.resolve('cmu-pronouncing-dictionary'));
const entryLine = /^ {2}"([^"(]+)(?:\(\d\))?": "([A-Z\d ]+)/;

const symbols = new Map(
  `AH0 ə, ER0 ɚ, IY0 i, UW0 u, AA ɑː, AE æ, AH ʌ, AO ɔː, AW aʊ, AY aɪ, EH e, ER ɝ, EY eɪ, IH ɪ, IY iː, OW oʊ, OY ɔɪ, UH ʊ,
  UW uː, B b, CH tʃ, D d, DH ð, F f, G g, HH h, JH dʒ, K k, L l, M m, N n, NG ŋ, P p, R r, S s, SH ʃ, T t, TH θ, V v,
  W w, Y j, Z z, ZH ʒ`
    .split(/,\s+/)
    .map((pair) => pair.split(' ') as [string, string]),
);

const stressMarks: Record<string, string> = { 1: 'ˈ', 2: 'ˌ' };

/** The consonants that an English syllable can begin with. */
const onset =
  /^(?:(?!NG)\w+|(?:S )?[PTK] R|[BDGF] R|[TS]H R|(?:S )?P L|[BKGFS] L|(?:S )?K W|[TDGS] W|(?:S )?[PK] Y|[BGFVM] Y|HH Y|S [PTKMN])?$/;

/** Sounds that cannot be heard without a vowel after them. Teachers add a weak one too. */
const needsVowel = /^(?:[PBTDKGWY]|CH|JH|HH)$/;

const isVowel = (phone: string) => /\d/.test(phone);

const symbolOf = (phone: string): string => symbols.get(phone) ?? symbols.get(phone.slice(0, -1))!;

/** Each syllable takes as many of the consonants before its vowel as a word could begin with. */
const syllablesOf = (phones: Phones): Phones[] => {
  const vowels = phones.flatMap((phone, index) => (isVowel(phone) ? [index] : []));
  const starts = vowels.map((vowel, index) => {
    if (index === 0) return 0;
    let start = vowels[index - 1]! + 1;
    while (!onset.test(phones.slice(start, vowel).join(' '))) start += 1;
    return start;
  });
  return starts.map((start, index) => phones.slice(start, starts[index + 1]));
};

/** Two words of one spelling. The further readings of other words are mere accents and weak forms. */
const twoWords = new Set(
  `bow close conduct content contract contrast desert estimate excuse import increase lead live lives minute
  object perfect permit present produce progress project protest read record refuse separate subject suspect tear tears
  use wind winds wound`.split(/\s+/),
);

/** The dictionary's first reading of these is not the usual one. */
const usuallySecond = new Set(['and', 'extraordinary', 'putting', 'really']);

const readingsOf = (word: string): Phones[] => {
  const readings = findLines(dictionaryFile, (line) => entryLine.exec(line)?.[1] ?? '', word)
    .map((line) => entryLine.exec(line)![2]!.trim().split(' '))
    .filter((phones) => phones.some(isVowel));
  return readings.slice(usuallySecond.has(word) ? 1 : 0).slice(0, twoWords.has(word) ? 2 : 1);
};

const letterAt = (index: number) => String.fromCharCode(97 + index);

const indexOfLetter = (letter: string) => letter.charCodeAt(0) - 97;

/** A clip id has room for letters only: the word's, then one for its reading and one for the place of an apostrophe. */
const clipIdOf = (word: string, reading: number): string => {
  const apostrophe = word.indexOf("'");
  return `${word.replace("'", '')}-${letterAt(reading)}${apostrophe < 0 ? '' : letterAt(apostrophe)}`;
};

const variantOf = (word: string, phones: Phones, reading: number): PronunciationVariant => {
  const parts = syllablesOf(phones);
  const syllables = parts.map((part) => ({
    ipa: part.map(symbolOf).join(''),
    stress: (parts.length > 1 && stressMarks[part.find(isVowel)!.at(-1)!]) || '',
  }));
  const ipa = `/${syllables.map(({ stress, ipa: sounds }) => stress + sounds).join('')}/`;
  return { accent: 'us', ipa, phones: phones.map(symbolOf), syllables, audio: clipIdOf(word, reading) };
};

/** `word` is in lower case. The voice is American, so there is no British variant. */
export const pronunciationOf = (word: string): PronunciationVariant[] =>
  /^[a-z]+(?:'[a-z]+)?$/.test(word) ? readingsOf(word).map((phones, index) => variantOf(word, phones, index)) : [];

const phoneClip = (index: number): ClipOrder | undefined => {
  const [phone] = [...symbols].find(([, symbol]) => symbol === phoneIds[index]) ?? [];
  if (!phone) return undefined;
  if (needsVowel.test(phone)) return { phones: [phone, 'AH0'] };
  if (/^[AEIOU]/.test(phone)) return { middleOf: ['HH', isVowel(phone) ? phone : `${phone}1`, 'D'] };
  return { middleOf: ['AH0', phone, 'AH1'] };
};

/** What to speak for a clip's name. Nothing unless the name stands for a word of the dictionary or for a phone. */
export const clipOrderOf = (name: string): ClipOrder | undefined => {
  const [, phone] = /^us-phone-(\d\d?)$/.exec(name) ?? [];
  if (phone) return phoneClip(Number(phone));
  const [, letters, reading, apostrophe, syllable] = /^us-([a-z]+)-([ab])([a-z])?(?:-([1-9]\d?))?$/.exec(name) ?? [];
  if (!letters || !reading) return undefined;
  const cut = indexOfLetter(apostrophe ?? '');
  const word = apostrophe ? `${letters.slice(0, cut)}'${letters.slice(cut)}` : letters;
  const phones = readingsOf(word)[indexOfLetter(reading)];
  if (!phones) return undefined;
  const syllables = syllablesOf(phones);
  // From letters the voice finds the better melody for a long word, but it cannot choose between two readings.
  if (!syllable) return syllables.length > 1 && !twoWords.has(word) ? { text: word } : { phones };
  const part = syllables[Number(syllable) - 1];
  return part && { phones: part };
};
