// The panels of the learn page that a document link may open, and the list of the documents that were opened.

import type { LearnStart } from '../../core/learning/learn_start';
import { hasKey } from '../../core/values/outside';
import { state } from '../../core/state';
import { DOCUMENT_HISTORY_LENGTH, trySaveLocal } from '../../core/storage/persistence';

const documentPanels = {
  sentences: '播放器',
  transcript: '完整文稿',
  exercises: '课后练习',
  documents: '官方材料',
};

export type DocumentPanel = keyof typeof documentPanels;

export const documentPanelLabel = (panel: string): string =>
  hasKey(documentPanels, panel) ? documentPanels[panel] : documentPanels.transcript;

const rememberDocumentOpen = (courseId: string, panel: DocumentPanel): void => {
  // The player itself is no reading.
  if (!courseId || panel === 'sentences') return;
  const others = state.documentHistory.filter((visit) => visit.courseId !== courseId || visit.panel !== panel);
  const visit = { courseId, panel, updatedAt: new Date().toISOString() };
  state.documentHistory = [visit, ...others].slice(0, DOCUMENT_HISTORY_LENGTH);
  trySaveLocal();
};

/** For a link to the learn page. A document opens in silence; only "播放本期" plays. */
export const prepareDocumentStart = ({
  course = '',
  documentPanel = '',
  documentAutoplay,
}: DOMStringMap): LearnStart | undefined => {
  if (!hasKey(documentPanels, documentPanel)) return undefined;
  state.subtitleSettingsOpen = false;
  rememberDocumentOpen(course, documentPanel);
  return { panel: documentPanel, plays: documentPanel === 'sentences' && documentAutoplay === 'true' };
};
