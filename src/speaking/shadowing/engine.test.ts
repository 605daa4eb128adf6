// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { partOf } from '../../core/elements';
import { settle } from '../../core/test_clock';
import { bindEngine } from './test_engine';

/**
 * The order matters to the notice: both events pause a running session, and the text of the later
 * one, about the switched page, is what stays. The visibility listener acts only while
 * `document.hidden` is true, hence the spy.
 */
const hidePage = () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  window.dispatchEvent(new Event('qlw:media-interrupted'));
  document.dispatchEvent(new Event('visibilitychange'));
};

test('a round runs by itself, asks for the microphone once, and opens it only for the takes', async () => {
  const opened = new Set<string>();
  const onRecorded = vi.fn();
  const { engine, video, microphone, reach, speak, stage, marks, text, press } = bindEngine({ onRecorded });
  // Samples the state every 5 ms while the microphone is open. The set folds equal samples into
  // one, so a single entry proves that it was never seen open during an original.
  setInterval(() => microphone.state() === 'open' && opened.add(`${stage()}, paused: ${video.paused}`), 5);
  // An unusual place and speed, so that the check after the report can tell a real return from the
  // defaults. The round itself begins at the first sentence, because `start` gets true.
  video.currentTime = 7;
  video.playbackRate = 1.5;
  // Not awaited: the promise settles when the first pass stops, and the test has to speak and
  // press buttons before that.
  void engine.start(true);
  await speak();
  // Nobody speaks during the second sentence. It ends as silent, and `onRecorded` is not called
  // for it.
  await reach('original');
  await reach('done');
  await speak();
  await reach('report');

  expect([...opened]).toEqual(['recording, paused: true']);
  expect([microphone.tracks.length, microphone.state(), video.getAttribute('src')]).toEqual([1, 'closed', null]);
  expect([text('h2'), marks()]).toEqual(['本轮练习完成', ['90 分', '未检测到声音', '90 分']]);
  expect(onRecorded.mock.calls.map(([cue]) => cue.en)).toEqual(['One.', 'Three.']);

  // Closing the report clears the slot that holds the session. That drops the run, so the engine
  // no longer owns the element.
  press('return');
  await settle(10);
  expect([engine.ownsMedia(video), video.currentTime, video.playbackRate]).toEqual([false, 7, 1.5]);
});

test('manual mode waits for the learner, and lets the microphone go after half a minute of that', async () => {
  const { engine, microphone, reach, speak, stage, press, text, marks } = bindEngine();
  // Starting at the second of three sentences leaves two to read, which is why the report shows
  // two marks.
  void engine.start(false, { manual: true, startCueIndex: 1 });
  await reach('waiting');
  expect(microphone.state()).toBe('closed');
  press('primary');
  await speak();
  press('record-stop');
  await reach('done');
  // After a take the microphone is parked, not closed, so that the next take can use it again. At
  // 29 seconds it is still parked, and one second later it is closed.
  await settle(29_000);
  expect(microphone.state()).toBe('parked');
  await settle(1000);
  expect([stage(), microphone.state()]).toEqual(['done', 'closed']);

  press('primary');
  await reach('waiting');
  press('record-now');
  await speak();
  expect(text('[data-cr="skip"]')).toBe('完成录音并查看报告');
  // On the last sentence this button ends the take and leads to the report. The take is kept and
  // scored, so the second mark is 90 and not a skip.
  press('skip');
  await reach('report');
  expect(marks()).toEqual(['90 分', '90 分']);
});

test('a double tap skips one sentence, and a sentence with a take is not marked as skipped', async () => {
  const { engine, reach, speak, press, text, marks } = bindEngine();
  void engine.start(true);
  // Both taps come without any time between them. Were the second one obeyed, the text would be
  // that of the third sentence.
  press('skip');
  press('skip');
  expect(text('.cr-en')).toBe('Two.');
  await speak();
  await reach('done');
  // Repeating and then skipping adds no skipped attempt over the scored one. The third sentence is
  // left before any attempt, so the report has two marks.
  press('repeat');
  press('skip');
  press('finish');
  expect([text('h2'), marks()]).toEqual(['本次练习已结束', ['已跳过', '90 分']]);
});

