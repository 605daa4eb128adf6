// The American readings of a word, from the pronouncing dictionary. That was made for machines, so its readings are
// selected and corrected here, as a dictionary for learners has them.

import { regularBases } from './regular_forms';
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
  `associate 1 动词 0 名词, associates 1 动词 0 名词, bow 0 鞠躬 1 弓, close 1 关上 0 近的, conduct 1 动词 0 名词, content 0 内容 1 满意的,
  contract 0 名词 1 动词, contrast 0 名词 1 动词, desert 0 沙漠 1 抛弃, estimate 1 动词 0 名词, excuse 1 动词 0 名词, graduate 3 动词 0 名词,
  import 0 动词 1 名词, increase 0 动词 1 名词, lead 1 带领 0 铅, live 1 居住 0 现场的, lives 1 生命 0 居住, object 0 物体 1 反对,
  perfect 1 形容词 0 动词, permit 0 动词 1 名词, polish 0 擦亮 1 波兰的, present 0 礼物 1 赠送, produce 0 动词 1 名词, progress 0 名词 1 动词,
  project 0 名词 1 动词, protest 0 名词 1 动词, read 1 原形 0 过去式, record 1 名词 0 动词, refuse 0 拒绝 1 垃圾, separate 1 形容词 0 动词,
  sow 1 播种 0 母猪, subject 1 名词 0 动词, suspect 0 动词 1 名词, tear 1 眼泪 0 撕破, tears 1 眼泪 0 撕破, use 1 动词 0 名词, uses 2 动词 0 名词,
  wind 1 风 0 缠绕, winds 0 风 1 缠绕, wound 1 伤口 0 缠绕`,
);

/** Words for which the dictionary's second reading is the usual one. */
const usuallySecond = new Set(
  `accent address addresses africa and arithmetic audience audiences august awesome awful awkward boss bought bras
  buffet buffets camera caught cause caused causes causing caution chalk coffee combine concrete convert converts cost
  costs costume cough coughing decade difference different discount discounts dogs dr escort essay essays every exploit
  extraordinary forecasts friday general generally history impact legit monday natural naturally outta peanut peanuts
  preference president putting really recall recalls reference refund refunds restaurant skier soft softer sometimes
  sowed thirty tissue tissues tuesday update updates upgrade wednesday`.split(/\s+/),
);

