// One text for records that hold the same, whatever order their members come in: a database may have one of its own.

import { isRecord } from './outside';

export const inOneOrder = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(inOneOrder);
  if (!isRecord(value)) return value;
  const names = Object.keys(value).sort();
  return Object.fromEntries(names.map((name) => [name, inOneOrder(value[name])]));
};

export const sortedText = (value: unknown): string => JSON.stringify(inOneOrder(value));
