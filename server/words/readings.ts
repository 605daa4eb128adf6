// The American readings of a word, from the pronouncing dictionary. That was made for machines, so its readings are
// selected and corrected here, as a dictionary for learners has them.

import { findLines } from './sorted_file';

/** Phones as the dictionary writes them: a vowel ends in its stress, 0, 1 or 2. */
export type Phones = string[];

export interface Reading {
  /** The place among the dictionary's readings of the word. Part of clip names, so it never changes. */
  place: number;
  /** Says which of two words with the same spelling this is. */
  sense?: string;
  phones: Phones;
}

// The source is a sorted list that can be searched. Importing the module would take a third of a second.
const dictionaryFile = new URL(import.meta.resolve('cmu-pronouncing-dictionary'));
const entryLine = /^ {2}"([^"(]+)(?:\(\d\))?": "([A-Z\d ]+)/;

const tableOf = (rows: string): Map<string, string> =>
  new Map(rows.split(/,\s+/).map((row) => [row.slice(0, row.indexOf(' ')), row.slice(row.indexOf(' ') + 1)]));

/** Two words with the same spelling: the places of their readings, the more useful word first, and a hint to each. */
const twoWords = tableOf(
  `associate 1 动词 0 名词, associates 1 动词 0 名词, bow 0 鞠躬 1 弓, close 1 关上 0 近的, conduct 1 动词 0 名词,
  content 0 内容 1 满意的, contract 0 名词 1 动词, contrast 0 名词 1 动词, desert 0 沙漠 1 抛弃, estimate 1 动词 0 名词,
  excuse 1 动词 0 名词, graduate 3 动词 0 名词, import 0 动词 1 名词, increase 0 动词 1 名词, lead 1 带领 0 铅,
  live 1 居住 0 现场的, lives 1 生命 0 居住, object 0 物体 1 反对, perfect 1 形容词 0 动词, permit 0 动词 1 名词,
  polish 0 擦亮 1 波兰的, present 0 礼物 1 赠送, produce 0 动词 1 名词, progress 0 名词 1 动词, project 0 名词 1 动词,
  protest 0 名词 1 动词, read 1 原形 0 过去式, record 1 名词 0 动词, refuse 0 拒绝 1 垃圾, separate 1 形容词 0 动词,
  subject 1 名词 0 动词, suspect 0 动词 1 名词, tear 1 眼泪 0 撕破, tears 1 眼泪 0 撕破, use 1 动词 0 名词, uses 2 动词 0 名词,
  wind 1 风 0 缠绕, winds 0 风 1 缠绕, wound 1 伤口 0 缠绕`,
);

/** Words for which the dictionary's second reading is the usual one. */
const usuallySecond = new Set(
  `accent address africa and arithmetic audience august awesome awful awkward boss bought buffet camera caught cause
  caused causes causing caution chalk coffee combine concrete convert cost costs costume cough coughing decade
  difference different discount escort essay essays every exploit extraordinary friday general generally history impact
  monday natural naturally peanut preference president putting really recall recalls reference refund restaurant soft
  sometimes thirty tuesday update upgrade wednesday`.split(/\s+/),
);

/** Single words that the dictionary lacks or has with another reading. A compound has two main stresses. */
const corrected = tableOf(
  `ai EY1 AY1, astronaut AE1 S T R AH0 N AO2 T, bathtub B AE1 TH T AH2 B, chalkboard CH AO1 K B AO2 R D,
  circulation S ER2 K Y AH0 L EY1 SH AH0 N, couplet K AH1 P L IH0 T, crosswalk K R AO1 S W AO2 K,
  duration D UH0 R EY1 SH AH0 N, earache IH1 R EY2 K, emoji IH0 M OW1 JH IY0, fallen F AO1 L AH0 N,
  governmental G AH2 V ER0 N M EH1 N T AH0 L, headteacher HH EH2 D T IY1 CH ER0, highlighter HH AY1 L AY2 T ER0,
  hoodie HH UH1 D IY0, hummed HH AH1 M D, id AY1 D IY1, inside IH1 N S AY1 D, kilometre K IH0 L AA1 M IH0 T ER0,
  kilometres K IH0 L AA1 M IH0 T ER0 Z, kungfu K AH2 NG F UW1, leant L EH1 N T, maths M AE1 TH S, minute M IH1 N IH0 T,
  minutes M IH1 N IH0 T S, mooncake M UW1 N K EY2 K, pe P IY1 IY1, personal P ER1 S AH0 N AH0 L,
  practising P R AE1 K T IH0 S IH0 NG, product P R AA1 D AH2 K T, products P R AA1 D AH2 K T S, raw R AO1,
  refugee R EH2 F Y UW0 JH IY1, rustled R AH1 S AH0 L D, saturday S AE1 T ER0 D EY2, schoolbag S K UW1 L B AE2 G,
  spelt S P EH1 L T, spoilt S P OY1 L T, stomachache S T AH1 M AH0 K EY2 K, toothache T UW1 TH EY2 K,
  toothbrush T UW1 TH B R AH2 SH, un Y UW1 EH1 N, unite Y UW0 N AY1 T, violin V AY2 AH0 L IH1 N, whereas W EH1 R AE1 Z,
  whiteboard W AY1 T B AO2 R D`,
);

