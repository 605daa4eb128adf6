// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { wordReviewKey } from '../../accounts/journal/journal_reviews';
import { journalKey } from '../../accounts/journal/journal_rules';
import { momentLabel } from '../../core/values/device_days';
import { findAll } from '../../core/elements';
import { coverPage, openCovers } from '../../core/routing/covers';
import { state } from '../../core/state';
import { settle } from '../../core/test_clock';
import { wordNoteKey } from '../rules/word_rows';
import { openWordPage } from '../test_page';
import { answered, cardOf, DAY, fieldsOf, NOW, someCards } from '../test_words';
import { describe } from './conflict_texts';

const message = '.vw-message';
/**
 * These two are laid over the page's data to take the journal from waiting to synchronised and
 * back.
 */
const waiting = { ready: false, status: '已保存在本机，等待同步' };
const synced = { ready: true, status: '已同步到当前账号' };

const GROUP_KEY = 'bcnWordSessionV1:me';
const ids = ['keeper', 'tide'];
/**
 * `order` is the reverse of `ids`, so a test can tell the sequence of studying, keeper first, from
 * that of checking, tide first.
 */
const group = { version: 1, id: 'g', ids, order: ['tide', 'keeper'], pos: 0, stage: 'study', results: [] };

test('a set that is asked for begins as soon as the journal is synchronised', () => {
  const page = openWordPage({ cards: someCards(3), ...waiting });
  page.feature.enter('learn');
  page.feature.mount(page.root);
  // The request to learn is remembered but starts nothing while the journal waits. The refresh
  // below, with `ready` set, begins the set without another tap.
  expect(page.set()).toBeNull();
  Object.assign(page.data, synced);
  page.feature.refresh();
  expect([page.text('.ws-head h1'), document.body.dataset.wordFocus]).toEqual(['语境学词', 'true']);
});

test('a set that is asked for takes the place of a listen list that was left open', async () => {
  const page = openWordPage({ cards: someCards(3) });
  // Opens the list so that there is something left over for the set to replace.
  await page.press('more', 'listen-list');
  page.feature.enter('learn');
  page.feature.mount(page.root);
  expect(page.text('.ws-head h1')).toBe('语境学词');
});

test('words that could not be read are not taken for removed ones, and can be asked for again', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await page.press('today');
  // The list is empty because the reading failed. The page must not conclude from this that the
  // words of the running set were removed.
  Object.assign(page.data, { cards: [], cardsReady: false, cardsFailed: true, ready: false });
  page.feature.refresh();
  expect(page.text('.ws-missing')).toMatch(/^词本暂时未同步.*重新同步 ?暂存返回$/);
  await page.press('pause');
  // Dashes stand for the counts: a zero would claim that nothing is due, which isn't known here.
  expect(page.text('.ws-today dl')).toBe('待复习—新词—');
  expect(page.text('.vw-sync')).toMatch(/^词本暂时未同步 ?重试同步/);
});

test('a review that is asked for without due words says so', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await page.press('word-list');
  // None of the three words has a review record, so none is due.
  page.feature.enter('review');
  page.feature.mount(page.root);
  expect(page.text('.v3-notice')).toBe('没有到期词，可以选择专项练习。');
});

test('a dialog over the word list stays on top of it when the page is redrawn', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await page.press('word-list');
  // Put over the page after the word list has opened its own screen. A refresh that registered the
  // list anew would place it above the dialog and change the order checked below.
  coverPage('dialog', { isOpen: () => page.root.isConnected, close: () => {} });
  page.feature.refresh();
  expect(openCovers()).toEqual(['word screen 1', 'dialog']);
});

test('words fall due on an open page, but typing is left alone', async () => {
  // One second after `NOW`, so nothing is due at the start. The 30 seconds that pass below make
  // tide the one due word of two.
  const fields = fieldsOf({ [wordReviewKey(cardOf('tide'))]: { interval: 0, dueAt: NOW + 1000 } });
  const page = openWordPage({ cards: someCards(2), fields });
  await page.press('word-list');
  await vi.advanceTimersByTimeAsync(30_000);
  expect(page.text('.vw-filter')).toBe('全部 2待复习 1需加强 0');

  // The text is typed and the field has the focus, but nothing is submitted. The refresh may
  // therefore update the status line, while the list still shows all words.
  page.fill('[name="query"]', 'ti').focus();
  Object.assign(page.data, waiting);
  page.feature.refresh();
  expect([page.text('[data-vw-status]'), page.text('.vw-list-heading')]).toEqual([waiting.status, '全部收藏2 个']);
  // The spaces and capitals don't hinder the search, so " TI " finds tide. The count is a dash, as
  // the journal is now waiting.
  await page.submit('query', ' TI ');
  expect([page.text('.vw-list-heading'), page.text('.vw-rows')]).toEqual(['搜索结果— 个', 'tide潮汐 进度待同步']);
});

