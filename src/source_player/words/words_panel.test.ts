// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import { settle } from '../../core/test_clock';
import type { WordLookupSelection } from '../../words/word_card';
import type { WordApi, WordCardReply } from '../../words/word_card_service';
import { openPlayer } from '../test_player';

/**
 * The same word also stands in the caption, so the search needs a place; by default it is the
 * rows.
 */
const token = (word: string, within = '[data-v3-practice-row]') => `${within} [data-source-word-token="${word}"]`;

/** A player whose word requests wait until the test settles them, oldest first. */
const openWithWords = async () => {
  const open: { resolve: (reply: WordCardReply) => void; reject: (failure: Error) => void }[] = [];
  // Every call of the API, look-up or save, joins the same queue in the order in which it was
  // made.
  const wordApi = vi.fn<WordApi>(() => new Promise((resolve, reject) => open.push({ resolve, reject })));
  const player = await openPlayer({ wordApi }, [[0, 3, 'Bees don’t sing, BEES dance.']]);
  // Settles the oldest waiting request: an Error rejects it, and a text resolves it as the
  // meaning. It also waits until the player has dealt with the answer, so a test can check the
  // card directly afterwards.
  const answer = async (basicMeaning: string | Error) => {
    const { resolve, reject } = open.shift()!;
    if (basicMeaning instanceof Error) reject(basicMeaning);
    else resolve({ card: { basicMeaning }, contextPending: false });
    await settle();
  };
  // The three things that tell the state of the card, in this order: the meaning, the status line,
  // and whether saving is disabled.
  const card = () => [
    player.text('[data-source-word-meaning]'),
    player.text('.v3-word-status'),
    partOf<HTMLButtonElement>(player.root, '[data-source-word-save]').disabled,
  ];
  return { ...player, wordApi, answer, card };
};

test("a word of a row opens in that row's dialog, beside the row's other words", async () => {
  const { root, facts, click, wordApi } = await openWithWords();
  click(token('don’t'));
  expect(facts.paused).toBe(true);
  // The curly apostrophe of the subtitle has become a straight one, and position 1 is the second
  // word, counted from 0.
  expect(wordApi.mock.lastCall).toMatchObject([
    'lookup',
    { term: "don't", courseId: 'bees', cueIndex: 0, wordPosition: 1 },
  ]);
  // The sentence has five words but gives four buttons, as "Bees" and "BEES" share one.
  expect(findAll(root, 'dialog .v3-cue-words button').map((word) => word.textContent)).toEqual([
    'BEES',
    'don’t',
    'sing',
    'dance',
  ]);

  click('dialog [data-source-word-close]');
  // The selector finds the card only if it has moved from the dialog back into the words panel.
  expect(partOf(root, '[data-source-panel="words"] [data-source-word]').hidden).toBe(true);
});

test('a word of the caption opens in the words panel, and closing it leads back', async () => {
  const { root, click } = await openWithWords();
  const word = partOf(root, token('sing', '[data-source-current-caption]'));
  // Calling click() does not move the focus, and the player remembers the focused element as the
  // one to return to.
  word.focus();
  word.click();
  expect(root.dataset.activePanel).toBe('words');
  // With the focus on the close button, the last check proves that closing really moved it back to
  // the word.
  partOf(root, '[data-source-word-close]').focus();
  click('[data-source-word-close]');
  expect([root.dataset.activePanel, document.activeElement]).toEqual(['transcript', word]);
});

test('answers for an earlier word are dropped, and a failed save can be repeated', async () => {
  const { click, answer, card } = await openWithWords();
  click(token('sing'));
  click(token('dance'));
  // The oldest request is the one for "sing", but "dance" is shown by now, so the card must go on
  // waiting.
  await answer('唱');
  expect(card()).toEqual(['正在查词…', '', true]);
  await answer('跳舞');
  click('[data-source-word-save]');
  // This settles the save, since both look-ups have already left the queue.
  await answer(new TypeError('Failed to fetch'));
  expect(card()).toEqual(['跳舞', '未能保存，请重试。', false]);

  // The second save of "dance" is still open when "Bees" is tapped, so the queue holds the save
  // first and the look-up after it.
  click('[data-source-word-save]');
  click(token('Bees'));
  // The save succeeds under another word, and its message must not appear there. The next answer
  // fails the look-up of "Bees", which leaves saving disabled.
  await answer('saved');
  await answer(new TypeError('Failed to fetch'));
  expect(card()).toEqual(['', '查词失败，请双击单词重试。', true]);
});

