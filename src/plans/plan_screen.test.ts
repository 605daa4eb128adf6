// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { findAll, partOf } from '../core/elements';
import { mountActionPlan, type ActionPlanOptions } from './plan_screen';
import { clearedCourse, resultAt } from './test_plans';

/**
 * Fourteen courses, more than the picker shows at first, so there is something for its "more"
 * button to add.
 */
const courses = 'abcdefghijklmn'.split('').map((id) => clearedCourse(id));

/**
 * Each call mounts another screen in the same document. Unless a test gives its own storage, they
 * share localStorage, so a second call stands for a later visit or another tab.
 */
const openPlan = (options: Partial<ActionPlanOptions> = {}) => {
  const root = document.body.appendChild(document.createElement('div'));
  const onOpenCourse = vi.fn();
  const given = { courses, result: resultAt(1), profile: { age: 30 }, onOpenCourse, onRoute: vi.fn(), ...options };
  // Mounting returns the function that ends the screen, which then runs when the test is over.
  // Otherwise its window listeners would hear the events of later tests.
  onTestFinished(mountActionPlan(root, given));
  const field = (selector: string) => partOf<HTMLInputElement>(root, selector);
  // Setting a value fires no event, so one is sent by hand. It must bubble, because the screen
  // listens at its root.
  const type = (selector: string, value: string) => {
    field(selector).value = value;
    field(selector).dispatchEvent(new Event('input', { bubbles: true }));
  };
  const press = (selector: string) => field(selector).click();
  return { root, onOpenCourse, field, type, press, text: (selector: string) => field(selector).textContent };
};

// The storage outlives a test, and the plan of one would otherwise open in the next.
beforeEach(() => localStorage.clear());

test('a search redraws the list and leaves its field alone', () => {
  const { root, field, type, press, text } = openPlan();
  press('[data-plan-stage=watch]');
  press('[data-plan-page=picker]');
  press('[data-plan-more]');
  expect(findAll(root, '.v3-plan-course')).toHaveLength(14);
  // The element itself is kept, so toBe below fails if the search replaces the field, even by an
  // equal one. A new field would lose focus and caret.
  const search = field('[data-plan-search]');
  // The space in front and the capitals must not matter. One course of the fourteen is left.
  type('[data-plan-search]', ' EPISODE n');
  expect(field('[data-plan-search]')).toBe(search);
  // click() does not move the focus as a real press does. It is set first, because the redraw is
  // about to remove the focused button.
  field('[data-plan-add]').focus();
  press('[data-plan-add]');
  // Three courses were planned at the start, and n is the fourth.
  expect(text('[data-plan-count]')).toBe('1 期可浏览 · 已选 4 期');
  expect(document.activeElement).toBe(field('[data-plan-remove=n]'));
});

test('a double tap that chooses a course does not take it out again', () => {
  const { field, press, text } = openPlan();
  press('[data-plan-stage=watch]');
  press('[data-plan-page=picker]');
  // The first three rows are planned already, so the fourth offers to add. After the first tap a
  // button that removes stands in the same place, and only the detail of 2 tells that the second
  // belongs to the same double tap.
  const tap = (detail: number) =>
    field('.v3-plan-course:nth-child(4) button').dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  tap(1);
  tap(2);
  expect(text('[data-plan-count]')).toContain('已选 4 期');
});

test('one button leads: to an assessment, then to the next task, and when all are done to the next episode', () => {
  const nextEpisode = () => ({ course: courses[0]!, reason: 'plan' as const });
  const { root, press } = openPlan({ result: null, nextEpisode });
  // Returns all primary buttons and not just the first, so a page with two of them fails as well.
  const leading = (page = root) => findAll(page, '.v3-primary').map(({ textContent }) => textContent);
  expect(leading()).toEqual(['选择测评 ›']);
  press('[data-plan-page=picker]');
  press('[data-plan-add]');
  press('[data-plan-page=journey]');
  expect(leading()).toEqual(['继续我的学习 →']);
  // A second screen opens the plan just stored, now with every course complete, so no task is left
  // to lead to.
  expect(leading(openPlan({ result: null, nextEpisode, isComplete: () => true }).root)).toEqual(['开始学习 →']);
});

test('the keyboard goes on from each new page, and from the first of more rows', () => {
  const { press } = openPlan();
  const focused = () => document.activeElement?.textContent;
  press('[data-plan-stage=watch]');
  expect(focused()).toBe('看懂语境');
  press('[data-plan-page=picker]');
  expect(focused()).toBe('选择本轮节目');
  press('[data-plan-more]');
  // Course m is the first row that the shorter list had left out.
  expect(document.activeElement).toHaveProperty('dataset.planAdd', 'm');
});