type Bound = ReturnType<typeof bindEngine>;

test.each<[string, (bound: Bound, access: { granted: boolean }) => unknown]>([
  ['已暂停，继续时从本句原声重新开始。', ({ press }) => press('pause')],
  ['已暂停，点击继续会从本句原声开始。', ({ escape }) => escape()],
  ['页面已切换，麦克风已关闭。返回后点击继续。', hidePage],
  ['应用已暂停，麦克风已关闭。返回后点击继续。', () => window.dispatchEvent(new Event('qlw:media-interrupted'))],
  ['麦克风连接已中断，请检查后继续。', ({ microphone }) => microphone.tracks[0]?.dispatchEvent(new Event('ended'))],
  ['播放授权已失效，麦克风已关闭。请返回播放器重新连接。', (_, access) => (access.granted = false)],
])('a take is discarded and the microphone closed: %s', async (notice, interrupt) => {
  // One object is shared by `canPractice` and the interrupting step, so permission can be
  // withdrawn in the middle of a take. No event announces that, and the engine has to notice it
  // within the 100 ms below.
  const access = { granted: true };
  const bound = bindEngine({ canPractice: () => access.granted });
  const { engine, video, microphone, assess, speak, stage, text, press } = bound;
  void engine.start(false, { startCueIndex: 1 });
  await speak();
  interrupt(bound, access);
  await settle(100);
  expect([stage(), text('.cr-notice'), microphone.state()]).toEqual(['paused', notice, 'closed']);

  access.granted = true;
  press('primary');
  await settle(500);
  // Half a second after going on, the film is inside the second sentence again. The session has
  // returned to the original instead of resuming the take, and the discarded take was never sent
  // for assessment.
  expect(video.currentTime).toBeCloseTo(11.5, 1);
  expect(assess).not.toHaveBeenCalled();
});

test.each<[string, (bound: Bound) => unknown, string | undefined]>([
  ['a pause', ({ press }) => press('pause'), 'paused'],
  ['the time limit', () => settle(45_000), 'paused'],
  ['leaving', () => window.dispatchEvent(new Event('hashchange')), undefined],
])('a microphone that is granted after %s is released at once', async (_, giveUp, expectedStage) => {
  const bound = bindEngine();
  const { engine, microphone, reach, stage } = bound;
  // The answer comes later than all three ways of giving up, the longest of which takes 45
  // seconds. The single track shows that the grant did arrive, and its state that it was closed
  // again.
  microphone.permission = () => new Promise((grant) => setTimeout(grant, 50_000));
  void engine.start(true);
  await reach('preparing');
  await giveUp(bound);
  await settle(50_000);
  expect([stage(), microphone.tracks.length, microphone.state()]).toEqual([expectedStage, 1, 'closed']);
});

test('a stalled original is tried once more from a fresh address, still slowed, and then given up', async () => {
  const recoverOriginal = vi.fn(async () => '/fresh.mp4');
  const { engine, film, video, reach, press, text } = bindEngine({ recoverOriginal });
  film.stalled = true;
  void engine.start(true);
  press('slow');
  await settle(5200);
  // Loading a new source resets position and speed in a browser, so both must be set again after
  // the address changes: the start of the sentence at 1, and the 0.75 chosen before the stall.
  expect([video.getAttribute('src'), video.currentTime, video.playbackRate]).toEqual(['/fresh.mp4', 1, 0.75]);
  await reach('paused');
  // The fresh address stalls as well. One call in total shows that the second stall pauses the
  // session instead of asking for another address.
  expect([text('.cr-notice'), recoverOriginal.mock.calls.length]).toEqual([
    '原声播放暂时停住了，请点击继续重试本句。',
    1,
  ]);
});