test('a device without an English voice plays the clip of a word, also of one that is still looked up', async () => {
  // Playing is replaced by a mock that succeeds at once and records the audio element it was
  // called on.
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  const pronunciation = [{ accent: 'us', ipa: '/biːz/', phones: ['b'], syllables: [], audio: 'bees-a' }];
  // Each request puts its own resolver here, so the test decides when the look-up is answered.
  let answer = (_reply: WordCardReply) => {};
  const { click, text } = await openPlayer({ wordApi: () => new Promise((resolve) => (answer = resolve)) }, [
    [0, 3, 'Bees sing.'],
  ]);
  click(token('Bees'));
  // Pressed before the look-up has answered: there is neither a voice nor a clip yet, so the card
  // can only say so.
  click('[data-source-word-speak]');
  expect(text('.v3-word-status')).toContain('此设备暂无');
  // The answer brings a clip, and the player must play it without a second press and clear the
  // message.
  answer({ card: { pronunciation }, contextPending: false });
  await settle();
  expect(text('.v3-word-status')).toBe('');
  // The instances of the mock are the elements on which play was called. The expected list has one
  // entry, so the clip was played once, at an address made from the accent and the audio name.
  const clips = played.mock.instances.map((audio) => (audio as unknown as HTMLAudioElement).getAttribute('src'));
  expect(clips).toEqual(['/api/word-cards/audio/us-bees-a.mp3']);
});

test('a word that is saved while another save runs is sent after it', async () => {
  const saves: { term: string; end: () => void }[] = [];
  const wordApi: WordApi = async (action, body) => {
    const { term } = body as WordLookupSelection;
    // Only saves wait to be ended by the test. A look-up is answered at once, which enables the
    // save button for the next click.
    if (action === 'add') await new Promise<void>((end) => saves.push({ term, end }));
    return { card: {}, contextPending: false };
  };
  const { click, text } = await openPlayer({ wordApi }, [[0, 3, 'Bees sing.']]);
  for (const word of ['Bees', 'sing']) {
    click(token(word));
    // Without this wait the save button would still be disabled, and the click would do nothing.
    await settle();
    click('[data-source-word-save]');
  }
  // Both buttons have been pressed, but only the first request has gone out.
  expect(saves.map(({ term }) => term)).toEqual(['Bees']);
  for (const place of [0, 1]) {
    // The second entry exists only after the first save has ended and settle has let the waiting
    // one go out.
    saves[place]!.end();
    await settle();
  }
  expect([saves[1]!.term, text('.v3-word-status')]).toEqual(['sing', '已加入单词本。']);
});

test('a visitor is asked to sign in', async () => {
  // Opened without a word API, which is how the player treats a visitor.
  const { click, text } = await openPlayer();
  click(token('Bees'));
  await settle();
  expect(text('.v3-word-status')).toBe('请先登录后查词。');
});

test('a pack that was written for other subtitles is not offered', async () => {
  const course = { id: 'news-rooftop-bees', sourceSystem: 'learn', sourceId: 'bees' } as const;
  // The callback is needed here: without it the buttons would stay hidden whatever the subtitles
  // say, and the test would prove nothing.
  const { root } = await openPlayer({ course, onWordPack: vi.fn() });
  // Comparing the whole list also checks that the player has two such buttons.
  expect(findAll(root, '[data-source-word-pack]').map(({ hidden }) => hidden)).toEqual([true, true]);
});

test('in word practice the back button returns there, once, and again after a failure', async () => {
  // Only the first call fails; the later ones succeed.
  const onReturn = vi.fn().mockRejectedValueOnce(new Error('no page'));
  const { root, click, text } = await openPlayer(
    { wordPracticeContext: { start: 1, end: 3, sentence: 'Hi.', practice: '单词练习', onReturn } },
    [[1, 3, 'Hi.']],
  );
  expect(findAll(root, '.v3-player-heading [data-route]:not([hidden])')).toEqual([]);
  click('[aria-label="返回单词练习"]');
  await settle();
  expect(text('[data-source-error]')).toBe('未能返回练习，请重试。');
  // After the failure the way back is open again. Of these two presses the first returns and the
  // second is ignored, so three presses in all make two calls.
  click('[data-source-word-return]');
  click('[data-source-word-return]');
  expect(onReturn).toHaveBeenCalledTimes(2);
});