/** British endings, and their form in the dictionary. */
const americanEndings: [RegExp, string][] = [
  [/([iy])s(?=e[ds]?$|ing$|er$|ation$)/, '$1z'],
  [/our(?=s?$|able$|er$|ful$|ing$)/, 'or'],
  [/tre(?=s?$)/, 'ter'],
  [/ence(?=s?$)/, 'ense'],
  [/ll(?=ed$|er$|ing$|ery$)/, 'l'],
];

/** A weak vowel before these sounds, except in words such as "quiet" and "secret". */
const weakBefore = (next: string) => new RegExp(`(?<=1 .*[A-Z] )(?<![A-Z] R )AH0 (?=${next})`, 'g');

/** For words with this spelling, the written phones are replaced by the spoken ones. The rules are applied in order. */
const rules: [spelling: RegExp, written: RegExp, spoken: string][] = [
  // "around", "here", "poor", "reality", "probably", "usual"
  [/r/, /ER0 (?=[AEIOU])/g, 'AH0 R '],
  [/r/, /IY(\d) R\b/g, 'IH$1 R'],
  [/r/, /UW(\d) R\b/g, 'UH$1 R'],
  [/[eiu]/, /(IY|UW)2 (?=\w+[01])/g, '$10 '],
  [/y|ie|ee/, /(?<=1 .*)IY2(?= [DZ]$|$)/, 'IY0'],
  [/u/, /(?<=1 .*)AH0 W (?=[AEI]H0)/, 'UW0 '],
  // The vowel of "ship", where the dictionary often has /ə/: "boxes", "lifted", "market", "village", "difficult", "office",
  // "engine", "slowest", "remember".
  [/es$/, weakBefore('Z$'), 'IH0 '],
  [/[ei]d/, weakBefore('D'), 'IH0 '],
  [/[ei]t/, weakBefore('T(?! IY)'), 'IH0 '],
  [/[aei]d?g/, /(?<=1 .*)AH0 (?=JH)/g, 'IH0 '],
  [/ic/, weakBefore('K'), 'IH0 '],
  [/i[cs]e?[sd]?$/, weakBefore('S'), 'IH0 '],
  [/(?:[bfghmu]ine?|tchen|chicken|women)[sd]?$/, weakBefore('N'), 'IH0 '],
  [/[ei]st/, /(?<=1 .*)(?<![A-Z] R )AH0 (?=S T)/, 'IH0 '],
  [
    /^(?:be|de|pre|re(?!build|cycl|pay|struct|tell|write)|se)/,
    /^(P R|[BDRS]) (?:AH0|IY[02])(?= (?:[A-Z]+ )+\w+1)/,
    '$1 IH0',
  ],
  // "umbrella", "marry", "fifteen", "overcome"
  [/^u[mnp](?!on)/, /^AH0/, 'AH2'],
  [/arr|^(?:com)?(?:char|mar|par)[ai]|[dl]arity/, /EH(\d) R/, 'AE$1 R'],
  [/teen(?:th)?$/, /\d/, '1'],
  [/^(?:over|under)(?:ca?o?me|look|mine|t[ao]o?k|turn)/, /1(?<between>.*)2/, '2$<between>1'],
];

const tidied = (word: string, written: string): Phones =>
  rules
    .reduce((phones, [spelling, from, to]) => (spelling.test(word) ? phones.replace(from, to) : phones), written)
    .split(' ');

const writtenReadings = (word: string): string[] => {
  const american = americanEndings.reduce((spelled, [british, ending]) => spelled.replace(british, ending), word);
  const linesOf = (spelled: string) =>
    findLines(dictionaryFile, (line) => entryLine.exec(line)?.[1] ?? '', spelled).flatMap(
      (line) => entryLine.exec(line)?.[2]?.trim() ?? [],
    );
  const written = linesOf(word);
  return written.length > 0 || american === word ? written : linesOf(american);
};

const phonesAt = (word: string, written: string[], place: number): Phones | undefined => {
  const text = (place === 0 && corrected.get(word)) || written[place];
  return text && /\d/.test(text) ? tidied(word, text) : undefined;
};

/** Also finds readings that cards no longer show. */
export const readingAt = (word: string, place: number): Phones | undefined =>
  phonesAt(word, writtenReadings(word), place);

/** `word` is in lower case. Both readings if there are two words with this spelling, and otherwise the usual one. */
export const readingsOf = (word: string): Reading[] => {
  const written = writtenReadings(word);
  const [first, firstSense, second, secondSense] = twoWords.get(word)?.split(' ') ?? [];
  const usual = usuallySecond.has(word) ? 1 : 0;
  const chosen = first
    ? [
        { place: Number(first), sense: firstSense },
        { place: Number(second), sense: secondSense },
      ]
    : [{ place: usual }];
  return chosen.flatMap((reading) => {
    const phones = phonesAt(word, written, reading.place);
    return phones ? { ...reading, phones } : [];
  });
};
