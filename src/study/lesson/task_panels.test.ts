// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import { fragmentFrom, markupText } from '../../core/markup';
import { startAppState, state } from '../../core/state';
import { pairCues } from '../../player/learn/cues';
import { parseVtt } from '../../player/vtt';
import { experienceCues } from './experience';
import { renderFirstListenTasks, renderLanguageTasks, renderSentenceTasks } from './task_panels';
import { cuesOf } from './test_cues';

/**
 * Rendered together, the panels show each passage of a pack once: three questions, three listening
 * tips and five expressions, which gives the sums below.
 */
const panels = [renderFirstListenTasks, renderSentenceTasks, renderLanguageTasks];

// The panels read the global state, and one test sets a pending review in it, which must not reach
// the next test.
beforeEach(() => startAppState());

test.each(['news-harbour-lights', 'daily-share-an-umbrella', 'topic-short-nap'])(
  'every quotation of the pack of %s is found in its subtitles',
  (id) => {
    // The path is relative to the working directory, so the tests have to be started from the
    // folder that contains "server".
    const cues = pairCues(parseVtt(readFileSync(`server/catalogue/sample/subtitles/${id}.en.vtt`, 'utf8')), []);
    const page = fragmentFrom(panels.map((panel) => panel({ id }, cues)));
    expect(page.querySelectorAll('[data-lesson-anchor]')).toHaveLength(3 + 3 + 5);
  },
);

test('a pack whose subtitles have changed offers neither passages nor expressions to keep', () => {
  const page = fragmentFrom(panels.map((panel) => panel({ id: 'topic-short-nap' }, cuesOf('Something else.'))));
  expect(page.querySelectorAll('.lt-unmatched')).toHaveLength(3 + 3 + 5);
  // The buttons for keeping an expression are still drawn, but disabled, hence the :not in the
  // selector.
  expect(page.querySelectorAll('[data-lesson-anchor], [data-lesson-word]:not([disabled])')).toHaveLength(0);
});

test('a due sentence can be graded only once its cue is there', () => {
  // cuesOf starts its second cue at 2 seconds, so "Second." yields this key and enables both
  // grades. "Changed." at the same time yields another key and leaves them disabled.
  state.pendingJournalReview = { courseId: 'c1', key: '', cueKey: '2.00:second' };
  const gradesWith = (...lines: string[]) =>
    fragmentFrom(renderSentenceTasks({ id: 'c1' }, cuesOf(...lines))).querySelectorAll(
      '[data-journal-result]:not([disabled])',
    ).length;
  expect([gradesWith('First.', 'Changed.'), gradesWith('First.', 'Second.')]).toEqual([0, 2]);
  expect(markupText(renderSentenceTasks({ id: 'c2' }, []))).not.toContain('今日复习');
});

test('the short experience takes the first short English sentences, more of them for more minutes', () => {
  // The second cue lasts 31 seconds by its sourceEnd and is left out, as is the empty one. "d"
  // stays despite its end of 99, since its sourceEnd is only one second after its start.
  const cues = cuesOf('a', { en: 'long', sourceEnd: 33 }, '', { en: 'd', end: 99 }, 'e', 'f');
  const chosen = (minutes: number) =>
    experienceCues(cues, minutes)
      .map(({ en }) => en)
      .join('');
  expect([5, 7, 10, 20].map(chosen)).toEqual(['a', 'a', 'ade', 'adef']);
});
