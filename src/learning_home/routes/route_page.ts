// One route's courses: on the route's page, and as a list above the player. Both answer the same two buttons.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { missingCatalogue } from '../../catalogue/discovery/page';
import { closestTo, jumpTo } from '../../core/elements';
import { durationLabel, joinMeta, twoDigits } from '../../core/values/labels';
import { isCurrentOwner, ownerMark } from '../../core/late_answers';
import { nextFrame } from '../../core/lifetime';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { v3Frame } from '../../core/shell/frame';
import { showToast } from '../../core/shell/toast';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { enterCourse } from '../../source_player/episode_entry';
import { currentLearningRouteList, isForOlderLearners, type RouteList } from './route_lists';
import { leadsToRoute, routeKinds, slowLessonsInstead } from './route_overview';
import { routeCourseCompleted, type RouteCourse } from './route_progress';
import { routeDefinition, type RouteDefinition, type RouteKind } from './route_tables';

/**
 * Kind and id travel together because an id is looked up within its kind. handleRouteListClick
 * reads them back from the clicked button itself, so each button needs its own pair even inside a
 * section that has one.
 */
const namesRoute = ({ kind, id }: RouteDefinition): Markup => html`data-route-kind="${kind}" data-route-id="${id}"`;

/**
 * Goes by the account's progress alone. A position kept on this device can make a course count as
 * started, but does not add the completed mark.
 */
const isCompleted = (course: RouteCourse): boolean => routeCourseCompleted(course, state.progress);

/**
 * The place counts from 0 and is shown from 1. The current row keeps a working button, whose text
 * alone changes from "播放" to "当前".
 */
const routeRow = (route: RouteDefinition, course: RouteCourse, place: number, isCurrent: boolean): Markup => {
  const title = fullCourseTitle(course);
  return html`
    <li ${isCurrent && html`class="is-current" aria-current="true"`}>
      <span>${twoDigits(place + 1)}</span>
      <div>
        <h3>${title}</h3>
        <p>${joinMeta([course.channel, durationLabel(course.durationMinutes), course.publishDate])}</p>
        ${isCompleted(course) && html`<small>已完成</small>`}
      </div>
      <button type="button" data-route-course="${course.id}" ${namesRoute(route)} aria-label="播放 ${title}">
        ${isCurrent ? '当前' : '播放'}<span class="learning-play" aria-hidden="true"> ▷</span>
      </button>
    </li>`;
};

/**
 * The route page passes no currentId. No course id equals undefined, so no row is marked there;
 * the list above the player passes the open course.
 */
const routeRows = (route: RouteDefinition, rows: RouteCourse[], currentId?: string): Markup =>
  html`<ol class="lr-list">${rows.map((course, place) => routeRow(route, course, place, course.id === currentId))}</ol>`;

/**
 * The first figure covers all candidates, the others only the shown group. With 37 candidates, 10
 * rows and 3 of them completed, it reads 37, 10 and 3 / 10.
 */
const routeIntro = ({ kind, title, description, focus }: RouteDefinition, { rows, total }: RouteList): Markup => html`
  <header class="lr-intro">
    <small>${routeKinds[kind].name}</small>
    <h1>${title}</h1>
    <p>${description}</p>
    ${focus && html`<p class="lr-focus">${focus}</p>`}
    <div class="lr-figures">
      <p><b>${total}</b> 期可选 · 本组 ${rows.length} 期</p>
      <p>已完成 <b>${rows.filter(isCompleted).length} / ${rows.length}</b></p>
    </div>
  </header>`;

/**
 * The note explains the disabled exchange button that renderRouteDetail draws from the same
 * canReplace.
 */
const courseList = (route: RouteDefinition, { rows, canReplace }: RouteList): Markup => html`
  <details class="lr-disclosure" open>
    <summary><span>课程列表 · ${rows.length} 期</span><small>展开 / 收起</small></summary>
    ${routeRows(route, rows)}
  </details>
  ${!canReplace && html`<p class="lr-note">暂时没有更多可替换的未学课程，现有列表和记录已保留。</p>`}`;

/**
 * An empty list has two causes with different ways out. If leaving out the age brings courses,
 * refreshing would not help, so slow lessons are offered; otherwise the catalogue may be
 * refreshed.
 */
const noCourses = (route: RouteDefinition): Markup =>
  isForOlderLearners(route)
    ? html`<div class="v3-empty">${slowLessonsInstead()}</div>`
    : html`
      <div class="v3-empty">
        <p role="status">暂时没有符合这条路线的已发布节目。请刷新目录，或浏览其他路线。</p>
        <button type="button" class="v3-secondary" data-v3-catalog-refresh>刷新节目</button>
      </div>`;

const noRoute = (): Markup => html`
  <div class="v3-empty">
    <h1>这条路线暂不可用</h1>
    <p>请选择现有学习路线。</p>
    <button type="button" class="v3-secondary" data-route="learning">返回学习空间</button>
  </div>`;

