// The four stages of a plan, and the two small tasks that a course has in each.

import type { Course } from '../catalogue/course';
import { timeLabel2 } from '../core/values/labels';
import type { StudyMode } from '../core/learning/study_steps';
import { isGeneric, type PlanProfile } from './plan_content';
import {
  planEvidence,
  resolvePlanRecommendation,
  type PlanAssignment,
  type PlanRecommendation,
} from './recommendations';
import type { PlanClip } from './reviewed_clips';
import type { OptionalResult, PlanSupport } from './starting_point';

/**
 * The order here is the order of `TASK_IDS`. Each `id` becomes the first part of two task ids, and
 * notes and ticks are looked up under those, so renaming a stage would leave existing records
 * under keys that are no longer read. `as const` keeps the ids as literal types, from which
 * `StageId` and `TaskId` are derived.
 */
export const PLAN_STAGES = [
  { id: 'prepare', name: '听前准备', caption: '认识本段关键词' },
  { id: 'watch', name: '看懂语境', caption: '完整观看，梳理主旨' },
  { id: 'listen', name: '听清原声', caption: '回听短句，核对细节' },
  { id: 'express', name: '表达复盘', caption: '开口练习，留下收获' },
] as const;

export type PlanStage = (typeof PLAN_STAGES)[number];
export type StageId = PlanStage['id'];
/**
 * Four stages times two numbers allow eight ids, from `prepare-1` to `express-2`.
 */
export type TaskId = `${StageId}-${1 | 2}`;

/**
 * Gives the ids in the order in which the tasks are shown. The return type checks that they fit
 * `TaskId`.
 */
export const taskIdsOf = (stage: StageId): TaskId[] => [`${stage}-1`, `${stage}-2`];

/**
 * All ids in the order of work: `prepare-1`, `prepare-2`, `watch-1` and so on.
 */
export const TASK_IDS = PLAN_STAGES.flatMap(({ id }) => taskIdsOf(id));

/**
 * The optional members are gaps that `recommendedStageTasks` and `stageTasks` fill or leave open:
 * a text set states only what differs from their defaults.
 */
interface TaskText {
  name: string;
  copy: string;
  /** The label of the button that opens the player. */
  action: string;
  /** The placeholder of the note. */
  note: string;
  /**
   * Without its own labels for the note and the tick, a task gets the general ones of the tasks
   * page.
   */
  noteLabel?: string;
  completionLabel?: string;
  answer?: string;
  /** The step in which the player opens. */
  mode?: StudyMode;
  minutes?: number;
  /** The stretch to play; absent for the whole episode. */
  startAt?: number;
  endAt?: number;
}

/**
 * Unlike in a text set, the mode is required here, so whatever builds a task must supply a default
 * for it.
 */
export interface PlanTask extends TaskText {
  id: TaskId;
  mode: StudyMode;
  /** The version of the course that the stretch was cut from. */
  contentVersion?: string;
}

/**
 * As a record over all task ids, a set that lacks one of the eight does not compile.
 */
type TaskSet<Text = TaskText> = Record<TaskId, Text>;

/**
 * The tasks page uses this too, so a range reads the same in the copy and in the line above it.
 */
export const clipRange = (start: number, end: number): string => `${timeLabel2(start)}–${timeLabel2(end)}`;

/**
 * A keyword with `en` "cat" and `zh` "猫" becomes `cat（猫）`, and several are joined by `、`.
 */
const keywordList = ({ keywords }: PlanClip) => keywords.map(({ en, zh }) => `${en}（${zh}）`).join('、');

/**
 * Spread into a task, this narrows playback from the whole clip to the one sentence that is to be
 * repeated.
 */
const echoWindow = ({ echo }: PlanClip) => ({ startAt: echo.start, endAt: echo.end });

/**
 * These texts name no keyword, question or answer, because a generic recommendation has no
 * reviewed ones to draw on. The stretch is not set here either; it comes from the defaults in
 * `recommendedStageTasks`.
 */
