// @vitest-environment happy-dom
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { lateReply } from '../../accounts/test_replies';
import { partOf } from '../../core/elements';
import { listen } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import type { JsonRecord } from '../../core/values/outside';
import { ApiError } from '../../core/session/transport';
import { settle } from '../../core/test_clock';
import type { Assess } from '../scoring/source_assessment';
import { mountRecorder, type RecorderOptions } from './recorder';
import { recorderView } from './recorder_view';
import { fakeMicrophone } from './test_microphone';

/**
 * The scores lie under `result` here, while a row of the table on failures has them at the top
 * level.
 */
const scored = { result: { scores: { overall: 91 } } };

/**
 * Mounts the recorder in a fresh view with a fake microphone, and returns helpers that act and
 * read through the page as a learner would. `options` come last and override the defaults, so a
 * test can replace the reference or take scoring away.
 */
const openRecorder = (options: RecorderOptions = {}) => {
  const microphone = fakeMicrophone();
  // One object for the whole test. `moveTo` changes it in place, so `getReference` gives the new
  // sentence without a new mount.
  const current = { courseId: 'bees', cueIndex: 3, referenceText: 'We keep bees.', start: 4, kind: options.kind };
  // Unused when `options` bring their own `assess`.
  const assess = vi.fn<Assess>(async () => scored);
  const onAssessment = vi.fn();
  setMarkup(document.body, recorderView({ assessment: true }));
  const root = partOf(document, '[data-voice-practice]');
  const recorder = mountRecorder(root, { getReference: () => current, assess, onAssessment, ...options });
  // The mounted recorder is itself the function that disposes of it.
  onTestFinished(recorder);
  const part = (name: string) => partOf<HTMLButtonElement>(root, `[data-voice-${name}]`);
  // The short wait lets the promises that the click has started run before the test looks.
  const tap = async (name: string) => {
    part(name).click();
    await settle(1);
  };
  // The grant must follow the tap, because the tap is what asks for the microphone.
  const begin = () => tap('record').then(microphone.grant);
  return {
    microphone,
    recorder,
    assess,
    onAssessment,
    part,
    tap,
    begin,
    // `length` is the time in milliseconds between the grant and the stop, and becomes the
    // duration of the take.
    record: async (length = 1000) => {
      await begin();
      await settle(length);
      await tap('stop');
    },
    // Changing the index is not enough. The recorder has to be told to read the reference again.
    moveTo: (cueIndex: number) => {
      current.cueIndex = cueIndex;
      recorder.syncReference();
    },
    text: (name: string) => part(name).textContent,
    phase: () => root.dataset.phase,
    // The text of the button that is marked as the next step.
    leading: () => partOf(root, '[data-primary="true"]').textContent,
  };
};

