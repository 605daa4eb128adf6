// The addresses of the listening placement. The right answers and the texts of the recordings never leave the server,
// and no reply before the result says whether an answer was right.

import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { BANK_VERSION, type ListeningBankItem } from '../../../src/assessment/placement/bank';
import { DAY } from '../../../src/core/values/beijing_days';
import type { PlacementResult } from '../../../src/core/learning/placement_records';
import { shuffled } from '../../../src/core/values/lists';
import { badRequest, Refusal } from '../../core/failures';
import { requireLearner } from '../../core/guard';
import { identifier, readBody, text } from '../../core/input';
import { recordsOfKind, type Owner, type Records } from '../../core/records';
import type { RouteFamily } from '../../core/services';
import { OPTION_IDS } from '../attempt';
import { servedRecordings } from '../recordings';
import { coreItems, placementItems, placementRecordingFolder, type PlacementItem } from './bank';
import { planReply, savePlacement } from './personal_plan';
import { chooseBoundaryItems, scorePlacement, type Outcome } from './scoring';

const address = '/api/assessment/listening';

/** Longer than a device keeps its draft. */
const ATTEMPT_LIFE = 7 * DAY;

/**
 * These ids stand for the places where the options were shown, not for the bank's own order.
 */
const answerSchema = v.object({ firstOptionId: v.picklist(OPTION_IDS), finalOptionId: v.picklist(OPTION_IDS) });
const startSchema = v.object({ resumeToken: v.optional(text(200), '') });
const uploadSchema = v.object({ token: identifier, itemId: identifier, answer: answerSchema });
/**
 * The record may name items that are not part of the attempt. takeAnswers passes over them.
 */
const answersSchema = v.object({ token: identifier, answers: v.record(identifier, answerSchema) });

type Answers = Record<string, v.InferOutput<typeof answerSchema>>;

/**
 * One run of the test, stored for its owner under the token. The right places are not stored as
 * such but follow from the orders, and a result marks the attempt as finished.
 */
interface Attempt {
  /**
   * Set again by each successful step, so an attempt lapses only after a week without use.
   */
  usedAt: number;
  /** By item: the order in which the bank's options are shown. */
  orders: Record<string, number[]>;
  /**
   * Empty until the boundary step, and still empty after it if the case was clear.
   */
  boundaryIds: string[];
  answers: Answers;
  result?: PlacementResult;
}

const attemptRecords = recordsOfKind<Attempt>('placement-attempt');

const recordings = servedRecordings(placementRecordingFolder, `${address}/audio`);

/**
 * Filters the bank instead of looking up the ids, so the items keep the bank's order.
 */
const boundaryOf = ({ boundaryIds }: Attempt) => placementItems.filter(({ id }) => boundaryIds.includes(id));

/**
 * The core items come first, so a resumed attempt shows the boundary questions after those already
 * seen.
 */
const itemsOf = (attempt: Attempt) => [...coreItems, ...boundaryOf(attempt)];

const accentOf = ({ lines }: PlacementItem) => {
  // The set names each accent once, however many lines are spoken with it.
  const accents = new Set(lines.map(({ voice }) => (voice === 'awb' ? '苏格兰' : '美式')));
  return `${[...accents].join('与')}口音`;
};

/**
 * Builds the reply field by field. Spreading the item instead would send its level, spoken lines
 * and skill weights to the device. With the order [2, 0, 3, 1], the bank's option 2 is shown first
 * and its option 0 second.
 */
const publicItem = (item: PlacementItem, { orders }: Attempt): ListeningBankItem => ({
  id: item.id,
  phase: coreItems.includes(item) ? 'core' : 'boundary',
  prompt: item.prompt,
  formatLabel: item.format,
  accentLabel: accentOf(item),
  audio: recordings.audioOf(item.id),
  options: orders[item.id]!.map((option, place) => ({ id: OPTION_IDS[place]!, text: item.options[option]! })),
});

/**
 * Draws an order for the boundary items too, before it is known whether they are needed. The
 * orders are stored, so a resumed attempt shows its options in the same places and the earlier
 * answers still fit.
 */
const newAttempt = (now: number): Attempt => ({
  usedAt: now,
  orders: Object.fromEntries(placementItems.map(({ id }) => [id, shuffled([0, 1, 2, 3])])),
  boundaryIds: [],
  answers: {},
});

/** Every visit of the page begins an attempt, so attempts that were not finished are deleted after a while. */
const dropLapsed = (attempts: Records<Attempt>, now: number) => {
  // An attempt of exactly seven days is kept.
  for (const [token, { usedAt }] of attempts.entries()) if (now - usedAt > ATTEMPT_LIFE) attempts.remove(token);
};

