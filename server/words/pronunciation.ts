// The American pronunciation of a word, from the pronouncing dictionary: its phones, its syllables, and the clips that
// the voice can make.

import { phoneIds } from '../../src/words/clips';
import type { PronunciationVariant } from '../../src/words/word_card';
import type { ClipOrder } from './clip_maker';
import { readingAt, readingsOf, type Phones } from './readings';

const symbols = new Map(
  `AH0 ə, ER0 ɚ, IY0 i, UW0 u, AA ɑː, AE æ, AH ʌ, AO ɔː, AW aʊ, AY aɪ, EH e, ER ɝ, EY eɪ, IH ɪ, IY iː, OW oʊ, OY ɔɪ, UH ʊ,
  UW uː, B b, CH tʃ, D d, DH ð, F f, G g, HH h, JH dʒ, K k, L l, M m, N n, NG ŋ, P p, R r, S s, SH ʃ, T t, TH θ, V v,
  W w, Y j, Z z, ZH ʒ`
    .split(/,\s+/)
    .map((pair) => pair.split(' ') as [string, string]),
);

/** Compounds with the main stress on their first part. */
const frontStressed = new Set('baseball everyday lifelong somewhat widespread'.split(' '));

/**
 * A word has one main stress, and may have a second one before it, as in "engineer". Directly before it, only the first
 * part of a compound such as "outside" has one. The dictionary marks that as a main stress.
 */
const stressesOf = (word: string, syllables: Phones[]): string[] => {
  const levels = syllables.map((phones) => phones.find(isVowel)!.at(-1)!);
  const main = frontStressed.has(word) ? levels.indexOf('1') : levels.lastIndexOf('1');
  return levels.map((level, index) => {
    if (syllables.length === 1 || level === '0' || index > main) return '';
    if (index === main) return 'ˈ';
    return index < main - 1 || level === '1' ? 'ˌ' : '';
  });
};

/** The consonants that an English syllable can begin with. */
const onset =
  /^(?:(?!NG)\w+|(?:S )?[PTK] R|[BDGF] R|[TS]H R|(?:S )?P L|[BKGFS] L|(?:S )?K W|[TDGS] W|(?:S )?[PK] Y|[BGFVM] Y|HH Y|S [PTKMN])?$/;

/** Sounds that cannot be heard without a vowel. Like teachers, the voice adds a weak one. */
const needsVowel = /^(?:[PBTDKGWY]|CH|JH|HH)$/;

const isVowel = (phone: string) => /\d/.test(phone);

const symbolOf = (phone: string): string => symbols.get(phone) ?? symbols.get(phone.slice(0, -1))!;

/** A syllable begins with as many of the consonants before its vowel as a word could begin with. */
const syllablesOf = (phones: Phones): Phones[] => {
  const vowels = phones.flatMap((phone, index) => (isVowel(phone) ? [index] : []));
  const starts = vowels.map((vowel, index) => {
    if (index === 0) return 0;
    let start = vowels[index - 1]! + 1;
    // "whereas" is divided after "where".
    if (/^EH\d R \w+1/.test(phones.slice(start - 1, vowel + 1).join(' '))) return vowel;
    while (!onset.test(phones.slice(start, vowel).join(' '))) start += 1;
    return start;
  });
  return starts.map((start, index) => phones.slice(start, starts[index + 1]));
};

const letterAt = (index: number) => String.fromCharCode(97 + index);

const indexOfLetter = (letter: string) => letter.charCodeAt(0) - 97;

/** Marks the name of a phrase's clip. In the name of a word's clip, the place of the reading stands there. */
const phraseMark = 'p';

/**
 * A clip id may only have letters: those of the term, one for the reading, and one for the place of each apostrophe or
 * blank.
 */