/** Single words that the dictionary lacks or has with another reading. A compound has two main stresses. */
const corrected = tableOf(
  `adhd EY1 D IY1 EY1 CH D IY1, ai EY1 AY1, apr EY1 P R AH0 L, astronaut AE1 S T R AH0 N AO2 T, ave AE1 V AH0 N UW2,
  bathtub B AE1 TH T AH2 B, beanie B IY1 N IY0, boba B OW1 B AH0,
  bot B AA1 T, burgle B ER1 G AH0 L, captcha K AE1 P CH AH0,
  chalkboard CH AO1 K B AO2 R D, chi CH IY1, chilli CH IH1 L IY0, circulation S ER2 K Y AH0 L EY1 SH AH0 N,
  clingy K L IH1 NG IY0, congee K AA1 N JH IY0, cookery K UH1 K ER0 IY0, cosplay K AA1 Z P L EY2,
  couplet K AH1 P L IH0 T, courgette K UH0 R ZH EH1 T, covid K OW1 V IH0 D, crosswalk K R AO1 S W AO2 K,
  cryptocurrency K R IH2 P T OW0 K ER1 AH0 N S IY0, ct S IY1 T IY1, daren't D EH1 R AH0 N T, dec D IH0 S EH1 M B ER0,
  demotivated D IY2 M OW1 T AH0 V EY2 T IH0 D, dodgy D AA1 JH IY0, draughty D R AE1 F T IY0, dudes D UW1 D Z,
  dungarees D AH2 NG G ER0 IY1 Z, duration D UH0 R EY1 SH AH0 N, duvet D UW0 V EY1, earache IH1 R EY2 K,
  ebook IY1 B UH2 K, eclair EY0 K L EH1 R, eg IY1 JH IY1, eh EY1, em AH0 M, emoji IH0 M OW1 JH IY0, enrol IH0 N R OW1 L,
  ensuite AA2 N S W IY1 T, esports IY1 S P AO2 R T S, etc EH2 T S EH1 T AH0 R AH0, extractor IH0 K S T R AE1 K T ER0,
  eyeshadow AY1 SH AE2 D OW0, fallen F AO1 L AH0 N, faq EH1 F EY1 K Y UW1, fiancee F IY2 AA0 N S EY1, fizzy F IH1 Z IY0,
  flexitime F L EH1 K S IY0 T AY2 M, footballer F UH1 T B AO2 L ER0, fulfilment F UH0 L F IH1 L M AH0 N T,
  fyi EH1 F W AY1 AY1, gdp JH IY1 D IY1 P IY1, gherkin G ER1 K IH0 N, gif G IH1 F, gobsmacked G AA1 B S M AE2 K T,
  governmental G AH2 V ER0 N M EH1 N T AH0 L, gps JH IY1 P IY1 EH1 S, halal HH AH0 L AA1 L,
  headteacher HH EH2 D T IY1 CH ER0, highlighter HH AY1 L AY2 T ER0, hijab HH IH0 JH AA1 B, hoodie HH UH1 D IY0,
  houses HH AW1 Z IH0 Z, hummed HH AH1 M D, id AY1 D IY1, ie AY1 IY1, inconsiderate IH2 N K AH0 N S IH1 D ER0 AH0 T,
  insecure IH2 N S IH0 K Y UH1 R, inside IH1 N S AY1 D, insole IH1 N S OW2 L, instalment IH0 N S T AO1 L M AH0 N T,
  jewellery JH UW1 AH0 L R IY0, kilometre K IH0 L AA1 M IH0 T ER0, kilometres K IH0 L AA1 M IH0 T ER0 Z,
  kungfu K AH2 NG F UW1, lasagne L AH0 Z AA1 N Y AH0, launderette L AO2 N D ER0 EH1 T, leant L EH1 N T,
  linesman L AY1 N Z M AH0 N, lychee L IY1 CH IY0, mahjong M AA0 ZH AA1 NG, maths M AE1 TH S,
  midfielder M IH1 D F IY2 L D ER0, minute M IH1 N IH0 T, minutes M IH1 N IH0 T S, mislay M IH0 S L EY1,
  mooncake M UW1 N K EY2 K, mowing M OW1 IH0 NG, mows M OW1 Z, muesli M Y UW1 Z L IY0, nappy N AE1 P IY0,
  nosey N OW1 Z IY0, nov N OW0 V EH1 M B ER0, oct AA0 K T OW1 B ER0, offside AO2 F S AY1 D, omelette AA1 M L AH0 T,
  onesie W AH1 N Z IY0, oversee OW2 V ER0 S IY1, paella P AA0 EY1 AH0, parasol P AE1 R AH0 S AO2 L, pe P IY1 IY1,
  pedometer P AH0 D AA1 M AH0 T ER0, peppery P EH1 P ER0 IY0, perm P ER1 M, personal P ER1 S AH0 N AH0 L,
  physiotherapy F IH2 Z IY0 OW0 TH EH1 R AH0 P IY0, podcast P AA1 D K AE2 S T,
  postgraduate P OW2 S T G R AE1 JH UW0 AH0 T, practising P R AE1 K T IH0 S IH0 NG, pram P R AE1 M,
  product P R AA1 D AH2 K T, products P R AA1 D AH2 K T S, prof P R AA1 F, protractor P R OW0 T R AE1 K T ER0,
  pyjamas P AH0 JH AA1 M AH0 Z, qr K Y UW1 AA1 R, ramen R AA1 M AH0 N, raw R AO1, rd R OW1 D,
  refugee R EH2 F Y UW0 JH IY1, relegation R EH2 L AH0 G EY1 SH AH0 N, resit R IY0 S IH1 T, rustled R AH1 S AH0 L D,
  saturday S AE1 T ER0 D EY2, savoury S EY1 V ER0 IY0, sawn S AO1 N, sceptical S K EH1 P T AH0 K AH0 L,
  schoolbag S K UW1 L B AE2 G, sept S EH0 P T EH1 M B ER0, shan't SH AE1 N T, sirloin S ER1 L OY2 N, skive S K AY1 V,
  smoothie S M UW1 DH IY0, spelt S P EH1 L T, spoilt S P OY1 L T, stomachache S T AH1 M AH0 K EY2 K,
  strapless S T R AE1 P L AH0 S, subtotal S AH1 B T OW2 T AH0 L, sulky S AH1 L K IY0, sunscreen S AH1 N S K R IY2 N,
  tangy T AE1 NG IY0, tba T IY1 B IY1 EY1, tonsillitis T AA2 N S AH0 L AY1 T AH0 S, toothache T UW1 TH EY2 K,
  toothbrush T UW1 TH B R AH2 SH, touristy T UH1 R IH0 S T IY0, un Y UW1 EH1 N,
  unbox AH0 N B AA1 K S, unboxing AH0 N B AA1 K S IH0 NG, unfollow AH0 N F AA1 L OW0,
  unfurnished AH0 N F ER1 N IH0 SH T, unite Y UW0 N AY1 T, unmute AH0 N M Y UW1 T, unripe AH0 N R AY1 P,
  unselfish AH0 N S EH1 L F IH0 SH, violin V AY2 AH0 L IH1 N, vlog V L AA1 G, vs V ER1 S AH0 S,
  wasabi W AH0 S AA1 B IY0, webpage W EH1 B P EY2 JH, wheelie W IY1 L IY0, whereas W EH1 R AE1 Z,
  whiteboard W AY1 T B AO2 R D, windbreaker W IH1 N D B R EY2 K ER0, windcheater W IH1 N D CH IY2 T ER0,
  windscreen W IH1 N D S K R IY2 N, yoghurt Y OW1 G ER0 T, zesty Z EH1 S T IY0`,
);

