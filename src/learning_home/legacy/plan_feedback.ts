// "太难", "太简单", "不感兴趣": another course takes the place of one in the personal plan.

import { persistPersonalLearningProfile } from '../../accounts/account_syncs';
import { readLearnerAge } from '../../accounts/profile/profile_sync';
import { rememberOwner } from '../../core/late_answers';
import { readLearningUpgradeJson } from '../../core/learning/personal_plan';
import { readPersonalPlan } from '../../core/learning/placement_records';
import { learnerStorageKey } from '../../core/session/learner_scope';
import { showToast } from '../../core/shell/toast';
import { render } from '../../core/signals';
import { anyRecord } from '../../core/values/readers';
import { state } from '../../core/state';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { LISTENING_PLACEMENT_STORAGE_KEY, PERSONAL_PLAN_STORAGE_KEY } from '../../core/storage/storage_keys';
import { completedCourseIds } from '../../plans/personal/plan_builder';
import { replacePersonalPlanCourse, VERIFIED_ONLY_POLICY } from '../../plans/personal/recommender';
import { PLAN_NOT_SAVED } from '../../plans/plan_storage';

const replacedMessages = new Map([
  ['too-hard', '已换成更合适难度的课程'],
  ['too-easy', '已提高后续课程难度'],
  ['not-interested', '已避开相似主题'],
]);

const NO_REPLACEMENT = '暂时没有更多通过审核的素材，原计划和学习记录已保留';

const AGE_NEEDED = '计划没有改变：适龄的节目要按年龄挑选，请先在学习者资料里填写年龄';

/** Which reviewed courses may come in depends on the learner's age, so the change waits until that is known. */
export const updatePersonalPlanFromFeedback = async (courseId: string, feedback = 'replace'): Promise<void> => {
  const sameOwner = rememberOwner();
  // A failed read becomes null, while undefined means the profile was read but holds no age. The
  // two part ways below: null stops any change, undefined only one to a plan under the
  // verified-only policy.
  const age = await readLearnerAge().catch(() => null);
  // If the owner changed during the wait, the answer is dropped without a message, since the plan
  // read below would belong to someone else.
  if (!sameOwner()) return;
  if (age === null) return showToast('暂时无法连接学习档案，计划没有改变，请稍后重试');
  // Reading the plan after the wait keeps a change that was stored in the meantime from being
  // overwritten.
  const plan = readLearningUpgradeJson(PERSONAL_PLAN_STORAGE_KEY, readPersonalPlan);
  if (!plan) return;
  if (age === undefined && plan.eligibilityPolicy === VERIFIED_ONLY_POLICY) return showToast(AGE_NEEDED);
  // The page lists a path's courses when the plan's own have all left the catalogue.
  if (!plan.courseIds.includes(courseId)) return showToast('这门课不在当前计划中，可以通过“调整计划”重新安排');

  const changed = replacePersonalPlanCourse(plan, state.courses, courseId, feedback, {
    completedCourseIds: completedCourseIds(state.progress),
    startedCourseIds: Object.keys(state.progress),
    age,
  });
  // The same object coming back means the replacement was refused. A search that finds no
  // substitute still returns a new plan with a longer history, so it passes this check.
  if (changed === plan) return showToast('这项已经开始或完成，原记录保留；请调整后续学习素材');
  // The device comes first: if it cannot keep the plan, nothing is sent to the account and the
  // page is not redrawn.
  if (!tryStore(deviceStorage(), learnerStorageKey(PERSONAL_PLAN_STORAGE_KEY), JSON.stringify(changed))) {
    return showToast(PLAN_NOT_SAVED);
  }

  void persistPersonalLearningProfile(changed, readLearningUpgradeJson(LISTENING_PLACEMENT_STORAGE_KEY, anyRecord));
  // The newest entry stands first in the history. Without a replacementCourseId the feedback was
  // recorded but the courses stayed as they were.
  const replaced = changed.feedbackHistory[0]?.replacementCourseId;
  showToast(replaced ? (replacedMessages.get(feedback) ?? '已替换课程') : NO_REPLACEMENT);
  render();
};