describe('recording', () => {
  test('one button leads from recording to scoring, and the take keeps its sentence', async () => {
    const { begin, tap, leading, text, moveTo, part, microphone } = openRecorder();
    expect(leading()).toBe('● 开始录音');
    await begin();
    // 2100 ms are shown as 2 whole seconds. The reference has no `end`, which gives the limit of
    // 20 s.
    await settle(2100);
    expect([leading(), text('status')]).toEqual(['■ 完成录音', '正在录音 · 2 / 20 秒']);
    // While the microphone is open, a screen reader's voice would end up in the take. A missing
    // attribute counts as read aloud.
    const isReadAloud = () => part('status').getAttribute('aria-live') !== 'off';
    expect(isReadAloud(), 'into the open microphone').toBe(false);
    await tap('stop');
    expect(isReadAloud()).toBe(true);
    expect([leading(), text('record'), microphone.isOpen()]).toEqual(['测评当前句', '重新录音', false]);
    // The take belongs to sentence 3. At sentence 4 it can still be replayed, but it must not be
    // scored against the other text.
    moveTo(4);
    expect([leading(), text('replay'), part('assess').disabled]).toEqual(['● 开始录音', '回听上次录音', true]);
    expect(text('status')).toBe('上次录音已保留；测评当前内容需重新录音。');
    moveTo(3);
    expect([leading(), text('status')]).toEqual(['测评当前句', '录音已就绪。可以立即回放，再对照原声。']);
  });

  test('a double tap neither records unasked nor ends at once what it has begun', async () => {
    const { begin, part, phase } = openRecorder();
    // A `detail` of 2 marks the second click of a double tap.
    const tapAgain = (name: string) => part(name).dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
    tapAgain('record');
    expect(phase()).toBe('idle');
    await begin();
    // The stop button has just replaced the record button, so the second click of the same double
    // tap could land on it.
    tapAgain('stop');
    expect(phase()).toBe('recording');
  });

  test('the own take silences a bedtime story, but not itself', async () => {
    const { record, tap, text } = openRecorder();
    const pauseStory = vi.fn();
    // The event with which any sound in the foreground announces itself. The recorder listens to
    // it too, so its own replay must not be stopped by its own announcement.
    onTestFinished(listen(window, 'bcn:foreground-audio', pauseStory));
    await record();
    await tap('replay');
    expect(pauseStory).toHaveBeenCalledOnce();
    expect(text('status')).toBe('正在播放你的录音…');
    // Asking for a score ends the replay, which the status line shows by returning to "ready".
    await tap('assess');
    expect(text('status')).toBe('录音已就绪。可以立即回放，再对照原声。');
  });

  // The expected seconds agree with `readingLimit`: 0.5 s gives 6.5 s and is raised to 12, 4 s
  // give 3 × 4 + 5 = 17, and 36 s give 113 and are cut to 29. Without an `end` the limit is 20.
  test.for<[string, object, number]>([
    ['a short sentence', { end: 4.5 }, 12],
    ['a sentence of 4 s', { end: 8 }, 17],
    ['a long one, as scoring takes no more,', { end: 40 }, 29],
    ['a film without subtitles', { courseId: '' }, 20],
  ])(
    '%s may be read for the time that a beginner needs, and the line tells when it is up',
    async ([, change, limit]) => {
      const reference = { courseId: 'bees', cueIndex: 3, referenceText: 'We keep bees.', start: 4, ...change };
      const { begin, recorder, text } = openRecorder({ getReference: () => reference });
      await begin();
      // Longer than each limit in the table. Nobody taps stop, so the limit alone must end the
      // recording and keep the take.
      await settle(40_000);
      expect(recorder.take()?.durationMs).toBe(limit * 1000);
      expect(text('status')).toBe('时间到，录音已就绪。可以立即回放，再对照原声。');
    },
  );

  // Each event takes back a request while the system's question is still open.
  test.for<[string, (widget: ReturnType<typeof openRecorder>) => unknown]>([
    ['a stop', ({ recorder }) => recorder.stop()],
    ['an interruption', () => window.dispatchEvent(new Event('qlw:media-interrupted'))],
    ['a move to another sentence', ({ moveTo }) => moveTo(4)],
    ['disposal', ({ recorder }) => recorder()],
  ])('a grant that comes after %s is released unused', async ([, event]) => {
    const widget = openRecorder();
    await widget.tap('record');
    event(widget);
    await widget.microphone.grant();
    // The stream is closed again, and no recorder was made for it.
    expect([widget.microphone.isOpen(), widget.microphone.recorders]).toEqual([false, []]);
  });

  // A refusal comes before anything is recorded, so the earlier take is still good. Once a new
  // recording has begun, the old take is given up, even if the new one fails.
  test('a refusal keeps the earlier take, while a recording that fails leaves none', async () => {
    const { record, begin, tap, microphone, phase, text } = openRecorder();
    await record();
    await tap('record').then(() => microphone.refuse());
    expect([phase(), text('status')]).toEqual(['ready', '麦克风权限未开启，请在系统权限设置中允许后重试。']);
    await begin();
    // The second recorder of this test, since the refused request in between made none.
    microphone.recorders[1]!.tell('error');
    await settle(5);
    expect([phase(), text('status'), microphone.isOpen()]).toEqual(['idle', '录音中断，请重新录制。', false]);
    // The recorder now stops normally but hands over an empty recording, which has a line of its
    // own.
    microphone.delivers.bytes = '';
    await record();
    expect([phase(), text('status')]).toEqual(['idle', '未收到录音，请检查麦克风后重试。']);
  });

  // The button that has the focus gives way at each step. Without a transfer, the focus would be
  // lost between record, stop and score.
  test('the keyboard stays with the button that leads on', async () => {
    const { begin, tap, part } = openRecorder();
    part('record').focus();
    await begin();
    expect(document.activeElement).toBe(part('stop'));
    await settle(1000);
    await tap('stop');
    expect(document.activeElement).toBe(part('assess'));
  });

  test('an interruption speaks of a recording only when there is one', async () => {
    const { record, text } = openRecorder();
    const interrupt = () => window.dispatchEvent(new Event('qlw:media-interrupted'));
    // With no take yet, the first hint must stay. The same event after a recording changes the
    // line.
    interrupt();
    expect(text('status')).toBe('先听，再录音。录完可立即回听。');
    await record();
    interrupt();
    expect(text('status')).toBe('录音已暂停，请回放检查或重新录制。');
  });

  // The sound of another player ends the recording, but what was said until then is kept as a take
  // of 2 s.
  test('another voice ends a recording, which would take it in', async () => {
    const { begin, recorder, microphone } = openRecorder();
    await begin();
    await settle(2000);
    window.dispatchEvent(new Event('bcn:foreground-audio'));
    await settle();
    expect([recorder.take()?.durationMs, microphone.isOpen()]).toEqual([2000, false]);
  });

  test('a device without a microphone is told so', async () => {
    const { tap, text, microphone } = openRecorder();
    await tap('record').then(() => microphone.refuse('NotFoundError'));
    expect(text('status')).toBe('当前设备暂不支持录音，可先听原声跟读。');
    // The first refusal came from the platform. Now there is no microphone interface to ask at
    // all, and the line must be the same.
    vi.stubGlobal('navigator', {});
    await tap('record');
    expect(text('status')).toBe('当前设备暂不支持录音，可先听原声跟读。');
  });
});