// The same error name has two meanings: from `play` it is blocked autoplay, from the microphone a
// refused permission. Other failures get the general line of their step.
test.each<[string, (bound: Bound) => unknown]>([
  [
    '浏览器暂停了自动播放，请点击继续。',
    ({ video }) => (video.play = () => Promise.reject({ name: 'NotAllowedError' })),
  ],
  ['原声加载失败，请检查网络后继续。', ({ video }) => (video.play = () => Promise.reject({ name: 'AbortError' }))],
  [
    '请允许麦克风权限，再点击继续跟读。',
    ({ microphone }) => (microphone.permission = () => Promise.reject({ name: 'NotAllowedError' })),
  ],
  [
    '暂时无法录音，请检查麦克风后继续。',
    ({ microphone }) => (microphone.permission = () => Promise.reject(new Error('No device'))),
  ],
])('a failure pauses the session: %s', async (notice, spoil) => {
  const bound = bindEngine();
  spoil(bound);
  void bound.engine.start(true);
  await bound.reach('paused');
  expect(bound.text('.cr-notice')).toBe(notice);
});

/**
 * A permission query that reports a refusal. It is used once with a microphone that really refuses
 * and once with one that grants, since the reported state alone must not stop a session.
 */
const deniedPermission = { query: async () => ({ state: 'denied' }) };

test.each<[string, (bound: Bound) => unknown]>([
  ['此浏览器无法录音，请使用支持麦克风的浏览器并在 HTTPS 或 localhost 打开。', () => vi.stubGlobal('navigator', {})],
  [
    '请允许麦克风权限，再点击继续跟读。',
    ({ microphone }) => {
      Object.assign(navigator, { permissions: deniedPermission });
      microphone.permission = () => Promise.reject({ name: 'NotAllowedError' });
    },
  ],
])('who cannot be recorded reads it before the first original: %s', async (notice, spoil) => {
  const bound = bindEngine();
  const { engine, video, stage, text, press, reach } = bound;
  spoil(bound);
  void engine.start(true);
  // `start` does not wait for the check for obstacles, so its promise needs a turn to settle. The
  // pause then replaces the original that had already been requested.
  await settle(0);
  expect([stage(), text('.cr-notice'), video.paused]).toEqual(['paused', notice, true]);
  // The check belongs to `start` and is not repeated on resuming, so the learner can still listen
  // to the original.
  press('primary');
  await reach('original');
});

test('a web view that calls the permission denied, and then grants it, records as ever', async () => {
  const { engine, microphone, stage, speak, reach } = bindEngine();
  Object.assign(navigator, { permissions: deniedPermission });
  void engine.start(true);
  await settle(0);
  expect([stage(), microphone.state()]).toEqual(['original', 'closed']);
  await speak();
  await reach('done');
});

test('an original plays without its picture, unless the film then stands still', async () => {
  const { engine, film, video, press } = bindEngine();
  const picture = { selected: true };
  Object.assign(video, { audioTracks: [{ enabled: true }], videoTracks: [picture] });
  film.stalled = true;
  void engine.start(true);
  // Read without waiting: the picture is already off when `start` hands back its promise.
  expect(picture.selected).toBe(false);
  await settle(1600);
  // By now the film has stood still for 1.6 seconds, and the repeated original runs with its
  // picture selected.
  press('repeat');
  expect(picture.selected).toBe(true);
});

test('the report fills in as scores arrive, and a retry of the weak sentences compares the rounds', async () => {
  const { engine, assess, reach, speak, press, text, marks } = bindEngine();
  // Scores are handed out in the order of the calls: three for the first round, two for the
  // second. The first mean is (72 + 95 + 60) / 3, rounded to 76.
  for (const overall of [72, 95, 60, 58, 80.5]) assess.mockResolvedValueOnce({ scores: { overall } });
  const readRound = async (sentences: number) => {
    for (let read = 0; read < sentences; read += 1) await speak().then(() => reach('done'));
    await reach('report');
  };
  void engine.start(true);
  await readRound(3);
  // The report opens before the third score has arrived. Until then the weak sentences are not
  // settled, so the retry button asks to wait.
  expect([marks(), text('[data-cr="retry-weak"]')]).toEqual([['72 分', '95 分', '等待分析'], '分析完成后可重练']);
  await settle(6000);
  expect([text('.cr-score strong'), text('[data-cr="retry-weak"]')]).toEqual(['76', '连续重练这2句']);

  press('retry-weak');
  await readRound(2);
  await settle(6000);
  // The retry goes from the weakest sentence up: the third (60) is read first and receives 58,
  // then the first (72) receives 80.5.
  expect(text('.cr-report')).toContain('Three.：上轮 60 → 本轮 58（-2）One.：上轮 72 → 本轮 80.5（+8.5）');
});

