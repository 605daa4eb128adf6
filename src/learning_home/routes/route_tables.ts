// The nine learning routes: five by level and four by scene.

import { deepFreeze } from '../../core/values/frozen';
import { hasKey } from '../../core/values/outside';

export type RouteKind = 'level' | 'scene';

/**
 * Kind and id together identify a route: they are part of the key of its saved list and of the
 * attributes on its buttons. Changing either one leaves the learner's saved list behind under the
 * old key.
 */
export interface RouteDefinition {
  kind: RouteKind;
  id: string;
  title: string;
  description: string;
  /** A level's place among the five, from 0. */
  index?: number;
  /** A scene's method in one line. */
  focus?: string;
  /** Chooses a scene's picture. */
  tone?: 'mint' | 'blue' | 'pink' | 'apricot';
}

/**
 * The order of this array is data: index comes from it, and with it the number on each card. A
 * level put in first would shift all the others by one.
 */
export const LEVEL_ROUTES: readonly RouteDefinition[] = deepFreeze(
  [
    { id: 'starter', title: '起步', description: '借助画面和字幕，从清晰短句与熟悉话题开始。' },
    { id: 'foundation', title: '基础', description: '练习短新闻与生活对话，听出人物、时间和主要事实。' },
    { id: 'progress', title: '进阶', description: '用新闻和科普练习细节、连读，以及事情的先后关系。' },
    { id: 'summit', title: '高阶', description: '借助纪录片和深度话题，梳理长句、观点和信息结构。' },
    { id: 'challenge', title: '挑战', description: '挑战复杂议题与高信息量原声，用自己的话概括与回应。' },
  ].map((level, index): RouteDefinition => ({ ...level, kind: 'level', index })),
);

/**
 * Each id here that has an older name must stay equal to its value in oldSceneIds, or the older
 * name stops leading anywhere.
 */
const SCENE_ROUTES: readonly RouteDefinition[] = deepFreeze<RouteDefinition[]>([
  {
    kind: 'scene',
    id: 'everyday-listening-foundation',
    title: '日常听力与跟读起步',
    description: '从生活对话和英语故事开始，练习关键词、常用表达与跟读。',
    focus: '先听大意 → 精听短句 → 跟读表达',
    tone: 'mint',
  },
  {
    kind: 'scene',
    id: 'global-news-ielts-bridge',
    title: '世界新闻与雅思听力桥接',
    description: '用真实新闻练习事实、数字、因果与笔记，为听说话题积累素材。',
    focus: '听清事实 → 记录关键信息 → 复述新闻',
    tone: 'blue',
  },
  {
    kind: 'scene',
    id: 'science-explainer-lab',
    title: '科学英语解释力训练',
    description: '通过科普与自然内容，学习定义、过程、原因和证据的表达。',
    focus: '理解概念 → 梳理因果 → 解释现象',
    tone: 'pink',
  },
  {
    kind: 'scene',
    id: 'workplace-and-perspectives',
    title: '职场沟通与观点表达',
    description: '从职场场景到商业与社会话题，练习提问、反馈和观点表达。',
    focus: '积累职场表达 → 理解观点 → 说明理由',
    tone: 'apricot',
  },
]);

/** The older ids, under which built-in paths and stored plans still name the scenes. */
const oldSceneIds = {
  'bbc-listening-habit': 'everyday-listening-foundation',
  'news-confidence': 'global-news-ielts-bridge',
  'science-ideas': 'science-explainer-lab',
  'people-culture': 'workplace-and-perspectives',
};

/**
 * Whatever is not 'level' gets the scenes, even an empty or unknown kind. It is the id that then
 * fails to match.
 */
export const routesOfKind = (kind: string): readonly RouteDefinition[] =>
  kind === 'level' ? LEVEL_ROUTES : SCENE_ROUTES;

/**
 * The own-key test keeps words such as 'constructor' from finding a member that every object
 * inherits. Ids that are not in the table pass through unchanged.
 */
export const currentPathId = (id: string): string => (hasKey(oldSceneIds, id) ? oldSceneIds[id] : id);

/**
 * The defaults let callers pass dataset values that may be undefined. Old ids are translated for
 * levels too, where the resulting scene id matches nothing.
 */
export const routeDefinition = (kind = '', id = ''): RouteDefinition | undefined =>
  routesOfKind(kind).find((route) => route.id === currentPathId(id));
