// Which accounts have completed the guided tour, and on which client.

import { existsSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { firstLoginTourVoiceDirectory, TOUR_STATUS } from '../../src/onboarding/tour/addresses';
import { badRequest, Refusal } from '../core/failures';
import { sendFile } from '../core/files';
import { requireSession } from '../core/guard';
import { identifier, queryText, readBody } from '../core/input';
import { accountOwner, recordsOfKind } from '../core/records';
import type { RouteFamily } from '../core/services';

/** If this name changes, everybody sees the tour once more. */
const scope = 'first-login-v1';

/** The completed scope, by client. */
const completions = recordsOfKind<string>('completed-tour');

const clientSchema = v.picklist(['web', 'app']);
const completionSchema = v.object({ client: clientSchema, scope: identifier });

export const tourRoutes: RouteFamily = (app, services) => {
  const { store, webFolder, showsTour } = services;

  app.get(TOUR_STATUS, (request) => {
    const records = completions(store, accountOwner(requireSession(services, request)));
    const client = queryText(request, 'client');
    if (!v.is(clientSchema, client)) throw badRequest();
    return { completed: !showsTour || records.get(client) === scope, scope };
  });

  app.post(TOUR_STATUS, (request) => {
    const records = completions(store, accountOwner(requireSession(services, request)));
    const completion = readBody(request, completionSchema);
    if (completion.scope !== scope) throw new Refusal(409, 'TOUR_CHANGED', '操作引导已经更新，请刷新页面。');
    records.put(completion.client, scope);
    return { completed: true };
  });

  // The device's own voice reads a step without a recording. An empty answer keeps that from looking like a fault.
  const voices = join(webFolder, firstLoginTourVoiceDirectory);
  for (const base of ['/', '/study/']) {
    app.get<{ Params: { file: string } }>(`${base}${firstLoginTourVoiceDirectory}/:file`, ({ params }, reply) =>
      existsSync(voices) ? sendFile(reply, voices, params.file, 'revalidated') : reply.code(204).send(),
    );
  }
};
