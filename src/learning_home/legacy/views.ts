// The learning pages of the legacy interface by their routes.

import { state } from '../../core/state';
import { learningUpgradeCreateModel } from '../model/home_model';
import { learningUpgradeOptions } from '../model/home_options';
import { learningUpgradeRenderHome } from './home_page';
import { learningUpgradeRenderLevels } from './levels';
import { learningUpgradeRenderPathDetail, learningUpgradeRenderPaths } from './paths_pages';
import { learningUpgradeRenderPersonalPlan } from './personal_plan_page';

/**
 * A new model is built at each call, so a page shows the state at the time of drawing and not that
 * of the import.
 */
const currentModel = () => learningUpgradeCreateModel(learningUpgradeOptions());

/**
 * The keys are the route names. The levels page is handed over directly, as it takes no model.
 */
export const legacyLearningViews = {
  home: () => learningUpgradeRenderHome(currentModel()),
  levels: learningUpgradeRenderLevels,
  'my-plan': () => learningUpgradeRenderPersonalPlan(currentModel()),
  paths: () => learningUpgradeRenderPaths(currentModel()),
  // The current id is read inside the function, so it is the one set just before the draw.
  path: () => learningUpgradeRenderPathDetail(state.currentId, currentModel()),
};
