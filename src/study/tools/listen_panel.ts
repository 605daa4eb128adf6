// The step "listen": the current sentence, which the learner can hide, and how playing goes on after it.

import { answerClicks } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { html, setMarkup } from '../../core/markup';
import type { StudyRow } from '../model/passages';
import type { ListeningMode } from '../model/study_work';
import { studyListeningMode } from '../study_pieces';
import { materialNotice, NO_SENTENCES, type StudyDesk } from './study_desk';

/**
 * The Record type makes the compiler ask for a hint when a listening mode is added.
 */
const hints: Record<ListeningMode, string> = {
  sentence: '播放当前句后暂停，可以重听，也可以点“下一句”。',
  continuous: '从当前位置连续播放，字幕随原声更新；随时可以重听当前句。',
};

interface ListenOptions {
  /**
   * Called after the keeper has taken the new mode, so the callback can already read it there.
   * Choosing the mode that is already on does not call it.
   */
  onListeningMode: () => void;
  /** The learner has uncovered the sentence. */
  onReview: (row: StudyRow) => void;
}

/** Returns a function that draws the panel. */
export const mountListenPanel = (desk: StudyDesk, { onListeningMode, onReview }: ListenOptions): (() => void) => {
  const { root, keeper, lifetime } = desk;
  const panel = partOf(root, '[data-source-panel="listen"]');
  const sentence = partOf(panel, '[data-study-listen-text]');
  const revealButton = partOf<HTMLButtonElement>(panel, '[data-study-reveal]');

  // Looked up at each call, because the desk gets new materials and a new index as the film plays.
  // An index of -1 gives undefined, which the panel treats as having no sentence.
  const currentRow = () => desk.materials.rows[desk.current];
  const listeningMode = () => studyListeningMode(keeper.work.listeningMode);

  const draw = () => {
    const row = currentRow();
    const mode = listeningMode();
    root.dataset.listeningMode = mode;
    for (const button of findAll(panel, '[data-study-listening-mode]')) {
      showAttribute(button, 'aria-pressed', button.dataset.studyListeningMode === mode);
    }
    showText(partOf(panel, '[data-study-listen-hint]'), hints[mode]);
    // The index counts from 0: index 0 of 2 rows reads as sentence 1 of 2.
    const count = row ? `第 ${desk.current + 1} / ${desk.materials.rows.length} 句` : '';
    showText(partOf(panel, '[data-study-listen-count]'), count);
    setMarkup(
      sentence,
      row
        ? html`<p lang="en">${row.en}</p><p>${row.zh || '本句暂无中文译文'}</p>`
        : materialNotice('原声精听', desk.materialsState, NO_SENTENCES),
    );
    revealButton.disabled = !row;
    // Whether the sentence is uncovered is kept nowhere but in `sentence.hidden`. Drawing leaves
    // it alone, so the learner's choice holds when the next sentence comes.
    showAttribute(revealButton, 'aria-pressed', !sentence.hidden);
    showText(revealButton, sentence.hidden ? '显示原文与译文' : '隐藏原文与译文');
  };

  answerClicks(panel, lifetime, {
    '[data-study-listening-mode]': ({ dataset }) => {
      const chosen = studyListeningMode(dataset.studyListeningMode);
      // Pressing the mode that is already on must not pause the film or write the work.
      if (chosen === listeningMode()) return;
      desk.pause();
      keeper.change({ listeningMode: chosen });
      onListeningMode();
      draw();
    },
    '[data-study-reveal]': () => {
      const row = currentRow();
      sentence.hidden = !sentence.hidden;
      // Counts as a review only when the text is uncovered and there is a row. Covering it again
      // reports nothing.
      if (row && !sentence.hidden) onReview(row);
      draw();
    },
  });
  return draw;
};
