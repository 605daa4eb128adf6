// The limited texts and numbers of which the journal's records are made.

import * as v from 'valibot';

/**
 * Length counts UTF-16 units, and an empty text passes unless `shortest` is given.
 */
export const text = (longest: number, shortest = 0) => v.pipe(v.string(), v.minLength(shortest), v.maxLength(longest));

export const pattern = (shape: RegExp) => v.pipe(v.string(), v.regex(shape));

/**
 * Both ends belong to the range. Without `most` it reaches up to the largest integer that a number
 * holds exactly.
 */
export const whole = (least: number, most = Number.MAX_SAFE_INTEGER) =>
  v.pipe(v.number(), v.integer(), v.minValue(least), v.maxValue(most));

export const amount = v.pipe(v.number(), v.finite(), v.minValue(0));

export const listOf = <Item extends v.GenericSchema>(item: Item, most: number, least = 0) =>
  v.pipe(v.array(item), v.minLength(least), v.maxLength(most));
