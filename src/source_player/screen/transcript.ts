// The transcript: which row is being spoken, which one is chosen for practice, and what their buttons do.

import { answerClicks } from '../../core/clicks';
import { closeWhenLeft, showAttribute, showText, showValue } from '../../core/controls';
import { closestTo, findAll, focusQuietly, layOutNow, partOf } from '../../core/elements';
import { gather } from '../../core/lifetime';
import { html, setMarkup, type Markup } from '../../core/markup';
import { playEnglish } from '../../words/speech';
import type { MediaEngine } from '../media/engine';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player, SourcePlayerTools } from '../player_record';
import type { Language, Preferences } from '../preferences';
import { wordPackButton } from '../words/words_panel';
import { shownCueIndex } from './picture';
import type { ReadingFollow } from './reading_follow';
import { panelTabs } from './study_modes';
import { ROW, rowIndexOf, type TranscriptList } from './transcript_list';
import { practiceTools } from './transcript_rows';

interface Parts {
  preferences: Preferences;
  engine: MediaEngine;
  sentences: SentencePlayback;
  list: TranscriptList;
  follow: ReadingFollow;
  openSettings: () => void;
}

export const transcriptView = ({ study }: SourcePlayerTools = {}): Markup => html`
  <section data-source-panel="transcript">
    <div class="v3-follow-toolbar">
      <strong>跟随文稿</strong>
      <button type="button" data-transcript-inline-toggle aria-pressed="true">收起文稿</button>
      <button type="button" data-source-follow aria-pressed="true">自动跟随 · 开</button>
      <button type="button" data-source-follow-now hidden>回到当前句</button>
      <details data-player-more>
        <summary aria-label="更多字幕工具">更多</summary>
        <div class="v3-player-more-content">
          <p>点英文词可查释义、听发音或收藏。</p>
          ${wordPackButton()}
          ${study && html`<button type="button" data-v3-difficult-only aria-pressed="false">只看难句</button>`}
          <button type="button" data-player-settings>字幕样式与设置</button>
          <button type="button" data-player-point aria-label="机器朗读当前句（非视频原声）">机器朗读当前句</button>
          ${panelTabs()}
        </div>
      </details>
    </div>
    <div class="v3-source-transcript" data-source-transcript role="region" aria-label="本期文稿"></div>
  </section>`;

/** A mark that only one row has. Returns a function that moves it, which touches just the two rows. */
const movingMark = (paint: (row: Element, marked: boolean) => void) => {
  let markedRow: Element | undefined;
  return (row: Element | undefined) => {
    if (row === markedRow) return;
    if (markedRow) paint(markedRow, false);
    if (row) paint(row, true);
    markedRow = row;
  };
};

/** Updates the marks on the rows, and gives the chosen row its tools. */
const createRowMarks = (player: Player, { preferences, sentences, list }: Parts) => {
  const { video, options, state, lifetime } = player;
  let place = -1;

  const markCurrent = movingMark((row, marked) => {
    row.classList.toggle('is-current', marked);
    if (marked) row.setAttribute('aria-current', 'true');
    else row.removeAttribute('aria-current');
  });
  // Unlike the current mark, this one stays in the pause after a sentence, so that the row keeps its height.
  const markPlace = movingMark((row, marked) => row.classList.toggle('is-here', marked));
  const markSelected = movingMark((row, marked) => {
    const tools = partOf(row, '[data-v3-practice-tools]');
    if (!tools.firstChild) setMarkup(tools, practiceTools(rowIndexOf(row), options.tools));
    tools.hidden = !marked;
    row.classList.toggle('is-selected', marked);
    showAttribute(partOf(row, '[data-v3-practice-select]'), 'aria-expanded', marked);
  });

  const drawTools = (row: Element) => {
    const index = rowIndexOf(row);
    for (const button of findAll<HTMLButtonElement>(row, '[data-v3-practice-move]')) {
      button.disabled = list.neighbourOf(index, Number(button.dataset.v3PracticeMove)) === index;
    }
    showValue(partOf(row, '[data-v3-practice-speed]'), String(preferences.shownRate()));
    showText(partOf(row, '[data-v3-practice-hide]'), list.isConcealed(index) ? '显示本段文字' : '隐藏本段文字');
    showAttribute(partOf(row, '[data-v3-practice-loop]'), 'aria-pressed', state.loop === state.subtitles.rows[index]);
  };

  const markSpoken = () => {
    markCurrent(list.elementOf(shownCueIndex(options.course, state.subtitles.rows, sentences.time())));
    markPlace(list.elementOf(sentences.playingIndex()));
  };
  const markSpokenSoon = gather(lifetime.afterPaint, () => {
    markSpoken();
    layOutNow();
  });

  /** While the film plays, leaving a row and marking the next one each take about a frame on an old phone. */
  const moveOn = () => {
    markCurrent(undefined);
    markPlace(undefined);
    markSpokenSoon();
  };

  return () => {
    const selected = list.rowAt(state.selectedRow);
    const hasMoved = place !== sentences.playingIndex();
    place = sentences.playingIndex();
    if (hasMoved && !video.paused) moveOn();
    else markSpoken();
    markSelected(selected);
    if (selected) drawTools(selected);
  };
};

