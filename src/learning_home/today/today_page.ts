// The home page "今天" of the current interface.

import { publishedMagazineCourse } from '../../catalogue/discovery/discovery_rules';
import { homeEditorialHero } from '../../catalogue/home/editorial_home';
import { showText } from '../../core/controls';
import { findAll } from '../../core/elements';
import { fragmentFrom, html, type Markup } from '../../core/markup';
import { updateElement } from '../../core/markup_update';
import { v3Frame } from '../../core/shell/frame';
import { chevron } from '../../core/shell/icons';
import { state, type AppState } from '../../core/state';
import type { TodayPlanSummary } from '../../plans/current_plan';
import { dueCounts, type LearningHomeOptions } from '../model/home_options';
import { studyStreak } from '../model/study_days';
import { routeEntryCards } from '../routes/route_overview';
import { dailyCard, homeLink, reviewButtons, type TodayModel } from './daily_card';
import { newestDocuments } from './newest_documents';

/**
 * Drawn only for a learner with no assessment result of any kind, as decided in `renderToday`.
 */
const placementPrompt = (): Markup => html`
  <section class="home112-placement">
    <div><strong>找到你的听力起点</strong><small>了解当前听读情况，安排下一步练习</small></div>
    ${homeLink('assessment-entry', '开始测评')}
  </section>`;

/**
 * The buttons have no listeners of their own. What they do hangs on `data-summit-slow` and
 * `data-route`, so these attributes must survive a change of the markup.
 */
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
  // Any one of the three sources is enough. A placement result in the model counts even when the
  // profile is missing, and it hides the prompt to take the test.
  const assessed = Boolean(v3Profile?.latestCompletedAssessment || v3Profile?.latestResult || model.placementResult);
  return html`
    <section class="home112" data-learning-upgrade-root>
      ${homeEditorialHero(appState, model, { checkin, magazine: publishedMagazineCourse(v3Catalog) })}
      ${dailyCard(model, assessed, appState.v3Error)}
      ${!assessed && placementPrompt()}
      ${routeEntryCards()}
      ${quickListening()}
      ${newestDocuments(appState)}
    </section>`;
};

/**
 * Both parts are optional, and the page can be drawn without either.
 */
interface TodayParts {
  actionPlan?: TodayPlanSummary;
  /** The body of the entry to the daily check-in. */
  checkin?: Markup;
}

/**
 * The action plan is merged into the options and so reaches the daily card as part of the model.
 * The check-in body travels separately, because only the hero at the top shows it.
 */
export const v3Home = (
  appState: AppState,
  options: LearningHomeOptions,
  { actionPlan, checkin }: TodayParts = {},
): Markup => v3Frame('今天', renderToday(appState, { ...options, actionPlan }, checkin), { compactHome: true });

/** The parts of the page that depend on the progress. */
const PROGRESS_PARTS = '.home112-daily, [data-editorial-greeting] > p';

/** For progress that another device has made. A redraw of the whole page would make its pictures flicker. */
export const updateToday = (draw: () => Markup): void => {
  // When the page shows none of these parts, `draw` is not called at all, so a call from elsewhere
  // in the app costs only this query.
  const shown = findAll(document, PROGRESS_PARTS);
  // Old and new parts are paired by their position in the document. `draw` must therefore give the
  // parts in the same order, and no more of them than are on the page.
  const wanted = shown.length > 0 ? findAll(fragmentFrom(draw()), PROGRESS_PARTS) : [];
  for (const [index, part] of wanted.entries()) updateElement(shown[index]!, part);
};

/** For reviews that were graded on another device, or elsewhere on this one, and for days of study that have come. */
export const updateDueCounts = (): void => {
  // Without the review buttons on the page `shown` is null, and the counts are not worked out.
  const shown = document.querySelector('.home112-reviews');
  const wanted = shown && fragmentFrom(reviewButtons(dueCounts())).firstElementChild;
  if (wanted) updateElement(shown, wanted);
  // The number of study days sits outside the review buttons, so it is looked up separately and
  // changes even when those are absent. Only its text is replaced.
  const days = document.querySelector('[data-editorial-greeting] > p b');
  if (days) showText(days, String(studyStreak(state.progress)));
};
