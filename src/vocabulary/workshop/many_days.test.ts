import { expect, test, vi } from 'vitest';
import { readLearnerProfileReply } from '../../accounts/profile/learner_profile';
import { wordServices } from '../test_services';
import { DAY, NOW } from '../test_words';
import { record } from './answers';
import { practiceCommands } from './practice_screen';
import { startToday } from './sets';
import { toolCommands } from './tool_panels';
import { collectionOf, createWorkshopState, exposeWord, syncOwner, unfinishedSet } from './workshop_state';

vi.mock('../../words/speech', () => ({ stopEnglishAudio: vi.fn() }));

const MINUTE = 60_000;
const EVENING = NOW + 480 * MINUTE;
const DAYS = 40;
const MOST_SETS = 5;

/**
 * Forty evenings around eight o'clock, each with a challenge and then practice until the day's plan is done. No screen
 * is drawn. With `misses` the first question ever on every fifth word goes wrong.
 */
const practise = async (englishLevel: string, misses: boolean) => {
  const { services } = wordServices({ profile: readLearnerProfileReply({ profile: { englishLevel } }) });
  const noScreen = () => {
    throw new Error('There is no screen.');
  };
  const workshop = createWorkshopState({ ...services, render: () => {}, wordContent: noScreen, notes: noScreen });
  syncOwner(workshop);
  const asked = new Map<string, number>();
  const sets: { day: number; ids: string[]; missed: string[] }[] = [];

  const finishSet = (day: number) => {
    const { ids, purpose } = workshop.session!;
    const missed: string[] = [];
    for (let set = unfinishedSet(workshop); set; set = unfinishedSet(workshop)) {
      vi.advanceTimersByTime(MINUTE / 10);
      const { id, mode } = set.questions[set.pos]!;
      exposeWord(workshop, set.stage === 'study' ? set.ids[set.studyPos]! : id);
      if (set.stage === 'study') {
        practiceCommands['study-next']!(workshop, {});
        continue;
      }
      if (purpose !== 'challenge') asked.set(id, (asked.get(id) ?? 0) + 1);
      const isMissed = misses && asked.get(id) === 1 && asked.size % 5 === 0;
      if (isMissed) missed.push(id);
      record(workshop, () => ({ correct: !isMissed, selfChecked: mode === 'recall' }));
      practiceCommands.next!(workshop, {});
    }
    sets.push({ day, ids, missed });
  };

  for (let day = 0; day < DAYS; day += 1) {
    vi.setSystemTime(EVENING + day * DAY + (((day * 37) % 61) - 30) * MINUTE);
    if (day > 0) {
      toolCommands.level!(workshop, { level: '0' });
      finishSet(day);
    }
    for (let count = 0; count < MOST_SETS; count += 1) {
      await startToday(workshop);
      if (!unfinishedSet(workshop)) break;
      finishSet(day);
      vi.advanceTimersByTime(10 * MINUTE);
    }
  }
  const { rows } = collectionOf(workshop);
  const ofFirstWeek = rows.filter(({ value: { memory } }) => memory && memory.firstAt < NOW + 7 * DAY);
  return {
    sets,
    learnt: rows.length,
    mostAsked: Math.max(...asked.values()),
    unsettled: ofFirstWeek.filter(({ consolidated }) => !consolidated).map(({ card }) => card.term),
  };
};

test.for(['beginner', 'intermediate'])('whoever is always right keeps meeting new words: %s', async (level) => {
  const { learnt, mostAsked, unsettled } = await practise(level, false);
  expect(learnt).toBeGreaterThanOrEqual(100);
  expect(mostAsked).toBeLessThanOrEqual(20);
  expect(unsettled).toEqual([]);
});

test.for(['beginner', 'intermediate'])(
  'a missed word comes back the same day, and new ones keep coming: %s',
  async (level) => {
    const { learnt, sets } = await practise(level, true);
    expect(learnt).toBeGreaterThanOrEqual(100);
    const misses = sets.flatMap(({ day, missed }, place) => missed.map((id) => ({ day, id, place })));
    expect(misses.length).toBeGreaterThan(learnt / 6);
    const comesBack = ({ day, id, place }: (typeof misses)[number]) =>
      sets.slice(place + 1).some((later) => later.day === day && later.ids.includes(id));
    expect(misses.filter((miss) => !comesBack(miss))).toEqual([]);
  },
);
