// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { learnCourse } from '../catalogue/test_courses';
import { findAll } from '../core/elements';
import { elementFrom, html } from '../core/markup';
import { startAppState } from '../core/state';
import { studyNavigation, studyPanels } from './study_frame';

// `bedtimeEligible` and the icons belong to the app, so the state is started anew before each
// test.
beforeEach(() => startAppState());

// "audio" is no step of the strip and falls back to "watch", lock-screen button included. An
// episode with a media issue keeps its "watch" mark but loses that button, and so does any episode
// opened at "listen".
test.for([
  ['watch', {}, 'watch', true],
  ['watch', { mediaIssue: true }, 'watch', false],
  ['listen', {}, 'listen', false],
  ['audio', {}, 'watch', true],
] as const)('the strip for "%s" of %j marks %s; lock-screen listening: %s', ([mode, members, marked, lockScreen]) => {
  const strip = elementFrom(studyNavigation(learnCourse('a', members), mode));
  expect(findAll(strip, '[aria-current="page"]').map(({ dataset }) => dataset.sourceMode)).toEqual([marked]);
  expect(strip.querySelector('[data-route="bedtime"]') !== null).toBe(lockScreen);
});

test('every step but the two of the player has a panel, and all begin hidden', () => {
  // The wrapper lets one query see the strip and the panels together, so that each button can be
  // matched with its panel by mode.
  const screen = elementFrom(html`<div>${studyNavigation(learnCourse('a'))}${studyPanels()}</div>`);
  const withoutPanel = findAll(screen, '[data-source-mode]')
    .map(({ dataset }) => dataset.sourceMode)
    .filter((mode) => !screen.querySelector(`[data-source-panel="${mode}"]`));
  expect(withoutPanel).toEqual(['watch', 'read']);
  expect(screen.querySelector('[data-source-panel]:not([hidden])')).toBeNull();
});
