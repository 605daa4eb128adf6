// What the learner can do in a session, by the `data-cr` value of the button that offers it.

import { failureMessage, isCancelled } from '../../core/session/transport';
import { practiceRecommendations, summarizeAttempts } from './attempts';
import type { DialogActions } from './dialog';
import type { Run } from './run';
import type { ContinuousReadingAdapter, HelpKind } from './session';

/**
 * Milliseconds, measured with `performance.now()`.
 */
const SKIP_DEBOUNCE = 400;

interface ActionOptions {
  adapter: ContinuousReadingAdapter;
  draw: () => void;
  closeReport: () => void;
}

/**
 * The handlers change the shared `session` in place and leave the flow to `run`. Most check the
 * stage first, because a button can be pressed after the stage it was drawn for has passed.
 */
export const sessionActions = (run: Run, { adapter, draw, closeReport }: ActionOptions): DialogActions => {
  const { session } = run;
  const restart = () => void run.resume();
  // Lets the first skip through, even within 400 ms of the page's start.
  let lastSkipAt = -Infinity;

  const startTake = () => {
    if (session.stage !== 'waiting' || !run.awaitsLearner()) return;
    run.prepareAudioContext();
    // Leaving 'waiting' before proceeding makes a second press return at the guard above.
    run.setStage('preparing');
    run.proceed();
  };

  const endTake = () => {
    if (session.stage === 'recording') run.proceed();
  };

  const nextSentence = () => {
    if (!run.awaitsLearner()) return;
    run.setStage('advancing', '正在进入下一句…');
    run.proceed();
  };

  const togglePause = () => (session.stage === 'paused' || session.stage === 'done' ? restart() : run.pause());

  // Records the sentence as skipped only if it has no attempt yet, so an earlier take keeps its
  // result. With three cues, passing over index 2 gives 3, which ends the run.
  const passOver = () => {
    const cue = session.cues[session.index];
    if (cue && !session.attempts.some(({ cueIndex }) => cueIndex === cue.cueIndex)) {
      session.attempts.push({ ...cue, status: 'skipped' });
    }
    session.index += 1;
    if (session.index < session.cues.length) restart();
    else run.finish();
  };

  // A skip while recording ends the take and keeps it. While a take is being saved, a skip does
  // nothing, but still starts the debounce.
  const skip = () => {
    if (performance.now() - lastSkipAt < SKIP_DEBOUNCE) return;
    lastSkipAt = performance.now();
    if (session.stage === 'recording') {
      // Must be set before `endTake`, which lets the run go on.
      session.advanceAfterRecording = true;
      endTake();
    } else if (session.stage === 'done' && run.awaitsLearner()) nextSentence();
    else if (session.stage !== 'saving') passOver();
  };

  const switchMode = () => {
    session.manual = !session.manual;
    run.stopPhase();
    // A paused session stays paused in the new mode; any other stage starts again.
    if (session.stage === 'paused') run.setStage('paused');
    else restart();
  };

  const replay = () => {
    if (!session.replayAddress) return;
    run.pause('正在回听最近一次录音；继续练习将从本句原声开始。');
    // Set after the pause, so it needs a draw of its own.
    session.replaying = true;
    draw();
    const phase = run.phase();
    const player = new Audio(session.replayAddress);
    // Ties the sound to the phase: when the phase ends, the playback stops with it.
    phase.add(() => player.pause());
    phase.listen(player, 'ended', () => run.setStage('paused', '回听结束，点击继续恢复练习。'));
    window.__qlwAudioRuntime?.preparePlayback();
    player.play().catch((failure: unknown) => {
      // `play()` also rejects when a pause interrupts it. A phase that has ended must not pause
      // what came after it.
      if (!phase.ended && !isCancelled(failure)) run.pause('录音回听失败，可重新练习。');
    });
  };

  const askForHelp = async (kind: HelpKind) => {
    const cue = session.cues[session.index];
    if (session.helpBusy || !cue) return;
    // The session holds this same object, so assigning `answer` later changes what `draw` shows.
    const help = { answer: '正在请求 AI 帮助…' };
    Object.assign(session, { help, helpBusy: true });
    run.pause('正在查看本句帮助，麦克风已关闭。点击继续恢复练习。');
    try {
      // Thrown inside the `try`, so a missing helper is reported like a failed request.
      if (!adapter.sentenceHelp) throw new Error('当前版本尚未接通句子帮助。');
      help.answer = await adapter.sentenceHelp(session.course, cue, kind);
    } catch (failure) {
      // The sentence below adds its own full stop, so one at the end of the reason is cut off.
      const reason = failureMessage(failure, '请稍后重试').replace(/。$/, '');
      help.answer = `帮助暂不可用：${reason}。可再次点击重试，不影响继续跟读。`;
    }
    session.helpBusy = false;
    draw();
  };

  const orbActions: Partial<Record<typeof session.stage, () => void>> = {
    waiting: startTake,
    recording: endTake,
    done: nextSentence,
  };

  return {
    // Stages without an entry, such as 'recording' once it turns to 'saving', fall back to pausing
    // or resuming.
    primary: () => (orbActions[session.stage] ?? togglePause)(),
    'record-now': startTake,
    'record-stop': endTake,
    pause: togglePause,
    repeat: restart,
    skip,
    mode: switchMode,
    slow: () => {
      session.slow = !session.slow;
      restart();
    },
    translation: () => {
      session.showChinese = !session.showChinese;
      draw();
    },
    replay,
    'help-linking': () => void askForHelp('linking'),
    'help-practice': () => void askForHelp('practice'),
    finish: run.finish,
    // The dataset holds text, while `run.retry` takes a list of numbers.
    retry: (button) => run.retry([Number(button.dataset.index)]),
    'retry-weak': () => {
      // Recommendations come from the scores, so they wait until no take is pending.
      if (summarizeAttempts(session.attempts).pending > 0) return;
      run.retry(practiceRecommendations(session.attempts).map(({ cueIndex }) => cueIndex));
    },
    return: closeReport,
    exit: () => adapter.player?.exit(),
    'practise-alone': (button) => adapter.player?.practiseAlone(Number(button.dataset.v3CrAssess)),
  };
};
