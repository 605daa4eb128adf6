// One learner's plan on two devices, which meet through the real synchronisation and server.

import { expect } from 'vitest';
import { OFFER, openDevice } from '../../server/accounts/test_devices';
import type { RunningServer } from '../../server/start';
import { test } from '../../server/test_client';
import { storedKeys } from '../core/storage/storage';
import { parseJson } from '../core/values/outside';
import {
  recordWork,
  removePlanCourse,
  replaceRecommendedCourse,
  selectPlanCourse,
  workOn,
  type ActionPlan,
  type PlanBasis,
} from './action_plan';
import { openActionPlan, writeActionPlan } from './plan_storage';
import { TASK_IDS, type TaskId } from './stage_tasks';
import { clearedCourse, resultAt } from './test_plans';

/**
 * Fifteen courses have bands 0 and 1 and the eleven of the next line have band 3 alone, so the
 * letters of a plan show which result it was made from.
 */
const easy = 'abcdefghijklmno'.split('');
const hard = 'pqrstuvwxyz'.split('');
/**
 * The eligibility is spread from a second cleared course, so that practiceBands is the one field
 * of it that differs, even if the helper replaces the nested object as a whole.
 */
const courses = [...easy, ...hard].map((id) =>
  clearedCourse(id, {
    v3Eligibility: { ...clearedCourse(id).v3Eligibility, practiceBands: easy.includes(id) ? [0, 1] : [3] },
  }),
);

/** By its number, from 1. Every other one finds the learner much better. */
const assessment = (number: number) => ({
  result: resultAt(number % 2 ? 1 : 3),
  completed: { id: String(number), completedAt: `2026-0${number}-01T08:00:00Z` },
});

/** When the learner completed which lesson, which the server tells every device. */
type Completions = Record<string, string>;

/**
 * The completions are held by reference. A test that adds to the object later changes what
 * isComplete answers on each device that was given it.
 */
const openLearner = async (server: RunningServer, completions: Completions = {}) => {
  const device = await openDevice(server);
  // ISO times compare correctly as strings. With a limit of 2026-01-01T08:00:00Z, a completion of
  // 2025-12-31 counts and one of 2026-01-02 does not. Without a limit, '9999' sorts after them
  // all, so each recorded completion counts.
  const isComplete = (id: string, by = '9999') => id in completions && completions[id]! <= by;
  const basis: PlanBasis = { courses, profile: { age: 30 }, isComplete };
  // Read at each opening and replaced by assess, so one device can be an assessment ahead of
  // another.
  let latest = assessment(1);
  /** As the app does at each start. */
  const open = (): ActionPlan => {
    const { stored, plan } = openActionPlan(
      device.storage,
      device,
      { ...basis, result: latest.result },
      latest.completed,
    );
    // The very same object means that there is nothing to write. Otherwise the test goes on with
    // the plan as the writing returned it.
    return plan === stored ? plan : writeActionPlan(device.storage, device, plan);
  };
  // Opens the plan anew before each change, so the change builds on what synchronisation has put
  // into the storage and not on a plan held from before.
  const change = (work: (plan: ActionPlan) => ActionPlan) => writeActionPlan(device.storage, device, work(open()));
  return {
    ...device,
    open,
    // Counts for this device alone. The others keep their assessment until they are told of the
    // new one.
    assess: (number: number) => {
      latest = assessment(number);
      return open();
    },
    // recordWork is given no course, so the wanted one is made the active course first.
    note: (courseId: string, text: string, taskId: TaskId = 'watch-1') =>
      change((plan) => recordWork({ ...plan, activeCourse: courseId }, 'notes', taskId, text)),
    tick: (courseId: string, isDone = true) =>
      change((plan) => recordWork({ ...plan, activeCourse: courseId }, 'done', 'watch-1', isDone)),
    remove: (courseId: string, now?: number) => change((plan) => removePlanCourse(plan, courseId, now)),
    exchange: (courseId: string) => change((plan) => replaceRecommendedCourse(plan, courseId, 'uninterested', basis)),
    choose: (courseId: string, now?: number) => change((plan) => selectPlanCourse(plan, courseId, basis, now)),
    // The comparison turns a missing tick into false, which lets tests compare plain lists of
    // booleans.
    hasTick: (courseId: string) => workOn(open(), courseId).done['watch-1'] === true,
    noteOn: (courseId: string) => workOn(open(), courseId).notes['watch-1'],
    // A course without a note is still listed, as 'b: ', so tests see that it was kept. Sorted,
    // because the order of the archive is not what they are about.
    earlier: () =>
      open()
        .archived.map(({ courseId, work }) => `${courseId}: ${work.notes['watch-1'] ?? ''}`)
        .sort(),
  };
};

