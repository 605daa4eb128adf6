// A learner's scored pronunciation attempts. This server scores none, so the history is empty.
import { requireLearner } from '../core/guard';
import type { RouteFamily } from '../core/services';

export const pronunciationRoutes: RouteFamily = (app, services) => {
  app.get('/api/pronunciation/history', (request) => {
    requireLearner(services, request);
    return {
      records: [],
      summary: { practicedSentences: 0, totalAttempts: 0, averageBestScore: 0, latestPracticedAt: '' },
    };
  });
};
