// "文档学习区": the audio courses with their reading material, to search and filter, and the document that was read last.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { byPublishDate, bySize, countBy } from '../../catalogue/discovery/browse';
import { progressPercent } from '../../catalogue/legacy_library';
import { mediaUrl } from '../../catalogue/media_address';
import type { ClickRule, Commands } from '../../core/clicks';
import { closestTo, partOf } from '../../core/elements';
import { joinMeta, minutesLabel, timeLabel2 } from '../../core/values/labels';
import { courseProgress } from '../../core/learning/courses';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { state } from '../../core/state';
import { trySaveLocal } from '../../core/storage/persistence';
import { documentPanelLabel, type DocumentPanel } from './document_visits';

/**
 * One step of the list: the first page shows this many cards, and each click for more raises
 * state.profileDocumentLimit by the same amount.
 */
const PAGE_SIZE = 12;

/**
 * A course with a missing or empty channel goes under '其他栏目'. The counts, the chips, the filter
 * and the search text all take the name from here, so a chip's value can be compared directly with
 * a course's programme.
 */
const programmeOf = ({ channel }: Course): string => channel || '其他栏目';

/**
 * The filter makes a new array, so the sort leaves the order of state.courses alone. Courses that
 * tie on the publish date are ordered by sortWeight, the heavier first, and a missing weight
 * counts as 0.
 */
const profileDocumentCourses = (): Course[] =>
  state.courses
    .filter(({ mediaType }) => mediaType === 'audio')
    .sort((one, other) => byPublishDate(one, other) || (other.sortWeight ?? 0) - (one.sortWeight ?? 0));

/**
 * Everything that a search can hit, in lower case to match the query prepared in
 * profileDocumentModel. A missing field joins as an empty string. The Chinese summary is
 * preferred, so the other summary is searchable only when there is no Chinese one.
 */
const searchText = (course: Course): string =>
  [course.title, knownCourseTitle(course), programmeOf(course), course.publishDate, course.summaryZh || course.summary]
    .join(' ')
    .toLowerCase();

/**
 * Worked out afresh from state for each draw. The programme counts are taken before the filter, so
 * the chips keep their numbers while somebody types or switches programme.
 */
const profileDocumentModel = () => {
  const courses = profileDocumentCourses();
  // Blanks around the query are dropped. An empty query then matches every course, because
  // includes('') is true.
  const query = state.profileDocumentQuery.trim().toLowerCase();
  const programmeCounts = countBy(courses, programmeOf).sort(bySize);
  // Both conditions must hold: the chosen programme is either 'all' or the course's own, and the
  // text contains the query as one piece, not word by word.
  const filtered = courses.filter(
    (course) =>
      ['all', programmeOf(course)].includes(state.profileDocumentProgramme) && searchText(course).includes(query),
  );
  // With 30 matches and a limit of 12, `filtered` has 30 courses and `visible` the first 12; after
  // one click for more, `visible` has 24.
  return { courses, programmeCounts, filtered, visible: filtered.slice(0, state.profileDocumentLimit) };
};

/**
 * The attributes of a link into the learn page. In a dataset they read as `course` and
 * `documentPanel`, the names that prepareDocumentStart takes; a panel it does not know gives no
 * start at all.
 */
const toDocument = ({ id }: Course, panel: string) =>
  html`data-route="learn" data-course="${id}" data-document-panel="${panel}"`;

const documentButton = (course: Course, panel: DocumentPanel) =>
  html`<button type="button" ${toDocument(course, panel)}>${documentPanelLabel(panel)}</button>`;

const origin = (course: Course): string => joinMeta([programmeOf(course), course.publishDate]);

/**
 * A position of 0 and a course without progress read the same, as not started, so no percentage is
 * shown for them.
 */
const progressLine = (course: Course): string => {
  const time = courseProgress(course)?.time ?? 0;
  return time > 0 ? `上次听到 ${timeLabel2(time)} · 已学 ${progressPercent(course)}%` : '尚未开始学习';
};

