// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import { setMarkup } from '../../core/markup';
import { readAccountSession } from '../../core/session/account_session';
import { applyV3Theme } from '../../core/shell/appearance';
import { startAppState, state } from '../../core/state';
import { renderTranscriptModeSwitch } from '../mode_switch';
import { keptText, loadTranscriptDocument, readPassage } from './bilingual_text';
import { handleTranscriptSearch, moreTranscriptsRule, renderTranscriptLibrary } from './library';
import { renderTranscriptReader } from './reader';
import { normalizeReadingPreferences } from './reading_preferences';
import type { TranscriptMeta } from './transcript_index';

const signInAs = (userId: string) => Object.assign(state, { authed: true, account: readAccountSession({ userId }) });

const textsOf = (selector: string) => findAll(document, selector).map(({ textContent }) => textContent.trim());

/**
 * The place of an entry supplies its defaults, c0 and T0 for the first, and its own fields win.
 * Courses take their ids from the places alone, so an entry given another `courseId` has no
 * course, and the course at its place has no entry.
 */
const holdEntries = (...entries: Partial<TranscriptMeta>[]) => {
  const blank = { publishDate: '', series: '', programme: '', pageCount: 0 };
  state.transcriptIndex = entries.map((entry, place) => ({
    ...blank,
    courseId: `c${place}`,
    title: `T${place}`,
    ...entry,
  }));
  state.courses = entries.map((_, place) => ({ id: `c${place}` }));
  state.currentId = 'c0';
};

beforeEach(() => {
  startAppState();
  signInAs('first');
});
afterEach(() => void vi.unstubAllGlobals());

test('the library lists the newest first, describes each kind of entry, and leaves out one without a course', () => {
  // The dates put March before January, and the undated podcast comes last. The fourth entry
  // points at no course and gets no card, yet the group counts of 4 and 3 include it. A page count
  // of 0 reads as one page.
  holdEntries(
    { libraryGroup: 'podcast' },
    { publishDate: '2026-01-02', libraryGroup: 'podcast', documents: [{ label: 'A' }, { label: 'B' }] },
    { publishDate: '2026-03-04', pageCount: 6, readingMinutes: 12 },
    { courseId: 'gone', libraryGroup: 'podcast' },
  );
  setMarkup(document.body, renderTranscriptLibrary());
  expect(textsOf('.transcript-card p')).toEqual([
    '中英双语 PDF · 6 页 · 约 12 分钟',
    'A + B · 2 份 PDF',
    '播客听力文稿 · 1 页 · 约 1 分钟',
  ]);
  expect(textsOf('.transcript-groups small')).toEqual(['4', '0', '3']);
});

test('the library grows by 18 cards, and any change of the search begins again', () => {
  holdEntries(...Array.from({ length: 40 }, () => ({})));
  setMarkup(document.body, renderTranscriptLibrary());
  // The cards c0 to c17 were there before, so the focus must land on c18, the first new one.
  moreTranscriptsRule.act(document.body, new MouseEvent('click'));
  expect([textsOf('.v4-more span'), document.activeElement?.getAttribute('data-course')]).toEqual([
    ['已显示 36 / 40 篇'],
    'c18',
  ]);

  // The event does not bubble, so the handler is bound to the field itself. A blank query still
  // finds all 40, but the count falls back from 36 to 18.
  const field = Object.assign(partOf<HTMLInputElement>(document, 'input'), { value: ' ' });
  field.addEventListener('input', handleTranscriptSearch);
  field.dispatchEvent(new Event('input'));
  expect(textsOf('.v4-more span')).toEqual(['已显示 18 / 40 篇']);
});

test.for([
  [{ segmentCount: 0, pdfPath: 'a.pdf' }, '.transcript-hero-open', '打开 PDF 原稿 →'],
  [{ segmentCount: 0 }, '.v3-empty h1', '这份 PDF 暂时无法打开'],
  [{ segmentCount: 3 }, '.v3-empty p', '正在加载双语文本…'],
] as const)('the reader opens %j with %s', ([entry, selector, text]) => {
  holdEntries(entry);
  setMarkup(document.body, renderTranscriptReader());
  expect([textsOf(selector), textsOf('.transcript-modes, .transcript-kinds')]).toEqual([[text], []]);
});

// `Number('')` and `Number(null)` are both 0, so a blank start must be told apart from a real 0.
// Without a usable start the end is dropped, too; an end of 12 before a start of 12.5 is dropped
// alone.
test.for([
  ['0', '4.5', { start: 0, end: 4.5 }],
  [12.5, 12, { start: 12.5 }],
  ['', 4, {}],
  [-1, 4, {}],
  [null, 4, {}],
] as const)('the passage from %j to %j is %j', ([start, end, passage]) => {
  expect(readPassage(start, end)).toEqual(passage);
});

test('only a course with a transcript offers the switch to it', () => {
  // c1 has a course but no entry, and the blank id must not match the entry whose `courseId` is
  // blank.
  holdEntries({}, { courseId: '' });
  setMarkup(
    document.body,
    ['c0', 'c1', ''].map((id) => renderTranscriptModeSwitch(id, 'video')),
  );
  expect([textsOf('.active'), textsOf('[data-route="transcript"][data-course="c0"]')]).toEqual([
    ['视频学习'],
    ['文稿精读'],
  ]);
});

test('a text that comes after its owner has left is dropped, and the next owner can load it', async () => {
  holdEntries({});
  // Each call makes a new Response, because a body can be read only once and the second owner
  // loads again.
  vi.stubGlobal('fetch', async () => new Response('{"segments":[{"en":"Hello."}]}'));
  const late = loadTranscriptDocument('c0');
  // Nothing is awaited between the request and this change of account, so the answer is handled
  // under the new owner.
  signInAs('second');
  await late;
  expect(keptText('c0')).toBeUndefined();
  await loadTranscriptDocument('c0');
  expect(keptText('c0')).toEqual({ segments: [{ index: 0, en: 'Hello.', zh: '' }] });
});

test('the paper follows the theme until the learner chooses one', () => {
  applyV3Theme('D');
  // Runs even when an assertion fails; the next test expects the light paper as its fallback.
  onTestFinished(() => applyV3Theme('C'));
  expect(normalizeReadingPreferences({ size: 22 }).palette).toBe('dark');
  expect(normalizeReadingPreferences({ palette: 'light' }).palette).toBe('light');
});

test('a stored reading preference counts only as exactly one of its choices', () => {
  expect(normalizeReadingPreferences({ size: '22', spacing: 2.1, palette: 'sepia' })).toEqual({
    size: 20,
    spacing: 2.1,
    palette: 'light',
  });
});
