// The record that the workshop's screens and commands share, what happens to it after a change of owner, and how a set
// is stored.

import type { WordPlan } from '../../accounts/journal/word_values';
import type { Markup } from '../../core/markup';
import { canMakeRoom } from '../../core/storage/kept_room';
import { tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { stopEnglishAudio } from '../../words/speech';
import type { STARTER_PACKS } from '../../words/starter_packs';
import { readCollection, type Collection, type VocabularyServices } from '../collection';
import { challengeKey, PLAN_KEY } from '../rules/practice_records';
import { createWordExposure, type WordExposureStore } from '../rules/word_exposure';
import type { WordRow } from '../rules/word_rows';
import {
  emptyDraft,
  isContest,
  validSession,
  whenLeft,
  withoutWords,
  type WordWorkshopSession,
  type WorkshopDraft,
} from './session';

export type Panel = 'more' | 'plan' | 'skills' | 'challenge' | 'duel' | 'video-packs' | 'theme-books';

export interface WordListenList {
  ids: string[];
  pos: number;
  playing: boolean;
  /** Each word is followed by its sentence. */
  examples: boolean;
  rate: number;
  loop: boolean;
  /** The learner reads each word aloud, so the list waits after each. */
  read: boolean;
}

/** The page in which the workshop is drawn. */
export interface WorkshopHost extends VocabularyServices {
  render: () => void;
  /** Notes that the word was shown, so only call it for a word that is drawn. */
  wordContent: (row: WordRow, options?: { compact?: boolean }) => Markup;
  notes: (row: WordRow) => Markup;
}

/** The part of the record that a change of owner replaces. */
interface OwnersWork {
  owner: string;
  exposure: WordExposureStore;
  session?: WordWorkshopSession;
  /** The set's text, as this page has last read or written it. */
  storedSet: string | null;
  /** The set is kept, but the workshop's home is shown. */
  paused: boolean;
  draft: WorkshopDraft;
  noteOpen: boolean;
  message: string;
  /** New words are being saved. */
  busy: boolean;
  panel?: Panel;
  listening?: WordListenList;
  /** The terms of a theme book that could not be saved yet. */
  pending?: { key: string; terms: string[] };
  videoPackId: string;
  /** Empty means the learner's own level. */
  videoDifficulty: string;
  excludedVideoWords: Set<string>;
}

export interface Workshop extends OwnersWork {
  host: WorkshopHost;
  ownerGeneration: number;
  /** The words to choose from in free practice. */
  source: string;
  /** The theme book that is open. */
  packKey: keyof typeof STARTER_PACKS;
  sourceWasPaused: boolean;
}

/** `data` is that of the clicked button. The page is redrawn afterwards. */
export type WorkshopCommands = Record<string, (workshop: Workshop, data: DOMStringMap) => unknown>;

/** By the attribute of the select or check box. The page is redrawn afterwards. */
export type WorkshopChanges = Record<string, (workshop: Workshop, choice: { value: string; checked: boolean }) => void>;

const ownersWork = (owner: string, storage: Storage): OwnersWork => ({
  owner,
  exposure: createWordExposure(storage, owner),
  session: undefined,
  storedSet: null,
  paused: false,
  draft: emptyDraft(),
  noteOpen: false,
  message: '',
  busy: false,
  panel: undefined,
  listening: undefined,
  pending: undefined,
  videoPackId: '',
  videoDifficulty: '',
  excludedVideoWords: new Set(),
});

export const createWorkshopState = (host: WorkshopHost): Workshop => ({
  ...ownersWork('', host.storage()),
  host,
  ownerGeneration: 0,
  source: 'book',
  packKey: 'early',
  sourceWasPaused: false,
});

export const collectionOf = ({ host }: Workshop): Collection => readCollection(host.getData());

export const unfinishedSet = ({ session }: Workshop): WordWorkshopSession | undefined =>
  session?.stage === 'report' ? undefined : session;

/**
 * Call it on every view that shows a word with its meaning. Does nothing in a challenge or a duel, which do not touch
 * the learner's memory.
 */
export const exposeWord = ({ session, paused, exposure }: Workshop, cardId: string): void => {
  if (!session || paused || !isContest(session)) exposure.expose(cardId);
};

/** A stopped voice calls no callback, so nothing that has waited for it goes on. */
export const stop = ({ listening }: Workshop): void => {
  if (listening) listening.playing = false;
  stopEnglishAudio();
};

const NOT_SAVED = '未能保存这一组，请释放手机空间后重试；已有词本记录仍然保留。';
const SYNC_TO_SAVE = '未能保存这一组，请到「我的」同步后重试；已有词本记录仍然保留。';

const sessionKey = (owner: string) => recordKey('bcnWordWorkshopV2', owner);

/** Says whether the set is stored. If not, it still goes on in memory. */
export const persist = (workshop: Workshop): boolean => {
  const { session, draft, owner, host } = workshop;
  if (session) session.draft = draft;
  const text = JSON.stringify(session ?? null);
  const stored = tryStore(host.storage(), sessionKey(owner), text);
  if (stored) workshop.storedSet = text;
  else workshop.message = canMakeRoom() ? SYNC_TO_SAVE : NOT_SAVED;
  return stored;
};

export const restoreDraft = (workshop: Workshop): void => {
  workshop.draft = workshop.session?.draft ?? emptyDraft();
};

/** Shows the workshop's home. */
export const pause = (workshop: Workshop): void => {
  stop(workshop);
  workshop.paused = true;
  workshop.session &&= whenLeft(workshop.session);
};

export const putSetAside = (workshop: Workshop): void => {
  pause(workshop);
  if (workshop.session) persist(workshop);
};

/** A set that cannot be read stays in the storage until this owner's next set replaces it. */
const takeSet = (workshop: Workshop, text: string | null): void => {
  workshop.storedSet = text;
  workshop.session = undefined;
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    if (validSession(stored)) workshop.session = whenLeft(stored);
  } catch {
    workshop.message = '上次练习暂时无法读取，原词本和复习记录仍保留。';
  }
  restoreDraft(workshop);
};

