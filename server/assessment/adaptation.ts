// Which questions come next. In each domain four single questions search for the learner's band. A full group tests
// that band, and a second one repeats it, or goes a band down when the first was not passed.

import { DAY } from '../../src/core/values/beijing_days';
import { assessmentDomains, TOP_BAND, type AssessmentDomain } from '../../src/core/learning/assessment_result';
import { shuffled } from '../../src/core/values/lists';
import { clamp } from '../../src/core/values/numbers';
import {
  completedAssessments,
  GROUP_SIZE,
  groupsIn,
  isFull,
  OPTION_IDS,
  searchSteps,
  tally,
  tasksOf,
  verdictOn,
  type Attempt,
  type Group,
} from './attempt';
import { bank } from './bank/bank';

const SEARCH_STEPS = 4;
export const QUESTIONS_PER_DOMAIN = SEARCH_STEPS + 2 * GROUP_SIZE;
export const QUESTION_COUNT = QUESTIONS_PER_DOMAIN * assessmentDomains.length;

export const RESTING_DAYS = 30;
export const RESTING_TIME = RESTING_DAYS * DAY;

/** Of a right answer. Beyond reach it is little more than a guess. */
const CHANCE_WITHIN_REACH = 0.85;
const CHANCE_BEYOND_REACH = 0.35;

const startBands: Record<string, number> = { beginner: 0, unsure: 1, intermediate: 2, summit: 3 };

const bands = Array.from({ length: TOP_BAND + 1 }, (_, band) => band);

/** Each place equally often, so that no habit of guessing pays. */
export const drawKeyPlaces = () =>
  shuffled(Array.from({ length: QUESTION_COUNT }, (_, index) => index % OPTION_IDS.length));

const itemIdsOf = (groups: Group[]) => tasksOf(groups).map(({ itemId }) => itemId);

/** A report shows the right answers, so its questions rest for a while. An abandoned attempt has shown none. */
export const restingItems = (attempts: Attempt[], now: number): string[] =>
  attempts
    .filter(({ completion }) => completion && now - Date.parse(completion.completedAt) < RESTING_TIME)
    .flatMap(({ groups }) => itemIdsOf(groups));

const freshItems = (domain: AssessmentDomain, band: number, used: string[]) =>
  bank[domain].filter((item) => item.band === band && !used.includes(item.id));

/** However the questions before it fall, some band has enough left for the last group. */
const LEAST_FRESH = QUESTIONS_PER_DOMAIN - GROUP_SIZE + bands.length * (GROUP_SIZE - 1) + 1;

export const hasQuestionsFor = (resting: string[]): boolean =>
  assessmentDomains.every((domain) => bank[domain].filter(({ id }) => !resting.includes(id)).length >= LEAST_FRESH);

/** A band that an earlier assessment has confirmed says more than the learner's own guess. */
const startBandOf = ({ profile }: Attempt, domain: AssessmentDomain, others: Attempt[]): number => {
  const confirmed = completedAssessments(others)
    .flatMap(({ result }) => result.domains[domain]?.confirmedBand ?? [])
    .at(-1);
  return confirmed === undefined ? (startBands[profile.englishLevel ?? ''] ?? 1) : confirmed + 1;
};

/** Single steps whose answer counts. */
const outcomesOf = (groups: Group[]) =>
  searchSteps(groups).flatMap(({ band, tasks }) => {
    const { valid, correct } = tally(tasks);
    return valid > 0 ? { band, right: correct > 0 } : [];
  });

/** Up after a right answer and down after a wrong one; by two bands when the answer before it went the same way. */
const nextStep = (earlier: Group[], startBand: number): number => {
  const [last, before] = outcomesOf(earlier).reverse();
  if (!last) return startBand;
  return last.band + (last.right ? 1 : -1) * (last.right === before?.right ? 2 : 1);
};

/** The band that explains the steps best, the lower of two that do so equally well. Nothing when no step counts. */
export const searchedBand = (groups: Group[]): number | undefined => {
  const outcomes = outcomesOf(groups);
  const likelihoods = bands.map((own) =>
    outcomes.reduce((product, { band, right }) => {
      const chance = band <= own ? CHANCE_WITHIN_REACH : CHANCE_BEYOND_REACH;
      return product * (right ? chance : 1 - chance);
    }, 1),
  );
  return outcomes.length > 0 ? likelihoods.indexOf(Math.max(...likelihoods)) : undefined;
};

const wantedBand = (earlier: Group[], startBand: number): number => {
  if (earlier.length < SEARCH_STEPS) return nextStep(earlier, startBand);
  const last = earlier.at(-1)!;
  if (!isFull(last)) return searchedBand(earlier) ?? startBand;
  return ['passed', 'void'].includes(verdictOn(last)) ? last.band : last.band - 1;
};

/** Nothing when the attempt has had all its questions. */
export const nextGroup = (attempt: Attempt, others: Attempt[]): Group | undefined => {
  const domain = assessmentDomains.find((name) => tasksOf(groupsIn(attempt, name)).length < QUESTIONS_PER_DOMAIN);
  if (!domain) return undefined;
  const earlier = groupsIn(attempt, domain);
  const size = earlier.length < SEARCH_STEPS ? 1 : GROUP_SIZE;
  const asked = itemIdsOf(attempt.groups);
  // What rested at the start keeps resting, so the questions that were counted on then are still there.
  const used = [...restingItems(others, Date.parse(attempt.createdAt)), ...asked];
  const wanted = clamp(wantedBand(earlier, startBandOf(attempt, domain, others)), 0, TOP_BAND);
  const [band = wanted] = bands
    .filter((one) => freshItems(domain, one, used).length >= size)
    .sort((one, other) => Math.abs(one - wanted) - Math.abs(other - wanted) || other - one);
  const tasks = shuffled(freshItems(domain, band, used))
    .slice(0, size)
    .map(({ id }, index) => {
      const order = shuffled([1, 2, 3]);
      order.splice(attempt.keyPlaces[asked.length + index]!, 0, 0);
      return { itemId: id, order };
    });
  return { domain, band, substitute: band !== wanted && size === GROUP_SIZE, tasks };
};
