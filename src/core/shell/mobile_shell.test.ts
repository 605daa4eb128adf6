// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { partOf } from '../elements';
import { html, setMarkup, type Markup } from '../markup';
import { installMobileShell } from './mobile_shell';

const messages = vi.fn<(message: unknown) => void>();

/**
 * A resize only asks for a pass, which waits for the next frame. Requests made before that frame
 * share one pass, including the one from the installation.
 */
const pass = () => {
  window.dispatchEvent(new Event('resize'));
  vi.advanceTimersToNextFrame();
};

/**
 * The shell looks for the drawn navigation and the video under `#app`, so the markup needs this
 * wrapper.
 */
const draw = (markup: Markup) => setMarkup(document.body, html`<div id="app">${markup}</div>`);

const drawLesson = () => {
  draw(html`
    <div class="study-shell">
      <div class="study-primary"><div class="study-video-slot"><video id="learningVideo"></video></div></div>
      <div class="sentence-area"><p class="practice-caption-help"></p></div>
      <footer></footer>
    </div>`);
  pass();
  return partOf(document, '.sentence-area');
};

beforeEach(() => {
  // The timers are replaced before the installation, which asks for a frame at once.
  vi.useFakeTimers();
  messages.mockClear();
  window.webkit = { messageHandlers: { quillonAppearance: { postMessage: messages } } };
  installMobileShell();
});

afterEach(() => {
  // Without this, the next installation would just return the old shell's end. The call is
  // optional because a test may have ended the shell already.
  window.__zerinMobileShellDispose?.();
  vi.useRealTimers();
});

// Nothing has been reported at first, so even a page outside a lesson sends its stop. The second
// pass finds no change and stays silent.
test('the shell hears the theme and the lesson once, and then only their changes', () => {
  pass();
  pass();
  document.body.dataset.view = 'learn';
  pass();
  expect(messages.mock.calls.flat()).toEqual(['light', 'player-lesson-stop', 'player-lesson-start']);
});

test('nothing happens after the end, however often it was installed', () => {
  // The second installation returns the first one's end, which also cancels the frame that is
  // still pending.
  installMobileShell()();
  pass();
  expect(messages).not.toHaveBeenCalled();
});

// The gap must exceed 140, so 141 opens and 140 does not. In the app typing alone is enough, and a
// field that takes no typing has its gap counted as 0.
test.each([
  ['a text field over a gap of 141', html`<input>`, 141, undefined, true],
  ['a text field over a gap of 140', html`<input>`, 140, undefined, false],
  ['a text area in the app', html`<textarea></textarea>`, 0, 'build', true],
  ['a read-only field in the app', html`<input readonly>`, 300, 'build', false],
  ['a check box in the app', html`<input type="checkbox">`, 300, 'build', false],
])('%s', (_, field, gap, __qlwPackagedFrontend, keyboardOpen) => {
  // It stays on the window for later installations, which listen to it for resizes, so it has to
  // be an event target.
  const visualViewport = Object.assign(new EventTarget(), { height: window.innerHeight - gap });
  Object.assign(window, { __qlwPackagedFrontend, visualViewport });
  draw(field);
  partOf(document, 'input, textarea').focus();
  pass();
  expect(document.body.classList.contains('zerin-keyboard-open')).toBe(keyboardOpen);
});

test('the sentence list follows the video while the caption help is shown, and then goes back', () => {
  const list = drawLesson();
  expect(list.matches('.study-video-slot + .following-cues-head + #following-cues')).toBe(true);

  partOf(document, '.following-cues-head button').click();
  partOf(list, '.practice-caption-help').remove();
  pass();
  expect([list.nextElementSibling?.tagName, list.hidden]).toEqual(['FOOTER', false]);
  expect(document.querySelector('.following-cues-head')).toBeNull();
});

test('a hidden sentence list stays hidden until it is asked for or another video comes', () => {
  const list = drawLesson();
  const toggle = partOf(document, '.following-cues-head button');
  toggle.click();
  pass();
  expect([list.hidden, toggle.textContent]).toEqual([true, '显示']);

  // This event runs a pass at once, so no frame has to go by before the check.
  document.dispatchEvent(new Event('qlw:show-following-cues'));
  expect(list.hidden).toBe(false);

  toggle.click();
  expect(drawLesson().hidden).toBe(false);
});