export const mountTranscript = (player: Player, parts: Parts) => {
  const { root, state, signals, lifetime } = player;
  const { preferences, engine, sentences, list, follow, openSettings } = parts;
  const drawMarks = createRowMarks(player, parts);
  const moreBox = partOf<HTMLDetailsElement>(root, '[data-player-more]');
  let builtIn: Language | undefined;

  const rebuild = () => {
    builtIn = preferences.current.language;
    list.rebuild();
    signals.layoutChanged.announce();
  };

  const draw = () => {
    if (builtIn !== preferences.current.language) rebuild();
    drawMarks();
  };

  const toggleConcealment = (index: number) => {
    list.toggleConcealment(index);
    draw();
  };

  const speak = (index: number) => {
    const cue = state.subtitles.rows[index];
    if (!cue) return signals.complaint.announce('本期暂无可点读的英文字幕。');
    engine.silence();
    playEnglish(cue.text, { onError: ({ message }) => signals.complaint.announce(message) });
  };

  const select = (index: number): Element => {
    sentences.selectRow(index);
    const row = list.rowAt(index)!;
    // On a small screen the row may be taller than the list. Then its tools are what the learner needs to see.
    const isTall = row.offsetHeight > list.element.clientHeight;
    row.scrollIntoView({ block: isTall ? 'end' : 'nearest' });
    return row;
  };

  const toggleSelection = (index: number) => {
    if (index === state.selectedRow) sentences.selectRow();
    else select(index);
  };

  const moveSelection = (button: HTMLElement) => {
    const step = Number(button.dataset.v3PracticeMove);
    const row = select(list.neighbourOf(rowIndexOf(button), step));
    // The pressed button was hidden with its row's tools, and the new row has one like it, except at the list's ends.
    const sameButton = row.querySelector<HTMLElement>(`[data-v3-practice-move="${step}"]:enabled`);
    focusQuietly(sameButton ?? partOf(row, '[data-v3-practice-select]'));
  };

  const doubleClickedRow = (event: MouseEvent) =>
    event.detail === 2 && !closestTo(event, 'button, select, summary, label, [data-source-word-token]')
      ? closestTo(event, ROW)
      : null;

  const jumpToRow = async (row: Element) => {
    sentences.dropPassageEnd();
    await sentences.goToRow(rowIndexOf(row), engine.isRunning());
    follow.resume();
  };

  answerClicks(list.element, lifetime, {
    '[data-source-cue]': (button, { detail }) => {
      if (detail < 2) void sentences.goToRow(rowIndexOf(button));
    },
    '[data-v3-practice-listen]': (button) => {
      sentences.dropPassageEnd();
      sentences.playLine(rowIndexOf(button));
    },
    '[data-v3-practice-select]': (button) => toggleSelection(rowIndexOf(button)),
    '[data-v3-practice-hide]': (button) => toggleConcealment(rowIndexOf(button)),
    '[data-v3-practice-loop]': (button) => sentences.toggleRowLoop(rowIndexOf(button)),
    '[data-v3-practice-continue]': (button) => sentences.watchOnFrom(rowIndexOf(button)),
    '[data-v3-practice-speak]': (button) => speak(rowIndexOf(button)),
    '[data-v3-practice-move]': moveSelection,
  });
  lifetime.listen(list.element, 'change', (event) => {
    const speed = closestTo<HTMLSelectElement>(event, '[data-v3-practice-speed]');
    if (speed) preferences.rememberRate(Number(speed.value));
  });
  // The browser would select the word when the second press begins.
  lifetime.listen(list.element, 'mousedown dblclick', (event: MouseEvent) => {
    const row = doubleClickedRow(event);
    if (!row) return;
    event.preventDefault();
    if (event.type === 'dblclick') void jumpToRow(row);
  });

  answerClicks(moreBox, lifetime, {
    '[data-player-settings]': openSettings,
    '[data-player-point]': () => speak(sentences.practiceIndex()),
  });
  closeWhenLeft(moreBox, lifetime);

  signals.subtitlesChanged.listen(rebuild);

  return { draw };
};
