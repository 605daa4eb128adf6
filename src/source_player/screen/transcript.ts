// The transcript: which of its rows is being spoken, which is chosen for practice, and what their buttons do.

import { answerClicks } from '../../core/clicks';
import { closeWhenLeft, showAttribute, showText, showValue } from '../../core/controls';
import { closestTo, focusQuietly, partOf } from '../../core/elements';
import { html, setMarkup, type Markup } from '../../core/markup';
import { failureMessage } from '../../core/session/transport';
import type { MediaEngine } from '../media/engine';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player, SourcePlayerTools } from '../player_record';
import type { Language, Preferences } from '../preferences';
import { shownCueIndex } from './picture';
import type { ReadingFollow } from './reading_follow';
import { practiceTools, transcriptRows } from './transcript_rows';

const ROW = '[data-v3-practice-row]';

interface Parts {
  preferences: Preferences;
  engine: MediaEngine;
  sentences: SentencePlayback;
  follow: ReadingFollow;
  openSettings: () => void;
}

const speakButton = (): Markup =>
  html`<button type="button" data-player-point aria-label="机器朗读当前句（非视频原声）">机器朗读当前句</button>`;

export const transcriptView = ({ speech }: SourcePlayerTools = {}): Markup => html`
  <section data-source-panel="transcript">
    <div class="v3-follow-toolbar">
      <strong>跟随文稿</strong>
      <button type="button" data-transcript-inline-toggle aria-label="跟随文稿" aria-pressed="true">收起文稿</button>
      <button type="button" data-source-follow aria-pressed="true">自动跟随 · 开</button>
      <button type="button" data-source-follow-now hidden>回到当前句</button>
      <details data-player-more>
        <summary aria-label="更多字幕工具">更多</summary>
        <div class="v3-player-more-content">
          <button type="button" data-player-settings>字幕样式与设置</button>
          ${speech && speakButton()}
        </div>
      </details>
    </div>
    <div class="v3-source-transcript" data-source-transcript role="region" aria-label="本期文稿"></div>
  </section>`;

const rowIndexOf = (inner: Element): number => Number(inner.closest<HTMLElement>(ROW)!.dataset.v3PracticeRow);

/** A mark that one row at most carries. Returns the way to move it; only the two rows concerned are touched. */
const movingMark = (paint: (row: Element, marked: boolean) => void) => {
  let markedRow: Element | undefined;
  return (row: Element | undefined) => {
    if (row === markedRow) return;
    if (markedRow) paint(markedRow, false);
    if (row) paint(row, true);
    markedRow = row;
  };
};

const createRowList = ({ root, options, state }: Player, { preferences, sentences }: Parts) => {
  const list = partOf(root, '[data-source-transcript]');
  const concealed = new Set<number>();
  let builtIn: Language | undefined;

  const rowAt = (index = -1) => (state.subtitles.rows[index] ? list.children[index] : undefined);

  const markCurrent = movingMark((row, marked) => {
    row.classList.toggle('is-current', marked);
    if (marked) row.setAttribute('aria-current', 'true');
    else row.removeAttribute('aria-current');
  });
  // Unlike the current mark this one stays through the pause after a sentence, so that the row keeps its shape.
  const markPlace = movingMark((row, marked) => row.classList.toggle('is-here', marked));
  const markSelected = movingMark((row, marked) => {
    const tools = partOf(row, '[data-v3-practice-tools]');
    if (!tools.firstChild) setMarkup(tools, practiceTools(rowIndexOf(row), list.children.length, options.tools));
    tools.hidden = !marked;
    row.classList.toggle('is-selected', marked);
    showAttribute(partOf(row, '[data-v3-practice-select]'), 'aria-expanded', marked);
  });

  const showConcealment = (index: number) => {
    const row = rowAt(index);
    if (!row) return;
    partOf(row, '.v3-cue-copy').hidden = concealed.has(index);
    partOf(row, '[data-v3-practice-concealed]').hidden = !concealed.has(index);
  };

  const drawTools = (row: Element) => {
    const index = rowIndexOf(row);
    showValue(partOf(row, '[data-v3-practice-speed]'), String(preferences.current.rate));
    showText(partOf(row, '[data-v3-practice-hide]'), concealed.has(index) ? '显示本段文字' : '隐藏本段文字');
    const looped = state.loop?.cue === state.subtitles.rows[index];
    showAttribute(partOf(row, '[data-v3-practice-loop]'), 'aria-pressed', looped);
  };

  const rebuild = () => {
    builtIn = preferences.current.language;
    setMarkup(list, transcriptRows(state.subtitles, builtIn));
    concealed.forEach(showConcealment);
  };

  const draw = () => {
    if (builtIn !== preferences.current.language) rebuild();
    const selected = rowAt(state.selectedRow);
    markCurrent(rowAt(shownCueIndex(options.course, state.subtitles.rows, sentences.time())));
    markPlace(rowAt(sentences.playingIndex()));
    markSelected(selected);
    if (selected) drawTools(selected);
  };

  const toggleConcealment = (index: number) => {
    if (!concealed.delete(index)) concealed.add(index);
    showConcealment(index);
    draw();
  };

  return { list, rowAt, rebuild, draw, toggleConcealment };
};

