// The way into the short experience in the legacy interface: a goal, a length, and the button that picks the course.

import { suitsAge } from '../../catalogue/eligibility';
import type { ClickRule } from '../../core/clicks';
import { partOf } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import { go } from '../../core/routing/router';
import { state, type AppState } from '../../core/state';
import { EXPERIENCE_GOALS, normalizeExperience, selectExperienceCourse } from '../model/short_experience';
import { action, button, notice } from './frame';

const goalChoices = Object.entries(EXPERIENCE_GOALS).map(([value, { label }]) => ({ value, label }));
const minuteChoices = ['5', '10', '20'].map((value) => ({ value, label: `${value} 分钟` }));

const choiceGroup = (question: string, name: string, choices: typeof goalChoices, chosen: string): Markup => html`
  <fieldset class="learning-upgrade-choice">
    <legend>${question}</legend>
    ${choices.map(
      ({ value, label }) => html`
        <label><input type="radio" name="${name}" value="${value}" ${value === chosen && 'checked'}><span>${label}</span></label>`,
    )}
  </fieldset>`;

export const learningUpgradeRenderExperience = (preferences: AppState['experiencePreferences']): Markup => {
  const { goal, minutes } = normalizeExperience(preferences);
  return html`
    <header class="learning-upgrade-hero">
      <small>找到适合自己的起点</small>
      <h1>先试一小段，再安排计划</h1>
      <p>还不确定水平？可以先体验。短体验不等于完整能力测评。</p>
    </header>
    ${choiceGroup('你想重点练什么？', 'experience-goal', goalChoices, goal)}
    ${choiceGroup('今天愿意花多久？', 'experience-minutes', minuteChoices, String(minutes))}
    <section class="learning-upgrade-card">
      <h2>短体验 · 先听一段真实英语</h2>
      <p>先听原声、核对文字，再记录自己的感受。按所选时间安排少量句子，不会自动标记整课完成。</p>
      ${button('primary', html`data-experience-start`, '开始短体验 →')}
      <p role="status" data-experience-error></p>
    </section>
    ${notice({
      title: '想要更完整的安排？',
      text: '完成约 12–15 分钟听力定级，再生成个性化计划。',
      controls: button('secondary', action('assessment'), '开始完整定级 →'),
    })}`;
};

const checkedValue = (name: string): string | undefined =>
  document.querySelector<HTMLInputElement>(`[name="${name}"]:checked`)?.value;

const takeExperienceChoices = (): void => {
  const { goal, minutes } = state.experiencePreferences;
  state.experiencePreferences = normalizeExperience({
    goal: checkedValue('experience-goal') ?? goal,
    minutes: checkedValue('experience-minutes') ?? minutes,
  });
};

/** Keeps the choice, because a late answer may redraw the page before the learner starts. */
export const followExperienceChoice = ({ target }: Event): void => {
  if (target instanceof Element && target.matches('.learning-upgrade-choice input')) takeExperienceChoices();
};

export const experienceStartRule: ClickRule = {
  name: 'experience-start',
  selector: '[data-experience-start]',
  act: () => {
    takeExperienceChoices();
    const age = state.v3Profile?.profile?.age;
    const suited = state.courses.filter((course) => suitsAge(age, course));
    const course = selectExperienceCourse(suited, state.experiencePreferences);
    if (!course) {
      partOf(document, '[data-experience-error]').textContent = '暂时没有可用课程，请到精听库检查加载状态。';
      return;
    }
    state.experienceCourseId = course.id;
    go('learn', course.id);
  },
};
