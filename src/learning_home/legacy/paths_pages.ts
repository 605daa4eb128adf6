// The learning paths of the legacy interface: the list of all, and one with its modules.

import { twoDigits } from '../../core/values/labels';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { sum } from '../../core/values/numbers';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { learningUpgradeCourseStatus, learningUpgradeMinutes, type HomeCourse } from '../model/home_courses';
import type { LearningHomeModel } from '../model/home_model';
import type { LearningPath } from '../model/learning_paths';
import {
  courseFactsWithLevel,
  leadCard,
  learningUpgradeCoursePoster,
  learningUpgradeCourseRow,
  pathCourseCount,
  pathGrid,
} from './cards';
import {
  action,
  backButton,
  button,
  heading,
  learningUpgradeIcon,
  learningUpgradePageShell,
  note,
  notice,
  opensCourse,
  opensPath,
  tags,
  toneClasses,
  withArrow,
} from './frame';

const UNKNOWN_MINUTES = 999;

/** The path with the shortest sessions. */
const starterPath = (paths: readonly LearningPath[]): LearningPath | undefined => {
  const minutes = (path: LearningPath) => path.recommendedMinutes || UNKNOWN_MINUTES;
  return [...paths].sort((one, other) => minutes(one) - minutes(other))[0];
};

export const learningUpgradeRenderPaths = ({ paths }: LearningHomeModel): Markup => {
  const starter = starterPath(paths);
  return learningUpgradePageShell(
    'paths',
    html`
      <header class="learning-upgrade-hero">
        <small>LEARNING PATHS</small>
        <h1>沿着一条路径，<br>把真实英语听明白。</h1>
        <p>每条路径都用现有真实课程组成，从主旨理解、逐句精听到跟读复述，目标清楚、进度可见。</p>
        <aside>
          ${learningUpgradeIcon('spark')}<b>${paths.length} 条路径</b>
          <span>${sum(paths.map(pathCourseCount))} 门真实课程已按学习目标重新编排</span>
        </aside>
      </header>
      <section aria-label="选择你的学习目标">
        ${heading('CHOOSE YOUR GOAL', '选择你的学习目标', '建议同时只进行 1 条主路径')}${pathGrid(paths)}
      </section>
      ${notice({
        icon: 'clock',
        title: '不知道从哪条开始？',
        text: '优先选择与当前水平相符、单次建议时长最短的路径；完成一条主路径后再进入下一阶段。',
        controls: starter && button('secondary', opensPath(starter.id), withArrow(`从「${starter.title}」开始`)),
      })}
      ${note('雅思分数仅作为训练难度与技能方向参考，不是成绩预测、课程认证或提分承诺。')}`,
  );
};

const pathHero = (path: LearningPath, facts: string[], remarks: MarkupValue, ring?: Markup): Markup => html`
  <header class="learning-upgrade-hero ${toneClasses(path.tone)}">
    <small>${path.eyebrow}</small>
    <h1>${path.title}</h1>
    <p>${path.description}</p>
    ${tags([path.cefrLabel, path.ieltsLabel, `${path.durationWeeks} 周`, ...facts])}
    ${remarks}
    <aside class="learning-upgrade-outcome"><div><small>这条路径重点训练</small><p>${path.outcome}</p></div>${ring}</aside>
  </header>`;

const fullHero = (path: LearningPath): Markup => {
  const { courses, totalMinutes, speechRateLabel, audienceLabels, percent } = path;
  const remarks = [
    note('仅供选择材料和练习方向参考，不代表雅思成绩预测、课程认证或提分承诺。'),
    audienceLabels.length > 0 && html`<p>适合人群${audienceLabels.map((label) => html` <b>${label}</b>`)}</p>`,
  ];
  const ring = html`
    <span class="learning-upgrade-ring" style="--learning-upgrade-progress:${(percent * 360) / 100}deg">
      <b>${percent}%</b><small>路径进度</small>
    </span>`;
  const facts = [`${courses.length} 门课程`, learningUpgradeMinutes(totalMinutes), speechRateLabel];
  return pathHero(path, facts, remarks, ring);
};

const continueBlock = (course: HomeCourse, progress: ProgressMap): Markup => {
  const started = learningUpgradeCourseStatus(course, progress).percent > 0;
  const label = [learningUpgradeIcon('play'), started ? '继续学习' : '开始第一课'];
  const copy = html`
    <small>${started ? '继续下一步' : '从第一课开始'}</small>
    <h2>${course.title}</h2>
    <p>${courseFactsWithLevel(course)}</p>
    ${button('primary', opensCourse(course.id, started), label)}`;
  return html`<section>${leadCard(learningUpgradeCoursePoster(course), copy)}</section>`;
};

const moduleBlock = (module: LearningPath['modules'][number], progress: ProgressMap): Markup => {
  const { id, index, title, description, courses, completed } = module;
  const open = index === 1;
  return html`
    <section class="${classes('learning-upgrade-module', open && 'learning-upgrade-module--open')}"
      data-learning-upgrade-module="${id}">
      <button type="button" ${action('toggle-module')} aria-expanded="${String(open)}">
        <span>${twoDigits(index)}</span>
        <div>
          <small>模块 ${index}</small>
          <h3>${title}</h3>
          <p>${description}</p>
          <small>${completed}/${courses.length} 已完成</small>
        </div>
        ${learningUpgradeIcon('chevron-down')}
      </button>
      <div class="learning-upgrade-module-content" ${!open && 'hidden'}>
        ${courses.map((course) => learningUpgradeCourseRow(course, progress))}
      </div>
    </section>`;
};

const pathWithCourses = (path: LearningPath, next: HomeCourse, progress: ProgressMap): Markup => html`
  ${fullHero(path)}${continueBlock(next, progress)}
  <section aria-label="路径课程">
    ${heading('COURSE MAP', '路径课程', `${path.completed}/${path.requiredCourseCount} 门必修已完成`)}
    ${path.modules.map((module) => moduleBlock(module, progress))}
  </section>`;

const pathWithoutCourses = (path: LearningPath): MarkupValue => [
  pathHero(
    path,
    [`${path.courseCount} 门课程`],
    note('雅思参考仅用于选择材料和练习方向，不代表成绩预测、课程认证或提分承诺。'),
  ),
  notice({
    icon: 'lock',
    title: '这条路径暂时没有可学的课程',
    text: '可以先到资源库挑选感兴趣的课程，已有的学习记录不受影响。',
    controls: button('secondary', html`data-route="library"`, withArrow('打开资源库')),
  }),
];

const noPaths = (): MarkupValue => [
  backButton('home'),
  notice({
    icon: 'lock',
    title: '学习路径暂时无法载入',
    text: '课程学习和精听库仍可正常使用；请稍后返回学习路径重试。',
    controls: button('secondary', action('paths'), withArrow('重新查看')),
  }),
];

/** Shows the first path if the id names none. */
export const learningUpgradeRenderPathDetail = (pathId: string, { paths, progress }: LearningHomeModel): Markup => {
  const path = paths.find(({ id }) => id === pathId) ?? paths[0];
  if (!path) return learningUpgradePageShell('detail', noPaths());
  const content = path.nextCourse ? pathWithCourses(path, path.nextCourse, progress) : pathWithoutCourses(path);
  return learningUpgradePageShell('detail', [backButton('paths'), content]);
};
