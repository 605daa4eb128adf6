// The speaking panel: the learner hears one sentence, from the episode or the machine voice, and then speaks it.

import { answerClicks } from '../../core/clicks';
import { showAttribute, showText, showValue } from '../../core/controls';
import { partOf } from '../../core/elements';
import { html, setMarkup, type Markup } from '../../core/markup';
import { catButtonClass, catButtonContent } from '../../core/shell/control_icons';
import { sentenceNumbers, translationOf } from '../../player/cue_lists';
import { playEnglish, stopEnglishAudio } from '../../words/speech';
import type { PlayerParts } from '../player_parts';
import type { Player } from '../player_record';
import { playbackRateOptions } from '../screen/settings';
import { wordTokens } from '../screen/word_tokens';
import { mountRecorders } from './recorders';
import type { SpeakingTools } from './speaking_tools';

/**
 * Used for the first view and again by `draw`, so that the label and the pressed state change
 * together.
 */
const lineButtonContent = (playing: boolean): Markup =>
  playing
    ? catButtonContent('pause', '暂停原声', '❚❚ 暂停原声')
    : catButtonContent('play', '听本句原声', '▶ 听本句原声');

/**
 * The practice block has an element of its own because it moves into an opened inline cue and
 * back. The compare button starts disabled, until the recorder reports a take that fits.
 */
export const shadowPanelView = ({ recorderView }: SpeakingTools): Markup => html`
  <section data-source-panel="shadow" hidden>
    <div data-cue-shadow-practice>
      <header><h2>一句一句，开口说</h2><span data-shadow-position></span></header>
      <p lang="en" data-source-shadow-line>加载字幕后可逐句跟读。</p>
      <p data-shadow-translation></p>
      <small>双击英文词可查释义、听发音和跟读。</small>
      <div class="v3-shadow-actions">
        <button type="button" class="${catButtonClass()}" data-source-line
          aria-pressed="false">${lineButtonContent(false)}</button>
        <button type="button" data-study-compare disabled>原声 / 录音对比</button>
        <details class="v3-fold">
          <summary>练习设置</summary>
          <label>原声速度<select data-shadow-speed aria-label="跟读原声速度">${playbackRateOptions()}</select></label>
          <button type="button" data-source-shadow-speak aria-pressed="false">机器朗读</button>
        </details>
      </div>
      ${recorderView({ assessment: true })}
      <div data-study-score-result></div>
      <div data-study-score-history></div>
      <p data-source-shadow-status role="status"></p>
    </div>
    <div data-v3-continuous-host></div>
    <section data-private-works></section>
  </section>`;

/** Returns a function that draws the practice sentence, and says whether it is another one. */
const createSentenceDrawing = ({ state }: Player, { sentences }: PlayerParts, practice: HTMLElement) => {
  let shown = '';
  return (): boolean => {
    const { load, rows, chinese } = state.subtitles;
    const index = sentences.practiceIndex();
    const cue = rows[index];
    const translation = cue ? translationOf(cue, chinese) : '';
    const missing = load === 'loaded' ? '本期没有独立字幕，可手动录音对照。' : '加载字幕后可逐句跟读。';
    // Holds what the drawing depends on: the place, the number of rows, the sentence or the text
    // that replaces it, and the translation. If nothing here has changed, the word markup is left
    // alone and the caller need not update the recorder.
    const key = JSON.stringify([index, rows.length, cue ?? missing, translation]);
    if (key === shown) return false;
    shown = key;
    // The position uses sentence numbers, not row indices, and takes the last number as the total.
    // In a film of three plain sentences, index 1 is shown as "2 / 3 句".
    const numbers = sentenceNumbers(rows);
    showText(
      partOf(practice, '[data-shadow-position]'),
      cue ? `${numbers[index]} / ${numbers[numbers.length - 1]} 句` : '',
    );
    showText(partOf(practice, '[data-shadow-translation]'), translation);
    setMarkup(partOf(practice, '[data-source-shadow-line]'), cue ? wordTokens(cue.text, index) : missing);
    return true;
  };
};

