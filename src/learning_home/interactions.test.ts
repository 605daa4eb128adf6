// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { findAll, partOf } from '../core/elements';
import { elementFrom, html, type Markup } from '../core/markup';
import { learningUpgradeBindInteractions, type LearningAction } from './interactions';

/**
 * Records callbacks and the DOM event in one list, in the order they come, so a test can check the
 * sequence as well as the payload.
 */
const bind = (markup: Markup) => {
  const root = elementFrom(html`<main>${markup}</main>`);
  const heard: [string, LearningAction][] = [];
  const hear = (name: string) => (payload: LearningAction) => void heard.push([name, payload]);
  root.addEventListener('learning-upgrade:action', (event) => hear('event')((event as CustomEvent).detail));
  const unbind = learningUpgradeBindInteractions(root, {
    onCourseSelect: hear('course'),
    onReview: hear('review'),
    onNavigate: hear('navigate'),
    onAction: hear('action'),
  });
  return { root, heard, unbind };
};

// "levels" counts as navigation because it is in the list of views, "path" through a condition of
// its own. "plan-feedback" has no special callback and reaches only the general one and the event.
test.for([
  ['course', 'course action event'],
  ['review', 'review action event'],
  ['levels', 'navigate action event'],
  ['path', 'navigate action event'],
  ['plan-feedback', 'action event'],
])('the nearest control decides: %s reaches %s', ([action, expected]) => {
  // The click lands on the inner `b`, between the button and an outer control named "home". Were
  // the outer one chosen, each row would report a navigation. The upper-case "TRUE" shows that
  // `resume` needs the exact value "true".
  const { root, heard, unbind } = bind(html`
    <div data-learning-upgrade-action="home">
      <button data-learning-upgrade-action="${action}" data-learning-upgrade-resume="TRUE"><b></b></button>
    </div>`);
  partOf(root, 'b').click();
  unbind();
  // Must add nothing to the list; a listener left behind would double the expected names.
  partOf(root, 'b').click();
  expect(heard.map(([name]) => name).join(' ')).toBe(expected);
  expect(heard[0]?.[1]).toMatchObject({ action, resume: false });
});

test('a level tab shows its panel alone', () => {
  const level = (id: string) => html`
    <button data-learning-upgrade-action="select-level" data-learning-upgrade-level-id="${id}"></button>
    <p data-learning-upgrade-level-panel="${id}"></p>`;
  const { root } = bind(html`${level('starter')}${level('summit')}`);
  // Clicks both tabs in turn, so the first has to lose the selection it had just gained.
  for (const tab of findAll(root, 'button')) tab.click();
  expect(findAll(root, 'button').map((tab) => tab.getAttribute('aria-selected'))).toEqual(['false', 'true']);
  expect(findAll(root, 'p').map(({ hidden }) => hidden)).toEqual([true, false]);
});

test('a module closes and opens without its neighbour', () => {
  const module = html`
    <section class="learning-upgrade-module">
      <button data-learning-upgrade-action="toggle-module" aria-expanded="true"></button>
      <ol class="learning-upgrade-module-content"></ol>
    </section>`;
  const { root } = bind(html`${module}${module}`);
  // Clicks the first module's button each time. Both modules start open, so the first click hides
  // one list and the second brings it back.
  const hiddenAfterToggle = () => {
    partOf(root, 'button').click();
    return findAll(root, 'ol').map(({ hidden }) => hidden);
  };
  expect(hiddenAfterToggle()).toEqual([true, false]);
  expect(hiddenAfterToggle()).toEqual([false, false]);
});

test('a picture that fails leaves a plain cover', () => {
  const { root } = bind(html`<span class="learning-upgrade-course-cover"><img alt=""></span>`);
  // This event does not bubble, so it reaches the root only through the capturing listener.
  partOf(root, 'img').dispatchEvent(new Event('error'));
  expect(partOf(root, '.learning-upgrade-course-cover--fallback').children).toHaveLength(0);
});
