// Draws the learning tab's pages from a very full account. Every time includes the browser's layout.

import { learningJournal } from '../../../src/accounts/journal/journal';
import { wordReviewKey } from '../../../src/accounts/journal/journal_reviews';
import { readCatalogPayload } from '../../../src/catalogue/course';
import { DAY, utcDay } from '../../../src/core/values/beijing_days';
import { partOf } from '../../../src/core/elements';
import { setMarkup, type MarkupValue } from '../../../src/core/markup';
import { readAccountSession } from '../../../src/core/session/account_session';
import { apiJson } from '../../../src/core/session/transport';
import { state } from '../../../src/core/state';
import { learningCenterUI } from '../../../src/learning_home/centre/centre_state';
import { followJournalChange } from '../../../src/learning_home/centre/journal_updates';
import { renderLearningCentre } from '../../../src/learning_home/centre/learning_centre';
import { renderCourseProgress } from '../../../src/learning_home/centre/my_courses_view';
import { renderLearningHub } from '../../../src/learning_home/hub/learning_hub';
import { renderRouteOverview } from '../../../src/learning_home/routes/route_overview';
import { renderLearningRoute } from '../../../src/learning_home/routes/route_page';
import { median } from '../timing';

const COURSES = 5000;
const RECORDS = 2000;
/**
 * The 2,000 cards fall on 200 courses: cards 0 to 9 belong to course-0, and card 1999 to
 * course-199.
 */
const CARDS_A_COURSE = 10;
const ROUNDS = 15;

const fillAccount = async (): Promise<void> => {
  const samples = readCatalogPayload(await apiJson('/api/v3/catalog?product=summit'))!.courses;
  // Repeats the samples in turn under ids of their own, since progress and cards refer to courses
  // by id. Five courses share each day's span: index 0 lies one day back, index 4 1.8 days, index
  // 5 two, and the last about 1,000.
  const courses = Array.from({ length: COURSES }, (_, index) => ({
    ...samples[index % samples.length]!,
    id: `course-${index}`,
    sourceId: `course-${index}`,
    publishDate: utcDay(Date.now() - (1 + index / 5) * DAY),
  }));
  const played = courses.slice(0, RECORDS);
  const account = readAccountSession((await apiJson('/api/auth/me')).user);
  const wordCards = played.map(({ id }, index) => ({
    id: `card-of-${id}`,
    term: 'harbour',
    courseId: played[Math.floor(index / CARDS_A_COURSE)]!.id,
  }));
  Object.assign(state, { authed: true, account, courses, v3Catalog: courses, wordCards, wordCardsLoadState: 'ready' });
  state.v3SourceAccounts = { learn: 'a'.repeat(64), kids: 'b'.repeat(64) };
  state.progress = Object.fromEntries(played.map(({ id, publishDate }) => [id, { time: 9, updatedAt: publishDate }]));
  // Half of the cards are due. The journal has an owner of its own, so that none of this reaches the sample account.
  state.account = { ...account!, userId: 'bench' };
  // Binding comes before the entries, so that they are written under the bench's owner.
  learningJournal.bind('bench');
  // Odd cards are due in a day. Even ones fell due a day ago, each 2 ms earlier than the even one
  // before, so that no two share a due time by design.
  learningJournal.setAll(
    wordCards.map((card, index) => ({
      key: wordReviewKey(card),
      value: { dueAt: Date.now() + (index % 2 ? DAY : -DAY - index), interval: 1 },
    })),
  );
};

export const measure = async (): Promise<Record<string, number>> => {
  await fillAccount();
  const surface = partOf(document, '[data-route-surface]');
  // Asking for the surface's box forces the layout before the clock stops; otherwise the browser
  // would put it off until after the script. The work must be synchronous, as nothing is awaited.
  const timeOf = (work: () => void): number => {
    const start = performance.now();
    work();
    surface.getBoundingClientRect();
    return performance.now() - start;
  };
  const usualTime = (work: () => void) => median(Array.from({ length: ROUNDS }, () => timeOf(work)));
  // Returns a function, so that building the markup happens inside the measured time and not while
  // the list below is put together.
  const drawing = (view: () => MarkupValue) => () => setMarkup(surface, view());
  const route = drawing(() => renderLearningRoute('level', 'progress'));
  // Must be set before the review is drawn, which takes its tab from this shared state.
  Object.assign(learningCenterUI, { tab: 'review', practice: true });
  // The entries are measured in the order written. The first route has to come before the repeated
  // ones, and the journal change last, while the review is still on the surface.
  return {
    'the hub': usualTime(drawing(renderLearningHub)),
    'the first route of a visit': timeOf(route),
    'a route': usualTime(route),
    'the level overview': usualTime(drawing(() => renderRouteOverview('level'))),
    'the course progress': usualTime(drawing(renderCourseProgress)),
    'the review': usualTime(drawing(renderLearningCentre)),
    'a journal change under the review': usualTime(followJournalChange),
  };
};
