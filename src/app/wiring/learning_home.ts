// What the main page needs for the tabs "今天" and "学习".

import { journeyWithResult } from '../../assessment/start/result_report';
import { publishedMagazineCourse } from '../../catalogue/discovery/discovery_rules';
import { mountEditorialHome } from '../../catalogue/home/editorial_home';
import { createLifetime, listen } from '../../core/lifetime';
import { isPlaybackHistoryPage } from '../../core/routing/page_state';
import { go } from '../../core/routing/router';
import { apiJson } from '../../core/session/transport';
import { v3Enabled } from '../../core/shell/appearance';
import { state } from '../../core/state';
import { experienceOpenRule, learningCourseRule } from '../../learning_home/course_opening';
import { renderLearningHub } from '../../learning_home/hub/learning_hub';
import { learningUpgradeBindInteractions, type LearningAction } from '../../learning_home/interactions';
import { learningUpgradeOptions } from '../../learning_home/model/home_options';
import { storedPlan } from '../../learning_home/model/stored_plan';
import { v3Plan } from '../../learning_home/plan_page';
import {
  handleHistorySearch,
  playbackHistoryRules,
  renderPlaybackHistory,
} from '../../learning_home/playback_history_page';
import { renderRouteOverview } from '../../learning_home/routes/route_overview';
import { handleRouteListClick, renderLearningRoute } from '../../learning_home/routes/route_page';
import { homeReviewRule } from '../../learning_home/today/daily_card';
import { v3Home } from '../../learning_home/today/today_page';
import { todayPlan } from '../../plans/current_plan';
import { laterView } from '../later_view';
import type { Mount, Wiring } from './wiring';

const watchCourse = ({ courseId, resume }: LearningAction): void => {
  state.resumeOnNextLearn = resume;
  go('watch', courseId);
};

const mountHomePage: Mount = ({ routeSurface }) => {
  const root = routeSurface.querySelector<HTMLElement>('[data-learning-upgrade-root]');
  if (!root) return undefined;
  const lifetime = createLifetime();
  lifetime.add(learningUpgradeBindInteractions(root, { onCourseSelect: watchCourse }));
  lifetime.add(mountEditorialHome(root, apiJson, () => publishedMagazineCourse(state.v3Catalog)));
  return lifetime.end;
};

export const learningHomeWiring = {
  views: {
    home: () =>
      v3Enabled() ? v3Home(state, learningUpgradeOptions(), todayPlan()) : laterView({ name: '今天', tab: 'home' }),
    'my-plan': () =>
      v3Enabled() ? v3Plan(state, storedPlan(), journeyWithResult) : laterView({ name: '学习计划', tab: 'learning' }),
    learning: () => (v3Enabled() ? renderLearningHub() : laterView({ name: '学习', tab: 'learning' })),
    levels: () => (v3Enabled() ? renderRouteOverview('level') : laterView({ name: '等级进阶', tab: 'home' })),
    'level-route': () => renderLearningRoute('level', state.currentId),
    paths: () => (v3Enabled() ? renderRouteOverview('scene') : laterView({ name: '场景路线', tab: 'learning' })),
    path: () =>
      v3Enabled() ? renderLearningRoute('scene', state.currentId) : laterView({ name: '路线课程', tab: 'learning' }),
    'course-records': () =>
      isPlaybackHistoryPage() ? renderPlaybackHistory() : laterView({ name: '课程进度', tab: 'learning' }),
  },
  widgets: { home: mountHomePage },
  clickRules: [...playbackHistoryRules, learningCourseRule, experienceOpenRule, homeReviewRule],
  listen: ({ app }) => {
    listen(app, 'click', handleRouteListClick);
    listen(app, 'input compositionend', handleHistorySearch);
  },
} satisfies Wiring;