test('a search finds an apostrophe whichever way it is written', async () => {
  const page = openWordPage({ cards: [cardOf("don't"), cardOf('tide', { sentence: 'That’s the tide.' })] });
  await page.press('word-list');
  const found = [];
  // The first search types a curly apostrophe for a word stored with a straight one, and the
  // second does the reverse for a sentence.
  for (const typed of ['don’t', "that's"]) {
    await page.submit('query', typed);
    found.push(page.text('.vw-rows b'));
  }
  expect(found).toEqual(["don't", 'tide']);
});

test('the list grows by thirty, and another owner finds the page as new', async () => {
  // One more than two steps of thirty, so 60 proves that the button adds a step and does not show
  // everything.
  const page = openWordPage({ cards: Array.from({ length: 61 }, (_, index) => cardOf(`w${index}`)) });
  const shown = () => page.root.querySelectorAll('[data-vw="detail"]').length;
  await page.press('word-list', '显示更多');
  expect(shown()).toBe(60);
  // Choosing a filter starts the list again at its first thirty.
  await page.press('filter');
  expect(shown()).toBe(30);
  page.data.owner = 'other';
  page.feature.refresh();
  expect([shown(), page.text('h2')]).toEqual([0, '单词记忆']);
});

// A row without `sent` has to be refused with the message. The others are found under the spelling
// in `sent`, trimmed and with straight apostrophes.
test.for([
  { typed: ' Don’t give-up ', sent: "Don't give-up" },
  { typed: '‘em', sent: "'em" },
  { typed: '3d' },
  { typed: 'café' },
  { typed: '' },
])('looking up $typed', async ({ typed, sent }) => {
  const page = openWordPage();
  await page.press('lookup');
  await page.submit('lookup-term', typed);
  expect([page.text('.vw-found h3'), page.text(message)]).toEqual(sent ? [sent, ''] : ['', '请输入英文单词或短语。']);
});

test('an answer without a word offers nothing to keep', async () => {
  const page = openWordPage();
  // Applies to a single call: the reply arrives properly but its card has no term.
  page.api.mockResolvedValueOnce({ card: {}, contextPending: false });
  await page.press('lookup');
  await page.submit('lookup-term', 'tide');
  expect([page.text('.vw-found'), page.text(message)]).toEqual(['', expect.stringContaining('不完整')]);
});

test('a failed add keeps the form, and the next leads on to the daily set', async () => {
  const page = openWordPage();
  // The browser's own error text is not meant for the learner, so the general message is expected.
  // Only the first call fails, and the same form succeeds at the second try.
  page.api.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await page.press('word-list', '＋ 添加单词');
  await page.submit('term', 'tide');
  expect([page.text(message), page.root.querySelector<HTMLInputElement>('[name="term"]')?.value]).toEqual([
    '未能收藏，请重试。',
    'tide',
  ]);
  await page.submit('term', 'tide');
  await page.press('进入每日学词');
  expect(page.text('.ws-study h2')).toBe('tide');
});

test('a word that no dictionary knows is doubted, may be kept all the same, and is not asked', async () => {
  const page = openWordPage();
  await page.press('lookup');
  await page.submit('lookup-term', 'applle');
  expect(page.text('.vw-found')).toMatch(/词典里没有这个词.*仍然加入词本/);
  await page.press('仍然加入词本');
  expect(page.text('.vw-found')).toContain('已在词本');
  // The daily set is filled with three words, yet not with the one just saved, since it has no
  // meaning to ask for.
  await page.press('word-home', '开始学词');
  expect(page.set().ids).toHaveLength(3);
  expect(page.set().ids).not.toContain('applle');
});

test('a word added by hand leaves the daily amount as it is', async () => {
  const page = openWordPage();
  await page.press('word-list', 'add');
  await page.submit('term', 'tide');
  expect(page.text(message)).toBe('已加入单词本，可以进入每日学词。');
  // Back on the recommendation, the footer still offers three new words a day, so adding by hand
  // has not altered the amount.
  await page.press('系统推荐');
  expect(page.text('.ws-today footer')).toContain('每日 3 个新词');
});

