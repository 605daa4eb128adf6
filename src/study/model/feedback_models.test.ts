/*
 * Checks the feedback texts, scores and tips against four fixed subtitle rows. Single blanks and
 * whole sentences are compared with a row, while free answers are only looked over for their form
 * and their quotations. Most expectations look for a fragment of a Chinese text, so the wording
 * around it may change.
 */
import { expect, test } from 'vitest';
import { dictationReview, keywordReview, understandingReview } from './feedback_models';
import { rowsOf } from './test_rows';
import { thinkingFeedback, thinkingProgress } from './thinking';

const rows = rowsOf(
  'The quick brown fox jumps over the lazy dog.',
  'One two three four five six seven eight nine ten.',
  'c',
  "It's late, isn't it?",
);

// The blanks of the first row are "brown" and "over". Case and a full stop do not matter, "over
// there" makes one of two blanks wrong and so gives 50, and a blank holding only a space holds
// back the whole review.
test.for([
  [['Brown', 'over.'], 100, '整句听写'],
  [['brown', 'over there'], 50, '一个单词'],
  [['brown', ' '], undefined, undefined],
] as const)('the blanks filled with %j score %s', ([values, score, tip]) => {
  const review = keywordReview(rows[0]!, values);
  expect([review?.score?.value, review?.tips[0]]).toEqual([score, tip && expect.stringContaining(tip)]);
});

test.for(['clich', 'cliché'])('the blank in "a cliché" takes "%s"', (value) => {
  expect(keywordReview(rowsOf('It is a cliché.')[0]!, [value])?.score?.value).toBe(100);
});

// Seven of ten words in order give 70, which just reaches the praise. Six give 60 and get the
// other title.
test('a dictation is praised from seven words in ten', () => {
  const titles = ['six seven', 'six'].map((end) => dictationReview(rows[1]!, `one two three four five ${end}`).title);
  expect(titles).toEqual(['听出了不少内容，继续加油！', '认真听、勇敢写，就是进步！']);
});

test('without a reference a summary gets the opening rows, and no score', () => {
  const { score, passages, note } = understandingReview(undefined, { summary: '', rows });
  expect([score, passages, note]).toEqual([undefined, rows.slice(0, 3), expect.stringContaining('不是标准答案')]);
});

// The list must match in number and order, so an extra tip fails as well. The last case has curly
// apostrophes where the row has a straight one.
test.for([
  ['viewpoint', ' ', ['先写下']],
  ['viewpoint', '我觉得很好。', ['中文草稿']],
  ['viewpoint', 'I think ... because 好', ['混合', '较短', '省略号']],
  ['viewpoint', 'There are many reasons here.', ['because']],
  ['question', 'I wonder why it jumps.', ['行动']],
  ['summary', 'It is about “jumps” and more.', ['已写出', '部分引文']],
  ['summary', 'It says "Jumps, over" and more.', ['已写出']],
  ['summary', 'They say “it’s late” at the end.', ['已写出']],
] as const)('the self-check of the %s "%s" says %j', ([prompt, answer, tips]) => {
  expect(thinkingFeedback(`template-${prompt}`, answer, rows).tips).toEqual(
    tips.map((tip) => expect.stringContaining(tip)),
  );
});

// The answer of white space and the unknown id "other" are left out, which leaves one.
test('only real answers to the five prompts count', () => {
  expect(thinkingProgress({ 'template-summary': '港口', 'template-question': ' \n', other: '灯' })).toBe(1);
});
