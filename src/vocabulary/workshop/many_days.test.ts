import { afterEach, expect, test, vi } from 'vitest';
import { readLearnerProfileReply } from '../../accounts/profile/learner_profile';
import { reviewedWordLevel } from '../rules/word_level';
import { memorySkill, nextWordReview } from '../rules/word_memory';
import { wordServices } from '../test_services';
import { DAY, NOW } from '../test_words';
import { record } from './answers';
import { practiceCommands } from './practice_screen';
import { questionCommands } from './question_card';
import { startToday } from './sets';
import { toolCommands } from './tool_panels';
import { collectionOf, createWorkshopState, exposeWord, syncOwner, unfinishedSet } from './workshop_state';

vi.mock('../../words/speech', () => ({ stopEnglishAudio: vi.fn() }));

const MINUTE = 60_000;
const EVENING = NOW + 480 * MINUTE;
const DAYS = 60;
const UNTIL_DONE = 20;

interface Learner {
  profile: { englishLevel: 'beginner' | 'intermediate'; age?: number };
  /** How often the day's button is pressed. */
  sets: number;
  /** The share of right answers. Without it a forgetting curve decides. */
  right?: number;
  /** Hears all words at noon. */
  listens?: boolean;
  /** Plays a challenge level before the day's sets. */
  plays?: boolean;
  /** Judges the due cards on the home page before the day's sets. */
  judges?: boolean;
  /** Without sound the learner takes a hint for each word that can only be heard. */
  hasSound?: (day: number) => boolean;
}

/** Numbers from 0 to 1 that are the same in each run. */
const createRandom = () => {
  let state = 1;
  return () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
};

/** Says whether the learner still knows a word. What was remembered for long is kept for longer. */
const createMemory = (random: () => number, right?: number) => {
  const traces = new Map<string, { days: number; at: number }>();
  return (id: string): boolean => {
    const { days, at } = traces.get(id) ?? { days: 2, at: Date.now() - 2 * DAY };
    const ago = (Date.now() - at) / DAY;
    const knows = random() < (right ?? 0.95 ** (ago / days));
    traces.set(id, { days: Math.max(2, knows ? Math.max(days, 2.5 * ago) : days / 3), at: Date.now() });
    return knows;
  };
};

interface Answer {
  id: string;
  /** Counts the sets. 0 for a card that the learner has judged. */
  set: number;
  day: number;
  correct: boolean;
}

/** The most days between two answers, up to the second day with a right one. */
const longestWait = (answers: Answer[]): number => {
  const firstDay = answers.find(({ correct }) => correct)?.day ?? DAYS;
  const second = answers.findIndex(({ day, correct }) => correct && day > firstDay);
  const days = (second < 0 ? answers : answers.slice(0, second + 1)).map(({ day }) => day);
  const waits = [...days, ...(second < 0 ? [DAYS] : [])].map((day, index) => day - (days[index - 1] ?? day));
  return Math.max(...waits);
};

const comesBackToday = (answers: Answer[]) => (miss: Answer, place: number) =>
  miss.correct || answers.slice(place).some(({ day, set }) => day === miss.day && set > miss.set);

