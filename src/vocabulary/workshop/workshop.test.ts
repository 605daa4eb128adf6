// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { wordReviewKey } from '../../accounts/journal/journal_reviews';
import { QUESTION_MODES } from '../../accounts/journal/word_values';
import { readLearnerProfileReply } from '../../accounts/profile/learner_profile';
import { settle } from '../../core/test_clock';
import { coreWords } from '../../words/content/core_words';
import { playEnglish } from '../../words/speech';
import { videoWordPacks } from '../../words/video_packs';
import { STARTER_PACKS } from '../../words/starter_packs';
import { challengeKey, dayKey, FIT_KEY, nextPractice, PLAN_KEY, practiceKey } from '../rules/practice_records';
import { packWord } from '../rules/word_level';
import { wordNoteKey } from '../rules/word_rows';
import { openWordPage, SET_KEY } from '../test_page';
import { answered, cardOf, DAY, fieldsOf, NOW, someCards } from '../test_words';
import { isIndependent } from './session';

// No test makes a sound. `playEnglish` only records its calls, and the tests themselves call the
// `onEnd` and `onError` they find there, which stands for the end or the failure of the audio.
vi.mock('../../words/speech', () => ({ playEnglish: vi.fn(), stopEnglishAudio: vi.fn(), audioOutputIssue: () => '' }));

type WordPage = ReturnType<typeof openWordPage>;

const notice = '.v3-notice';
const summit = readLearnerProfileReply({ profile: { englishLevel: 'summit' } });
const valueOf = ({ data }: WordPage, key: string) => data.fields[key]?.value;
/**
 * The arguments of the latest call: the text first, then the options with the callbacks, the rate
 * and the address of a clip. There must have been a call, or reading an argument throws.
 */
const lastSpoken = () => vi.mocked(playEnglish).mock.lastCall!;

/**
 * The mode buttons are found by their `data-mode`, so the tests need not know their labels.
 */
const practise = async (page: WordPage, mode: string) => {
  await page.press('more', 'skills');
  page.root.querySelector<HTMLElement>(`[data-mode="${mode}"]`)!.click();
};

/** The requests go through until so many have, and then one fails. */
const failAfter = ({ api, serve }: WordPage, count: number, message: string) => {
  // The answers are queued and used up in order. With a count of 4, requests one to four are
  // served and the fifth is rejected. Later requests get the usual answer of the mock again.
  for (let sent = 0; sent < count; sent += 1) api.mockImplementationOnce(serve);
  api.mockRejectedValueOnce(new Error(message));
};

test("an empty account is given today's words, learns them, and has then done its day", async () => {
  const page = openWordPage();
  expect(page.text('.ws-today dl')).toBe('待复习0新词3');
  await page.press('开始学词');
  // The first key of each request tells where the word comes from, so this checks that a word from
  // a film stands between two core words.
  expect(page.api.mock.calls.map(([, body]) => Object.keys(body)[0])).toEqual([
    'coreWordId',
    'videoPackId',
    'coreWordId',
  ]);

  await page.finishSet();
  // Three words give six answers, because each new word is asked for twice.
  expect(page.text('.ws-report dl')).toBe('练习词数3独立答对6/6需要再练0');
  await page.press('完成，返回单词首页');
  expect(page.text('.ws-today')).toMatch(/连续 1 天.*现在没有要复习的词。今天的新词也学完了。 今日计划已完成/);
  // Once the day is done, the main button only gives a notice. `null` shows that it began no set.
  await page.press('今日计划已完成');
  expect([page.text(notice), page.set()]).toEqual([expect.stringContaining('今日任务已完成'), null]);
});

/**
 * One answer for each of three skills, all a day old, so that the word is due today. `dueWords`
 * and other tests build their records from it.
 */
const skillsOfYesterday = (['meaning', 'audio', 'spelling'] as const).map((mode) => ({ at: NOW - DAY, mode }));
const skillsDue = answered(...skillsOfYesterday);

/**
 * Gives cards `w0`, `w1` and so on, each with a meaning of its own, and a review record for each
 * under its `wordReviewKey`. The result can be spread into the options of `openWordPage`.
 */
const dueWords = (count: number) => {
  const cards = Array.from({ length: count }, (_, index) => cardOf(`w${index}`, { basicMeaning: `词${index}` }));
  return { cards, fields: fieldsOf(Object.fromEntries(cards.map((card) => [wordReviewKey(card), skillsDue]))) };
};

test('whoever listens to the screen hears each new word with the button that leads on', async () => {
  const page = openWordPage({ cards: someCards(3) });
  page.root.querySelector<HTMLElement>('[data-ws="today"]')!.focus();
  const heard = [];
  for (const command of ['today', 'study-next', 'study-next', 'study-next']) {
    await page.press(command);
    // `aria-describedby` can hold several ids, and the text of each is collected. Without the
    // attribute the list is empty, as on the first question, where only the label of the button is
    // heard.
    const ids = document.activeElement?.getAttribute('aria-describedby')?.split(' ') ?? [];
    heard.push([document.activeElement?.textContent, ...ids.map((id) => page.text(`#${id}`))]);
  }
  expect(heard).toEqual([
    ['认读完成，下一词', 'keeper', '看守人'],
    ['认读完成，下一词', 'tide', '潮汐'],
    ['开始练习', 'dough', '面团'],
    ['听单词发音'],
  ]);
});

