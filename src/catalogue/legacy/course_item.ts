// A course in the list of the legacy library.

import { joinMeta, minutesLabel } from '../../core/values/labels';
import { html, type Markup } from '../../core/markup';
import { renderV4Icon } from '../../core/shell/icons';
import { state } from '../../core/state';
import { renderCourseAudienceLabels } from '../cards/course_guidance';
import { coursePracticeEstimate, coursePurpose } from '../cards/course_purpose';
import { fullCourseTitle } from '../cards/course_title';
import type { Course } from '../course';
import { courseCategory, progressPercent } from '../legacy_library';
import { mediaUrl } from '../media_address';
import { courseHasTranscript } from '../transcripts/transcript_index';
import { renderListeningLibraryTags, selectListeningLibraryTags } from './course_tags';
import { learningScene } from './learning_scenes';

/**
 * Shared by the thumbnail and the action button, so both lead to the same course in the same
 * scene. The scene id comes from `learningScene` and not straight from the state.
 */
const opensCourse = ({ id }: Course): Markup =>
  html`data-route="learn" data-course="${id}" data-learning-scene="${learningScene(state.libraryScene).id}"`;

/**
 * Gives false for a course without a transcript, and the templates then show nothing in its place.
 * The card uses it twice, with a different class and label each time.
 */
const transcriptButton = ({ id }: Course, className: string, label: Markup) =>
  courseHasTranscript(id) &&
  html`<button type="button" class="${className}" data-route="transcript" data-course="${id}">${label}</button>`;

/**
 * Without a usable poster address, text takes the place of the picture: the channel or 课程, then
 * the publish date or, failing that, the duration. The image has an empty `alt` because the
 * heading and the button labels already name the course.
 */
const picture = ({ poster, channel, publishDate, durationMinutes }: Course): Markup => {
  const address = mediaUrl(poster);
  return address
    ? html`<img src="${address}" alt="" loading="lazy" decoding="async" fetchpriority="low">`
    : html`
      <div class="v4-thumb-fallback">
        <b>${channel || '课程'}</b><small>${publishDate || minutesLabel(durationMinutes)}</small>
      </div>`;
};

/**
 * The open button has no text of its own, so its `aria-label` is what names it to a screen reader.
 * The transcript button and the audio mark appear only for courses that have a transcript or are
 * audio.
 */
const thumb = (course: Course): Markup => html`
  <div class="thumb">
    ${picture(course)}
    <button type="button" class="v4-thumb-open" ${opensCourse(course)} aria-label="打开 ${fullCourseTitle(course)} 视频与练习"></button>
    ${transcriptButton(course, 'v4-thumb-transcript', html`▤ 文稿精读`)}
    <button type="button" class="v4-thumb-queue" data-action="addToQueue" data-course-id="${course.id}"
      title="加入播放队列" aria-label="将${fullCourseTitle(course)}加入播放队列">+</button>
    <span class="v4-thumb-time">${minutesLabel(course.durationMinutes)}</span>
    ${course.mediaType === 'audio' && html`<span class="v4-thumb-kind">播客音频</span>`}
  </div>`;

/**
 * A course without an estimate gets a sentence that says so, which keeps empty numbers out of the
 * details.
 */
const estimateLine = (course: Course): string => {
  const estimate = coursePracticeEstimate(course);
  if (!estimate) return '时长信息待补充，可先查看课程。';
  const { media, low, high } = estimate;
  return `原片 ${media} 分钟 · 整课练习约 ${low}–${high} 分钟。练习时间为估算，可分段完成；不是能力评定。`;
};

/**
 * The tags are worked out here, from the course and the learning paths in the state. While
 * `learningPaths` is missing, an empty list stands in, and the tags then rest on what the course
 * says of itself.
 */
const details = (course: Course): Markup => html`
  <details class="v3-fold">
    <summary>课程详情</summary>
    <p>${coursePurpose(course)}</p>
    <p>${joinMeta([course.channel, courseCategory(course)])}</p>
    <p>${estimateLine(course)}</p>
    ${renderListeningLibraryTags(selectListeningLibraryTags(course, state.learningPaths ?? []))}
    ${renderCourseAudienceLabels(course)}
  </details>`;

/**
 * The progress reaches the card in three places: the data attribute, which is written even at 0,
 * the line of facts and the bar. The last two need more than 0; at 40 they show 上次看到 40% and a bar
 * 40% wide.
 */
export const renderCourseItem = (course: Course): Markup => {
  const percent = progressPercent(course);
  const meta = joinMeta([
    course.channel,
    course.mediaType === 'audio' && '播客音频',
    minutesLabel(course.durationMinutes),
    percent > 0 && `上次看到 ${percent}%`,
  ]);
  // `opensCourse` gives this button the same attributes as the one on the thumbnail, while its
  // text is the action of the current scene.
  return html`
    <article class="video-card" data-progress-percent="${percent}">
      ${thumb(course)}
      <div class="v4-card-copy"><h3>${fullCourseTitle(course)}</h3><p>${meta}</p><p>${coursePurpose(course)}</p></div>
      <div class="v4-card-actions">
        <button type="button" class="v4-course-open" ${opensCourse(course)}>
          <span>${learningScene(state.libraryScene).action}</span>${renderV4Icon('play')}
        </button>
        ${details(course)}
        ${transcriptButton(course, 'v4-course-transcript', html`阅读 PDF <span aria-hidden="true">→</span>`)}
        ${percent > 0 && html`<div class="v4-course-progress"><i style="width:${percent}%"></i></div>`}
      </div>
    </article>`;
};
