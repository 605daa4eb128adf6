// The home page "今天" of the current interface.

import type { Course } from '../../catalogue/course';
import { publishedMagazineCourse } from '../../catalogue/discovery/discovery_rules';
import { homeEditorialHero } from '../../catalogue/home/editorial_home';
import { findAll } from '../../core/elements';
import { remembered } from '../../core/values/lazy';
import { coursesById } from '../../core/learning/courses';
import { latestSourceLearning } from '../../core/learning/resume_positions';
import { fragmentFrom, html, type Markup } from '../../core/markup';
import { updateElement } from '../../core/markup_update';
import { browserLearnerId } from '../../core/session/learner_scope';
import { v3Frame } from '../../core/shell/frame';
import { chevron } from '../../core/shell/icons';
import type { AppState } from '../../core/state';
import { deviceStorage } from '../../core/storage/storage';
import type { TodayPlanSummary } from '../../plans/current_plan';
import { learningUpgradeCreateModel } from '../model/home_model';
import { dueCounts, type LearningHomeOptions } from '../model/home_options';
import { routeEntryCards } from '../routes/route_overview';
import { dailyCard, homeLink, reviewButtons, type TodayModel } from './daily_card';
import { newestDocuments } from './newest_documents';

const placementPrompt = (): Markup => html`
  <section class="home112-placement">
    <div><strong>找到你的听力起点</strong><small>了解当前听读情况，安排下一步练习</small></div>
    ${homeLink('assessment-entry', '开始测评')}
  </section>`;

const quickListening = (): Markup => html`
  <nav class="home112-quick" aria-label="轻松听英语">
    <button type="button" data-summit-slow>
      <img src="./assets/v3/today98/slow.webp" alt="">
      <span><strong>慢速英语</strong><small>清晰原声，轻松起步</small></span>${chevron()}
    </button>
    <button type="button" data-route="bedtime">
      <span class="home112-bedtime" aria-hidden="true"></span>
      <span><strong>睡前听</strong><small>听单连播 · 定时停止</small></span>${chevron()}
    </button>
  </nav>`;

const renderToday = (appState: AppState, model: TodayModel, checkin?: Markup): Markup => {
  const { v3Profile, v3Catalog } = appState;
  const assessed = Boolean(v3Profile?.latestCompletedAssessment || v3Profile?.latestResult || model.placementResult);
  return html`
    <section class="home112" data-learning-upgrade-root>
      ${homeEditorialHero(appState, model, { checkin, magazine: publishedMagazineCourse(v3Catalog) })}
      ${dailyCard(appState, model, assessed)}
      ${!assessed && placementPrompt()}
      ${routeEntryCards()}
      ${quickListening()}
      ${newestDocuments(appState)}
    </section>`;
};

/** Adds the members that only the legacy list has. */
const overLegacyRecords = remembered((legacy: readonly Course[]) => {
  const known = coursesById(legacy);
  return remembered((catalog: readonly Course[]) =>
    catalog.map((course) => (known.has(course.id) ? { ...known.get(course.id), ...course } : course)),
  );
});

interface TodayParts {
  actionPlan?: TodayPlanSummary;
  /** The body of the entry to the daily check-in. */
  checkin?: Markup;
}

export const v3Home = (
  appState: AppState,
  options: LearningHomeOptions,
  { actionPlan, checkin }: TodayParts = {},
): Markup => {
  const { authed, v3Catalog = [], v3SourceAccounts: sourceAccounts } = appState;
  const catalog = overLegacyRecords(options.courses)(v3Catalog);
  const played = { catalog, sourceAccounts, progress: options.progress, learner: browserLearnerId() };
  const left = authed ? latestSourceLearning(deviceStorage(), played) : undefined;
  const plan = actionPlan?.course && actionPlan;
  // The page shows no paths, so none are built.
  const model = learningUpgradeCreateModel({ ...options, courses: catalog, learningPaths: [] }, { plan, left });
  return v3Frame('今天', renderToday(appState, { ...model, actionPlan }, checkin), { compactHome: true });
};

/** The parts of the page that depend on the progress. */
const PROGRESS_PARTS = '.home112-daily, [data-editorial-greeting] > p';

/** For progress that another device has made. A redraw of the whole page would make its pictures flicker. */
export const updateToday = (draw: () => Markup): void => {
  const shown = findAll(document, PROGRESS_PARTS);
  const wanted = shown.length > 0 ? findAll(fragmentFrom(draw()), PROGRESS_PARTS) : [];
  for (const [index, part] of wanted.entries()) updateElement(shown[index]!, part);
};

/** For reviews that were graded on another device, or elsewhere on this one. */
export const updateDueCounts = (): void => {
  const shown = document.querySelector('.home112-reviews');
  const wanted = shown && fragmentFrom(reviewButtons(dueCounts())).firstElementChild;
  if (wanted) updateElement(shown, wanted);
};