// The hardest word stands first among the cards, so its last place in the set can't come from the
// order in which the cards are given.
test('the review of due words goes straight on to the new ones, of which the hardest come last', async () => {
  const cards = [cardOf('hive', { wordLevel: 4 }), ...someCards(3)];
  // Index 2 is `tide`, as `hive` was put before the three other cards. It is the only word with a
  // record, and so the only one to review.
  const page = openWordPage({ cards, fields: fieldsOf({ [wordReviewKey(cards[2]!)]: answered({ at: NOW - DAY }) }) });
  expect(page.text('.ws-today > p')).toBe('先复习，再学新词；不用自己挑练习方式。');
  await page.press('开始复习');
  expect(page.set()).toMatchObject({ purpose: 'review', ids: ['tide'] });
  await page.answerRightly();
  await page.press('接着学 3 个新词');
  expect(page.set()).toMatchObject({ purpose: 'learn', ids: ['keeper', 'dough', 'hive'], stage: 'study' });
  await page.finishSet();
  // The report covers both sets: one review question and two for each of the three new words make
  // seven answers, for four words.
  expect(page.text('.ws-report dl')).toMatch(/^练习词数4独立答对7\/7/);
});

// A set takes at most five due words. With 8 due, three are left after the first set, and the
// three new words come next: 5 + 3 = 8 words. With 11 due, six are left, so a second review comes
// before the new words: 5 + 5 = 10. In both cases the button at the end offers to go on.
test.for([
  { due: 4, first: 4, second: 'learn', words: 7, left: '完成，返回单词首页' },
  { due: 8, first: 5, second: 'learn', words: 8, left: '继续今日计划' },
  { due: 11, first: 5, second: 'review', words: 10, left: '继续今日计划' },
])('with $due due words, the second set is one to $second', async ({ due, first, second, words, left }) => {
  const page = openWordPage(dueWords(due));
  await page.press('开始复习');
  expect(page.set().questions).toHaveLength(first);
  // `first` is there only once the second set has begun, so the loop runs to the end of the first
  // set whatever its length.
  while (!page.set().first) {
    await page.answerRightly();
    await page.press('next');
  }
  expect(page.set().purpose).toBe(second);
  await page.finishSet();
  expect([page.set().purpose, page.text('.ws-report dl dd')]).toEqual([second, String(words)]);
  expect(page.text('.ws-report .v3-primary')).toBe(left);
});

test('words that are missed day after day leave room for the other due ones', async () => {
  const { cards, fields } = dueWords(10);
  const missed = answered({ at: NOW - DAY, correct: false });
  // The records of `w5` to `w9` replace those from `dueWords`, because they are spread last below.
  const ofMissed = fieldsOf(Object.fromEntries(cards.slice(5).map((card) => [wordReviewKey(card), missed])));
  const page = openWordPage({ cards, fields: { ...fields, ...ofMissed } });
  await page.press('开始复习');
  // Missed and other words take turns, beginning with a missed one. Five places thus hold three
  // missed words and two others. Without the turns, the five missed words could fill the whole
  // set.
  expect(page.set().ids).toEqual(['w5', 'w0', 'w6', 'w1', 'w7']);
});

test('new words that cannot be saved leave the report of the review, which does not show before', async () => {
  const page = openWordPage(dueWords(1));
  let refuse = () => {};
  // The request stays open until `refuse` is called, so the test can look at the page between the
  // end of the review and the failure.
  page.api.mockImplementationOnce(
    () => new Promise((_, reject) => (refuse = () => reject(new Error('服务暂不可用。')))),
  );
  await page.press('开始复习');
  await page.answerRightly();
  await page.press('next');
  // While the new words are on their way, the button says so and there is no report yet. It would
  // otherwise appear and vanish again when the saving succeeds.
  expect([page.text('.ws-feedback .ws-foot'), page.text('.ws-report')]).toEqual(['正在准备…', '']);
  refuse();
  await settle();
  expect(page.text('.ws-report')).toMatch(/新词还没有加入。服务暂不可用。.*练习词数1/);
});

test('whoever was taught all words but the much easier ones is told so, and can still add to the days in a row', async () => {
  // Words of films are turned into cards in the same way as the core words, so that the learner
  // has a record for both sources. Levels 0 and 1 are left out, and these are the much easier
  // words for this profile.
  const ofFilms = videoWordPacks().flatMap((pack) => pack.words.map((word) => packWord(pack, word)));
  const cards = [...coreWords(), ...ofFilms].filter(({ wordLevel }) => wordLevel > 1);
  const learnt = answered({ at: NOW - 0.75 * DAY });
  const page = openWordPage({
    profile: summit,
    cards,
    fields: fieldsOf(Object.fromEntries(cards.map((card) => [wordReviewKey(card), learnt]))),
  });
  // Nothing is due, as the answers are only 18 hours old, and yet five words are offered for
  // review. That is what lets the learner add a day to the row.
  expect(page.text('.ws-today')).toMatch(/连续 0 天 待复习0新词0 这次复习 5 个词。推荐的新词都学过了/);
  await page.press('开始复习');
  await page.finishSet();
  await page.press('完成，返回单词首页');
  expect(page.text('.ws-today')).toMatch(
    /连续 1 天 待复习0新词0 现在没有要复习的词。推荐的新词都学过了.*今日计划已完成/,
  );
});

test('an easy word that the learner has saved is still taught, after the harder ones', async () => {
  const cards = [cardOf('keeper', { wordLevel: 0 }), cardOf('hive', { wordLevel: 4 })];
  const page = openWordPage({ profile: summit, cards });
  await page.press('开始学词');
  // Only the first two places are compared, since the set may be filled up with recommended words
  // after the saved ones.
  expect(page.set().ids.slice(0, 2)).toEqual(['hive', 'keeper']);
});

