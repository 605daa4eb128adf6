// The basic reading assessment of the learners space, which the start assessment has replaced. No new one can begin.
// Those that were begun can be finished and read.

import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { notFound, Refusal } from '../core/failures';
import { requireLearner } from '../core/guard';
import { identifier, readBody, revision, text } from '../core/input';
import { recordsOfKind, type Owner } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';
import { bandLabels, readingItems } from './bank/bank';
import type { ReadingItem } from './bank/item';

/**
 * Answers carry no question id. The answer at index i belongs to the question at index i of
 * `pack`, so answers may only be appended.
 */
interface BasicAttempt {
  id: string;
  createdAt: string;
  /** The number of answers is also the attempt's revision. */
  answers: { selected: string; operationId: string }[];
}

const basicRecords = recordsOfKind<BasicAttempt>('basic-assessment');

const packBands = [0, 1, 2, 3];
/**
 * The first two questions of each band, easiest band first. Stored answers are matched to this
 * list by position, so reordering the bank, or adding a question ahead of these, would change what
 * old answers are scored against.
 */
const pack = packBands.flatMap((band) => readingItems.filter((item) => item.band === band).slice(0, 2));

const dimensionOf = ({ skill }: ReadingItem) => (['gist', 'inference'].includes(skill) ? '主旨与推断' : '词句与细节');

const requestSchema = v.union([
  v.object({ action: v.literal('read'), attemptId: identifier }),
  v.object({
    action: v.literal('answer'),
    attemptId: identifier,
    revision,
    questionId: identifier,
    selected: text(200),
    operationId: identifier,
  }),
]);

/**
 * Works on positions in `pack` and takes the first option of a question as the right one. Someone
 * who is right in bands 0 and 1 and wrong afterwards gets 4 of 8, 50% and the label of band 2.
 */
const resultOf = ({ answers }: BasicAttempt) => {
  // `indexOf` finds a question by object identity, so `items` must hold the very objects of
  // `pack`. A question without an answer counts as wrong.
  const scoreOf = (items: ReadingItem[]) => ({
    correct: items.filter((item) => answers[pack.indexOf(item)]?.selected === item.options[0]).length,
    total: items.length,
  });
  const { correct, total } = scoreOf(pack);
  // The earliest miss decides, whatever follows: a slip on the first question alone gives 7 of 8
  // and 88%, yet the label of band 0. With no miss, the last and hardest question sets the stage.
  const firstMiss = pack.find((item) => scoreOf([item]).correct === 0) ?? pack.at(-1)!;
  return {
    correct,
    total,
    recommendedStage: bandLabels.reading[firstMiss.band],
    confidence: `${Math.round((100 * correct) / total)}%`,
    evidenceNote: '每个难度只有两道文字题，没有测听力；建议从第一次答错的难度练起。',
    retestHint: '想得到经过复核的听读起点，请进入统一测评。',
    domainScores: [...new Set(pack.map(dimensionOf))].map((dimension) => ({
      dimension,
      ...scoreOf(pack.filter((item) => dimensionOf(item) === dimension)),
    })),
  };
};

const publicAttempt = (attempt: BasicAttempt) => {
  const { id, createdAt, answers } = attempt;
  // The number of answers is the index of the next question. After the last one this is undefined,
  // which marks the attempt complete and swaps the question for the result.
  const item = pack[answers.length];
  return {
    id,
    createdAt,
    packVersion: 'basic-reading-v1',
    revision: answers.length,
    answered: answers.length,
    totalPlanned: pack.length,
    complete: !item,
    // Sorted, because the right option comes first in the bank.
    question: item && {
      id: item.id,
      dimension: dimensionOf(item),
      passage: item.passage,
      prompt: item.prompt,
      options: item.options.toSorted(),
    },
    result: item ? undefined : resultOf(attempt),
  };
};

/**
 * `began` is in milliseconds since the epoch. A number that is no valid time makes `toISOString`
 * throw before anything is stored.
 */
export const addBasicAttempt = (store: Store, owner: Owner, began: number) => {
  const id = randomUUID();
  basicRecords(store, owner).put(id, { id, createdAt: new Date(began).toISOString(), answers: [] });
};

export const basicAssessmentRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  app.get('/api/v3/basic-assessment', (request) => {
    const stored = basicRecords(store, requireLearner(services, request)).entries();
    return { attempts: stored.map(([, attempt]) => publicAttempt(attempt)) };
  });

  // Both actions end in the same public view, so a page can replace its whole state with the reply
  // to an answer.
  app.post('/api/v3/basic-assessment', (request) => {
    const records = basicRecords(store, requireLearner(services, request));
    const body = readBody(request, requestSchema);
    const attempt = records.get(body.attemptId);
    if (!attempt) throw notFound();
    const { answers } = attempt;
    // A repeated operation id skips the block and gets the current state, so a retry after a lost
    // reply adds no second answer. This has to come before the revision check, which the retry
    // would fail because its first try already raised the revision.
    if (body.action === 'answer' && !answers.some(({ operationId }) => operationId === body.operationId)) {
      const item = pack[answers.length];
      // The answer must fit the exact question that is next. Once the attempt is complete, `item`
      // is undefined and no question id can match, so a ninth answer to eight questions is refused
      // before `item.options` is touched.
      if (body.revision !== answers.length || body.questionId !== item?.id || !item.options.includes(body.selected)) {
        throw new Refusal(409, 'ASSESSMENT_CONFLICT', '测评进度已在别处更新，请从测评历史重新打开。');
      }
      // The push also raises the revision by one, since that is the length of this list.
      answers.push({ selected: body.selected, operationId: body.operationId });
      records.put(attempt.id, attempt);
    }
    return publicAttempt(attempt);
  });
};
