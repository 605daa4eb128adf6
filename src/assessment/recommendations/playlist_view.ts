// The section of a report that lists the recommended programmes.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { planFeedbackNames } from '../../plans/recommendations';
import { clipRange } from '../../plans/stage_tasks';
import { ASSESSMENT_PLAYLIST_SIZE, type RecommendedRow } from './matching';
import type { AttemptPlaylist, Playlist } from './playlist';
import type { SavedRecommendationRow } from './saved_playlist';

/**
 * Each flag only decides whether its button is rendered. A clip's time range still shows when
 * `canClip` is false.
 */
export interface PlaylistAbilities {
  canPlayList: boolean;
  canClip: boolean;
  canRefresh: boolean;
}

/**
 * The keys are sent as the feedback kind through the data attribute, so they have to match the
 * kinds that the recommendations count.
 */
const feedbackLabels = { ...planFeedbackNames, unavailable: '播不了' };

/**
 * A row without a skill gets no skill attribute. Feedback without a skill counts towards both
 * skills when their target bands are worked out.
 */
const feedbackChoices = ({ course, skill }: RecommendedRow, busy: boolean): Markup => {
  const buttons = Object.entries(feedbackLabels).map(
    ([kind, label]) => html`
      <button type="button" data-result-feedback="${kind}" data-feedback-course="${course.id}"
        ${skill && html`data-feedback-skill="${skill}"`} ${busy && 'disabled'}>${label}</button>`,
  );
  return html`<details><summary>调整这期推荐</summary><div>${buttons}</div></details>`;
};

/**
 * Gives undefined for a row without a clip, as course and try-out rows may be.
 */
const clipLine = ({ course, clip }: RecommendedRow, canClip: boolean): MarkupValue =>
  clip &&
  html`
    <div class="v3-result-clip">
      <span>练习片段 ${clipRange(clip.start, clip.end)}</span>
      ${
        canClip &&
        html`
          <button type="button" data-result-play-clip="${course.id}" data-clip-start="${clip.start}"
            data-clip-end="${clip.end}">播放片段</button>`
      }
    </div>`;

/**
 * Feedback buttons wait until the saved state has rows, so a list shown before its first save
 * offers none. While an update runs they stay visible but disabled.
 */
const recommendedProgramList = (rows: RecommendedRow[], { saved, busy }: AttemptPlaylist, canClip: boolean): Markup => {
  const items = rows.map(
    (row) => html`
      <li>
        <button type="button" data-route="watch" data-course="${row.course.id}"
          data-result-recommended-course>${fullCourseTitle(row.course)}</button>
        <p>${row.reason}</p>
        ${clipLine(row, canClip)}
        ${row.practice && html`<p>${row.practice}</p>`}
        ${Boolean(saved?.rows.length) && feedbackChoices(row, busy)}
      </li>`,
  );
  return html`<ol class="v3-result-programs">${items}</ol>`;
};

/**
 * A missing playlist means that working it out failed, and it gets its own text. A try-out list
 * leaves out the count when it is empty. For the other kinds, a list below the full 20, such as a
 * last batch of 15, gets a note that this is what currently fits.
 */
const introduction = (playlist: Playlist | undefined): Markup => {
  if (!playlist) return html`<h2>推荐播放列表</h2><p>推荐暂时载入失败。答题报告已保存。</p>`;
  const { kind, rows, basis } = playlist;
  const count = html`<small>${rows.length} 期</small>`;
  if (kind === 'trial') {
    return html`
      <h2>推荐播放列表</h2>
      <p>目前匹配不到适合的测评学习推荐，可以先选节目试学。</p>
      ${rows.length > 0 && html`<h3>自主试学 ${count}</h3>`}`;
  }
  return html`
    <h2>${kind === 'course' ? '测评学习推荐' : '推荐播放列表'} ${count}</h2>
    <p>${kind === 'course' ? '按有效听读作答、节目难度和学习目标匹配。每期都附有推荐理由和建议练法。' : basis}</p>
    ${rows.length < ASSESSMENT_PLAYLIST_SIZE && html`<p>当前有这些符合条件的节目，后续会随节目库更新。</p>`}`;
};

/**
 * The busy text takes precedence over the others. A failed list and an empty one share the label
 * for fetching again, since neither has rows to exchange.
 */
const refreshLabel = ({ playlist, busy }: AttemptPlaylist): string => {
  if (busy) return '正在更新节目…';
  if (!playlist?.rows.length) return '重新获取节目';
  return playlist.kind === 'trial' ? '换试学节目' : '换一批节目';
};

/**
 * The default covers an entry whose saved state has not been read yet. The titles and reasons come
 * from the saved rows, so they can be listed even if a course has left the catalogue.
 */
const firstSaved = (rows: SavedRecommendationRow[] = []): MarkupValue =>
  rows.length > 0 &&
  html`
    <details class="v3-fold-line">
      <summary>查看首次保存的节目</summary>
      <ul>${rows.map(({ title, reason }) => html`<li><b>${title}</b> ${reason}</li>`)}</ul>
    </details>`;

/**
 * Puts the sections together from one entry and holds no state, so it has to be called again after
 * each change. The buttons carry data attributes instead of handlers, which leaves acting on
 * clicks to the caller.
 */
export const recommendationPlaylistView = (entry: AttemptPlaylist, abilities: PlaylistAbilities): Markup => {
  const { playlist, saved, busy, message } = entry;
  // A failed playlist counts as having no rows here, which hides the start button and the list.
  // The line about having no programmes checks the playlist itself, so it appears for an empty
  // list but not next to the failure text. The refresh button depends on neither and remains as
  // the way to try again.
  const rows = playlist?.rows ?? [];
  const startButton = html`<button type="button" class="v3-primary" data-result-playlist-start>加入播放列表并播放 →</button>`;
  const refreshButton = html`
    <button type="button" class="v3-secondary" data-result-playlist-refresh
      ${busy && 'disabled'}>${refreshLabel(entry)}</button>`;
  return html`
    <section class="v3-card v3-result-next" data-result-playlist>
      ${introduction(playlist)}
      ${rows.length > 0 && abilities.canPlayList && startButton}
      ${abilities.canRefresh && refreshButton}
      <p data-result-playlist-status role="status">${message}</p>
      ${rows.length > 0 && recommendedProgramList(rows, entry, abilities.canClip)}
      ${playlist?.rows.length === 0 && !busy && html`<p>当前没有可用节目，可到资源库选课。</p>`}
      ${firstSaved(saved?.initialRows)}
    </section>`;
};
