// What a signed-in owner's state takes from the server besides progress and journal: the personal plan, the
// assistant's status, the word cards and the pronunciation history. None of these ever fails to its caller.

import { createAnswerOrder, rememberOwner, type StillCounts } from '../core/late_answers';
import { learnerStorageKey } from '../core/session/learner_scope';
import { asNumber, asRecord, asText, type JsonRecord } from '../core/values/outside';
import { anyRecord } from '../core/values/readers';
import {
  isPersonalLearningPlan,
  personalProfileTimestamp,
  readLearningUpgradeJson,
} from '../core/learning/personal_plan';
import { readPronunciationRecords, readPronunciationSummary } from '../core/learning/pronunciation';
import { renderWhenIdle } from '../core/shell/idle_redraw';
import { signals } from '../core/signals';
import { emptyOwnerState, state } from '../core/state';
import { planKeysAreOwn } from '../core/storage/persistence';
import { deviceStorage, tryStore } from '../core/storage/storage';
import {
  LISTENING_PLACEMENT_STORAGE_KEY,
  PERSONAL_PLAN_STORAGE_KEY,
  type SpaceKey,
} from '../core/storage/storage_keys';
import { apiJson, requireJson } from '../core/session/transport';
import { bindLearningJournal, learningJournal } from './journal/journal';
import { readWordCards } from './word_card_reader';

export interface AiStatus {
  settings: { providerConfigured: boolean; coachConfigured: boolean; maxInputChars: number };
  /** `resetAt` is an ISO text. */
  quota: { limited: boolean; resetAt: string; remaining?: number };
  budget: { limited: boolean };
}

const rememberSession = (): StillCounts => {
  const sameOwner = rememberOwner();
  return () => state.authed && sameOwner();
};

/** Hands `apply` the reply, or undefined after a failure; not at all when the owner has left meanwhile. */
const readForOwner = async (path: string, apply: (reply: JsonRecord | undefined) => void | Promise<void>) => {
  const stillCounts = rememberSession();
  const reply = await apiJson(path)
    .then(requireJson)
    .catch(() => undefined);
  if (stillCounts()) await apply(reply);
};

const PLAN_ADDRESS = '/api/learning/personal-plan';

/** A failure is left to the next synchronisation, which finds the local copies newer again. */
export const persistPersonalLearningProfile = async (personalPlan: unknown, placementResult: unknown) => {
  if (!state.authed || !(personalPlan || placementResult)) return;
  await apiJson(PLAN_ADDRESS, { personalPlan, placementResult }).catch(() => undefined);
};

/** Keeps the newer copy on the device, if `usable` agrees. A tie goes to the server's. */
const keepNewer = (key: SpaceKey, remote: unknown, usable: (record: unknown) => boolean) => {
  const local = readLearningUpgradeJson(key, anyRecord);
  const localWon = personalProfileTimestamp(local) > personalProfileTimestamp(remote);
  if (!localWon && usable(remote)) tryStore(deviceStorage(), learnerStorageKey(key), JSON.stringify(remote));
  return { winner: localWon ? local : (remote ?? null), localWon };
};

const reconcilePlan = async (reply: JsonRecord | undefined): Promise<void> => {
  if (!planKeysAreOwn()) return;
  if (!reply) {
    // The server keeps whichever is newer, so the local copies can be offered before its own are known.
    const plan = readLearningUpgradeJson(PERSONAL_PLAN_STORAGE_KEY, anyRecord);
    return persistPersonalLearningProfile(plan, readLearningUpgradeJson(LISTENING_PLACEMENT_STORAGE_KEY, anyRecord));
  }
  const placement = keepNewer(LISTENING_PLACEMENT_STORAGE_KEY, reply.placementResult, Boolean);
  const plan = keepNewer(PERSONAL_PLAN_STORAGE_KEY, reply.personalPlan, isPersonalLearningPlan);
  if (plan.localWon || placement.localWon) await persistPersonalLearningProfile(plan.winner, placement.winner);
};

/** Also binds the journal to the account at start-up. */
export const syncPersonalLearningProfile = async (): Promise<void> => {
  if (!state.authed) return;
  bindLearningJournal();
  void learningJournal.sync();
  await readForOwner(PLAN_ADDRESS, reconcilePlan);
};

export const readAiStatus = (reply: JsonRecord): AiStatus => {
  const settings = asRecord(reply.settings);
  const { limited, resetAt, remaining } = asRecord(reply.quota);
  return {
    settings: {
      providerConfigured: Boolean(settings.providerConfigured),
      coachConfigured: Boolean(settings.coachConfigured ?? settings.providerConfigured),
      maxInputChars: asNumber(settings.maxInputChars) || 500,
    },
    quota: {
      limited: Boolean(limited),
      resetAt: asText(resetAt),
      remaining: typeof remaining === 'number' ? remaining : undefined,
    },
    budget: { limited: Boolean(asRecord(reply.budget).limited) },
  };
};

export const syncAiStatus = async (): Promise<void> => {
  if (!state.authed) return;
  await readForOwner('/api/ai/status', (reply) => {
    state.aiStatus = reply ? readAiStatus(reply) : null;
  });
};

export const wordCardAnswers = createAnswerOrder(() => syncWordCards().then(() => renderWhenIdle('account')));

export const syncWordCards = async (): Promise<void> => {
  if (!state.authed) {
    state.wordCards = [];
    state.wordCardsLoadState = 'idle';
    return;
  }
  // Known cards stay on screen while they are read again, which the review does every half minute.
  if (state.wordCardsLoadState !== 'ready') state.wordCardsLoadState = 'loading';
  const isNewest = wordCardAnswers.read();
  await readForOwner('/api/word-cards', (reply) => {
    const cards = readWordCards(reply?.cards);
    if (cards && isNewest()) state.wordCards = cards;
    state.wordCardsLoadState = cards ? 'ready' : 'unavailable';
    signals.wordCardsRead.announce();
  });
};

/** Cards that have come outlast a reading that fails, such as each one without a connection. */
export const cardsHaveCome = (): boolean => state.wordCardsLoadState === 'ready' || state.wordCards.length > 0;

export const scoreAnswers = createAnswerOrder(() => syncPronunciationHistory().then(() => renderWhenIdle('reviews')));

export const syncPronunciationHistory = async (): Promise<void> => {
  if (!state.authed) {
    const { pronunciationRecords, pronunciationSummary, pronunciationLoadState } = emptyOwnerState();
    Object.assign(state, { pronunciationRecords, pronunciationSummary, pronunciationLoadState });
    return;
  }
  state.pronunciationLoadState = 'loading';
  const isNewest = scoreAnswers.read();
  await readForOwner('/api/pronunciation/history', (reply) => {
    if (reply && isNewest()) {
      state.pronunciationRecords = readPronunciationRecords(reply.records);
      state.pronunciationSummary = readPronunciationSummary(reply.summary) ?? state.pronunciationSummary;
    }
    state.pronunciationLoadState = reply ? 'ready' : 'unavailable';
  });
};
