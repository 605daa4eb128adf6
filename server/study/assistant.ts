// The status of the study assistant. This server has no language model behind it, and says so.
import { requireLearner } from '../core/guard';
import type { RouteFamily } from '../core/services';

export const assistantRoutes: RouteFamily = (app, services) => {
  app.get('/api/ai/status', (request) => {
    requireLearner(services, request);
    return { settings: { providerConfigured: false }, quota: { limited: false }, budget: { limited: false } };
  });
};
