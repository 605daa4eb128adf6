// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { journalCacheKey, journalEditsKey } from '../journal/journal_cache';
import { journalKey } from '../journal/journal_rules';
import { deviceDrafts, readAccountHistory } from './saved_records';

/**
 * The middle edit has a key that cannot be read, so it yields no draft: three edits give two
 * labels, one for the note and one for the word note.
 */
const pending = [
  { key: journalKey('bees', 'note', 0), value: '一条笔记' },
  { key: '{broken', value: '无人能读' },
  { key: journalKey('bees', 'word-note', 'hive'), value: { meaning: '蜂巢', note: '复数 hives' } },
];

const storeWorkshop = (owner: string, text: string) => localStorage.setItem(`bcnWordWorkshopV2:${owner}`, text);

/**
 * Splits the edits over both places that the reader merges, the first under the cache's `pending`
 * and the rest under the edits key. The entry names must differ, because the merge is an object
 * spread and an equal name would overwrite an edit.
 */
const storeNotes = (owner: string) => {
  const [first, ...later] = pending;
  localStorage.setItem(journalCacheKey(owner), JSON.stringify({ pending: { first } }));
  localStorage.setItem(
    journalEditsKey(owner),
    JSON.stringify(Object.fromEntries(later.map((edit, index) => [`later ${index}`, edit]))),
  );
};

beforeEach(() => localStorage.clear());

test('an unfinished practice lists its answers and what was typed last', () => {
  // The empty answer still counts towards 2 / 3, but its blank line is filtered out.
  const results = [{ answer: 'hive' }, { answer: '' }];
  storeWorkshop('me', JSON.stringify({ questions: [1, 2, 3], results, draft: { answer: 'hon' } }));
  expect(deviceDrafts(localStorage, ['me'], 'me')).toEqual([
    { label: '本机未完成的单词练习', lines: ['已完成 2 / 3 题', 'hive', '尚未提交：hon'], archived: false },
  ]);
});

test('a practice of impossible length is left out, and the unsent notes are not', () => {
  // One more than the longest list that is accepted, which is 40.
  storeWorkshop('me', JSON.stringify({ questions: Array.from({ length: 41 }), results: [] }));
  storeNotes('me');
  expect(deviceDrafts(localStorage, ['me'], 'me')).toMatchObject([
    { label: '本机待同步笔记', lines: ['一条笔记'] },
    { label: '本机待同步单词笔记', lines: ['蜂巢', '复数 hives'] },
  ]);
});

test("a damaged text is named and kept, and does not cost the next owner's drafts", () => {
  storeWorkshop('me', '{"questions":');
  storeNotes('child');
  // The parse error ends only the reading of `me`, since each owner's drafts are read in a `try`
  // of their own.
  const drafts = deviceDrafts(localStorage, ['me', 'child'], 'me');
  expect(drafts.map(({ label, archived }) => [label, archived])).toEqual([
    ['本机记录', false],
    ['本机待同步笔记', true],
    ['本机待同步单词笔记', true],
  ]);
  expect(localStorage.getItem('bcnWordWorkshopV2:me')).toBe('{"questions":');
});

test('a reply without courses is a failure, not an account without records', () => {
  expect(() => readAccountHistory({ warnings: [] })).toThrow('不完整');
});
