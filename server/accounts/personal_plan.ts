// A learner's personal plan and placement result. Of two copies of either, the later one is kept.
import * as v from 'valibot';
import type { JsonRecord } from '../../src/core/outside';
import { personalProfileTimestamp } from '../../src/core/learning/personal_plan';
import { requireLearner } from '../core/guard';
import { openRecord, readBody } from '../core/input';
import { recordsOfKind, type Records } from '../core/records';
import type { RouteFamily } from '../core/services';

const planRecords = recordsOfKind<JsonRecord>('personal-plan');

/**
 * A missing or null value passes and means that nothing is offered under that name, so a client
 * may send the plan without the placement result.
 */
const offered = v.nullish(openRecord(500_000));
const uploadSchema = v.object({ personalPlan: offered, placementResult: offered });

const planReply = (records: Records<JsonRecord>) => ({
  personalPlan: records.get('personalPlan') ?? null,
  placementResult: records.get('placementResult') ?? null,
});

export const personalPlanRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  app.get('/api/learning/personal-plan', (request) => planReply(planRecords(store, requireLearner(services, request))));

  app.post('/api/learning/personal-plan', (request) => {
    const records = planRecords(store, requireLearner(services, request));
    const upload = readBody(request, uploadSchema);
    return store.transaction(() => {
      // The schema drops unknown keys, so the names can only be personalPlan and placementResult.
      // The two are judged apart: one may be stored while the other keeps its older copy.
      for (const [name, record] of Object.entries(upload)) {
        const stored = records.get(name);
        // An empty offer is skipped and deletes nothing. On equal timestamps the upload replaces
        // the stored copy.
        if (record && personalProfileTimestamp(record) >= personalProfileTimestamp(stored)) records.put(name, record);
      }
      return planReply(records);
    });
  });
};
