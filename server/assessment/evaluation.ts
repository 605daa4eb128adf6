// The result of a finished attempt. It claims a band only where two groups bear it out, and says so where they don't.

import {
  TOP_BAND,
  type AssessmentDomain,
  type AssessmentDomainResult,
  type AssessmentResult,
  type CompletedAssessment,
  type ItemEvidence,
} from '../../src/core/learning/assessment_result';
import { eligibleRecommendationResult } from '../../src/plans/starting_point';
import { QUESTIONS_PER_DOMAIN, searchedBand } from './adaptation';
import {
  exclusionOf,
  groupsIn,
  isFull,
  isRight,
  OPTION_IDS,
  optionTexts,
  passedBands,
  repeatedBand,
  searchSteps,
  tally,
  tasksOf,
  UNSURE,
  verdictOn,
  type Attempt,
  type Group,
  type Task,
} from './attempt';
import { bandLabels, itemOf } from './bank/bank';

export const plannedCounts = { listening: QUESTIONS_PER_DOMAIN, reading: QUESTIONS_PER_DOMAIN };

const evidenceMessages = {
  'repeated-task-evidence': '有两组题的作答都支持这个难度，可以从这里开始练习。',
  'conflicting-evidence': '相同或更低难度的题组里，有的答得好，有的错得多，暂时不能确认起点。',
  'insufficient-band-coverage': '需要的难度已经没有新题，本次无法复核。',
  'below-task-range': '最基础的题组也还有些吃力，建议先从带画面和字幕的短句练起。',
  'single-group-evidence': '有一组题答得不错，但还没有第二组同难度的题来印证，先作试练参考。',
  'no-evidence': '还需要新的有效作答，才能确认练习起点。',
};

/** A band whose group was passed, and which the search had reached before that. */
const borneOutBand = (groups: Group[]): number | undefined => {
  const rightBands = searchSteps(groups).flatMap(({ band, tasks }) => (tally(tasks).correct > 0 ? band : []));
  const reached = Math.min(searchedBand(groups) ?? -1, Math.max(...rightBands));
  return passedBands(groups).find((band) => band <= reached);
};

const evidenceStatusOf = (groups: Group[]): keyof typeof evidenceMessages => {
  const passed = passedBands(groups);
  const failed = groups.filter((group) => verdictOn(group) === 'failed').map(({ band }) => band);
  if (Math.min(...failed) <= Math.max(...passed)) return 'conflicting-evidence';
  // A band that was only asked for want of a harder one must not lower the learner's starting point.
  if (groups.some(({ substitute }) => substitute)) return 'insufficient-band-coverage';
  if ((repeatedBand(groups) ?? borneOutBand(groups)) !== undefined) return 'repeated-task-evidence';
  if (passed.length > 0) return 'single-group-evidence';
  return groups.some((group) => group.band === 0 && verdictOn(group) !== 'void') ? 'below-task-range' : 'no-evidence';
};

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

/** An answer after a second hearing is reported beside the first, and never counts towards a band. */
const replayFigures = (tasks: Task[]): AssessmentDomainResult => {
  const replayed = tasks.filter(({ supported }) => supported !== undefined);
  const paired = replayed.filter((task) => !exclusionOf(task));
  const gained = paired.filter((task) => !isRight(task, task.first) && isRight(task, task.supported));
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

const evaluateDomain = (attempt: Attempt, domain: AssessmentDomain): AssessmentDomainResult => {
  const groups = groupsIn(attempt, domain);
  const tasks = tasksOf(groups);
  const counts = tally(tasks);
  const evidenceStatus = evidenceStatusOf(groups);
  const isRepeated = evidenceStatus === 'repeated-task-evidence';
  const confirmedBand = isRepeated ? repeatedBand(groups) : undefined;
  const observedBand = passedBands(groups).sort((one, other) => other - one)[0];
  const lowestBand = evidenceStatus === 'below-task-range' ? 0 : undefined;
  const practiceBand = isRepeated ? observedBand : lowestBand;
  const labelOf = (band?: number) => (band === undefined ? undefined : bandLabels[domain][band]);
  const mayBeHigher =
    confirmedBand !== undefined && confirmedBand < TOP_BAND && groups.every(({ band }) => band <= confirmedBand);
  return {
    answered: tasks.length,
    ...counts,
    excluded: tasks.length - counts.valid,
    practiceBand,
    practiceLabel: labelOf(practiceBand),
    confirmedBand,
    confirmedLabel: labelOf(confirmedBand),
    observedBand,
    // The report would only say the same thing twice.
    observedLabel: observedBand === practiceBand ? undefined : labelOf(observedBand),
    evidenceStatus,
    evidenceMessage: evidenceMessages[evidenceStatus],
    stopMessage: mayBeHigher ? '本次没有测到更高的难度，你的实际水平可能更高。' : undefined,
    coverageStatus: groups.some(({ substitute }) => substitute) ? 'incomplete-band-coverage' : '',
    ceilingReached: confirmedBand === TOP_BAND,
    groups: [
      { label: '定位题（难度逐题调整）', ...tally(tasksOf(searchSteps(groups))) },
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
  const sound = earlier.findLast((assessment) => eligibleRecommendationResult(assessment.result));
  const fallback = sound && {
    retainedRecommendation: sound,
    retainedRecommendationReason: 'insufficient-current-evidence',
  };
  return { ...result, ...(!eligibleRecommendationResult(result) && fallback) };
};