const genericTasks = (range: string): TaskSet => ({
  'prepare-1': {
    name: '先看标题与开头',
    copy: `先试 ${range}，记下你想了解的一件事。`,
    action: '观看开头片段',
    note: '我想了解什么？',
  },
  'prepare-2': {
    name: '挑选自己的关键词',
    copy: '有英文字幕时，双击单词查看释义，挑选最多三个想记住的词。没有生词可以继续；没有字幕时先记录听到的词。',
    action: '回看片段找词',
    note: '我想记住哪些词？',
  },
  'watch-1': {
    name: '看懂这一小段',
    copy: `观看 ${range}，先说出谁在做什么或主要讲什么，再按需要查看字幕。`,
    action: '观看并梳理大意',
    note: '这一段主要讲……',
  },
  'watch-2': {
    name: '找一个原文依据',
    copy: '回看刚才的片段，找一句话或一个画面支持自己的理解。这里没有预设答案，请依据原片核对。',
    action: '回看原片核对',
    note: '支持我理解的原句或画面是……',
  },
  'listen-1': {
    name: '先听清一个短句',
    copy: '重听片段，选一个短句暂停后模仿；有字幕时再核对，没有字幕时可再次回听。',
    action: '听片段并暂停练习',
    note: '第一次听到了什么？',
  },
  'listen-2': {
    name: '再听确认一个细节',
    copy: '再次回听，记录这一次新听清的词或细节。没有听清的地方可以留待下次练习。',
    action: '再听这一段',
    note: '这次新听清的是……',
  },
  'express-1': {
    name: '试着表达大意',
    copy: '用自己的话说一个词、一句话或几句话，表达本段内容。这是自由练习，不会生成发音评分。',
    action: '回看并复述',
    note: '我的复述是……',
  },
  'express-2': {
    name: '留下本次收获',
    copy: '记录一个可以用在自己生活里的表达，再决定继续看本期还是换一个节目。',
    action: '回看并整理收获',
    note: '我想在……的时候使用……',
  },
});

/**
 * Shared by the accompanied tasks, and the source of the `note` that their own set leaves out. Its
 * one minute replaces the default of two.
 */
const withAdult = {
  minutes: 1,
  note: '可由家长记下孩子的发现，不必填写。',
  noteLabel: '家长记录（选填）',
  completionLabel: '亲子练习已完成',
};

/**
 * The type omits `note`, so the result is complete only once `withAdult` is merged in.
 * `parentSupport` is optional in a clip and falls back to an empty text, which keeps "undefined"
 * out of the copy. The sentence must be inserted exactly as `echo.en`, because the tasks page
 * searches the copy for it.
 */
const accompaniedTasks = (clip: PlanClip, range: string): TaskSet<Omit<TaskText, 'note'>> => {
  const { question, answer, echo, parentSupport = '' } = clip;
  return {
    'prepare-1': {
      name: '和家长认一认',
      copy: `家长读出 ${keywordList(clip)}，和孩子在 ${range} 的画面里找一找。可以指认，不要求认字。`,
      action: '一起看画面',
    },
    'prepare-2': { name: '听听要找什么', copy: question, action: '带着问题一起看' },
    'watch-1': { name: '一起看这一段', copy: parentSupport, action: '一起观看短片' },
    'watch-2': { name: '指一指，说一说', copy: question, answer, action: '回看并找答案' },
    'listen-1': {
      name: '一起听一句',
      copy: `听原声：${echo.en} 家长可以先陪孩子听一遍。`,
      action: '听这一句',
      ...echoWindow(clip),
    },
    'listen-2': { name: '再听认一认', copy: question, answer, action: '再听这一段' },
    'express-1': {
      name: '试着说一个词',
      copy: `${parentSupport} 愿意时再跟一句：${echo.en}`,
      action: '听原声，试着说',
      ...echoWindow(clip),
    },
    'express-2': {
      name: '和家长聊一聊',
      copy: `${question} 指画面或说一个词就可以，由家长记录孩子自己的反应。`,
      answer,
      action: '一起回看',
    },
  };
};

const supportHints: Record<PlanSupport, string> = {
  guided: '先看画面和双语字幕，听清一个词也算进步。',
  subtitles: '先看英文字幕，需要时核对译文。',
  'first-listen': '先听原声抓大意，再打开字幕核对。',
};

/**
 * Tasks that state no minutes keep the default of two: `prepare-2` takes one and `watch-1` three.
 * `support` changes only the hint in `watch-1`. Where the copy quotes the sentence, it must be
 * `echo.en` unaltered, since the tasks page finds it by its text.
 */
const reviewedTasks = (clip: PlanClip, range: string, support: PlanSupport): TaskSet => {
  const { question, answer, echo } = clip;
  return {
    'prepare-1': {
      name: '认识本段关键词',
      copy: `先认识 ${keywordList(clip)}。打开 ${range}，在字幕中找到这些词。`,
      action: '看关键词所在片段',
      note: '我认识了哪些词？',
    },
    'prepare-2': { name: '带着一个问题看', copy: question, minutes: 1, action: '带着问题观看', note: '我猜这段会讲……' },
    'watch-1': {
      name: '看懂这一小段',
      copy: `观看 ${range}。${supportHints[support]}`,
      minutes: 3,
      action: '开始本段观看',
      note: '用自己的话说说这段内容。',
    },
    'watch-2': { name: '核对理解', copy: question, answer, action: '回看原文核对', note: '我的回答是……' },
    'listen-1': {
      name: '听清这一句',
      copy: `先听原声，再核对：${echo.en}`,
      action: '听这一句原声',
      note: '第一次听到了什么？',
      ...echoWindow(clip),
    },
    'listen-2': {
      name: '再听并确认细节',
      copy: `回听 ${range}，回答：${question}`,
      answer,
      action: '再听本段',
      note: '这次听清的词或细节是……',
    },
    'express-1': {
      name: '模仿一句原声',
      copy: `听一句、暂停后说一句：${echo.en}（${echo.zh}）`,
      action: '听原声并模仿',
      note: '这句表达，我可以怎样使用？',
      ...echoWindow(clip),
    },
    'express-2': {
      name: '说说本段收获',
      copy: `${question} 试着用一个词、一句话或几句话作答；口语与写作是自由练习，不据此增加测评分数。`,
      action: '回看并复述',
      note: '我的复述或新发现……',
    },
  };
};