const mountMachineSpeech = (player: Player, { engine, sentences }: PlayerParts, button: HTMLElement): void => {
  const { state, signals, lifetime } = player;
  const showSpeaking = (speaking: boolean) => {
    showAttribute(button, 'aria-pressed', speaking);
    showText(button, speaking ? '停止朗读' : '机器朗读');
  };

  const speak = () => {
    const cue = state.subtitles.rows[sentences.practiceIndex()];
    if (!cue) return signals.complaint.announce('字幕尚未载入，暂不能点读。');
    // The film is silenced first, so that it does not talk over the machine voice.
    engine.silence();
    let speaking = true;
    // Stores the new value as well as showing it. If the speech ends or fails inside
    // `playEnglish`, the last line of `speak` then shows false and the button stays unpressed.
    const end = () => showSpeaking((speaking = false));
    const fail = ({ message }: { message: string }) => {
      end();
      signals.complaint.announce(message);
    };
    playEnglish(cue.text, { onEnd: end, onError: fail });
    // Only now, because the start of any voice resets the button, even of this one.
    showSpeaking(speaking);
  };

  // The `aria-pressed` attribute is itself the state that decides between stopping and speaking,
  // so it must be kept true to the voice.
  lifetime.listen(button, 'click', () =>
    button.getAttribute('aria-pressed') === 'true' ? stopEnglishAudio() : speak(),
  );
  // Covers speech that ends from outside, as when other audio takes over, where the button must
  // not stay pressed.
  lifetime.listen(window, 'bcn:foreground-audio qlw:media-interrupted bcn:speech-stopped', () => showSpeaking(false));
};

export const mountShadowPanel = (player: Player, parts: PlayerParts): void => {
  const { root, options, state, signals, lifetime } = player;
  const { engine, sentences, preferences } = parts;
  const tools = options.tools?.speaking;
  if (!tools) return;
  const panel = partOf(root, '[data-source-panel="shadow"]');
  const practice = partOf(panel, '[data-cue-shadow-practice]');
  const lineButton = partOf(practice, '[data-source-line]');
  const speed = partOf<HTMLSelectElement>(practice, '[data-shadow-speed]');
  const drawSentence = createSentenceDrawing(player, parts, practice);
  // Must come before the first `draw`, which calls the recorder's `syncReference`.
  const recorder = mountRecorders(player, parts, tools);

  // A running film is not enough: it must also have a line end set. Free playback therefore leaves
  // the button unpressed.
  const playsLine = () => engine.isRunning() && state.lineEnd !== undefined;

  // A second press pauses the sentence. Otherwise the running practice is stopped and the current
  // sentence is played, with its row selected unless it is already open in an inline cue for
  // shadowing.
  const toggleLine = () => {
    if (playsLine()) return engine.silence();
    engine.stopShadow({ preservePlayback: true });
    void sentences.listenLine(undefined, { select: state.inlineCue?.kind !== 'shadow' });
  };

  const draw = () => {
    // Nothing is remembered as drawn while the player floats, so the first draw afterwards still
    // notices a change of sentence.
    if (state.floating) return;
    // The recorder must hear of a new sentence, or its take would still count as matching and
    // could be compared with the wrong one.
    if (drawSentence()) recorder.syncReference();
    showValue(speed, String(preferences.shownRate()));
    // `draw` runs on each `changed` signal. The button's content is rebuilt only when its state
    // differs, not on each of those calls.
    if (lineButton.getAttribute('aria-pressed') === String(playsLine())) return;
    showAttribute(lineButton, 'aria-pressed', playsLine());
    setMarkup(lineButton, lineButtonContent(playsLine()));
  };

  mountMachineSpeech(player, parts, partOf(practice, '[data-source-shadow-speak]'));
  answerClicks(practice, lifetime, { '[data-source-line]': toggleLine });
  lifetime.listen(speed, 'change', () => preferences.rememberRate(Number(speed.value)));
  // Moves the block itself instead of building a second one, so its listeners, recorder and take
  // survive. On closing, `prepend` puts it back at the top of the panel, ahead of the continuous
  // practice and the shelf.
  signals.inlineCueOpened.listen(({ kind }, content) => kind === 'shadow' && content.appendChild(practice));
  signals.inlineCueClosed.listen(({ kind }) => kind === 'shadow' && panel.prepend(practice));
  signals.subtitlesChanged.listen(draw);
  signals.changed.listen(draw);
  // Fills the panel once at the start, without waiting for a signal.
  draw();
};
