// The workbench: a dialog with all that the learner can do with the current sentence.

import { answerClicks } from '../../core/clicks';
import { showAttribute } from '../../core/controls';
import { closestTo, findAll, focusQuietly, partOf } from '../../core/elements';
import { html, insertMarkup, setMarkup } from '../../core/markup';
import { difficultCueKey } from '../../player/cue_keys';
import { createWordActivation } from '../../words/word_lookup';
import type { StudyRow } from '../model/passages';
import { setCueNote } from '../model/study_work';
import type { StudyDesk } from './study_desk';
import { createDialogPlace } from './study_dialog';
import {
  cueTab,
  difficultLabel,
  noCueTab,
  notesTab,
  routeTab,
  workbenchView,
  type WorkbenchTab,
} from './workbench_view';

/** The rows of buttons in the player that get a button for the workbench, and the class of that button. */
const entrances = { '.v3-player-more-content': '', '.v3-shadow-actions': '', '.v3-listen-actions': 'v3-chip' };

interface WorkbenchOptions {
  /**
   * The mode comes straight from a data attribute of a button, hence `unknown`: the receiver has
   * to narrow it.
   */
  setMode: (mode: unknown) => void;
  /** Says whether the mark was saved. */
  markDifficult: (row: StudyRow, difficult: boolean) => boolean;
  cueIndexOf: (row: StudyRow) => number;
}

/** Returns a function that closes the workbench. */
export const mountStudyWorkbench = (desk: StudyDesk, options: WorkbenchOptions): (() => void) => {
  const { root, keeper, lifetime } = desk;
  const place = createDialogPlace(root, lifetime);
  const { close } = place;

  /**
   * The player looks up the word on one of its own buttons, and treats a click from a script as one by the keyboard.
   */
  const lookUp = (word: HTMLElement) => {
    // The shallow clone keeps the data attributes of the word, but not its text. As a direct child
    // of `root` its click bubbles to the listeners there without passing the dialog, which stops
    // clicks on words.
    const twin = root.appendChild(Object.assign(word.cloneNode() as HTMLElement, { hidden: true }));
    close();
    // `click()` runs the listeners before it returns, so the twin can be removed right after it.
    twin.click();
    twin.remove();
  };

  const open = (opener: HTMLElement) => {
    // Fixed when the dialog opens, so the tools stay with this sentence even if `desk.current`
    // moves on. Only a button in the notes changes it. It is undefined while there are no rows,
    // which each use below checks.
    let row = desk.materials.rows[desk.current];
    desk.pause();
    const { dialog, lifetime: whileOpen } = place.open(workbenchView(), opener);
    const content = partOf(dialog, '[data-workbench-content]');
    const opensWord = createWordActivation();

    // Functions, so that a tab is built when it is shown. A note written a moment ago is then in
    // the list, and `cue` uses the present `row`.
    const contents = {
      cue: () => (row ? cueTab(desk, row, options.cueIndexOf(row)) : noCueTab()),
      notes: () => notesTab(desk),
      route: () => routeTab(desk),
    };

    const showTab = (tab: WorkbenchTab) => {
      content.className = `v3-dialog-scroll v3-workbench-${tab}`;
      setMarkup(content, contents[tab]());
      // All tabs share this element, so it would otherwise keep the scroll position of the tab
      // before.
      content.scrollTop = 0;
      for (const button of findAll(dialog, '[data-workbench-tab]')) {
        showAttribute(button, 'aria-pressed', button.dataset.workbenchTab === tab);
      }
      // Finds the tab by the attribute that the loop has just set, so it has to follow the loop.
      focusQuietly(partOf(dialog, '[data-workbench-tab][aria-pressed="true"]'));
    };

    const toggleDifficult = (button: HTMLElement) => {
      const difficult = button.getAttribute('aria-pressed') !== 'true';
      // The button changes only after the mark has been saved. If that fails, it goes on showing
      // the old state.
      if (!row || !options.markDifficult(row, difficult)) return;
      showAttribute(button, 'aria-pressed', difficult);
      button.textContent = difficultLabel(difficult);
    };

    // Clicks on a word end at the dialog, so the listeners on `root` do not act on them as well.
    // `opensWord` is told of every click, also of those beside a word, and decides which one opens
    // the word.
    whileOpen.listen(dialog, 'click', (event: MouseEvent) => {
      const word = closestTo(event, '[data-source-word-token]');
      if (word) event.stopPropagation();
      if (opensWord(event, word) && word) lookUp(word);
    });
    answerClicks(dialog, whileOpen, {
      '[data-workbench-close]': close,
      '[data-workbench-tab]': ({ dataset }) => showTab(dataset.workbenchTab as WorkbenchTab),
      '[data-workbench-favorite]': toggleDifficult,
      '[data-workbench-mode]': ({ dataset }) => options.setMode(dataset.workbenchMode),
      '[data-workbench-note]': ({ dataset }) => {
        // If no row has this key, the sentence stays the same. The row is set first because
        // `showTab` draws from it.
        row = desk.materials.rows.find((other) => difficultCueKey(other) === dataset.workbenchNote) ?? row;
        showTab('cue');
      },
      '[data-workbench-replay]': () => {
        close();
        if (row) desk.playRange(row.start, row.end);
      },
    });
    whileOpen.listen(dialog, 'input', ({ target }) => {
      const { value } = target as HTMLTextAreaElement;
      // `commit` takes the note into the work only if it could be written. After a failure the
      // text exists in the box alone, which is why the message asks to keep the page open.
      const saved = row && keeper.commit(setCueNote(keeper.work, row, value, new Date().toISOString()));
      partOf(dialog, '[data-workbench-status]').textContent = saved
        ? '笔记已保存。账号同步状态见「我的」。'
        : '保存失败，请保留文字后重试，不要关闭页面。';
    });
    showTab('cue');
  };

  // The buttons are added once, when the workbench is mounted. One listener on `root` serves them
  // all, and passes the clicked one to `open` as the opener.
  for (const [selector, className] of Object.entries(entrances)) {
    const entrance = html`<button type="button" class="${className}" data-workbench-open="cue">词句与笔记</button>`;
    for (const buttons of findAll(root, selector)) insertMarkup(buttons, 'beforeend', entrance);
  }
  answerClicks(root, lifetime, { '[data-workbench-open]': open });
  return close;
};
