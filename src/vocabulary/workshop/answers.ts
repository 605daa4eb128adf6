// What one answer leaves behind: four values in the journal, a result in the set, and perhaps a repeat.

import type { WordPracticeRecord } from '../../accounts/journal/word_values';
import type { Collection } from '../collection';
import { challengeKey, dayKey, nextPractice, practiceKey } from '../rules/practice_records';
import {
  advanceWord,
  answerTime,
  CLOCK_IS_BEHIND,
  memorySkills,
  RECALL_MODES,
  type AnswerEvidence,
} from '../rules/word_memory';
import { wordNoteKey, type WordRow } from '../rules/word_rows';
import {
  appendCorrection,
  isIndependent,
  isMiss,
  LONGEST_ANSWER,
  missedWords,
  type WordWorkshopSession,
} from './session';
import { collectionOf, persist, stop, type Workshop } from './workshop_state';

interface Answer {
  correct: boolean;
  selfChecked?: boolean;
  /** What the learner typed, chose or built. */
  answer?: string;
}

/** Writing a word whose spelling the feedback on a miss has just shown proves little. */
const isHelped = (session: WordWorkshopSession): boolean => {
  const { id, mode, retryOf } = session.questions[session.pos]!;
  const wasCorrected = RECALL_MODES.includes(mode) && missedWords(session).includes(id);
  return session.hint || mode === 'tiles' || retryOf !== undefined || wasCorrected;
};

/** What to tell the learner when a write is refused, which ends the chain; empty when all four are kept. */
const writeAnswer = ({ host }: Workshop, { fields }: Collection, row: WordRow, evidence: Required<AnswerEvidence>) => {
  const { card, note, hard } = row;
  const practised = fields[practiceKey(card)]?.value as WordPracticeRecord | undefined;
  // A self-check may have changed the tally alone.
  const now = answerTime(row.value.memory, practised);
  const schedule = advanceWord(row.value, evidence, now);
  const tally = nextPractice(practised, evidence, now);
  const hasWeakSkill = Object.values(memorySkills(schedule)).some(({ lastOutcome }) => lastOutcome === 'again');
  const unfamiliar = isMiss(evidence) || (evidence.selfChecked ? hard : hasWeakSkill);

  const edits = [
    { key: row.key, value: schedule, refusal: '本次未能保存，请重试。' },
    { key: practiceKey(card), value: tally, refusal: '专项记录未能保存，请重试。' },
    { key: wordNoteKey(card), value: { ...note, unfamiliar }, refusal: '不熟词标记未能保存，请重试。' },
    { key: dayKey(now), value: { version: 1, at: now }, refusal: '学习日历暂未保存，请重试。' },
  ];
  if (host.saveAll(edits)) return '';
  // A storage without room for all four may still take the first, which matter most.
  return edits.find(({ key, value }) => !host.save(key, value))?.refusal ?? '';
};

/**
 * After a refused write the question stays open. Answering it again is safe: its attempt id keeps schedule and tally
 * from counting it twice. `judge` is given the word's row.
 */
export const record = (workshop: Workshop, judge: (row: WordRow) => Answer): void => {
  const { session } = workshop;
  if (session?.stage !== 'practice' || session.results[session.pos]) return;
  const { pos: index, hint, purpose } = session;
  const { id, mode } = session.questions[index]!;
  const words = collectionOf(workshop);
  const row = words.rowOf(id);
  if (!row) return;
  const { correct, selfChecked = false, answer = '' } = judge(row);

  if (purpose === 'duel') session.results.push({ index, correct, assisted: hint });
  else {
    const helped = selfChecked || isHelped(session);
    const exposedAt = Math.max(row.practice?.lastAt ?? 0, workshop.exposure.at(id));
    const evidence = { correct, assisted: helped, selfChecked, mode, attemptId: `${session.id}:${index}`, exposedAt };
    try {
      workshop.message = writeAnswer(workshop, words, row, evidence);
    } catch {
      workshop.message = CLOCK_IS_BEHIND;
    }
    if (workshop.message) return;
    // Letter tiles are part of every level, so there only a hint costs the point.
    const assisted = purpose === 'challenge' ? hint : helped;
    session.results.push({ index, correct, assisted, selfChecked, answer: answer.slice(0, LONGEST_ANSWER) });
  }
  workshop.session = { ...appendCorrection(session, index), hint: false };
  stop(workshop);
  persist(workshop);
};

/** Says whether the report can be left without losing a level's result. */
export const saveChallenge = ({ session, host }: Workshop): boolean => {
  if (session?.purpose !== 'challenge' || session.stage !== 'report') return true;
  const { id, book, ids, results } = session;
  // Writing it again would leave the journal waiting at the very moment that the next set is to begin.
  if (host.getData().fields[challengeKey(id)]) return true;
  const correct = results.filter(isIndependent).length;
  return host.save(challengeKey(id), { version: 1, book, ids, correct, total: results.length, at: Date.now() });
};
