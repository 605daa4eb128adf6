// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { playerTools } from '../../app/player_tools';
import { findAll, partOf } from '../../core/elements';
import { shortCueKey } from '../../core/learning/practice_events';
import { wait } from '../../core/lifetime';
import { ApiError } from '../../core/session/transport';
import { settle } from '../../core/test_clock';
import { difficultCueKey } from '../../player/cue_keys';
import { fakeMicrophone } from '../../speaking/recording/test_microphone';
import type { Assess } from '../../speaking/scoring/source_assessment';
import { readStudyWork, studyStorageKey } from '../../study/model/study_work';
import type { SourcePlayerOptions } from '../player_record';
import { openPlayer } from '../test_player';
import type { MountReadAlongEntry } from './read_along';

/**
 * Start, end and text of each row. The tests below rely on these numbers: sentence 0 runs from 1
 * to 5 seconds, and sentence 1 starts at 6.
 */
const cues: [number, number, string][] = [
  [1, 5, 'We keep bees.'],
  [6, 6.8, 'Why?'],
  [7, 23, 'For the honey.'],
];

/**
 * Options given by a test are spread last, so a test that passes its own `tools` replaces the
 * speaking tools set here.
 */
const openPanel = async (options: Partial<SourcePlayerOptions> = {}, rows = cues) => {
  const player = await openPlayer({ tools: { speaking: playerTools.speaking }, ...options }, rows);
  const microphone = fakeMicrophone();
  // Clicks the row's practice button only while no inline cue is open. Once one is open, `index`
  // has no effect and the sentence already on the panel is recorded. A test that has moved on can
  // therefore go on calling `record(0)`.
  const begin = async (index: number) => {
    if (!player.root.querySelector('.v3-cue-inline')) player.click(`[data-v3-practice-read="${index}"]`);
    player.click('[data-cue-shadow-practice] [data-voice-record]');
    await microphone.grant();
  };
  // No stop button is clicked: the test clock runs on for 30 seconds, after which the sentence
  // take is complete.
  const record = async (index: number) => {
    await begin(index);
    await settle(30_000);
  };
  const isDisabled = (selector: string) => partOf<HTMLButtonElement>(player.root, selector).disabled;
  return { ...player, microphone, begin, record, isDisabled };
};

test('whatever else the player is asked to play closes the microphone, and the take is kept', async () => {
  const { begin, click, microphone, isDisabled, text } = await openPanel();
  await begin(0);
  // Asks for the original sentence while the microphone is still open, with no stop in between.
  click('[data-source-line]');
  await settle(1);
  // The compare button is enabled only for a finished take that matches the sentence. Its being
  // enabled shows that the interrupted take was kept.
  expect([microphone.isOpen(), isDisabled('[data-study-compare]')]).toEqual([false, false]);
  expect(text('[data-source-line]')).toContain('暂停原声');
});

test('a comparison plays the take after the sentence, and only for the sentence of the take', async () => {
  const { record, click, root, happen, facts, isDisabled, text } = await openPanel();
  await record(0);
  // The spy is set after recording, because the audio element does not exist before the first
  // take.
  const playTake = vi.spyOn(partOf<HTMLAudioElement>(root, '[data-cue-shadow-practice] audio'), 'play');
  // Both buttons must start the film at second 1, where the sentence begins. Moving the time to 5,
  // its end, finishes the sentence and gives a pending comparison its turn.
  const hear = async (button: string) => {
    click(button);
    await settle();
    expect([facts.currentTime, facts.paused]).toEqual([1, false]);
    happen('timeupdate', { currentTime: 5 });
  };
  await hear('[data-study-compare]');
  await hear('[data-source-line]');
  // The sentence was heard twice, first by comparison and then by the plain button. One call
  // proves that the second hearing did not replay the take.
  expect(playTake).toHaveBeenCalledOnce();

  // The take belongs to sentence 0, so moving to sentence 1 must disable the comparison again.
  click('[data-v3-practice-read="1"]');
  expect([text('[data-shadow-position]'), isDisabled('[data-study-compare]')]).toEqual(['2 / 3 句', true]);
});

