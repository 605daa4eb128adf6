// The result of a placement, the choices for a plan, and the plan that was made.

import { twoDigits } from '../../core/values/labels';
import {
  LISTENING_LEVELS,
  type PersonalLearningPlan,
  type PlacementResult,
  type PlacementSkill,
} from '../../core/learning/placement_records';
import { html, type Markup } from '../../core/markup';
import {
  PERSONAL_PLAN_GOALS,
  PERSONAL_PLAN_INTERESTS,
  PERSONAL_PLAN_TIMES,
  type RawPreferences,
} from '../../plans/personal/preferences';
import { PLAN_NOT_SAVED } from '../../plans/plan_storage';
import { actionButton, barFill, icon, linkButton, onward, pageShell } from './frame';

/**
 * The whole state from which the result page is drawn. The preferences may already differ from
 * those behind the plan, because a choice changes them at once and the plan only when it is
 * generated again.
 */
export interface Outcome {
  result: PlacementResult;
  plan: PersonalLearningPlan | undefined;
  preferences: RawPreferences;
  /** The device had no room for the plan that is shown. */
  unsaved?: boolean;
}

interface PreferenceGroup {
  /**
   * Serves both as the key into the preferences and as the data attribute by which a click finds
   * its group again.
   */
  field: keyof RawPreferences;
  title: string;
  choices: readonly { id: string; label: string; detail?: string }[];
}

/**
 * The order here gives the numbers shown beside the titles, 01 to 03. The start card speaks of 3
 * choices in fixed text, so a group added or removed here has to be matched there.
 */
export const preferenceGroups: PreferenceGroup[] = [
  { field: 'goal', title: '主要学习目标', choices: PERSONAL_PLAN_GOALS },
  { field: 'dailyTime', title: '每天可用时间', choices: PERSONAL_PLAN_TIMES },
  { field: 'interest', title: '喜欢的内容', choices: PERSONAL_PLAN_INTERESTS },
];

/** Each row has the lowest score that earns its word. */
const skillBands = [
  [78, '优势'],
  [58, '稳定'],
  [38, '需加强'],
] as const;

const namesOf = (skills: PlacementSkill[]): string => skills.map(({ label }) => label).join('、');

/**
 * The comparison is exact. A level that is not in the list leaves the whole rail without an active
 * step.
 */
const levelRail = (reached: string): Markup[] =>
  LISTENING_LEVELS.map((level) => html`<li class="${level === reached && 'is-active'}">${level}</li>`);

const levelPanel = ({ level, levelLabel, cseReference, confidence }: PlacementResult): Markup => html`
  <section class="lp-level">
    <div class="lp-level-mark"><p>本次听力起点参考</p><strong>${level}</strong><span>${levelLabel}</span></div>
    <div class="lp-level-copy">
      <p class="lp-kicker">PLACEMENT COMPLETE</p>
      <h1>从这里开始，<br />每一步都有依据。</h1>
      <ol class="lp-rail">${levelRail(level)}</ol>
      <p>${cseReference} · 置信度 ${confidence}%</p>
    </div>
  </section>`;

/**
 * Score, counts and gain come from the result, but the weights of 88% and 12% are fixed text. A
 * change of the scoring does not reach them by itself.
 */
const scoreCards = ({ firstPass, secondPass: { gain, recovered } }: PlacementResult): Markup => {
  const recovery =
    recovered > 0
      ? `有 ${recovered} 题在二遍恢复，说明你能通过复听快速补全信息。`
      : '本次没有出现“首遍未对、二遍恢复”的题目；建议后续用真实课程继续积累证据。';
  return html`
    <section class="lp-scores">
      <article>
        <h2>首次播放</h2>
        <p class="lp-score"><strong>${firstPass.score}</strong> / 100</p>
        <p>${firstPass.correct}/${firstPass.total} 题首遍识别正确。此项是定级的主要依据。</p>
      </article>
      <article>
        <h2>二次播放恢复</h2>
        <p class="lp-score"><strong>+${gain}</strong> 支持分</p>
        <p>${recovery}</p>
      </article>
      <article>
        <h2>定级规则</h2>
        <p class="lp-score"><strong>88<small>%</small></strong> 首遍权重</p>
        <p>二遍支持表现占 12%，只做微调，不让反复播放掩盖首听水平。</p>
      </article>
    </section>`;
};

/**
 * The word comes from the first band whose least score is reached, so the bands must stay in
 * falling order. A score of 60 misses 78 and meets 58, which gives the second word; 37 meets none
 * and gets the fallback.
 */
const skillBar = ({ label, score }: PlacementSkill): Markup => html`
  <div class="lp-skill">
    <span>${label}</span><b>${score}</b>
    <div class="lp-bar">${barFill(score)}</div>
    <small>${skillBands.find(([least]) => score >= least)?.[1] ?? '优先补齐'}</small>
  </div>`;

/**
 * A result may come without skills, and then no bars are drawn. An empty list of strongest skills
 * yields an empty string and so the placeholder, while an empty list of weakest ones drops that
 * half of the line.
 */
const skillProfile = ({ skills = [], strongest, weakest }: PlacementResult): Markup => html`
  <section class="lp-skills">
    <p class="lp-kicker">ABILITY PROFILE</p>
    <h2>六维听力画像</h2>
    <p>优势：${namesOf(strongest) || '暂无'}${weakest.length > 0 && ` · 优先补齐：${namesOf(weakest)}`}</p>
    ${skills.map(skillBar)}
  </section>`;

/**
 * The two data attributes are what the preference action of the screen reads back, so their names
 * and the ids must agree with it.
 */