/** Compounds that the dictionary lacks. The main stress is on their first part. */
const compounds = tableOf(
  `aeroplane aero plane, airpods air pods, airsick air sick, audiobook audio book, autocorrect auto correct,
  autofill auto fill, barcode bar code, barmaid bar maid, beanbag bean bag, beefburger beef burger,
  breaststroke breast stroke, campervan camper van, cashback cash back, chairlift chair lift, chatbot chat bot,
  cornflakes corn flakes, cornflour corn flour, coronavirus corona virus, coursework course work, crossbar cross bar,
  crowdfunding crowd funding, cufflink cuff link, deckchair deck chair, dishcloth dish cloth, dodgeball dodge ball,
  dreadlocks dread locks, dropdown drop down, dustbin dust bin, dustpan dust pan, earbuds ear buds, earlobe ear lobe,
  flatmate flat mate, flyover fly over, footbridge foot bridge, gearstick gear stick, goosebumps goose bumps,
  greengrocer green grocer, hairband hair band, hairbrush hair brush, hairdryer hair dryer, hairpin hair pin,
  hairstylist hair stylist, handbrake hand brake, heatstroke heat stroke, heatwave heat wave, homestay home stay,
  hosepipe hose pipe, househusband house husband, housemate house mate, houseplant house plant, keychain key chain,
  letterbox letter box, limescale lime scale, livestream live stream, lunchbox lunch box, minibar mini bar,
  motorhome motor home, motorway motor way, newsagent news agent, newsfeed news feed, newsreader news reader,
  nightgown night gown, noticeboard notice board, outbox out box, paperclip paper clip, passcode pass code,
  peephole peep hole, penfriend pen friend, penknife pen knife, phrasebook phrase book, pigtail pig tail,
  pillowcase pillow case, playdate play date, postcode post code, potholder pot holder,
  pullover pull over, pushchair push chair, racecourse race course,
  ringtone ring tone, satnav sat nav, shuttlecock shuttle cock, sideboard side board, sideburns side burns,
  slideshow slide show, smartwatch smart watch, snowplough snow plough, sportswoman sports woman,
  stargazing star gazing, stepbrother step brother, sunburnt sun burnt, suncream sun cream, sunhat sun hat,
  sunstroke sun stroke, superglue super glue, sweetcorn sweet corn, tiktok tick tock, touchpad touch pad,
  touchscreen touch screen, underfloor under floor, waistband waist band, waistcoat waist coat, webcam web cam,
  wechat we chat, windowsill window sill, worktop work top`,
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
  // "umbrella", "conduct", "marry", "fifteen", "overcome"
  [/^u[mnp](?!on)/, /^AH0/, 'AH2'],
  [/^con/, /^K AA0 N/, 'K AH0 N'],
  [/arr|^(?:com)?(?:char|mar|par)[ai]|[dl]arity/, /EH(\d) R/, 'AE$1 R'],
  [/teen(?:th)?$/, /\d/, '1'],
  [/^(?:over|under)(?:ca?o?me|look|mine|t[ao]o?k|turn)/, /1(?<between>.*)2/, '2$<between>1'],
];