test('help pauses the session, and an answer that comes after going on is not shown', async () => {
  // The first call fails and later ones answer after 300 ms, the time that `answerTo` waits. The
  // tags come back as visible text, so the answer is escaped and not inserted as markup.
  const sentenceHelp = vi.fn(() => new Promise<string>((answer) => setTimeout(answer, 300, '<b>连读</b>')));
  sentenceHelp.mockRejectedValueOnce(new Error('AI 未返回内容'));
  const { engine, stage, press, text } = bindEngine({ sentenceHelp });
  const answerTo = async (...actions: string[]) => {
    actions.forEach(press);
    await settle(300);
    return text('[data-cr-help-answer]');
  };
  void engine.start(true);
  expect(await answerTo('help-linking')).toBe('帮助暂不可用：AI 未返回内容。可再次点击重试，不影响继续跟读。');
  expect([await answerTo('help-linking'), stage()]).toEqual(['<b>连读</b>', 'paused']);
  // Both buttons are pressed before the answer is due, so it arrives when the session has already
  // gone on.
  expect(await answerTo('help-practice', 'primary')).toBe('');
});

test('the first play asks; an armed course starts when it ends, paused if nobody is looking', async () => {
  const { engine, video, microphone, press, stage, text } = bindEngine();
  // The first request is refused and the next one granted. A refusal leaves the question open with
  // its error, so the same button can be pressed again.
  microphone.permission = vi.fn(() => Promise.resolve()).mockRejectedValueOnce({ name: 'NotAllowedError' });
  await video.play();
  expect([video.paused, engine.handleEnded(video)]).toEqual([true, false]);
  // A film that had failed has come back by itself.
  await video.play();
  expect(video.paused).toBe(true);
  press('arm');
  await settle(0);
  expect(text('[data-cr-error]')).toContain('无法启用麦克风');
  press('arm');
  await settle(20_000);
  expect([video.paused, microphone.state()]).toEqual([false, 'closed']);
  expect(text('[data-cr-status]')).toBe('本集结束后自动跟读 · 点击取消');

  // The page is hidden before the episode ends, because `start` reads `document.hidden` once the
  // session is open. No session runs yet, so the two events themselves pause nothing.
  hidePage();
  expect(engine.handleEnded(video)).toBe(true);
  expect([stage(), text('.cr-en'), text('.cr-notice')]).toEqual([
    'paused',
    'One.',
    '本集已播放完成，点击继续开始跟读。',
  ]);
  // During a session the film may play only in the original stage. Here the session is paused, so
  // the play guard stops it.
  await video.play();
  expect(video.paused).toBe(true);
});

test('where the browser itself closes the dialog at "back", that pauses, and then leads out', async () => {
  const { engine, stage, reach } = bindEngine();
  void engine.start(false);
  await reach('recording');
  // The first closing interrupts the take and pauses, and the dialog opens again. The second finds
  // the session paused and leaves it, so no stage remains.
  for (const shown of ['paused', undefined]) {
    partOf<HTMLDialogElement>(document, '.cr-dialog').close();
    expect(stage()).toBe(shown);
  }
});

test('the preparation starts at the first sentence, and the entry bar where the film stands', () => {
  const { engine, video, press, text, escape } = bindEngine({ restorePlayer: () => {} });
  video.currentTime = 15;
  partOf(document, '[data-cr-start]').click();
  expect(text('.cr-en')).toBe('Three.');
  press('finish');
  expect(text('.cr-results')).toBe('本次尚未完成录音。');
  // Escape closes the report, which has to happen first: `prepare` does nothing while a dialog is
  // held.
  escape();
  engine.prepare();
  press('begin');
  expect(text('.cr-en')).toBe('One.');
});
