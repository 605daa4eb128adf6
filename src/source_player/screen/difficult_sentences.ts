// The sentences that the learner has not caught: marking them in the transcript, and showing them alone.

import { answerClicks } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { partOf } from '../../core/elements';
import { translationOf } from '../../player/cue_lists';
import type { PlayerParts } from '../player_parts';
import type { Player } from '../player_record';
import { rowIndexOf } from './transcript_list';

export const mountDifficultSentences = (player: Player, { modes: { tools }, list, inlineCue }: PlayerParts): void => {
  if (!tools) return;
  const { root, state, signals, lifetime } = player;
  const filterButton = partOf(root, '[data-v3-difficult-only]');
  let difficult = new Set<number>();
  // The set that the list was last filtered by, undefined for no filter. `draw` compares it by
  // identity: `marksChanged` brings a new Set, so a filtered list is filtered again, while a mere
  // `changed` leaves the rows alone.
  let filteredBy: ReadonlySet<number> | undefined;

  const draw = () => {
    const wanted = state.difficultOnly ? difficult : undefined;
    if (wanted !== filteredBy) {
      list.showOnly((filteredBy = wanted));
      signals.layoutChanged.announce();
    }
    const count = difficult.size > 0 ? `（${difficult.size}）` : '';
    showText(filterButton, (state.difficultOnly ? '显示全部句子' : '只看难句') + count);
    showAttribute(filterButton, 'aria-pressed', state.difficultOnly);

    const markButton = list.elementOf(state.selectedRow)?.querySelector('[data-v3-practice-hard]');
    // The practice buttons are looked up in the selected row only, so without one there is no
    // label to update.
    if (!markButton) return;
    const isMarked = difficult.has(rowIndexOf(markButton));
    showText(markButton, isMarked ? '已加入复习' : '没听清');
    showAttribute(markButton, 'aria-pressed', isMarked);
  };

  const mark = (button: HTMLElement, isDifficult: boolean) => {
    const { rows, chinese } = state.subtitles;
    const cue = rows[rowIndexOf(button)]!;
    // A falsy answer means that the mark was not kept, and the learner is told. The labels are not
    // touched here; they follow when `marksChanged` is announced.
    if (tools.markDifficult({ ...cue, zh: translationOf(cue, chinese) }, isDifficult)) return;
    signals.complaint.announce('难句标记暂未保存，请检查本机存储空间后重试。');
  };

  answerClicks(root, lifetime, {
    '[data-v3-practice-hard]': (button) => mark(button, true),
    '[data-v3-practice-understood]': (button) => mark(button, false),
    '[data-v3-difficult-only]': () => {
      inlineCue.close();
      state.difficultOnly = !state.difficultOnly;
      // The selected row may be missing from the other list, so the selection is dropped before
      // `changed` makes `draw` run.
      state.selectedRow = undefined;
      signals.changed.announce();
    },
  });
  signals.marksChanged.listen(() => {
    // The set is replaced before drawing, because the count, the filter and the mark button all
    // read it.
    difficult = new Set(tools.difficultIndexes());
    draw();
  });
  signals.changed.listen(draw);
};
