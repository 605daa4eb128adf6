// A learner's saved word cards. No address of this server saves one, so the list is empty.
import { requireLearner } from '../core/guard';
import type { RouteFamily } from '../core/services';

export const wordCardRoutes: RouteFamily = (app, services) => {
  app.get('/api/word-cards', (request) => {
    requireLearner(services, request);
    return { cards: [] };
  });
};
