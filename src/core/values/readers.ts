// Typed readers for outside data of which a bad member is dropped and the rest is kept. Where a bad record is refused
// whole, a valibot schema does it.

import { asNumber, hasKey, isOneOf, isRecord, isText, type JsonRecord } from './outside';

/** Returns the value in its proper form, or nothing. */
export type Reader<Value> = (value: unknown) => Value | undefined;

const HALF_PAIR = /[\ud800-\udfff]/gu;

/** Half a surrogate pair is replaced, because `encodeURIComponent` throws on it wherever the text goes next. */
export const text: Reader<string> = (value) => {
  if (!isText(value)) return undefined;
  // Hardly any text has a pair at all, and finding that out takes a fraction of the time.
  return /[\ud800-\udfff]/.test(value) ? value.replace(HALF_PAIR, '\ufffd') : value;
};
export const flag: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);
export const anyRecord: Reader<JsonRecord> = (value) => (isRecord(value) ? value : undefined);
export const number: Reader<number> = (value) => {
  const read = asNumber(value, NaN);
  return Number.isNaN(read) ? undefined : read;
};

export const oneOf =
  <Choice>(choices: readonly Choice[]): Reader<Choice> =>
  (value) =>
    isOneOf(choices, value) ? value : undefined;

/** Gives back the list itself when nothing in it has to change, as does `recordOf`. */
export const listOf =
  <Item>(read: Reader<Item>): Reader<Item[]> =>
  (value) => {
    if (!Array.isArray(value)) return undefined;
    if (value.every((item) => item !== undefined && read(item) === item)) return value;
    return value.map(read).filter((item): item is Item => item !== undefined);
  };

/** Keeps members without a reader, and adds none, so that the result can be laid over another record. */
export const recordOf =
  <Shape>(readers: { [Name in keyof Shape]-?: Reader<Shape[Name]> }): Reader<Partial<Shape>> =>
  (value) => {
    if (!isRecord(value)) return undefined;
    let record = value;
    for (const name in value) {
      if (!hasKey(readers, name)) continue;
      const told = value[name];
      const member = readers[name](told);
      if (member !== undefined && member === told) continue;
      if (record === value) record = { ...value };
      if (member === undefined) delete record[name];
      else record[name] = member;
    }
    return record as Partial<Shape>;
  };

export const texts = listOf(text);
