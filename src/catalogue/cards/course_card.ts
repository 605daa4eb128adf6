// The card of a course, its cover, and the preview dialog that a card's title may open.

import { closestTo, findAll } from '../../core/elements';
import { durationLabel, joinMeta } from '../../core/values/labels';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { openAppDialog } from '../../core/shell/dialogs';
import { state } from '../../core/state';
import type { Course } from '../course';
import { renderCourseGuidance } from './course_guidance';
import { courseCardTitle, fullCourseTitle } from './course_title';
import { coverAddress, isOfferedAtSource } from '../media_address';
import { playlistCoverButton } from './queue_buttons';

/**
 * Counted in Latin widths, so 40 Chinese characters fit. The limit of 26, above which
 * courseCardTitle tries to cut "subject: details" to its subject, does not grow with it.
 */
const CARD_TITLE_WIDTH = 80;
const ENTRY_LINE = '进入本期学习 →';

/**
 * Attributes for the inside of an opening tag, shared by buttons and links so that both name the
 * same route and course.
 */
const toOverview = ({ id }: Course): Markup => html`data-route="content" data-course="${id}"`;

const linkToOverview = (course: Course): Markup => html`href="#content/${course.id}" ${toOverview(course)}`;

/**
 * The placeholder is there with or without a cover, because discoveryCoverError writes its text
 * into it when a picture fails. That handler and coverLoadMarker find their elements by
 * data-v3-cover and v3-cover, so these names must change together.
 */
const coverButton = (course: Course): Markup => {
  const cover = coverAddress(course);
  return html`
    <button type="button" class="${classes('v3-cover', !cover && 'is-unavailable')}" ${toOverview(course)}
      title="进入本期学习：${fullCourseTitle(course)}">
      <span class="v3-cover-placeholder" aria-hidden="true">${cover ? '加载封面…' : '封面暂缺'}</span>
      ${cover && html`<img data-v3-cover loading="lazy" decoding="async" src="${cover}" alt="">`}
    </button>`;
};

/**
 * The dot appears only between two facts: "BBC" and 2026-03-01 give "BBC · 2026-03-01", while
 * empty facts give the date alone. Without a date nothing is added.
 */
const dateAfter = (facts: string, date?: string, label = ''): MarkupValue =>
  date && html`${facts && ' · '}<time datetime="${date}">${label}${date}</time>`;

/**
 * The whole summary is one link, so the entry line inside it is a span: HTML allows no link within
 * a link. The tooltip holds the full title because the heading may be shortened.
 */
const linkedSummary = (course: Course, extra?: Markup): Markup => {
  const duration = durationLabel(course.durationMinutes);
  return html`
    <a class="v3-course-summary" ${linkToOverview(course)} title="${fullCourseTitle(course)}">
      <h3>${courseCardTitle(course, CARD_TITLE_WIDTH)}</h3>
      <p class="v3-course-meta">${duration}${dateAfter(duration, course.publishDate, '原节目 ')}</p>
      ${renderCourseGuidance(course)}${extra}
      ${isOfferedAtSource(course) && html`<span class="v3-course-entry">${ENTRY_LINE}</span>`}
    </a>`;
};

/**
 * Here the title is a button and the entry line a link of its own, so the wrapper has to be a
 * plain div; neither may stand inside a link.
 */
const previewingSummary = (course: Course): Markup => html`
  <div class="v3-course-summary">
    <h3>
      <button type="button" class="v3-course-preview-title" data-v3-course-preview="${course.id}"
        aria-haspopup="dialog">${fullCourseTitle(course)}</button>
    </h3>
    <p class="v3-course-meta">${durationLabel(course.durationMinutes)}</p>
    ${renderCourseGuidance(course)}
    ${isOfferedAtSource(course) && html`<a class="v3-course-entry" ${linkToOverview(course)}>${ENTRY_LINE}</a>`}
  </div>`;

/**
 * The two do not combine: extra reaches only the linked summary.
 */
interface CardOptions {
  /** The title opens the preview dialog instead of leading on. */
  titlePreview?: boolean;
  /** Further lines below the guidance, such as why a plan holds the course. */
  extra?: Markup;
}

/**
 * True for the moment of rendering. Cover buttons already on a page follow later changes through
 * syncPlaylistCoverButtons.
 */
