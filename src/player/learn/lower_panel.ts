// The panel beside or under the player: which panel is open, and drawing it again while the film plays on.

import type { Course } from '../../catalogue/course';
import { findAll } from '../../core/elements';
import { setMarkup, type MarkupValue } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { hasKey } from '../../core/values/outside';
import { state } from '../../core/state';
import { cardContent, renderCueCards } from './cue_cards';
import { refreshSentenceActive } from './cue_following';
import { createCueRows, cueIndexOf } from './cue_rows';
import { getCurrentCues } from './cues';
import { refreshSubtitleSettingsPanel } from './picture/subtitle_settings';
import type { LearnPorts, PanelView } from './ports';
import { shownPage, type LearnPage } from './shown_page';
import {
  renderOfficialDocuments,
  renderStudyGuide,
  renderTranscriptDocument,
  transcriptLineContent,
} from './study_documents';

/** The tab under which a panel of the lesson stands. */
const tabOfPanel: Record<string, string> = { 'sentence-practice': 'sentences', language: 'words' };

export const isOpenTab = (tab: string | undefined): boolean => tab === (tabOfPanel[state.panel] ?? state.panel);

export const renderLearningPanel = (course: Course, { lesson, words }: LearnPorts): MarkupValue => {
  const panels = {
    ...lesson.panels,
    words: words.panel,
    transcript: (_, cues) => renderTranscriptDocument(cues),
    exercises: renderStudyGuide,
    documents: renderOfficialDocuments,
  } satisfies Record<string, PanelView>;
  const cues = getCurrentCues(course);
  return hasKey(panels, state.panel) ? panels[state.panel](course, cues) : renderCueCards(cues);
};

/** Call it when the panel's markup has just been written. */
export const adoptPanelRows = (page: LearnPage): void => {
  const cues = getCurrentCues(page.course);
  page.panelRows = createCueRows(page.panel, (row, index) => {
    const cue = cues[index]!;
    setMarkup(row, row.matches('.practice-cue') ? cardContent(cue, index, page.ports) : transcriptLineContent(cue));
  });
  page.panelRows.writeFirst();
};

/** Notes what is open and how far the panel is scrolled, and returns a function that restores both. */
const capturePlace = (page: LearnPage): (() => void) => {
  const { panel } = page;
  const sections = () => findAll<HTMLDetailsElement>(panel, 'details:not(.practice-more)');
  const wereOpen = sections().map(({ open }) => open);
  const { scrollTop } = panel;
  const row = page.panelRows?.firstVisible();
  const rowTop = row?.getBoundingClientRect().top ?? 0;

  return () => {
    sections().forEach((section, place) => (section.open = wereOpen[place] ?? section.open));
    panel.scrollTop = scrollTop;
    // The rows above are blank again, so the same offset would show another place.
    const twin = row && page.panelRows?.rowOf(cueIndexOf(row));
    if (twin) page.panelRows?.shift(twin.getBoundingClientRect().top - rowTop);
  };
};

export const refreshStudyPanel = ({ keepPlace = false } = {}): void => {
  const page = shownPage();
  if (!page) return;
  const { shell, panel, course, ports } = page;
  const restorePlace = keepPlace ? capturePlace(page) : undefined;
  ports.lesson.syncTextVisibility();
  // A half-typed note has to stay, so that panel is updated in place. Lists of sentences are written anew, because
  // their rows join the document bit by bit.
  const write = keepPlace && state.panel === 'first-listen' ? updateMarkup : setMarkup;
  write(panel, renderLearningPanel(course, ports));
  if (!keepPlace) panel.scrollTop = 0;
  adoptPanelRows(page);
  const releaseReader = ports.mountDocumentReader();
  if (releaseReader) page.lifetime.add(releaseReader);
  for (const tab of findAll(shell, '[data-panel]')) tab.classList.toggle('active', isOpenTab(tab.dataset.panel));
  if (!keepPlace) refreshSubtitleSettingsPanel(page);
  refreshSentenceActive('auto');
  restorePlace?.();
  page.lifetime.nextFrame(() => page.panelRows?.writeVisible());
};