/** Sixty evenings around eight o'clock. No screen is drawn. */
const practise = async ({ profile, sets, right, listens, plays, judges, hasSound = () => true }: Learner) => {
  const random = createRandom();
  vi.spyOn(Math, 'random').mockImplementation(random);
  const { services, data, write } = wordServices({ profile: readLearnerProfileReply({ profile }) });
  const noScreen = () => {
    throw new Error('There is no screen.');
  };
  const workshop = createWorkshopState({ ...services, render: () => {}, wordContent: noScreen, notes: noScreen });
  syncOwner(workshop);
  const knows = createMemory(random, right);
  const answers: Answer[] = [];
  let day = 0;
  let setCount = 0;

  const answer = (id: string, set = 0): boolean => {
    vi.advanceTimersByTime(MINUTE / 10);
    const correct = knows(id);
    answers.push({ id, set, day, correct });
    return correct;
  };

  const finishSets = async () => {
    setCount += 1;
    for (let set = unfinishedSet(workshop); set; set = unfinishedSet(workshop)) {
      const { id, mode } = set.questions[set.pos]!;
      exposeWord(workshop, set.stage === 'study' ? set.ids[set.studyPos]! : id);
      if (set.stage === 'study') {
        practiceCommands['study-next']!(workshop, {});
        continue;
      }
      const needsHint = memorySkill(mode) === 'listening' && !hasSound(day);
      if (needsHint) questionCommands.hint!(workshop, {});
      const correct = set.purpose === 'challenge' || answer(id, setCount) || needsHint;
      record(workshop, () => ({ correct, selfChecked: mode === 'recall' }));
      await practiceCommands.next!(workshop, {});
    }
    vi.advanceTimersByTime(10 * MINUTE);
  };

  for (; day < DAYS; day += 1) {
    // They would keep the arguments of every call.
    vi.clearAllMocks();
    vi.setSystemTime(NOW + day * DAY);
    if (listens) data.cards.forEach(({ id }) => exposeWord(workshop, id!));
    vi.setSystemTime(EVENING + day * DAY + (((day * 37) % 61) - 30) * MINUTE);
    for (const { key, value, card } of judges ? collectionOf(workshop).rows.filter(({ due }) => due) : []) {
      write(key, nextWordReview(value, answer(card.id) ? 'good' : 'again'));
    }
    if (plays && day > 0) {
      toolCommands.level!(workshop, { level: '0' });
      await finishSets();
    }
    for (let count = 0; count < sets; count += 1) {
      await startToday(workshop);
      if (!unfinishedSet(workshop)) break;
      await finishSets();
    }
  }

  const { rows } = collectionOf(workshop);
  const byWord = rows.map(({ card }) => answers.filter(({ id }) => id === card.id));
  return {
    met: rows.length,
    questionsADay: answers.length / DAYS,
    /** Without repeats, in the order in which their words were met. */
    levels: rows
      .map(({ card }) => reviewedWordLevel(card))
      .join('')
      .replace(/(.)\1+/g, '$1'),
    longestWait: Math.max(...byWord.map(longestWait)),
    mostAsked: Math.max(...byWord.map(({ length }) => length)),
    lostMisses: byWord.flatMap((ofWord) => ofWord.filter((miss, place) => !comesBackToday(ofWord)(miss, place))),
    unsettled: rows
      .filter(({ value: { memory }, consolidated }) => memory!.firstAt < NOW + 7 * DAY && !consolidated)
      .map(({ card }) => card.term),
  };
};

afterEach(() => vi.restoreAllMocks());

const adult = { englishLevel: 'intermediate' } as const;
const child = { englishLevel: 'beginner', age: 7 } as const;
/** So many words of the catalogue are hard enough for this adult. After them nothing new is offered. */
const WORDS_FOR_ADULTS = 157;
/** Words from two levels above the learner's own, with some of his own level still after them, or from two below it. */
const unfit = { intermediate: /4.*2|0/, beginner: /[2-4].*0/ };

test.for<[string, Learner, fewestMet: number, mostQuestions: number]>([
  ['an adult with one set a day', { profile: adult, sets: 1 }, 100, 16],
  ['an adult with two', { profile: adult, sets: 2 }, WORDS_FOR_ADULTS, 25],
  ['an adult who finishes each day', { profile: adult, sets: UNTIL_DONE }, WORDS_FOR_ADULTS, 25],
  ['every fifth answer wrong', { profile: adult, sets: 1, right: 0.8 }, 65, 16],
  ['the same, and three sets a day', { profile: adult, sets: 3, right: 0.8 }, 150, 38],
  ['every second answer wrong', { profile: child, sets: 1, right: 0.5 }, 30, 16],
  ['a child with one set a day', { profile: child, sets: 1 }, 100, 14],
  ['a child who finishes each day', { profile: child, sets: UNTIL_DONE }, 180, 25],
  ['cards judged on the home page', { profile: child, sets: 1, judges: true }, 180, 25],
  ['all words heard at noon', { profile: adult, sets: 3, listens: true }, WORDS_FOR_ADULTS, 25],
  ['an adult with a muted phone', { profile: adult, sets: 1, hasSound: () => false }, 100, 17],
  ['an adult with one on every other day', { profile: adult, sets: 1, hasSound: (day) => day % 2 === 0 }, 85, 16],
  ['a child with one from the sixth day on', { profile: child, sets: 3, hasSound: (day) => day < 5 }, 170, 30],
])('sixty days of %s', async ([, learner, fewestMet, mostQuestions]) => {
  const { met, questionsADay, levels, longestWait, lostMisses } = await practise(learner);
  expect(met).toBeGreaterThanOrEqual(fewestMet);
  expect(questionsADay).toBeLessThanOrEqual(mostQuestions);
  expect(levels).not.toMatch(unfit[learner.profile.englishLevel]);
  expect(longestWait).toBeLessThanOrEqual(7);
  if (learner.sets === UNTIL_DONE) expect(lostMisses).toEqual([]);
});

test.for([
  [adult, WORDS_FOR_ADULTS],
  [child, 180],
] as const)('whoever is always right, and plays each day, keeps what was learnt first', async ([profile, newWords]) => {
  const { met, mostAsked, unsettled } = await practise({ profile, sets: 3, right: 1, plays: true });
  expect([met, unsettled]).toEqual([newWords, []]);
  expect(mostAsked).toBeLessThanOrEqual(10);
});
