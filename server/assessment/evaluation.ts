// The result of a finished attempt: the likeliest band, and how well the answers support it.

import {
  TOP_BAND,
  type AssessmentDomain,
  type AssessmentDomainResult,
  type AssessmentResult,
  type CompletedAssessment,
  type ItemEvidence,
} from '../../src/core/learning/assessment_result';
import { eligibleRecommendationResult } from '../../src/plans/starting_point';
import { QUESTIONS_PER_DOMAIN } from './adaptation';
import {
  exclusionOf,
  groupsIn,
  isFull,
  isRight,
  OPTION_IDS,
  optionTexts,
  outcomesOf,
  passedBands,
  tally,
  tasksOf,
  UNSURE,
  type Attempt,
  type Group,
  type Task,
} from './attempt';
import { bandLabels, itemOf } from './bank/bank';
import { BELOW_RANGE, likeliestBand } from './own_band';

export const plannedCounts = { listening: QUESTIONS_PER_DOMAIN, reading: QUESTIONS_PER_DOMAIN };

/** Fewer answers are too few for any result. */
const LEAST_ANSWERS = 8;
/**
 * Compared with the weight of the likeliest band, where all weights add up to 1. Exactly 0.4 is
 * still enough.
 */
const LEAST_CERTAINTY = 0.4;
/** The report mentions a higher band if it is at least so likely. */
const WORTH_MENTIONING = 0.2;

/**
 * The keys are the possible values of `evidenceStatus`, and `placeLearner` takes its type from
 * them, so a new status needs a message here.
 */
const evidenceMessages = {
  'repeated-task-evidence': '把全部作答放在一起看，这个难度最适合开始练习。',
  'conflicting-evidence': '这次较容易和较难的题各有对错，暂时看不出哪个难度最合适。',
  'below-task-range': '最基础的题组也还有些吃力，建议先从带画面和字幕的短句练起。',
  'no-evidence': '还需要新的有效作答，才能确认练习起点。',
};

/** By how many groups of the own band or a harder one were passed. */
const supportMessages = [
  evidenceMessages['repeated-task-evidence'],
  '有一组题答得不错，其余作答也支持这个难度，可以从这里开始练习。',
  '有两组题的作答都支持这个难度，可以从这里开始练习。',
];

/**
 * The order of the checks matters: first enough answers, then enough certainty, and only then
 * which band it is. A band that is likeliest by a small margin is therefore never reported, not
 * even the one below the range.
 */
const placeLearner = (groups: Group[]): AssessmentDomainResult => {
  const outcomes = outcomesOf(groups);
  // This also works without any answers. All weights are then equal, and the first check below
  // discards the outcome.
  const { band, certainty, higher } = likeliestBand(outcomes);
  const status = (evidenceStatus: keyof typeof evidenceMessages) => ({
    evidenceStatus,
    evidenceMessage: evidenceMessages[evidenceStatus],
  });
  // Seven answers end here however clearly they agree. No practice band is set, so the labels made
  // from it stay undefined too.
  if (outcomes.length < LEAST_ANSWERS) return status('no-evidence');
  if (certainty < LEAST_CERTAINTY) return status('conflicting-evidence');
  // The band below the range is -1 and has no questions of its own, so practice starts at band 0.
  if (band === BELOW_RANGE) return { ...status('below-task-range'), practiceBand: 0 };
  // Counts passed groups at the own band or above. With band 2 and passed bands 1, 2 and 3,
  // support is 2 and the band is confirmed; with 1 and 2 it is 1, and the band is only suggested.
  // The count is also the index into `supportMessages`, which has entries for 0 to 2.
  const support = passedBands(groups).filter((passed) => passed >= band).length;
  // The spread has to come first, so that the message chosen by support replaces the general one.
  return {
    ...status('repeated-task-evidence'),
    evidenceMessage: supportMessages[support],
    practiceBand: band,
    confirmedBand: support === 2 ? band : undefined,
    stopMessage: higher > WORTH_MENTIONING ? '较难的题也答对了一些，你的实际水平可能更高。' : undefined,
    ceilingReached: band === TOP_BAND,
  };
};

/**
 * Keeps three cases apart: no answer yet gives undefined, an unsure answer counts as not correct
 * but has its own status and no selected text, and any other id is turned into the text at the
 * same position in `optionTexts`.
 */
const firstAnswer = (task: Task): ItemEvidence['first'] => {
  if (task.first === undefined) return undefined;
  if (task.first === UNSURE) return { correct: false, status: 'unsure', selected: '' };
  const correct = isRight(task, task.first);
  return {
    correct,
    status: correct ? 'correct' : 'incorrect',
    selected: optionTexts(task)[OPTION_IDS.indexOf(task.first)],
  };
};