/**
 * Takes the channel itself and not programmeOf: without a picture and a channel the cover says
 * '音频', while the line beside it says '其他栏目'.
 */
const cover = ({ poster, channel, durationMinutes }: Course): Markup => {
  const picture = mediaUrl(poster);
  return html`
    <div class="profile-document-cover">
      ${picture ? html`<img src="${picture}" alt="" loading="lazy">` : channel || '音频'}
      <span>${minutesLabel(durationMinutes)}</span>
    </div>`;
};

/**
 * Tags and buttons come from the same conditions, so a tag for exercises or PDFs has its button
 * below. The transcript is offered for each course. `documents > 0` hands the template false
 * instead of the number 0 when there are none.
 */
const renderProfileDocumentCard = (course: Course): Markup => {
  const documents = course.officialDocuments?.length ?? 0;
  return html`
    <article class="profile-document-card" data-document-course="${course.id}">
      <div>
        ${cover(course)}
        <div><p>${origin(course)}</p><h3>${knownCourseTitle(course)}</h3><p>${progressLine(course)}</p></div>
      </div>
      <ul class="profile-document-tags">
        <li>双语文稿</li>
        ${course.studyGuide && html`<li>课后练习</li>`}
        ${documents > 0 && html`<li>官方 PDF × ${documents}</li>`}
      </ul>
      <div class="profile-document-open">
        <button type="button" ${toDocument(course, 'sentences')} data-document-autoplay="true">播放本期</button>
        ${documentButton(course, 'transcript')}
        ${course.studyGuide && documentButton(course, 'exercises')}
        ${documents > 0 && documentButton(course, 'documents')}
      </div>
    </article>`;
};

const nothingFound = () => html`<div class="v3-empty"><h3>没有匹配的文档</h3><p>可尝试切换栏目或修改搜索词。</p></div>`;

/**
 * `waiting` is the number of matches not yet shown. The label promises no more than there are:
 * with 30 matches and 24 shown it says 6.
 */
const moreButton = (waiting: number) => html`
  <button type="button" class="v3-secondary" data-action="loadMoreProfileDocuments">
    再显示 ${Math.min(PAGE_SIZE, waiting)} 期
  </button>`;

/**
 * The count is that of all matches, not of the cards on the page. The button for more disappears
 * once both lists are equally long.
 */
const renderProfileDocumentResults = ({ filtered, visible }: ReturnType<typeof profileDocumentModel>): Markup => html`
  <div class="profile-document-count"><b>找到 ${filtered.length} 期</b><small>点击文档后会打开对应音频播放器</small></div>
  ${visible.length > 0 ? visible.map(renderProfileDocumentCard) : nothingFound()}
  ${visible.length < filtered.length && moreButton(filtered.length - visible.length)}`;

/**
 * Gets all the audio courses, not the filtered ones, so a search does not change this block.
 * addVisits keeps the history newest first, so the first hit is the latest visit. Visits to
 * courses that are not in the list are passed over for the next older one, and without a hit
 * nothing is drawn.
 */
const lastReading = (courses: Course[]): MarkupValue => {
  const courseOf = (courseId: string) => courses.find(({ id }) => id === courseId);
  const visit = state.documentHistory.find(({ courseId }) => courseOf(courseId));
  const course = visit && courseOf(visit.courseId);
  return (
    course &&
    html`
      <div class="profile-document-recent">
        <small>最近阅读 · ${documentPanelLabel(visit.panel)}</small>
        <h3>${knownCourseTitle(course)}</h3>
        <p>${origin(course)}</p>
        <button type="button" class="v3-secondary" ${toDocument(course, visit.panel)}>继续阅读</button>
      </div>`
  );
};

/**
 * The chip's value is what documentProgrammeRule stores on a click, so it must equal what
 * programmeOf returns, or be 'all'.
 */
