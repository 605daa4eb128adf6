// The home page's card of today's magazine issue: a course of the catalogue, or else the magazine service's latest.

import { answerClicks } from '../../core/clicks';
import { closestTo } from '../../core/elements';
import { renderV4Icon } from '../../core/shell/icons';
import { createTurns } from '../../core/late_answers';
import type { Lifetime } from '../../core/lifetime';
import { html, markupText, setMarkup, type Markup } from '../../core/markup';
import { asNumber } from '../../core/values/outside';
import type { JsonApi } from '../../core/session/transport';
import type { Course } from '../course';
import { fullCourseTitle } from '../cards/course_title';
import { issueContents, issueNumber, issuePath, MAGAZINE_PATH, readIssueFacts } from '../magazine/issues';
import { cachedRequest, forgetRequest } from './cached_requests';
import { coverAddress } from '../media_address';

const LATEST_ISSUE = `${MAGAZINE_PATH}/latest`;
/**
 * Shorter than the minute between refreshes, so each of those asks anew, while a redraw within 15
 * seconds reuses the reply.
 */
const LATEST_LASTS = 15_000;

interface IssueCard {
  id: string;
  route: 'watch' | 'magazine';
  /** 0 when unknown. */
  number: number;
  title: string;
  durationSeconds: number;
  cover: string;
}

/**
 * The id "bcn-magazine-issue-7" yields number 7. An id of another form, or a number with a leading
 * zero, doesn't match. Minutes become seconds, and an unknown length becomes 0.
 */
const cardOfCourse = (course: Course): IssueCard => ({
  id: course.id,
  route: 'watch',
  number: asNumber(/^bcn-magazine-issue-([1-9]\d*)$/.exec(course.id)?.[1]),
  title: fullCourseTitle(course),
  durationSeconds: (course.durationMinutes ?? 0) * 60,
  cover: coverAddress(course),
});

/**
 * Gives undefined when no facts can be read from the issue, and `update` then shows no card for
 * it.
 */
const cardOfIssue = (told: unknown): IssueCard | undefined => {
  const issue = readIssueFacts(told);
  return issue && { ...issue, route: 'magazine', cover: `${issuePath(issue.id)}/cover` };
};

/**
 * `data-route` also tells `update` that an issue is on show, so the waiting card must not carry
 * it. An unknown number or an empty cover leaves its element out.
 */
const homeCard = ({ id, route, number, title, durationSeconds, cover }: IssueCard): Markup => html`
  <button type="button" class="bcn-magazine-card" data-route="${route}" data-course="${id}">
    <span class="bcn-magazine-kicker">
      今日外刊 ${number > 0 && html`<span>${issueNumber(number)}</span>`}
    </span>
    <strong>${title}</strong>
    <small>${issueContents(durationSeconds)}</small>
    <span class="bcn-magazine-action"><span aria-hidden="true">▷</span>听读本期</span>
    ${cover && html`<img src="${cover}" alt="">`}
  </button>`;

const stateTitles = { loading: '正在读取最新一期…', empty: '首期待发布', unavailable: '外刊内容暂未接通' };

/**
 * Only a failure offers the reload button. While loading, or when there is no issue yet, the
 * regular refresh is enough.
 */
const homeMagazineState = (kind: keyof typeof stateTitles): Markup => html`
  <section class="bcn-magazine-card is-waiting" aria-label="今日外刊">
    <span class="bcn-magazine-kicker">今日外刊</span>
    <strong role="status">${stateTitles[kind]}</strong>
    ${kind === 'unavailable' && html`<button type="button" class="bcn-magazine-action" data-magazine-retry>刷新外刊</button>`}
    ${renderV4Icon('document')}
  </section>`;

const firstCard = (course?: Course): Markup => (course ? homeCard(cardOfCourse(course)) : homeMagazineState('loading'));

export const homeMagazineEntry = (course?: Course): Markup => html`<div data-magazine-home>${firstCard(course)}</div>`;

/** Binds the slot for the lifetime, and returns the function that brings it up to date. */
export const bindMagazineCard = (
  slot: HTMLElement,
  request: JsonApi,
  latestCourse: () => Course | undefined,
  lifetime: Lifetime,
): (() => Promise<void>) => {
  const turns = createTurns();
  lifetime.add(turns.cancel);
  // The text of the card that the slot holds. It is built as in `homeMagazineEntry`, so
  // `latestCourse` must give the course that was rendered there, or the first comparison starts
  // from a card that isn't shown.
  let written = markupText(firstCard(latestCourse()));

  const write = (card: Markup) => {
    // An unchanged card is left alone, so a refresh neither takes the focus from its button nor
    // brings back a cover that failed to load.
    if (markupText(card) === written) return;
    written = markupText(card);
    setMarkup(slot, card);
  };

  const update = async () => {
    // Taken even when a course is at hand, so that an older request can't replace the course's
    // card later.
    const stillCounts = turns.take();
    const course = latestCourse();
    if (course) return write(homeCard(cardOfCourse(course)));

    const reply = await cachedRequest(request, LATEST_ISSUE, LATEST_LASTS);
    if (!stillCounts()) return;
    // A failed request gives a null reply, whose issue is undefined. Only an issue that is null
    // itself means that nothing is published, so the strict comparison below keeps the two apart.
    const issue = cardOfIssue(reply?.issue);
    if (issue) write(homeCard(issue));
    else if (reply?.issue === null) write(homeMagazineState('empty'));
    // An issue that is shown already stays. The failure is only told in an empty card.
    else if (!slot.querySelector('[data-route]')) write(homeMagazineState('unavailable'));
  };

  answerClicks(slot, lifetime, {
    '[data-magazine-retry]': () => {
      // Otherwise a press within 15 seconds would get the same stored reply again.
      forgetRequest(LATEST_ISSUE);
      // This card has no route, so a second failure can bring back the note and its button.
      write(homeMagazineState('loading'));
      void update();
    },
  });
  // Error events of images don't bubble. Capturing them on the slot covers the images of later
  // cards too, and a broken cover is removed.
  lifetime.listen(slot, 'error', (event) => closestTo(event, 'img')?.remove(), { capture: true });
  return update;
};
