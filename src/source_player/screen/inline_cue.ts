// The dialog in which one row of the transcript is worked on. The word card and the speaking tools lend it its content.

import { answerClicks } from '../../core/clicks';
import { focusQuietly, partOf } from '../../core/elements';
import { timeLabel2 } from '../../core/values/labels';
import { elementFrom, html, setMarkup } from '../../core/markup';
import { isOnBackdrop, showAppDialog } from '../../core/shell/dialogs';
import { stopEnglishAudio } from '../../words/speech';
import type { MediaEngine } from '../media/engine';
import type { InlineCue, Player } from '../player_record';
import type { TranscriptList } from './transcript_list';

/**
 * Each `opener` serves twice: as the selector for clicks in the list, and to find the button again
 * in the row when the dialog opens.
 */
const kinds = {
  word: { title: '点读词语', opener: '[data-v3-practice-word]' },
  shadow: { title: '句子跟读', opener: '[data-v3-practice-read]' },
};

const dialogView = () => html`
  <dialog class="v3-cue-inline v3-cue-dialog" aria-label="字幕练习">
    <header>
      <strong data-cue-dialog-title></strong>
      <button type="button" data-cue-close aria-label="关闭练习">×</button>
    </header>
    <div data-cue-tool-content></div>
  </dialog>`;

/**
 * One dialog element is built here and used again for every row. `state.inlineCue` says whether it
 * is open and on what. The content comes from whoever listens to `inlineCueOpened`, and
 * `inlineCueClosed` tells them to let go of it.
 */
export const mountInlineCue = (player: Player, { engine, list }: { engine: MediaEngine; list: TranscriptList }) => {
  const { root, state, signals, lifetime } = player;
  const dialog = elementFrom<HTMLDialogElement>(dialogView());
  const content = partOf(dialog, '[data-cue-tool-content]');
  // The button that belongs to the open dialog. It can be missing when the list has no such row or
  // button, hence the `?.` wherever it is used.
  let opener: HTMLElement | null | undefined;

  // Does nothing when no dialog is open. The state is emptied before anything is announced, so a
  // listener that calls `close` again returns at once. Focus goes back to the opener only on
  // request, so that switching rows does not pull it to the old one.
  const close = ({ focus = false } = {}) => {
    // Both are read before anything stops, so the test of `lineEnd` below sees the value from
    // before `stopShadow`.
    const { inlineCue, lineEnd } = state;
    if (!inlineCue) return;
    state.inlineCue = undefined;
    engine.stopShadow();
    stopEnglishAudio();
    if (lineEnd !== undefined) engine.halt();
    opener?.setAttribute('aria-expanded', 'false');
    signals.inlineCueClosed.announce(inlineCue);
    dialog.close();
    dialog.remove();
    if (focus) focusQuietly(opener);
    signals.changed.announce();
  };

  // Kind and row must both match. With the word dialog open on row 5, a request to shadow row 5
  // counts as new and switches over.
  const isOpenOn = ({ kind, index }: InlineCue) => state.inlineCue?.kind === kind && state.inlineCue.index === index;

  const show = (inlineCue: InlineCue) => {
    const cue = state.subtitles.rows[inlineCue.index];
    // An index outside the rows, or NaN from an unreadable attribute, finds no cue and ends here,
    // before the open dialog is touched.
    if (!cue || isOpenOn(inlineCue)) return;
    const kind = kinds[inlineCue.kind];
    const title = `${kind.title} · ${timeLabel2(cue.start)}`;
    // Must come before the new state and opener are set, as `close` works on the old ones. Later
    // on, it would shut the dialog being opened.
    close();
    engine.silence();
    state.inlineCue = inlineCue;
    opener = list.rowAt(inlineCue.index)?.querySelector<HTMLElement>(kind.opener);
    opener?.setAttribute('aria-expanded', 'true');
    partOf(dialog, '[data-cue-dialog-title]').textContent = title;
    dialog.setAttribute('aria-label', title);
    // Emptied before the announcement, so listeners get a clean box without the last row's tools.
    // They fill it before `showAppDialog` runs.
    setMarkup(content, '');
    root.appendChild(dialog);
    signals.inlineCueOpened.announce(inlineCue, content);
    signals.changed.announce();
    showAppDialog(dialog, { staysInPlace: true });
    focusQuietly(partOf(dialog, '[data-cue-close]'));
  };

  const toggle = (inlineCue: InlineCue) => (isOpenOn(inlineCue) ? close({ focus: true }) : show(inlineCue));

  answerClicks(list.element, lifetime, {
    [kinds.word.opener]: ({ dataset }) => toggle({ kind: 'word', index: Number(dataset.v3PracticeWord) }),
    [kinds.shadow.opener]: ({ dataset }) => toggle({ kind: 'shadow', index: Number(dataset.v3PracticeRead) }),
  });
  answerClicks(dialog, lifetime, { '[data-cue-close]': () => close({ focus: true }) });
  lifetime.listen(dialog, 'click', (event: MouseEvent) => isOnBackdrop(dialog, event) && close({ focus: true }));
  lifetime.listen(dialog, 'cancel', (event) => {
    // Left alone, Escape would close only the element, while the sound, the state and the button's
    // `aria-expanded` would stay as they were.
    event.preventDefault();
    close({ focus: true });
  });
  // New subtitles can put another sentence at the same index, so an open dialog may no longer fit
  // its row.
  signals.subtitlesChanged.listen(close);

  return { show, close };
};

export type InlineCueDialog = ReturnType<typeof mountInlineCue>;
