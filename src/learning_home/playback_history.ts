// The account's progress as a list of played courses, newest first, and the cards of the last one and of the next.

import { fullCourseTitle } from '../catalogue/cards/course_title';
import { isOffered, type Course } from '../catalogue/course';
import { coverAddress } from '../catalogue/media_address';
import { timeLabel2 } from '../core/values/labels';
import { unlessAwaited } from '../core/learning/courses';
import {
  isLearningComplete,
  playbackProgressTime,
  type ProgressEntry,
  type ProgressMap,
} from '../core/learning/progress_merge';
import { hasEnded, isHeardAgain, savedCourseProgress } from '../core/learning/resume_positions';
import { html, type Markup, type MarkupValue } from '../core/markup';
import { asNumber } from '../core/values/outside';
import { renderV4Icon } from '../core/shell/icons';
import { state } from '../core/state';
import { currentNextEpisode } from '../plans/current_plan';
import { nextEpisodeTexts } from '../plans/next_episode';
import { wasHeard } from './model/study_figures';

/**
 * One played course as the cards and the list show it. recordOf derives all of it from a progress
 * entry, so the views needn't read the entry again.
 */
export interface PlaybackRecord {
  /** The catalogue's id, or the progress key of a course that has left the catalogue. */
  id: string;
  /**
   * Missing once the course has left the catalogue; the title then falls back to a notice and no
   * play button is drawn.
   */
  course?: Course;
  /** When the course or a sentence of it was last played; 0 when unknown. */
  at: number;
  /**
   * The position in seconds, never negative and never past a known duration.
   */
  time: number;
  /** 0 when unknown. */
  duration: number;
  /**
   * Stays true while a completed course is heard again, when finished is false.
   */
  completed: boolean;
  /** Completed and not being heard again, or played to its end. */
  finished: boolean;
  /**
   * Also false for a course that is missing from the catalogue or has the status "offline".
   */
  available: boolean;
}

/**
 * Negative values become 0, so the views can take "> 0" as the test for a known time or duration.
 */
const positive = (value: unknown): number => Math.max(0, asNumber(value));

/** The legacy interface stores the progress of a "learn" course under the course's id at the source. */
const indexCourses = (catalog: readonly Course[]): Map<string, Course> => {
  const index = new Map(catalog.map((course) => [course.id, course]));
  for (const course of catalog) {
    const { sourceSystem, sourceId } = course;
    // A course's own id takes precedence over a source id, and among equal source ids the first
    // course keeps the key. A course with id "bees" and source id "17" is found under both.
    if (sourceSystem === 'learn' && sourceId && !index.has(sourceId)) index.set(sourceId, course);
  }
  return index;
};

/**
 * Builds the record for the history and for the card of the next episode alike. Its time is the
 * later of updatedAt and heardAt, both read through playbackProgressTime.
 */
const recordOf = (key: string, entry: ProgressEntry, course: Course | undefined): PlaybackRecord => {
  const duration = positive(entry.duration);
  // An unknown duration is 0 and must not act as a limit, or it would wipe out the position;
  // Infinity stands in for it. With a duration of 1200 a time of 1205 becomes 1200, with none it
  // stays 1205.
  const time = Math.min(positive(entry.time), duration || Infinity);
  const completed = isLearningComplete(entry);
  return {
    id: course?.id ?? key,
    course,
    at: Math.max(playbackProgressTime(entry), playbackProgressTime({ updatedAt: entry.heardAt })),
    time,
    duration,
    completed,
    finished: (completed && !isHeardAgain(entry)) || hasEnded(entry),
    available: course !== undefined && isOffered(course) && course.status !== 'offline',
  };
};

/**
 * Turns progress entries into one record per course. Entries under a course's own id and its
 * source id meet under record.id, where only one of them is kept.
 */
export const buildPlaybackHistory = (catalog: readonly Course[] = [], progress: ProgressMap = {}): PlaybackRecord[] => {
  const courses = indexCourses(catalog);
  const records = new Map<string, PlaybackRecord>();
  for (const [key, entry] of Object.entries(progress)) {
    // Entries that were neither heard nor completed leave no trace in the history.
    if (!wasHeard(entry) && !entry.completed) continue;
    const record = recordOf(key, entry, courses.get(key));
    const rival = records.get(record.id);
    // The later entry wins whichever comes first. On a tie the one stored under the course's own
    // id wins, so the outcome doesn't depend on the order of the keys.
    if (!rival || record.at > rival.at || (record.at === rival.at && key === record.id)) records.set(record.id, record);
  }
  // Unknown times are 0 and therefore sink to the end. recentPlaybackCard relies on this order
  // when it takes the first record.
  return [...records.values()].sort((one, other) => other.at - one.at);
};