const clipIdOf = (term: string, reading: string): string => {
  const parts = term.split(/['\s-]/);
  const places = parts.slice(1).map((_part, index) => letterAt(parts.slice(0, index + 1).join('').length));
  return `${parts.join('')}-${reading}${places.join('')}`;
};

interface SpokenWord {
  phones: Phones;
  syllables: Phones[];
  stresses: string[];
}

const spokenWord = (word: string, phones: Phones): SpokenWord => {
  const syllables = syllablesOf(phones);
  return { phones, syllables, stresses: stressesOf(word, syllables) };
};

const variantOf = (words: SpokenWord[], audio: string, sense?: string): PronunciationVariant => {
  const written = words.map(({ syllables, stresses }) =>
    syllables.map((phones, index) => ({ ipa: phones.map(symbolOf).join(''), stress: stresses[index]! })),
  );
  const ipas = written.map((syllables) => syllables.map(({ stress, ipa }) => stress + ipa).join(''));
  const phones = words.flatMap((word) => word.phones.map(symbolOf));
  return { accent: 'us', sense, ipa: `/${ipas.join(' ')}/`, phones, syllables: written.flat(), audio };
};

/** Phrases with the less useful one of two words that have the same spelling. */
const withOtherWord = new Set(['bow tie', 'close friend', 'live stream', 'tear up', 'wind up', 'wound up']);

const usualWords = (phrase: string): SpokenWord[] | undefined => {
  const words = phrase.split(/[\s-]/).map((word) => {
    const [usual, other] = readingsOf(word);
    const reading = withOtherWord.has(phrase) ? (other ?? usual) : usual;
    return reading && spokenWord(word, reading.phones);
  });
  return words.every((word) => word !== undefined) ? words : undefined;
};

/** `term` is in lower case. There is no British variant, because the voice is American. */
export const pronunciationOf = (term: string): PronunciationVariant[] => {
  if (/^[a-z]+(?:'[a-z]+)?$/.test(term)) {
    return readingsOf(term).map(({ place, sense, phones }) =>
      variantOf([spokenWord(term, phones)], clipIdOf(term, letterAt(place)), sense),
    );
  }
  const words = /^[a-z]+(?:[ -][a-z]+)+$/.test(term) ? usualWords(term) : undefined;
  return words ? [variantOf(words, clipIdOf(term, phraseMark))] : [];
};

/** All cards show the accent of the voice. The built-in tables and the open dictionary have the British one. */
export const phoneticOf = (variants: PronunciationVariant[]): string | undefined =>
  variants.map(({ ipa }) => ipa).join(' ') || undefined;

const phoneClip = (index: number): ClipOrder | undefined => {
  const [phone] = [...symbols].find(([, symbol]) => symbol === phoneIds[index]) ?? [];
  if (!phone) return undefined;
  if (needsVowel.test(phone)) return { phones: [phone, 'AH0'] };
  if (/^[AEIOU]/.test(phone)) return { middleOf: ['HH', isVowel(phone) ? phone : `${phone}1`, 'D'] };
  return { middleOf: ['AH0', phone, 'AH1'] };
};

/**
 * The text or phones for a clip's name. Undefined unless the name stands for words of the dictionary or for a phone.
 */
export const clipOrderOf = (name: string): ClipOrder | undefined => {
  const [, phone] = /^us-phone-(\d\d?)$/.exec(name) ?? [];
  if (phone) return phoneClip(Number(phone));
  const [, letters, reading, marks, syllable] = /^us-([a-z]+)-([a-dp])([a-z]*)(?:-([1-9]\d?))?$/.exec(name) ?? [];
  if (!letters || !reading || marks === undefined) return undefined;
  const places = [0, ...Array.from(marks, indexOfLetter)];
  const isPhrase = reading === phraseMark;
  const term = places.map((place, index) => letters.slice(place, places[index + 1])).join(isPhrase ? ' ' : "'");
  const phones = isPhrase ? undefined : readingAt(term, indexOfLetter(reading));
  const words = isPhrase ? usualWords(term) : phones && [spokenWord(term, phones)];
  if (!words) return undefined;
  const syllables = words.flatMap((word) => word.syllables);
  if (syllable) {
    const part = syllables[Number(syllable) - 1];
    return part && { phones: part };
  }
  // If a word has two readings, the voice may choose the melody of the other one.
  const hasMelody = syllables.length > 1 && (isPhrase || readingsOf(term).length === 1);
  return { phones: words.flatMap((word) => word.phones), word: hasMelody ? term : undefined };
};
