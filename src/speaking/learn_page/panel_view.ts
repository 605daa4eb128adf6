// The sheet in which one sentence of the learn page is heard, spoken and scored.

import type { Course } from '../../catalogue/course';
import { timeLabel2 } from '../../core/values/labels';
import type { PronunciationRecord } from '../../core/learning/pronunciation';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { state } from '../../core/state';
import { rateSelect } from '../../player/learn/cue_cards';
import type { PanelView } from '../../player/learn/ports';
import { RECORDING_LIMIT } from '../recording/microphone';
import { renderPronunciationScores } from '../results/score_archive';

/**
 * The keys are the stage names themselves: PronunciationStage is derived from them, and statusLine
 * uses the key both to find the text and as a CSS class. Renaming a key therefore also changes the
 * class.
 */
const stageTexts = {
  idle: '先听原声，再录下你的跟读。',
  preparing: '正在准备麦克风；如首次使用，请回应系统授权。',
  recording: '正在录音',
  processing: '正在检查录音，请稍候…',
  recorded: '录音可回听。先对比，再选择是否提交评分。',
  refused: '这段录音仍可回听，但不能评分。',
  assessing: '正在进行专业发音评测…',
  result: '本次评分已完成。',
};

export type PronunciationStage = keyof typeof stageTexts;

/**
 * Names the stages at rest and counts the others as busy: preparing, recording, processing and
 * assessing. A stage added to stageTexts is busy until it is listed here, which disables buttons
 * in the panel and makes whenIdle drop clicks.
 */
export const panelIsBusy = (): boolean => !['idle', 'recorded', 'refused', 'result'].includes(state.pronunciationStage);

/**
 * The index is the position in the cue list, not the printed cue number. Records of another kind
 * can share course and index, hence the test for 'sentence'. A sentence without a record gives
 * undefined.
 */
export const pronunciationRecordForCue = (course: Course, index: number): PronunciationRecord | undefined =>
  state.pronunciationRecords.find(
    ({ courseId, cueIndex, kind }) => courseId === course.id && cueIndex === index && kind === 'sentence',
  );

/**
 * Both times are kept in milliseconds and shown in seconds, the elapsed one with one decimal: 4230
 * becomes "4.2s".
 */
export const elapsedLabel = (): string =>
  `${(state.pronunciationElapsedMs / 1000).toFixed(1)}s / ${RECORDING_LIMIT / 1000}s`;

export const playbackLabel = (): string => state.pronunciationPlaybackLabel || '准备好后，先听本段原声。';

const button = (action: string, text: string, enabled = true): Markup =>
  html`<button type="button" data-action="${action}" ${!enabled && 'disabled'}>${text}</button>`;

/** A screen reader that read the seconds aloud would be recorded, too. */
const microphoneStages: readonly PronunciationStage[] = ['preparing', 'recording'];

const statusLine = (stage: PronunciationStage): Markup => html`
  <p class="pronunciation-status ${stage}" role="status"
    aria-live="${microphoneStages.includes(stage) ? 'off' : 'polite'}">${
      stage === 'recording'
        ? html`<i aria-hidden="true"></i>${stageTexts[stage]} <span data-recording-elapsed>${elapsedLabel()}</span>`
        : stageTexts[stage]
    }</p>`;

/**
 * The buttons follow two facts: `held`, a valid take exists, and `idle`, nothing is under way.
 * While recording, the start button gives way to a stop button that ignores `idle`, because
 * recording itself counts as busy and could otherwise not be ended. With an earlier take held,
 * that stage still disables the original, the own recording and the comparison.
 */
const actions = (held: boolean, idle: boolean): Markup[] => [
  button('playPronunciationOriginal', '▶ 听本段原声', idle),
  button('stopPronunciationPlayback', '■ 停止播放', state.pronunciationPlaybackActive),
  state.pronunciationStage === 'recording'
    ? button('stopPronunciationRecording', '■ 结束录音')
    : button('startPronunciationRecording', held ? '● 重新录音' : '● 开始录音', idle),
  button('playPronunciationRecording', '▶ 我的录音', held && idle),
  button('comparePronunciation', '原声 → 我的录音', held && idle),
];

const outcome = (course: Course): MarkupValue => {
  // A fresh score takes precedence over the history line. With neither a result nor a record, the
  // value is undefined. A record whose best score is null is shown with 0.
  if (state.pronunciationResult) return renderPronunciationScores(state.pronunciationResult);
  const record = pronunciationRecordForCue(course, state.pronunciationCueIndex);
  return (
    record &&
    html`<p class="pronunciation-record">这句已练 ${record.attempts} 次，最佳 ${Math.round(record.bestScore ?? 0)} 分。</p>`
  );
};

/**
 * Returns false when there is no cue at the index. A closed panel has index -1, and cues[-1] is
 * undefined, so setting -1 and redrawing is how the panel goes away.
 */
export const renderPronunciationPanel: PanelView = (course, cues) => {
  const { pronunciationCueIndex: index, pronunciationStage: stage, pronunciationError: error } = state;
  const cue = cues[index];
  if (!cue) return false;
  const held = state.pronunciationRecordingValid;
  // A refused take can still be heard but not sent: `held` keeps playback and comparison enabled,
  // while the submit button is left out. During 'assessing' the take is sendable but the panel is
  // not idle, so the button stays visible, disabled, with its waiting text.
  const sendable = held && stage !== 'refused';
  const idle = !panelIsBusy();
  return html`
    <div data-pronunciation-overlay>
      <section class="pronunciation-panel" role="dialog" aria-modal="true" aria-label="分段跟读" tabindex="-1">
        <header>
          <small>跟读 · 第 ${cue.number} 段 · ${timeLabel2(cue.start)}</small>
          <h2 lang="en">${cue.en}</h2>
          ${cue.zh && html`<p>${cue.zh}</p>`}
          <button type="button" data-action="closePronunciation" aria-label="关闭跟读">×</button>
        </header>
        <p class="pronunciation-privacy">临时录音用于本次对比和评分；主动保存的配音作品仅保留在本机，可在作品列表删除。</p>
        ${statusLine(stage)}
        <p class="pronunciation-error" role="alert">${error}${error && sendable && ' 上一次有效录音仍保留，可回听。'}</p>
        <p class="pronunciation-playback" data-pronunciation-playback>${playbackLabel()}</p>
        <label class="pronunciation-rate">原声速度 ${rateSelect('跟读原声速度', !idle)}</label>
        <progress data-pronunciation-progress max="1" value="0" aria-label="本段原声播放进度"></progress>
        <label class="pronunciation-level">
          麦克风音量 <meter data-recording-level min="0" max="1" value="0" aria-label="麦克风实时音量"></meter>
        </label>
        <div class="pronunciation-actions">${actions(held, idle)}</div>
        ${outcome(course)}
        <footer>
          ${sendable && button('submitPronunciation', stage === 'assessing' ? '评分中…' : '提交发音评分', idle)}
          <small>评分受麦克风、环境噪声和口音影响，仅供练习参考。</small>
        </footer>
      </section>
    </div>`;
};
