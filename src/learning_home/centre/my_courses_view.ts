// "我的课程": the course to open next, then all that are under way, planned or completed. In the current interface it is
// the page "课程进度".

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { missingCatalogue } from '../../catalogue/discovery/page';
import { durationLabel, joinMeta, timeLabel2 } from '../../core/values/labels';
import { courseById, isCatalogAwaited } from '../../core/learning/courses';
import type { PersonalLearningPlan } from '../../core/learning/placement_records';
import type { ProgressEntry, ProgressMap } from '../../core/learning/progress_merge';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { asNumber } from '../../core/values/outside';
import { v3Frame } from '../../core/shell/frame';
import { renderV4Icon, strokeDrawing } from '../../core/shell/icons';
import { state } from '../../core/state';
import { currentNextEpisode, todayPlan, type TodayPlanSummary } from '../../plans/current_plan';
import { nextEpisodeTexts, type NextEpisode } from '../../plans/next_episode';
import { storedPlan } from '../../plans/stored_plan';
import { learningRouteCatalog } from '../routes/route_progress';
import { learningCenterUI } from './centre_state';
import { buildLearningCourses, withDevicePositions, type LearningCourse } from './my_courses';

/**
 * Draws the learner's courses: a large card for the next one, the plan, and two folded lists.
 * renderCourseProgress prepares the catalogue, the positions of this device and today's tasks,
 * then hands them to renderLearningCourses, which can also be called without tasks and then relies
 * on the stored plan. Buttons carry their target as data attributes and do nothing by themselves.
 * Played to the end, completed and planned are kept apart throughout, so that a playback position
 * is never presented as completion.
 */
const nextTexts: typeof nextEpisodeTexts = {
  ...nextEpisodeTexts,
  continue: { label: '继续上次的课程', button: '继续精听' },
  plan: { label: '个人计划 · 下一课', button: '开始这节课' },
  discover: { ...nextEpisodeTexts.discover, button: '开始这节课' },
};

/**
 * Keyed by the flags of LearningCourse. The action must match the resume flag of the button: only
 * an active course is continued, the others start from the beginning.
 */
const rowStates = {
  completed: { name: '已确认完成', action: '重听本课' },
  ended: { name: '已播完', action: '从头播放' },
  active: { name: '进行中', action: '继续学习' },
  planned: { name: '计划待学', action: '开始学习' },
};

/**
 * The target is markup for attributes, such as data-route="library", and is placed inside the
 * button's opening tag.
 */
const wayTo = (target: Markup, label: string, className: string): Markup => html`
  <button type="button" class="${className}" ${target}>
    ${label}${strokeDrawing(html`<path d="M9 5l7 7-7 7"/>`, { className: 'lc-chevron' })}
  </button>`;

const opensCourse = (id: string, resumes: boolean): Markup =>
  html`data-learning-course="${id}" data-resume="${String(resumes)}"`;

const playbackPlace = (course: Course, entry: ProgressEntry = {}): Markup => {
  // The duration reported with the progress comes first, in seconds; the catalogue's minutes are
  // the substitute.
  const duration = asNumber(entry.duration) || (course.durationMinutes ?? 0) * 60;
  const time = Math.max(0, asNumber(entry.time));
  const known = duration > 0;
  // 300 seconds of a 20 minute course give 300 / 1200, so 25%. A position beyond the end is held
  // at 100. Without a duration the division yields no usable number, so the percentage is shown
  // only when known is true.
  const percent = Math.min(100, Math.round((time / duration) * 100));
  return html`
    <p class="lc-place">
      <span>播放至 ${timeLabel2(time)}</span><span>${known ? `播放位置 ${percent}%` : '进度待确认'}</span>
    </p>
    ${known && html`<progress max="100" value="${percent}" aria-label="播放位置，不代表课程已完成或掌握"></progress>`}`;
};

/**
 * The place is shown only when the reason is to continue. For the other reasons the course opens
 * from its beginning, and its stored position would mislead.
 */
const nextCard = ({ course, reason }: NextEpisode, progress: ProgressMap): Markup => {
  const duration = durationLabel(course.durationMinutes);
  const { label, button } = nextTexts[reason];
  const resumes = reason === 'continue';
  return html`
    <article class="lc-now">
      <p class="lc-eyebrow">
        <span>${label}</span>
        <span>${duration ? `原片${duration}` : '时长待确认'}</span>
      </p>
      <h2>${fullCourseTitle(course)}</h2>
      <p>${joinMeta([course.channel, course.publishDate])}</p>
      ${resumes ? playbackPlace(course, progress[course.id]) : html`<p class="lc-place">按自己的节奏学习，不要求一次学完整期。</p>`}
      <button type="button" class="v3-primary" ${opensCourse(course.id, resumes)}>${renderV4Icon('play')}${button}</button>
    </article>`;
};

/**
 * The error text is also the switch: when it is empty, the card invites to choose a course;
 * otherwise it shows the error and leads to the library for another try.
 */
const invitation = (catalogError: string): Markup => html`
  <article class="lc-now lc-invite">
    <h2>${catalogError ? '课程暂时无法载入' : '从感兴趣的一课开始'}</h2>
    <p>${catalogError || '完整课程、原分类和节目都在资源库，无须先制定计划。'}</p>
    ${wayTo(html`data-route="library"`, catalogError ? '去资源库重试' : '去资源库选一课', 'v3-primary')}
  </article>`;

/** The learn page knows only the courses of the legacy list. The others are completed in the player. */
const wayToCompletion = ({ courseId, ended, available }: LearningCourse): MarkupValue =>
  ended &&
  available &&
  html`<button type="button" data-route="${courseById(courseId) ? 'learn' : 'watch'}"
    data-course="${courseId}">去完成本课</button>`;

