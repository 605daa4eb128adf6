// The table of views: which function draws each of them.

import { learnerSpaceView } from '../accounts/learners/learners_view';
import { renderForgot, renderLogin } from '../accounts/sign_in/legacy_pages';
import { welcomeView } from '../accounts/sign_in/welcome';
import { v3AssessmentEntry } from '../assessment/entry_page';
import { v3Library } from '../catalogue/discovery/page';
import { v3Enabled } from '../core/shell/appearance';
import { catalogCourse } from '../core/learning/courses';
import { v3Frame } from '../core/shell/frame';
import { ownerMark } from '../core/late_answers';
import type { MarkupValue } from '../core/markup';
import { hasKey } from '../core/outside';
import { isPlaybackHistoryPage } from '../core/routing/page_state';
import type { View } from '../core/routing/routes';
import { state } from '../core/state';
import { learningUpgradeOptions } from '../learning_home/model/home_options';
import { storedPlan } from '../learning_home/model/stored_plan';
import { v3Plan } from '../learning_home/plan_page';
import { renderPlaybackHistory } from '../learning_home/playback_history_page';
import { v3Home } from '../learning_home/today/today_page';
import { renderAbout, renderLegalDocument } from '../onboarding/legal_pages';
import { studyOverview } from '../study/overview';
import { laterView, type LaterView } from './later_view';
import { v3Challenge } from './practice_game';
import { renderProfile } from './profile_page';

/** Views whose folders are still to come. */
const laterViews = {
  bedtime: { name: '睡前听', tab: 'home' },
  learn: { name: '本期学习', tab: 'library', ofEpisode: true },
  continuous: { name: '连续跟读', tab: 'library' },
  transcripts: { name: '文稿库', tab: 'library' },
  transcript: { name: '文稿精读', tab: 'library', ofEpisode: true },
  magazines: { name: '今日外刊', tab: 'library' },
  magazine: { name: '本期外刊', tab: 'library' },
  learning: { name: '学习', tab: 'learning' },
  review: { name: '词句复习', tab: 'learning' },
  words: { name: '单词学习', tab: 'learning' },
  levels: { name: '等级进阶', tab: 'learning', legacyTab: 'home' },
  'level-route': { name: '等级课程', tab: 'learning' },
  paths: { name: '场景路线', tab: 'learning' },
  path: { name: '路线课程', tab: 'learning' },
  checkin: { name: '每日签到', tab: 'profile' },
  'my-playlist': { name: '我的播放列表', tab: 'profile' },
  ai: { name: '学习助手', tab: 'profile' },
  manual: { name: '使用帮助', tab: 'profile' },
  inbox: { name: '消息', legacyTab: 'profile' },
} satisfies Partial<Record<View, LaterView>>;

/** Views that are drawn for some learners, while the form that the others need is still to come. */
const laterForms = {
  legacyHome: { name: '今天', tab: 'home' },
  legacyLibrary: { name: '资源库', tab: 'library' },
  plan: { name: '学习计划', tab: 'learning' },
  assessment: { name: '学习起点测评', tab: 'learning' },
  courseProgress: { name: '课程进度', tab: 'learning' },
} satisfies Record<string, LaterView>;

const drawnByFlow = (): MarkupValue => '';

const views: Record<Exclude<View, keyof typeof laterViews>, () => MarkupValue> = {
  welcome: () => welcomeView(0),
  introduction: () => welcomeView(1),
  // The current interface has a flow for these two.
  login: renderLogin,
  forgot: renderForgot,
  register: drawnByFlow,
  'learner-info': drawnByFlow,
  home: () => (v3Enabled() ? v3Home(state, learningUpgradeOptions()) : laterView(laterForms.legacyHome)),
  'my-plan': () => (v3Enabled() && !state.v3Profile?.latestResult ? v3Plan(storedPlan()) : laterView(laterForms.plan)),
  'assessment-entry': () => (state.authed ? laterView(laterForms.assessment) : v3AssessmentEntry()),
  library: () => (v3Enabled() ? v3Library(state) : laterView(laterForms.legacyLibrary)),
  timeline: () => v3Library(state),
  games: () => v3Library(state),
  content: () => v3Frame('本期学习', studyOverview(catalogCourse(state.currentId), ownerMark(), ['watch']), 'library'),
  // The source player lives in the player layer.
  watch: () => '',
  challenge: v3Challenge,
  profile: renderProfile,
  'profile-archive': renderProfile,
  'learner-space': learnerSpaceView,
  'course-records': () => (isPlaybackHistoryPage() ? renderPlaybackHistory() : laterView(laterForms.courseProgress)),
  about: renderAbout,
  terms: () => renderLegalDocument('terms'),
  privacy: () => renderLegalDocument('privacy'),
};

export const viewMarkup = (): MarkupValue => {
  const { view } = state;
  return hasKey(laterViews, view) ? laterView(laterViews[view]) : views[view]();
};
