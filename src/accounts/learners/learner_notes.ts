// The note box of the learners space, with a journal of its own for whichever learner is selected.

import { partOf } from '../../core/elements';
import { setMarkup } from '../../core/markup';
import { asList, asText, parseJson } from '../../core/values/outside';
import { failureMessage, type JsonApi } from '../../core/session/transport';
import { deviceStorage, STORAGE_FULL_MESSAGE } from '../../core/storage/storage';
import { createJournalClient } from '../journal/journal_client';
import { journalKey, VOCABULARY_COURSE } from '../journal/journal_rules';
import { learnerAddress } from '../profile/learner_profile';
import { noteConflict } from './learners_view';

interface NotesOptions {
  account: string;
  api: JsonApi;
  /** Writes the screen's status line. */
  tell: (message: string) => void;
}

export const createLearnerNotes = (root: HTMLElement, { account, api, tell }: NotesOptions) => {
  let syncStatus = '';
  /** The text in the box could not be stored, so the box is its only copy. */
  let unsaved = false;

  const noteBox = () => root.querySelector<HTMLTextAreaElement>('[data-learner-note]');

  const noteKey = () =>
    journalKey(partOf<HTMLSelectElement>(root, '[data-learner-material]').value || VOCABULARY_COURSE, 'note', 0);

  const journal = createJournalClient({
    storage: deviceStorage,
    request: (body, owner) => api(learnerAddress('journal', account, asText(asList(parseJson(owner))[1])), body),
    changed: (status) => {
      syncStatus = status;
      draw();
    },
  });

  // The box follows the journal at all times. Otherwise typing would write over a note that has just arrived.
  const draw = (): void => {
    const box = noteBox();
    if (!box) return;
    const note = asText(journal.view()[noteKey()]?.value);
    if (!unsaved && box.value !== note) box.value = note;
    partOf(root, '[data-learner-sync]').textContent = syncStatus;
    setMarkup(partOf(root, '[data-learner-conflicts]'), journal.conflicts().map(noteConflict));
  };

  const showStoredNote = (): void => {
    unsaved = false;
    draw();
  };

  const record = (): void => {
    try {
      journal.set(noteKey(), noteBox()?.value);
      unsaved = false;
    } catch (failure) {
      unsaved = true;
      tell(`本机保存未完成，请保留文字：${failureMessage(failure, STORAGE_FULL_MESSAGE)}`);
    }
  };

  return {
    record,
    showStoredNote,
    sync: journal.sync,
    resolve: journal.resolve,
    /** Call it when the screen has been drawn for this learner. */
    bind: (learner: string): void => {
      journal.bind(learner && JSON.stringify([account, learner]));
      showStoredNote();
    },
  };
};
