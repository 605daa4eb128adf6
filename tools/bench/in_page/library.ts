// Answers the app's catalogue requests with 5,000 courses made from the sample's, and uses the library as a learner
// would. Every time includes the browser's layout.

import type { CatalogPayload } from '../../../src/catalogue/course';
import { partOf } from '../../../src/core/elements';
import { after, wait } from '../../../src/core/lifetime';
import { median, medianTime, timeOf } from '../timing';

const COURSES = 5000;
const COURSES_A_DAY = 5;
const TYPING_TIME = 300;
const ROUNDS = 15;
const QUERIES = ['lighthuse keeper', '新闻', 'whales sing', 'markett', '2026', 'no such thing'];

const largeCatalogue = ({ courses: samples, sync }: CatalogPayload): CatalogPayload => {
  const published = samples.filter((course) => course.sourceSystem === 'learn' && course.isPublished);
  const courses = Array.from({ length: COURSES }, (_, index) => {
    const sample = published[index % published.length]!;
    const time = new Date(Date.now() - Math.floor(index / COURSES_A_DAY) * 86_400_000).toISOString();
    return {
      ...sample,
      // The newest keep their ids, so that their covers exist.
      id: index < published.length ? sample.id : `course-${index}`,
      title: `${sample.title} ${index}`,
      publishDate: time.slice(0, 10),
      siteUpdateDate: time.slice(0, 10),
      siteReleasedAt: time,
      publishedAt: time,
    };
  });
  const events = courses.map(({ id, siteReleasedAt }) => ({
    id: `release-${id}`,
    contentId: id,
    kind: 'episode',
    evidenceRef: 'bench',
    siteReleasedAt,
    status: 'published',
  }));
  return { courses, events, sync };
};

/** Milliseconds from the reply's arrival until the app has taken it in. */
const deliver = async (json: string): Promise<number> => {
  const realFetch = window.fetch.bind(window);
  const start = performance.now();
  await new Promise<void>((taken) => {
    const reply = new Response();
    reply.text = async () => {
      setTimeout(taken);
      return json;
    };
    window.fetch = async () => reply;
    window.dispatchEvent(new Event('personal:catalog'));
    window.fetch = realFetch;
  });
  return performance.now() - start;
};

const searchField = () => partOf<HTMLInputElement>(document, '[name="query"]');

const search = async (query: string): Promise<number> => {
  searchField().focus();
  await wait(TYPING_TIME);
  searchField().value = query;
  return timeOf(() => partOf(document, '[data-v3-search-form] button').click());
};

const layOut = () => document.body.getBoundingClientRect();

/** Leaving a field draws in a timer of its own. Timers that are due together fire in order, so it lies between ours. */
const timeRedrawAfterField = (): Promise<number> =>
  new Promise((resolve) => {
    let start = 0;
    after(0, () => {
      layOut();
      start = performance.now();
    });
    searchField().blur();
    after(0, () => {
      layOut();
      resolve(performance.now() - start);
    });
  });

/** A focused field holds the redraw back, which lets the two halves of a refresh be timed apart. */
const changeOneCard = async (catalogue: CatalogPayload, title: string) => {
  catalogue.courses[0]!.titleZh = title;
  searchField().focus();
  const intake = await deliver(JSON.stringify(catalogue));
  await wait(100);
  const redraw = await timeRedrawAfterField();
  if (!document.body.textContent.includes(title)) throw new Error('The changed card was not drawn.');
  await wait(100);
  return { intake, redraw };
};

/** The mean, because a median would hide dropped frames. */
const frameTime = async (pixelsPerFrame: number, frames = 120): Promise<number> => {
  const start = await new Promise(requestAnimationFrame);
  let end = start;
  for (let frame = 0; frame < frames; frame += 1) {
    window.scrollBy(0, pixelsPerFrame);
    end = await new Promise(requestAnimationFrame);
  }
  return (end - start) / frames;
};

export const measure = async () => {
  const catalogue = largeCatalogue(await (await fetch('/api/v3/catalog')).json());
  const json = JSON.stringify(catalogue);
  await deliver(json);
  location.hash = 'library';
  await wait(500);

  const searches = [];
  for (const query of [...QUERIES, ...QUERIES, '']) searches.push(await search(query));
  const changes = [];
  for (let round = 0; round < ROUNDS; round += 1) changes.push(await changeOneCard(catalogue, `改过的标题 ${round}`));

  for (let page = 0; page < 10; page += 1) partOf(document, '[data-v3-more]').click();
  await wait(500);
  return {
    firstSearch: searches[0]!,
    search: median(searches),
    changedCard: median(changes.map(({ redraw }) => redraw)),
    intake: median(changes.map(({ intake }) => intake)),
    restingFrame: await frameTime(0),
    scrollingFrame: await frameTime(60),
    parsing: await medianTime(() => JSON.parse(json), 5),
  };
};

export type LibraryTimes = Awaited<ReturnType<typeof measure>>;
