// Records an answer: four values in the journal, a result in the set, and perhaps a repeat of the question.

import type { JournalEdit } from '../../accounts/journal/journal_client';
import type { WordPracticeRecord } from '../../accounts/journal/word_values';
import { deviceDay } from '../../core/values/device_days';
import type { Collection } from '../collection';
import { isRemembered, judgeEvidence, type AnswerEvidence } from '../rules/answer_evidence';
import { challengeKey, dayKey, nextPractice, practiceKey } from '../rules/practice_records';
import { isBegun, wasMissed } from '../rules/skill_schedule';
import { advanceWord, answerTime, CLOCK_IS_BEHIND, memorySkills } from '../rules/word_memory';
import { wordNoteKey, type WordRow } from '../rules/word_rows';
import { appendCorrection, isContest, isIndependent, LONGEST_ANSWER } from './session';
import { collectionOf, persist, stop, type Workshop } from './workshop_state';

interface Answer {
  correct: boolean;
  selfChecked?: boolean;
  /** The text that the learner has typed, chosen or built. */
  answer?: string;
}

interface Edit extends JournalEdit {
  /** The message if the edit cannot be written. */
  refusal: string;
}

const studyDay = (now: number): Edit => ({
  key: dayKey(now),
  value: { version: 1, at: now },
  refusal: '学习日历暂未保存，请重试。',
});

/** The journal's changes for one answer. `missed` says that the word was missed earlier in the same set. */
const answerEdits = ({ fields }: Collection, row: WordRow, answer: Required<AnswerEvidence>, missed: boolean) => {
  const { card, note, hard, value } = row;
  const practised = fields[practiceKey(card)]?.value as WordPracticeRecord | undefined;
  // A self-check may have changed only the tally.
  const now = answerTime(value.memory, practised);
  // After a miss the answer was shown, so a right answer now proves nothing. The word is to come back today.
  const schedule = missed && answer.correct ? value : advanceWord(value, answer, now);
  const hasWeakSkill = Object.values(memorySkills(schedule)).some((skill) => isBegun(skill) && wasMissed(skill));
  const { assisted, remembered } = judgeEvidence(answer);
  const unfamiliar = !remembered || (assisted ? hard : hasWeakSkill);
  return [
    { key: row.key, value: schedule, refusal: '本次未能保存，请重试。' },
    { key: practiceKey(card), value: nextPractice(practised, answer, now), refusal: '专项记录未能保存，请重试。' },
    { key: wordNoteKey(card), value: { ...note, unfamiliar }, refusal: '不熟词标记未能保存，请重试。' },
    studyDay(now),
  ];
};

/** Empty if all edits are kept, and else the message of the first that is refused. Those after it are not written. */
const write = ({ host }: Workshop, edits: Edit[]): string => {
  if (edits.length === 0 || host.saveAll(edits)) return '';
  // If there is no room for all, the first may still fit. They matter most.
  return edits.find(({ key, value }) => !host.save(key, value))?.refusal ?? '';
};

/**
 * If the answer cannot be written, the question stays open. It can safely be answered again, because the attempt id
 * keeps an answer from counting twice. `judge` gets the word's row.
 */
export const record = (workshop: Workshop, judge: (row: WordRow) => Answer): void => {
  const { session } = workshop;
  if (session?.stage !== 'practice' || session.results[session.pos]) return;
  const { pos: index, hint, purpose, questions, results, shownAt = {}, first } = session;
  const { id, mode, retryOf } = questions[index]!;
  const words = collectionOf(workshop);
  const row = words.rowOf(id);
  if (!row) return;
  const { correct, selfChecked = false, answer = '' } = judge(row);

  const isPlay = isContest(session);
  const assisted = hint || (!isPlay && (selfChecked || retryOf !== undefined));
  const missed = results.some((result, place) => questions[place]!.id === id && !isRemembered(result));
  // The repeat of a question shows whether one hint was enough.
  const needsHintAgain = hint && retryOf !== undefined && results[retryOf]!.correct;
  const evidence = {
    correct,
    assisted: assisted || missed,
    selfChecked,
    mode,
    attemptId: `${session.id}:${index}`,
    exposedAt: shownAt[id] ?? 0,
  };
  const result = { index, correct, assisted };
  // The page hears of the journal's change at once, and must not take the answer for one of another device.
  results.push(purpose === 'duel' ? result : { ...result, selfChecked, answer: answer.slice(0, LONGEST_ANSWER) });
  try {
    const ofPlay = purpose === 'duel' ? [] : [studyDay(Date.now())];
    workshop.message = write(workshop, isPlay ? ofPlay : answerEdits(words, row, evidence, missed && !needsHintAgain));
  } catch {
    workshop.message = CLOCK_IS_BEHIND;
  }
  if (workshop.message) {
    results.pop();
    return;
  }

  // A set that is finished on another day has a report of its own.
  const isSameDay = deviceDay(first?.at ?? 0) === deviceDay(Date.now());
  workshop.session = { ...appendCorrection(session, index), hint: false, first: isSameDay ? first : undefined };
  stop(workshop);
  persist(workshop);
};

/** Saves the result of a level. Says whether the report can be left. */
export const saveChallenge = ({ session, host }: Workshop): boolean => {
  if (session?.purpose !== 'challenge' || session.stage !== 'report') return true;
  const { id, book, ids, results } = session;
  // The result is stored already. Writing it again would keep the next set waiting for the journal.
  if (host.getData().fields[challengeKey(id)]) return true;
  const correct = results.filter(isIndependent).length;
  return host.save(challengeKey(id), { version: 1, book, ids, correct, total: results.length, at: Date.now() });
};