test.for(['term', 'query'])('what is typed as "%s" while a word is being added stays in its field', async (name) => {
  const page = openWordPage();
  // Receives the function that releases the reply. Until it is called the request stays open,
  // which leaves time to type in between.
  let answer = () => {};
  page.api.mockImplementationOnce(async (...request) => {
    await new Promise<void>((resolve) => (answer = resolve));
    return page.serve(...request);
  });
  await page.press('word-list', 'add');
  await page.submit('term', 'tide');
  // Typed after the form was sent, so the redraw that follows the reply must neither clear this
  // text nor put the sent word back.
  page.fill(`[name="${name}"]`, 'ti');
  answer();
  await settle();
  expect(page.text('.vw-rows')).toContain('tide');
  expect(page.root.querySelector<HTMLInputElement>(`[name="${name}"]`)?.value).toBe('ti');
});

test('a reply for an earlier owner leaves no trace', async () => {
  const page = openWordPage();
  page.api.mockImplementationOnce((...request) => {
    // The owner changes while the request is under way, so the reply belongs to someone who is no
    // longer there. It must bring neither a message nor a journal entry.
    page.data.owner = 'other';
    return page.serve(...request);
  });
  await page.press('word-list', 'add');
  await page.submit('term', 'tide');
  expect([page.text(message), page.save.mock.calls]).toEqual(['', []]);
});

test('a note and a mark are kept together, and the own meaning is the one that is asked', async () => {
  // An answer given one day before `NOW` falls due at `NOW`. The new due time at the end, `NOW +
  // DAY`, can thus be told from the old one.
  const fields = fieldsOf({ [wordReviewKey(cardOf('keeper'))]: answered({ at: NOW - DAY }) });
  const page = openWordPage({ cards: someCards(1), fields });
  await page.press('word-list', 'detail', '标记不熟悉');
  // Filled in but not submitted by itself. Submitting the meaning has to store this note too,
  // along with the mark set before. The tags in it check that a note is shown as text and not as
  // markup.
  page.fill('[name="note"]', '<i>keep</i>');
  await page.submit('meaning', '守灯塔的人');
  expect(page.data.fields[wordNoteKey(cardOf('keeper'))]?.value).toEqual({
    unfamiliar: true,
    note: '<i>keep</i>',
    meaning: '守灯塔的人',
  });
  expect(page.text('.vw-word-note')).toBe('我的笔记：<i>keep</i>');
  // The learner's own meaning takes the main place, and the one from the dictionary moves into the
  // details.
  expect([page.text('.vw-word-meaning'), page.text('.vw-word details p')]).toEqual(['守灯塔的人', '看守人']);

  // Practice is refused while the journal is not ready, and the same button works as soon as it
  // is.
  page.data.ready = false;
  await page.press('练这个词');
  expect(page.text(message)).toBe('请先同步词本，原有进度会保留。');
  page.data.ready = true;
  await page.press('练这个词');
  expect(page.text('.ws-prompt h2')).toBe('守灯塔的人');
  await page.answerRightly();
  // The word was on screen a moment ago, so the answer proves nothing new.
  expect(page.data.fields[wordReviewKey(cardOf('keeper'))]?.value).toMatchObject({ interval: 1, dueAt: NOW + DAY });
});

test('a word names its episode in Chinese where the catalogue can', async () => {
  // The card carries only the English title, so the Chinese one can come from nowhere but this
  // catalogue entry.
  state.v3Catalog = [{ id: 'film', title: 'Tides', titleZh: '潮汐的故事' }];
  const page = openWordPage({ cards: [cardOf('tide', { courseId: 'film', courseTitle: 'Tides' })] });
  await page.press('word-list', 'detail');
  expect(page.text('.vw-origin')).toMatch(/^潮汐的故事/);
});

test('each of the first three sentences leads to its film, unless the set could not be stored', async () => {
  // One source more than the page offers, to show that the buttons end at three.
  const sources = [1, 2, 3, 4].map((start) => ({ courseId: 'film', start }));
  const page = openWordPage({ cards: [cardOf('tide', { courseId: 'film', start: 1, sources })] });
  await page.press('word-list', 'detail', '▶ 原句 2');
  expect(page.text('.vw-sources')).toBe('▶ 原句 1▶ 原句 2▶ 原句 3');
  // From here on every write to the storage fails. The button pressed before has led to the film;
  // the next must show the message and stay, so `go` has a single call, with the second source.
  page.storage.setItem.mockImplementation(() => {
    throw new Error('full');
  });
  await page.press('回到原句');
  expect([page.go.mock.calls, page.text(message)]).toEqual([
    [['source', sources[1]]],
    expect.stringContaining('未能保存'),
  ]);
});

