// The screen of a result, on which the learner's choices become a personal plan.

import type { PersonalLearningPlan, PlacementResult } from '../../core/learning/placement_records';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { buildPersonalLearningPlan, completedCourseIds } from '../../plans/personal/plan_builder';
import { defaultPersonalPlanPreferences, preferencesOfPlan } from '../../plans/personal/preferences';
import { answerActions } from './actions';
import { requestPlan, type Background } from './protocol';
import { preferenceGroups, resultView, type Outcome } from './result_view';
import { storeOutcome } from './stored_outcome';

interface ResultOptions {
  result: PlacementResult;
  plan: PersonalLearningPlan | undefined;
  /** For a plan that the page builds itself, when the server builds none. */
  background: Background;
  onRestart: () => unknown;
}

/**
 * Any failure of the request leads to a plan built here from the background's courses and
 * progress. Exclusions and feedback of the earlier plan go along either way, so a new plan does
 * not forget them.
 */
const obtainPlan = async ({ result, plan, preferences }: Outcome, { courses, progress }: Background) => {
  const removals = { excludedCourseIds: plan?.excludedCourseIds ?? [], feedbackHistory: plan?.feedbackHistory ?? [] };
  try {
    // The await keeps a rejection inside the try. A bare return would hand the rejected promise to
    // the caller and skip the fallback.
    return await requestPlan({ preferences, ...removals });
  } catch {
    // The page's own builder is used only with a level and skills. Without them the caller gets
    // undefined and leaves the screen as it was.
    if (!result.level || !result.skills) return undefined;
    const options = { ...removals, completedCourseIds: completedCourseIds(progress) };
    return buildPersonalLearningPlan(result, preferences, Date.now(), courses, options);
  }
};

export const mountResult = (root: HTMLElement, { result, plan, background, onRestart }: ResultOptions): Dispose => {
  const lifetime = createLifetime();
  const preferences = plan ? preferencesOfPlan(plan) : defaultPersonalPlanPreferences(result);
  const outcome: Outcome = { result, plan, preferences };
  const draw = () => updateMarkup(root, resultView(outcome));
  let generating = false;

  const generatePlan = async () => {
    if (generating) return;
    generating = true;
    const made = await obtainPlan(outcome, background);
    generating = false;
    if (!made) return;
    // Storing comes before the check of the lifetime, so a plan that arrives after the learner has
    // left is still kept. Only the drawing is skipped.
    outcome.unsaved = !storeOutcome({ plan: made });
    if (lifetime.ended) return;
    outcome.plan = made;
    draw();
    lifetime.nextFrame(() =>
      root.querySelector('#generated-plan')?.scrollIntoView({ behavior: 'smooth', block: 'center' }),
    );
  };

  setMarkup(root, resultView(outcome));
  answerActions(root, lifetime, {
    preference: ({ dataset }) => {
      const group = preferenceGroups.find(({ field }) => field === dataset.preferenceField);
      // The field name comes from the table and not straight from the markup, so an unknown one
      // changes nothing. The plan on show stays until a new one is generated.
      if (group) outcome.preferences = { ...outcome.preferences, [group.field]: dataset.preferenceValue };
      draw();
    },
    'generate-plan': generatePlan,
    restart: onRestart,
  });
  return lifetime.end;
};
