// One question: how far the test has come, the recording, and the answers.

import { twoDigits } from '../../core/values/labels';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import type { ListeningBankItem } from './bank';
import type { TestRun } from './draft';
import { actionButton, barFill, icon, onward, pageShell } from './frame';
import {
  canLock,
  canLockEarly,
  canPlay,
  clockLabel,
  isPlaying,
  playbackStatus,
  type Hearing,
  type Playhead,
} from './hearing';

// A screen reader reads every change aloud. A clock that ticks each second would be spoken over the recording.
const progressHeader = ({ index, sequence: { length: total }, startedAt }: TestRun, now: number): Markup => html`
  <header class="lp-progress" aria-label="测试进度 ${index + 1}/${total}">
    <span>LISTENING PLACEMENT</span><strong>${twoDigits(index + 1)} / ${twoDigits(total)}</strong>
    <div class="lp-bar">${barFill((100 * index) / total)}</div>
    <time aria-live="off">${icon('clock')}<span data-elapsed>${clockLabel((now - startedAt) / 1000)}</span></time>
  </header>`;

/**
 * The order matters: a pass under way is named first, then one that can be continued, and only
 * then does the count decide. After one finished pass the count is 1, so the button offers the
 * second.
 */
const playLabel = (hearing: Hearing): string => {
  if (isPlaying(hearing)) return '播放中…';
  if (hearing.pass === 'interrupted') return '继续本遍';
  return hearing.playCount > 0 ? '播放第二遍' : '播放首遍';
};

/**
 * The count rises when a pass starts, so the mark appears at the start of a pass and not at its
 * end. With a count of 1, the first marker shows a check and the second still shows 2.
 */
const passMarker = (pass: number, label: string, { playCount }: Hearing): Markup =>
  html`<span class="${playCount >= pass && 'is-complete'}"><b>${playCount >= pass ? icon('check') : pass}</b>${label}</span>`;

/**
 * An ended pass fills the bar even if the learner cut it short. Otherwise 5 of 20 seconds give 25,
 * and a length of 0 gives 0 where the division would have no usable result.
 */
const heardPerCent = ({ pass }: Hearing, { position, duration }: Playhead): number => {
  if (pass === 'ended') return 100;
  return duration > 0 ? Math.round((100 * position) / duration) : 0;
};

const audioCard = (item: ListeningBankItem, hearing: Hearing, playhead: Playhead): Markup => {
  const heard = heardPerCent(hearing, playhead);
  // Playing is the main step only before a pass or after an interruption. At other times the
  // button looks plain, so that it does not compete with the answer buttons.
  const invitesPlay = hearing.pass === 'ready' || hearing.pass === 'interrupted';
  return html`
    <section class="lp-audio">
      <p class="lp-audio-labels"><span>${item.formatLabel}</span><strong>${item.accentLabel}</strong></p>
      <div class="${classes('lp-audio-disc', isPlaying(hearing) && 'lp-audio-disc--playing')}" aria-hidden="true">
        ${icon('headphones')}<i></i><i></i><i></i><i></i><i></i>
      </div>
      <audio data-assessment-audio preload="auto" src="${item.audio.src}"></audio>
      <button type="button" class="${classes('lp-button lp-play', !invitesPlay && 'lp-button--plain')}" data-action="play"
        ${!canPlay(hearing) && 'disabled'}>
        ${icon(hearing.playCount > 0 ? 'repeat' : 'play')}<span>${playLabel(hearing)}</span>
      </button>
      <div class="lp-bar" role="progressbar" aria-label="本题音频播放进度" aria-valuenow="${heard}">${barFill(heard)}</div>
      <p class="lp-status" role="status"
        aria-live="${isPlaying(hearing) ? 'off' : 'polite'}">${playbackStatus(hearing, playhead)}</p>
      <div class="lp-passes" aria-label="播放记录">${passMarker(1, '首遍', hearing)}${passMarker(2, '二遍恢复', hearing)}</div>
    </section>`;
};

