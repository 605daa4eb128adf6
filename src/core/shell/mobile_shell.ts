// Keeps the page's chrome in line with what is drawn, at most once a frame: the hosts' bars, the legacy bottom
// navigation, the on-screen keyboard, and the learn page on a phone.

import { chromeTheme, setBrowserBarColor } from './appearance';
import { showStyle } from '../controls';
import { addedElements, closestTo } from '../elements';
import { createFollowingCues } from '../media/following_cues';
import { createLifetime, createSlot, nextFrame, type Dispose, type Lifetime } from '../lifetime';
import { elementFrom, html } from '../markup';
import { tellShell } from './webkit_shell';

const NAVIGATION = '.zerin-bottom-nav';
const NARROW_SCREEN = '(max-width: 920px)';
const SHORT_LANDSCAPE = '(orientation: landscape) and (max-height: 600px)';

/** A browser's own bars take less of the viewport than this many pixels; a keyboard takes more. */
const KEYBOARD_GAP = 140;
const typedInputs = ['text', 'search', 'email', 'url', 'tel', 'password', 'number'];

declare global {
  interface Window {
    __zerinMobileShellDispose?: Dispose;
  }
}

const isLesson = (): boolean => document.body.dataset.view === 'learn';

/** The result tells the iOS-style shell what has changed since its last call. */
const createChromeReporter = (): (() => void) => {
  let reportedTheme: string | undefined;
  let reportedLesson: boolean | undefined;
  return () => {
    const { id, color } = chromeTheme();
    if (id !== reportedTheme) {
      reportedTheme = id;
      setBrowserBarColor(color);
      tellShell('quillonAppearance', id);
    }
    if (isLesson() !== reportedLesson) {
      reportedLesson = isLesson();
      tellShell('quillonAppearance', reportedLesson ? 'player-lesson-start' : 'player-lesson-stop');
    }
  };
};

const markLandscapeLesson = (): void => {
  const video = document.querySelector('#app .study-video');
  video?.classList.toggle('landscape-cues', isLesson() && matchMedia(SHORT_LANDSCAPE).matches);
};

/**
 * Moves the navigation into the body, where no ancestor can clip it or carry it along. Returns the one that is there
 * now.
 */
const liftNavigation = (): Element | null => {
  const drawn = document.querySelector(`#app ${NAVIGATION}`);
  const lifted = document.querySelector(`body > ${NAVIGATION}`);
  if (!lifted && !drawn) return null;
  if (!drawn && document.querySelector('#app .mobile-shell, #app .learning-upgrade-root')) return lifted;
  lifted?.remove();
  return drawn && document.body.appendChild(drawn);
};

/** The lifted navigation is out of the click dispatcher's reach, so a twin of its button is clicked inside. */
const forwardNavigation = (event: MouseEvent): void => {
  const button = closestTo(event, `body > ${NAVIGATION} button[data-route]`);
  if (!button) return;
  event.preventDefault();
  const twin = elementFrom(html`<button type="button" data-route="${button.dataset.route}" hidden></button>`);
  document.getElementById('app')?.append(twin);
  twin.click();
  twin.remove();
};

const takesTyping = (element: Element | null): boolean => {
  if (element instanceof HTMLInputElement && !typedInputs.includes(element.type)) return false;
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) {
    return !element.readOnly && !element.disabled;
  }
  return element instanceof HTMLElement && element.isContentEditable;
};

/** Returns whether the keyboard is taken to be open. */
const markKeyboard = (): boolean => {
  const root = document.documentElement;
  const typing = takesTyping(document.activeElement);
  // The app resizes its whole web view for the keyboard, which leaves no gap to measure.
  const typingInApp = typing && Boolean(window.__qlwPackagedFrontend);
  const gap = typing && window.visualViewport ? window.innerHeight - window.visualViewport.height : 0;
  const isOpen = typingInApp || gap > KEYBOARD_GAP || root.hasAttribute('data-qlw-keyboard');
  root.toggleAttribute('data-qlw-editing', typingInApp);
  document.body.classList.toggle('zerin-keyboard-open', isOpen);
  return isOpen;
};

const makeRoomForNavigation = (navigation: Element | null, keyboardOpen: boolean): void => {
  const isShown = navigation !== null && matchMedia(NARROW_SCREEN).matches;
  document.body.classList.toggle('zerin-has-navigation', isShown);
  // The keyboard hides the navigation, and the page would jump if its height then counted as 0.
  if (!isShown || keyboardOpen) return;
  const height = `${Math.ceil(navigation.getBoundingClientRect().height)}px`;
  showStyle(document.documentElement, '--zerin-nav-height', height);
};

const bringsNavigation = (added: Element): boolean =>
  added.matches(`#app ${NAVIGATION}`) || added.querySelector(NAVIGATION) !== null;

const watchPage = (lifetime: Lifetime, passSoon: () => void, passNow: () => void): void => {
  // A new navigation has to be lifted before it is painted in the wrong place.
  const observer = new MutationObserver((changes) =>
    addedElements(changes).some(bringsNavigation) ? passNow() : passSoon(),
  );
  observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['data-skin'] });
  observer.observe(document.documentElement, {
    attributeFilter: ['data-v3-theme', 'data-qlw-keyboard', 'data-reading-palette'],
  });
  lifetime.add(() => observer.disconnect());

  // Older iOS web views offer only this form of listener on a media query.
  const narrowScreen = matchMedia(NARROW_SCREEN);
  narrowScreen.addListener(passSoon);
  lifetime.add(() => narrowScreen.removeListener(passSoon));

  lifetime.listen(window, 'resize', passSoon);
  if (window.visualViewport) lifetime.listen(window.visualViewport, 'resize', passSoon);
  lifetime.listen(document, 'focusin focusout', passSoon);
};

export const installMobileShell = (): Dispose => {
  if (window.__zerinMobileShellDispose) return window.__zerinMobileShellDispose;
  const lifetime = createLifetime();
  const pendingFrame = createSlot();
  const reportChrome = createChromeReporter();
  const followingCues = createFollowingCues();
  let navigation: Element | null = null;

  const passSoon = () => {
    if (!pendingFrame.filled) pendingFrame.hold(nextFrame(pass));
  };
  const navigationSize = window.ResizeObserver && new ResizeObserver(passSoon);

  const adopt = (lifted: Element | null) => {
    if (lifted === navigation) return;
    navigation = lifted;
    navigationSize?.disconnect();
    if (lifted) navigationSize?.observe(lifted);
  };

  const pass = () => {
    pendingFrame.clear();
    reportChrome();
    markLandscapeLesson();
    adopt(liftNavigation());
    makeRoomForNavigation(navigation, markKeyboard());
    followingCues.relocate();
  };

  watchPage(lifetime, passSoon, pass);
  lifetime.listen(document, 'click', forwardNavigation);
  lifetime.listen(document, 'qlw:show-following-cues', () => {
    followingCues.open();
    pass();
  });
  lifetime.add(() => {
    pendingFrame.clear();
    navigationSize?.disconnect();
    delete window.__zerinMobileShellDispose;
  });
  passSoon();
  window.__zerinMobileShellDispose = lifetime.end;
  return lifetime.end;
};