/** A later answer replaces an earlier one, because a learner who begins again has the same token. */
const takeAnswers = (attempt: Attempt, answers: Answers) => {
  // Items without a new answer keep the one they have, so a step may rely on answers that were
  // uploaded singly before.
  for (const { id } of itemsOf(attempt)) if (answers[id]) attempt.answers[id] = answers[id];
};

const outcomesOf = (items: readonly PlacementItem[], { answers, orders }: Attempt): Outcome[] =>
  items.map((item) => {
    const answer = answers[item.id];
    // The boundary step needs an answer to each core item, and the last step also to each chosen
    // boundary item.
    if (!answer) throw new Refusal(400, 'PLACEMENT_INCOMPLETE', '还有题目没有作答，请重新载入后继续。');
    // The bank keeps the right option at index 0, so the place of 0 in the order is the right
    // place. In [2, 0, 3, 1] that is place 1, the second id.
    const right = OPTION_IDS[orders[item.id]!.indexOf(0)];
    return { item, first: answer.firstOptionId === right, final: answer.finalOptionId === right };
  });

export const placementRoutes: RouteFamily = (app, services) => {
  const { store, now } = services;

  /** Runs a step on the attempt that the body names, and stores its changes. */
  const withAttempt =
    <Body extends { token: string }>(
      schema: v.GenericSchema<Body>,
      step: (attempt: Attempt, body: Body, owner: Owner) => object,
    ) =>
    (request: FastifyRequest) => {
      const owner = requireLearner(services, request);
      const body = readBody(request, schema);
      const attempts = attemptRecords(store, owner);
      return store.transaction(() => {
        // The token is looked up among this learner's own records, so a token that belongs to
        // another learner counts as expired.
        const attempt = attempts.get(body.token);
        if (!attempt) throw new Refusal(404, 'PLACEMENT_EXPIRED', '这次测试已过期，请重新载入后再开始。');
        // The step changes the attempt in place. If it throws, the put below is not reached.
        const reply = step(attempt, body, owner);
        attempts.put(body.token, { ...attempt, usedAt: now() });
        return reply;
      });
    };

  app.post(`${address}/start`, (request) => {
    const attempts = attemptRecords(store, requireLearner(services, request));
    const { resumeToken } = readBody(request, startSchema);
    return store.transaction(() => {
      // Lapsed attempts go before the token is looked up, so that a token that is too old cannot
      // be resumed.
      dropLapsed(attempts, now());
      const earlier = attempts.get(resumeToken);
      // An unknown token and one of a finished attempt both lead to a new attempt instead of an
      // error.
      const [token, attempt] = earlier && !earlier.result ? [resumeToken, earlier] : [randomUUID(), newAttempt(now())];
      attempts.put(token, { ...attempt, usedAt: now() });
      return {
        token,
        bank: { version: BANK_VERSION, items: itemsOf(attempt).map((item) => publicItem(item, attempt)) },
      };
    });
  });

  app.post(
    `${address}/answer`,
    withAttempt(uploadSchema, (attempt, { itemId, answer }) => {
      // takeAnswers would pass over an unknown item in silence, and the reply would still say it
      // was saved. A boundary item is accepted only after it was chosen.
      if (!itemsOf(attempt).some(({ id }) => id === itemId)) throw badRequest();
      takeAnswers(attempt, { [itemId]: answer });
      return { saved: true };
    }),
  );

  app.post(
    `${address}/boundary`,
    withAttempt(answersSchema, (attempt, { answers }) => {
      takeAnswers(attempt, answers);
      // Must be set before the reply is built, since boundaryOf and itemsOf both read it.
      attempt.boundaryIds = chooseBoundaryItems(outcomesOf(coreItems, attempt)).map(({ id }) => id);
      return {
        boundaryItems: boundaryOf(attempt).map((item) => publicItem(item, attempt)),
        sequence: itemsOf(attempt).map(({ id }) => id),
      };
    }),
  );

  // An attempt is scored once. If it is completed again, the result is the same.
  app.post(
    `${address}/complete`,
    withAttempt(answersSchema, (attempt, { answers }, owner) => {
      if (!attempt.result) {
        takeAnswers(attempt, answers);
        // Scores the core and the chosen boundary items together, with the time that later ties
        // the plan to this result.
        attempt.result = scorePlacement(outcomesOf(itemsOf(attempt), attempt), now());
        // Makes the plan that planReply reads below, so it has to come first.
        savePlacement(services, owner, attempt.result);
      }
      const { personalPlan } = planReply(store, owner);
      // The learner may have finished another attempt since. Completing the older one again then
      // returns its own result with null, not the plan of the newer result.
      const belongs = personalPlan?.placementCompletedAt === attempt.result.completedAt;
      return { placementResult: attempt.result, personalPlan: belongs ? personalPlan : null };
    }),
  );

  // Serves the audio under the address that the items' links use.
  recordings.routes(app, services);
};
