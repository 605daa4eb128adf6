// The play queue as the current interface shows it: in the player, on the learning tab, and on a page of its own.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { playlistAddButton } from '../../catalogue/cards/queue_buttons';
import type { Course } from '../../catalogue/course';
import { missingCatalogue } from '../../catalogue/discovery/page';
import { coursesById, isCatalogAwaited } from '../../core/learning/courses';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { accountStateKey } from '../../core/session/learner_scope';
import { v3Frame } from '../../core/shell/frame';
import { state } from '../../core/state';
import type { PlaylistMode } from './playlist_versions';

/**
 * The type below is derived from this list, and surfaceAround in refresh.ts checks the
 * data-v3-playlist attribute against it at run time. A new surface needs an entry here and one in
 * v3PlaylistUi.
 */
export const playlistSurfaces = ['learning', 'player', 'profile'] as const;
export type PlaylistSurface = (typeof playlistSurfaces)[number];

/** The courses that were selected to be moved together. The selection belongs to the surface where it was begun. */
export interface PlaylistEdit {
  surface: PlaylistSurface;
  /**
   * Compared with the current account key and the current hash whenever the selection is asked
   * for, so that it doesn't show for another account or on another page.
   */
  owner: string;
  route: string;
  selected: Set<string>;
  /** The learner is choosing the place for the selected courses. */
  picking: boolean;
}

/** Which surfaces are unfolded, and the selection. Never saved. */
export const v3PlaylistUi: Record<PlaylistSurface, boolean> & { edit?: PlaylistEdit } = {
  learning: false,
  player: false,
  profile: true,
};

/** On other surfaces the selection is hidden, but not lost. */
export const visibleV3PlaylistEdit = (surface: string | undefined): PlaylistEdit | undefined => {
  const { edit } = v3PlaylistUi;
  // Without a selection the owner is undefined and cannot equal the account key, so the plain
  // edit.route is reached only when a selection exists.
  const isHere = edit?.surface === surface && edit?.owner === accountStateKey() && edit.route === location.hash;
  return isHere ? edit : undefined;
};

/**
 * The mode menu lists the modes in the order of these keys, and the Record type demands a name for
 * each mode.
 */
const modeNames: Record<PlaylistMode, string> = {
  loop: '列表循环',
  shuffle: '随机播放',
  'repeat-one': '单集循环',
  sequential: '顺序播放',
};

/**
 * What one rendering needs, gathered once by v3PlaylistMarkup, so that the header and the rows of
 * a panel agree with each other.
 */
interface QueueFacts {
  queue: readonly string[];
  /** The courses that can be played. */
  courses: readonly Course[];
  /** The legacy list, which may know the title of a course that cannot be played. */
  catalog: readonly Course[];
  mode: PlaylistMode;
  /** The course that plays; empty outside the player. */
  courseId: string;
  surface: PlaylistSurface;
  open: boolean;
  /**
   * Set only while this surface shows the selection. Its presence turns the row buttons into
   * checkboxes, and picking turns those into places to insert.
   */
  edit?: PlaylistEdit;
}

interface Row {
  id: string;
  title: string;
  /**
   * False for a course that only the legacy list knows: such a row can have its proper title, but
   * no button that plays it.
   */
  playable: boolean;
}

const command = (action: string, content: MarkupValue, attributes?: MarkupValue): Markup =>
  html`<button type="button" data-v3-playlist-action="${action}" ${attributes}>${content}</button>`;

/**
 * The browser opens and closes the menu by itself. A refresh builds a new element, so replacePanel
 * copies the open state, and it tells the mode buttons apart by data-mode when it restores the
 * focus.
 */
const modeMenu = (current: PlaylistMode): Markup => html`
  <details class="v3-playlist-mode">
    <summary aria-label="播放模式，当前${modeNames[current]}">${modeNames[current]} ▾</summary>
    <div role="group" aria-label="播放模式">
      ${Object.entries(modeNames).map(([mode, name]) =>
        command('mode', name, html`data-mode="${mode}" aria-pressed="${String(mode === current)}"`),
      )}
    </div>
  </details>`;

/**
 * The profile page gets a plain count instead of the toggle, so it has no button here to fold its
 * list. On the other surfaces the toggle comes first, which makes it the control that replacePanel
 * focuses when the old one has no twin.
 */
const header = ({ queue, mode, courseId, surface, open }: QueueFacts): Markup => {
  const toggle = command(
    'toggle',
    html`<span aria-hidden="true">${open ? '▾' : '▸'}</span> 播放列表 <small>· ${queue.length} 集</small>`,
    html`class="v3-playlist-toggle" aria-expanded="${String(open)}"`,
  );
  return html`
    <header>
      ${surface === 'profile' ? html`<span>${queue.length} 集</span>` : toggle}
      ${modeMenu(mode)}
      ${courseId && playlistAddButton(courseId, '+ 当前')}
    </header>`;
};

/**
 * Moving takes two steps. First courses are ticked, and the move command stays disabled while none
 * is. Then picking offers the top, the bottom, or a place before a row that isn't selected.
 */
const editCommands = ({ selected, picking }: PlaylistEdit): MarkupValue => [
  html`<span role="status">${picking ? '选择插入位置' : `已选 ${selected.size} 集`}</span>`,
  picking
    ? [command('top', '移到顶部'), command('bottom', '移到底部')]
    : command('position', '移动到…', selected.size === 0 && 'disabled'),
  command('cancel', '取消'),
];

const playCommands = ({ queue, courseId, surface }: QueueFacts): MarkupValue => {
  const start = command('start', '开始播放', surface === 'profile' && html`class="v3-primary"`);
  // An empty queue gets neither command. A single course can be played, but there is nothing to
  // rearrange, so selecting needs at least two.
  return [
    queue.length > 0 && (courseId ? command('next', '下一集') : start),
    queue.length > 1 && command('edit', '多选'),
  ];
};