test('with a full storage a note stays on the screen, no task opens, and the next save takes the note along', () => {
  // Writes go through to localStorage until the test makes them fail, while getItem below finds
  // nothing, so this screen starts with no stored plan.
  const setItem = vi.fn((key: string, text: string) => localStorage.setItem(key, text));
  const storage = { getItem: () => null, setItem } as unknown as Storage;
  const { onOpenCourse, type, press, text } = openPlan({ storage });
  press('[data-plan-continue]');
  setItem.mockImplementation(() => {
    throw new Error('full');
  });
  type('[data-plan-note=prepare-1]', 'my note');
  // Opening a task first saves the time of opening. That fails here, so the screen must stay where
  // the unsaved note can be seen.
  press('[data-plan-open=prepare-1]');
  expect(text('[data-plan-save]')).toContain('本机未能保存');
  expect(onOpenCourse).not.toHaveBeenCalled();

  // Brings back the writing given to vi.fn above. The last line then opens a screen on the real
  // storage, to see that the note was written along with the opened task.
  setItem.mockReset();
  press('[data-plan-open=prepare-1]');
  expect(onOpenCourse).toHaveBeenCalledWith('a', 'watch', expect.objectContaining({ startAt: 0, endAt: 45 }));
  expect(openPlan().field('[data-plan-note=prepare-1]').value).toContain('my note');
});

test('what another tab has done to the plan is shown, and not undone by the next change here', () => {
  // Only the date is held, so that timers run as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const [here, elsewhere] = [openPlan(), openPlan()];
  for (const tab of [here, elsewhere]) tab.press('[data-plan-continue]');
  // Plans are told apart by the time of their last change. Without this second both could bear the
  // same one, and the news from the other tab would be ignored.
  vi.advanceTimersByTime(1000);
  elsewhere.type('[data-plan-note=prepare-1]', 'from elsewhere');
  // A browser sends this event only to other tabs. Both screens are in one window here, so it is
  // sent by hand and reaches both.
  window.dispatchEvent(new Event('storage'));
  expect(here.field('[data-plan-note=prepare-1]').value).toContain('from elsewhere');
  // The change after the takeover is the one at risk: from an outdated plan, it would write over
  // the note from elsewhere.
  here.type('[data-plan-note=prepare-2]', 'from here');
  expect(openPlan().field('[data-plan-note=prepare-1]').value).toContain('from elsewhere');
});

test('the notes on a course that has left the catalogue can be read but not changed, and it can be taken out', () => {
  const before = openPlan();
  before.press('[data-plan-continue]');
  before.type('[data-plan-note=prepare-2]', 'still here');

  // The same stored plan, with a no longer in the catalogue.
  const { root, field, press, text } = openPlan({ courses: courses.slice(1) });
  expect(field('[data-plan-note=prepare-2]')).toMatchObject({
    readOnly: true,
    value: expect.stringContaining('still here'),
  });
  expect(root.querySelector('[data-plan-open], [data-plan-next]')).toBeNull();
  press('[data-plan-page=stage]');
  expect(text('.v3-plan-course')).toContain('本期暂不可开始，原记录保留');

  press('[data-plan-page=picker]');
  press('[data-plan-remove=a]');
  expect(root.querySelector('[data-plan-remove=a]')).toBeNull();
  // Removing moves the work into the archive, where the note must still be readable.
  press('[data-plan-page=stage]');
  expect(text('.v3-plan-archived')).toContain('still here');
});

test('"下一项" leads on to the following task even when that is done, and from the last one to the list', () => {
  const { field, press, text } = openPlan({ courses: courses.slice(0, 1) });
  press('[data-plan-stage=express]');
  press('[data-plan-course]');
  // Ticked in advance, to show that the button goes by the order of the tasks and not by what is
  // left to do.
  press('[data-plan-done=express-2]');
  press('[data-plan-next=express-1]');
  expect(field('.is-current').dataset.planTask).toBe('express-2');
  // With a single course, express-2 is the last task of all, so nothing follows it.
  press('[data-plan-next=express-2]');
  expect(text('.v3-plan-course small')).toBe('本阶段 1 / 2 项 · 推荐试学');
});

test('left at a course, the plan opens on its first page once that course is complete', () => {
  openPlan().press('[data-plan-continue]');
  // Shows first that the place is kept between visits, so the next line can only be the effect of
  // the completion.
  expect(openPlan().root.querySelector('[data-plan-task]')).not.toBeNull();
  expect(openPlan({ isComplete: (id) => id === 'a' }).text('h2')).toContain('接下来');
});

test('the earlier records say which lessons were completed', () => {
  openPlan({ courses: courses.slice(0, 2) });
  // A newer assessment makes a new plan, which puts a and b of the first one into the archive.
  const later = { result: resultAt(1), completedAssessment: { id: '2', completedAt: '2026-02-01T08:00:00Z' } };
  const { root } = openPlan({ ...later, courses: courses.slice(2), isComplete: (id) => id === 'a' });
  expect(findAll(root, '.v3-plan-archived').map((entry) => entry.lastElementChild?.textContent)).toEqual([
    '本课已完成',
    '这期还没有留下笔记或完成记录。',
  ]);
});
