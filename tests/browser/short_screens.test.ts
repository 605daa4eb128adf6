// What leads a page is in sight at once, also where the screen is short.

import { expect } from 'vitest';
import { test, visit } from './support/harness';
import { goTo, lighthouse } from './support/player';

// Each row gives a name for the title, a route, the part that must be in sight, and the width and
// height of the screen. Only the name fills the %s.
test.for([
  ['the cover of an overview', `content/${lighthouse.id}`, '[data-study-overview] .v3-cover', 844, 390],
  ['what can be done with the spoken sentence', `watch/${lighthouse.id}`, '.is-here .v3-cue-actions', 360, 640],
  ['the same below a film with subtitles of its own', 'watch/talk-why-we-forget', '.is-here .v3-cue-actions', 320, 568],
  ["the profile's leading button with the tick that it needs", 'learner-info', '.learner-save', 360, 640],
  ['the way in', 'welcome', '.v3-welcome-footer .v3-secondary', 844, 390],
] as const)('%s lies under no bar', async ([, route, selector, width, height], { openDevice }) => {
  // The way in is for visitors without a session. With one, the address #welcome leads on to the
  // home view, and the footer would not be found.
  const phone = await openDevice({ signedIn: route !== 'welcome' });
  await phone.setViewportSize({ width, height });
  await visit(phone, route);
  // Takes two points on the vertical middle line of the part, one pixel inside its top and bottom
  // edges, and asks which element is painted there. For a part from y 100 to 140 these are 101 and
  // 139. A bar on top gives a foreign element, a point outside the viewport gives null, and both
  // count as not contained.
  const edgesInSight = () =>
    phone.locator(selector).evaluate((part) => {
      const { left, width, top, bottom } = part.getBoundingClientRect();
      return [top + 1, bottom - 1].map((y) => part.contains(document.elementFromPoint(left + width / 2, y)));
    });
  await expect.poll(edgesInSight).toEqual([true, true]);
});

test.for(['profile-archive', `watch/${lighthouse.id}/understand`])(
  'on %s the Tab key stops at nothing out of sight',
  async (route, { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, route);
    const stops: (string | false)[] = [];
    for (let count = 0; count < 30; count += 1) {
      await phone.keyboard.press('Tab');
      // Yields false for a control that can be seen, and otherwise its markup, so that a failure
      // names the culprit. A control counts as seen if the element at its centre lies within it or
      // around it.
      const covered = await phone.evaluate(() => {
        const control = document.activeElement as HTMLElement;
        const { left, top, width, height } = control.getBoundingClientRect();
        const seen = document.elementFromPoint(left + width / 2, top + height / 2);
        return !control.contains(seen) && !seen?.contains(control) && control.outerHTML;
      });
      stops.push(covered);
    }
    expect(stops.filter(Boolean)).toEqual([]);
  },
);

test('on a phone held sideways no control lies under the camera', async ({ openDevice }) => {
  // The override of the insets goes through the DevTools protocol, and old versions of Chromium do
  // not know that command.
  const phone = await openDevice({ signedIn: true, browser: "today's Chromium" });
  await phone.setViewportSize({ width: 844, height: 390 });
  const tools = await phone.context().newCDPSession(phone);
  const cutOut = 47;
  await tools.send('Emulation.setSafeAreaInsetsOverride', { insets: { left: cutOut, right: cutOut } });
  await visit(phone, 'about');

  // The function runs in the page and cannot reach the test's variables, so the width of the
  // cut-out is handed over as an argument.
  const controlsUnderCutOuts = () =>
    phone.$$eval(
      '#app button, #app summary',
      (controls, cutOut) => {
        // Today's browsers lay out what a closed disclosure holds.
        const isShown = (control: Element) => !control.closest('details:not([open]) > :not(summary)');
        // With 844 pixels across and 47 cut off at either side, a control must lie between 47 and
        // 797. Controls without width are not drawn and are passed over.
        const isCovered = ({ left, right, width }: DOMRect) =>
          width > 0 && (left < cutOut || right > innerWidth - cutOut);
        return controls
          .filter((control) => isShown(control) && isCovered(control.getBoundingClientRect()))
          .map((control) => control.textContent);
      },
      cutOut,
    );
  const views = { watch: '[data-source-cue]', learn: '.study-top', transcript: '.transcript-toolbar' };
  for (const [view, part] of Object.entries(views)) {
    await goTo(phone, `${view}/${lighthouse.id}`);
    await phone.waitForSelector(part);
    // A soft expectation lets the remaining views be measured after one has failed, and the view's
    // name tells which it was.
    expect.soft(await controlsUnderCutOuts(), view).toEqual([]);
  }
});

test('the navigation leaves the room above the keyboard to the field', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'transcripts');
  const navigation = phone.locator('.v3-nav');
  await phone.getByPlaceholder('搜索日期或标题').tap();
  // Android shortens the page by the keyboard.
  await phone.setViewportSize({ width: 390, height: 480 });
  await navigation.waitFor({ state: 'hidden' });
  // Putting the keyboard away leaves the focus in the field.
  await phone.setViewportSize({ width: 390, height: 844 });
  await navigation.waitFor();
});