/**
 * Listening questions are told from reading ones by their `lines`, which are joined into a
 * transcript. Reading questions show their passage instead.
 */
const itemEvidence = (task: Task): ItemEvidence => {
  const item = itemOf(task.itemId);
  return {
    prompt: item.prompt,
    eligible: !exclusionOf(task),
    exclusionReason: exclusionOf(task),
    skill: item.skill,
    materialId: item.id,
    first: firstAnswer(task),
    correctOption: item.options[0],
    ...('lines' in item ? { transcript: item.lines.map(({ en }) => en).join(' ') } : { passage: item.passage }),
  };
};

/** Answers after a second hearing are reported, but never count towards a band. */
const replayFigures = (tasks: Task[]): AssessmentDomainResult => {
  const replayed = tasks.filter(({ supported }) => supported !== undefined);
  // Excluded tasks stay in `replayed` and `replayCorrect` but not in the comparison, so `paired`
  // can be smaller than `replayed`.
  const paired = replayed.filter((task) => !exclusionOf(task));
  const gained = paired.filter((task) => !isRight(task, task.first) && isRight(task, task.supported));
  // These are taken out of `corrected`, so no task is counted twice. If three tasks went from not
  // right to right and one of them was unsure at first, `corrected` is 2 and `resolvedUnsure` is
  // 1.
  const resolvedUnsure = gained.filter(({ first }) => first === UNSURE).length;
  const regressed = paired.filter((task) => isRight(task, task.first) && !isRight(task, task.supported)).length;
  return {
    replayed: replayed.length,
    replayCorrect: replayed.filter((task) => isRight(task, task.supported)).length,
    ...(replayed.length > 0 && {
      replayComparison: { paired: paired.length, corrected: gained.length - resolvedUnsure, regressed, resolvedUnsure },
    }),
  };
};

/**
 * Builds the report of one domain from its groups. `placeLearner` weighs the answers, while the
 * tallies and item evidence describe the same tasks one by one.
 */
const evaluateDomain = (attempt: Attempt, domain: AssessmentDomain): AssessmentDomainResult => {
  const groups = groupsIn(attempt, domain);
  const tasks = tasksOf(groups);
  const counts = tally(tasks);
  const place = placeLearner(groups);
  // The hardest passed band, even if it lies above the practice band. With bands 1 and 3 passed
  // and practice band 2, it is 3 and gets a label. If no group was passed, the practice band
  // stands in, which may be undefined.
  const observedBand = passedBands(groups).sort((one, other) => other - one)[0] ?? place.practiceBand;
  // Tests for undefined rather than for a falsy value, because band 0 has a label as well.
  const labelOf = (band?: number) => (band === undefined ? undefined : bandLabels[domain][band]);
  return {
    answered: tasks.length,
    ...counts,
    excluded: tasks.length - counts.valid,
    ...place,
    practiceLabel: labelOf(place.practiceBand),
    confirmedLabel: labelOf(place.confirmedBand),
    observedBand,
    // Left out if it would repeat the practice band.
    observedLabel: observedBand === place.practiceBand ? undefined : labelOf(observedBand),
    groups: [
      { label: '定位题（难度逐题调整）', ...tally(tasksOf(groups.filter((group) => !isFull(group)))) },
      ...groups.filter(isFull).map(({ band, tasks: own }) => ({ band, label: labelOf(band), ...tally(own) })),
    ],
    itemEvidence: tasks.map(itemEvidence),
    ...(domain === 'listening' && replayFigures(tasks)),
  };
};

/** `earlier` are the learner's completed assessments, oldest first. */
export const evaluate = (attempt: Attempt, earlier: CompletedAssessment[]): AssessmentResult => {
  const result: AssessmentResult = {
    domains: { listening: evaluateDomain(attempt, 'listening'), reading: evaluateDomain(attempt, 'reading') },
    planned: plannedCounts,
    evaluationVersion: 'start-assessment-v1',
    notice: '本报告用于选择听读练习起点，不是正式能力等级。题目随作答调整，正确率只反映本次抽到的题。',
  };
  // The list runs from oldest to newest, so this finds the most recent assessment that can support
  // a recommendation.
  const sound = earlier.findLast((assessment) => eligibleRecommendationResult(assessment.result));
  // Stays undefined if there is no such assessment, and spreading that below adds nothing.
  const fallback = sound && {
    retainedRecommendation: sound,
    retainedRecommendationReason: 'insufficient-current-evidence',
  };
  // An earlier recommendation is attached only if the new result cannot support one itself. The
  // new figures are kept either way.
  return { ...result, ...(!eligibleRecommendationResult(result) && fallback) };
};
