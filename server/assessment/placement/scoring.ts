// Finds the level for the answers of a placement. For each level, the pattern of right and wrong answers is more or
// less likely. The level with the highest likelihood is the result, and its share of the sum is the confidence.

import { BANK_VERSION } from '../../../src/assessment/placement/bank';
import {
  LISTENING_LEVELS,
  type ListeningLevel,
  type PlacementResult,
  type PlacementSkill,
} from '../../../src/core/learning/placement_records';
import { clamp, sum } from '../../../src/core/values/numbers';
import { weakestSkills, type SkillId } from '../../../src/plans/personal/course_fit';
import { PATHS, type PlanPathId } from '../../../src/plans/personal/preferences';
import { boundaryItems, type PlacementItem } from './bank';

/** Whether the answer was right after the first hearing, and whether it was in the end. */
export interface Outcome {
  item: PlacementItem;
  first: boolean;
  final: boolean;
}

const FIRST_PASS_WEIGHT = 0.88;

/** The chances of a right answer, from two levels below the item's (a guess) to one level above it. */
const chances = [0.25, 0.4, 0.8, 0.95];

const skillLabels: Record<SkillId, string> = {
  mainIdea: '主旨理解',
  detail: '细节捕捉',
  phoneticDecoding: '语音辨识',
  viewpointRelations: '观点与关系',
  informationExtraction: '信息提取',
  accentRate: '口音与语速',
};

const levelTexts: Record<ListeningLevel, [label: string, cse: string, path: PlanPathId, start: string]> = {
  A2: [
    '从简短清晰的日常对话起步',
    '3 级及以下',
    'bbc-listening-habit',
    '从慢速、有字幕的短对话开始，先听出时间、地点和人物。',
  ],
  'A2+': [
    '能抓住日常对话与通知的要点',
    '3–4 级',
    'bbc-listening-habit',
    '用生活话题的短节目练习，先听大意，再逐句跟读。',
  ],
  B1: ['能听懂熟悉话题的主要内容', '4 级', 'news-confidence', '从有字幕的短新闻开始，先稳定首遍主旨，再补数字和地名。'],
  'B1+': ['稳定理解日常与新闻主旨', '4–5 级', 'news-confidence', '首遍不看字幕听短新闻，留意原因、转折和结果。'],
  B2: ['能跟上自然语速，听出说话人的态度', '5–6 级', 'science-ideas', '多听科普和访谈，听完用两三句话复述观点与依据。'],
  'B2+': ['能分清多人讨论中的不同立场', '6–7 级', 'science-ideas', '选择信息密集的讲解和讨论，边听边记下各方的理由。'],
  C1: ['能理解抽象论述与言外之意', '7–8 级', 'people-culture', '挑战不同口音的深度原声，留意语气、暗示和论证方式。'],
};

const rankOf = ({ level }: PlacementItem) => LISTENING_LEVELS.indexOf(level);

const creditOf = ({ first, final }: Outcome) =>
  FIRST_PASS_WEIGHT * Number(first) + (1 - FIRST_PASS_WEIGHT) * Number(final);

const likelihoodAt = (rank: number, outcomes: Outcome[]) =>
  outcomes.reduce((product, outcome) => {
    const chance = chances[clamp(rank - rankOf(outcome.item) + 2, 0, chances.length - 1)]!;
    return product * chance ** creditOf(outcome) * (1 - chance) ** (1 - creditOf(outcome));
  }, 1);

/** Sorted, the likeliest level first. */
const weighLevels = (outcomes: Outcome[]) =>
  LISTENING_LEVELS.map((level, rank) => ({ level, rank, likelihood: likelihoodAt(rank, outcomes) })).sort(
    (one, other) => other.likelihood - one.likelihood,
  );

/** Two more items if a second level is at least half as likely as the first, and otherwise none. */
export const chooseBoundaryItems = (outcomes: Outcome[]): PlacementItem[] => {
  const [best, rival] = weighLevels(outcomes);
  if (rival!.likelihood < best!.likelihood / 2) return [];
  const distance = (item: PlacementItem) => Math.abs(rankOf(item) - (best!.rank + rival!.rank) / 2);
  const nearest = boundaryItems.toSorted((one, other) => distance(one) - distance(other)).slice(0, 2);
  return boundaryItems.filter((item) => nearest.includes(item));
};

const perCent = (part: number, whole: number) => Math.round((100 * part) / whole);

const skillProfile = (outcomes: Outcome[]): PlacementSkill[] =>
  (Object.keys(skillLabels) as SkillId[]).map((id) => {
    const weightOf = ({ item }: Outcome) => item.skillWeights[id] ?? 0;
    const earned = sum(outcomes.map((outcome) => weightOf(outcome) * creditOf(outcome)));
    return { id, label: skillLabels[id], score: perCent(earned, sum(outcomes.map(weightOf))) };
  });

export const scorePlacement = (outcomes: Outcome[], now: number): PlacementResult => {
  const levels = weighLevels(outcomes);
  const { level, likelihood } = levels[0]!;
  const [levelLabel, cse, pathId, learningStart] = levelTexts[level];
  const total = outcomes.length;
  const correct = outcomes.filter(({ first }) => first).length;
  const recovered = outcomes.filter(({ first, final }) => !first && final).length;
  const skills = skillProfile(outcomes);
  const weakest = weakestSkills(skills);
  // A skill with more wrong than right answers is no strength.
  const strong = skills.filter((skill) => skill.score > 50 && !weakest.includes(skill));
  return {
    level,
    levelLabel,
    cseReference: `CSE ${cse}参考`,
    confidence: perCent(likelihood, sum(levels.map((other) => other.likelihood))),
    score: perCent(sum(outcomes.map(creditOf)), total),
    firstPass: { score: perCent(correct, total), correct, total },
    secondPass: { gain: perCent((1 - FIRST_PASS_WEIGHT) * recovered, total), recovered },
    skills,
    strongest: strong.sort((one, other) => other.score - one.score).slice(0, 2),
    weakest,
    recommendation: { title: PATHS[pathId].title, pathId },
    learningStart,
    completedAt: new Date(now).toISOString(),
    bankVersion: BANK_VERSION,
  };
};