/** Only for pointers. The keyboard uses the arrows beside it. */
export const dragHandle = (courseId: string, label: string, className?: string): Markup => html`
  <button type="button" class="${classes('pl-drag-handle', className)}" data-action="playlistDrag" data-playlist-drag
    data-course-id="${courseId}" draggable="true" tabindex="-1" aria-label="${label}" title="拖动排序">⠿</button>`;

const grip = ({ id, title }: Row, { queue, edit }: QueueFacts): MarkupValue => {
  // Without a selection each row of a longer queue can be dragged. With a, b, c in the queue and b
  // ticked, only b has a grip, and while a place is being picked no row has one.
  const movable = queue.length > 1 && (!edit || (!edit.picking && edit.selected.has(id)));
  return movable && dragHandle(id, edit ? '拖动已选节目' : `拖动排序《${title}》`, 'v3-playlist-grip');
};

const rowTitle = ({ id, title, playable }: Row, { courseId, edit }: QueueFacts): Markup => {
  // The course that plays is marked as current even if it is missing from the playable ones; the
  // other note is considered only for the remaining rows.
  const note = id === courseId ? '当前' : !playable && '暂不可播放';
  const content = html`${title}${note && html`<small>${note}</small>`}`;
  // During a selection the title is plain text, so that a tap on it cannot start a film.
  if (edit || !playable) return html`<span class="v3-playlist-title">${content}</span>`;
  const current = id === courseId && html`aria-current="true"`;
  return command('play', content, html`class="v3-playlist-title" data-course-id="${id}" ${current}`);
};

const rowActions = ({ id, title }: Row, { queue, edit }: QueueFacts): MarkupValue => {
  const ofCourse = html`data-course-id="${id}"`;
  const selected = edit?.selected.has(id);
  if (edit?.picking) {
    // A selected course is itself being moved, so it is no target for the move.
    if (selected) return html`<span>已选</span>`;
    return command('before', '移到这里', html`${ofCourse} aria-label="移到《${title}》之前"`);
  }
  if (edit) {
    return html`<input type="checkbox" data-v3-playlist-select ${ofCourse} aria-label="选择《${title}》"
      ${selected && 'checked'}>`;
  }
  const button = (action: string, label: string, sign: string, disabled = false) => html`
    <button type="button" data-action="${action}" ${ofCourse} aria-label="${label}" ${disabled && 'disabled'}>${sign}</button>`;
  // The ends are found by comparing ids, so the first row cannot go up and the last cannot go
  // down. In a queue of one, both arrows are disabled.
  return [
    button('moveQueueUp', '上移', '↑', id === queue[0]),
    button('moveQueueDown', '下移', '↓', id === queue[queue.length - 1]),
    button('removeFromQueue', '移出播放列表', '×'),
  ];
};

const items = (facts: QueueFacts): Markup => {
  if (facts.queue.length === 0) return html`<p>在课程页或播放器中加入节目。</p>`;
  // Both lists are indexed once per rendering, which spares a search through them for each row.
  const playable = coursesById(facts.courses);
  const known = coursesById(facts.catalog);
  const item = (id: string) => {
    // The playable course is preferred for the title, then the legacy one. The fallback text also
    // covers a course that is found but yields an empty title.
    const title = fullCourseTitle(playable.get(id) ?? known.get(id) ?? {}) || '课程暂不可用';
    const row = { id, title, playable: playable.has(id) };
    return html`
      <li class="${classes(id === facts.courseId && 'is-current')}" data-playlist-item data-course-id="${id}">
        ${grip(row, facts)}${rowTitle(row, facts)}<span class="v3-playlist-row-actions">${rowActions(row, facts)}</span>
      </li>`;
  };
  return html`<ol class="v3-playlist-items">${facts.queue.map(item)}</ol>`;
};

const renderV3Playlist = (facts: QueueFacts): Markup => {
  const { queue, courseId, surface, open, edit } = facts;
  const management = html`<div class="v3-playlist-manage">${edit ? editCommands(edit) : playCommands(facts)}</div>`;
  // While the catalogue is awaited, rows would wrongly be marked as unplayable, so its notice
  // takes the place of both commands and rows. An empty queue needs no catalogue and shows its
  // hint at once.
  const content = queue.length > 0 && isCatalogAwaited() ? missingCatalogue(state) : [management, items(facts)];
  // The header is drawn even when the panel is folded. refreshPlaylistUi reads data-playing-id
  // back to rebuild the panel for the same course.
  return html`
    <section class="${classes('v3-playlist', open && 'is-open')}" data-v3-playlist="${surface}"
      ${courseId && html`data-playing-id="${courseId}"`} aria-label="播放列表">${header(facts)}${open && content}</section>`;
};

/**
 * Reads the state anew at each call, so a caller changes the queue first and then asks for the
 * markup.
 */
export const v3PlaylistMarkup = (surface: PlaylistSurface, courseId = ''): Markup =>
  renderV3Playlist({
    queue: state.playlistQueue,
    courses: state.v3Catalog ?? [],
    catalog: state.courses,
    mode: state.playlistMode,
    courseId,
    surface,
    open: v3PlaylistUi[surface],
    edit: visibleV3PlaylistEdit(surface),
  });

/**
 * No course is passed, so the page offers to start the queue rather than to go to the next film,
 * and marks no row as current.
 */
export const playlistPage = (): Markup =>
  v3Frame('我的播放列表', v3PlaylistMarkup('profile'), { titleIsHeading: true });