/**
 * Without a selection `findIndex` gives -1, which is raised to 0, so the first option takes the
 * Tab key. With the third of four selected, the stop is 2 and the others get a tabindex of -1.
 */
const optionButtons = ({ options }: ListeningBankItem, { selectedOptionId, playCount }: Hearing): Markup[] => {
  // The Tab key stops at one of the options, from which the arrow keys reach the others.
  const stop = Math.max(
    0,
    options.findIndex(({ id }) => id === selectedOptionId),
  );
  return options.map(({ id, text }, place) => {
    const selected = id === selectedOptionId;
    // The options stay disabled until the first pass has been started, so nobody can answer
    // without having begun to listen. The look and the `disabled` attribute follow the same count
    // and have to change together.
    const look = classes('lp-option', selected && 'lp-option--selected', playCount === 0 && 'lp-option--disabled');
    return html`
      <button type="button" role="radio" aria-checked="${String(selected)}" class="${look}" data-action="choose"
        data-option-id="${id}" tabindex="${place === stop ? 0 : -1}" ${playCount === 0 && 'disabled'}>
        <b>${'ABCD'[place]}</b><span>${text}</span>${selected && icon('check')}
      </button>`;
  });
};

/**
 * The buttons follow the hearing through three stages: lock the first answer, choose whether to
 * listen again, and close the second pass. The action names must match those that the question
 * screen answers.
 */
const stepButtons = (hearing: Hearing): MarkupValue => {
  if (!hearing.firstLocked) {
    // Both labels belong to the same action. Whether the pass ended early is worked out when the
    // answer is submitted, not from the label.
    const label = canLockEarly(hearing) ? '我已听懂，提前提交' : '锁定首遍答案';
    return actionButton('submit-first', onward(label), { disabled: !canLock(hearing) });
  }
  // The first answer is locked and no second pass has begun. Starting one raises the count to 2,
  // which leads to the buttons below.
  if (hearing.playCount < 2) {
    // Both ways on wait while the recording plays, so a pass is neither left nor started over in
    // the middle.
    const disabled = isPlaying(hearing);
    return [
      actionButton('next', '不复听，进入下一题', { disabled }),
      actionButton('play', ['复听一次', icon('repeat')], { plain: true, disabled }),
    ];
  }
  // In the second pass the learner may go on at any moment. Before its end the button is plain and
  // says that it stops the recording; both actions record the second answer.
  return hearing.pass === 'ended'
    ? actionButton('lock-second', onward('记录二遍结果并继续'))
    : actionButton('finish-second', onward('结束复听，按当前答案进入下一题'), { plain: true });
};

/**
 * Everything drawn comes from the arguments, the time included, so the screen can call this each
 * second and after each change to bring the page up to date. The run carries the hearing, while
 * the playhead is passed separately because it is read from the player.
 */
export const questionView = (run: TestRun, item: ListeningBankItem, playhead: Playhead, now: number): Markup => {
  const { hearing, index } = run;
  const answerCard = html`
    <section class="lp-answer">
      <p class="lp-kicker">QUESTION ${twoDigits(index + 1)}</p>
      <h1>${item.prompt}</h1>
      <div class="lp-options" role="radiogroup" aria-label="选择答案">${optionButtons(item, hearing)}</div>
      <div class="lp-answer-actions" tabindex="-1">${stepButtons(hearing)}</div>
      ${run.isUnsaved && html`<p class="lp-sealed">本机存储空间不足，关闭页面会丢失本次进度。</p>`}
      ${hearing.firstLocked && html`<p class="lp-sealed">${icon('shield')}首遍答案已封存，不会被二遍选择覆盖。</p>`}
    </section>`;
  // The header's bar counts the questions already passed, not the present one: at index 4 of 20 it
  // is filled to 20 per cent, while the label reads question 5.
  return pageShell([progressHeader(run, now), audioCard(item, hearing, playhead), answerCard], 'test');
};
