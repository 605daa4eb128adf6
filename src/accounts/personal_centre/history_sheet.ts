// The sheet "历史学习记录": everything that the account has saved, to read only, twenty at a time.

import { answerClicks } from '../../core/clicks';
import { dayOf } from '../../core/values/device_days';
import { focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, insertMarkup, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { browserLearnerId, learningOwnerId } from '../../core/session/learner_scope';
import { failureMessage, type JsonApi } from '../../core/session/transport';
import { deviceStorage } from '../../core/storage/storage';
import { learnerAddress } from '../profile/learner_profile';
import {
  deviceDrafts,
  readAccountHistory,
  type AccountHistory,
  type CourseRecords,
  type SavedRecord,
} from './saved_records';
import { bindSheet, sheetHead } from './sheet';

/**
 * Applies twice: to the list of courses and to the records within each course.
 */
const PAGE_SIZE = 20;

export const historySheet = (): Markup => html`
  <dialog class="v3-profile-sheet" data-history-dialog aria-labelledby="history-title">
    ${sheetHead('history-title', '历史学习记录')}
    <div class="v3-sheet-body">
      <p class="v3-history-note">按课程查看已保存的记录，继续学习时使用当前账号。历史记录原样保留。</p>
      <p class="v3-history-status" role="status" tabindex="-1" data-history-status></p>
      <div data-history-content></div>
    </div>
  </dialog>`;

const recordView = ({ label, at, archived, lines }: SavedRecord) => html`
  <article class="v3-record">
    <b>${label}</b>${at && html`<time>${dayOf(at)}</time>`}${archived && html`<span>历史记录</span>`}
    ${lines.map((line) => html`<p>${line}</p>`)}
  </article>`;

const group = (title: string, count: number, content: MarkupValue) => html`
  <details class="v3-fold-line">
    <summary><b>${title}</b><small>${count} 条</small></summary>
    ${content}
  </details>`;

/** The button for more says where the next page begins, and is replaced by that page. */
const page = (items: Markup[], from: number, purpose: Markup, label: string): MarkupValue => {
  // With 45 items the pages begin at 0, 20 and 40. From 40 the next would begin at 60, beyond the
  // end, so the last page has no button.
  const next = from + PAGE_SIZE;
  return [
    items.slice(from, next),
    next < items.length &&
      html`<button type="button" class="v3-secondary" ${purpose} data-history-from="${next}">${label}</button>`,
  ];
};

/**
 * The index in the button tells showMore which course to continue, since the page itself holds
 * only markup.
 */
const recordsPage = ({ records }: CourseRecords, courseIndex: number, from = 0): MarkupValue =>
  page(records.map(recordView), from, html`data-history-more-records="${courseIndex}"`, '显示更多记录');

const continueButton = (courseId: string) => html`
  <button type="button" class="v3-link" data-route="learn" data-course="${courseId}" data-resume="true"
    data-history-course>继续学习本课程 ›</button>`;

const courseGroup = (course: CourseRecords, index: number): Markup =>
  group(course.title, course.records.length, [
    recordsPage(course, index),
    course.available && continueButton(course.courseId),
  ]);

/**
 * All groups are built before the page is cut. The index therefore counts through the whole list:
 * the first course on the second page has index 20, which is also its place in `courses`.
 */
const coursesPage = (courses: CourseRecords[], from = 0): MarkupValue =>
  page(courses.map(courseGroup), from, html`data-history-more-courses`, '显示更多课程');

/**
 * Not paged: all drafts stand in one group, and without drafts there is no group.
 */
const draftsGroup = (drafts: SavedRecord[]): MarkupValue =>
  drafts.length > 0 && group('本机练习与待同步笔记', drafts.length, drafts.map(recordView));

const retryButton = () => html`<button type="button" class="v3-secondary" data-history-retry>重新读取</button>`;

/**
 * Groups without a course id are shown but not counted as courses. Warnings follow the count,
 * joined by blanks.
 */
const historyStatus = ({ courses, warnings }: AccountHistory, drafts: SavedRecord[]): string => {
  if (courses.length === 0 && drafts.length === 0) return '还没有可显示的学习记录。';
  const count = `${courses.filter(({ courseId }) => courseId).length} 门课程的记录 · 只读查看`;
  return warnings.length > 0 ? `${count}；${warnings.join(' ')}` : count;
};

/** `root` holds the sheet and the row that opens it. */
export const mountHistorySheet = (root: HTMLElement, { account, api }: { account: string; api: JsonApi }): Dispose => {
  const lifetime = createLifetime();
  const dialog = partOf<HTMLDialogElement>(root, '[data-history-dialog]');
  const opener = partOf(root, '[data-personal-history]');
  const status = partOf(dialog, '[data-history-status]');
  const content = partOf(dialog, '[data-history-content]');
  const sheet = bindSheet(dialog, lifetime, { opener });
  const learner = browserLearnerId();
  // The list that the buttons on display refer to by index. It is replaced in the same step as the
  // content, so an index cannot point into another reading.
  let courses: CourseRecords[] = [];
  let loading = false;

  // Replaces the whole content, also on a failure, when only the retry button is left. Focus moves
  // to the status line, which tabindex -1 makes focusable.
  const show = (line: string, markup?: MarkupValue) => {
    // The button that has the focus is about to be replaced.
    if (content.contains(document.activeElement)) focusQuietly(status);
    status.textContent = line;
    setMarkup(content, markup);
  };

  const openHistory = async () => {
    sheet.open();
    // The sheet opens before this check: whoever closes it and comes back during a reading sees
    // that reading finish, and no second request is sent.
    if (loading) return;
    loading = true;
    show('正在读取学习记录…');
    try {
      const history = readAccountHistory(await api(learnerAddress('account/history', account, learner)));
      // Needs the owners named in the account's reply, so the drafts on the device are read after
      // it.
      const drafts = deviceDrafts(deviceStorage(), history.localOwners, learningOwnerId(account, learner));
      courses = history.courses;
      show(historyStatus(history, drafts), [coursesPage(courses), draftsGroup(drafts)]);
    } catch (failure) {
      show(failureMessage(failure, '历史记录暂时无法读取，原记录已保留。'), retryButton());
    }
    // Reached after success and failure alike, because the catch ends normally; otherwise a failed
    // reading would block the retry.
    loading = false;
  };

  const showMore = (button: HTMLElement) => {
    const from = Number(button.dataset.historyFrom);
    // The button for more courses has no such attribute. Number(undefined) is NaN, courses[NaN] is
    // undefined, and so the next page of courses is inserted below.
    const courseIndex = Number(button.dataset.historyMoreRecords);
    const course = courses[courseIndex];
    insertMarkup(button, 'afterend', course ? recordsPage(course, courseIndex, from) : coursesPage(courses, from));
    // There is such an element, because the button is only drawn when at least one more item
    // follows.
    const firstAdded = button.nextElementSibling as HTMLElement;
    firstAdded.tabIndex = -1;
    focusQuietly(firstAdded);
    // Removed last: it marks the place for the insertion, and by now the focus has moved on to the
    // first new item.
    button.remove();
  };

  lifetime.listen(opener, 'click', () => void openHistory());
  answerClicks(content, lifetime, {
    '[data-history-from]': showMore,
    '[data-history-retry]': openHistory,
    'button[data-history-course]': () => sheet.close(),
  });
  return lifetime.end;
};
