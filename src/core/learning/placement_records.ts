// The result of a listening placement and the personal plan that is made from it, and their readers. A record keeps
// the members that no reader knows, because it is stored and uploaded again.

import { asList, asNumber, asRecord, asText, asTexts, isRecord, type JsonRecord } from '../values/outside';
import { listOf, number, text, type Reader } from '../values/readers';
import { isPersonalLearningPlan } from './personal_plan';

export const LISTENING_LEVELS = ['A2', 'A2+', 'B1', 'B1+', 'B2', 'B2+', 'C1'] as const;

export type ListeningLevel = (typeof LISTENING_LEVELS)[number];

export interface PlacementSkill {
  id: string;
  label: string;
  /** From 0 to 100, like every score. */
  score: number;
}

interface PlacedLevel {
  level: string;
  levelLabel: string;
  /** The stage on the scale of China's Standards of English. */
  cseReference: string;
  score: number;
  /** Per cent. */
  confidence: number;
}

export interface PlacementResult extends PlacedLevel {
  firstPass: { score: number; correct: number; total: number };
  /** `recovered` counts the items that were wrong after one hearing and right after two. */
  secondPass: { gain: number; recovered: number };
  /** A result without skills is good for no plan. */
  skills?: PlacementSkill[];
  strongest: PlacementSkill[];
  weakest: PlacementSkill[];
  recommendation: { title: string; pathId: string };
  learningStart: string;
  /** ISO text. A plan names its result by this time. */
  completedAt: string;
  bankVersion: string;
}

export interface PersonalCourseAssignment {
  /** From 1. */
  index: number;
  courseId: string;
  zone: string;
  zoneLabel: string;
  difficulty: number;
  estimatedMinutes: number;
  splitDays: number;
  reason: string;
}

export interface PlanFeedbackEntry {
  courseId: string;
  feedback: string;
  at: string;
  /** Empty when none was found. */
  replacementCourseId: string;
}

export interface PersonalLearningPlan extends PlacedLevel {
  schemaVersion: number;
  /** "v3-verified-only" on a plan of reviewed courses. The next two members come with it. */
  eligibilityPolicy?: string;
  /** "insufficient" when no course qualified. */
  candidateStatus?: string;
  revision?: number;
  planVersion: string;
  createdAt: string;
  updatedAt: string;
  nextReviewAt: string;
  placementCompletedAt: string;
  goal: string;
  goalLabel: string;
  interest: string;
  interestLabel: string;
  dailyMinutes: number;
  daysPerWeek: number;
  durationWeeks: number;
  pathId: string;
  pathTitle: string;
  tone: string;
  focusSkills: PlacementSkill[];
  profileSkills?: PlacementSkill[];
  /** In the order in which they are to be learned. */
  courseIds: string[];
  /** One for each of `courseIds`, in the same order. A plan of the first schema may have gaps. */
  courseAssignments: (PersonalCourseAssignment | null)[];
  excludedCourseIds: string[];
  /** Newest first. */
  feedbackHistory: PlanFeedbackEntry[];
  routine: { label: string; minutes: number }[];
  phases: { index: number; title: string; description: string }[];
  summary: string;
  generationNote: string;
  disclaimer: string;
}

/** The named members as texts and as numbers; one that is missing or odd becomes empty or 0. */
const membersOf = <Text extends string, Count extends string = never>(
  value: unknown,
  textNames: Text[],
  numberNames: Count[] = [],
) => {
  const record = asRecord(value);
  return {
    ...record,
    ...Object.fromEntries(textNames.map((name) => [name, asText(record[name])])),
    ...Object.fromEntries(numberNames.map((name) => [name, asNumber(record[name])])),
  } as Record<Text, string> & Record<Count, number>;
};

const rowsOf = <Row>(value: unknown, read: (row: JsonRecord) => Row): Row[] => asList(value).filter(isRecord).map(read);

const readSkills = listOf((skill) => (isRecord(skill) ? membersOf(skill, ['id', 'label'], ['score']) : undefined));

const levelTexts = ['level', 'levelLabel', 'cseReference'] as const;
const levelNumbers = ['score', 'confidence'] as const;

export const readPlacementResult: Reader<PlacementResult> = (result) => {
  if (!isRecord(result)) return undefined;
  return {
    ...membersOf(result, [...levelTexts, 'learningStart', 'completedAt', 'bankVersion'], [...levelNumbers]),
    firstPass: membersOf(result.firstPass, [], ['score', 'correct', 'total']),
    secondPass: membersOf(result.secondPass, [], ['gain', 'recovered']),
    skills: readSkills(result.skills),
    strongest: readSkills(result.strongest) ?? [],
    weakest: readSkills(result.weakest) ?? [],
    recommendation: membersOf(result.recommendation, ['title', 'pathId']),
  };
};

const readAssignment = (row: unknown): PersonalCourseAssignment | null =>
  isRecord(row)
    ? membersOf(
        row,
        ['courseId', 'zone', 'zoneLabel', 'reason'],
        ['index', 'difficulty', 'estimatedMinutes', 'splitDays'],
      )
    : null;

export const readExcludedIds = (ids: unknown): string[] => [
  ...new Set(asTexts(asList(ids).map((id) => (typeof id === 'number' ? String(id) : id)))),
];

export const readFeedbackHistory = (entries: unknown): PlanFeedbackEntry[] =>
  rowsOf(entries, (entry) => membersOf(entry, ['courseId', 'feedback', 'at', 'replacementCourseId']));

const planTimes = ['createdAt', 'updatedAt', 'nextReviewAt', 'placementCompletedAt'] as const;
const planChoices = ['goal', 'goalLabel', 'interest', 'interestLabel', 'pathId', 'pathTitle', 'tone'] as const;

export const readPersonalPlan: Reader<PersonalLearningPlan> = (plan) => {
  if (!isPersonalLearningPlan(plan)) return undefined;
  const courseIds = asTexts(plan.courseIds);
  return {
    ...membersOf(
      plan,
      ['planVersion', ...planTimes, ...levelTexts, ...planChoices, 'summary', 'generationNote', 'disclaimer'],
      ['schemaVersion', ...levelNumbers, 'dailyMinutes', 'daysPerWeek', 'durationWeeks'],
    ),
    eligibilityPolicy: text(plan.eligibilityPolicy),
    candidateStatus: text(plan.candidateStatus),
    revision: number(plan.revision),
    // Older versions also named skills without a mistake.
    focusSkills: (readSkills(plan.focusSkills) ?? []).filter(({ score }) => score < 100),
    profileSkills: readSkills(plan.profileSkills),
    courseIds,
    courseAssignments: asList(plan.courseAssignments).map(readAssignment),
    // Older versions also noted a course for which they had found no replacement, and which stayed in the plan.
    excludedCourseIds: readExcludedIds(plan.excludedCourseIds).filter((id) => !courseIds.includes(id)),
    feedbackHistory: readFeedbackHistory(plan.feedbackHistory),
    routine: rowsOf(plan.routine, (step) => membersOf(step, ['label'], ['minutes'])),
    phases: rowsOf(plan.phases, (phase) => membersOf(phase, ['title', 'description'], ['index'])),
  };
};

export const isPlanOf = (plan: PersonalLearningPlan | undefined, result: PlacementResult | null | undefined): boolean =>
  plan !== undefined && plan.placementCompletedAt === result?.completedAt;