export const inPlaylist = ({ id }: Course): boolean => state.playlistQueue.includes(id);

/**
 * CARD_MARKUP matches this opening tag as text, so class must stay its first attribute and begin
 * with exactly these two names. A nested article would end that match too early. The queue button
 * stands beside the cover button, since buttons cannot be nested.
 */
export const v3CourseCard = (course: Course, { titlePreview, extra }: CardOptions = {}): Markup => html`
  <article class="v3-card v3-course" data-content-id="${course.id}">
    <div class="v3-course-cover-wrap">${coverButton(course)}${playlistCoverButton(course.id, inPlaylist(course))}</div>
    <div class="v3-course-copy">${titlePreview ? previewingSummary(course) : linkedSummary(course, extra)}</div>
  </article>`;

/** Finds a card in a page's markup: its opening tag, and its content. */
export const CARD_MARKUP = /(<article class="v3-card v3-course"[^>]*>)(.*?)(?=<\/article>)/s;

const v3CoursePreview = (course: Course): Markup => {
  const { channel, durationMinutes, publishDate } = course;
  const facts = joinMeta([channel, durationLabel(durationMinutes)]);
  // The first text that is more than blanks wins: a description of two spaces gives way to the
  // summary.
  const description = [course.description, course.summary, course.synopsis].find((text) => text?.trim());
  return html`
    <dialog class="v3-course-preview-dialog" aria-labelledby="v3-course-preview-title">
      <header>
        <p class="v3-course-preview-meta">${facts}${dateAfter(facts, publishDate)}</p>
        <button type="button" class="v3-course-preview-close" aria-label="关闭节目介绍">×</button>
      </header>
      <h2 id="v3-course-preview-title">${fullCourseTitle(course)}</h2>
      ${description && html`<p class="v3-course-preview-description">${description}</p>`}
      ${renderCourseGuidance(course)}
      <button type="button" class="v3-course-preview-continue" ${toOverview(course)}>${ENTRY_LINE}</button>
    </dialog>`;
};

/** The dialog stands in the app root, so that its way on is a route like any other. */
export const openCoursePreview = (app: HTMLElement, course: Course, opener: HTMLElement): void => {
  // A second call while a preview is open does nothing, which also keeps the id that labels the
  // dialog unique.
  if (app.querySelector('.v3-course-preview-dialog')) return;
  const { dialog, lifetime } = openAppDialog(v3CoursePreview(course), { host: app, opener });
  lifetime.listen(dialog, 'click', (event) => {
    // A click on the backdrop has the dialog itself as its target. Each button inside closes it
    // too, including the one that leads on.
    if (event.target === dialog || closestTo(event, 'button')) dialog.close();
  });
};

/**
 * Gives null for events of other elements, so the handlers can listen to a whole page. Load and
 * error events do not bubble; a listener on an ancestor gets them only in the capture phase.
 */
const holderOfCover = ({ target }: Event): Element | null =>
  target instanceof Element && target.matches('[data-v3-cover]') ? target.closest('.v3-cover') : null;

export const coverLoadMarker = (event: Event): void => holderOfCover(event)?.classList.add('is-loaded');

/** For covers that a redraw has kept: they send no second load event. */
export const markLoadedCovers = (root: ParentNode): void => {
  for (const image of findAll<HTMLImageElement>(root, '[data-v3-cover]')) {
    // The natural width is 0 while a picture is still loading or has failed, so those covers stay
    // unmarked.
    if (image.naturalWidth) image.closest('.v3-cover')?.classList.add('is-loaded');
  }
};

/** Leaves a line of text in place of a failed cover, and the first character of its name in a tile. */
export const discoveryCoverError = (event: Event): void => {
  const tilePicture = closestTo(event, '[data-category-cover]');
  // The fallback is read from the parent before the picture leaves it; without one, empty text
  // takes its place.
  if (tilePicture) tilePicture.replaceWith(tilePicture.parentElement?.dataset.fallback ?? '');
  const holder = holderOfCover(event);
  holder?.classList.add('is-unavailable');
  const placeholder = holder?.querySelector('.v3-cover-placeholder');
  if (placeholder) placeholder.textContent = '封面暂缺';
};
