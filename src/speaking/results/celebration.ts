// The praise after a score: a dialog with the score, one suggestion and a short fanfare.

import { avatarChoice } from '../../accounts/profile/avatar_table';
import { answerClicks } from '../../core/clicks';
import { focusQuietly, partOf } from '../../core/elements';
import { GOOD_FROM, measuredDimensions, validScore, type PronunciationReply } from '../../core/learning/pronunciation';
import { after, createLifetime, createSlot } from '../../core/lifetime';
import { classes, html, type Markup } from '../../core/markup';
import { closeAudioContext, openAudioContext } from '../../core/media/audio_context';
import { trapModalFocus } from '../../core/shell/focus';
import { renderV4Icon } from '../../core/shell/icons';
import { openAppDialog } from '../../core/shell/dialogs';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { audioOutputIssue } from '../../words/speech';
import type { RecordingReference } from '../scoring/reference';
import { FANFARE_LENGTH, scheduleFanfare } from './fanfare';

/** Belongs to the device, whoever is signed in. */
const SOUND_KEY = 'bcnAssessmentCelebrationSound';

/**
 * The order counts: the search stops at the first entry whose `from` the unrounded score reaches,
 * so the list must run from high to low. 89.99 misses 90 and gets the entry of 75. The bound of
 * 0.5 is where rounding starts to show a 1, so a score displayed as 0 gets the last entry.
 */
const tiers = [
  { from: 90, title: '你好棒，送你一束花！', message: '这次读得很出色，继续享受用英语表达。' },
  { from: 75, title: '读得真不错，为你鼓掌！', message: '认真练习值得被看见，再挑战一次吧。' },
  { from: 0.5, title: '勇敢开口的你，真棒！', message: '每一次开口都是练习，不用和别人比较。' },
  { from: 0, title: '这次没有对上原声', message: '先听一遍原声，再慢慢读一次。' },
];

/**
 * Both parts may be missing: a reading without `kind` is praised as a sentence.
 */
type Praised = Partial<Pick<RecordingReference, 'kind' | 'referenceText'>>;

/**
 * Turns a reply into the texts and numbers of the dialog, without touching the page. The result is
 * undefined when there is nothing to praise, and `show` then opens no dialog.
 */
export const celebrationModel = (reply: PronunciationReply, { kind, referenceText = '' }: Praised = {}) => {
  const score = reply.result.scores.overall;
  // `validScore` comes first, so a missing or malformed score yields false here instead of taking
  // part in the comparison.
  const tier = validScore(score) && tiers.find(({ from }) => score >= from);
  // A word was asked for but the reply is not about a word: its score must not be presented as the
  // score of that word.
  if (!tier || (kind === 'word' && reply.kind !== 'word')) return undefined;
  const metrics = measuredDimensions(reply.result.scores);
  // `filter` makes a new array, so sorting it leaves the order of `metrics` for the detail list
  // alone. The sort is stable: with two dimensions at 70, the one that `measuredDimensions` lists
  // first is named. With none below `GOOD_FROM`, `weakest` is undefined and the general hint is
  // used.
  const [weakest] = metrics.filter(({ value }) => value < GOOD_FROM).sort((one, other) => one.value - other.value);
  const sentenceHint = weakest ? `下一次关注${weakest.label}，先慢慢读，再连起来。` : '继续模仿原声的重音和停顿。';
  return {
    score,
    metrics,
    kind: kind === 'word' ? '单词跟读' : '整句跟读',
    reference: referenceText,
    title: tier.title,
    message: tier.message,
    /** A reading in which no word was right gets no flowers and no fanfare. */
    festive: Math.round(score) > 0,
    suggestion: kind === 'word' ? '再听一次这个词，留意发音和重音。' : sentenceHint,
    note: '真实测评分数 · 仅供练习参考，不代表正式能力等级。',
  };
};

type CelebrationModel = NonNullable<ReturnType<typeof celebrationModel>>;

/**
 * Anything but a stored 'off' counts as on, so a device without a stored choice starts with sound.
 */
const soundIsOn = (): boolean => deviceStorage().getItem(SOUND_KEY) !== 'off';

const soundLabel = (on: boolean): string => `庆祝音效 · ${on ? '开' : '关'}`;

const metricsView = ({ metrics }: CelebrationModel): Markup =>
  metrics.length > 0
    ? html`<dl>${metrics.map(({ label, value }) => html`<div><dt>${label}</dt><dd>${Math.round(value)}</dd></div>`)}</dl>`
    : html`<p>本次服务只返回总分。</p>`;

/**
 * The data attributes are the hooks for the clicks that `show` answers; two buttons share the one
 * for closing. The title has a tabindex of -1 so that code can focus it without making it a stop
 * for the Tab key.
 */
const celebrationView = (model: CelebrationModel): Markup => {
  const avatar = avatarChoice('logo-speaker');
  return html`
    <dialog class="v3-celebration" aria-labelledby="v3-celebration-title" aria-describedby="v3-celebration-message">
      <header>
        <span>${model.kind} · 测评完成</span>
        <button type="button" data-celebration-close aria-label="关闭测评结果">${renderV4Icon('close')}</button>
      </header>
      <div class="${classes('v3-celebration-art', model.festive && 'has-garland')}" aria-hidden="true">
        <img src="./assets/v3/${avatar.file}" class="v3-cat-ground" data-avatar-id="${avatar.id}" alt="">
      </div>
      <h2 id="v3-celebration-title" tabindex="-1">${model.title}</h2>
      <p id="v3-celebration-message">${model.message}</p>
      <div class="v3-celebration-score"><strong>${Math.round(model.score)}</strong> / 100<br>本次得分</div>
      <p lang="en">${model.reference}</p>
      <p>${model.suggestion}</p>
      <details class="v3-fold">
        <summary>查看评分细节</summary>
        ${metricsView(model)}
        <small>${model.note}</small>
      </details>
      <div class="v3-celebration-actions">
        <button type="button" class="v3-secondary" data-celebration-replay>回听录音</button>
        <button type="button" class="v3-secondary" data-celebration-retry>再练一次</button>
        <button type="button" class="v3-primary" data-celebration-close>${model.festive ? '开心收下，继续学习' : '继续学习'}</button>
      </div>
      <button type="button" data-celebration-sound aria-pressed="${String(soundIsOn())}">${soundLabel(soundIsOn())}</button>
    </dialog>`;
};