/**
 * No task here has a stretch or minutes, so the player gets no bounds and the tasks page leaves
 * out the line with the range. Five tasks name a study step of their own; the others fall back to
 * `watch`.
 */
const wholeEpisodeTasks = (advice: ReturnType<typeof planEvidence>): TaskSet => ({
  'prepare-1': {
    name: '先看标题和开头',
    copy: '打开本期，先看标题与开头约半分钟，记下你想了解的一件事。',
    action: '打开本期',
    note: '我想了解什么？',
  },
  'prepare-2': {
    name: '再积累关键词',
    copy: '回到视频，双击英文单词查看释义，挑选最多三个生词加入单词本。没有生词也可以直接继续。',
    action: '找关键词',
    note: '这次想记住哪些词？',
  },
  'watch-1': { name: '第一遍看完整内容', copy: advice.listening, action: '观看本期', note: '我看到了什么？' },
  'watch-2': {
    name: '第二遍梳理主旨',
    copy: advice.reading,
    mode: 'understand',
    action: '梳理主旨',
    note: '用一句话说说本期内容。',
  },
  'listen-1': {
    name: '选三个短句回听',
    copy: '打开原声，选三个没有听清的短句逐句回听。有字幕时先听后看；没有字幕时可重复播放一小段。',
    mode: 'listen',
    action: '开始精听',
    note: '哪些词或短句没有听清？',
  },
  'listen-2': {
    name: '核对一个细节',
    copy: '试着写下一个听到的短句，再核对原文。课程没有听写配套时，可在下方记录并回看核对。',
    mode: 'write',
    action: '进入听写',
    note: '我听到的是……',
  },
  'express-1': {
    name: '跟着原声说一句',
    copy: '选择一个短句听示范、录音跟读并回放；发音反馈以本期实际提供的功能为准。',
    mode: 'read',
    action: '开始跟读',
    note: '我想再练习的表达是……',
  },
  'express-2': {
    name: '留下本期收获',
    copy: advice.goal,
    mode: 'think',
    action: '思考与复述',
    note: '这期的收获，下次想怎么用？',
  },
});

/** An opening has no texts for a parent, so its tasks are the same at any age. */
const clipTask = (id: TaskId, recommendation: PlanRecommendation): TaskText => {
  // The range always covers the whole clip, even for tasks that play only the sentence. The
  // generic case has to be settled first, as the narrowed type then gives access to `review` and
  // the full clip.
  const range = clipRange(recommendation.clip.start, recommendation.clip.end);
  if (isGeneric(recommendation)) return genericTasks(range)[id];
  const { review, clip, support } = recommendation;
  return review.adultAccompanimentRequired
    ? { ...withAdult, ...accompaniedTasks(clip, range)[id] }
    : reviewedTasks(clip, range, support)[id];
};

/**
 * Later spreads win: defaults first, then the task's own texts, then the id. For a clip from 30 to
 * 90 with its sentence from 42 to 46, `listen-1` plays 42 to 46, while `listen-2` sets no bounds
 * and plays 30 to 90.
 */
const recommendedStageTasks = (stage: StageId, course: Course, recommendation: PlanRecommendation): PlanTask[] => {
  const { start: startAt, end: endAt } = recommendation.clip;
  const common = { mode: 'watch', minutes: 2, startAt, endAt, contentVersion: course.contentVersion } as const;
  return taskIdsOf(stage).map((id) => ({ ...common, ...clipTask(id, recommendation), id }));
};

/** The tasks use the recommended clip, or the whole episode if that clip can no longer be practised. */
export const stageTasks = (
  stage: StageId,
  course: Course,
  result: OptionalResult,
  profile?: PlanProfile,
  assignment?: PlanAssignment,
): PlanTask[] => {
  // The assignment is resolved again on each call, so a recommendation that no longer resolves
  // turns into whole-episode tasks. The task ids stay the same, and notes and ticks therefore
  // still find their task.
  const recommendation = resolvePlanRecommendation(course, assignment, profile);
  if (recommendation) return recommendedStageTasks(stage, course, recommendation);
  const tasks = wholeEpisodeTasks(planEvidence(result, profile));
  // The default mode comes first so that a task's own mode, such as `listen`, replaces it.
  return taskIdsOf(stage).map((id) => ({ mode: 'watch', ...tasks[id], id }));
};