test('whoever stops after the review has finished it, and begins afresh next day', async () => {
  const page = openWordPage(dueWords(1));
  await page.press('开始复习');
  await page.answerRightly();
  // Taken before the pause, so the second page below starts from a stored review whose only
  // question is answered but which was never closed.
  const closed = page.texts.get(SET_KEY)!;
  await page.press('pause');
  expect(page.text('.ws-today')).toMatch(/待复习0新词3 这次学 3 个新词。 开始学词/);

  const nextDay = openWordPage(dueWords(2), { [SET_KEY]: JSON.parse(closed) });
  // The stored review is not resumed: the page offers a new review of the two due words.
  expect(nextDay.text('.ws-today')).toMatch(/待复习2新词3.*开始复习/);
});

test('a second set that is finished on another day has a report of its own', async () => {
  const page = openWordPage(dueWords(1));
  await page.press('开始复习');
  await page.answerRightly();
  await page.press('next');
  // The clock moves on between the two sets. The report then counts the three new words alone, not
  // four together with the reviewed one.
  vi.advanceTimersByTime(3 * DAY);
  await page.finishSet();
  expect([page.text('.ws-report h2'), page.text('.ws-report dl dd')]).toEqual(['这一组，完成了！', '3']);
});

test('whoever leaves while the new words are being saved finds them later', async () => {
  const page = openWordPage(dueWords(1));
  let answer = () => {};
  page.api.mockImplementationOnce(
    (action, body) => new Promise((resolve) => (answer = () => resolve(page.serve(action, body)))),
  );
  await page.press('开始复习');
  await page.answerRightly();
  // The pause is pressed while the request for the first new word is still open, so leaving must
  // not cancel the saving.
  await page.press('next', 'pause');
  expect(page.text('.ws-today > button')).toBe('正在准备…');
  answer();
  await settle();
  // The set was made although nobody was looking at it, and it waits at its beginning.
  expect(page.text('.ws-today')).toMatch(/已完成 0 \/ 9 题.*继续练习/);
});

// A right answer moves the word on by days, a miss by minutes. Both leave nothing due directly
// after the report, so the missed word does not come back at once.
test.for([
  { misses: 0, next: '复习 3/23' },
  { misses: 1, next: '复习 3/20 12:10' },
])('a review with $misses misses asks one question for all that is due', async ({ misses, next }) => {
  const page = openWordPage({ ...dueWords(1), profile: summit });
  await page.press('开始复习');
  // The word has records for three skills, but at this level a single listening question stands
  // for all of them.
  expect(page.set().questions.map(({ mode }) => mode)).toEqual(['listening']);
  await page.finishSet(misses);
  expect(page.text('.ws-report li')).toContain(next);
  await page.press('finish');
  expect(page.text('.ws-today dl')).toBe('待复习0新词0');
});

test('a word that needed a hint comes back today, and is then asked for the same', async () => {
  const page = openWordPage({ ...dueWords(1), profile: summit });
  await page.press('开始复习', '看提示');
  await page.answerRightly();
  await page.press('next');
  await page.finishSet();
  expect(page.text('.ws-report')).toMatch(/需要再练1 w0需要巩固 复习 3\/20 12:10/);
  // With a hint the answer still counts as right and adds no failure. `assisted` and the mark for
  // unfamiliar words are what bring the word back on the same day.
  expect(valueOf(page, wordReviewKey(cardOf('w0')))).toMatchObject({
    memory: { lastOutcome: 'correct', assisted: true, failures: 0 },
  });
  expect(valueOf(page, wordReviewKey(cardOf('w0'), 'word-note'))).toMatchObject({ unfamiliar: true });

  await page.press('finish');
  // One hour takes the clock past the 12:10 that the report named. The refresh is needed because
  // moving the clock does not by itself make the page look again.
  vi.advanceTimersByTime(DAY / 24);
  page.feature.refresh();
  await page.press('开始复习');
  expect(page.question()).toMatchObject({ id: 'w0', mode: 'listening' });
});

test('a new word that needed a hint is asked for the same on the next day', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await page.press('today', 'study-next', 'study-next', 'study-next');
  // The id and the mode are kept because the question that got the hint has to be found again in
  // the set of the next day.
  const { id, mode } = page.question();
  await page.press('hint');
  await page.finishSet();
  await page.press('finish');
  vi.advanceTimersByTime(DAY);
  page.feature.refresh();
  await page.press('开始复习');
  expect(page.set().questions.find((question) => question.id === id)).toMatchObject({ mode });
});

// Only spelling, where the whole word is written from memory, clears the mark. Putting given
// letters in order and judging oneself leave it.
test.for([
  { mode: 'spelling', unfamiliar: false },
  { mode: 'tiles', unfamiliar: true },
  { mode: 'recall', unfamiliar: true },
])('only what proves that a word is known takes its mark away: $mode', async ({ mode, unfamiliar }) => {
  const [card] = someCards(1);
  const noteKey = wordNoteKey(card!);
  const page = openWordPage({
    cards: [card!],
    fields: fieldsOf({ [noteKey]: { unfamiliar: true, note: '', meaning: '' } }),
  });
  await practise(page, mode);
  await page.answerRightly();
  expect(valueOf(page, noteKey)).toMatchObject({ unfamiliar });
});

