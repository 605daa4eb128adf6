// How well a word is known, skill by skill, and when it comes back: the step that one answer makes in its schedule.

import * as v from 'valibot';
import { doubledSchedule, nextReviewTime, RETRY_DELAY } from '../../accounts/journal/journal_reviews';
import { text } from '../../accounts/journal/value_shapes';
import {
  MODES,
  moment,
  skillOfMode,
  time,
  wordMemory,
  type MemoryRecord,
  type MemorySkill,
  type Mode,
  type WordSkillRecord,
} from '../../accounts/journal/word_values';
import { DAY } from '../../core/values/beijing_days';
import { isOneOf } from '../../core/values/outside';

/** The journal's value for one card. It is empty for a word that was never answered. */
export interface WordMemory {
  /** Days. */
  interval?: number;
  dueAt?: number;
  memory?: MemoryRecord;
}

export interface AnswerEvidence {
  correct: boolean;
  assisted?: boolean;
  /** The learner judged the answer. */
  selfChecked?: boolean;
  mode?: Mode;
  /** An answer whose id was applied before changes nothing. */
  attemptId?: string;
  /** When the learner last saw the answer; 0 for never. */
  exposedAt?: number;
}

type Skills = Partial<Record<MemorySkill, WordSkillRecord>>;

/** Days until the next review, by the number of spaced successes in a row. */
const LADDER = [1, 3, 7, 14, 30, 60];

/** The learner has to bring the word forth, and not just know it again. */
export const RECALL_MODES: Mode[] = ['spelling', 'listening', 'usage'];

const MOST_COUNTED = 1_000_000;
const REMEMBERED_ATTEMPTS = 64;

export const countUp = (count: number, counts = true): number => Math.min(MOST_COUNTED, count + Number(counts));

/** Records of the first version remember only their last answer. */
export const knownAttempts = (record: { attemptId?: string; attemptIds?: string[] } | undefined): string[] =>
  record?.attemptIds ?? (record?.attemptId ? [record.attemptId] : []);

export const withAttempt = (known: string[], attemptId: string): string[] =>
  attemptId ? [...known, attemptId].slice(-REMEMBERED_ATTEMPTS) : known;

export const memorySkill = (mode: Mode): MemorySkill | undefined => skillOfMode[mode];

const validMemory = (record: unknown): record is MemoryRecord => v.is(wordMemory, record);

export const memorySkills = ({ memory, interval = 0, dueAt = 0 }: WordMemory): Skills => {
  if (memory?.version !== 1) return memory?.skills ?? {};
  // Of the first version's answers only the last can be put down to a skill.
  const { lastAt, lastOutcome, lastMode, assisted } = memory;
  if (lastMode === 'self') return {};
  const counts = {
    attempts: 1,
    independent: Number(lastOutcome === 'correct' && !assisted),
    failures: Number(lastOutcome === 'again'),
    delayed: 0,
  };
  const times = { firstAt: lastAt, lastAt, lastQualifiedAt: 0, interval, dueAt };
  return { [lastMode]: { ...counts, ...times, lastOutcome, assisted, lastMode } };
};

const blankTally = (now: number) => ({
  attempts: 0,
  failures: 0,
  delayed: 0,
  firstAt: now,
  lastAt: 0,
  lastQualifiedAt: 0,
});

/** What an answer proves. */
const standingOf = (value: WordMemory, evidence: Required<AnswerEvidence>, now: number) => {
  const { correct, mode, exposedAt } = evidence;
  const { memory } = value;
  const skill = memorySkill(mode);
  const previous = skill && memorySkills(value)[skill];
  const isRecent = (at: number) => at > 0 && now - at < DAY;

  const selfChecked = evidence.selfChecked || !skill;
  const helped = evidence.assisted || selfChecked || mode === 'tiles';
  const exposed = isRecent(exposedAt) || (!!memory && !memorySkill(memory.lastMode) && isRecent(memory.lastAt));
  const independent = correct && !helped && !exposed;
  // No skill was answered later than the word itself.
  const rested = !!memory && !isRecent(memory.lastAt);
  const spaced = independent && rested && !!previous?.attempts && now >= (previous.dueAt || value.dueAt || 0);
  const lastOutcome: WordSkillRecord['lastOutcome'] = selfChecked ? 'self' : correct ? 'correct' : 'again';
  return {
    correct,
    selfChecked,
    independent,
    spaced,
    setBack: !correct || helped,
    last: { lastAt: now, lastOutcome, assisted: helped || exposed, lastMode: mode },
  };
};

