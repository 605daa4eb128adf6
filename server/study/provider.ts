// The language model for the assistant and the coach: any service with the usual "chat completions" address, which the
// operator names in the environment. Without one, there are no answers.

import * as v from 'valibot';
import { asNumber } from '../../src/core/values/outside';
import { COACH_PROVIDER } from '../../src/study/tools/coach_client';
import { Refusal } from '../core/failures';

/** Milliseconds. The app waits 70 s for the coach, and without a limit for the chat. */
const TIME_LIMIT = 60_000;
const MOST_TOKENS = 1200;
const USUAL_DAILY_USES = 50;

export interface Provider {
  baseUrl: string;
  key: string;
  model: string;
  name: string;
}

export interface ProviderMessage {
  role: 'system' | 'user' | 'assistant';
  content: string;
}

export const configuredProvider = (): Provider | undefined => {
  const { AI_BASE_URL: baseUrl, AI_API_KEY: key, AI_MODEL: model, AI_PROVIDER: name = '' } = process.env;
  return baseUrl && key && model ? { baseUrl, key, model, name } : undefined;
};

export const dailyUses = (): number => Math.max(0, asNumber(process.env.AI_DAILY_USES, USUAL_DAILY_USES));

export const describeProvider = (): string => {
  const provider = configuredProvider();
  if (!provider) return 'No AI provider is set, so the assistant and the coach say that they are not available.';
  const coach = provider.name === COACH_PROVIDER ? '' : ` The coach is off: it needs AI_PROVIDER=${COACH_PROVIDER}.`;
  return `AI model: ${provider.model}, ${dailyUses()} uses a day for each account.${coach}`;
};

export const providerMissing = () => new Refusal(503, 'AI_KEY_NOT_CONFIGURED', 'AI 助手尚未开通，请联系管理员。');

export const providerFailed = () => new Refusal(502, 'AI_PROVIDER_FAILED', 'AI 服务暂时没有给出有效回答，请稍后再试。');

const completionSchema = v.object({
  choices: v.looseTuple([
    v.object({
      message: v.object({ content: v.pipe(v.string(), v.trim(), v.nonEmpty()) }),
      // An answer that has reached the limit of tokens stops in the middle of a sentence.
      finish_reason: v.nullish(v.pipe(v.string(), v.notValue('length'))),
    }),
  ]),
});

/** The model's answer. Failures are told in our own words, because the provider's text may quote the key. */
export const askProvider = async (
  { baseUrl, key, model }: Provider,
  messages: readonly ProviderMessage[],
  { wantsJson = false, timeLimit = TIME_LIMIT } = {},
): Promise<string> => {
  // On Node 20 a combined timeout signal can be collected before it fires. And if redirects are set to "error", an
  // abort does not end a stalled body.
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), timeLimit);
  try {
    const reply = await fetch(`${baseUrl.replace(/\/+$/, '')}/chat/completions`, {
      method: 'POST',
      redirect: 'manual',
      signal: limit.signal,
      headers: { authorization: `Bearer ${key}`, 'content-type': 'application/json' },
      body: JSON.stringify({
        model,
        messages,
        max_tokens: MOST_TOKENS,
        response_format: wantsJson ? { type: 'json_object' } : undefined,
      }),
    });
    const body: unknown = await reply.json();
    if (!reply.ok) throw providerFailed();
    return v.parse(completionSchema, body).choices[0].message.content;
  } catch {
    throw limit.signal.aborted
      ? new Refusal(504, 'AI_PROVIDER_TIMEOUT', 'AI 服务响应超时，请稍后再试。')
      : providerFailed();
  } finally {
    clearTimeout(timer);
  }
};
