// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { syncPronunciationHistory } from '../../accounts/account_syncs';
import { answerWith, lateReply, type Reply } from '../../accounts/test_replies';
import { findAll } from '../../core/elements';
import { readPronunciationRecords, readPronunciationReply } from '../../core/learning/pronunciation';
import { setMarkup, type Markup } from '../../core/markup';
import { startAppState, state } from '../../core/state';
import { celebrationModel } from './celebration';
import { renderPronunciationHistory, renderPronunciationScores, scoreArchiveCommands } from './score_archive';
import { pronunciationHistory, pronunciationResult } from './score_views';

/**
 * Goes through the real reader, so the cases cover its handling of missing and malformed values
 * too. The reply must be readable, as the `!` asserts.
 */
const replyOf = (scores: object, words: object[] = []) => readPronunciationReply({ scores, words })!;

/**
 * Replaces the whole body, so a later call sees none of the earlier markup. Runs of white space
 * become one blank, which keeps the expected texts independent of the template's line breaks.
 */
const textsOf = (markup: Markup, selector: string) => {
  setMarkup(document.body, markup);
  return findAll(document, selector).map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
};

// Several tests write to the shared state; a fresh start keeps a previous best or a list of
// records out of the next one.
beforeEach(() => startAppState());

describe('a result', () => {
  test('of 79.6 is not yet clear in the player, but good in the panel', () => {
    // The player compares the raw 79.6 with `GOOD_FROM`, the panel compares the rounded 80. Both
    // display 80.
    const { result } = replyOf({ overall: 79.6 });
    state.pronunciationPreviousBest = 70;
    expect(textsOf(pronunciationResult(result), '.v3-pronunciation-score')).toEqual(['80对照原声，再练一遍']);
    expect(textsOf(renderPronunciationScores(result), '.v3-pronunciation-score, p').slice(0, 2)).toEqual([
      '80读得很好',
      '比之前最佳提高 10 分',
    ]);
    // The gain is 80 - 79.6 = 0.4, which rounds to 0, so no improvement is announced. With the 70
    // above it was 10.
    state.pronunciationPreviousBest = 79.6;
    expect(textsOf(renderPronunciationScores(result), 'p')[0]).not.toContain('提高');
  });

  // An insertion shows its label but keeps the tone of its score, and an omission is weak without
  // any score. 79.6 reads as 80 and is still medium. An accuracy given as text counts as none, and
  // markup in a word stays text. Of the sounds, just the 59 is named: '10' is no number and 60 is
  // not below the limit.
  test.for([
    [{ errorType: 'Insertion', accuracy: 90 }, 'good', 'a 多读'],
    [{ errorType: 'Omission' }, 'weak', 'a 漏读'],
    [{ accuracy: 79.6 }, 'medium', 'a 80 分'],
    [{ text: '<img src=x>', accuracy: '90' }, 'unscored', '<img src=x> 未评分'],
    [
      { accuracy: 59, phonemes: [59, '10', 60].map((accuracy) => ({ text: 'θ', accuracy })) },
      'weak',
      'a 59 分 留意：θ',
    ],
  ] as const)('shows the word %j as %s', ([word, tone, text]) => {
    // The spread comes last, so a case with its own text replaces the 'a'.
    const { result } = replyOf({ overall: 70 }, [{ text: 'a', ...word }]);
    expect(textsOf(pronunciationResult(result), `.${tone}`)).toEqual([text]);
  });

  test('offers the first three weak words that can be looked up, but none after a single word', () => {
    // The dots, the digit and the comma rule out 'U.S.', '2nd' and 'roof,'. Four words are left,
    // and 'hive' falls to the limit of three.
    const words = ['U.S.', 'don’t', '2nd', 'well-known', 'roof,', 'bee', 'hive'].map((text) => ({
      text,
      accuracy: 10,
    }));
    const { result } = replyOf({ overall: 30 }, words);
    const offered = textsOf(pronunciationResult(result, { cueIndex: 7 }), '[data-source-word-index="7"] span');
    expect(offered).toEqual(['don’t', 'well-known', 'bee']);
    expect(textsOf(pronunciationResult(result, { kind: 'word' }), 'button')).toEqual([]);
  });
});

// The cases sit on the edges: 0 still gets a text, 90 belongs to the top, 89.99 does not. An
// accuracy of 80 is no weakness. At 70 each, accuracy is named before fluency although it is given
// second, and a completeness of 50 beats an accuracy of 70.
test.for([
  [{ overall: 0, accuracy: 0 }, '这次没有对上原声', '下一次关注准确度，先慢慢读，再连起来。'],
  [{ overall: 90, accuracy: 80 }, '你好棒，送你一束花！', '继续模仿原声的重音和停顿。'],
  [{ overall: 89.99, fluency: 70, accuracy: 70 }, '读得真不错，为你鼓掌！', '下一次关注准确度，先慢慢读，再连起来。'],
  [{ overall: 74.9, accuracy: 70, completeness: 50 }, '勇敢开口的你，真棒！', '下一次关注完整度，先慢慢读，再连起来。'],
] as const)('the praise for %j', ([scores, title, suggestion]) => {
  expect(celebrationModel(replyOf(scores))).toMatchObject({ title, suggestion });
});

