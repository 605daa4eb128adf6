// The play queue on the learn page and on the detailed profile page. Their rows lead to the learn page, and to the
// source player for the episodes that only that one can play.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { mediaUrl } from '../../catalogue/media_address';
import { joinMeta, minutesLabel, timeLabel2 } from '../../core/values/labels';
import { catalogCourse, courseById, courseProgress, isCatalogAwaited } from '../../core/learning/courses';
import { classes, html, type Markup } from '../../core/markup';
import { v3Enabled } from '../../core/shell/appearance';
import { state } from '../../core/state';
import { dragHandle } from './queue_view';
import type { PlaylistMode } from './playlist_versions';

/**
 * Typed as a full record, so a mode that is added to `PlaylistMode` does not compile until it has
 * a label here.
 */
const modeLabels: Record<PlaylistMode, string> = {
  sequential: '顺序',
  loop: '循环',
  shuffle: '随机',
  'repeat-one': '单集循环',
};

export const playlistModeLabel = (): string => modeLabels[state.playlistMode];

/**
 * The label names what a click will do, while `aria-expanded` and the arrow show the present
 * state.
 */
const foldButton = (action: string, open: boolean): Markup => html`
  <button type="button" data-action="${action}" aria-expanded="${String(open)}"
    aria-label="${open ? '折叠播放列表' : '展开播放列表'}">${open ? '▾' : '▸'}</button>`;

const modeButton = (className: string): Markup => html`
  <button type="button" class="${className}" data-action="cyclePlaylistMode"
    title="切换播放模式">${playlistModeLabel()}</button>`;

const handle = (id: string, title: string): Markup => dragHandle(id, `拖动调整《${title}》的顺序`);

/**
 * The legacy list goes first, and the catalogue is asked only in the new interface. Undefined
 * means that no list in use knows the course; the queue may still hold its id.
 */
const queuedCourse = (id: string): Course | undefined =>
  courseById(id) ?? (v3Enabled() ? catalogCourse(id) : undefined);

const toItsPlayer = (id: string): Markup => {
  // Only a course that the catalogue alone knows goes to the source player. One in both lists
  // opens on the learn page, and so does an id that is in neither.
  const view = queuedCourse(id) && !courseById(id) ? 'watch' : 'learn';
  return html`data-route="${view}" data-course="${id}" data-queue-play="true"`;
};

/**
 * The first row cannot go up and the last cannot go down, so in a queue of one both buttons are
 * disabled. The position must be the row's index in `state.playlistQueue`, because the last row is
 * found by that queue's length.
 */
const orderButtons = (id: string, position: number): Markup => html`
  <span class="pl-order" role="group" aria-label="上下移动">
    <button type="button" data-action="moveQueueUp" data-course-id="${id}" aria-label="上移一位" title="上移"
      ${position === 0 && 'disabled'}>↑</button>
    <button type="button" data-action="moveQueueDown" data-course-id="${id}" aria-label="下移一位" title="下移"
      ${position === state.playlistQueue.length - 1 && 'disabled'}>↓</button>
  </span>
  <button type="button" data-action="removeFromQueue" data-course-id="${id}" aria-label="移出队列" title="移出队列">×</button>`;

/**
 * Falls back to the bare id, so that a row of an unknown course still has something to show and to
 * read out.
 */
const titleOf = (id: string, course: Course | undefined): string => knownCourseTitle(course ?? { id }) || id;

const learnRow = (id: string, position: number): Markup => {
  const course = queuedCourse(id);
  const title = titleOf(id, course);
  const isCurrent = id === state.currentId;
  // `data-playlist-item` and `data-course-id` are what a drag looks for to find its drop target,
  // so both belong on the outermost element of the row. A course that is not available loses only
  // its play button: it can still be moved and removed.
  return html`
    <div class="${classes('pl-item', isCurrent && 'current', !course && 'is-unavailable')}" data-playlist-item
      data-course-id="${id}">
      ${handle(id, title)}
      <button type="button" ${toItsPlayer(id)} ${!course && html`disabled title="本地资源尚未准备完成"`}>
        ${isCurrent && '▶ '}${title}${!course && ' · 本地资源未就绪'}
      </button>
      ${orderButtons(id, position)}
    </div>`;
};

/** The learn page has the panel at the end of its first column, but only while the queue is not empty. */
export const renderPlaylistPanel = (): Markup => {
  const { playlistQueue: queue, playlistPanelOpen: open } = state;
  // A folded panel keeps its rows in the page and only hides them. The header with the count and
  // the mode stays visible.
  return html`
    <section class="${classes('playlist-panel', !open && 'collapsed')}">
      <header>
        ${foldButton('togglePlaylistPanel', open)}
        <strong>播放队列 · ${queue.length} 集</strong>
        ${modeButton('pl-mode-btn')}
        <button type="button" data-action="addToQueue">+ 当前</button>
      </header>
      <div class="pl-list" ${!open && 'hidden'}>${queue.map(learnRow)}</div>
    </section>`;
};

/**
 * A length or position that is missing or 0 is not turned into a label.
 */
const courseFacts = (course: Course | undefined): string => {
  const watched = courseProgress(course)?.time;
  const minutes = course?.durationMinutes;
  return joinMeta([course?.channel, minutes && minutesLabel(minutes), watched && `已看 ${timeLabel2(watched)}`]);
};

const profileRow = (id: string, position: number): Markup => {
  const course = queuedCourse(id);
  // Until the catalogue has come, an unknown id may still turn out to be a course. This row has no
  // `data-playlist-item`, so nothing can be dropped on it, but it keeps its place and the
  // positions of the others stay right.
  if (!course && isCatalogAwaited()) return html`<li class="profile-playlist-hint">正在载入节目…</li>`;
  const title = titleOf(id, course);
  const poster = mediaUrl(course?.poster);
  return html`
    <li class="profile-playlist-item" data-playlist-item data-course-id="${id}">
      ${handle(id, title)}
      <button type="button" class="profile-playlist-cover" ${toItsPlayer(id)} aria-label="播放《${title}》">
        ${poster ? html`<img src="${poster}" alt="" loading="lazy">` : '无封面'}
      </button>
      <div class="profile-playlist-copy">
        <button type="button" ${toItsPlayer(id)}>${title}</button>
        <p>${courseFacts(course)}</p>
      </div>
      ${orderButtons(id, position)}
    </li>`;
};

/**
 * A list item, because it takes the place of the rows inside the `ul`.
 */
const emptyHint = (): Markup => html`
  <li class="profile-playlist-hint">播放列表为空。在视频库或学习页面点击 <b>+</b> 按钮将课程加入播放队列，即可在此查看和管理。</li>`;

/**
 * Unlike the panel of the learn page, this one has a form for the empty queue: a hint instead of
 * rows, and no button to clear it.
 */
export const renderProfilePlaylist = (): Markup => {
  const { playlistQueue: queue, profilePlaylistOpen: open } = state;
  return html`
    <section class="${classes('profile-playlist', !open && 'collapsed')}">
      <header>
        ${foldButton('toggleProfilePlaylist', open)}
        <strong>播放列表 · ${queue.length} 集</strong>
        ${modeButton('pl-mode-inline')}
        ${queue.length > 0 && html`<button type="button" data-action="clearPlaylist">清空</button>`}
      </header>
      <ul class="profile-playlist-items" ${!open && 'hidden'}>${queue.length > 0 ? queue.map(profileRow) : emptyHint()}</ul>
    </section>`;
};
