/*
 * Checks the way from a spelled term to its sounds and back: pronunciationOf gives the variants,
 * phoneticOf joins their transcriptions, and clipOrderOf recovers the phones from a variant's
 * audio id with "us-" before it. Nothing is mocked, so a change to the word tables or to the order
 * of the phone rules shows here.
 */
import { expect, test } from 'vitest';
import { clipOrderOf, phoneticOf, pronunciationOf } from './pronunciation';
import { readsAs } from './voice';

test.for([
  // An r before a vowel is a sound of its own.
  'around /əˈraʊnd/, memory /ˈmeməri/, every /ˈevri/, whereas /ˌwerˈæz/, here /hɪr/',
  // Weak endings.
  'boxes /ˈbɑːksɪz/, lifted /ˈlɪftɪd/, slowest /ˈsloʊɪst/, village /ˈvɪlɪdʒ/, markets /ˈmɑːrkɪts/',
  'visitor /ˈvɪzɪtɚ/, quiet /ˈkwaɪət/, secret /ˈsiːkrət/, reality /riˈæləti/, business /ˈbɪznəs/',
  // One main stress, and none on a weak syllable.
  'decide /dɪˈsaɪd/, probably /ˈprɑːbəbli/, library /ˈlaɪbreri/, nineteen /ˌnaɪnˈtiːn/, engineer /ˌendʒəˈnɪr/',
  'outside /ˌaʊtˈsaɪd/, communication /kəˌmjuːnəˈkeɪʃən/, deadline /ˈdedlaɪn/, unusual /ʌnˈjuːʒuəl/',
  // What the dictionary lacks or has otherwise.
  'thirty /ˈθɝti/, accent /ˈæksent/, organise /ˈɔːrgənaɪz/, neighbours /ˈneɪbɚz/, pull out /pʊl aʊt/',
  'cause /kɔːz/, cough /kɔːf/, essay /ˈeseɪ/, recall /rɪˈkɔːl/, buffet /bəˈfeɪ/, practising /ˈpræktɪsɪŋ/',
  // Forms and compounds that the dictionary lacks.
  'vomited /ˈvɑːmɪtɪd/, tidies /ˈtaɪdiz/, honked /hɑːŋkt/, chatbots /ˈtʃætbɑːts/, touchscreen /ˈtʌtʃskriːn/',
  // The more useful of two readings goes first.
  'wind /wɪnd/ /waɪnd/, read /riːd/ /red/, live /lɪv/ /laɪv/, close /kloʊz/ /kloʊs/, uses /ˈjuːzɪz/ /ˈjuːsɪz/',
  'sow /soʊ/ /saʊ/, tear up /ter ʌp/, dr /ˈdɑːktɚ/',
])('%s', (list) => {
  // The term ends at the first " /", because a second reading has slashes too: "wind /wɪnd/
  // /waɪnd/" gives "wind".
  const terms = list.split(', ').map((entry) => entry.slice(0, entry.indexOf(' /')));
  expect(terms.map((term) => `${term} ${phoneticOf(pronunciationOf(term))}`).join(', ')).toBe(list);
});

test.for([
  ['wind', '风', 'W IH1 N D'],
  ['associate', '动词', 'AH0 S OW1 S IY0 EY2 T'],
  ['pull out', undefined, 'P UH1 L AW1 T'],
  ["doesn't", undefined, 'D AH1 Z AH0 N T'],
] as const)('the clip of %s that is offered first has the sounds of its transcription', ([term, sense, phones]) => {
  const [variant] = pronunciationOf(term);
  // The id of "pull out" is "pullout-pe": p marks a phrase, and e stands for 4, the number of
  // letters before the blank.
  const order = clipOrderOf(`us-${variant!.audio}`);
  expect([variant!.sense, order && 'phones' in order && order.phones.join(' ')]).toEqual([sense, phones]);
});

test('the voice may read a word from its letters only where it reads it rightly', () => {
  const isRead = (word: string) => {
    const order = clipOrderOf(`us-${pronunciationOf(word)[0]!.audio}`);
    // "record" has two readings, so its order carries no word and readsAs is not asked. The other
    // words have one reading and several syllables, so readsAs decides.
    return order && 'phones' in order && order.word !== undefined && readsAs(order.word, order.phones);
  };
  expect(['umbrella', 'metre', 'practise', 'realise', 'record'].map(isRead)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
});