describe('scoring', () => {
  test('a score is handed to the host and celebrated, and "再练一次" records anew', async () => {
    const { record, tap, assess, onAssessment, phase, microphone } = openRecorder();
    await record();
    await tap('assess');
    expect(assess.mock.calls[0]![0]).toMatchObject({ courseId: 'bees', cueIndex: 3, durationMs: 1000 });
    // No `kind` was given, so the assessment counts as one of a sentence.
    expect(onAssessment).toHaveBeenCalledWith(expect.objectContaining({ kind: 'sentence' }), expect.anything());
    expect(partOf(document, '.v3-celebration h2').textContent).toBe('你好棒，送你一束花！');
    // Clicked without waiting, so the checks see the state right after it: the praise is gone, a
    // new request is under way and the fanfare has left no audio context open.
    partOf(document, '[data-celebration-retry]').click();
    expect([document.querySelector('.v3-celebration'), phase(), microphone.openContexts()]).toEqual([
      null,
      'requesting',
      0,
    ]);
  });

  test('a fanfare that was switched off stays off, and the praise gives way to another sound', async () => {
    // The choice about the sound outlives the widget, so it must not leak into other tests.
    onTestFinished(() => localStorage.clear());
    const { record, tap, microphone } = openRecorder();
    await record();
    await tap('assess');
    partOf(document, '[data-celebration-sound]').click();
    // Replaced after the switch, so that it counts only what the second praise does. With the
    // sound off, not even a context may be made.
    vi.stubGlobal('AudioContext', vi.fn());
    await tap('assess');
    expect(partOf(document, '[data-celebration-sound]').textContent).toBe('庆祝音效 · 关');
    expect(AudioContext).not.toHaveBeenCalled();
    window.dispatchEvent(new Event('bcn:foreground-audio'));
    expect([document.querySelector('.v3-celebration'), microphone.openContexts()]).toEqual([null, 0]);
  });

  // 349 ms is just below `SHORTEST_TAKE`, while the other takes have exactly the shortest length
  // and so reach the later checks. One score given as text makes the whole reply invalid, although
  // `overall` is a number.
  test.for<[string, RecorderOptions, number, string]>([
    ['a take of 349 ms', {}, 349, '录音时间太短'],
    ['a host without scoring', { assess: undefined }, 350, '当前课程暂不支持在线测评'],
    ['a sentence score for a word', { kind: 'word' }, 350, '不能把整句分数当作单词分数'],
    ['a reply that was no JSON', { assess: async () => ({}) }, 350, '评分服务未返回有效结果'],
    ['a score as text', { assess: async () => ({ scores: { overall: 80, more: '90' } }) }, 350, '未返回有效结果'],
    ['a lost connection', { assess: () => Promise.reject(new TypeError('Failed')) }, 350, '测评未完成，录音仍可回放'],
    ['no answer', { assess: () => new Promise(() => {}) }, 350, '测评等待超时'],
  ])('%s has its line, and the take stays', async ([, options, length, line]) => {
    const { record, tap, text, part, onAssessment, microphone } = openRecorder(options);
    await record(length);
    await tap('assess');
    // Long enough for the wait for an answer to time out in the last row. The others have failed
    // long before.
    await settle(80_000);
    expect(text('assessment-status')).toContain(line);
    // A failed assessment costs the learner nothing: the take can be replayed and sent again.
    expect([text('assess'), part('replay').disabled, microphone.openContexts()]).toEqual(['重试测评', false, 0]);
    expect(onAssessment).not.toHaveBeenCalled();
  });

  // Sending the same take again could not help in either case, so the leading button offers a new
  // recording instead of a retry.
  test.for([
    ['was not heard', 1000],
    ['was too short', 349],
  ] as const)('after a recording that %s, another one leads on', async ([, length]) => {
    const { record, tap, assess, leading } = openRecorder();
    // Rejects one call only. After that the default reply is back.
    assess.mockRejectedValueOnce(new ApiError('没有听清', { code: 'NO_SPEECH', status: 422 }));
    await record(length);
    await tap('assess');
    expect(leading()).toBe('重新录音');
    await record();
    expect(leading()).toBe('测评当前句');
  });

  test('a scored sentence leads to the next one, and the last one to another take', async () => {
    // Changed during the test, which shows that `next` is asked again and not just at the mount.
    const isLast = { now: false };
    const goOn = vi.fn();
    const { record, tap, leading, moveTo, text } = openRecorder({ next: () => (isLast.now ? undefined : goOn) });
    await record();
    await tap('assess');
    expect(leading()).toBe('下一句');
    await tap('next');
    expect(goOn).toHaveBeenCalledOnce();
    // The test plays the host here. `goOn` is a bare spy, so the tap on "next" has not moved the
    // sentence.
    moveTo(4);
    expect(leading()).toBe('● 开始录音');
    expect([text('status'), text('assessment-status')]).toEqual(['先听，再录音。录完可立即回听。', '']);
    // The score of sentence 3 is remembered, so coming back leads on and does not ask for another
    // assessment.
    moveTo(3);
    expect(leading()).toBe('下一句');
    isLast.now = true;
    // A new take has no score yet, so scoring leads again even where a score existed before.
    await record();
    expect(leading()).toBe('测评当前句');
    await tap('assess');
    expect(leading()).toBe('重新录音');
  });

  test('moving on aborts the request, and moving back does not revive it', async () => {
    const { record, tap, assess, moveTo, text, onAssessment } = openRecorder();
    const late = lateReply();
    assess.mockReturnValue(late.reply as Promise<JsonRecord>);
    await record();
    await tap('assess');
    moveTo(4);
    expect(text('assessment-status')).toBe('当前句已改变，请为当前句重新录音后测评。');
    // The reply arrives while its own sentence is shown again. Comparing sentences would therefore
    // accept it, and only the aborted request tells that it is out of date.
    moveTo(3);
    late.send(scored);
    await settle();
    // The signal is in the second argument of `assess`.
    expect(assess.mock.calls[0]![1].signal.aborted).toBe(true);
    expect(text('assessment-status')).toBe('');
    expect(onAssessment).not.toHaveBeenCalled();
  });

  test('a gap of the service switches scoring off for five minutes, and shows the problem until the next try', async () => {
    const { record, tap, assess, text, part } = openRecorder();
    const gap = new ApiError('未连接', { code: 'LEARNER_MAPPING_REQUIRED', status: 409 });
    // The details travel on the error itself, and the problem panel shows them as indented JSON.
    assess.mockRejectedValueOnce(Object.assign(gap, { assessmentInfo: { status: 409 } }));
    await record();
    await tap('assess');
    expect([text('assess'), part('problem').hidden]).toEqual(['测评暂不可用', false]);
    expect(text('problem')).toContain('{\n  "status": 409\n}');
    // Exactly the five minutes of the pause. The next tap reaches the default reply, because the
    // rejection was meant for one call.
    await settle(300_000);
    await tap('assess');
    expect([text('assess'), part('problem').hidden]).toEqual(['测评当前句', true]);
  });
});