test.for([0, 30_000])(
  'a new score replaces its sentence’s record alone, also one that arrives %i ms later',
  async (delay) => {
    const earlier = { courseId: 'bees', cueIndex: 0, sentence: 'We keep bees.', bestScore: 50, attempts: 1 };
    // The three records differ in one respect or another: the same text in another row, and a word
    // in the same row. Only the first may be replaced by the new score.
    const records = [earlier, { ...earlier, cueIndex: 1 }, { ...earlier, kind: 'word', sentence: 'bees' }];
    const reply = { result: { scores: { overall: 88 } }, record: { ...earlier, bestScore: 88, attempts: 2 } };
    const assessApi = vi.fn<Assess>(async () => reply);
    const { record, begin, click, root, text } = await openPanel({
      assessApi,
      scoreHistoryApi: () => wait(delay).then(() => ({ records })),
    });
    await record(0);
    click('[data-cue-shadow-practice] [data-voice-assess]');
    await settle();
    expect(assessApi.mock.calls[0]![0]).toMatchObject({
      courseId: 'bees',
      cueIndex: 0,
      referenceText: 'We keep bees.',
    });
    expect(text('[data-study-score-result]')).toContain('这句已练 2 次 · 最佳 88 分');
    // Lets the list of earlier scores come in if it is still on its way, so that the checks below
    // see both sources merged.
    await settle(delay);
    // The summary counts two sentences and one word, so no record was lost or doubled. The rows
    // beneath show sentences alone, with the new score of 88 ahead of the untouched 50, because
    // later records are put first.
    expect(
      findAll(root, '.v3-pronunciation-history summary, .v3-pronunciation-history small').map((one) => one.textContent),
    ).toEqual(['本期跟读记录 · 2 句 · 1 词', '练习 2 次 · 最佳 88 分', '练习 1 次 · 最佳 50 分']);
    // A new recording must empty the old result at once, before there is another score.
    await begin(0);
    expect(text('[data-study-score-result]')).toBe('');
  },
);

/**
 * Replies without a `record`, as the service may: the score is shown, but the history gains no
 * entry.
 */
const scored: Assess = async () => ({ result: { scores: { overall: 70 } } });

test('a scored sentence leads to the next one, which is played and can be recorded at once', async () => {
  const { record, click, text, facts } = await openPanel({ assessApi: scored });
  await record(0);
  click('[data-cue-shadow-practice] [data-voice-assess]');
  await settle();
  click('[data-cue-shadow-practice] [data-voice-next]');
  await settle();
  expect([text('[data-shadow-position]'), text('.v3-cue-inline [data-source-shadow-line]')]).toEqual([
    '2 / 3 句',
    'Why?',
  ]);
  // Second 6 is the start of "Why?", so the next sentence is really playing and not merely shown.
  expect([facts.currentTime, facts.paused]).toEqual([6, false]);
  // The focus is on the record button, so the learner can go on without looking for it.
  expect(document.activeElement?.textContent).toBe('● 开始录音');
});

test('the way from sentence to sentence leads past what nobody says, also where a film begins with it', async () => {
  // Refuses lines that start with a bracket. The film opens with "[Music]", so the first
  // assessment fails, and the step to the next sentence must be offered all the same.
  const assessApi: Assess = async (request, options) => {
    if (!request.referenceText.startsWith('[')) return scored(request, options);
    throw new ApiError('请换一句练习。', { code: 'TEXT_UNFIT', status: 422 });
  };
  const lines = ['[Music]', 'We keep bees.', '♪ la la ♪', '(laughs)', 'Why?', '[Applause]'];
  const { record, click, text } = await openPanel(
    { assessApi },
    lines.map((line, second) => [second, second + 1, line]),
  );
  // Records and assesses the sentence on the panel, then returns the label of the button that is
  // offered as the main next step.
  const practise = async () => {
    await record(0);
    click('[data-cue-shadow-practice] [data-voice-assess]');
    await settle();
    return text('[data-cue-shadow-practice] [data-primary="true"]');
  };
  // From row 0 the first step reaches row 1. The second passes the song line and "(laughs)" and
  // reaches row 4.
  for (const sentence of ['We keep bees.', 'Why?']) {
    expect(await practise()).toBe('下一句');
    click('[data-cue-shadow-practice] [data-voice-next]');
    await settle();
    expect(text('[data-source-shadow-line]')).toBe(sentence);
  }
  // After "Why?" only "[Applause]" is left, which is not spoken. With nowhere to go, the main
  // button offers another take.
  expect(await practise()).toBe('重新录音');
});

test('in word practice a score leads to another take, since only the sentence of the word is played', async () => {
  const { record, click, text } = await openPanel({
    assessApi: scored,
    wordPracticeContext: { start: 1, end: 5, sentence: 'We keep bees.', practice: '单词练习', onReturn: vi.fn() },
  });
  // Two more spoken rows follow this one, so it is the word practice context, not the end of the
  // film, that removes the next step.
  await record(0);
  click('[data-cue-shadow-practice] [data-voice-assess]');
  await settle();
  expect(text('[data-cue-shadow-practice] [data-primary="true"]')).toBe('重新录音');
});

