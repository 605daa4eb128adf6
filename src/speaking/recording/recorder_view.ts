// The recorder's markup, and how its buttons follow what it is doing.

import { showText } from '../../core/controls';
import { findAll, focusQuietly, partOf } from '../../core/elements';
import type { PracticeKind } from '../../core/learning/pronunciation';
import { html, type Markup } from '../../core/markup';
import { isOneOf } from '../../core/values/outside';
import type { AssessmentState } from '../scoring/assessment_controller';
import { refusedTakeCodes } from '../scoring/assessment_failures';
import { INVITATION, isCapturing, OPENING_MICROPHONE, type RecorderPhase } from './take_capture';

const RECORD = '● 开始录音';

/**
 * recorderView inserts these notes under the same flag as the assess button, so drawAssessment can
 * look up the status line, the fold and the compatible button as soon as that button exists.
 */
const assessmentNotes = (): Markup => html`
  <p role="status" aria-live="polite" data-voice-assessment-status></p>
  <details class="v3-fold" data-voice-problem hidden>
    <summary>查看测评问题信息（可截图反馈）</summary>
    <pre></pre>
  </details>
  <details class="v3-recording-privacy v3-fold">
    <summary>录音与测评说明</summary>
    <p data-voice-upload-notice>点击测评才会上传当前录音；沿用现有权限与测评额度。录音临时保留在本页，离开后清除。评分仅供练习参考。</p>
    <button type="button" data-voice-record-compatible>兼容模式录音</button>
  </details>`;

export const recorderView = ({ assessment = false } = {}): Markup => html`
  <section class="v3-voice-practice" data-voice-practice tabindex="-1">
    <div class="v3-voice-actions" role="group" aria-label="录音与回听">
      <button type="button" data-voice-record>${RECORD}</button>
      <button type="button" data-voice-stop hidden>■ 完成录音</button>
      <button type="button" data-voice-replay disabled>回听录音</button>
      ${
        assessment &&
        html`
          <button type="button" data-voice-assess disabled>测评当前句</button>
          <button type="button" data-voice-next hidden>下一句</button>`
      }
    </div>
    <p role="status" data-voice-status>${INVITATION}</p>
    ${assessment && assessmentNotes()}
  </section>`;

/** Added to the recorder with the first take. */
export const takeAudio = (): Markup => html`<audio data-voice-audio hidden preload="auto"></audio>`;

export interface RecorderState {
  phase: RecorderPhase;
  /** A take is being scored. */
  busy: boolean;
  hasTake: boolean;
  /** The take belongs to the host's current sentence or word. */
  matches: boolean;
}

interface Shown extends RecorderState {
  kind: PracticeKind;
  /** The take belongs to an earlier sentence or word. */
  outdated: boolean;
  /** The take has its score, and a better one needs another take. */
  scored: boolean;
  hasNext: boolean;
  /** The reason why scoring is unavailable. Empty if it is available. */
  gap: string;
  assessment: AssessmentState;
}

/**
 * The order of the checks is their priority. If a failed request also left a gap, the label says
 * that scoring is unavailable. Once the gap is gone and the state is still `error`, the next draw
 * offers a retry.
 */
const assessLabel = ({ busy, gap, assessment, kind }: Shown): string => {
  if (busy) return '正在测评…';
  if (gap) return '测评暂不可用';
  if (assessment.status === 'error') return '重试测评';
  return kind === 'word' ? '测评单词' : '测评当前句';
};

