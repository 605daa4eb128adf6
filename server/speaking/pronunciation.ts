// Scoring a spoken sentence or word, for each source and for the legacy courses, and the history of a learner's scores.

import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import type { PracticeKind } from '../../src/core/learning/pronunciation';
import { CONTENT_SOURCES, type ContentSource } from '../../src/core/session/account_session';
import { LONGEST_REFERENCE } from '../../src/speaking/scoring/reference';
import { requireConnection } from '../accounts/sign_in/connections';
import { playableEpisodes } from '../catalogue/episodes';
import { Refusal } from '../core/failures';
import { digest, requireLearner } from '../core/guard';
import { emptyBody, identifier, readBody, text } from '../core/input';
import type { RouteFamily } from '../core/services';
import { addAttempt, clearPracticeHistory, practiceHistory } from './practice_records';
import { createScorer } from './scorer';

/**
 * `courseId` and `cueIndex` go into the key of the record, which is why the index has to be a
 * whole number from 0. `start` has to be finite and not negative.
 */
const takeSchema = v.object({
  courseId: identifier,
  cueIndex: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(100_000)),
  referenceText: text(LONGEST_REFERENCE),
  translation: v.optional(text(2000), ''),
  start: v.pipe(v.number(), v.finite(), v.minValue(0)),
  audioBase64: v.string(),
});

/**
 * The last part of the path for each kind. Sentence and word differ in their address and not in
 * the body they take.
 */
const sourceAddresses = { sentence: 'pronunciation', word: 'word-pronunciation' } as const;

export const pronunciationRoutes: RouteFamily = (app, services) => {
  const { store } = services;
  // One scorer serves all routes and is closed together with the server.
  const scorer = createScorer(services.print);
  app.addHook('onClose', scorer.close);

  // The way of a take: learner, body, episode, score, record. Each step throws if it fails, and
  // recording comes last, so a refused take leaves no attempt.
  const assess = async (request: FastifyRequest, source: ContentSource, kind: PracticeKind) => {
    const { accountId } = requireLearner(services, request);
    // `place` holds what remains, namely `cueIndex`, `translation` and `start`, and goes into the
    // attempt as it is.
    const { courseId, referenceText: sentence, audioBase64, ...place } = readBody(request, takeSchema);
    const episode = playableEpisodes(source).find(({ id }) => id === courseId);
    // Not 404. For a word, the app would conclude that this server scores no words at all.
    if (!episode) throw new Refusal(422, 'CONTENT_UNAVAILABLE', '这期节目已无法测评，录音仍可回放。');
    const result = await scorer.score(accountId, Buffer.from(audioBase64, 'base64'), sentence, kind);
    // Checked again, because the account may have been deleted while the take was waiting.
    const owner = requireLearner(services, request);
    const score = result.scores.overall;
    // The id is derived from the audio itself, so the app need not send one: the same recording
    // sent again yields the same digest, and `addAttempt` returns the existing record.
    const attempt = { episode, kind, sentence, ...place, score, at: services.now(), takeId: digest(audioBase64) };
    const record = addAttempt(store, owner, attempt);
    // Spreading `false` adds nothing, so the answer for a sentence has no `kind`. The summary is
    // computed after the attempt was added and includes it.
    return { ...(kind === 'word' && { kind }), result, record, summary: practiceHistory(store, owner).summary };
  };

  for (const source of CONTENT_SOURCES) {
    for (const kind of ['sentence', 'word'] as const) {
      app.post(`/api/v3/source/${source}/${sourceAddresses[kind]}`, (request) => {
        // Checked here and not in `assess`, because the legacy route below shares that function
        // and asks for no connection.
        requireConnection(services, request, source);
        return assess(request, source, kind);
      });
    }
  }

  // Counts as the learn source, so attempts made here and through that source's own route add up
  // in the same records.
  app.post('/api/pronunciation/assess', (request) => assess(request, 'learn', 'sentence'));

  app.get('/api/pronunciation/history', (request) => practiceHistory(store, requireLearner(services, request)));

  app.post('/api/pronunciation/history/clear', (request) => {
    // The learner is settled before anything is removed, and the same owner is used for clearing
    // and for the answer.
    const owner = requireLearner(services, request);
    readBody(request, emptyBody);
    clearPracticeHistory(store, owner);
    return practiceHistory(store, owner);
  });
};