const tidied = (word: string, written: string): Phones =>
  rules
    .reduce((phones, [spelling, from, to]) => (spelling.test(word) ? phones.replace(from, to) : phones), written)
    .split(' ');

/** The sounds of regular endings, which depend on the last phone before them. */
const endings: [spelling: RegExp, soundAfter: (phone: string) => string][] = [
  [/ing$/, () => 'IH0 NG'],
  [/er$/, () => 'ER0'],
  [/est$/, () => 'IH0 S T'],
  [/d$/, (phone) => (/^[TD]$/.test(phone) ? 'IH0 D' : /^(?:[PKFS]|[TSC]H)$/.test(phone) ? 'T' : 'D')],
  [/s$/, (phone) => (/^(?:[SZ]H?|[CJ]H)$/.test(phone) ? 'IH0 Z' : /^(?:[PTKF]|TH)$/.test(phone) ? 'S' : 'Z')],
];

/** "vomited", "tidier" and "chatbots" sound like their bases with an ending. */
const inflectedReading = (word: string, mostEndings: number): string | undefined => {
  const [base] = regularBases(word).flatMap((spelled) => usualReading(spelled, mostEndings - 1) ?? []);
  const [, soundAfter] = endings.find(([ending]) => ending.test(word)) ?? [];
  return base && soundAfter && `${base} ${soundAfter(base.split(' ').at(-1)!)}`;
};

const compoundReading = (word: string): string | undefined => {
  const [first, second] =
    compounds
      .get(word)
      ?.split(' ')
      .map((part) => usualReading(part, 0)) ?? [];
  return first && second && `${first} ${second.replaceAll('1', '2')}`;
};

/**
 * Only words such as "influencers" and "knackered" have two endings. The number is limited, because each ending that is
 * taken off leaves several bases to look up.
 */
const writtenReadings = (word: string, mostEndings = /er(?:s|ed|ing)$|ings$/.test(word) ? 2 : 1): string[] => {
  const american = americanEndings.reduce((spelled, [british, ending]) => spelled.replace(british, ending), word);
  const linesOf = (spelled: string) =>
    findLines(dictionaryFile, (line) => entryLine.exec(line)?.[1] ?? '', spelled).flatMap(
      (line) => entryLine.exec(line)?.[2]?.trim() ?? [],
    );
  const written = linesOf(word);
  const found = written.length > 0 || american === word ? written : linesOf(american);
  if (found.length > 0) return found;
  const reading = compoundReading(word) ?? (mostEndings > 0 ? inflectedReading(word, mostEndings) : undefined);
  return reading ? [reading] : [];
};

const usualReading = (word: string, mostEndings: number): string | undefined =>
  corrected.get(word) ?? writtenReadings(word, mostEndings)[usuallySecond.has(word) ? 1 : 0];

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
