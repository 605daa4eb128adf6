// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import { setMarkup } from '../../core/markup';
import { render, signals } from '../../core/signals';
import { startAppState, state } from '../../core/state';
import { legacyLibraryRules, listenToLegacyLibrary } from './input';
import { renderLegacyLibrary } from './page';

/**
 * The texts come in document order and trimmed, so the line breaks of the templates don't matter.
 */
const textsOf = (selector: string) => findAll(document, selector).map(({ textContent }) => textContent.trim());
const cards = () => findAll(document, '.video-card');

/**
 * Calls the rule's action directly and sends no event through the page. The control itself must
 * match a rule's selector, so the tests name the element that carries the attribute and not one
 * inside it.
 */
const press = (selector: string) => {
  const control = partOf(document, selector);
  legacyLibraryRules.find((rule) => control.matches(rule.selector))!.act(control, new MouseEvent('click'));
};

const type = (text: string) => {
  const field = partOf<HTMLInputElement>(document, '#searchInput');
  field.value = text;
  // The event must bubble, because the listener is on the body and not on the field.
  field.dispatchEvent(new Event('input', { bubbles: true }));
  return field;
};

// Set up once for all tests: redraws replace what is in the body, while the listeners on the body
// itself remain.
beforeAll(() => {
  signals.redrawWanted.listen(() => setMarkup(document.body, renderLegacyLibrary()));
  listenToLegacyLibrary(document.body);
});

beforeEach(() => {
  startAppState();
  // There are 25 courses, one more than the first page shows. Three have a channel with quotes and
  // a tag in its name, which tests both escaping and the search for attributes, and the first of
  // them has no date.
  state.courses = Array.from({ length: 25 }, (_, index) => ({
    id: `course-${index}`,
    title: `Lesson ${index}`,
    channel: index < 3 ? '"News" <b>' : 'Talk',
    publishDate: index > 0 ? '2020-01-02' : undefined,
  }));
  // Draws the page again from the fresh state, since the body still holds what the test before
  // left there.
  render();
});

test('more courses come with the focus on the first of them, and another search begins with the first page', () => {
  expect(textsOf('.v4-more span')).toEqual(['已显示 24 / 25 节']);
  press('[data-library-more]');
  expect(textsOf('.v4-more')).toEqual([]);
  expect(document.activeElement?.closest('.video-card')).toBe(cards()[24]);

  // A redraw of the whole page would put another field in place of this one, and `isConnected`
  // would then be false.
  const field = type('lesson');
  expect(field.isConnected, 'typing leaves the field in place').toBe(true);
  expect(cards().length).toBe(24);
});

// The programme holds courses 0 to 2: two share a day and one has none, hence two headings.
// Choosing it also puts the topic back to all.
test('a programme lists its courses by day, and its chip takes back nothing but the programme', () => {
  press('[data-topic="人物与文化"]');
  type('lesson');
  press('[data-v4-program*="News"]');
  expect(textsOf('.v4-library-day')).toEqual(['2020-01-02', '发布日期待补充']);
  expect(textsOf('.v4-kinds .active')).toEqual(['全部 25']);
  expect(document.activeElement?.textContent).toBe('"News" <b> ×');

  // The chip in the results bar ends the programme, while the search text stays and again finds
  // all 25.
  press('.product-results [data-v4-program]');
  expect([state.query, ...textsOf('.product-results p')]).toEqual(['lesson', '找到 25 节课程']);
});

// The courses are from 2020 or undated, so none is from today.
test('a day without news offers the earlier courses, unless a filter may be the reason', () => {
  press('[data-v4-library-group="today"]');
  expect(textsOf('mark, .v4-library-context, .v3-empty h3')).toEqual([
    '已筛选',
    '今日更新 · 全部细分分类清除筛选',
    '今天暂无新增课程',
  ]);
  // With a search text as well, the search may be what leaves the list empty, so the message
  // changes.
  type('lesson');
  expect(textsOf('.v3-empty h3')).toEqual(['换个条件再找找']);
  press('.v3-empty button');
  expect([cards().length, document.activeElement?.id, ...textsOf('mark')]).toEqual([24, 'searchInput', '']);
});

// The error is drawn beside the list and doesn't replace it.
test('a failed reload is told above the courses that remain', () => {
  state.catalogError = '网络中断';
  render();
  expect([cards().length, ...textsOf('[role="alert"] b')]).toEqual([24, '网络中断']);
});
