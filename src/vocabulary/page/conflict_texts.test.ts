/*
 * Checks how a disputed record is put into words, with one row for each of four kinds of record.
 * The course and the word card are placed in the shared state first, because the names are looked
 * up there, and the three texts are then compared in the order subject, local, remote.
 */
import { expect, test } from 'vitest';
import { journalKey } from '../../accounts/journal/journal_rules';
import { state } from '../../core/state';
import { conflictTexts } from './conflict_texts';

/**
 * Months count from zero, so 4 is May. The date is built in local time, which makes the label 5/6
 * 07:08 in any time zone.
 */
const dueAt = new Date(2026, 4, 6, 7, 8).getTime();
const sentence = { status: 'hard', text: 'Bees dance.', start: 3, dueAt, interval: 1 };
const noted = { unfamiliar: false, note: '潮水', meaning: '' };

test.for([
  ['note', '0', '蜜蜂跳舞', '', '课程笔记 · Bees', '蜜蜂跳舞', '笔记已清空'],
  ['step', 'first-listen', true, false, '学习步骤 · 首遍理解 · Bees', '已完成', '未完成'],
  [
    'difficult',
    'cue',
    sentence,
    { ...sentence, status: 'understood' },
    '难句 · Bees dance. · Bees',
    '没听清，下次复习 5/6 07:08',
    '已经听懂',
  ],
  ['word-note', 'card', noted, undefined, '单词笔记 · tide · Bees', '潮水', '没有这条记录'],
] as const)('a disputed "%s" is named, and both versions are told in words', ([kind, id, local, remote, ...texts]) => {
  state.courses = [{ id: 'bees', title: 'Bees' }];
  state.wordCards = [{ id: 'card', term: 'tide' }];
  expect(Object.values(conflictTexts({ key: journalKey('bees', kind, id), local, remote }))).toEqual(texts);
});
