// What one answer leaves behind: four values in the journal, a result in the set, and perhaps a repeat.

import type { JournalEdit } from '../../accounts/journal/journal_client';
import type { WordPracticeRecord } from '../../accounts/journal/word_values';
import type { Collection } from '../collection';
import { challengeKey, dayKey, nextPractice, practiceKey } from '../rules/practice_records';
import { isBegun } from '../rules/skill_schedule';
import { advanceWord, answerTime, CLOCK_IS_BEHIND, memorySkills, type AnswerEvidence } from '../rules/word_memory';
import { wordNoteKey, type WordRow } from '../rules/word_rows';
import { appendCorrection, isContest, isIndependent, LONGEST_ANSWER } from './session';
import { collectionOf, persist, stop, type Workshop } from './workshop_state';

interface Answer {
  correct: boolean;
  selfChecked?: boolean;
  /** What the learner typed, chose or built. */
  answer?: string;
}

interface Edit extends JournalEdit {
  /** What to tell the learner when it cannot be written. */
  refusal: string;
}

const studyDay = (now: number): Edit => ({
  key: dayKey(now),
  value: { version: 1, at: now },
  refusal: '学习日历暂未保存，请重试。',
});

/** What one answer changes. `missed` says that its word was missed before in the same set. */
const answerEdits = ({ fields }: Collection, row: WordRow, answer: Required<AnswerEvidence>, missed: boolean) => {
  const { card, note, hard, value } = row;
  const practised = fields[practiceKey(card)]?.value as WordPracticeRecord | undefined;
  // A self-check may have changed the tally alone.
  const now = answerTime(value.memory, practised);
  // The feedback on the miss has shown the word, which is to come back today.
  const schedule = missed && answer.correct ? value : advanceWord(value, answer, now);
  const hasWeakSkill = Object.values(memorySkills(schedule)).some(
    (skill) => isBegun(skill) && skill.lastOutcome === 'again',
  );
  const unfamiliar = !answer.correct || (answer.assisted ? hard : hasWeakSkill);
  return [
    { key: row.key, value: schedule, refusal: '本次未能保存，请重试。' },
    { key: practiceKey(card), value: nextPractice(practised, answer, now), refusal: '专项记录未能保存，请重试。' },
    { key: wordNoteKey(card), value: { ...note, unfamiliar }, refusal: '不熟词标记未能保存，请重试。' },
    studyDay(now),
  ];
};

/** What to tell the learner when an edit is refused, which ends the chain; empty when all are kept. */
const write = ({ host }: Workshop, edits: Edit[]): string => {
  if (edits.length === 0 || host.saveAll(edits)) return '';
  // A storage without room for all may still take the first, which matter most.
  return edits.find(({ key, value }) => !host.save(key, value))?.refusal ?? '';
};

/**
 * After a refused write the question stays open. Answering it again is safe: its attempt id keeps schedule and tally
 * from counting it twice. `judge` is given the word's row.
 */
export const record = (workshop: Workshop, judge: (row: WordRow) => Answer): void => {
  const { session } = workshop;
  if (session?.stage !== 'practice' || session.results[session.pos]) return;
  const { pos: index, hint, purpose, questions, results, shownAt = {} } = session;
  const { id, mode, retryOf } = questions[index]!;
  const words = collectionOf(workshop);
  const row = words.rowOf(id);
  if (!row) return;
  const { correct, selfChecked = false, answer = '' } = judge(row);

  const isPlay = isContest(session);
  // Letter tiles are part of every level, so there only a hint costs the point.
  const assisted = hint || (!isPlay && (selfChecked || mode === 'tiles' || retryOf !== undefined));
  const earlier = results.filter((_, place) => questions[place]!.id === id);
  // A self-check ends with a look at the word as well, and yet is no hint.
  const wasHelped = earlier.some((result) => !result.correct || (result.assisted && !result.selfChecked));
  const evidence = {
    correct,
    assisted: assisted || wasHelped,
    selfChecked,
    mode,
    attemptId: `${session.id}:${index}`,
    exposedAt: shownAt[id] ?? 0,
  };
  const missed = earlier.some((result) => !result.correct);
  try {
    const ofPlay = purpose === 'duel' ? [] : [studyDay(Date.now())];
    workshop.message = write(workshop, isPlay ? ofPlay : answerEdits(words, row, evidence, missed));
  } catch {
    workshop.message = CLOCK_IS_BEHIND;
  }
  if (workshop.message) return;

  const result = { index, correct, assisted };
  results.push(purpose === 'duel' ? result : { ...result, selfChecked, answer: answer.slice(0, LONGEST_ANSWER) });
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
