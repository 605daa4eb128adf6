// A learner's personal plan and placement result. The plan is made here from the learner's choices, or uploaded by a
// device that has changed it. The later of two uploaded copies counts.

import * as v from 'valibot';
import { personalProfileTimestamp } from '../../../src/core/learning/personal_plan';
import {
  readExcludedIds,
  readFeedbackHistory,
  readPersonalPlan,
  readPlacementResult,
  type PersonalLearningPlan,
  type PlacementResult,
} from '../../../src/core/learning/placement_records';
import type { JsonRecord } from '../../../src/core/values/outside';
import { buildPersonalLearningPlan, completedCourseIds } from '../../../src/plans/personal/plan_builder';
import { preferencesOfPlan, type RawPreferences } from '../../../src/plans/personal/preferences';
import { VERIFIED_ONLY_POLICY } from '../../../src/plans/personal/recommender';
import { profileOf } from '../../accounts/profiles';
import { progressOf } from '../../accounts/progress';
import { editionCourse } from '../../catalogue/courses';
import { playableEpisodes } from '../../catalogue/episodes';
import { Refusal } from '../../core/failures';
import { requireLearner } from '../../core/guard';
import { openRecord, readBody } from '../../core/input';
import { recordsOfKind, type Owner } from '../../core/records';
import type { RouteFamily, Services } from '../../core/services';
import type { Store } from '../../core/store';

/**
 * The plan and the placement result share this kind under two fixed names, 'personalPlan' and
 * 'placementResult'. The upload route uses its body's field names as these keys, so renaming a
 * field there would also change where the record is stored.
 */
const planRecords = recordsOfKind<JsonRecord>('personal-plan');

/**
 * A device may leave out either record or send null. The route skips both cases.
 */
const offered = v.nullish(openRecord(500_000));
/**
 * The two removal lists become empty arrays when they are missing, so their readers have a value
 * to work on. A request with preferences must therefore bring its removals along: the new plan is
 * built from the lists in the request, not from those of the stored plan.
 */
const requestSchema = v.object({
  personalPlan: offered,
  placementResult: offered,
  preferences: v.optional(openRecord(1000)),
  excludedCourseIds: v.pipe(v.optional(v.unknown(), []), v.transform(readExcludedIds)),
  feedbackHistory: v.pipe(v.optional(v.unknown(), []), v.transform(readFeedbackHistory)),
});

type Removals = Partial<Pick<PersonalLearningPlan, 'excludedCourseIds' | 'feedbackHistory'>>;

/**
 * Turns a record that is not there into null, because a field that is undefined would vanish from
 * the JSON reply. The placement's last step also reads the plan through this.
 */
export const planReply = (store: Store, owner: Owner) => {
  const records = planRecords(store, owner);
  return { personalPlan: records.get('personalPlan') ?? null, placementResult: records.get('placementResult') ?? null };
};

/** If the learner's age is known, only courses that were reviewed for it are chosen. */
const makePlan = ({ store, now }: Services, owner: Owner, choices: RawPreferences, removals: Removals = {}) => {
  // The result comes from the store and not from a parameter, so a caller has to store a new
  // result before it asks for a plan.
  const stored = planReply(store, owner);
  const result = readPlacementResult(stored.placementResult);
  if (!result?.level || !result.skills) throw new Refusal(409, 'PLACEMENT_REQUIRED', '请先完成听力定级测试。');
  // An age of null becomes undefined here. The tests below compare with undefined, so a null would
  // otherwise switch on the strict choice for a learner whose age is not known.
  const age = profileOf(store, owner)?.age ?? undefined;
  const courses = playableEpisodes('learn').map((episode) => editionCourse(episode, now()));
  const plan = buildPersonalLearningPlan(result, choices, now(), courses, {
    excludedCourseIds: removals.excludedCourseIds,
    feedbackHistory: removals.feedbackHistory,
    completedCourseIds: completedCourseIds(progressOf(store, owner)),
    strictEligibility: age !== undefined,
    age,
  });
  // Counts on from the stored plan, which may be one uploaded in the same request: a stored
  // revision 4 gives 5, and no readable plan gives 1.
  const revision = (readPersonalPlan(stored.personalPlan)?.revision ?? 0) + 1;
  const candidateStatus = plan.courseIds.length > 0 ? 'ready' : 'insufficient';
  // Without an age this is false, and spreading false adds no fields.
  const policy = age !== undefined && { eligibilityPolicy: VERIFIED_ONLY_POLICY, candidateStatus };
  // The later spreads win, so the revision counted here replaces one that the builder may have
  // set.
  planRecords(store, owner).put('personalPlan', { ...plan, ...policy, revision });
};

/** A new result gets a plan at once. It takes over the choices and removals of the last plan. */
export const savePlacement = (services: Services, owner: Owner, result: PlacementResult): void => {
  const records = planRecords(services.store, owner);
  const earlier = readPersonalPlan(records.get('personalPlan'));
  // Stored before the plan is made, because makePlan reads the result back from the store and
  // would otherwise use the last one or refuse.
  records.put('placementResult', { ...result });
  makePlan(services, owner, earlier ? preferencesOfPlan(earlier) : {}, earlier);
};

export const personalPlanRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  app.get('/api/learning/personal-plan', (request) => planReply(store, requireLearner(services, request)));

  app.post('/api/learning/personal-plan', (request) => {
    const owner = requireLearner(services, request);
    const records = planRecords(store, owner);
    const { personalPlan, placementResult, preferences, ...removals } = readBody(request, requestSchema);
    return store.transaction(() => {
      for (const [name, record] of Object.entries({ personalPlan, placementResult })) {
        // The upload also wins when both times are equal, so a device can send the same copy
        // again.
        const stored = records.get(name);
        if (record && personalProfileTimestamp(record) >= personalProfileTimestamp(stored)) records.put(name, record);
      }
      // Runs after the uploads, so an uploaded result that was accepted is the basis of the new
      // plan, and the new plan replaces an uploaded one.
      if (preferences) makePlan(services, owner, preferences, removals);
      // Replies with what is stored now, so a device whose copy was older receives the later one.
      return planReply(store, owner);
    });
  });
};
