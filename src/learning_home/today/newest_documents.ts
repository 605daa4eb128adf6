// The home page's card "文稿精读": the two newest transcripts of courses that the catalogue holds.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { byPublishDate } from '../../catalogue/discovery/browse';
import { transcriptCoverUrl, type TranscriptMeta } from '../../catalogue/transcripts/transcript_index';
import { coursesById } from '../../core/learning/courses';
import { joinMeta } from '../../core/values/labels';
import { html, type Markup } from '../../core/markup';
import { chevron } from '../../core/shell/icons';
import type { AppState } from '../../core/state';
import { homeLink } from './daily_card';

const SHOWN_DOCUMENTS = 2;

/**
 * The heading takes the first name that is not empty: series, programme, channel, then the
 * course's title. The transcript's own date goes before the course's date, and a page count is
 * given only above 0.
 */
const documentRow = (entry: TranscriptMeta, course: Course, catalog: readonly Course[]): Markup => {
  const { series, programme, publishDate, pageCount } = entry;
  // The whole catalogue is handed on because the cover is chosen with it, not from the course
  // alone.
  const cover = transcriptCoverUrl(course, catalog);
  return html`
    <button type="button" class="home112-document" data-route="transcript" data-course="${course.id}">
      <span class="home112-document-cover">
        文稿${cover && html`<img data-v3-cover loading="eager" decoding="async" src="${cover}" alt="">`}
      </span>
      <span>
        <strong>${series || programme || course.channel || fullCourseTitle(course)}</strong>
        <small>${joinMeta([publishDate || course.publishDate, '双语文稿', pageCount > 0 && `${pageCount} 页`])}</small>
      </span>
      ${chevron()}
    </button>`;
};

/**
 * A catalogue that is still undefined counts as empty, so no entry passes the filter and the card
 * shows a reason instead.
 */
const documentRows = ({ transcriptIndex, v3Catalog = [] }: AppState): Markup[] => {
  const courses = coursesById(v3Catalog);
  // Filtering comes before the cut: otherwise a new transcript without a course could use up one
  // of the two places. It also makes a new array, so the sort leaves the index in the state
  // untouched, and it ensures that the later lookup by courseId finds a course.
  return transcriptIndex
    .filter(({ courseId }) => courses.has(courseId))
    .sort(byPublishDate)
    .slice(0, SHOWN_DOCUMENTS)
    .map((entry) => documentRow(entry, courses.get(entry.courseId)!, v3Catalog));
};

/**
 * The order matters: a visitor who is not signed in is told so first, whatever the loading state,
 * and an error shows only when no new attempt is running.
 */
const whyNoDocuments = ({ authed, transcriptIndexLoading, transcriptError }: AppState): string => {
  if (!authed) return '登录后，会在这里显示最新两篇。';
  if (transcriptIndexLoading) return '正在加载文稿目录…';
  return transcriptError ? '文稿暂未加载，点“查看全部”重试。' : '文稿目录加载后，会在这里显示最新两篇。';
};

/**
 * Rows take precedence over every reason, so transcripts already known stay visible during a
 * reload or after an error.
 */
export const newestDocuments = (appState: AppState): Markup => {
  const rows = documentRows(appState);
  return html`
    <section class="home112-paper home112-transcripts">
      <header><h2>文稿精读</h2>${homeLink('transcripts', '查看全部')}</header>
      ${rows.length > 0 ? rows : html`<p>${whyNoDocuments(appState)}</p>`}
    </section>`;
};