// The row with an empty note shows that such a record is still recognised by its members, and
// `undefined` stands for a side without any that are known.
test.for<[unknown, string]>([
  ['笔记', '笔记'],
  [{ dailyNew: 10, book: 'pack:early' }, '每日新学 10 个词，已选专题词本'],
  [{ mode: 'audio', attempts: 3, correct: 2 }, '专项练习 3 次，独立答对 2 次'],
  [answered({ at: NOW }), `独立拼写完成，下次复习 ${momentLabel(NOW + DAY)}`],
  [{ unfamiliar: true, note: '', meaning: '潮' }, '不熟悉；未填写记忆提示；我的释义：潮'],
  [undefined, '课程学习记录'],
])('one side of a conflict: %j', ([value, line]) => {
  expect(describe(value)).toBe(line);
});

test('records in conflict can be told apart, and ask for a choice without a status above them', () => {
  state.wordCards = someCards(2);
  // The values are plain numbers because only the names are compared. Both conflicts are of the
  // same kind, so the term of the card has to tell them apart.
  const conflicts = state.wordCards.map(({ id = '' }) => ({
    key: journalKey('vocabulary', 'word', id),
    local: 1,
    remote: 2,
  }));
  const page = openWordPage({ conflicts, status: '有修改冲突，请在个人中心确认' });
  const names = state.wordCards.map(({ term }) => expect.stringContaining(`词卡复习 · ${term}`));
  expect(findAll(page.root, '.v3-journal-conflict small').map(({ textContent }) => textContent)).toEqual(names);
  expect(page.text('.vw-sync')).toMatch(/^学习记录如何保存/);
  // A failed reading of the cards is reported ahead of the conflicts, as the changed beginning of
  // the text shows.
  page.data.cardsFailed = true;
  page.feature.refresh();
  expect(page.text('.vw-sync')).toMatch(/^词本暂时未同步 ?重试同步/);
});

test('an older group is studied, set aside, checked in its own order and ended', async () => {
  const page = openWordPage({ cards: someCards(2) }, { [GROUP_KEY]: group });
  page.fill('[name="note"]', '还没存');
  // A hint that is typed but not stored blocks the next step, so it can't be lost by moving on.
  await page.press('study-next');
  expect(page.text(message)).toBe('记忆提示尚未保存，请先保存再继续。');
  await page.submit('note', '存了');
  await page.press('study-next');
  page.tapAgain('study-next');
  await page.press('pause', '继续训练', '打乱顺序');
  // The group's own order asks tide first. The leading space and the capitals are forgiven.
  await page.submit('answer', ' TIDE');
  // Asking for the hint makes the next answer an assisted one. That is why the summary counts two
  // words checked, but one spelt alone and one to practise again.
  await page.press('check-next', 'hint');
  expect(page.text('.ws-hint')).toContain('我的提示：存了');
  await page.submit('answer', 'keeper');
  await page.press('查看本组小结');
  expect(page.text('.vw-summary dl')).toBe('已检查2独立拼对1需要巩固1');
  // The assisted word is marked as unfamiliar, and the note saved earlier in the set stays beside
  // the mark.
  expect(page.data.fields[wordNoteKey(cardOf('keeper'))]?.value).toMatchObject({ unfamiliar: true, note: '存了' });
  await page.press('finish');
  // Ending the group writes "null" under its key and does not remove the key.
  expect([page.texts.get(GROUP_KEY), page.text('h2')]).toEqual(['null', '单词记忆']);
});

const twice = { id: 'tide', correct: true, assisted: false };

// Each change breaks one rule for a group of two words: an order that names a word twice, a
// position beyond the end, two results for one word, and another version number. The page then
// opens as usual and leaves the stored text where it is.
test.for([{ order: ['tide', 'tide'] }, { pos: 3 }, { results: [twice, twice] }, { version: 2 }])(
  'an older group with %j is left in the storage, unused',
  (change) => {
    const page = openWordPage({ cards: someCards(2) }, { [GROUP_KEY]: { ...group, ...change } });
    expect([page.text('h2'), page.texts.has(GROUP_KEY)]).toEqual(['单词记忆', true]);
  },
);