test('a challenge without a mistake leaves the memory of its words as it was', async () => {
  const cards = someCards(5);
  // The first card has no record on purpose. If the challenge wrote one for it, the list of keys
  // below would be longer.
  const fields = fieldsOf(Object.fromEntries(cards.slice(1).map((card) => [wordReviewKey(card), skillsDue])));
  const page = openWordPage({ cards, fields });
  await page.press('more', 'challenge', 'level');
  await page.finishSet();
  expect(page.text('.ws-report')).toContain('★★★');
  const { id } = page.set();
  // Only the record of the day and that of the challenge are added. The next check makes sure that
  // the old records also kept their values.
  expect(Object.keys(page.data.fields)).toEqual([...Object.keys(fields), dayKey(NOW), challengeKey(id)]);
  expect(page.data.fields).toMatchObject(fields);
  expect([...page.texts.keys()]).toEqual([SET_KEY]);
});

// Runs once for each entry of `QUESTION_MODES`, so a new mode is tested without any change here.
// Twelve cards are more than a set holds, which shows the limit of ten.
test.for(QUESTION_MODES)('free practice in the mode %s takes ten words to a report', async (mode) => {
  const page = openWordPage({ cards: coreWords().slice(0, 12) });
  await practise(page, mode);
  await page.finishSet();
  const { ids, results } = page.set();
  // In modes where learners judge themselves, a result is `selfChecked`. In the others the answer
  // must have been given without help.
  expect([ids.length, results.every((result) => result.selfChecked || isIndependent(result))]).toEqual([10, true]);
  expect(page.text('.ws-report h2')).toBe('这一组，完成了！');
});

test('free practice goes on to the words that were not practised for longest, where the mode suits them', async () => {
  const cards = Array.from({ length: 14 }, (_, index) =>
    cardOf(`w${index}`, { basicMeaning: `词${index}`, sentence: '' }),
  );
  // Only three cards have a sentence, so the mode `context` has to leave out the other eleven.
  for (const index of [0, 5, 13]) cards[index]!.sentence = `A w${index}.`;
  const page = openWordPage({ cards });
  const practised = async (mode: string) => {
    await practise(page, mode);
    const { ids } = page.set();
    await page.finishSet();
    await page.press('finish');
    // One second between the sets gives their answers different times, and the order by last
    // practice depends on these.
    vi.advanceTimersByTime(1000);
    return ids;
  };
  const [first, second] = [await practised('spelling'), await practised('spelling')];
  // The first set takes ten of the 14 words. The second can only bring the total to 14 if it takes
  // the four that are left before it repeats others.
  expect(new Set([...first, ...second]).size).toBe(14);
  expect((await practised('context')).sort()).toEqual(['w0', 'w13', 'w5']);
});

test('the new words of the chosen book come first', async () => {
  const page = openWordPage({ cards: someCards(6) });
  await page.press('more', 'theme-books', '我的一天', '加入 10 个新词', '开始学词');
  const book = STARTER_PACKS.primary.words.map(({ term }) => term);
  // The six saved cards are new words as well and were there first, yet none of them may be in the
  // set. Ids are compared with terms here, so the cards of this page must have their term as id.
  expect(page.set().ids.filter((id) => !book.includes(id))).toEqual([]);
});

test('a miss is shown beside the answer, asked once more, and offered for a set of its own', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await practise(page, 'spelling');
  const { id } = page.question();
  // Blanks alone are no answer. The learner gets a notice, and the question stays open without a
  // miss.
  await page.submit('workshop-answer', '  ');
  expect(page.text(notice)).toBe('先输入英文，或选择“还没记住”。');
  await page.submit('workshop-answer', '<b>x');
  // The typed `<b>x` has to appear as text and not become an element. The total is 4 because the
  // missed word was added to the three questions at the end.
  expect([page.text('.ws-feedback dl'), page.text('.ws-head > span')]).toEqual([`刚才的答案<b>x 正确答案${id}`, '1/4']);

  await page.press('next');
  await page.finishSet();
  // Index 3 is the added question. Its answer is right but counts as assisted, since the solution
  // was shown earlier in the set.
  expect(page.set().results[3]).toMatchObject({ correct: true, assisted: true });
  // A word book that is not ready must not lose the report: the command gives a notice, and works
  // once the book is ready again.
  page.data.ready = false;
  await page.press('集中重练这些词');
  expect(page.text('.ws-report')).toContain('请先同步词本，原有进度会保留。');
  page.data.ready = true;
  await page.press('集中重练这些词');
  expect(page.set()).toMatchObject({ purpose: 'retry', stage: 'study', ids: [id] });
});

// The same answer is taken as right for spelling and as a miss for listening, where the form that
// was heard is what counts.
test.for([
  ['spelling', '答对了！再进步一点'],
  ['listening', '找到薄弱点，就是进步'],
] as const)('"teeth" for "tooth" in the mode %s: %s', async ([mode, verdict]) => {
  const page = openWordPage({ cards: [cardOf('tooth', { basicMeaning: '牙齿' })] });
  await practise(page, mode);
  await page.submit('workshop-answer', 'Teeth');
  expect(page.text('.ws-feedback h2')).toBe(verdict);
});

