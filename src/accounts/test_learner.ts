// For tests that bundle the app's own code: what a learner does to the records, and what can be seen of them.

import { stripProgressBookkeeping, type ProgressEntry } from '../core/learning/progress_merge';
import { partOf } from '../core/elements';
import { asRecord, asText, parseJson } from '../core/values/outside';
import { sourceAccountId } from '../core/session/account_session';
import { accountOwner } from '../core/session/learner_scope';
import { timedApiJson } from '../core/session/transport';
import { state } from '../core/state';
import { loadLocal, saveLocal } from '../core/storage/persistence';
import { PERSONAL_PLAN_STORAGE_KEY, recordKey } from '../core/storage/storage_keys';
import { writeStored } from '../core/storage/storage';
import { persistPersonalLearningProfile } from './account_syncs';
import { createCloudLease } from './cloud/cloud_lease';
import { resolveCloudBrowserConflict, syncCloudLearningBrowser } from './cloud/cloud_sync';
import type { CloudChoice } from './cloud/document_merge';
import { journalFields, journalSet, journalStatus, learningJournal } from './journal/journal';
import { journalKey } from './journal/journal_rules';
import { mountV3Learners } from './learners/learners_space';
import { playbackSyncStatus, pushProgressToServer, refreshAccountPlayback } from './progress/progress_sync';
import { startAccountSyncs } from './session_start';

/**
 * Acts as a learner in tests by calling the app's own functions, so that real code does the
 * storing and synchronising. Actions change the shared state, the journal or localStorage, and the
 * reading functions look there again. Several actions start a request without waiting for it: when
 * they return, the change is made on the device but may not have reached the server.
 */
const draftKey = (courseId: string) => recordKey('bcnCourseStudyV1', [accountOwner(), 'self', courseId]);

const noteKey = (courseId: string) => journalKey(courseId, 'note', 0);

export const learner = {
  /** The part of the start-up that concerns the records, for a test without a page. */
  start: () => {
    // Stored records are loaded before the syncs start, so that these do not begin with an empty
    // state.
    loadLocal();
    startAccountSyncs();
  },
  refresh: () => {
    refreshAccountPlayback();
    void learningJournal.sync();
  },
  play: (courseId: string, change: ProgressEntry) => {
    // Fields that the change does not name keep their value, and a course without an entry starts
    // from the change alone. Saving comes before the push, so the device keeps the change even if
    // the push fails.
    state.progress[courseId] = { ...state.progress[courseId], ...change };
    saveLocal();
    void pushProgressToServer();
  },
  changePlan: (plan: object) => {
    writeStored(localStorage, PERSONAL_PLAN_STORAGE_KEY, JSON.stringify(plan));
    void persistPersonalLearningProfile(plan, null);
  },
  writeNote: (courseId: string, text: string) => journalSet(noteKey(courseId), text),
  /** A written answer, which only a synchronisation through the cloud carries to another device. */
  keepDraft: (courseId: string, text: string) =>
    writeStored(localStorage, draftKey(courseId), JSON.stringify({ thinking: { 0: text } })),
  /** Does what the workspace page does. Of two versions the learner makes the given choice. */
  synchronise: async (account: string, choice: CloudChoice) => {
    // The lease is taken before the first request and handed back in the finally block, so a
    // failed synchronisation does not keep it from the next one.
    const lease = createCloudLease(localStorage);
    lease.take();
    const connection = { account, learners: [], api: timedApiJson, storage: localStorage, isCurrent: () => true };
    try {
      const { browserConflicts = [] } = await syncCloudLearningBrowser(connection);
      // Conflicts are resolved one after another, all with the same choice. A result without a
      // list of conflicts counts as having none.
      for (const conflict of browserConflicts) await resolveCloudBrowserConflict(connection, conflict, choice);
    } finally {
      lease.handBack();
    }
  },
  resolve: (courseId: string, keepLocal: boolean) => learningJournal.resolve(noteKey(courseId), keepLocal),
  /** Replaces the page's content, since no route leads there. */
  openLearnersSpace: (courseId: string) => {
    const root = document.createElement('div');
    partOf(document, '#app').replaceWith(root);
    const courses = [{ id: courseId, title: courseId }];
    mountV3Learners(root, { account: sourceAccountId(state.account), courses, api: timedApiJson });
  },

  // Index 0 is the one under which keepDraft stores its text.
  draft: (courseId: string) => asRecord(asRecord(parseJson(localStorage.getItem(draftKey(courseId)))).thinking)[0],
  note: (courseId: string) => asText(journalFields()[noteKey(courseId)]?.value),
  conflict: (courseId: string) => learningJournal.conflicts().find(({ key }) => key === noteKey(courseId)),
  statuses: () => ({ progress: playbackSyncStatus(), journal: journalStatus() }),
  // Progress entries are given without their bookkeeping, while the journal fields and the stored
  // plan are given as they are read.
  records: () => ({
    progress: Object.fromEntries(
      Object.entries(state.progress).map(([id, entry]) => [id, stripProgressBookkeeping(entry)]),
    ),
    fields: journalFields(),
    plan: parseJson(localStorage.getItem(PERSONAL_PLAN_STORAGE_KEY)),
  }),
};

export type Learner = typeof learner;
