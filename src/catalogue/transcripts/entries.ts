// An entry of the transcript index together with its course, and what library and reader both say about it.

import { joinMeta } from '../../core/values/labels';
import { catalogCourse, courseById } from '../../core/learning/courses';
import { html, type Markup } from '../../core/markup';
import { v3Enabled } from '../../core/shell/appearance';
import { state } from '../../core/state';
import type { Course } from '../course';
import { mediaUrl } from '../media_address';
import { transcriptCoverUrl, type TranscriptMeta } from './transcript_index';

export interface TranscriptItem {
  meta: TranscriptMeta;
  course: Course;
}

/** The record of the legacy list, or else the catalogue's. In the catalogue only the learn source has transcripts. */
export const transcriptCourse = (id: string): Course | undefined => {
  const listed = catalogCourse(id);
  return courseById(id) ?? (listed?.sourceSystem === 'learn' ? listed : undefined);
};

export const hasText = ({ segmentCount = 0 }: TranscriptMeta): boolean => segmentCount > 0;

export const isPodcast = ({ libraryGroup }: TranscriptMeta): boolean => libraryGroup === 'podcast';

export const byline = ({ series, programme, publishDate }: TranscriptMeta): string =>
  joinMeta([series || programme, publishDate]);

/** Empty for none. */
export const transcriptCover = (course: Course): string =>
  v3Enabled() ? transcriptCoverUrl(course, state.v3Catalog) : mediaUrl(course.poster);

export const NOT_LOADED = '文稿暂时未能加载，已有记录仍保留。';

/** Stands in place of a missing list of transcripts. After a failure the list can be asked for again. */
export const emptyCard = (reason: string): Markup => html`
  <div class="v3-empty" role="status">
    <p>${reason}</p>
    ${state.transcriptError && html`<button type="button" class="v3-secondary" data-action="reloadCatalog">重新加载</button>`}
  </div>`;