const preferenceOptions = ({ field, choices }: PreferenceGroup, preferences: RawPreferences): Markup[] =>
  choices.map(({ id, label, detail }) => {
    // Spelled out as a string for aria-pressed, which needs the word "false" on the choices that
    // are not pressed. Choices whose id equals no stored preference all stay unpressed.
    const selected = preferences[field] === id;
    return html`
      <button type="button" class="lp-choice ${selected && 'is-selected'}" data-action="preference"
        data-preference-field="${field}" data-preference-value="${id}" aria-pressed="${String(selected)}">
        <strong>${label}</strong>${detail && html`<small>${detail}</small>`}
      </button>`;
  });

/**
 * The heading asks whether the plan has courses, the button only whether there is a plan. After a
 * plan without courses the heading therefore still speaks of waiting for material, while the
 * button already offers an update.
 */
const personalizeCard = ({ plan, preferences }: Outcome): Markup => {
  const groups = preferenceGroups.map(
    (group, place) => html`
      <fieldset>
        <legend><b>${twoDigits(place + 1)}</b>${group.title}</legend>
        <div class="lp-choices">${preferenceOptions(group, preferences)}</div>
      </fieldset>`,
  );
  return html`
    <section class="lp-personalize" id="personalize-plan">
      <p class="lp-kicker">我的学习偏好</p>
      <h2>${plan?.courseIds.length ? '调整下一步学习安排' : '记录偏好，等待合适素材'}</h2>
      <p>目标、时间和兴趣用于选材；适龄、授权和学习配套审核通过后，才会加入真实素材计划。</p>
      ${groups}
      ${actionButton('generate-plan', onward(plan ? '按新选择更新计划' : '生成我的学习计划'), { plain: Boolean(plan) })}
    </section>`;
};

/**
 * Carries the same id as the card of a full plan, so the scroll after generating finds its goal
 * even when no course was matched.
 */
const shortageCard = (): Markup => html`
  <section class="lp-plan" id="generated-plan">
    <div>
      <h2>暂时没有更多合适素材</h2>
      <p>当前没有通过适龄、授权和配套审核的候选内容。测评与偏好已保留，不会放宽条件凑出计划。</p>
    </div>
    <aside>
      ${linkButton('./#library', '自由浏览节目', { plain: true })}${linkButton('./#learning', '去复习', { plain: true })}
    </aside>
  </section>`;

/**
 * Shown before any plan exists, hence without the id of a generated plan. Its link leads to the
 * card of preferences by that card's id.
 */
const startCard = ({ recommendation, learningStart }: PlacementResult): Markup => html`
  <section class="lp-plan">
    <div><p class="lp-kicker">PERSONAL START</p><h2>${recommendation.title}</h2><p>${learningStart}</p></div>
    <aside>
      <strong>先完成上面的 3 个选择</strong>
      <p>我们会把测试结果、你的目标、时间和内容偏好组合成一套真正可执行的学习计划。</p>
      ${linkButton('#personalize-plan', onward('开始定制'), { plain: true })}
    </aside>
  </section>`;

/**
 * The order of the checks matters: without a plan there are no course ids to count, and with none
 * of them the full card would announce a match of 0 courses.
 */
const personalPlanCard = ({ result, plan, unsaved }: Outcome): Markup => {
  if (!plan) return startCard(result);
  if (plan.courseIds.length === 0) return shortageCard();
  // Empty when the plan has no focus skills, and then the line about them is left out below.
  const focus = namesOf(plan.focusSkills);
  return html`
    <section class="lp-plan" id="generated-plan">
      <div>
        <p class="lp-kicker">YOUR PERSONAL PLAN</p>
        <h2>${plan.pathTitle}</h2>
        <p>${plan.summary}</p>
        <ul><li>${plan.level} 起点</li><li>${plan.goalLabel}</li><li>${plan.interestLabel}</li></ul>
      </div>
      <aside>
        <strong>${plan.durationWeeks} 周第一阶段 · 已匹配 ${plan.courseIds.length} 课</strong>
        <p>每周 ${plan.daysPerWeek} 天 · 每天约 ${plan.dailyMinutes} 分钟${focus && html`<br />优先补齐：${focus}`}</p>
        ${unsaved && html`<p role="alert">${PLAN_NOT_SAVED}</p>`}
        ${linkButton('./#my-plan', onward('查看我的学习计划'))}
      </aside>
    </section>`;
};

const closing = (): Markup => html`
  <section class="lp-review">
    ${icon('spark')}
    <h2>复习与阶段复测分开记录</h2>
    <p>重复练习帮助巩固，但不直接证明独立首听能力提高。需要重新了解起点时再做阶段复测；不同题包和重复旧题的结果应分别看待，不依据少量练习自动升档。</p>
  </section>
  <p class="lp-fine">CSE 对照是学习阶段参考，不是官方等级认证。IELTS 仅作为训练材料与技能方向参考；本测试不提供雅思分数预测。</p>
  <div class="lp-actions">
    ${actionButton('restart', '重新测试', { plain: true })}${linkButton('./#home', onward('回到学习首页'), { plain: true })}
  </div>`;

/**
 * The choices stand above the plan, which is what the start card means by the choices "above". The
 * nested list of findings is passed on as it is, as one entry beside the cards.
 */
export const resultView = (outcome: Outcome): Markup => {
  const { result } = outcome;
  const findings = [levelPanel(result), scoreCards(result), skillProfile(result)];
  return pageShell([findings, personalizeCard(outcome), personalPlanCard(outcome), closing()], 'result');
};
