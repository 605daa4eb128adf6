// The plan screen at work: which page shows, what its controls do, and saving every change at once.

import type { Course } from '../catalogue/course';
import { answerClicks, onFirstTap, type Commands } from '../core/clicks';
import { findAll, findByAttribute, focusQuietly, jumpTo, partOf, revealSection } from '../core/elements';
import type { StudyMode } from '../core/learning/study_steps';
import { createLifetime, type Dispose } from '../core/lifetime';
import { elementFrom, fragmentFrom, html, setMarkup, type MarkupValue } from '../core/markup';
import { updateElement } from '../core/markup_update';
import { coverPage, uncoverPage } from '../core/routing/covers';
import { failureMessage } from '../core/session/transport';
import { updateWhenReleased } from '../core/shell/idle_redraw';
import { signals } from '../core/signals';
import { deviceStorage } from '../core/storage/storage';
import {
  nextPlanTask,
  planCourses,
  planTasks,
  recordWork,
  removePlanCourse,
  replaceRecommendedCourse,
  selectPlanCourse,
  type ActionPlan,
  type PlanBasis,
  type PlanPage,
  type PlanTaskRef,
} from './action_plan';
import { planJourneyView } from './journey_page';
import { PICKER_STEP, pickerPage, pickerRegions } from './picker_page';
import type { NextEpisode } from './next_episode';
import type { PlanProfile } from './plan_content';
import { archiveSection, failedCover, plannedCourse } from './plan_pieces';
import { openActionPlan, PLAN_NOT_SAVED, readActionPlan, writeActionPlan, type PlanOwner } from './plan_storage';
import type { OptionalAssessment } from './recommendations';
import { stagePage } from './stage_page';
import type { PlanTask, StageId, TaskId } from './stage_tasks';
import type { OptionalResult } from './starting_point';
import { tasksPage } from './tasks_page';

/**
 * Extends the owner of the plan, so the options are handed as they are to the functions that read
 * and write it.
 */
export interface ActionPlanOptions extends PlanOwner {
  profile?: PlanProfile;
  result?: OptionalResult;
  completedAssessment?: OptionalAssessment;
  courses?: readonly Course[];
  isComplete?: PlanBasis['isComplete'];
  placedCourseIds?: PlanBasis['placedCourseIds'];
  /** Asked at every redraw, since a change of the plan may change the answer. */
  nextEpisode?: () => NextEpisode | undefined;
  storage?: Storage;
  onOpenCourse: (courseId: string, mode: StudyMode, task: PlanTask) => void;
  onRoute: (route: string, id?: string) => void;
}

/** The page to which "back" leads. On the first page it leaves the plan. */
const parents: Partial<Record<PlanPage, PlanPage>> = { stage: 'journey', picker: 'journey', tasks: 'stage' };

/**
 * The first page has no parent and gives an empty path. For the tasks the path is stage, then
 * tasks, with the outermost page first.
 */
const pathTo = (page: PlanPage): PlanPage[] => {
  const parent = parents[page];
  return parent ? [...pathTo(parent), page] : [];
};

const SAVED = '已保存到本机，回来可继续。';

/**
 * The handlers share one plan, which is replaced as a whole and never changed in place. Most of
 * them make a new plan, hand it to save and then draw from it. The function returned ends the
 * listeners.
 */