export const mountTranscript = (player: Player, parts: Parts) => {
  const { root, options, state, signals, lifetime } = player;
  const { preferences, engine, sentences, follow, openSettings } = parts;
  const { list, rowAt, rebuild, draw, toggleConcealment } = createRowList(player, parts);
  const moreBox = partOf<HTMLDetailsElement>(root, '[data-player-more]');

  const speak = (index: number) => {
    const cue = state.subtitles.rows[index];
    if (!cue) return signals.complaint.announce('本期暂无可点读的英文字幕。');
    engine.halt();
    options.tools?.speech?.speak(cue.text).catch((failure: unknown) => {
      signals.complaint.announce(failureMessage(failure, '暂时无法播放，请重试'));
    });
  };

  const select = (index: number): Element => {
    sentences.selectRow(index);
    const row = rowAt(state.selectedRow)!;
    row.scrollIntoView({ block: 'nearest' });
    return row;
  };

  const toggleSelection = (index: number) => {
    if (index === state.selectedRow) sentences.selectRow();
    else select(index);
  };

  const moveSelection = (button: HTMLElement) => {
    const step = Number(button.dataset.v3PracticeMove);
    const row = select(rowIndexOf(button) + step);
    // The button that was pressed has just been hidden with its row's tools, and the list's ends lack its like.
    const sameButton = row.querySelector<HTMLElement>(`[data-v3-practice-move="${step}"]:enabled`);
    focusQuietly(sameButton ?? partOf(row, '[data-v3-practice-select]'));
  };

  const doubleClickedRow = (event: MouseEvent) =>
    event.detail === 2 && !closestTo(event, 'button, select, summary, label') ? closestTo(event, ROW) : null;

  const jumpToRow = async (row: Element) => {
    sentences.dropPassageEnd();
    await sentences.goToRow(rowIndexOf(row), engine.isRunning());
    follow.resume();
  };

  answerClicks(list, lifetime, {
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
    '[data-v3-practice-continue]': (button) => void sentences.goToRow(rowIndexOf(button)),
    '[data-v3-practice-speak]': (button) => speak(rowIndexOf(button)),
    '[data-v3-practice-move]': moveSelection,
  });
  lifetime.listen(list, 'change', (event) => {
    const speed = closestTo<HTMLSelectElement>(event, '[data-v3-practice-speed]');
    if (speed) preferences.rememberRate(Number(speed.value));
  });
  // The browser selects a word already when the second press goes down.
  lifetime.listen(list, 'mousedown dblclick', (event: MouseEvent) => {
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

  signals.subtitlesChanged.listen(() => {
    rebuild();
    signals.layoutChanged.announce();
  });

  return { draw };
};
