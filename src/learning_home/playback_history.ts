// The account's progress as a list of played courses, newest first, and the card that offers to go on with one.

import { fullCourseTitle } from '../catalogue/cards/course_title';
import type { Course } from '../catalogue/course';
import { coverAddress } from '../catalogue/media_address';
import { timeLabel2 } from '../core/values/labels';
import { playbackProgressTime, type ProgressEntry, type ProgressMap } from '../core/learning/progress_merge';
import { html, type Markup, type MarkupValue } from '../core/markup';
import { asNumber } from '../core/values/outside';
import { renderV4Icon } from '../core/shell/icons';
import { state } from '../core/state';
import { hasEnded, isOffered, wasHeard } from './model/daily_pick';

export interface PlaybackRecord {
  /** The catalogue's id, or the progress key of a course that has left the catalogue. */
  id: string;
  course?: Course;
  /** When the course or a sentence of it was last played; 0 when unknown. */
  at: number;
  /** When the place to continue was reached. */
  watchedAt: number;
  time: number;
  /** 0 when unknown. */
  duration: number;
  ended: boolean;
  available: boolean;
}

const positive = (value: unknown): number => Math.max(0, asNumber(value));

/** The legacy interface stores the progress of a "learn" course under the course's id at the source. */
const indexCourses = (catalog: readonly Course[]): Map<string, Course> => {
  const index = new Map(catalog.map((course) => [course.id, course]));
  for (const course of catalog) {
    const { sourceSystem, sourceId } = course;
    if (sourceSystem === 'learn' && sourceId && !index.has(sourceId)) index.set(sourceId, course);
  }
  return index;
};

const recordOf = (key: string, entry: ProgressEntry, course: Course | undefined): PlaybackRecord => {
  const duration = positive(entry.duration);
  const time = Math.min(positive(entry.time), duration || Infinity);
  return {
    id: course?.id ?? key,
    course,
    at: Math.max(playbackProgressTime(entry), playbackProgressTime({ updatedAt: entry.heardAt })),
    watchedAt: playbackProgressTime(entry),
    time,
    duration,
    ended: hasEnded(entry),
    available: course !== undefined && isOffered(course) && course.status !== 'offline',
  };
};

export const buildPlaybackHistory = (catalog: readonly Course[] = [], progress: ProgressMap = {}): PlaybackRecord[] => {
  const courses = indexCourses(catalog);
  const records = new Map<string, PlaybackRecord>();
  for (const [key, entry] of Object.entries(progress)) {
    if (!wasHeard(entry) && !entry.completed) continue;
    const record = recordOf(key, entry, courses.get(key));
    const rival = records.get(record.id);
    if (!rival || record.at > rival.at || (record.at === rival.at && key === record.id)) records.set(record.id, record);
  }
  return [...records.values()].sort((one, other) => other.at - one.at);
};

export const accountPlaybackHistory = (): PlaybackRecord[] =>
  state.authed ? buildPlaybackHistory(state.v3Catalog, state.progress) : [];

const isResumable = ({ time, ended }: PlaybackRecord): boolean => time > 0 && !ended;

export const nextPlaybackRecord = (records: readonly PlaybackRecord[]): PlaybackRecord | undefined => {
  const available = records.filter((record) => record.available);
  const [latest] = available.filter(isResumable).sort((one, other) => other.watchedAt - one.watchedAt);
  return latest ?? available[0];
};

export const recordTitle = ({ course }: PlaybackRecord): string =>
  (course && fullCourseTitle(course)) || '课程暂不可用';

export const recordChannel = ({ course }: PlaybackRecord): string => course?.sourceProgramme || course?.channel || '';

/** The icon shows when the course has no picture, or it fails to load. */
export const recordPicture = ({ course }: PlaybackRecord): Markup => {
  const address = course && coverAddress(course);
  return html`${renderV4Icon('library')}${address && html`<img src="${address}" alt="" loading="lazy">`}`;
};

export const positionBar = ({ time, duration, ended }: PlaybackRecord): MarkupValue =>
  time > 0 &&
  duration > 0 &&
  html`<progress class="${ended && 'is-finished'}" aria-label="播放位置" value="${time}" max="${duration}"></progress>`;

export const positionLine = ({ time, duration, ended }: PlaybackRecord): Markup => {
  if (ended) return html`<p class="lr-resume-position is-finished"><span aria-hidden="true">✓ </span>已播完</p>`;
  const total = duration > 0 ? ` / ${timeLabel2(duration)}` : '';
  return html`<p class="lr-resume-position">${time > 0 ? `已播至 ${timeLabel2(time)}${total}` : '可从头播放'}</p>`;
};

export const playButton = (record: PlaybackRecord, { label = '继续播放', primary = false } = {}): MarkupValue => {
  const resumes = isResumable(record);
  const face = resumes
    ? html`${renderV4Icon('play')}${label}`
    : html`<span class="learning-again" aria-hidden="true">↻</span>从头播放`;
  return (
    record.available &&
    html`
      <button type="button" class="${primary && 'v3-primary'}" data-learning-course="${record.id}"
        data-resume="${String(resumes)}">${face}</button>`
  );
};

/** With `recent`, the card of the course that was played last, and otherwise of the one to go on with. */
export const renderPlaybackResume = (record?: PlaybackRecord, { recent = false, signedIn = true } = {}): Markup => {
  if (!record) {
    const hint = signedIn ? '播放课程后，可以从这里接着学。' : '登录后查看学习记录和续播位置。';
    return html`<p class="lr-resume-none">${hint}</p>`;
  }
  const channel = recordChannel(record);
  return html`
    <article class="lr-resume">
      <span class="lr-cover">${recordPicture(record)}</span>
      <div>
        ${recent && html`<small>最近播放</small>`}
        <h3>${recordTitle(record)}</h3>
        ${channel && html`<p>${channel}</p>`}
      </div>
      ${positionBar(record)}
      ${positionLine(record)}
      ${playButton(record, { label: recent ? '继续播放' : '继续学习', primary: true })}
    </article>`;
};
