/*
 * Checks how a card title loses programme names, tags, details and finally its surplus width.
 */
import { expect, test } from 'vitest';
import { courseCardTitle } from './course_title';

// "Deep Sea Life" is 13 wide and stands alone; a numbered episode or programme name cannot, so
// those titles are cut at 26 instead.
test.for([
  ['Daily News | daily news｜Volcanoes (Full Episode) | More', 'Volcanoes'],
  ['Daily News', 'Daily News'],
  ['Deep Sea Life: what divers found far below', 'Deep Sea Life'],
  ['Episode 12: what divers found far below', 'Episode 12: what divers…'],
  ['Daily News: what divers found far below', 'Daily News: what divers…'],
  ['The long history of the lighthouse keepers', 'The long history…'],
  ['Pneumonoultramicroscopicsilicosis', 'Pneumonoultramicroscopicsilicosis'],
  ['风暴过后的第二天早晨港口，重新亮起了灯', '风暴过后的第二天早晨港口…'],
])('"%s" is shortened to "%s"', ([title, short]) => {
  expect(courseCardTitle({ title, channel: 'Daily News' })).toBe(short);
});

// The title is 32 wide: within 80, but above the fixed 26.
test('the Chinese title is preferred, and a wider budget does not spare a subject its details', () => {
  expect(courseCardTitle({ title: 'Sea', titleZh: ' 深海生物：潜水员在海底发现了什么 ' }, 80)).toBe('深海生物');
});
