/*
 * Checks what lookUpWord gives for a written word: the term to save, the meaning, the forms and
 * the sound. Nothing is mocked, so a change in the word lists or the dictionary can fail a case as
 * well as a change in the code. The last test runs a whole vocabulary through the lookup and on to
 * clipOrderOf, which has to accept the clip names that the cards lead to.
 */
import { expect, test } from 'vitest';
import { clipAddresses } from '../../src/words/clips';
import { allEpisodes } from '../catalogue/episodes';
import { lookUpWord } from './meanings';
import { clipOrderOf } from './pronunciation';

// Some spellings are tidied before the lookup: the double space in "give  up" becomes one, and
// "Dr." loses its dot. Plain objects inherit "__proto__", so it has to stay as unknown as "zzxq".
test.for([
  ['Fishermen', 'fisherman', 'n. 渔夫，渔民'],
  ['teacher’s', 'teacher', 'n. 老师'],
  ["dogs'", 'dog', 'n. 狗'],
  ['It’s', "it's", 'abbr. 它是，它已经（it is，it has）'],
  ['Mondays', 'Monday', 'n. 星期一'],
  ['George', 'George', 'n. 乔治（人名）'],
  ['Nancy', 'Nancy', 'n. 南希（人名）'],
  ['Marked', 'mark', 'v. 做标记'],
  ['signed', 'sign', 'v. 签署'],
  ['kidding', 'kid', 'v. 开玩笑'],
  ['crabs', 'crab', 'n. 螃蟹'],
  ['parks', 'park', 'n./v. 公园；停车'],
  ['went', 'go', 'v. 去，走'],
  ['lost', 'lose', 'adj./v. 走丢的，丢失的；失去；输掉'],
  ['used', 'use', 'v./adj. 过去常常；使用（过去式）；用过的'],
  ['darkest', 'dark', 'adj. 最暗的'],
  ['higher', 'high', 'adj. 更高的'],
  ['prohibited', 'prohibit', 'v. 禁止'],
  ['backbit', 'backbite', 'v. 背后诽谤，背后中伤'],
  ['telerobotic', 'telerobotic', ''],
  ['strolled', 'stroll', 'v. 散步，闲逛'],
  ['return', 'return', 'v./n. 返回；归还'],
  ['better', 'better', 'adj./adv. 更好的；更好地'],
  ['meeting', 'meeting', 'n. 会议'],
  ['online', 'online', 'adj./adv. 在线的，在网上'],
  ['give  up', 'give up', 'v. 放弃'],
  ['hot dogs', 'hot dog', 'n. 热狗'],
  ['took care of', 'take care of', 'v. 照顾'],
  ['showed off', 'show off', 'v. 炫耀'],
  ['selfies', 'selfie', 'n. 自拍照'],
  ['’em', 'em', 'pron. 他们（them）'],
  ['Dr.', 'Dr', 'n. 博士；医生'],
  ['POV', 'POV', 'abbr. 观点'],
  ['Miss', 'Miss', 'n./v. 小姐，女士；错过；想念'],
  ['missed', 'miss', 'v. 错过；想念'],
  ['isolated', 'isolated', 'adj. 孤立的，孤零零的'],
  ['constructor', 'constructor', 'n. 建造者，造船技师'],
  ['zzxq', 'zzxq', ''],
  ['__proto__', '__proto__', ''],
] as const)('%s is saved as %s, and means "%s"', ([written, savedAs, meaning]) => {
  const { term, card } = lookUpWord(written);
  // An unknown word has an empty part of speech and no meaning, which join to a single space, and
  // trim makes that ''.
  expect([term, [card.partOfSpeech, card.basicMeaning].join(' ').trim()]).toEqual([savedAs, meaning]);
});

// The order of the forms counts too. "mother-in-laws" has its final s moved to give
// "mothers-in-law", and "sheep" is on the list of nouns without a plural.
test.for([
  ['sheep', ''],
  ['them', ''],
  ['cat', 'cats'],
  ['chairman', 'chairmen'],
  ['cold', 'colder coldest colds'],
  ['red', 'redder reddest'],
  ['sunday', 'Sundays'],
  ['curious', ''],
  ['mother-in-law', 'mothers-in-law'],
  ['Miss', 'misses missed missing'],
  ['shake', 'shakes shook shaken shaking'],
  ['walked', ''],
] as const)('the forms of %s are "%s"', ([word, forms]) => {
  // A mere form such as "walked" may have no list at all, which counts here like an empty one.
  expect(lookUpWord(word).card.forms?.join(' ') ?? '').toBe(forms);
});

test('an abbreviation is read by its letters, unless it is read as a word', () => {
  const sounds = ['US', 'us', 'DIY', 'GIF'].map((term) => lookUpWord(term).card.phonetic);
  expect(sounds).toEqual(['/juː es/', '/ʌs/', '/diː aɪ waɪ/', '/gɪf/']);
});

test('sexual slang is left out, unless it is what the word means', () => {
  const shown = ['tart', 'brothel'].map((term) => /性交|妓/.test(lookUpWord(term).card.basicMeaning ?? ''));
  expect(shown).toEqual([false, true]);
});

test('the open dictionary is credited only with its own meanings', () => {
  // A word without a meaning has no provider, so "zzxq" gives undefined rather than false.
  const credited = ['locksmith', 'cat', 'zzxq'].map((term) =>
    lookUpWord(term).card.dictionaryProvider?.includes('ecdict@'),
  );
  expect(credited).toEqual([true, false, undefined]);
});

test('every word of the news episodes has a meaning, and all its clips can be made', () => {
  const texts = allEpisodes()
    .filter(({ id }) => id.startsWith('news-'))
    .flatMap(({ sentences }) => sentences.map(({ en }) => en));
  // A capital within a sentence marks a name.
  const words = new Set(texts.join(' ').match(/\b[a-z]+(?:['’][a-z]+)?\b/g));
  // The word stays beside its card so that a failure lists the words concerned.
  const cards = [...words].map((word) => ({ ...lookUpWord(word).card, word }));
  expect(cards.filter(({ basicMeaning }) => !basicMeaning).map(({ word }) => word)).toEqual([]);

  const offered = cards.flatMap(({ pronunciation = [] }) => pronunciation.map(clipAddresses));
  // Syllables may be missing, but not the word's own clip or its phones.
  expect(offered.filter(({ word, phones }) => !word || phones.length === 0)).toEqual([]);
  const names = new Set(offered.flatMap(({ word, syllables, phones }) => [word!, ...syllables, ...phones]));
  // Only the order for each clip is worked out, and no sound is made.
  expect([...names].filter((address) => !clipOrderOf(/([^/]+)\.mp3$/.exec(address)![1]!))).toEqual([]);
});
