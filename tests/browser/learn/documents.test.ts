/*
 * Clicks four buttons of one course on the archive page, loading that page afresh each time, and
 * checks that the learn page opens with the matching panel filled and marked active.
 */
import { expect } from 'vitest';
import { test, visit } from '../support/harness';

test("each button of the profile's document library arrives at its panel", async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  const arrivals = {
    transcript: '.document-transcript-lines b',
    exercises: '.guide-vocabulary article',
    documents: '.document-reader[data-ready=true]',
    sentences: '.practice-cue-select',
  };
  for (const [panel, content] of Object.entries(arrivals)) {
    await visit(desktop, 'profile-archive');
    const button = `[data-document-course=topic-short-nap] [data-document-panel=${panel}]`;
    await desktop.locator(button).dispatchEvent('click');
    // Attached is enough here, since the element need not be visible; its src shows that the
    // course's address has come.
    await desktop.waitForSelector('#learningVideo[src]', { state: 'attached' });
    await desktop.waitForSelector(`.sentence-area ${content}`);
    expect(await desktop.getAttribute('.study-toolbar > .active', 'data-panel')).toBe(panel);
    // Only "播放本期" plays.
    expect(await desktop.getAttribute('#learningVideo', 'data-user-requested-play')).toBe(
      panel === 'sentences' ? 'true' : null,
    );
  }
});
