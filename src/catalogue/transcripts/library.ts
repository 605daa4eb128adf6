// The page of all transcripts: bookmarks, a search, and one card for each, newest first.

import type { ClickRule, Commands } from '../../core/clicks';
import { findAll, focusQuietly } from '../../core/elements';
import { joinMeta } from '../../core/values/labels';
import { isCatalogAwaited } from '../../core/learning/courses';
import { classes, html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { appShell } from '../../core/shell/frame';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { renderCourseAudienceLabels } from '../cards/course_guidance';
import { byPublishDate } from '../discovery/browse';
import { renderLibraryModeSwitch } from '../mode_switch';
import { byline, emptyCard, hasText, isPodcast, NOT_LOADED, transcriptCover, type TranscriptItem } from './entries';
import type { TranscriptMeta } from './transcript_index';

/**
 * The first page holds this many cards, and each press of the paging button adds as many again.
 */
const PAGE_SIZE = 18;

/**
 * Apart from "all", an id has to equal the `libraryGroup` of the index entries, or its bookmark
 * stays empty. The first entry also serves as the fallback in `bookmarkById`.
 */
const bookmarks = [
  { id: 'all', label: '全部文稿' },
  { id: 'newsround', label: 'BBC Newsround' },
  { id: 'podcast', label: '播客听力' },
] as const;

/**
 * An unknown or missing id gives the first bookmark, so callers can read `label` and `id` without
 * a check.
 */
const bookmarkById = (wanted?: string) => bookmarks.find(({ id }) => id === wanted) ?? bookmarks[0];

/**
 * Looks at the index alone, so its count includes entries whose course is not known and which
 * therefore get no card.
 */
const entriesUnder = (bookmark: string): TranscriptMeta[] =>
  state.transcriptIndex.filter(({ libraryGroup }) => bookmark === 'all' || libraryGroup === bookmark);

/**
 * `join` writes a missing field as nothing, so the word "undefined" can never be found. Lower case
 * here matches the lower-cased query in `transcriptCourses`.
 */
const searchText = ({ meta, course }: TranscriptItem): string =>
  [meta.title, meta.publishDate, meta.programme, meta.series, meta.documentLabel, course.title].join(' ').toLowerCase();

const transcriptCourses = (): TranscriptItem[] => {
  const query = state.transcriptQuery.trim().toLowerCase();
  const listed = state.v3Catalog?.filter(({ sourceSystem }) => sourceSystem === 'learn') ?? [];
  // On a duplicate id the later pair wins in a Map, so a record from `state.courses` replaces the
  // one from the catalogue.
  const courses = new Map([...listed, ...state.courses].map((course) => [course.id, course]));
  return entriesUnder(state.transcriptGroup)
    .flatMap((meta) => {
      // An entry without a known course is left out, because the card needs the course for its
      // cover, its labels and its route.
      const course = courses.get(meta.courseId);
      return course ? [{ meta, course }] : [];
    })
    .filter((item) => searchText(item).includes(query))
    .sort((one, other) => byPublishDate(one.meta, other.meta));
};

/**
 * A podcast with two PDFs labelled A and B is described by "A + B" and "2 份 PDF". Otherwise one
 * name stands with pages and minutes, where a missing value or 0 is shown as 1.
 */
const transcriptCardDescription = (meta: TranscriptMeta): string => {
  const { documents = [], documentLabel, pageCount, readingMinutes } = meta;
  if (isPodcast(meta) && documents.length > 1) {
    return joinMeta([documents.map(({ label }) => label).join(' + '), `${documents.length} 份 PDF`]);
  }
  const name = isPodcast(meta) ? documentLabel || '播客听力文稿' : '中英双语 PDF';
  return joinMeta([name, `${pageCount || 1} 页`, `约 ${readingMinutes || 1} 分钟`]);
};

/**
 * The `alt` is empty because the card already has the title as its heading. The fixed width and
 * height tell the browser the picture's proportions before the lazy image arrives.
 */
const cardCover = ({ meta, course }: TranscriptItem): Markup => {
  const address = transcriptCover(course);
  return address
    ? html`<img src="${address}" alt="" width="116" height="78" loading="lazy" decoding="async">`
    : html`
      <div class="transcript-cover-fallback">
        <b>${meta.series || meta.programme || '文稿精读'}</b><small>${meta.publishDate}</small>
      </div>`;
};

const renderTranscriptCard = (item: TranscriptItem): Markup => {
  const { meta, course } = item;
  // The card and its button carry the same route and course. The button is there for the keyboard,
  // since an article cannot take the focus by itself.
  const opensReader = html`data-route="transcript" data-course="${course.id}"`;
  return html`
    <article class="transcript-card" ${opensReader}>
      <div class="transcript-library-cover">${cardCover(item)}<span>${isPodcast(meta) ? '播客文稿' : '文稿精读'}</span></div>
      <div class="transcript-card-copy">
        <small>${byline(meta)}</small>
        <h2>${meta.title}</h2>
        <p>${transcriptCardDescription(meta)}</p>
        ${renderCourseAudienceLabels(course)}
        <button type="button" ${opensReader}>
          ${hasText(meta) ? '阅读文稿' : '阅读 PDF'} <span aria-hidden="true">→</span>
        </button>
      </div>
    </article>`;
};

/**
 * Loading is asked first, because an error from an earlier attempt stays in the state until a load
 * succeeds. Without an error, an empty list means that the search or the bookmark matched nothing.
 */
const whyNoItems = (): string => {
  if (state.transcriptIndexLoading || isCatalogAwaited()) return '正在加载文稿目录…';
  return state.transcriptError ? NOT_LOADED : '没有匹配的 PDF 文稿';
};

const pagingRow = (shown: number, total: number): Markup => html`
  <div class="v4-more">
    <span>已显示 ${shown} / ${total} 篇</span>
    <button type="button" class="v3-secondary" data-transcripts-more>加载更多文稿</button>
  </div>`;

/** After another search or bookmark the list begins at its first page. */
const visibleCount = (): number => {
  // JSON keeps the two values apart, where plain joining could make different pairs look alike.
  // The query goes in untrimmed, so even an added space takes the list back to its first page.
  const pageKey = JSON.stringify([state.transcriptQuery, state.transcriptGroup]);
  if (pageKey !== state.transcriptPageKey) state.transcriptVisibleCount = PAGE_SIZE;
  state.transcriptPageKey = pageKey;
  // The fallback covers a count that is still unset or 0.
  return state.transcriptVisibleCount || PAGE_SIZE;
};

/**
 * With 40 matches the first page shows 18 cards and the row "18 / 40", then 36, and then the count
 * is 54, so `slice` gives all 40 and the row goes away. The count is taken before the empty check,
 * so that a search without matches is remembered as a page key too.
 */
const renderTranscriptItems = (): MarkupValue => {
  const items = transcriptCourses();
  const count = visibleCount();
  if (items.length === 0) return emptyCard(whyNoItems());
  return [items.slice(0, count).map(renderTranscriptCard), items.length > count && pagingRow(count, items.length)];
};

/**
 * The number counts the whole bookmark, whatever is typed in the search field, so `refillGrid` can
 * leave these buttons alone.
 */
const bookmarkButton = ({ id, label }: (typeof bookmarks)[number]): Markup => html`
  <button type="button" class="${classes('v3-chip', id === state.transcriptGroup && 'active')}"
    data-action="setTranscriptGroup" data-group="${id}">${label} <small>${entriesUnder(id).length}</small></button>`;

/**
 * The error notice can stand above a filled grid, since a failed reload keeps the entries read
 * before. The grid's class name is also what `refillGrid` looks for.
 */
export const renderTranscriptLibrary = (): Markup =>
  appShell(
    html`
      <section class="transcript-library">
        <header class="transcript-head">
          <button type="button" data-route="home" aria-label="返回">‹</button>
          <div><small>TRANSCRIPT READING</small><h1>文稿精读</h1><p>听不清时先读懂，再回到原声中验证。</p></div>
          <p class="transcript-total"><b>${state.transcriptIndex.length}</b> 门 PDF 文稿</p>
        </header>
        ${renderLibraryModeSwitch('transcript')}
        ${state.transcriptError && html`<p class="v3-notice is-error" role="alert">${state.transcriptError}</p>`}
        <nav class="transcript-groups" aria-label="文稿栏目书签"><span>文稿书签</span>${bookmarks.map(bookmarkButton)}</nav>
        <div class="transcript-tools">
          <label class="v4-search">
            <span>搜索文稿</span>
            <input id="transcriptSearchInput" type="search" placeholder="搜索日期或标题" value="${state.transcriptQuery}">
          </label>
          <p>当前书签 <b>${bookmarkById(state.transcriptGroup).label}</b></p>
        </div>
        <div class="transcript-library-grid">${renderTranscriptItems()}</div>
      </section>`,
  );

/** Only writes the cards anew, so that the search field keeps its caret. */
const refillGrid = (): void => {
  const grid = document.querySelector('.transcript-library-grid');
  if (grid) setMarkup(grid, renderTranscriptItems());
};

/**
 * The check of type and id lets input events from other fields pass without effect.
 */
export const handleTranscriptSearch = ({ target }: Event): void => {
  if (!(target instanceof HTMLInputElement) || target.id !== 'transcriptSearchInput') return;
  state.transcriptQuery = target.value;
  refillGrid();
};

export const moreTranscriptsRule: ClickRule = {
  name: 'transcripts-more',
  selector: '[data-transcripts-more]',
  act: () => {
    // The old count is also the place of the first new card: with 18 shown, button 18, counted
    // from 0, belongs to the nineteenth card.
    const shown = visibleCount();
    state.transcriptVisibleCount = shown + PAGE_SIZE;
    refillGrid();
    // The pressed button was replaced with the grid, so the focus would be lost unless it moved to
    // the first added card.
    focusQuietly(findAll(document, '.transcript-card-copy > button')[shown]);
  },
};

export const transcriptLibraryCommands: Commands = {
  // The page is drawn whole here, because the active chip and the bookmark's name lie outside the
  // grid. `visibleCount` notices the new group by itself and starts again at the first page.
  setTranscriptGroup: ({ dataset }) => {
    state.transcriptGroup = bookmarkById(dataset.group).id;
    render();
  },
};
