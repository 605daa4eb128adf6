// Checks what a request brings before a route gets it. Fields that a schema does not know are dropped.

import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { isRecord } from '../../src/core/values/outside';
import { badRequest } from './failures';

export const text = (maxLength: number) => v.pipe(v.string(), v.maxLength(maxLength));

export const identifier = v.pipe(text(200), v.nonEmpty());

export const revision = v.pipe(v.number(), v.safeInteger(), v.minValue(0));

/** A JSON object whose fields only matter to the app. Just its size is limited. */
export const openRecord = (maxLength: number) =>
  v.custom<Record<string, unknown>>((value) => isRecord(value) && JSON.stringify(value).length <= maxLength);

const checked = <Schema extends v.GenericSchema>(schema: Schema, value: unknown): v.InferOutput<Schema> => {
  // One fault is enough. A long list with a fault in every entry would fill the memory.
  const result = v.safeParse(schema, value, { abortEarly: true });
  if (!result.success) throw badRequest();
  return result.output;
};

/** Far more than the app sends. Deeper nesting can be parsed, but not written as JSON again. */
const mostLevels = 200;

const fitsInto = (levels: number, value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (levels > 0 && Object.values(value).every((member) => fitsInto(levels - 1, member)));

export const readBody = <Schema extends v.GenericSchema>(request: FastifyRequest, schema: Schema) => {
  if (!fitsInto(mostLevels, request.body)) throw badRequest();
  return checked(schema, request.body);
};

/** The body of an action without arguments. Because it has to be JSON, a form on another site cannot send it. */
export const emptyBody = v.object({});

/** A query parameter. Undefined when it is absent. */
export const queryText = (request: FastifyRequest, name: string): string | undefined =>
  checked(v.optional(text(2000)), (request.query as Record<string, unknown>)[name]);

/** A header by its lower-case name; empty when it is absent. */
export const headerText = (request: FastifyRequest, name: string): string => {
  const value = request.headers[name];
  return typeof value === 'string' ? value : '';
};

/** Milliseconds. If no answer comes, the same form is sent again. After this time, the same words count as new. */
export const REPEATED_WITHIN = 10 * 60_000;
