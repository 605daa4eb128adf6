// Sends the takes of one round to be scored, one at a time and at a fixed pace, while the learner reads on.

import { readPronunciationReply, type PronunciationResult } from '../../core/learning/pronunciation';
import { createLifetime } from '../../core/lifetime';
import { sum } from '../../core/values/numbers';
import { asNumber, asRecord } from '../../core/values/outside';
import { failureMessage, failureStatus, isCancelled } from '../../core/session/transport';
import type { PracticeAttempt } from './attempts';
import { sleep, waitWithin } from '../phase_waits';

/** Seconds, like the wait that the server asks for. */
const SHORTEST_RETRY = 6;
const LONGEST_RETRY = 60;

export type AssessTake = (attempt: PracticeAttempt, audio: Blob, signal: AbortSignal) => Promise<PronunciationResult>;

export interface AssessmentQueue {
  add: (attempt: PracticeAttempt, audio: Blob) => void;
  /** Ends the queue for good. Takes that are waiting or under way get no score, and `onChange` is not called. */
  close: () => void;
}

interface Item {
  attempt: PracticeAttempt;
  audio: Blob;
  retried: boolean;
}

type Verdict = Pick<PracticeAttempt, 'status' | 'error' | 'result'>;

/** Undefined for any other failure than a rate limit, and for a wait that is too long. */
const retryDelay = (failure: unknown): number | undefined => {
  const seconds = asNumber(asRecord(failure).retryAfter, Infinity) || LONGEST_RETRY;
  if (failureStatus(failure) !== 429 || seconds > LONGEST_RETRY) return undefined;
  return Math.max(SHORTEST_RETRY, seconds) * 1000;
};

export const createAssessmentQueue = (
  assess: AssessTake,
  onChange: () => void,
  { intervalMs = 5500, maxBytes = 20 * 1024 * 1024, timeoutMs = 45_000 } = {},
): AssessmentQueue => {
  const lifetime = createLifetime();
  /** The take that is being scored stays first until that is done. */
  const items: Item[] = [];
  let nextAt = 0;
  let running = false;

  const mark = (attempt: PracticeAttempt, verdict: Verdict) => {
    Object.assign(attempt, verdict);
    onChange();
  };

  const request = async ({ attempt, audio }: Item): Promise<PronunciationResult> => {
    const limit = createLifetime();
    const abort = lifetime.add(limit.end);
    limit.after(timeoutMs, abort);
    try {
      return await waitWithin(limit.signal, (wait) => {
        assess(attempt, audio, limit.signal).then(wait.resolve, wait.reject);
      });
    } finally {
      abort();
    }
  };

  const judge = async (item: Item): Promise<Verdict> => {
    try {
      const result = readPronunciationReply(await request(item))?.result;
      if (result) return { status: 'scored', result };
      return { status: 'failed', error: '评分服务返回的数据不完整或超出范围，请稍后重练。' };
    } catch (failure) {
      if (isCancelled(failure)) return { status: 'failed', error: '评分超时，请稍后重练。' };
      const delay = item.retried ? undefined : retryDelay(failure);
      if (!delay) return { status: 'failed', error: failureMessage(failure, '评分失败，请稍后重练。') };
      item.retried = true;
      nextAt = Date.now() + delay;
      return { status: 'pending' };
    }
  };

  const pump = async () => {
    running = true;
    for (let item = items[0]; item; item = items[0]) {
      if (nextAt > Date.now()) await sleep(nextAt - Date.now(), lifetime.signal).catch(() => undefined);
      if (lifetime.ended) return;
      nextAt = Date.now() + intervalMs;
      mark(item.attempt, { status: 'assessing' });
      const verdict = await judge(item);
      if (lifetime.ended) return;
      if (verdict.status !== 'pending') items.shift();
      mark(item.attempt, verdict);
    }
    running = false;
  };

  return {
    add: (attempt, audio) => {
      if (lifetime.ended) return;
      const bytes = audio.size + sum(items.map((item) => item.audio.size));
      if (bytes > maxBytes) return mark(attempt, { status: 'unscored', error: '待评分较多，本句未评分，可稍后重练。' });
      items.push({ attempt, audio, retried: false });
      mark(attempt, { status: 'pending' });
      if (!running) void pump();
    },
    close: () => {
      lifetime.end();
      const abandoned: Verdict = { status: 'unscored', error: '已结束分析，本句未评分。' };
      for (const { attempt } of items.splice(0)) Object.assign(attempt, abandoned);
    },
  };
};
