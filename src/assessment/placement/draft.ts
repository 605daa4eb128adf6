// A running test, and the draft on the device from which it can be taken up again for two days.

import { DAY } from '../../core/values/beijing_days';
import { clamp } from '../../core/values/numbers';
import { asNumber, asRecord, asText, asTexts, isOneOf, parseJson, type JsonRecord } from '../../core/values/outside';
import { learnerStorageKey } from '../../core/session/learner_scope';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { copyKey, planTextKeys } from '../../core/storage/storage_keys';
import { BANK_VERSION, CORE_COUNT, type ListeningBankItem } from './bank';
import { newHearing, type Hearing, type PlacementAnswer } from './hearing';
import type { Answers, Attempt } from './protocol';

const SCHEMA_VERSION = 2;
const DRAFT_LIFE = 2 * DAY;
const LONGEST_PASS = 1800;

export interface TestRun extends Attempt {
  /** Item ids. */
  sequence: string[];
  index: number;
  answers: Answers;
  hearing: Hearing;
  /** Set later after each break, so that time away from the test doesn't count. */
  startedAt: number;
  /** The device has no room for the draft, so the test goes on in memory only. */
  isUnsaved?: boolean;
}

export const newRun = (attempt: Attempt, now: number): TestRun => ({
  ...attempt,
  sequence: attempt.items.filter(({ phase }) => phase === 'core').map(({ id }) => id),
  index: 0,
  answers: {},
  hearing: newHearing(),
  startedAt: now,
});

export const currentItem = ({ items, sequence, index }: Pick<TestRun, 'items' | 'sequence' | 'index'>) =>
  items.find(({ id }) => id === sequence[index]);

export const elapsedSeconds = ({ startedAt }: TestRun, now: number): number => Math.round((now - startedAt) / 1000);

const draftKey = () => learnerStorageKey(planTextKeys.placementDraft);

// A damaged draft needs no setting aside: it is archived before the next test writes over it.
const storedDraft = (): JsonRecord => asRecord(parseJson(deviceStorage().getItem(draftKey())));

export const draftToken = (): string => asText(storedDraft().assessmentToken);

/** False when there was no room for the copy. */
export const archiveDraft = (now: number): boolean => {
  const text = deviceStorage().getItem(draftKey());
  return !text || tryStore(deviceStorage(), copyKey(draftKey(), 'archive', now), text);
};

export const removeDraft = (): void => void tryStore(deviceStorage(), draftKey(), null);

let lastSaved = '';

/** False once another tab has gone on with the test. */
export const isOwnDraft = (): boolean => deviceStorage().getItem(draftKey()) === lastSaved;

export const saveDraft = (run: TestRun, now: number): void => {
  const { token, sequence, index, answers, hearing } = run;
  const { playCount, listenSeconds, pass, selectedOptionId } = hearing;
  const draft = {
    schemaVersion: SCHEMA_VERSION,
    bankVersion: BANK_VERSION,
    assessmentToken: token,
    sequence,
    index,
    answers,
    current: { itemId: sequence[index], playCount, listenSeconds, completed: pass === 'ended', selectedOptionId },
    elapsedSeconds: elapsedSeconds(run, now),
    savedAt: new Date(now).toISOString(),
  };
  lastSaved = JSON.stringify(draft);
  run.isUnsaved = !tryStore(deviceStorage(), draftKey(), lastSaved);
};

const isAnswer = (entry: [string, unknown]): entry is [string, PlacementAnswer] =>
  asText(asRecord(entry[1]).firstOptionId) !== '';

const hearingAfter = (answer: PlacementAnswer): Hearing => ({
  selectedOptionId: answer.finalOptionId || answer.firstOptionId,
  firstLocked: true,
  playCount: clamp(asNumber(answer.playCount), 1, 2),
  pass: 'ended',
  listenSeconds: {
    first: Math.max(0, asNumber(answer.firstListenedSeconds)),
    second: Math.max(0, asNumber(answer.secondListenedSeconds)),
  },
  error: '',
});

const restoreHearing = (item: ListeningBankItem, answer: PlacementAnswer | undefined, saved: JsonRecord): Hearing => {
  const hearing = answer ? hearingAfter(answer) : newHearing();
  if (saved.itemId !== item.id || !isOneOf(answer ? [0, 1, 2] : [0, 1], saved.playCount)) return hearing;

  const playCount = Math.max(saved.playCount, answer ? 1 : 0);
  const furthest = (pass: 'first' | 'second') =>
    Math.max(hearing.listenSeconds[pass], Math.min(asNumber(asRecord(saved.listenSeconds)[pass]), LONGEST_PASS));
  const unfinished = playCount > 0 ? 'interrupted' : 'ready';
  return {
    ...hearing,
    playCount,
    pass: saved.completed === true ? 'ended' : unfinished,
    listenSeconds: { first: furthest('first'), second: furthest('second') },
    selectedOptionId: item.options.find(({ id }) => id === saved.selectedOptionId)?.id ?? hearing.selectedOptionId,
  };
};

/** The run of the stored draft, if that belongs to this attempt and is fresh. Any other draft stays where it is. */
export const resumableRun = (attempt: Attempt, now: number): TestRun | undefined => {
  const draft = storedDraft();
  const sequence = asTexts(draft.sequence);
  const index = asNumber(draft.index, -1);
  const item = currentItem({ ...attempt, sequence, index });
  const fits =
    draft.schemaVersion === SCHEMA_VERSION &&
    draft.bankVersion === BANK_VERSION &&
    draft.assessmentToken === attempt.token &&
    sequence.length >= CORE_COUNT &&
    sequence.every((id) => attempt.items.some((known) => known.id === id)) &&
    now - Date.parse(asText(draft.savedAt)) < DRAFT_LIFE;
  if (!fits || !item) return undefined;

  const answers = Object.fromEntries(Object.entries(asRecord(draft.answers)).filter(isAnswer));
  const hearing = restoreHearing(item, answers[item.id], asRecord(draft.current));
  const startedAt = now - 1000 * Math.max(0, asNumber(draft.elapsedSeconds));
  return { ...attempt, sequence, index, answers, hearing, startedAt };
};