const drawAssessment = (root: HTMLElement, assess: HTMLButtonElement, shown: Shown): void => {
  const { phase, busy, matches, scored, hasNext, gap, assessment } = shown;
  // Exactly one of the two buttons shows. A scored take on the last sentence has no next one, so
  // the assess button stays.
  assess.hidden = scored && hasNext;
  partOf(root, '[data-voice-next]').hidden = !assess.hidden;
  assess.disabled = !matches || isCapturing(phase) || busy || gap !== '';
  assess.setAttribute('aria-busy', String(busy));
  showText(assess, assessLabel(shown));
  partOf<HTMLButtonElement>(root, '[data-voice-record-compatible]').disabled = isCapturing(phase) || busy;
  showText(partOf(root, '[data-voice-assessment-status]'), gap || assessment.message);

  const problem = partOf<HTMLDetailsElement>(root, '[data-voice-problem]');
  problem.hidden = !assessment.problem;
  // Folds the details up when the problem goes, so that a later one does not appear unfolded.
  // Details that the user opened stay open through redraws while there is a problem.
  problem.open &&= !problem.hidden;
  showText(partOf(problem, 'pre'), assessment.problem ? JSON.stringify(assessment.problem, null, 2) : '');
};

/** A disabled button loses the focus. The widget takes it until the next button is enabled. */
const handOnFocus = (root: HTMLElement, focused: Element | null, primary: HTMLButtonElement): void => {
  const isOff = (control: Element) => control.matches('[disabled], [hidden]');
  // The root holds the focus only in between. After a tap on record, `requesting` disables that
  // button while the stop button is still hidden, so the root takes the focus. The draw for
  // `recording` finds it there and hands it to the stop button. Focus outside the widget or on a
  // usable button is left alone.
  if (focused === root || (focused && root.contains(focused) && isOff(focused))) {
    focusQuietly(isOff(primary) ? root : primary);
  }
};

export const drawRecorder = (root: HTMLElement, shown: Shown): void => {
  const { phase, busy, hasTake, matches, outdated, scored, gap, assessment } = shown;
  const button = (name: string) => partOf<HTMLButtonElement>(root, `[data-voice-${name}]`);
  const [record, stop, replay] = [button('record'), button('stop'), button('replay')];
  const assess = root.querySelector<HTMLButtonElement>('[data-voice-assess]');
  // Read before the buttons change, because a button that gets hidden or disabled may lose the
  // focus, and handOnFocus could no longer tell where it was.
  const focused = document.activeElement;

  root.dataset.phase = phase;
  // A screen reader that read the seconds aloud would be recorded, too.
  partOf(root, '[data-voice-status]').setAttribute('aria-live', isCapturing(phase) ? 'off' : 'polite');
  if (phase === 'recording') root.dataset.recording = 'true';
  else delete root.dataset.recording;
  record.disabled = isCapturing(phase) || busy;
  // Stays in view during `requesting`, when the stop button is still hidden and this one carries
  // the message. In `finishing`, both are hidden.
  record.hidden = phase === 'recording' || phase === 'finishing';
  showText(record, phase === 'requesting' ? OPENING_MICROPHONE : matches ? '重新录音' : RECORD);
  stop.hidden = phase !== 'recording';
  // An earlier take survives until the new recording begins, so `hasTake` can be true during
  // `requesting`, and the phase has to be checked as well.
  replay.disabled = !hasTake || isCapturing(phase);
  showText(replay, outdated ? '回听上次录音' : '回听录音');
  if (assess) drawAssessment(root, assess, shown);

  const isRefused = isOneOf(refusedTakeCodes, assessment.code);
  // Looked up after drawAssessment, which decides whether this button shows.
  const next = root.querySelector<HTMLButtonElement>('[data-voice-next]:not([hidden])');
  // A matching take that is neither scored nor refused leads to scoring, or to replay if there is
  // a gap or no assess button. Otherwise the next sentence comes first if its button shows, then
  // recording. A scored take on the last sentence finds `next` null and so ends at `record`.
  const nextStep = matches && !scored && !isRefused ? (!gap && assess) || replay : next || record;
  const primary = isCapturing(phase) ? stop : nextStep;
  for (const one of findAll(root, '.v3-voice-actions > button')) one.dataset.primary = String(one === primary);
  handOnFocus(root, focused, primary);
};