/** Never fails: without its sound, the praise is still shown. */
const createCelebrationSound = (mayPlay: () => boolean) => {
  // Holds the timer that shuts the sound down after the fanfare, so that `stop` can call it off.
  const ending = createSlot();
  let context: AudioContext | undefined;

  // Serves as the timer's callback, as the way out after an error and as the cleanup of the
  // dialog. It may run when no context is open.
  const stop = () => {
    ending.clear();
    closeAudioContext(context);
    context = undefined;
  };

  // Catches what is thrown while `work` runs, not a promise that is rejected later. That is why
  // `playAnew` has a handler of its own.
  const orSilence = (work: () => void) => {
    try {
      work();
    } catch {
      stop();
    }
  };

  // Opens the context ahead of the score, because `play` needs one that is already running and
  // browsers commonly tie that to a user's gesture. The old context is closed first, so at most
  // one is held.
  const prepare = () => {
    stop();
    if (mayPlay() && !audioOutputIssue()) orSilence(() => (context = openAudioContext()));
  };

  // Asks `mayPlay` again, since the page or the setting may have changed after `prepare`. A
  // context that is not running means silence, not an error.
  const play = () => {
    const running = context;
    if (!mayPlay() || running?.state !== 'running') return;
    // Set before the tones are scheduled: if scheduling throws, `stop` clears this timer along
    // with the context.
    ending.hold(after(FANFARE_LENGTH, stop));
    orSilence(() => scheduleFanfare(running));
  };

  // Resuming takes time, so `play` waits for it and then looks at the current context again. If
  // `stop` ran in between, it finds none and stays silent.
  const playAnew = () => {
    prepare();
    context?.resume().then(play, () => {});
  };

  return { prepare, play, playAnew, stop };
};

interface CelebrationOptions {
  /** If this element has left the document, nothing is shown or played. */
  host: HTMLElement;
  /** Takes the focus back. */
  onClosed: () => void;
  onReplay: () => void;
  onRetry: () => void;
}

/**
 * Call `prepare` while the score is still awaited, then `show` with the reply. `dismiss` closes
 * one dialog, whereas `dispose` ends the whole celebration with its page listeners.
 */
export const createAssessmentCelebration = ({ host, onClosed, onReplay, onRetry }: CelebrationOptions) => {
  const lifetime = createLifetime();
  const shown = createSlot();
  // Evaluated afresh at each use, because the host can leave the page while a score is on its way.
  const isVisible = () => !lifetime.ended && host.isConnected && !document.hidden;
  const sound = createCelebrationSound(() => isVisible() && soundIsOn());

  const dismiss = () => {
    sound.stop();
    shown.clear();
  };

  // The button's own state decides the new one. The choice is stored before `playAnew`, because
  // that reads the setting back from storage before it makes a sound.
  const toggleSound = (toggle: HTMLElement) => {
    const on = toggle.getAttribute('aria-pressed') !== 'true';
    tryStore(deviceStorage(), SOUND_KEY, on ? 'on' : 'off');
    toggle.setAttribute('aria-pressed', String(on));
    toggle.textContent = soundLabel(on);
    if (on) sound.playAnew();
    else sound.stop();
  };

  // Wraps a callback so that the dialog and its sound are gone before the replay or the retry
  // begins.
  const dismissFor = (next: () => void) => () => {
    dismiss();
    next();
  };

  const show = (reply: PronunciationReply, reference: Praised) => {
    const model = celebrationModel(reply, reference);
    // Also closes the context that `prepare` may have opened for this score.
    if (!model || !isVisible()) return sound.stop();
    const { dialog, lifetime: open } = openAppDialog(celebrationView(model), { opener: null });
    // Ties the dialog to `dismiss`, which clears this slot. The sound and `onClosed` hang on the
    // dialog's own lifetime, so they follow however it ends.
    shown.hold(open.end);
    open.add(sound.stop);
    open.add(onClosed);
    answerClicks(dialog, open, {
      '[data-celebration-close]': dismiss,
      '[data-celebration-replay]': dismissFor(onReplay),
      '[data-celebration-retry]': dismissFor(onRetry),
      '[data-celebration-sound]': toggleSound,
    });
    open.listen(dialog, 'keydown', (event: KeyboardEvent) => trapModalFocus(event, '.v3-celebration'));
    focusQuietly(partOf(dialog, 'h2'));
    // A score of 0.4 is shown as 0 and is not festive, so the prepared context is closed unused.
    if (model.festive) sound.play();
    else sound.stop();
  };

  // Leaving the page, changing the route or other audio taking over closes the praise. These
  // listeners belong to the celebration, not to one dialog.
  lifetime.listen(window, 'pagehide hashchange qlw:media-interrupted bcn:foreground-audio', dismiss);
  lifetime.listen(document, 'visibilitychange', () => document.hidden && dismiss());
  lifetime.add(dismiss);

  return { prepare: sound.prepare, show, dismiss, stopSound: sound.stop, dispose: lifetime.end };
};