type Learner = Awaited<ReturnType<typeof openLearner>>;

/**
 * Both devices share one completions object, as if the server had told them the same.
 */
const openTwo = async (server: RunningServer, completions?: Completions) => {
  const [phone, laptop] = [await openLearner(server, completions), await openLearner(server, completions)];
  return { phone, laptop };
};

/** Until both have what the other had. */
const synchronise = async (first: Learner, second: Learner) => {
  // Two rounds are needed: the device that goes first cannot receive in its first turn what the
  // other sends only afterwards.
  for (const device of [first, second, first, second]) expect(await device.sync()).toBe('synced');
};

test('the same result gives the same plan, whatever was completed before a later device opened it', async ({
  server,
}) => {
  // The day before the first assessment, so course a is left out of the plan made from it.
  const completions = { a: '2025-12-31T08:00:00Z' };
  const { phone, laptop } = await openTwo(server, completions);
  expect(phone.open().courseIds).toEqual(['b', 'c', 'd']);
  // Changes the shared object in place. The laptop now knows of b as complete, yet b was completed
  // after the assessment and so keeps its place.
  Object.assign(completions, { b: '2026-01-02T08:00:00Z' });
  expect(laptop.open().courseIds).toEqual(['b', 'c', 'd']);
});

test.for(['phone', 'laptop'] as const)(
  'a note outlasts two assessments on two devices, the %s being the first to synchronise',
  async (first, { server }) => {
    const { phone, laptop } = await openTwo(server);
    // Gives the laptop a first plan of its own, without the note, so that two plans with different
    // histories have to be joined.
    laptop.open();
    phone.note('a', 'my note');
    phone.assess(2);
    laptop.assess(2);
    await synchronise(...(first === 'phone' ? ([phone, laptop] as const) : ([laptop, phone] as const)));
    for (const device of [phone, laptop]) {
      // Assessment 2 has an even number, so its result is that of band 3, and the plan takes the
      // first three of the hard courses.
      expect(device.open().courseIds).toEqual(['p', 'q', 'r']);
      expect(device.earlier()).toEqual(['a: my note', 'b: ', 'c: ']);
    }
    laptop.choose('a');
    expect(laptop.noteOn('a')).toBe('my note');
    await synchronise(laptop, phone);
    // Assessment 4 is again for the hard courses and sends a back to the archive. Number 5 is odd,
    // so the easy ones return, and a must bring its note along.
    phone.assess(4);
    expect(phone.earlier()).toContain('a: my note');
    expect(phone.assess(5).courseIds).toContain('a');
    expect(phone.noteOn('a')).toBe('my note');
  },
);

test('work that comes to a device after another assessment there still joins the earlier records', async ({
  server,
}) => {
  const { phone, laptop } = await openTwo(server);
  phone.note('a', 'my note');
  phone.tick('b');
  phone.tick('c');
  laptop.open();
  // The laptop puts its first plan away before the phone's note and ticks reach it, so they arrive
  // for courses that are already archived here.
  laptop.assess(2);
  await synchronise(laptop, phone);
  for (const device of [phone, laptop]) {
    // Brings the phone up to the laptop's assessment, while for the laptop it is a repetition that
    // must change nothing.
    device.assess(2);
    expect(device.earlier()).toContain('a: my note');
    device.assess(3);
    expect(['a', 'b', 'c'].map(device.hasTick)).toEqual([false, true, true]);
  }
  // A tick taken off must not be restored from the earlier record that still had it.
  laptop.tick('c', false);
  expect(laptop.hasTick('c')).toBe(false);
});