test('each take earns one score, and that of a word stands under its sentence', async () => {
  const assessApi = vi.fn<Assess>(async ({ kind }) => ({ kind, result: { scores: { overall: 70 } } }));
  const { record, click, microphone } = await openPanel({ assessApi, tools: playerTools });
  const assess = async (recorder: string) => {
    click(`${recorder} [data-voice-assess]`);
    await settle();
  };
  // Reads the stored practice events and keeps those with a score of 70. The event for the
  // recording itself carries no score and drops out.
  const scores = () =>
    readStudyWork(localStorage, studyStorageKey({ owner: 'key', learner: '' }, 'bees'))
      .practiceEvents?.filter(({ score }) => score === 70)
      .map(({ kind, cueKey }) => [kind, cueKey]);
  // The key is made from the sentence's times and text. The word's score is expected under this
  // same key, not under one of its own.
  const sentence = shortCueKey(difficultCueKey({ start: 1, end: 5, text: 'We keep bees.' }));
  await record(0);
  await assess('[data-cue-shadow-practice]');
  // Sends the same take a second time. The event must still be there once.
  await assess('[data-cue-shadow-practice]');
  expect(scores()).toEqual([['score', sentence]]);

  click('[data-source-shadow-line] [data-source-word-token="bees"]');
  click('[data-word-recorder] [data-voice-record]');
  await microphone.grant();
  // Just over the 8 seconds a word take may last, so the recorder has ended it by itself.
  await settle(8100);
  await assess('[data-word-recorder]');
  expect(scores()).toContainEqual(['word-score', sentence]);
});

test('a word is scored as a word, and its recorder takes the microphone from that of the sentence', async () => {
  const assessApi = vi.fn<Assess>(async () => ({ kind: 'word', result: { scores: { overall: 70 } } }));
  const { click, microphone, text } = await openPanel({ assessApi });
  click('[data-source-shadow-line] [data-source-word-token="bees"]');
  // Starts the sentence recorder and then the word recorder, without stopping the first.
  for (const recorder of ['[data-cue-shadow-practice]', '[data-word-recorder]']) {
    click(`${recorder} [data-voice-record]`);
    await microphone.grant();
  }
  // The first track belongs to the sentence and must have ended when the word recorder began; the
  // second is still recording.
  expect(microphone.tracks.map(({ readyState }) => readyState)).toEqual(['ended', 'live']);
  await settle(8100);
  click('[data-word-recorder] [data-voice-assess]');
  await settle();
  // The clock ran for 8100 ms, but the take is cut at the limit of 8000 ms.
  expect(assessApi.mock.calls[0]![0]).toMatchObject({ kind: 'word', referenceText: 'bees', durationMs: 8000 });
  expect(text('[data-word-score-result]')).toContain('本次跟读：bees');
});

test('without an account a take can be heard, but not scored', async () => {
  const { record, text, isDisabled } = await openPanel();
  await record(0);
  expect(text('[data-cue-shadow-practice] [data-voice-assessment-status]')).toBe(
    '登录并取得本期播放权限后，可测评当前句。',
  );
  // Replay is enabled and assessment is not: lacking an account takes away the score, not the
  // recording.
  expect(['replay', 'assess'].map((name) => isDisabled(`[data-cue-shadow-practice] [data-voice-${name}]`))).toEqual([
    false,
    true,
  ]);
});

test('machine speech that fails at once leaves its button unpressed, and says why', async () => {
  const { click, text } = await openPanel();
  // A media volume of 0 makes the speech fail inside the call that starts it, so the failure is
  // reported before the button would be shown as pressed.
  vi.stubGlobal('BcnVoice', { mediaVolume: () => 0 });
  click('[data-source-shadow-speak]');
  expect([text('[data-source-shadow-speak]'), text('[data-source-status]')]).toEqual([
    '机器朗读',
    '手机媒体音量为 0，请按音量键调高后重试。',
  ]);
});

test('a complaint of the read-along stands until the film plays again', async () => {
  const shadowing = vi.fn<MountReadAlongEntry>(() => ({ refresh: vi.fn(), cancel: vi.fn(), dispose: vi.fn() }));
  const { happen, text } = await openPlayer({ tools: { speaking: playerTools.speaking, shadowing } });
  // The second argument given to the read-along holds its `notify` callback. Calling it stands for
  // a complaint from the read-along itself.
  shadowing.mock.calls[0]![1].notify('请检查网络后重试。');
  expect(text('[data-source-shadow-status]')).toBe('请检查网络后重试。');
  happen('playing');
  expect(text('[data-source-shadow-status]')).toBe('');
});

test('an episode whose subtitles could not be loaded is not said to have none', async () => {
  const { click, text } = await openPanel();
  // The panel opens with subtitles, and only the retry meets the failing server. The line must
  // then ask for subtitles to be loaded, not say that the episode has none.
  vi.stubGlobal('fetch', async () => new Response('', { status: 500 }));
  click('[data-source-subtitles-retry]');
  await settle(10);
  expect(text('[data-source-shadow-line]')).toBe('加载字幕后可逐句跟读。');
});
