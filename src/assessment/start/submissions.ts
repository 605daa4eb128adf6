// Steps on their way to the server. Pressed again after a lost reply, a step is the same operation, which the server
// carries out once.

import { createOperationId } from '../../core/values/ids';
import type { JsonRecord } from '../../core/values/outside';
import { readAttempt, type AssessmentAttempt } from './attempt';

export interface Submission extends JsonRecord {
  action: string;
  operationId?: string;
}

export const createSubmissions = (request: (body: object) => Promise<JsonRecord>) => {
  /** The last body that was sent, until the server has acknowledged it. */
  let unanswered: Submission | undefined;

  const submit = async (body: Submission): Promise<AssessmentAttempt> => {
    unanswered = body;
    const reply = readAttempt(await request(body));
    unanswered = undefined;
    return reply;
  };

  return {
    submit,
    submitOperation: (step: Submission): Promise<AssessmentAttempt> => {
      const repeats = JSON.stringify({ ...unanswered, operationId: undefined }) === JSON.stringify(step);
      return submit({ ...step, operationId: (repeats && unanswered?.operationId) || createOperationId() });
    },
    unanswered: () => unanswered,
    forget: (): void => {
      unanswered = undefined;
    },
  };
};