/**
 * Empty when signed out, whatever progress the state still holds.
 */
export const accountPlaybackHistory = (): PlaybackRecord[] =>
  state.authed ? buildPlaybackHistory(state.v3Catalog, state.progress) : [];

export const recordTitle = ({ course }: PlaybackRecord): string =>
  (course && fullCourseTitle(course)) || unlessAwaited('课程暂不可用');

export const recordChannel = ({ course }: PlaybackRecord): string => course?.sourceProgramme || course?.channel || '';

/** The icon shows when the course has no picture, or it fails to load. */
export const recordPicture = ({ course }: PlaybackRecord): Markup => {
  const address = course && coverAddress(course);
  return html`${renderV4Icon('library')}${address && html`<img src="${address}" alt="" loading="lazy">`}`;
};

/**
 * Drawn only when position and length are both known. A finished course gets a full bar: one
 * stopped at 29.9 of 30 shows 30.
 */
export const positionBar = ({ time, duration, finished }: PlaybackRecord): MarkupValue =>
  time > 0 &&
  duration > 0 &&
  html`<progress class="${finished && 'is-finished'}" aria-label="播放位置" value="${finished ? duration : time}"
    max="${duration}"></progress>`;

/**
 * Tests finished before the time, so a completed course that is being heard again shows its
 * position instead of 已完成. Without a duration the total is left out: 已播至 0:09.
 */
export const positionLine = ({ time, duration, completed, finished }: PlaybackRecord): Markup => {
  if (finished) {
    const end = completed ? '已完成' : '已播完';
    return html`<p class="lr-resume-position is-finished"><span aria-hidden="true">✓ </span>${end}</p>`;
  }
  const total = duration > 0 ? ` / ${timeLabel2(duration)}` : '';
  return html`<p class="lr-resume-position">${time > 0 ? `已播至 ${timeLabel2(time)}${total}` : '可从头播放'}</p>`;
};

const playFace = (label: string) => html`${renderV4Icon('play')}${label}`;
const replayFace = html`<span class="learning-again" aria-hidden="true">↻</span>从头播放`;

/**
 * Offers to resume only from a position above 0 in a course that isn't finished; otherwise the
 * button starts from the beginning. An unavailable course gets no button.
 */
export const playButton = ({ id, time, finished, available }: PlaybackRecord, className?: string): MarkupValue => {
  const resumes = time > 0 && !finished;
  return (
    available &&
    html`
      <button type="button" class="${className}" data-learning-course="${id}"
        data-resume="${String(resumes)}">${resumes ? playFace('继续播放') : replayFace}</button>`
  );
};

/**
 * The frame common to both cards. The callers choose the position line and the button, because the
 * next episode words them by its reason.
 */
const courseCard = (record: PlaybackRecord, position: Markup, button: MarkupValue, eyebrow?: Markup): Markup => {
  const channel = recordChannel(record);
  return html`
    <article class="lr-resume">
      <span class="lr-cover">${recordPicture(record)}</span>
      <div>
        ${eyebrow}
        <h3>${recordTitle(record)}</h3>
        ${channel && html`<p>${channel}</p>`}
      </div>
      ${positionBar(record)}${position}${button}
    </article>`;
};

const noCard = (): Markup => {
  const hint = state.authed ? unlessAwaited('播放课程后，可以从这里接着学。') : '登录后查看学习记录和续播位置。';
  return html`<p class="lr-resume-none">${hint}</p>`;
};

/**
 * The default is worked out at each call, so a call without a record shows the state of that
 * moment.
 */
export const recentPlaybackCard = (record = accountPlaybackHistory()[0]): Markup =>
  record
    ? courseCard(record, positionLine(record), playButton(record, 'v3-primary'), html`<small>最近播放</small>`)
    : noCard();

/**
 * Signed out, even a given next episode yields the hint to sign in.
 */
export const nextEpisodeCard = (next = currentNextEpisode()): Markup => {
  if (!next || !state.authed) return noCard();
  const { course, reason } = next;
  const { label, button } = nextEpisodeTexts[reason];
  // Here the reason decides about resuming, not the record as in playButton.
  const resumes = reason === 'continue';
  // A course without saved progress gets an empty entry: its time is 0, so there is no bar and the
  // reason's label stands where the position would.
  const record = recordOf(course.id, savedCourseProgress(state.progress, course) ?? {}, course);
  return courseCard(
    record,
    resumes && record.time > 0 ? positionLine(record) : html`<p class="lr-resume-position">${label}</p>`,
    html`
      <button type="button" class="v3-primary" data-learning-course="${course.id}"
        data-resume="${String(resumes)}">${playFace(button)}</button>`,
  );
};