test('an answer whose third write fails stays open, and counts once at the second try', async () => {
  const page = openWordPage({ cards: someCards(1) });
  await practise(page, 'spelling');
  page.saveAll.mockReturnValueOnce(false);
  // As `saveAll` reports a failure, the writes go through `save` one by one. The first two succeed
  // and the third does not, so the answer is half written when the learner tries again.
  page.save.mockImplementationOnce(page.write).mockImplementationOnce(page.write).mockReturnValueOnce(false);
  await page.answerRightly();
  expect([page.text(notice), page.set().results]).toEqual(['不熟词标记未能保存，请重试。', []]);
  await page.answerRightly();
  expect(page.text('.ws-feedback h2')).toBe('答对了！再进步一点');
  // The review record was already written at the first try. One attempt and an interval of 1 show
  // that the second try did not count the same answer twice.
  expect(valueOf(page, wordReviewKey(cardOf('keeper')))).toMatchObject({ interval: 1, memory: { attempts: 1 } });
  expect(valueOf(page, practiceKey(cardOf('keeper')))).toMatchObject({ attempts: 1 });
});

test('an answer counts although the last two came from a device whose clock is ahead', async () => {
  const ahead = NOW + 600_000;
  // The practice record is five seconds later still than the review record, so the new answer has
  // to look at both to find the latest time.
  const recalled = nextPractice(undefined, { correct: true, mode: 'recall', attemptId: 'a' }, ahead + 5000);
  const [card] = someCards(1);
  const fields = fieldsOf({ [wordReviewKey(card!)]: answered({ at: ahead }), [practiceKey(card!)]: recalled });
  const page = openWordPage({ cards: [card!], fields });
  await practise(page, 'spelling');
  await page.answerRightly();
  // The answer can't be earlier than what is stored, so it gets the latest stored time and not
  // that of this device. Ten minutes ahead is tolerated, a whole day in the next test is not.
  expect(valueOf(page, wordReviewKey(card!))).toMatchObject({ memory: { attempts: 2, lastAt: ahead + 5000 } });
});

test('a clock that was set back is told, and writes nothing', async () => {
  const fields = fieldsOf({ [wordReviewKey(cardOf('keeper'))]: answered({ at: NOW + DAY }) });
  const page = openWordPage({ cards: someCards(1), fields });
  await practise(page, 'spelling');
  await page.answerRightly();
  // The fields are compared as a whole, so not even the record of the day may have been written.
  expect([page.text(notice), page.data.fields]).toEqual([expect.stringContaining('请核对时间'), fields]);
});

test('the second tap of a double tap passes over no card unread', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await practise(page, 'recall');
  await page.press('reveal');
  // `self-yes` takes the place of the button that was just pressed, so a quick second tap would
  // hit it before the meaning was read. The tap is ignored, and the deliberate press after it
  // counts.
  page.tapAgain('self-yes');
  expect(page.set().results).toEqual([]);
  await page.press('self-yes');
  expect(page.set().results).toHaveLength(1);
});

test('an unfinished set wins over another start, and a set that cannot be stored does not begin', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await page.press('more', 'skills');
  // The storage fails once only. The set must be stored before it is shown, as it would otherwise
  // be lost when the page is closed.
  page.storage.setItem.mockImplementationOnce(() => {
    throw new Error('full');
  });
  await page.press('practice');
  expect([page.text(notice), page.text('.ws-practice')]).toEqual([expect.stringContaining('未能保存这一组'), '']);

  await page.press('more', 'skills', 'practice', 'pause');
  expect(page.text('.ws-today')).toContain('已完成 0 / 3 题');
  await practise(page, 'tiles');
  // The mode `tiles` was asked for, but the heading is that of the paused set, and the notice
  // tells why.
  expect([page.text('.ws-head h1'), page.text(notice)]).toEqual(['看词选义', '先继续上次未完成的一组，避免丢失进度。']);
});

test('a stored set comes back with its half-built word, and waits for a card that is gone', async () => {
  const first = openWordPage({ cards: someCards(1) });
  await practise(first, 'tiles');
  await first.press('k', 'e', 'r', 'undo');

  // The page starts with the set of the first page and with neither the journal nor the cards
  // ready, as happens after a reload.
  const page = openWordPage({ loading: true, cardsReady: false }, { [SET_KEY]: first.set() });
  // Three states in turn on the same page: still loading, loaded without the card, and loaded with
  // it. The set must survive the first two, where its word can't be found.
  const headings = [{ loading: true }, { loading: false, cardsReady: true }, { cards: someCards(1) }].map((change) => {
    Object.assign(page.data, change);
    page.feature.refresh();
    return page.text('h2');
  });
  // Three letters were pressed and one taken back, so `ke` is the state that has to return.
  expect([...headings, page.text('.ws-built')]).toEqual(['正在读取你的词本…', '这个词暂不在当前词本', '看守人', 'ke']);
});

test('a set that another tab has taken further goes on from there, and one that it has ended is over', async () => {
  const page = openWordPage({ cards: someCards(3) });
  await practise(page, 'spelling');
  // Does what another tab does: it changes the stored text, and then the browser sends a `storage`
  // event. Without the event the page would not look.
  const store = (set: unknown) => {
    page.texts.set(SET_KEY, JSON.stringify(set));
    window.dispatchEvent(new Event('storage'));
  };
  const results = [{ index: 0, correct: true, assisted: false }];
  store({ ...page.set(), pos: 1, results });
  expect(page.text('.ws-head > span')).toBe('2/3');
  page.fill('#ws-answer', 'ti');
  // Typing stores the set again. The position and the results from the other tab must still be in
  // it, or this tab would undo the progress made there.
  expect(page.set()).toMatchObject({ pos: 1, results, draft: { answer: 'ti' } });
  // `null` is how an ended set is stored, so this tab returns to the start page too.
  store(null);
  expect(page.text('h2')).toBe('单词记忆');
});