const advanceSkill = (
  previous: WordSkillRecord | undefined,
  { correct, independent, spaced, setBack, last }: ReturnType<typeof standingOf>,
): WordSkillRecord => {
  const now = last.lastAt;
  const old: Omit<WordSkillRecord, 'lastOutcome' | 'assisted' | 'lastMode'> = previous ?? {
    ...blankTally(now),
    independent: 0,
    interval: 0,
    dueAt: 0,
  };
  const recalled = spaced && RECALL_MODES.includes(last.lastMode);
  const recognised = spaced && !recalled;
  const delayed = setBack ? 0 : countUp(old.delayed, recalled);
  const recognitionDelayed = setBack ? 0 : countUp(old.recognitionDelayed ?? 0, recognised);
  const rung = Math.min(recalled ? delayed : recognitionDelayed, LADDER.length - 1);
  const earned = spaced ? LADDER[rung]! : old.interval || 1;
  const interval = independent ? earned : 0;
  const isEarly = independent && !spaced && old.dueAt > now;
  return {
    attempts: countUp(old.attempts),
    independent: countUp(old.independent, independent),
    failures: countUp(old.failures, !correct),
    delayed,
    recognitionDelayed,
    lastRecognitionAt: recognised ? now : (old.lastRecognitionAt ?? 0),
    firstAt: old.firstAt,
    lastQualifiedAt: recalled ? now : old.lastQualifiedAt,
    interval,
    dueAt: isEarly ? old.dueAt : nextReviewTime(interval, now),
    ...last,
  };
};

/** A word is due with its soonest skill; one that the learner judged alone comes back within minutes. */
const scheduleOf = (value: WordMemory, skills: Skills, selfChecked: boolean, now: number) => {
  const soonest = Object.values(skills).sort((one, other) => one.dueAt - other.dueAt)[0];
  if (!selfChecked) return { interval: soonest?.interval ?? 0, dueAt: soonest?.dueAt || now + DAY };
  const ahead = [value.dueAt ?? 0, soonest?.dueAt ?? 0].filter((dueAt) => dueAt > now);
  return { interval: 0, dueAt: Math.min(now + RETRY_DELAY, ...ahead) };
};

const evidenceShape = v.object({
  correct: v.boolean(),
  assisted: v.optional(v.boolean(), false),
  selfChecked: v.optional(v.boolean(), false),
  mode: v.optional(v.picklist(MODES), 'spelling'),
  attemptId: v.optional(text(200), ''),
  exposedAt: v.optional(time, 0),
});

/** Undefined when the answer or its time could not be stored. */
export const readEvidence = (evidence: AnswerEvidence, now: number): Required<AnswerEvidence> | undefined => {
  const { success, output } = v.safeParse(evidenceShape, evidence);
  return success && v.is(moment, now) ? output : undefined;
};