/**
 * List, button and notice are drawn from one RouteList, so the figures, the rows and the disabled
 * state agree with each other.
 */
const renderRouteDetail = (route: RouteDefinition, list: RouteList, notice?: string): Markup => html`
  <section class="lr-route" data-tone="${route.tone ?? 'mint'}" ${namesRoute(route)}>
    ${routeIntro(route, list)}
    <section>
      <header class="learning-head">
        <h2>推荐课程</h2>
        <button type="button" class="v3-secondary" data-route-replace ${namesRoute(route)}
          ${!list.canReplace && 'disabled'}>换一组<span class="learning-again" aria-hidden="true"> ↻</span></button>
      </header>
      <p class="lr-rule">按栏目、难度与日期选课。换一组会保留已开始和已完成的课程。</p>
      ${notice && html`<p class="lr-notice" role="status">${notice}</p>`}
      ${list.rows.length > 0 ? courseList(route, list) : noCourses(route)}
    </section>
  </section>`;

/**
 * Drawing is not free of effects: currentLearningRouteList saves a list that is new or has
 * changed, so the first visit to a route already fixes its courses on the device.
 */
export const renderLearningRoute = (kind: RouteKind, id: string): Markup => {
  const { pageTitle, overviewView: backRoute } = routeKinds[kind];
  // Has to come before the list is asked for. That function treats a missing catalogue as an empty
  // one, and the page would then report that the route has no courses.
  if (!state.v3Catalog) return v3Frame(pageTitle, missingCatalogue(state), { titleIsHeading: true, backRoute });
  const route = routeDefinition(kind, id);
  const body = route ? renderRouteDetail(route, currentLearningRouteList(route), state.routeListNotice) : noRoute();
  return v3Frame(pageTitle, body, { backRoute });
};

/** Empty unless the open course belongs to a route that this learner is playing through. */
export const routePlayerQueueMarkup = (): MarkupValue => {
  const { routePlayback: playback, currentId } = state;
  // The ids are those noted when playback began. Opening a course outside them, or a change of
  // owner, hides the queue without clearing the playback.
  if (!playback || !isCurrentOwner(playback) || !playback.ids.includes(currentId)) return undefined;
  const route = routeDefinition(playback.kind, playback.id);
  if (!route) return undefined;
  // The rows are worked out afresh instead of being taken from playback.ids, so the queue shows
  // the same list as the route's page.
  const { rows } = currentLearningRouteList(route);
  return html`
    <details class="lr-queue">
      <summary><span>路线播放列表 · ${rows.length} 期</span><small>展开</small></summary>
      <div>
        <header>
          <strong>${route.title}</strong>
          <button type="button" class="v3-link" ${leadsToRoute(route)}>返回路线 / 换一组</button>
        </header>
        ${routeRows(route, rows, currentId)}
      </div>
    </details>`;
};

/**
 * The storage is tested first, because a list that could not be saved may have changed as well,
 * and the plain success text would then hide that it is not kept.
 */
const exchangeNotice = ({ storageUnavailable, changed }: RouteList): string => {
  if (storageUnavailable) return '列表已更新，但本机暂时无法保存。已有学习记录保留。';
  return changed ? '已更换未学课程，已开始和已完成的课程保留。' : '暂时没有更多合适的课程，当前列表保留。';
};

const exchangeCourses = (route: RouteDefinition): void => {
  // The exchange must be finished before render(). The redraw asks for the list without replace
  // and gets the new one back from storage, or from unsavedLists if the storage refused it.
  state.routeListNotice = exchangeNotice(currentLearningRouteList(route, true));
  // Read before the redraw, which can move the page, and restored in the next frame, once the new
  // content is in place.
  const { scrollY } = window;
  render();
  nextFrame(() => jumpTo(scrollY));
};

const playRouteCourse = (route: RouteDefinition, courseId: string): void => {
  // The page may have been drawn from an older catalogue, so the clicked id is checked against the
  // list as it is now. If it has gone, the redraw shows the current rows and nothing starts to
  // play.
  const { ids } = currentLearningRouteList(route);
  if (!ids.includes(courseId)) {
    showToast('目录已更新，请从当前路线重新选课');
    return render();
  }
  // Set before the course is entered, since routePlayerQueueMarkup finds its route here. The owner
  // mark lets it ignore the playback after a change of owner.
  state.routePlayback = { ...ownerMark(), kind: route.kind, id: route.id, ids };
  void enterCourse('watch', courseId);
};

export const handleRouteListClick = (event: MouseEvent): void => {
  // A click elsewhere leaves all three undefined. The lookup then searches the scenes for an empty
  // id, finds nothing, and the handler returns.
  const { routeKind, routeId, routeCourse } =
    closestTo(event, '[data-route-replace], [data-route-course]')?.dataset ?? {};
  const route = routeDefinition(routeKind, routeId);
  if (!route) return;
  // The exchange button has no data-route-course, so undefined is what tells the two buttons
  // apart.
  if (routeCourse === undefined) exchangeCourses(route);
  else playRouteCourse(route, routeCourse);
};