export const syncOwner = (workshop: Workshop): void => {
  const { getData, storage } = workshop.host;
  const { owner } = getData();
  if (owner === workshop.owner) return;
  stop(workshop);
  Object.assign(workshop, ownersWork(owner, storage()));
  workshop.ownerGeneration += 1;
  takeSet(workshop, storage().getItem(sessionKey(owner)));
  // The report of an earlier visit must not cover what is due today. That of a contest may still have to be stored.
  const { session } = workshop;
  workshop.paused = session?.stage === 'report' && !isContest(session);
};

/** Another tab may have continued the set. The next answer here would undo that. Says whether the set has changed. */
export const followOtherTabs = (workshop: Workshop): boolean => {
  const { owner, host, session, paused, storedSet } = workshop;
  const text = host.storage().getItem(sessionKey(owner));
  if (text === storedSet) return false;
  takeSet(workshop, text);
  // A set from another tab must not cover what the learner is doing here.
  workshop.paused = paused || !session;
  return true;
};

/** Whether the word was practised since the set began, but by no answer that the set knows of. */
const isDoneElsewhere = (
  { id, purpose, results, shownAt }: WordWorkshopSession,
  { card, value, practice }: WordRow,
) => {
  const { memory } = value;
  const latest = memory && memory.lastAt > (practice?.lastAt ?? 0) ? memory : practice;
  const { attemptId = '', lastAt = 0 } = latest ?? {};
  if (attemptId.startsWith(`${id}:`)) return results.every(({ index }) => attemptId !== `${id}:${index}`);
  return purpose !== 'practice' && lastAt > (shownAt?.[card.id] ?? Infinity);
};

/**
 * The words' own records tell what was done meanwhile, on another device or on the home page. The set does not ask for
 * it again, but a question stays once the learner has begun to answer it. Says whether the set has changed.
 */
export const followRecords = (workshop: Workshop): boolean => {
  const { draft } = workshop;
  const set = unfinishedSet(workshop);
  if (!set) return false;
  const { fields, rowOf } = collectionOf(workshop);
  const isBegun = set.hint || draft.answer !== '' || draft.picked.length > 0 || draft.selectedChoice >= 0;
  const done = set.ids.filter((id) => {
    const row = isContest(set) ? undefined : rowOf(id);
    return row && isDoneElsewhere(set, row);
  });
  const left = withoutWords(set, done, isBegun ? set.pos + 1 : set.results.length);
  // Not stored before the next answer. Otherwise this would count as newer than a set from another device.
  workshop.session = challengeKey(set.id) in fields ? undefined : left;
  return workshop.session !== set;
};

/** The plan is stored as a whole, so its first change also stores the recommended daily amount. */
export const changePlan = (workshop: Workshop, change: Partial<WordPlan>): boolean =>
  workshop.host.save(PLAN_KEY, { ...collectionOf(workshop).plan(), ...change });

/** Closes the panel, and shows a message. */
export const closePanelWith = (workshop: Workshop, message: string): void => {
  workshop.panel = undefined;
  workshop.message = message;
};

/** For a voice that could not speak. */
export const showFailure = (workshop: Workshop, { message }: { message: string }): void => {
  stop(workshop);
  workshop.message = message;
  workshop.host.render();
};
