// Marks the spoken and the chosen sentence everywhere on the page, and lets the lists follow the film.

import { showAttribute, showText } from '../../core/controls';
import { findAll, layOutNow, partOf } from '../../core/elements';
import { gather } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { state } from '../../core/state';
import { cardTools, fullscreenCardContent, renderFullscreenCueCards } from './cue_cards';
import {
  createCueRows,
  cueIndexOf,
  keepCueAtTopInside,
  keepCueVisibleInside,
  scrollsInternally,
  type CueRows,
} from './cue_rows';
import { cueFailure } from './cue_loading';
import { getCurrentCues } from './cues';
import { refreshVideoSubtitle } from './picture/subtitle_overlay';
import { hasPracticeSelection, selectedCueIndex } from './practice_selection';
import { shownPage, type LearnPage } from './shown_page';

const NO_CUE = -1;

const markActive = (row: HTMLElement): boolean => {
  const isActive = cueIndexOf(row) === state.activeCue;
  row.classList.toggle('active', isActive);
  if (isActive) showAttribute(row, 'aria-current', true);
  else row.removeAttribute('aria-current');
  return isActive;
};

const markCard = ({ course, ports }: LearnPage, card: HTMLElement, chosen: number): void => {
  const index = cueIndexOf(card);
  const isSelected = index === chosen;
  card.classList.toggle('preview', !markActive(card));
  card.classList.toggle('is-selected', isSelected);
  const tools = card.querySelector<HTMLElement>('.practice-cue-controls');
  if (!tools) return;
  tools.hidden = !isSelected;
  showAttribute(partOf(card, '.practice-cue-select'), 'aria-expanded', isSelected);
  if (!isSelected || tools.firstChild) return;
  const cues = getCurrentCues(course);
  setMarkup(tools, cardTools(cues, index, ports.lesson.hardCues(course)(cues[index]!)));
};

/** Whether the panel may scroll with the film. The page itself never does. */
const followsVoice = (panel: HTMLElement): boolean =>
  !hasPracticeSelection() && Date.now() >= state.practiceScrollPausedUntil && scrollsInternally(panel);

const cardOf = ({ panel, panelRows }: LearnPage, index: number): HTMLElement | undefined =>
  index !== NO_CUE && panel.querySelector('.practice-cue') ? panelRows?.rowOf(index) : undefined;

/** Gives the `chosen` sentence its tools, and updates the marks of all others. */
const markCards = (page: LearnPage, chosen: number, ...cards: (HTMLElement | undefined)[]): void => {
  const marked = findAll(page.panel, '.practice-cue.active, .practice-cue.is-selected');
  for (const card of new Set([...marked, ...cards])) if (card) markCard(page, card, chosen);
};

const refreshCards = (page: LearnPage, behavior: ScrollBehavior): void => {
  const { panel } = page;
  // Asked before the marks change, because measuring afterwards would cost a layout.
  const follows = followsVoice(panel);
  const chosen = selectedCueIndex();
  const active = cardOf(page, state.activeCue);
  markCards(page, chosen, active, cardOf(page, chosen));
  if (active && follows) keepCueAtTopInside(panel, active, behavior);
};

/** Most visits never show the rail, so it gets its cards only when it has room for them. */
const railRowsOf = (page: LearnPage): CueRows | undefined => {
  const { rail } = page;
  if (!rail || rail.clientHeight === 0) return undefined;
  if (page.railRows) return page.railRows;
  const cues = getCurrentCues(page.course);
  setMarkup(rail, renderFullscreenCueCards(cues));
  page.railRows = createCueRows(rail, (card, index) => setMarkup(card, fullscreenCardContent(cues[index]!)));
  page.railRows.writeFirst();
  return page.railRows;
};

const refreshRail = (page: LearnPage, behavior: ScrollBehavior): void => {
  const rows = railRowsOf(page);
  if (!rows) return;
  const active = rows.rowOf(state.activeCue);
  for (const card of [...findAll(rows.container, '.active'), active]) if (card) markActive(card);
  if (active) keepCueVisibleInside(rows.container, active, behavior);
};

const refreshCaption = (page: LearnPage): void => {
  const cues = getCurrentCues(page.course);
  const [current, last] = [cues[Math.max(0, state.activeCue)], cues[cues.length - 1]];
  const missing = cueFailure() ? '字幕未载入' : '字幕加载中';
  showText(partOf(page.player, '.cue-progress'), current && last ? `${current.number}/${last.number}` : missing);
  refreshVideoSubtitle(page);
};

const refreshLists = (page: LearnPage, behavior: ScrollBehavior): void => {
  if (state.panel === 'words') page.ports.words.refreshList();
  refreshCards(page, behavior);
  refreshRail(page, behavior);
};

export const refreshSentenceActive = (behavior: ScrollBehavior = 'smooth'): void => {
  const page = shownPage();
  if (!page) return;
  refreshCaption(page);
  refreshLists(page, behavior);
};

const drawInSteps = (page: LearnPage, [step, ...others]: (() => void)[]): void => {
  const draw = () => {
    step?.();
    layOutNow();
    drawInSteps(page, others);
  };
  page.listDrawing.hold(step && page.lifetime.afterPaint(draw));
};

/**
 * While the film plays, the lists follow in tasks of their own, so that they don't delay the caption. Unmarking the
 * last sentence, marking the new one and giving it its tools each take about a frame on an old phone. The lists scroll
 * after that.
 */
export const followFilm = (page: LearnPage): void => {
  refreshCaption(page);
  const kept = hasPracticeSelection() ? selectedCueIndex() : NO_CUE;
  drawInSteps(page, [
    () => markCards(page, kept),
    () => markCards(page, kept, cardOf(page, state.activeCue)),
    () => markCards(page, selectedCueIndex()),
    () => refreshLists(page, 'smooth'),
  ]);
};

/**
 * Fills the rows that scroll into view, and finds the spoken sentence again when a list has been moved or uncovered.
 */
export const mountCueFollowing = (page: LearnPage): void => {
  const { panel, rail, lifetime } = page;
  const writeVisible = () => {
    page.panelRows?.writeVisible();
    page.railRows?.writeVisible();
  };
  const settle = () => {
    refreshCards(page, 'auto');
    refreshRail(page, 'auto');
    writeVisible();
  };
  // Writing rows changes sizes, which is not allowed while the observer reports.
  const sizes = new ResizeObserver(() => lifetime.nextFrame(settle));
  for (const list of [panel, rail]) if (list) sizes.observe(list);
  lifetime.add(() => sizes.disconnect());
  // The rows next to the screen are written already, so those beyond can wait until the frame is drawn.
  const writeSoon = gather((write) => lifetime.after(0, write), writeVisible);
  lifetime.listen(document, 'scroll', writeSoon, { capture: true, passive: true });
  lifetime.listen(panel, 'wheel touchmove', () => (state.practiceScrollPausedUntil = Infinity), { passive: true });
};