test('a removal and a later choice hold, also on a device whose clock is two hours behind', async ({ server }) => {
  const { phone, laptop } = await openTwo(server);
  // In milliseconds: 7,200,000 are two hours. By this clock the laptop's removal comes before the
  // phone's choice, although it was made later.
  const slowClock = () => Date.now() - 7_200_000;
  phone.choose('e');
  await synchronise(phone, laptop);
  for (const [change, isPlanned] of [
    [laptop.remove, false],
    [laptop.choose, true],
  ] as const) {
    change('e', slowClock());
    // The phone writes a plan that still has the former state of e, stamped by the faster clock.
    // Taking the newer plan as a whole would lose the laptop's change.
    phone.note('a', `meanwhile, ${isPlanned}`);
    await synchronise(phone, laptop);
    for (const device of [phone, laptop]) expect(device.open().courseIds.includes('e')).toBe(isPlanned);
  }
});

test.for([
  ['the phone first', false, false],
  ['the laptop first', true, false],
  ['an answer being lost', false, true],
] as const)(
  'what one device removes or exchanges stays away while the other goes on: %s',
  async ([, swapped, loses], { server }) => {
    const { phone, laptop } = await openTwo(server);
    phone.open();
    // Both start from the same plan of a, b and c, so the differences below come from the changes
    // alone.
    await synchronise(phone, laptop);
    phone.remove('a');
    phone.exchange('b');
    // The laptop does not know of the removal yet. Its note on a must reach the archive without
    // bringing a back into the plan.
    laptop.note('a', 'still on the laptop');
    laptop.note('c', 'kept');
    const order = swapped ? ([laptop, phone] as const) : ([phone, laptop] as const);
    // Only in the third case, where the phone goes first. The synchronisation after it must still
    // end in the same state.
    if (loses) await order[0].loseAnswer(OFFER, 1);
    await synchronise(...order);
    for (const device of [phone, laptop]) {
      // Course d has taken the place of b, and nothing has taken that of a, since a removal is no
      // exchange.
      expect(device.open().courseIds.sort()).toEqual(['c', 'd']);
      expect(device.noteOn('c')).toBe('kept');
      expect(device.earlier()).toEqual(['a: still on the laptop', 'b: ']);
    }

    laptop.choose('a');
    phone.note('d', 'meanwhile');
    await synchronise(phone, laptop);
    for (const device of [phone, laptop]) {
      expect(device.open().courseIds.sort()).toEqual(['a', 'c', 'd']);
      expect([device.noteOn('a'), device.noteOn('d')]).toEqual(['still on the laptop', 'meanwhile']);
    }
  },
);

test('two notes of one course that both devices have removed stand in one entry', async ({ server }) => {
  const { phone, laptop } = await openTwo(server);
  phone.note('a', 'of the phone');
  laptop.note('a', 'of the laptop');
  phone.remove('a');
  laptop.remove('a');
  await synchronise(phone, laptop);
  // Both texts stand on lines of their own under a single a, and neither replaces the other.
  expect(phone.earlier()).toEqual(['a: of the laptop\nof the phone']);
  expect(laptop.earlier()).toEqual(phone.earlier());
});

