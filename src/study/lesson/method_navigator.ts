// The row of the six steps above the picture, with the button that confirms the current one.

import { courseMethod } from '../../accounts/progress/completion';
import { isContinuousReadingPilot } from '../../catalogue/continuous/pilots';
import type { Course } from '../../catalogue/course';
import { METHOD_STEP_IDS, type LearningMethodState, type MethodStepId } from '../../core/learning/method_steps';
import { html, type Markup } from '../../core/markup';

/** `action` is the tooltip of the step's button. */
export const LEARNING_METHOD_STEPS: Record<MethodStepId, { label: string; hint: string; action: string }> = {
  'goal-preview': { label: '目标预览', hint: '先明确本课主题、任务和需要留意的表达。', action: '查看本集目标' },
  'first-listen': { label: '首遍理解', hint: '带着问题听，记录主旨和仍不确定的信息。', action: '开始听本集' },
  'sentence-listen': { label: '逐句精听', hint: '先听后核对，标记难句并循环练习。', action: '进入逐句精听' },
  'language-understanding': {
    label: '词句理解',
    hint: '结合原句理解表达，把有用的内容加入词卡。',
    action: '查看重点词句',
  },
  'shadowing-score': { label: '跟读评分', hint: '使用现有跟读功能对比原声并改进发音。', action: '单句精练' },
  'review-consolidation': { label: '复习巩固', hint: '把易错句和词卡加入后续复习。', action: '复习本集内容' },
};

/**
 * A step that is both active and completed gets the class `is-active`, but still shows the tick in
 * place of its number. The number is the position in `METHOD_STEP_IDS` plus one, so the third step
 * shows 3. The label may break only after its second character, as in 目标 and 预览.
 */
const stepTab = (id: MethodStepId, method: LearningMethodState, continuous: boolean): Markup => {
  const { label, action } = LEARNING_METHOD_STEPS[id];
  const active = id === method.activeStepId;
  const completed = method.completedStepIds.includes(id);
  return html`
    <li class="lm-method__step is-${active ? 'active' : completed ? 'completed' : 'pending'}">
      <button type="button" class="lm-method__tab" data-learning-step="${id}"
        title="${id === 'shadowing-score' && continuous ? '开始连续跟读' : action}"
        ${active && html`aria-current="step"`}>
        <span>${completed ? '✓' : METHOD_STEP_IDS.indexOf(id) + 1}</span><b>${label.slice(0, 2)}<wbr>${label.slice(2)}</b>
      </button>
    </li>`;
};

/**
 * `confirmShownStep` reads both attributes. It takes the confirmation back when
 * `data-learning-reopen` is the text "true" and confirms the step otherwise, so the attribute must
 * always tell the state shown.
 */
const completionButton = ({ activeStepId, completedStepIds }: LearningMethodState): Markup => {
  const completed = completedStepIds.includes(activeStepId);
  return html`
    <button type="button" data-learning-complete="${activeStepId}" data-learning-reopen="${String(completed)}"
      title="进入功能不会自动计为完成，完成学习后请单独确认">${completed ? '✓ 已完成 · 撤销' : '标记本步完成'}</button>`;
};

/**
 * The continuous button carries the same attribute as the shadowing tab and so takes the same
 * path. That is why `enterLearningMethodStep` looks for the tab to focus within the `ol` only. The
 * `single` button has its own attribute, as it must practise one sentence even in a pilot course.
 */
const spotlight = (continuous: boolean): Markup =>
  continuous
    ? html`
      <button type="button" data-learning-extra="single">单句精练</button>
      <button type="button" data-learning-step="shadowing-score">开始连续跟读 →</button>`
    : html`<button type="button" data-learning-extra="pilots">查看可跟读节目 →</button>`;

/**
 * `showMethodProgress` compares only the `ol` to see whether a redraw is due. The heading and
 * footer stay current because they rest on the same active and completed steps as the tabs.
 * Anything new outside the list that can change by itself would need its own check. The detail
 * area starts empty and hidden in every drawing.
 */
export const learningMethodMarkup = (course: Course): Markup => {
  const method = courseMethod(course);
  const continuous = isContinuousReadingPilot(course);
  return html`
    <section class="lm-method lm-method--compact" aria-label="六步精听法">
      <header>
        <h2>六步精听 <b>${method.completedStepIds.length}/${METHOD_STEP_IDS.length}</b></h2>
        <div>${spotlight(continuous)}</div>
      </header>
      <ol>${METHOD_STEP_IDS.map((id) => stepTab(id, method, continuous))}</ol>
      <footer><small>${LEARNING_METHOD_STEPS[method.activeStepId].hint}</small>${completionButton(method)}</footer>
      <div class="lm-method__detail" tabindex="-1" aria-live="polite" hidden></div>
    </section>`;
};
