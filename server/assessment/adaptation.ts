// Which questions come next. Each domain has three groups: the second goes a band up or down with the answers to the
// first, and the third asks again at the highest band that was passed.
import { DAY } from '../../src/core/beijing_days';
import { assessmentDomains, TOP_BAND, type AssessmentDomain } from '../../src/core/learning/assessment_result';
import { shuffled } from '../../src/core/lists';
import {
  completedAssessments,
  GROUP_SIZE,
  GROUPS_PER_DOMAIN,
  groupsIn,
  OPTION_IDS,
  passedBands,
  repeatedBand,
  tasksOf,
  verdictOn,
  type Attempt,
  type Group,
} from './attempt';
import { bank } from './bank/bank';

export const QUESTIONS_PER_DOMAIN = GROUP_SIZE * GROUPS_PER_DOMAIN;
export const QUESTION_COUNT = QUESTIONS_PER_DOMAIN * assessmentDomains.length;

export const RESTING_DAYS = 30;
export const RESTING_TIME = RESTING_DAYS * DAY;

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

export const hasQuestionsFor = (resting: string[]): boolean =>
  assessmentDomains.every(
    (domain) =>
      bands.reduce((groups, band) => groups + Math.floor(freshItems(domain, band, resting).length / GROUP_SIZE), 0) >=
      GROUPS_PER_DOMAIN,
  );

/** A band that an earlier assessment has confirmed says more than the learner's own guess. */
const startBandOf = ({ profile }: Attempt, domain: AssessmentDomain, others: Attempt[]): number => {
  const confirmed = completedAssessments(others)
    .flatMap(({ result }) => result.domains[domain]?.confirmedBand ?? [])
    .at(-1);
  return confirmed === undefined ? (startBands[profile.englishLevel ?? ''] ?? 1) : Math.min(TOP_BAND, confirmed + 1);
};

const steps = { passed: 1, mixed: -1, failed: -1, void: 0 };

const wantedBand = (earlier: Group[], startBand: number): number => {
  const last = earlier.at(-1);
  if (!last) return startBand;
  const passed = passedBands(earlier);
  if (earlier.length === GROUPS_PER_DOMAIN - 1 && passed.length > 0) return Math.max(...passed);
  return Math.max(0, Math.min(TOP_BAND, last.band + steps[verdictOn(last)]));
};

/** Nothing when the attempt has had all its groups. */
export const nextGroup = (attempt: Attempt, others: Attempt[]): Group | undefined => {
  const domain = assessmentDomains.find((name) => groupsIn(attempt, name).length < GROUPS_PER_DOMAIN);
  if (!domain) return undefined;
  const earlier = groupsIn(attempt, domain);
  const asked = itemIdsOf(attempt.groups);
  // What rested at the start keeps resting, so the questions that were counted on then are still there.
  const used = [...restingItems(others, Date.parse(attempt.createdAt)), ...asked];
  const wanted = wantedBand(earlier, startBandOf(attempt, domain, others));
  const [band = wanted] = bands
    .filter((one) => freshItems(domain, one, used).length >= GROUP_SIZE)
    .sort((one, other) => Math.abs(one - wanted) - Math.abs(other - wanted) || other - one);
  const tasks = shuffled(freshItems(domain, band, used))
    .slice(0, GROUP_SIZE)
    .map(({ id }, index) => {
      const order = shuffled([1, 2, 3]);
      order.splice(attempt.keyPlaces[asked.length + index]!, 0, 0);
      return { itemId: id, order };
    });
  // The first band is only a guess, and one that is confirmed already needs no third group.
  const substitute = band !== wanted && earlier.length > 0 && repeatedBand(earlier) === undefined;
  return { domain, band, substitute, tasks };
};