const programmeChip = (value: string, label: string, count: number): Markup => {
  const chosen = value === state.profileDocumentProgramme;
  return html`
    <button type="button" class="${classes('v3-chip', chosen && 'active')}" aria-pressed="${String(chosen)}"
      data-profile-document-programme="${value}">${label} <small>${count}</small></button>`;
};

const toggleButton = (open: boolean) => html`
  <button type="button" class="profile-document-toggle" data-action="toggleProfileDocuments"
    aria-controls="profile-document-body" aria-expanded="${String(open)}"
    aria-label="${open ? '折叠文档学习区' : '展开文档学习区'}">${open ? '▾' : '▸'}</button>`;

/**
 * One model serves the head, the chips and the results, so their numbers agree within a draw. When
 * collapsed, the body is still drawn and only hidden, which keeps the target of aria-controls in
 * the page.
 */
const libraryArea = (): Markup => {
  const model = profileDocumentModel();
  const { courses, programmeCounts } = model;
  const open = state.profileDocumentOpen;
  return html`
    <section id="profile-documents" class="${classes('profile-document-library', !open && 'collapsed')}"
      aria-label="文档学习区">
      <header>
        <div>
          <small>听力配套资料</small>
          <h2>文档学习区</h2>
          <p>从文稿或练习进入对应音频，保留同一课程进度。</p>
          <b>${courses.length} 期 · ${programmeCounts.length} 个栏目</b>
        </div>
        ${toggleButton(open)}
      </header>
      <div id="profile-document-body" class="profile-document-body" ${!open && 'hidden'}>
        ${lastReading(courses)}
        <label class="v3-field">
          <span>搜索文档</span>
          <input id="profileDocumentSearch" type="search" placeholder="搜索标题、栏目或日期"
            value="${state.profileDocumentQuery}">
        </label>
        <div class="profile-document-programmes" role="group" aria-label="文档栏目筛选">
          ${programmeChip('all', '全部', courses.length)}
          ${programmeCounts.map(({ name, count }) => programmeChip(name, name, count))}
        </div>
        <div class="profile-document-results">${renderProfileDocumentResults(model)}</div>
      </div>
    </section>`;
};

/**
 * The wrapper is what refreshLibrary looks up; a refresh renews only what is inside it. That is
 * why libraryArea does not draw the wrapper itself.
 */
export const renderProfileDocumentLibrary = (): Markup => html`<div data-profile-documents>${libraryArea()}</div>`;

/** Updates in place, so that the search field keeps the focus and the row of programmes its scroll position. */
const refreshLibrary = (): void => updateMarkup(partOf(document, '[data-profile-documents]'), libraryArea());

/**
 * For every change of query or programme. Otherwise a limit raised to 36 for one search would
 * carry over to the next.
 */
const showFirstPage = (): void => {
  state.profileDocumentLimit = PAGE_SIZE;
  refreshLibrary();
};

/**
 * Input from other fields finds no match and is ignored.
 */
export const handleDocumentSearch = (event: Event): void => {
  const field = closestTo<HTMLInputElement>(event, '#profileDocumentSearch');
  if (!field) return;
  // Stored as typed, with blanks and capitals, because the redraw writes it back into the field.
  // Trimming here would take away the space that somebody has just typed between two words.
  state.profileDocumentQuery = field.value;
  showFirstPage();
};

export const documentProgrammeRule: ClickRule = {
  name: 'document-programme',
  selector: '[data-profile-document-programme]',
  act: (chip) => {
    // A chip without a value falls back to all programmes.
    state.profileDocumentProgramme = chip.dataset.profileDocumentProgramme || 'all';
    showFirstPage();
  },
};

export const documentCommands: Commands = {
  loadMoreProfileDocuments: () => {
    // The limit may pass the number of matches; slice then simply ends with the list.
    state.profileDocumentLimit += PAGE_SIZE;
    refreshLibrary();
  },
  toggleProfileDocuments: () => {
    // The flag has to change before the redraw, which reads it from state.
    state.profileDocumentOpen = !state.profileDocumentOpen;
    trySaveLocal();
    refreshLibrary();
  },
};