test('a half-done set does not ask again for what was practised meanwhile on another device', async () => {
  const page = openWordPage(dueWords(3));
  await page.press('开始复习');
  await page.answerRightly();
  await page.press('next');
  const { id, questions } = page.set();
  // The attempt id consists of the set's id and the place of the question, so an answer given
  // elsewhere in this same set can be told from one of another set.
  const ofPhone = { at: NOW + 60_000, mode: 'spelling', attemptId: `${id}:1` } as const;
  const practiseOnPhone = (place: number, attemptId: string) => {
    const card = cardOf(questions[place]!.id);
    page.write(wordReviewKey(card), answered(...skillsOfYesterday, { ...ofPhone, attemptId }));
    page.feature.refresh();
  };
  // Another set has asked for the next word, and this one for the last.
  practiseOnPhone(1, 'other:0');
  // Three questions, of which the first is answered. The second is dropped, as its word was
  // practised elsewhere, so the page stands at the second of two.
  expect(page.text('.ws-head > span')).toBe('2/2');
  practiseOnPhone(2, `${id}:2`);
  // The last question is answered too, under the id of this set. Nothing is left to ask, so the
  // set is over and the new words are offered.
  expect(page.text('.ws-today')).toMatch(/待复习0.*开始学词/);
});

test('while an answer is being written, the set does not take it for one of another device', async () => {
  const page = openWordPage(dueWords(1));
  await page.press('开始复习');
  let shown = '';
  // Refreshes the page between the write and the result. At that moment the word looks practised,
  // although the set has not recorded the answer yet.
  page.saveAll.mockImplementationOnce((edits) => {
    for (const { key, value } of edits) page.write(key, value);
    page.feature.refresh();
    shown = page.text('.ws-head > span');
    return true;
  });
  await page.press('还没记住');
  // If the set took the new record for one from elsewhere, it would drop the question that is just
  // being answered.
  expect(shown).toBe('1/1');
});

test('a question that was begun stays, although its word was practised meanwhile', async () => {
  const page = openWordPage(dueWords(2));
  // Pressing `A` begins the first question. The second is not begun, so it is dropped below, and
  // `1/1` is left.
  await page.press('开始复习', 'A');
  const question = page.text('.ws-question');
  for (const { id } of page.set().questions) {
    page.write(wordReviewKey(cardOf(id)), answered(...skillsOfYesterday, { at: NOW + 60_000 }));
  }
  page.feature.refresh();
  expect([page.text('.ws-question'), page.text('.ws-head > span')]).toEqual([question, '1/1']);
});

test('a failure among the recommended words keeps those before it and begins no set', async () => {
  const page = openWordPage();
  // The first recommended word is saved and the second fails. The others are not tried.
  failAfter(page, 1, 'Failed to fetch');
  await page.press('today');
  expect(page.text(notice)).toBe('已保存 1 个新词，已有进度保留。请重试。');
  expect([page.data.cards.length, page.set()]).toEqual([1, null]);
  // The word that was saved can be learned while the others still fail.
  failAfter(page, 0, 'Failed to fetch');
  await page.press('today');
  // The very first request fails this time, but a saved new word is there already, and so a set of
  // this one word begins.
  expect(page.set()).toMatchObject({ purpose: 'learn', ids: [page.data.cards[0]!.id] });
});

test('while words are being saved no command runs, and another owner gets nothing of them', async () => {
  const page = openWordPage();
  let answer = () => {};
  page.api.mockImplementationOnce(() => new Promise((resolve) => (answer = () => resolve(page.serve('lookup', {})))));
  // The request is held open, and `more` is pressed meanwhile. It must have no effect, as the text
  // of the button shows.
  await page.press('today', 'more');
  expect(page.text('.ws-today > button')).toBe('正在准备…');
  page.data.owner = 'other';
  page.feature.refresh();
  answer();
  await settle();
  // After the change of owner, the late answer leads to no further request and to no stored set.
  // The new owner finds the start button ready to use and not still busy.
  expect([page.text('.ws-today > button'), page.api.mock.calls.length, page.texts.size]).toEqual(['开始学词', 1, 0]);
});

test('a theme book that failed halfway sends only the rest, and then becomes the word book', async () => {
  // The card differs from the word of the book in its capital letter and still counts as saved, so
  // nine of the ten words are offered.
  const page = openWordPage({ cards: [cardOf('Dog')] });
  failAfter(page, 4, '服务暂不可用。');
  await page.press('more', 'theme-books', '加入 9 个新词');
  expect(page.text(notice)).toBe('这次已加入 4 个词；其余词未改动。服务暂不可用。');
  await page.press('加入 5 个新词');
  // One card from the beginning, four from the first try and five from the second. Had the second
  // try sent all again, there would be more requests.
  expect(page.data.cards).toHaveLength(10);
  expect(valueOf(page, PLAN_KEY)).toEqual({ version: 1, dailyNew: 3, book: 'pack:early' });
  await page.press('more', 'theme-books', '切换到这个主题词本');
  // Ten requests in all: four served, one failed, then five. Choosing the book afterwards sends
  // none, since all its words are there.
  expect([page.text(notice), page.api.mock.calls.length]).toEqual([expect.stringContaining('先学这一组'), 10]);
});

