// The marks by which two devices know what they share. A mark stands for a whole document or for one entry in it.

import { stableHash } from '../../core/values/ids';
import { remembered } from '../../core/values/lazy';
import { asList, asRecord, isFilled, isRecord } from '../../core/values/outside';
import { inOneOrder } from '../../core/values/sorted_text';
import type { CloudDocument } from './cloud_documents';
import { areIn, holdsTimes, ownText, ownTextAsStored, ruleOf, type DocumentContent } from './document_rules';

/** A mark that also tells emoji apart: `stableHash` passes over the second half of such characters. */
const fullMark = (mark: string, text: string): string => {
  const secondHalves = text.replace(/[^\udc00-\udfff]+/g, '');
  return secondHalves ? `${mark}+${stableHash(secondHalves).toString(36)}` : mark;
};

/** The same mark as older scripts have made it. It still counts, or learners would be asked needlessly. */
export const olderMark = (mark: string): string => mark.replace(/\+.*/, '');

const markOfText = (text: string): string => text && fullMark(`${text.length}.${stableHash(text)}`, text);

/** Stands for a document, which may be megabytes. Empty for a document without work of the learner. */
export const markOf = remembered((document: DocumentContent) => markOfText(ownText(document)));

/** The oldest scripts have marked the same work differently when its fields stood in another order. */
export const olderMarksOf = (document: DocumentContent): string[] =>
  [markOf(document), markOfText(ownTextAsStored(document))].map(olderMark);

export const isMarkOf = (mark: unknown, document: DocumentContent): boolean =>
  mark !== undefined && (mark === markOf(document) || olderMarksOf(document).some((older) => mark === older));

/** The content of an entry, without the times at which things were done. */
export const contentOf = (entry: unknown): string =>
  JSON.stringify(inOneOrder(entry), (name, member: unknown) => (holdsTimes(name) ? undefined : member));

/** Stands for one entry at its place, which is named by the members that lead there. */
export const entryMark = (place: readonly string[], entry: unknown): string => {
  const text = JSON.stringify([place, contentOf(entry)]);
  return fullMark(stableHash(text).toString(36), text);
};

/**
 * The marks of the entries that a device and the cloud last had in common. Older scripts have marked only what the
 * learner is asked about, and of that the words alone. So an entry without a mark isn't always a new one.
 */
export type SharedEntries = ReadonlySet<string>;

/** Of the entries that may change or go. */
export const entryMarks = ({ kind, value }: CloudDocument): string[] => {
  const { server, passing, joined, grown, depth = 1 } = ruleOf(kind);
  const marksIn = (entry: unknown, levels: number, place: string[]): string[] => {
    if (!isFilled(entry)) return [];
    if (levels === 0 || !isRecord(entry)) return [entryMark(place, entry)];
    return Object.entries(entry).flatMap(([name, member]) => marksIn(member, levels - 1, [...place, name]));
  };
  return Object.entries(depth > 0 ? asRecord(value) : {})
    .filter(([name]) => ![server, passing, grown].some((fields) => areIn(fields, name)))
    .flatMap(([name, field]) => [
      ...marksIn(field, depth - 1, [name]),
      ...(areIn(joined, name) ? asList(field).map((item) => entryMark([name], item)) : []),
    ]);
};
