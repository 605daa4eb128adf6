// The legacy interface with 5,000 courses and 2,000 progress entries: drawing its pages, and filtering its library.

import type { Course } from '../../src/catalogue/course';
import { createDevice, visit, type Device } from '../devices';
import { addModule } from '../in_page';
import { budget, type Measurement } from './measurement';

/**
 * Swaps the course list and the progress in the server's replies for large ones, opens the legacy
 * interface on them and runs the in-page measurements. The routes have to be in place before the
 * page that asks for those replies is loaded. The times that come back become rows with one shared
 * budget.
 */
const COURSES = 5000;
const STARTED = 2000;
const CHANNELS = 40;
const COURSES_A_DAY = 5;

const largeList = (samples: Course[]): Course[] =>
  Array.from({ length: COURSES }, (_, index) => {
    const sample = samples[index % samples.length]!;
    // The real courses come first and keep their own ids; the copies after them are numbered by
    // their place in the list.
    if (index < samples.length) return sample;
    // Five places share a day, so places 10 to 14 are dated two days ago.
    const day = new Date(Date.now() - Math.floor(index / COURSES_A_DAY) * 86_400_000).toISOString().slice(0, 10);
    return {
      ...sample,
      studyGuide: undefined,
      id: `course-${index}`,
      channel: `节目 ${index % CHANNELS}`,
      publishDate: day,
    };
  });

const manyEntries = () =>
  Array.from({ length: STARTED }, (_, index) => {
    // Counts down from course-4999 to course-3000, since the low numbers may fall on real courses,
    // which have other ids.
    const courseId = `course-${COURSES - 1 - index}`;
    const updatedAt = new Date(Date.now() - index * 3_600_000).toISOString();
    return [courseId, { courseId, time: 10, duration: 60, updatedAt }] as const;
  });

/** From now on the device gets the server's reply with some members replaced. */
const enlarge = async <Reply>(device: Device, address: string, members: (reply: Reply) => object): Promise<void> => {
  // Fetches the real reply first, so members that are not replaced stay as the server sent them.
  await device.route(`**${address}`, async (route) => {
    const reply = (await (await route.fetch()).json()) as Reply;
    await route.fulfill({ json: { ...reply, ...members(reply) } });
  });
};

export const measureLegacyInterface: Measurement = async ({ browser, origin }) => {
  const device = await createDevice(browser, origin, { signedIn: true });
  await visit(device, 'about');
  await enlarge(device, '/api/courses', ({ courses }: { courses: Course[] }) => ({ courses: largeList(courses) }));
  await enlarge(device, '/api/learning/progress*', () => ({ progress: Object.fromEntries(manyEntries()) }));
  await device.goto('/?v3=0#home');
  // The page shows its count of started courses here; waiting for 2,000 keeps the measuring from
  // beginning before the enlarged progress is drawn.
  await device.waitForFunction(
    (started) => Number(document.querySelector('.learning-upgrade-intro dd')?.textContent) >= started,
    STARTED,
  );
  await addModule(device, 'tools/bench/in_page/legacy_interface.ts', 'bench');
  const times = await device.evaluate<Record<string, number>>('bench.measure()');
  // A reply may still be on its way through a route, and its failure on closing must not end the
  // run.
  await device.unrouteAll({ behavior: 'ignoreErrors' });
  await device.context().close();
  return Object.entries(times).map(([what, ours]) => ({
    what: `5,000 legacy courses, ${what}`,
    unit: 'ms',
    ours,
    ...budget(50),
  }));
};