test("a beginner's list of films begins with the slow ones, and no list opens empty", async () => {
  const slow = videoWordPacks().filter(({ discoveryLevel }) => discoveryLevel === 'slow');
  const hard = videoWordPacks().find(({ discoveryLevel }) => discoveryLevel === 'L4')!;
  const listed = async (given: Parameters<typeof openWordPage>[0]) => {
    const page = openWordPage(given);
    await page.press('more', 'video-packs');
    return [page.text('.ws-levels [aria-pressed="true"]'), page.root.querySelectorAll('[data-ws="video-pack"]').length];
  };
  expect(await listed({})).toEqual(['慢速英语', slow.length]);
  // The only film is a hard one, so there is no slow category to begin with. The list falls back
  // to `all`, which is not empty.
  expect(await listed({ catalog: [{ id: hard.courseId }] })).toEqual(['全部', 1]);
});

test("a film's pack begins with the suitable unsaved words ticked, and saves what is ticked", async () => {
  const pack = videoWordPacks().find(({ words }) => words.filter(({ wordLevel }) => wordLevel === 0).length > 2)!;
  const [saved, ...suitable] = pack.words.filter(({ wordLevel }) => wordLevel === 0);
  const harder = pack.words.find(({ wordLevel }) => wordLevel > 0)!;
  // The card shares only its `senseId` with the word of the film. That is enough for it to count
  // as saved and to be left unticked.
  const page = openWordPage({ cards: [cardOf(saved!.term, { senseId: saved!.senseId })] });
  page.feature.openVideoPack(pack.courseId);
  page.feature.mount(page.root);
  expect(page.text('.ws-pick small')).toBe('L0 · 已在词本');

  page.root.querySelector('details')!.open = true;
  // The harder words are in a fold. Ticking one renders the page again, and the fold must not
  // close under the learner's hand.
  page.fill(`[data-video-word="${harder.id}"]`, true);
  expect(page.root.querySelector('details')!.open).toBe(true);
  await page.press(`加入词本 · ${suitable.length + 1} 词`);
  // Filtering the pack gives the order in which the requests are expected: that of the film, not
  // that of the ticks. The saved word is not sent.
  const sent = pack.words.filter((word) => word === harder || suitable.includes(word));
  expect(page.api.mock.calls).toEqual(sent.map(({ id }) => ['add', { videoPackId: pack.id, videoWordId: id }]));
  expect(valueOf(page, PLAN_KEY)).toMatchObject({ book: `course:${pack.courseId}` });
});

test('a film whose words are all much too easy lists them and ticks none', () => {
  const pack = videoWordPacks().find(({ words }) => words.every(({ wordLevel }) => wordLevel < 2))!;
  const page = openWordPage({ profile: summit });
  page.feature.openVideoPack(pack.courseId);
  page.feature.mount(page.root);
  expect(page.text('.ws-video')).toMatch(/暂无适合当前起点的新词.*加入词本 · 0 词/);
  // All words are listed, although none suits this level. Only the number on the button shows that
  // none is ticked.
  expect(page.root.querySelectorAll('.ws-pick label')).toHaveLength(pack.words.length);
});

test('the daily amount is stored, and a second feedback within a week refers to the level of the first', async () => {
  const earlier = { version: 1, difficulty: 'hard', level: 3, at: NOW - 6 * DAY };
  const page = openWordPage({ fields: fieldsOf({ [FIT_KEY]: earlier }) });
  await page.press('plan', '太简单');
  // Only the difficulty and the time are new. The level stays at 3, because the first feedback is
  // just six days old, and a level already shifted by it must not be the base of the next.
  expect(valueOf(page, FIT_KEY)).toEqual({ ...earlier, difficulty: 'easy', at: NOW });
  await page.press('10');
  expect([page.text(notice), page.text('.ws-today footer span')]).toEqual([
    '每日新词量已设为 10 个。',
    '每日 10 个新词 · 每组最多 5 个',
  ]);
});

test('a level is not left before its result is saved, and then opens the next', async () => {
  const page = openWordPage({ cards: someCards(6) });
  // Only the result of the level is refused, and all other writes go through. This separates the
  // saving of the level from the saving of the answers.
  page.save.mockImplementation((key, value) => !key.includes('word-challenge') && page.write(key, value));
  await page.press('more', 'challenge', 'level');
  await page.finishSet(3);
  // The first letters of the modes show that five words are asked for in three rounds, one mode
  // after the other, and not mixed.
  expect(
    page
      .set()
      .questions.map(({ mode }) => mode[0])
      .join(''),
  ).toBe('mmmmmtttttsssss');
  // Leaving is held back while the result is not saved, since the next level opens only by that
  // record.
  await page.press('finish');
  expect(page.text('.ws-report > header')).toMatch(/关卡成绩未能保存，请重试。.*★★☆.*保存成绩后即可解锁下一关/);

  page.save.mockImplementation(page.write);
  await page.press('重试保存成绩');
  // Three misses among 15 questions leave 12 right ones.
  expect(valueOf(page, challengeKey(page.set().id))).toMatchObject({ correct: 12, total: 15 });
  // Clears the record of the calls, so the empty list at the end proves that leaving the saved
  // level does not write it a second time.
  page.save.mockClear();
  await page.press('finish', 'more', 'challenge');
  expect([page.text('.ws-path'), page.save.mock.calls]).toEqual([expect.stringMatching(/再挑战.*开始$/), []]);
});

test('two players take turns, a hint costs the point, and nothing reaches the journal', async () => {
  const page = openWordPage({ cards: someCards(5) });
  await page.press('more', 'duel', 'duel-start');
  for (let turn = 0; turn < 10; turn += 1) {
    // Turns are counted from 0, so player 1 has the even ones and player 2 the odd ones, five
    // each.
    expect(page.text('h2')).toBe(`请交给玩家 ${(turn % 2) + 1}`);
    await page.press('turn-ready', ...(turn === 0 ? ['hint'] : []));
    await page.answerRightly();
    expect(page.text('.ws-feedback .ws-guide')).toBe('本机对战只计分，不影响你的记忆进度。');
    await page.press('next');
  }
  // A right answer gives 10 points, so 50 is the most in five turns. The hint in the first turn
  // leaves player 1 with 40.
  expect(page.text('.ws-report')).toContain('玩家 2 赢得本次挑战！ 玩家 140分 / 50玩家 250分 / 50');
  expect(page.data.fields).toEqual({});
});

