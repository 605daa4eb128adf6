// Which part of a cloud document is the learner's own work. In the rest two copies may differ by chance, and the learner
// is never asked about that.

import { asNumber, asRecord, asTexts, hasKey, isRecord, type JsonRecord } from '../../core/values/outside';
import type { CloudDocument } from './cloud_documents';

/** The owner's snapshot. Only its learning fields travel; the others stay as the device has them. */
export const SNAPSHOT_KIND = 'quillonAccountStateV1';

type FieldTable = Partial<Record<string, readonly string[]>>;

/** Fields that the learning server keeps too, and brings to every device. */
const serverFields: FieldTable = {
  [SNAPSHOT_KIND]: ['progress', 'playlistQueue', 'playlistIndex', 'playlistMode', 'personalPlan', 'placementResult'],
  // An edit that still waits is sent by the device that made it.
  qlwLearningJournalV1: ['fields', 'pending', 'conflicts'],
  bcnV3SourcePosition: ['time', 'duration', 'mode', 'ended', 'updatedAt', 'lastViewedAt'],
};

/** Fields that also change when a page is merely opened. */
const pageFields: FieldTable = {
  bcnCourseStudyV1: [
    'visited',
    'listeningMode',
    'dictationMode',
    'dictationIndex',
    'readingIndex',
    'thinkingIndex',
    'transcriptVersion',
    'updatedAt',
  ],
  bcnActionPlanV1: ['version', 'resultId', 'recommendations', 'activeCourse', 'activeStage', 'uiPage', 'updatedAt'],
};

/** The app fills an empty plan by itself. Only what was chosen or done in it is the learner's. */
const withoutProposals = (plan: JsonRecord): JsonRecord => {
  const { assignments } = asRecord(plan.recommendations);
  const isWork = ([, tasks]: [string, unknown]) => Object.values(asRecord(tasks)).some(itemCount);
  return {
    ...plan,
    courseIds: asTexts(plan.courseIds).filter((id) => !hasKey(asRecord(assignments), id)),
    work: Object.fromEntries(Object.entries(asRecord(plan.work)).filter(isWork)),
  };
};

export const itemCount = (value: unknown): number =>
  typeof value === 'object' && value ? Object.keys(value).length : 0;

export const isMeaningful = ([name, value]: [string, unknown]): boolean => {
  if (name === 'playlistIndex') return asNumber(value, -1) >= 0;
  if (name === 'playlistMode') return Boolean(value) && value !== 'sequential';
  return typeof value === 'object' ? itemCount(value) > 0 : Boolean(value);
};

/** Empty when the learner has made nothing in the document. */
export const ownText = ({ kind, value }: CloudDocument): string => {
  const others = serverFields[kind] ?? pageFields[kind];
  if (!others || !isRecord(value)) return JSON.stringify(value);
  const fields = kind === 'bcnActionPlanV1' ? withoutProposals(value) : value;
  const own = Object.entries(fields).filter((field) => !others.includes(field[0]) && isMeaningful(field));
  return own.length > 0 ? JSON.stringify(own) : '';
};

/** Undefined when there are none, or none with anything in them. */
export const serverRecords = ({ kind, value }: CloudDocument): JsonRecord | undefined => {
  const records = Object.entries(asRecord(value)).filter(([name]) => serverFields[kind]?.includes(name));
  return records.some(isMeaningful) ? Object.fromEntries(records) : undefined;
};
