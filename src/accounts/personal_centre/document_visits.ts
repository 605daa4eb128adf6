// The panels of the learn page that a document link may open, and the list of the documents that were opened.

import type { LearnStart } from '../../core/learning/learn_start';
import { compareCodes, firstOfEach } from '../../core/values/lists';
import { asRecord, hasKey, parseJson } from '../../core/values/outside';
import { accountStateKey } from '../../core/session/learner_scope';
import { state, type DocumentVisit } from '../../core/state';
import { DOCUMENT_HISTORY_LENGTH, readDocumentHistory, trySaveLocal } from '../../core/storage/persistence';

const documentPanels = {
  sentences: '播放器',
  transcript: '完整文稿',
  exercises: '课后练习',
  documents: '官方材料',
};

export type DocumentPanel = keyof typeof documentPanels;

export const documentPanelLabel = (panel: string): string =>
  hasKey(documentPanels, panel) ? documentPanels[panel] : documentPanels.transcript;

/** The latest of each document stays. */
const addVisits = (visits: DocumentVisit[]): void => {
  const all = [...visits, ...state.documentHistory].sort((one, other) => compareCodes(other.updatedAt, one.updatedAt));
  const documents = firstOfEach(all, ({ courseId, panel }) => `${courseId} ${panel}`);
  state.documentHistory = documents.slice(0, DOCUMENT_HISTORY_LENGTH);
};

const rememberDocumentOpen = (courseId: string, panel: DocumentPanel): void => {
  // Opening the player itself is no reading.
  if (!courseId || panel === 'sentences') return;
  addVisits([{ courseId, panel, updatedAt: new Date().toISOString() }]);
  trySaveLocal();
};

/** Each tab saves its whole list. Without the other tab's visits, the next save here would erase them. */
export const keepOtherTabsVisits = ({ key, newValue }: StorageEvent): void => {
  if (state.authed && key === accountStateKey())
    addVisits(readDocumentHistory(asRecord(parseJson(newValue)).documentHistory));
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
