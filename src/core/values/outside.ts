// First checks for what comes from outside: replies, stored texts, host events.

export type JsonRecord = Record<string, unknown>;

export const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const asRecord = (value: unknown): JsonRecord => (isRecord(value) ? value : {});

export const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const itemCount = (value: unknown): number =>
  typeof value === 'object' && value ? Object.keys(value).length : 0;

/** False also for a list or a record in which nothing stands. */
export const isFilled = (value: unknown): boolean =>
  typeof value === 'object' ? itemCount(value) > 0 : Boolean(value);

export const isText = (value: unknown): value is string => typeof value === 'string';

export const asText = (value: unknown): string => (isText(value) ? value : '');

/** The texts of a list; whatever else it holds is dropped. */
export const asTexts = (value: unknown): string[] => asList(value).filter(isText);

/** The distinct ids of a list. */
export const asIds = (value: unknown): string[] => [...new Set(asTexts(value))].filter(Boolean);

/** A finite number, also from a text that spells one. */
export const asNumber = (value: unknown, fallback = 0): number => {
  const number = typeof value === 'number' || (isText(value) && value.trim()) ? Number(value) : NaN;
  return Number.isFinite(number) ? number : fallback;
};

export const isOneOf = <Choice>(choices: readonly Choice[], value: unknown): value is Choice =>
  choices.includes(value as Choice);

/** For tables looked up by an outside key, which could be "constructor". */
export const hasKey = <Table extends object>(table: Table, key: PropertyKey): key is keyof Table =>
  Object.prototype.hasOwnProperty.call(table, key);

/** Undefined also for whatever is no record. */
export const memberOf = (record: unknown, name: string): unknown =>
  isRecord(record) && hasKey(record, name) ? record[name] : undefined;

/** Undefined for a missing or damaged text. */
export const parseJson = (text: string | null | undefined): unknown => {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
};

/** Undefined for a text that is no address. */
export const parseAddress = (address: string, base?: string): URL | undefined => {
  try {
    return new URL(address, base);
  } catch {
    return undefined;
  }
};

/** Tells a message written for the learner from a platform's technical one. */
export const hasChinese = (text: string): boolean => /[\u3400-\u9fff]/.test(text);

/** False for the names through which an assignment would reach an object's prototype. */
export const isPlainName = (name: string): boolean => !['__proto__', 'constructor', 'prototype'].includes(name);
