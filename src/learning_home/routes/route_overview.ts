// The two overviews, "等级进阶" and "场景路线", and the pair of cards that leads to them.

import { missingCatalogue } from '../../catalogue/discovery/page';
import { state } from '../../core/state';
import { twoDigits } from '../../core/values/labels';
import { html, type Markup } from '../../core/markup';
import { v3Frame } from '../../core/shell/frame';
import { isForOlderLearners, learningRouteCounts } from './route_lists';
import { LEVEL_ROUTES, routesOfKind, type RouteDefinition, type RouteKind } from './route_tables';

/** What the pages of each kind are called, and the views that show them. */
export const routeKinds = {
  level: {
    name: '等级进阶',
    heading: '从你的水平开始',
    lead: '五个阶段循序进阶，可以自由选择起点。',
    note: '等级用于选课参考，不按年级或学历直接判定水平。',
    pageTitle: '等级课程',
    overviewView: 'levels',
    pageView: 'level-route',
  },
  scene: {
    name: '场景路线',
    heading: '按场景练习英语',
    lead: '四条场景路线，每条都有可查看、可更换的课程列表。',
    note: '场景路线按栏目与主题组织；雅思仅表示练习方向，不代表成绩预测。',
    pageTitle: '路线课程',
    overviewView: 'paths',
    pageView: 'path',
  },
};

/**
 * The five level names and both data-route values are typed out by hand here. A level renamed in
 * LEVEL_ROUTES, or an overviewView changed in routeKinds, has to be changed in this markup too.
 */
export const routeEntryCards = (): Markup => html`
  <nav class="lr-entries" aria-label="两种学习路径">
    <button type="button" class="lr-entry" data-route="levels">
      <small>按水平选课</small>
      <strong>等级<wbr>进阶 <span aria-hidden="true">↗</span></strong>
      <span>起步 · 基础 · 进阶 · 高阶 · 挑战</span>
    </button>
    <button type="button" class="lr-entry" data-route="paths">
      <small>按场景练习</small>
      <strong>场景<wbr>路线 <span aria-hidden="true">↗</span></strong>
      <span>日常 · 新闻 · 科学&nbsp;· 职场</span>
    </button>
  </nav>`;

/** The attributes of a button that opens the route's page. */
export const leadsToRoute = ({ kind, id }: RouteDefinition): Markup =>
  html`data-route="${routeKinds[kind].pageView}" data-course="${id}"`;

/**
 * Shortcuts past the cards: each button carries the same attributes as the link on its level's
 * card, so both lead to one page.
 */
const levelSteps = (): Markup => html`
  <nav class="lr-steps" aria-label="五个等级">
    ${LEVEL_ROUTES.map((route) => html`<button type="button" ${leadsToRoute(route)}>${route.title}</button>`)}
  </nav>`;

/**
 * Compares with undefined because the first level has index 0, which a plain truth test would take
 * for a scene. With five levels, index 0 is shown as place 1 of 5 and index 4 as 5 of 5.
 */
const routeLabel = ({ index }: RouteDefinition): string =>
  index === undefined ? '场景学习' : `${twoDigits(index + 1)} / ${twoDigits(LEVEL_ROUTES.length)}`;

/**
 * Shared by the overview and the route page, so a learner meets the same words in both. Each
 * caller supplies the surrounding box.
 */
export const slowLessonsInstead = (): Markup => html`
  <p role="status">这里的节目适合更大的学习者。可以先从慢速英语开始。</p>
  <button type="button" class="v3-primary" data-summit-slow>去听慢速英语 →</button>`;

/**
 * Takes the status as finished text, because only the overview knows the counts of all its routes.
 * Levels define no tone and so fall back to mint.
 */
const routeCard = (route: RouteDefinition, status: string): Markup => html`
  <article class="lr-card" data-tone="${route.tone ?? 'mint'}">
    <small>${routeLabel(route)}</small>
    <h2>${route.title}</h2>
    <p>${route.description}</p>
    <footer>
      <span>${status}</span>
      <button type="button" class="v3-link" ${leadsToRoute(route)}>查看课程 →</button>
    </footer>
  </article>`;

/**
 * Offers either the report or the test. The two buttons share a view and differ only in
 * data-course="report".
 */
const assessmentOffer = (): Markup => {
  const { listening, reading } = state.v3Profile?.latestResult?.domains ?? {};
  // A domain without a practice label gives a falsy entry, which the filter drops. One labelled
  // domain is therefore enough to show the report, with a single line in it.
  const measured = [
    listening?.practiceLabel && html`<p>听力：${listening.practiceLabel}</p>`,
    reading?.practiceLabel && html`<p>文字理解：${reading.practiceLabel}</p>`,
  ].filter(Boolean);
  return measured.length > 0
    ? html`
      <aside class="lr-unsure">
        <div><strong>你的练习起点</strong>${measured}</div>
        <button type="button" class="v3-link" data-route="assessment-entry" data-course="report">查看测评 ›</button>
      </aside>`
    : html`
      <aside class="lr-unsure">
        <div><strong>不确定从哪开始？</strong><p>测评后查看个人练习建议</p></div>
        <button type="button" class="v3-link" data-route="assessment-entry">开始测评 ›</button>
      </aside>`;
};

export const renderRouteOverview = (kind: RouteKind): Markup => {
  const { name, heading, lead, note } = routeKinds[kind];
  // The placeholder brings no heading from here, so the frame is asked to make its title the
  // heading. The normal body below has its own h1 and goes without that option.
  if (!state.v3Catalog) return v3Frame(name, missingCatalogue(state), { titleIsHeading: true });
  const counts = learningRouteCounts(kind);
  const routes = routesOfKind(kind);
  // Closed means no course at this learner's age, but at least one when age is left out. A route
  // that is empty either way is not closed and reads "0 期可选".
  const closed = routes.filter((route) => !counts[route.id] && isForOlderLearners(route));
  const statusOf = (route: RouteDefinition) =>
    closed.includes(route) ? '适合更大的学习者' : `${counts[route.id] ?? 0} 期可选`;
  // The hint about slow lessons needs every route to be closed. With two of five levels closed,
  // those two cards say so themselves and the hint stays away.
  const body = html`
    <section class="lr-overview" data-route-overview="${kind}">
      <header class="learning-lead"><h1>${heading}</h1><p>${lead}</p></header>
      ${closed.length === routes.length && html`<div class="v3-empty">${slowLessonsInstead()}</div>`}
      ${kind === 'level' && levelSteps()}
      <div class="lr-cards">${routes.map((route) => routeCard(route, statusOf(route)))}</div>
      ${kind === 'level' && assessmentOffer()}
      <p class="lr-note">${note}</p>
    </section>`;
  return v3Frame(name, body);
};
