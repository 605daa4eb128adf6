// The read-only history of an account: what each of its learners has stored, course by course.

import { readJournalKey, VOCABULARY_COURSE } from '../../src/accounts/journal/journal_rules';
import { groupBy } from '../../src/catalogue/discovery/browse';
import { timeLabel2 } from '../../src/core/values/labels';
import { asNumber, asRecord, asText } from '../../src/core/values/outside';
import { courseId } from '../catalogue/courses';
import { allEpisodes, playableEpisodes } from '../catalogue/episodes';
import { ownerId, requireLearner } from '../core/guard';
import type { Owner } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';
import { journalFields } from './journal';
import { learnersOf } from './profiles';
import { progressRecords } from './progress';

interface HistoryRecord {
  course: string;
  label: string;
  /** Empty when the time is unknown. */
  at: string;
  lines: string[];
}

/**
 * The time comes from `updatedAt`, or from `heardAt` if that is missing or empty. The percentage
 * is rounded, so 95.6 reads as 96%. The line about mastery is left empty unless confirmed, and the
 * route removes empty lines.
 */
const playbackRecords = (store: Store, owner: Owner): HistoryRecord[] =>
  progressRecords(store, owner)
    .entries()
    .map(([course, entry]) => ({
      course,
      label: '播放进度',
      at: asText(entry.updatedAt || entry.heardAt),
      lines: [
        `播放到 ${timeLabel2(asNumber(entry.time))}，已学 ${Math.round(asNumber(entry.watchPercent))}%`,
        entry.masteryCompleted === true ? '已确认掌握' : '',
      ],
    }));

/** The kinds of journal fields that hold something to read. */
const readableKinds: Record<string, { label: string; lines(value: unknown): unknown[] }> = {
  note: { label: '学习笔记', lines: (value) => [value] },
  difficult: { label: '标记的句子', lines: (value) => [asRecord(value).text] },
  'word-note': { label: '单词笔记', lines: (value) => [asRecord(value).meaning, asRecord(value).note] },
};

const journalRecords = (store: Store, owner: Owner): HistoryRecord[] =>
  journalFields(store, owner)
    .entries()
    .flatMap(([key, { value }]) => {
      // A key that cannot be read gives no kind, and so no record, just like a kind that
      // `readableKinds` does not list. Journal records have no time.
      const { courseId: course = '', kind } = readJournalKey(key) ?? {};
      const readable = readableKinds[asText(kind)];
      return readable ? { course, label: readable.label, at: '', lines: readable.lines(value).map(asText) } : [];
    });

const describeCourse = (id: string) => {
  if (id === VOCABULARY_COURSE) return { courseId: '', title: '单词学习', available: false };
  // An episode that is known but not playable keeps its title and is marked unavailable. An id
  // without an episode gets the general title for withdrawn courses.
  const episode = allEpisodes().find((candidate) => courseId(candidate) === id);
  return {
    courseId: id,
    title: episode?.titleZh ?? '已下架的课程',
    available: episode !== undefined && playableEpisodes().includes(episode),
  };
};

export const historyRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  app.get('/api/v3/account/history', (request) => {
    const { accountId, learnerId: current } = requireLearner(services, request);
    // The empty id stands for the account's own space, beside those of its learners. With no
    // current learner all of them are read.
    const family = [{ id: '', name: '' }, ...learnersOf(store, accountId)];
    // A child reads neither the notes of the parents nor those of the other children.
    const spaces = family.filter(({ id }) => !current || id === current);
    // Empty lines go first, then records left without lines, such as an emptied note. The newest
    // come first; times are compared as texts, and an empty one sorts last.
    const records = spaces
      .flatMap(({ id: learnerId, name }) => {
        const owner = { accountId, learnerId };
        // Seen from the account's own space, a learner's records are archived and carry the
        // learner's name in the label. A learner's own records are not archived, since that space
        // is the current one.
        const archived = learnerId !== current;
        return [...playbackRecords(store, owner), ...journalRecords(store, owner)].map((record) => ({
          ...record,
          label: archived && name ? `${name}的${record.label}` : record.label,
          lines: record.lines.filter(Boolean),
          archived,
        }));
      })
      .filter(({ lines }) => lines.length > 0)
      .sort((one, other) => other.at.localeCompare(one.at));

    // Records are grouped after sorting, so that those of one course can stay newest first.
    return {
      courses: [...groupBy(records, ({ course }) => course)].map(([id, ofCourse]) => ({
        ...describeCourse(id),
        records: ofCourse,
      })),
      localOwners: spaces.map(({ id: learnerId }) => ownerId({ accountId, learnerId })),
      warnings: [],
    };
  });
};
