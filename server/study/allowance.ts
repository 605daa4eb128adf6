// How often an account may ask the AI in a day. Only answers count, and the day ends at midnight in China.

import type { FastifyRequest } from 'fastify';
import { beijingDay, beijingDayStart, DAY } from '../../src/core/values/beijing_days';
import { Refusal } from '../core/failures';
import { requireSession, type Session } from '../core/guard';
import { accountOwner, recordsOfKind } from '../core/records';
import type { Services } from '../core/services';
import { dailyUses } from './provider';

const LATEST = 'latest';

interface DayOfUses {
  day: string;
  uses: number;
  /** Answers by the name of their request. If an answer was lost, the repeated request gets it again for free. */
  answers: Record<string, unknown>;
}

const usesOf = recordsOfKind<DayOfUses>('ai-uses');

const today = ({ store, now }: Services, session: Session): DayOfUses => {
  const day = beijingDay(now());
  const latest = usesOf(store, accountOwner(session)).get(LATEST);
  return latest?.day === day ? latest : { day, uses: 0, answers: {} };
};

export const allowanceOf = (services: Services, session: Session) => {
  const { day, uses } = today(services, session);
  const remaining = Math.max(0, dailyUses() - uses);
  const resetAt = new Date(beijingDayStart(day) + DAY).toISOString();
  return { quota: { limited: remaining === 0, remaining, resetAt }, budget: { limited: false } };
};

/**
 * Runs `ask` at the cost of one use. If a request with the same `name` was answered today, returns that answer for
 * free.
 */
export const createUseCounter = (services: Services) => {
  /** Each holds a use until the provider has answered. Otherwise many requests at once could pass the limit. */
  const underWay = new Set<{ accountId: string; name?: string; answer: Promise<unknown> }>();

  const count = (request: FastifyRequest, name: string | undefined, answer: unknown) => {
    // Checked again, because the account may have been signed out or deleted in the meantime.
    const session = requireSession(services, request);
    const { day, uses, answers } = today(services, session);
    const kept = name ? { ...answers, [name]: answer } : answers;
    try {
      usesOf(services.store, accountOwner(session)).put(LATEST, { day, uses: uses + 1, answers: kept });
    } catch {
      throw new Refusal(507, 'AI_USAGE_SAVE_FAILED', '本次回答未能完成，请稍后再试。');
    }
  };

  return async <Answer>(request: FastifyRequest, ask: () => Promise<Answer>, name?: string): Promise<Answer> => {
    const session = requireSession(services, request);
    const { uses, answers } = today(services, session);
    const others = [...underWay].filter(({ accountId }) => accountId === session.accountId);
    const known = name && (answers[name] ?? others.find((other) => other.name === name)?.answer);
    if (known) return known as Answer;
    if (uses + others.length >= dailyUses()) {
      throw new Refusal(429, 'AI_QUOTA_EXHAUSTED', '今日 AI 使用次数已用完，明天自动恢复。');
    }
    const counted = ask().then((answer) => {
      count(request, name, answer);
      return answer;
    });
    const use = { accountId: session.accountId, name, answer: counted };
    underWay.add(use);
    return counted.finally(() => underWay.delete(use));
  };
};