test("an episode's history counts all its scored records, and shows a hundred of one kind", () => {
  const sentences = Array.from({ length: 150 }, () => ({ courseId: 'bees', bestScore: 80 }));
  // Neither counts: the first has no score, the second belongs to another course.
  const others = [
    { courseId: 'bees', bestScore: null },
    { courseId: 'kite', bestScore: 9 },
  ];
  // The word's best score of 0 is a valid score, so it is counted, unlike null.
  const records = readPronunciationRecords([
    ...sentences,
    ...others,
    { courseId: 'kids-bees', kind: 'word', bestScore: 0 },
  ]);
  // The records of one episode may be filed under two course ids, and both are counted together.
  // The heading says 150 while the list stops at 100.
  const texts = textsOf(pronunciationHistory(records, ['kids-bees', 'bees']), 'summary, small');
  expect(texts).toEqual(['本期跟读记录 · 150 句 · 1 词', ...Array<string>(100).fill('练习 1 次 · 最佳 80 分')]);
});

describe('the archive', () => {
  // The empty record shows what is left when all fields are missing: a general course name and no
  // time.
  const records = readPronunciationRecords([{ courseTitle: '蜜蜂', lastPracticedAt: '2026-01-02T00:05:00' }, {}]);

  test('never passes a failed reading off as an empty history', () => {
    // Nothing is loaded and the reading failed, so the totals are dashes instead of zeros.
    state.pronunciationLoadState = 'unavailable';
    expect(textsOf(renderPronunciationHistory(), 'button, dd, h3')).toEqual([
      '重试同步',
      '—',
      '—',
      '-',
      '暂时无法读取跟读记录',
    ]);
    // The load state is still 'unavailable', but records at hand are shown all the same. The
    // summary has no sentences, so the 2 is counted from the list.
    state.pronunciationRecords = records;
    expect(textsOf(renderPronunciationHistory(), 'dd, small:first-child')).toEqual([
      '2 句',
      '0 次',
      '0 分',
      '蜜蜂 · 1/2 00:05',
      '跟读课程 ·',
    ]);
  });

  test('leads to the player for a course that the learn page does not know', () => {
    // Only 'bees' is in the list that the learn page uses, so 'kids-garden' gets buttons with a
    // mode and no route.
    state.courses = [{ id: 'bees' }];
    state.pronunciationRecords = readPronunciationRecords([{ courseId: 'bees' }, { courseId: 'kids-garden' }]);
    setMarkup(document.body, renderPronunciationHistory());
    const ways = findAll(document, '[data-course]').map(({ dataset }) => [dataset.course, dataset.route, dataset.mode]);
    expect(ways).toEqual([
      ['bees', 'learn', undefined],
      ['bees', 'learn', undefined],
      ['kids-garden', undefined, 'watch'],
      ['kids-garden', undefined, 'read'],
    ]);
  });

  // Runs the command as a click would, with the question confirmed. The promise is returned so
  // that a test can change the state before the answer comes.
  const clear = (reply: Reply) => {
    state.pronunciationRecords = records;
    answerWith({ '/api/pronunciation/history/clear': reply });
    vi.stubGlobal('confirm', () => true);
    return scoreArchiveCommands.clearPronunciationHistory!(document.body, new MouseEvent('click'));
  };

  test('is emptied only by a real answer for the same owner', async () => {
    // An answer that is not JSON must leave the very same array in place, hence `toBe`.
    await clear(new Response('<html>'));
    expect(state.pronunciationRecords).toBe(records);

    const late = lateReply();
    const clearing = clear(late.reply);
    // The account changes while the request is under way, so the answer belongs to someone who is
    // no longer there.
    Object.assign(state, { account: { userId: 'other' } });
    late.send({ records: [] });
    await clearing;
    expect(state.pronunciationRecords).toBe(records);

    await clear({ records: [] });
    expect(state.pronunciationRecords).toEqual([]);
  });

  test('stays empty when a history comes that was asked for before', async () => {
    state.authed = true;
    const late = lateReply();
    answerWith({ '/api/pronunciation/history': late.reply });
    // The reading starts before the clearing and is answered after it. Without the order that
    // `scoreAnswers` keeps, the late answer would bring the deleted record back.
    const reading = syncPronunciationHistory();
    await clear({ records: [] });
    late.send({ records: [{ courseId: 'bees' }] });
    await reading;
    expect(state.pronunciationRecords).toEqual([]);
  });
});