/** Returns the very `value` when the answer changes nothing. Throws when the clock stands before the last answer. */
export const advanceWord = (value: WordMemory, answer: AnswerEvidence, now = Date.now()): WordMemory => {
  const evidence = readEvidence(answer, now);
  if (!evidence) throw new Error('无效单词训练记录');
  const { correct, mode, attemptId } = evidence;
  const memory = validMemory(value.memory) ? value.memory : undefined;
  const known = knownAttempts(memory);
  if ((memory && mode === 'recall' && correct) || known.includes(attemptId)) return value;
  const old = memory ?? blankTally(now);
  if (now < old.lastAt) throw new Error('单词记录时间早于已有记录');

  const standing = standingOf({ ...value, memory }, evidence, now);
  const skills = { ...memorySkills({ ...value, memory }) };
  const skill = memorySkill(mode);
  if (skill) skills[skill] = advanceSkill(skills[skill], standing);
  const legacy = memory?.version === 1 ? memory : memory?.legacy;
  return {
    ...scheduleOf(value, skills, standing.selfChecked, now),
    memory: {
      version: 2,
      attempts: countUp(old.attempts),
      failures: countUp(old.failures, !correct),
      delayed: ((skill && skills[skill]) ?? old).delayed,
      firstAt: old.firstAt,
      lastQualifiedAt: Math.max(...[old, ...Object.values(skills)].map(({ lastQualifiedAt }) => lastQualifiedAt)),
      ...standing.last,
      attemptId,
      attemptIds: withAttempt(known, attemptId),
      skills,
      ...(legacy && { legacy }),
    },
  };
};

/** How far the clocks of two devices may lie apart. */
const CLOCK_DRIFT = 3_600_000;

/** For an answer that is refused because the device's clock stands still further back. */
export const CLOCK_IS_BEHIND = '手机时间早于这个词上次的练习，本次未能保存。请核对时间后重试。';

/** When an answer given now is to be recorded: not before the last one, which came from a device that is ahead. */
export const answerTime = (...records: ({ lastAt: number } | undefined)[]): number => {
  const now = Date.now();
  const last = Math.max(...records.map((record) => record?.lastAt ?? 0));
  return last > now && last - now < CLOCK_DRIFT ? last : now;
};

/** A self-review outside any set. A word that has no skills yet keeps the older schedule, which only doubles. */
export const nextWordReview = (
  value: WordMemory,
  result: 'again' | 'good',
  now = answerTime(value.memory),
): WordMemory => {
  const correct = result === 'good';
  const memory = validMemory(value.memory) ? value.memory : undefined;
  if (memory?.version === 2) {
    const advanced = advanceWord(value, { correct, mode: 'self', selfChecked: true }, now);
    // It proves no skill, but the learner was promised the word for tomorrow.
    return correct ? { ...advanced, dueAt: now + DAY } : advanced;
  }
  const schedule = doubledSchedule(value.interval ?? 0, result, now);
  if (!memory) return schedule;
  const verdict = correct ? { lastOutcome: 'self' as const } : { lastOutcome: 'again' as const, delayed: 0 };
  return { ...schedule, memory: { ...memory, ...verdict, lastAt: now, lastMode: 'self', assisted: true } };
};

const holdsOverAWeek = (successes = 0, firstAt: number, latestAt = 0): boolean =>
  successes >= 3 && latestAt - firstAt >= 7 * DAY;

export const skillRecallStable = ({ delayed, firstAt, lastQualifiedAt }: WordSkillRecord | MemoryRecord): boolean =>
  holdsOverAWeek(delayed, firstAt, lastQualifiedAt);

const skillRecognitionStable = ({ lastMode, recognitionDelayed, firstAt, lastRecognitionAt }: WordSkillRecord) =>
  isOneOf(['meaning', 'listening'], memorySkill(lastMode)) &&
  holdsOverAWeek(recognitionDelayed, firstAt, lastRecognitionAt);

const endedWell = ({ lastOutcome, assisted }: WordSkillRecord | MemoryRecord): boolean =>
  lastOutcome === 'correct' && !assisted;

export const skillConsolidated = (skill: WordSkillRecord | undefined, now: number): boolean =>
  !!skill && endedWell(skill) && skill.dueAt > now && (skillRecallStable(skill) || skillRecognitionStable(skill));

/** Recognising a word is not enough: at least one skill has to have settled by recall. */
export const isConsolidated = ({ memory, dueAt = 0 }: WordMemory, now: number): boolean => {
  if (!memory || !endedWell(memory) || dueAt <= now) return false;
  if (memory.version === 1) return skillRecallStable(memory);
  const skills = Object.values(memory.skills);
  return skills.some(skillRecallStable) && skills.every((skill) => skillConsolidated(skill, now));
};