test('a course that an older script has put back goes away again, and one that it has chosen before stays', async ({
  server,
}) => {
  const { phone, laptop } = await openTwo(server);
  const tablet = await openLearner(server);
  const chosenBefore = phone.open();
  // The entry says that b was removed while b is also among the planned courses: the state of a
  // course that was chosen again.
  const archived = [{ courseId: 'b', at: '2026-01-02T08:00:00Z', feedback: 'removed', work: {}, assignment: null }];
  writeActionPlan(phone.storage, phone, { ...chosenBefore, archived: archived as never });
  await synchronise(phone, laptop);
  await tablet.sync();
  // Read before the phone removes a, so a is still in this list of courses.
  const joined = laptop.open();
  phone.remove('a');
  await phone.sync();

  // The laptop's script unites both lists of courses, and both archives.
  const [key] = storedKeys(phone.storage).filter((name) => name.startsWith('bcnActionPlanV1'));
  const { archived: theirs } = parseJson(phone.storage.getItem(key!)) as ActionPlan;
  await laptop.sync();
  // Course a is now both planned and archived, like b before it. Only a has to go, which leaves b
  // and c.
  writeActionPlan(laptop.storage, laptop, { ...joined, archived: [...archived, ...theirs] as never });
  await laptop.sync();
  await tablet.sync();
  await synchronise(phone, laptop);
  for (const device of [phone, laptop, tablet]) expect(device.open().courseIds).toEqual(['b', 'c']);
});

test.for([3, 11, 20])(
  'whatever three devices do, and however seldom they meet, they end with one plan and all notes: %i',
  async (seed, { server }) => {
    // The seed settles the whole course of events, so a failing run can be repeated exactly.
    let dice = seed;
    const below = (limit: number) => {
      // The shift makes the sum an unsigned 32-bit number, and the division brings it below 1, so
      // the result runs from 0 to limit - 1. Seed 3 gives 4,993,575 + 1,013,904,223 =
      // 1,018,897,798, about 0.237 of the range, and below(3) is 0.
      dice = (Math.imul(dice, 1664525) + 1013904223) >>> 0;
      return Math.floor((dice / 2 ** 32) * limit);
    };
    const devices = [await openLearner(server), await openLearner(server), await openLearner(server)];
    const notes = new Map<string, string>();
    let assessments = 1;
    const writeNote = (device: Learner, courseId: string, text: string) => {
      // Each task of a course is written at most once across all devices. No note is replaced on
      // purpose, so every one must be found at the end.
      const taskId = TASK_IDS.find((id) => !notes.has(`${courseId} ${id}`));
      if (taskId) device.note(courseId, text, taskId);
      if (taskId) notes.set(`${courseId} ${taskId}`, text);
    };
    for (let step = 1; step <= 50; step += 1) {
      const device = devices[below(3)]!;
      const planned = device.open().courseIds;
      // An empty plan gives undefined here, and the deeds that need a planned course are then
      // passed over.
      const courseId = planned[below(planned.length)];
      // Of twelve outcomes, 0 to 2 synchronise, 3 loses an answer, 4 chooses, 5 may assess, 6
      // removes, 7 exchanges and 8 to 11 write a note. A 5 that brings no assessment also writes
      // one.
      const deed = below(12);
      if (deed < 3) expect(await device.sync()).toBe('synced');
      else if (deed === 3) await device.loseAnswer(OFFER, 1).catch(() => {});
      else if (deed === 4) device.choose(courses[below(courses.length)]!.id);
      else if (deed === 5 && below(3) === 0) device.assess((assessments += 1));
      else if (deed === 6 && courseId) device.remove(courseId);
      else if (deed === 7 && courseId) device.exchange(courseId);
      else if (courseId) writeNote(device, courseId, `note ${step}.`);
    }
    // Three rounds, so that what the last device sends in one round can still reach the first in
    // the next. All are at the same assessment before they are compared.
    for (const device of [...devices, ...devices, ...devices]) {
      device.assess(assessments);
      expect(await device.sync()).toBe('synced');
    }
    const [plan, ...others] = devices.map(({ open }) => open());
    for (const other of others) expect(other.courseIds).toEqual(plan!.courseIds);
    // A note may end in the work or in the archive, so both are searched as one text. The full
    // stop of each note keeps 'note 1.' from being found in 'note 11.'.
    const shown = JSON.stringify([plan!.work, plan!.archived]);
    expect([...notes.values()].filter((text) => !shown.includes(text))).toEqual([]);
  },
);
