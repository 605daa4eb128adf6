// For tests: a learner who takes the start assessment over HTTP, and finds the right answers by their text.

import { randomUUID } from 'node:crypto';
import { expect } from 'vitest';
import { readAttempt, type AssessmentQuestion } from '../../src/assessment/start/attempt';
import type { RunningServer } from '../start';
import { outcome, type Client } from '../test_client';
import { itemOf } from './bank/bank';

/**
 * The bank lists the right option first, whatever place it is shown in. With `right` false this
 * gives the first option that differs: `a`, or `b` if `a` is right.
 */
export const optionOf = ({ id, options }: AssessmentQuestion, right: boolean): string =>
  options.find(({ text }) => (text === itemOf(id).options[0]) === right)!.id;

export const startCandidate = async (server: RunningServer, client: Client, learner = '') => {
  const address = `/api/v3/assessment?learner=${learner}`;
  const { profile } = (await client.get(`/api/v3/learner-profile?learner=${learner}`)).body;
  const confirmation = { profileRevision: profile.revision, profileConfirmed: true };
  // Fails the test at once if a step is refused. Tests that expect a refusal post through the
  // client themselves.
  const send = async (body: object) => {
    const answer = await client.post(address, body);
    expect(outcome(answer)).toBe('ok');
    return readAttempt(answer.body);
  };

  // `attempt` is replaced after each accepted step, and the functions read it only when called, so
  // the next body carries the current revision and question.
  const candidate = {
    address,
    confirmation,
    attempt: await send({ action: 'start', ...confirmation }),
    question: () => candidate.attempt.question!,
    // Each call draws a new operation id, so a repeat means posting the same body twice. The given
    // fields come last and can replace any of the others.
    bodyOf: (action: string, fields = {}) => {
      const { id, revision, question } = candidate.attempt;
      return { action, attemptId: id, revision, questionId: question?.id, operationId: randomUUID(), ...fields };
    },
    act: async (action: string, fields = {}): Promise<void> => {
      candidate.attempt = await send(candidate.bodyOf(action, fields));
    },
    hear: async (): Promise<void> => {
      await candidate.act('listen-start');
      // Moves the clock on by the length of the recording, in milliseconds, so that it counts as
      // heard through without any waiting.
      server.switches.shiftClock(candidate.question().audio!.durationSeconds * 1000);
      await candidate.act('listen-end');
    },
    /** Answers until `count` questions are done: rightly up to `band`, and wrongly above it. */
    answerUpTo: async (band: number, count = 24): Promise<void> => {
      // `count` is the total of finished questions, including those done before the call. With 12
      // done, a count of 13 answers one more.
      while (candidate.attempt.answered < count) {
        const question = candidate.question();
        if (question.audio) await candidate.hear();
        await candidate.act('first', { selected: optionOf(question, itemOf(question.id).band <= band) });
        // A listening question stays open for a second answer until `next`, while a reading
        // question ends with its first.
        if (question.audio) await candidate.act('next');
      }
    },
  };
  return candidate;
};