/**
 * A course that has left the catalogue or is not offered keeps its row and its review button, so
 * its record stays within reach. Only the play button gives way to a note.
 */
const courseRow = (item: LearningCourse): Markup => {
  const { courseId, course, entry, active, available } = item;
  // At most one of the three flags is set. An item with none of them is in the list because of the
  // plan, so it counts as planned.
  const stage = (['completed', 'ended', 'active'] as const).find((name) => item[name]) ?? 'planned';
  const { name, action } = rowStates[stage];
  return html`
    <article class="lc-row" data-learning-record="${courseId}">
      <div>
        <p>${course?.channel || '原课程暂不可用'} · ${name}</p>
        <h3>${(course && fullCourseTitle(course)) || '课程暂不可用，学习记录仍保留'}</h3>
        ${active && html`<p>上次播放至 ${timeLabel2(asNumber(entry.time))}</p>`}
      </div>
      <footer>
        ${available ? html`<button type="button" ${opensCourse(courseId, active)}>${action}</button>` : html`<span>暂时不能播放</span>`}
        <button type="button" data-learning-course-review="${courseId}">复习本课</button>${wayToCompletion(item)}
      </footer>
    </article>`;
};

const courseLists = {
  ongoing: { summary: '进行中与计划待学', note: '', none: '暂无未完成的课程记录。可以去资源库选课。' },
  completed: {
    summary: '已完成的课程',
    note: '按原完成确认记录计算，不把看过当作掌握。',
    none: '尚无已确认完成的课程。你的播放进度仍保留。',
  },
};

/**
 * The heading counts all items, not just the rows drawn. With a limit of 10 and 25 items it says
 * 25, draws 10 rows and adds the button for more; with exactly 10 items the button is absent.
 */
const courseList = (key: keyof typeof courseLists, items: LearningCourse[]): Markup => {
  const { summary, note, none } = courseLists[key];
  const { limit } = learningCenterUI;
  const more = html`<button type="button" class="v3-secondary" data-learning-more>查看更多课程</button>`;
  return html`
    <details class="v3-fold-line" data-learning-disclosure="${key}">
      <summary><span>${summary}</span><small>${items.length} 节</small></summary>
      <div>
        ${note && html`<p>${note}</p>`}
        ${items.length > 0 ? items.slice(0, limit).map(courseRow) : html`<p>${none}</p>`}
        ${items.length > limit && more}
      </div>
    </details>`;
};

/**
 * Today's tasks take precedence over the stored plan, whose level and daily minutes are shown only
 * without them. A plan with 0 daily minutes gets a general wording instead of a figure.
 */
const planLine = (plan: PersonalLearningPlan | null, tasks?: TodayPlanSummary): string => {
  if (tasks) return `本轮 ${tasks.courseIds.length} 期 · 已记录 ${tasks.completed} / ${tasks.total} 项`;
  if (!plan) return '按计划学习或自主选课，记录都会保留。';
  return `${plan.level || '当前'}起点 · ${plan.dailyMinutes > 0 ? `每天 ${plan.dailyMinutes} 分钟` : '按原计划安排'}`;
};

export const renderLearningCourses = (
  courses: readonly Course[],
  progress: ProgressMap,
  catalogError: string,
  tasks?: TodayPlanSummary,
): MarkupValue => {
  const plan = storedPlan().personalPlan;
  const next = currentNextEpisode();
  // With tasks, those already done no longer count as planned. Without them, all courses of the
  // stored plan do, and without a plan the value is undefined, which buildLearningCourses takes as
  // an empty list.
  const plannedIds = tasks ? tasks.courseIds.filter((id) => !tasks.doneIds.includes(id)) : plan?.courseIds;
  const { ongoing, completed } = buildLearningCourses(courses, progress, plannedIds);
  // The first planned course that has not been started. The course in the large card is skipped,
  // since it would otherwise be offered twice in a row.
  const followingPlanned = ongoing.find(
    ({ courseId, planned, active, ended }) => planned && !active && !ended && courseId !== next?.course.id,
  );
  return html`
    <section class="lc-courses">
      ${next ? nextCard(next, progress) : invitation(catalogError)}
      <section class="lc-plan">
        <header class="learning-head">
          <div><h2>我的<wbr>学习安排</h2><p>${planLine(plan, tasks)}</p></div>
          ${wayTo(html`data-plan-overview`, tasks || plan ? '调整计划' : '制定计划', 'v3-link')}
        </header>
        ${followingPlanned && courseRow(followingPlanned)}${courseList('ongoing', ongoing)}${courseList('completed', completed)}
        ${wayTo(html`data-plan-overview`, '查看完整计划与学习目标', 'lc-way')}
      </section>
      ${wayTo(html`data-route="library"`, '想找新内容？ 去资源库', 'lc-way')}
    </section>`;
};

export const renderCourseProgress = (): Markup => {
  // Returns before anything is built, because a catalogue still on its way would make the recorded
  // courses look unavailable.
  if (isCatalogAwaited()) return v3Frame('课程进度', missingCatalogue(state), { titleIsHeading: true });
  const courses = learningRouteCatalog();
  const catalogError = state.v3Error ? '节目目录暂时不可用，请稍后刷新。' : '';
  // Has to happen before the lists are built: an episode known only from the player's own position
  // would otherwise be missing from them.
  const progress = withDevicePositions(courses, state.progress);
  const body = renderLearningCourses(courses, progress, catalogError, todayPlan());
  return v3Frame('课程进度', body, { titleIsHeading: true });
};
