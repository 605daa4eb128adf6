// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { elementFrom, html } from '../../core/markup';
import { appearanceFields, appearanceFormValue } from './avatars';

// The unknown id `withdrawn` shows that the form preselects the default and submits `sit` in its
// place.
test.for([
  ['logo-artist', 'logo-artist', '经典头像'],
  ['think', 'think', '经典头像 · 当前：灵感时刻'],
  ['withdrawn', 'sit', '经典头像 · 当前：星光伙伴'],
])('the appearance form starts from the avatar %s and gives the name back unchanged', ([stored, avatarId, summary]) => {
  // The quotation mark would end the `value` attribute and the tag would become an element, if the
  // markup did not escape them.
  const name = '"小满" <b>';
  const form = elementFrom<HTMLFormElement>(html`<form>${appearanceFields({ name, avatarId: stored })}</form>`);
  expect(appearanceFormValue(form)).toEqual({ action: 'appearance', name, avatarId });
  expect(form.querySelector('summary')?.textContent).toBe(summary);
});