test('the duel draws its words', async () => {
  const page = openWordPage({ cards: coreWords().slice(0, 14) });
  const drawn = new Set<string>();
  for (let duel = 0; duel < 20; duel += 1) {
    await page.press('more', 'duel', 'duel-start');
    page.set().ids.forEach((id) => drawn.add(id));
    await page.press('pause', 'leave');
  }
  // If each duel took the same words, the set would stop growing after the first. Twenty duels
  // over 14 words bring in others.
  expect(drawn.size).toBeGreaterThan(5);
});

test('a device that reads no sentences goes on with the words, and says so once', async () => {
  const page = openWordPage({ cards: ['tide', 'hive'].map((term) => cardOf(term, { sentence: `A ${term}.` })) });
  await page.press('more', 'listen-list', 'listen-play');
  // The word ends well, and then its sentence fails. The list must not stop there but go on to the
  // next word.
  lastSpoken()[1]?.onEnd?.();
  lastSpoken()[1]?.onError?.({ message: '没有声音。' });
  expect([lastSpoken()[0], page.text(notice)]).toEqual(['hive', expect.stringContaining('先只听单词')]);
  lastSpoken()[1]?.onEnd?.();
  // After `hive` its sentence is not tried again, so it is still the last thing spoken and the
  // list has ended.
  expect([lastSpoken()[0], page.text('[data-ws="listen-play"]')]).toEqual(['hive', '▶ 播放']);
});

test('the listen list reads words and sentences to its end, passing over a blank sentence', async () => {
  const page = openWordPage({ cards: [cardOf('tide', { sentence: ' ' }), cardOf('hive', { sentence: 'A hive.' })] });
  // Ends whatever is being spoken, as often as asked, and notes the text and the rate of each.
  // Every `onEnd` makes the page speak the next piece, which the next round then reads.
  const hear = (count: number) =>
    Array.from({ length: count }, () => {
      const [text, options] = lastSpoken();
      options?.onEnd?.();
      return `${text} ${options?.rate}`;
    });
  await page.press('more', 'listen-list', 'listen-play');
  expect([...hear(3), page.text('[data-ws="listen-play"]')]).toEqual(['tide 1', 'hive 1', 'A hive. 1', '▶ 播放']);

  page.fill('[data-ws-rate]', '0.8');
  page.fill('[data-ws-examples]', false);
  await page.press('listen-play');
  page.fill('[data-ws-loop]', true);
  // Play goes on from `hive`, where the list had stopped. The loop is switched on during play and
  // still takes effect, so `tide` follows the last word.
  expect(hear(3)).toEqual(['hive 0.8', 'tide 0.8', 'hive 0.8']);
  // The failure of a word, unlike that of a sentence, stops the list and shows the message.
  lastSpoken()[1]?.onError?.({ message: '没有声音。' });
  expect([page.text(notice), page.text('[data-ws="listen-play"]')]).toEqual(['没有声音。', '▶ 播放']);
});

test('a device without a voice plays the clip of the word, and says what is wrong when that fails too', async () => {
  const pronunciation = [{ accent: 'us', ipa: '/taɪd/', phones: ['t', 'aɪ', 'd'], syllables: [], audio: 'tide-a' }];
  const page = openWordPage({ cards: [cardOf('tide', { pronunciation })] });
  await practise(page, 'listening');
  const fail = (message: string) => lastSpoken()[1]?.onError?.({ message });
  await page.press('hear');
  fail('没有声音。');
  // After the voice fails, the address of the clip is built from the accent `us` and the audio
  // name `tide-a`.
  expect(lastSpoken()[1]?.assetUrl).toBe('/api/word-cards/audio/us-tide-a.mp3');
  fail('没有连接。');
  expect(page.text(notice)).toBe('没有连接。');
  await page.press('hear');
  fail('没有声音。');
  lastSpoken()[1]?.onEnd?.();
  // The voice fails again, but this time the clip plays to its end, so the learner is offered
  // another go and no error.
  expect(page.text('.ws-audio p')).toBe('点击可以再听一次');
});

test('reading aloud keeps its recorder while the word is played, and takes a new one for the next word', async () => {
  const page = openWordPage({ cards: someCards(2) });
  const recorder = () => page.root.querySelector('[data-voice-practice]');
  await page.press('more', 'read-aloud');
  const first = recorder();
  await page.press('listen-play');
  lastSpoken()[1]?.onEnd?.();
  // The very same element has to be there after the render. A new one would throw away a recording
  // that the learner has just made.
  expect([page.text('.ws-listen > header > span'), recorder() === first]).toEqual(['跟读自检 · 1/2', true]);
  await page.press('listen-play');
  // The recording has begun, or a film.
  window.dispatchEvent(new Event('bcn:speech-stopped'));
  expect(page.text('[data-ws="listen-play"]')).toBe('▶ 播放');
  await page.press('listen-next');
  // There is a recorder for the second word, but not the one of the first, whose recording belongs
  // to another word.
  expect([recorder() === null, recorder() === first]).toEqual([false, false]);
});
