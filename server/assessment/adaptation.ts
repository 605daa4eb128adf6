// Chooses the next questions. In each domain, four single questions search for the learner's band. Two groups of four
// then test the result. The questions come from the band in which their answers tell most.

import { beijingDay, beijingDayStart, DAY } from '../../src/core/values/beijing_days';
import { assessmentDomains, type AssessmentDomain } from '../../src/core/learning/assessment_result';
import { shuffled } from '../../src/core/values/lists';
import {
  completedAssessments,
  GROUP_SIZE,
  groupsIn,
  OPTION_IDS,
  outcomesOf,
  tasksOf,
  type Attempt,
  type Group,
} from './attempt';
import { bank } from './bank/bank';
import { bands, tellingBand } from './own_band';

const SEARCH_STEPS = 4;
export const QUESTIONS_PER_DOMAIN = SEARCH_STEPS + 2 * GROUP_SIZE;
export const QUESTION_COUNT = QUESTIONS_PER_DOMAIN * assessmentDomains.length;

export const RESTING_TIME = 30 * DAY;

const startBands: Record<string, number> = { beginner: 0, unsure: 1, intermediate: 2, summit: 3 };

/** All places are equally frequent, so that no habit of guessing helps. */
export const drawKeyPlaces = () =>
  shuffled(Array.from({ length: QUESTION_COUNT }, (_, index) => index % OPTION_IDS.length));

const itemIdsOf = (groups: Group[]) => tasksOf(groups).map(({ itemId }) => itemId);

/** The beginning of a day, which can be named to the learner. */
const restsUntil = ({ completedAt }: { completedAt: string }) =>
  beijingDayStart(beijingDay(completedAt)) + RESTING_TIME;

/**
 * A report shows the right answers, so its questions are not asked again for a while. An abandoned attempt has shown
 * none.
 */
const restingItems = (attempts: Attempt[], now: number): string[] =>
  attempts
    .filter(({ completion }) => completion && now < restsUntil(completion))
    .flatMap(({ groups }) => itemIdsOf(groups));

const freshItems = (domain: AssessmentDomain, band: number, used: string[]) =>
  bank[domain].filter((item) => item.band === band && !used.includes(item.id));

/** Whether every band has enough questions for a whole assessment. */
const hasQuestions = (attempts: Attempt[], now: number): boolean => {
  const resting = restingItems(attempts, now);
  return assessmentDomains.every((domain) =>
    bands.every((band) => freshItems(domain, band, resting).length >= QUESTIONS_PER_DOMAIN),
  );
};

/**
 * The time from which a learner can be assessed with new questions: `now`, or when enough old ones may be asked again.
 */
export const readyFrom = (attempts: Attempt[], now: number): number => {
  const moments = completedAssessments(attempts).map(restsUntil);
  return [now, ...moments].find((moment) => moment >= now && hasQuestions(attempts, moment))!;
};

/** The result of an earlier assessment says more than the learner's own estimate. */
const startBandOf = ({ profile }: Attempt, domain: AssessmentDomain, others: Attempt[]): number =>
  completedAssessments(others)
    .flatMap(({ result }) => result.domains[domain]?.practiceBand ?? [])
    .at(-1) ??
  startBands[profile.englishLevel ?? ''] ??
  1;

/** Undefined when the attempt has had all its questions. */
export const nextGroup = (attempt: Attempt, others: Attempt[]): Group | undefined => {
  const domain = assessmentDomains.find((name) => tasksOf(groupsIn(attempt, name)).length < QUESTIONS_PER_DOMAIN);
  if (!domain) return undefined;
  const earlier = groupsIn(attempt, domain);
  const size = earlier.length < SEARCH_STEPS ? 1 : GROUP_SIZE;
  const outcomes = outcomesOf(earlier);
  const band = outcomes.length > 0 ? tellingBand(outcomes, size) : startBandOf(attempt, domain, others);
  const asked = itemIdsOf(attempt.groups);
  // Questions that were not allowed at the start stay so. This leaves exactly those that were counted then.
  const used = [...restingItems(others, Date.parse(attempt.createdAt)), ...asked];
  const tasks = shuffled(freshItems(domain, band, used))
    .slice(0, size)
    .map(({ id }, index) => {
      const order = shuffled([1, 2, 3]);
      order.splice(attempt.keyPlaces[asked.length + index]!, 0, 0);
      return { itemId: id, order };
    });
  return { domain, band, tasks };
};