export const mountActionPlan = (root: HTMLElement, options: ActionPlanOptions): Dispose => {
  const { profile, result, completedAssessment, isComplete, placedCourseIds, storage = deviceStorage() } = options;
  const lifetime = createLifetime();
  const basis: PlanBasis = { courses: planCourses(options.courses), result, profile, isComplete, placedCourseIds };
  // Kept beside the plan, so a search is not stored but survives redraws and changes of page.
  const search = { text: '', limit: PICKER_STEP };
  const stored = () => readActionPlan(storage, options, result, completedAssessment);
  // Keeps the stored plan next to the opened one, since comparing the two at the end tells whether
  // anything has to be written.
  const opened = openActionPlan(storage, options, basis, completedAssessment);
  let { plan } = opened;
  // Whoever completed the course that they were at wants the next one.
  if (plan.uiPage === 'tasks' && isComplete?.(plan.activeCourse)) plan = { ...plan, uiPage: 'journey' };
  // Held outside the page, because each redraw makes a new line for it.
  let message = '';
  // The task that the tasks page should put forward. Empty means that none was asked for.
  let focusTask = '';

  // Separate from the page's archive, because followProgress redraws this part alone.
  const journey = () => planJourneyView(plan, basis, options.nextEpisode?.());
  // Functions and not finished markup, so each draw reads the plan as it is by then.
  const pages: Record<PlanPage, () => MarkupValue> = {
    journey: () => [journey(), archiveSection(plan, basis)],
    stage: () => stagePage(plan, basis),
    picker: () => pickerPage(plan, basis, search),
    tasks: () => tasksPage(plan, basis, focusTask),
  };

  // Looked up at each use, since a redraw replaces the element.
  const saveLine = () => partOf(root, '[data-plan-save]');
  const showMessage = () => (saveLine().textContent = message);
  const draw = () => {
    setMarkup(root, [pages[plan.uiPage](), html`<p class="v3-plan-save" role="status" data-plan-save>${message}</p>`]);
    // One cover for each step, so "back" goes from the tasks to the stage and then to the first
    // page. isOpen reads the current plan when it is asked: after a move from tasks to stage, the
    // cover of the tasks answers false.
    for (const page of pathTo(plan.uiPage)) {
      const isOpen = () => root.isConnected && pathTo(plan.uiPage).includes(page);
      coverPage(`plan ${page}`, { isOpen, close: () => showPage({ uiPage: parents[page] }) });
    }
    uncoverPage();
  };

  /** A change that cannot be written stays on the screen, and is written with the next one. */
  const save = (changed: ActionPlan, success = SAVED): boolean => {
    // Set before the writing is tried. If that throws, the change is still in memory and goes
    // along with the next one.
    plan = changed;
    try {
      plan = writeActionPlan(storage, options, changed);
      message = success;
    } catch {
      message = PLAN_NOT_SAVED;
    }
    // The message also serves as the outcome, so a text for success must differ from
    // PLAN_NOT_SAVED.
    return message === success;
  };

  const drawFromTop = () => {
    draw();
    revealSection(partOf(root, 'h1'));
    jumpTo(0);
  };

  /** For changes that the plan may refuse. */
  const attempt = (change: () => ActionPlan, success?: string): boolean => {
    // Only change() can lead to the catch, since save deals with a failed writing itself. A
    // refusal therefore leaves the plan as it was. True means that the plan accepted the change,
    // even if it could not be stored.
    try {
      save(change(), success);
      return true;
    } catch (refusal) {
      message = failureMessage(refusal, '暂时无法调整计划，请重试。');
      showMessage();
      saveLine().scrollIntoView({ block: 'center' });
      return false;
    }
  };

  /** The new button of the row gets the focus. */
  const changeRow = (courseId: string, change: () => ActionPlan, success?: string) => {
    if (!attempt(change, success)) return;
    draw();
    // Judged by the plan after the change: a course just added now has a button that removes it.
    // The pressed button is gone by then, and without this the keyboard would lose its place.
    const button = plan.courseIds.includes(courseId) ? 'data-plan-remove' : 'data-plan-add';
    focusQuietly(findByAttribute(root, button, courseId));
  };

  // The place is part of the plan, so it is saved too, and the next visit opens on the same page.
  const showPage = (place: Partial<ActionPlan>, success?: string) => {
    save({ ...plan, ...place }, success);
    drawFromTop();
  };

  const jumpToTask = (task: PlanTaskRef | null) => {
    if (!task) return showPage({ uiPage: 'stage' }, '本轮任务已完成，可以回看记录或添加节目。');
    // Set before showPage, because that already draws the tasks.
    focusTask = task.taskId;
    showPage({ uiPage: 'tasks', activeStage: task.stage, activeCourse: task.courseId });
    // Found only after the drawing. Showing the page has scrolled to the top, so the task is
    // brought into view last.
    const block = findByAttribute(root, 'data-plan-task', task.taskId);
    block?.scrollIntoView({ block: 'start' });
    focusQuietly(block);
  };

  const goPast = (taskId: string | undefined) => {
    const tasks = planTasks(plan, basis);
    // Finished tasks count as well. With two tasks, the first gives index 0 + 1, the second, and
    // the last gives an index beyond the list, which leads to the stage page. A task that is not
    // found gives -1 + 1, the first of all.
    const following =
      tasks[tasks.findIndex((task) => task.courseId === plan.activeCourse && task.taskId === taskId) + 1];
    if (following) jumpToTask(following);
    else showPage({ uiPage: 'stage' });
  };

  const exchangeCourse = (feedback = '') => {
    const exchange = () => {
      const replaced = replaceRecommendedCourse(plan, plan.activeCourse, feedback, basis);
      // Comes after the replacement, which may throw, so a refused exchange leaves the focused
      // task alone.
      focusTask = 'prepare-1';
      return replaced;
    };
    if (attempt(exchange, '已换一期，之前的学习记录已保留。')) drawFromTop();
  };

  const openTask = (taskId: string | undefined) => {
    // Worked out again at the press, because the course may have become blocked since the page was
    // drawn.
    const { course, blocked, tasks } = plannedCourse(plan, plan.activeCourse, basis);
    const task = tasks.find(({ id }) => id === taskId);
    if (blocked) {
      message = '本段暂不可开始，请选择其他节目。';
      return draw();
    }
    if (!task) return;
    // The task opens only once this is stored. Leaving the screen after a failure would lose
    // changes that exist only in memory.
    if (save(recordWork(plan, 'opened', task.id, new Date().toISOString()))) {
      return options.onOpenCourse(course.id, task.mode, task);
    }
    showMessage();
    saveLine().scrollIntoView({ block: 'center' });
  };

  const commands: Commands = {
    '[data-plan-stage]': ({ dataset }) => {
      // A task jumped to earlier must not be put forward when the learner picks a stage by hand.
      focusTask = '';
      showPage({ uiPage: 'stage', activeStage: dataset.planStage as StageId });
    },
    '[data-plan-page]': ({ dataset }) => showPage({ uiPage: dataset.planPage as PlanPage }),
    '[data-plan-continue]': () => jumpToTask(nextPlanTask(plan, basis)),
    // These buttons appear where another was pressed. A double tap would undo that, or lead away.
    '[data-plan-next]': onFirstTap(({ dataset }) => goPast(dataset.planNext)),
    '[data-plan-add]': onFirstTap(({ dataset: { planAdd: id = '' } }) =>
      changeRow(id, () => selectPlanCourse(plan, id, basis)),
    ),
    '[data-plan-remove]': onFirstTap(({ dataset: { planRemove: id = '' } }) =>
      changeRow(id, () => removePlanCourse(plan, id), '已移出本轮，原笔记保留；重新选入可以继续。'),
    ),
    '[data-plan-open]': onFirstTap(({ dataset }) => openTask(dataset.planOpen)),
    '[data-plan-course]': ({ dataset }) => {
      // Task ids repeat from course to course, so one left over from another course would match
      // here too.
      focusTask = '';
      showPage({ uiPage: 'tasks', activeCourse: dataset.planCourse });
    },
    '[data-plan-more]': () => {
      // The old limit is also the index of the first new row: with 12 rows shown, [12] is the
      // button of the thirteenth. This relies on one button in each row.
      const shown = search.limit;
      search.limit += PICKER_STEP;
      draw();
      focusQuietly(findAll(root, '.v3-plan-course button')[shown]);
    },
    '[data-plan-feedback]': ({ dataset }) => exchangeCourse(dataset.planFeedback),
    '[data-route]': ({ dataset }, event) => {
      // The main page's dispatcher would navigate a second time.
      event.stopPropagation();
      options.onRoute(dataset.route!, dataset.course);
    },
  };

  // Typing and ticking cause no redraw, so focus and caret stay where they are.
  const followTyping = ({ target }: Event) => {
    const { dataset, value, readOnly } = target as HTMLInputElement;
    if (dataset.planSearch !== undefined) {
      // A new text starts again with the first rows, however many were shown before.
      Object.assign(search, { text: value, limit: PICKER_STEP });
      // Only the regions around the field are filled anew. A full redraw would replace the field
      // in the middle of typing.
      for (const [place, markup] of Object.entries(pickerRegions(plan, basis, search))) {
        setMarkup(partOf(root, `[${place}]`), markup);
      }
    } else if (dataset.planNote && !readOnly) {
      // Saved at each keystroke, so there is no unsaved text when the page is left. Notes on an
      // unavailable course are read-only and never get here.
      save(recordWork(plan, 'notes', dataset.planNote as TaskId, value));
      showMessage();
    }
  };

  const followTick = ({ target }: Event) => {
    const { dataset, checked } = target as HTMLInputElement;
    // A text field also fires a change when it is left. It has no planDone and is passed over.
    if (!dataset.planDone) return;
    save(recordWork(plan, 'done', dataset.planDone as TaskId, checked));
    showMessage();
  };

  /** Takes over the plan of another tab. Otherwise the next change here would undo what was done there. */
  const followOtherTabs = () => {
    // Where this tab stands is its own affair and is put back onto the plan of the other tab.
    const { activeCourse, activeStage, uiPage, updatedAt } = plan;
    const latest = stored();
    // The event also comes for other entries of the storage. The same time of change means that
    // this plan is not affected.
    if (!latest || latest.updatedAt === updatedAt) return;
    // If the other tab has removed the course shown here, there is no place to return to, and the
    // other plan is taken with its own.
    const isKept = latest.courseIds.includes(activeCourse);
    // Not written back, since the storage has it already and a writing would set off the same
    // event in the other tabs.
    plan = isKept ? { ...latest, activeCourse, activeStage, uiPage } : latest;
    draw();
  };

  /** What was played or completed on another device changes what comes next. */
  const followProgress = () => {
    // The update may wait until a press is over. By then the screen may have ended or moved to a
    // page that has no such part.
    if (lifetime.ended || plan.uiPage !== 'journey') return;
    const nextSteps = '.v3-plan-paper';
    // Takes just this part out of fresh markup, so the archive below it stays as it is, opened or
    // not.
    updateElement(partOf(root, nextSteps), partOf(fragmentFrom(journey()), nextSteps));
  };

  const replaceFailedCover = ({ target }: Event) => {
    if (target instanceof Element && target.matches('[data-plan-cover]'))
      target.replaceWith(elementFrom(failedCover()));
  };

  // Differs if the plan was made or altered at opening, or moved on from a completed course. It is
  // written before the first draw, so that a failure shows at once.
  if (plan !== opened.stored) save(plan);
  // The commands go by selector at the root, so the buttons of later redraws need no binding.
  answerClicks(root, lifetime, commands);
  lifetime.listen(root, 'input', followTyping);
  lifetime.listen(root, 'change', followTick);
  // The error of an image does not bubble, so it can be heard at the root only in the capture
  // phase.
  lifetime.listen(root, 'error', replaceFailedCover, { capture: true });
  lifetime.listen(window, 'storage', followOtherTabs);
  lifetime.add(signals.progressRead.listen(() => updateWhenReleased(followProgress)));
  draw();
  return lifetime.end;
};
