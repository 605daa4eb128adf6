// Keeps the learn page's player at the same height of the screen while the next course's page settles beneath it.

import { jumpTo } from '../elements';
import { after, createLifetime, createSlot, listen } from '../lifetime';
import { elementFrom, html } from '../markup';
import { state } from '../state';

/**
 * Milliseconds after which a hold ends by itself, even if the learner never touches the page.
 */
const HOLD_TIME = 8000;

/**
 * `playerTop` counts from the window's upper edge, so it is negative once the player is scrolled
 * above it. `y` is used only if the redrawn page has no player.
 */
export interface StudyPosition {
  y: number;
  playerTop: number;
  playlistTop: number;
}

let courseNavigationPosition: (StudyPosition & { courseId: string }) | null = null;
const releaseTimer = createSlot();
const layoutWatch = createSlot();

const playerSlot = () => document.querySelector('.study-video-slot');
const playlist = () => document.querySelector('.pl-list');

export const captureStudyPosition = (): StudyPosition | null => {
  const slot = state.view === 'learn' && playerSlot();
  if (!slot) return null;
  return { y: window.scrollY, playerTop: slot.getBoundingClientRect().top, playlistTop: playlist()?.scrollTop ?? 0 };
};

/** A page that is still short cannot be scrolled far enough. */
const makeRoomFor = (app: Element, top: number): void => {
  // On a page of 1500 pixels in a window of 800, scrolling ends at 700, so a `top` of 900 leaves
  // 200 missing.
  const missing = top - Math.max(0, document.documentElement.scrollHeight - window.innerHeight);
  if (missing <= 0) return;
  const spacer =
    app.querySelector<HTMLElement>('.study-scroll-space') ??
    app.appendChild(elementFrom(html`<div class="study-scroll-space" aria-hidden="true"></div>`));
  // The page height already includes the spacer, so the missing part is added to the spacer's
  // present height, up to one window height.
  spacer.style.height = `${Math.min(window.innerHeight, spacer.offsetHeight + missing + 1)}px`;
};

const restoreStudyPosition = (app: Element, position: StudyPosition): void => {
  if (state.view !== 'learn') return;
  const list = playlist();
  if (list) list.scrollTop = position.playlistTop;
  const slot = playerSlot();
  // Scrolled to 300, with the player now at 500 and before at 200, the page has to go to 600.
  const top = slot ? window.scrollY + slot.getBoundingClientRect().top - position.playerTop : position.y;
  makeRoomFor(app, top);
  jumpTo(Math.max(0, top));
};

export const releaseCoursePosition = (): void => {
  courseNavigationPosition = null;
  releaseTimer.clear();
  layoutWatch.clear();
};

export const holdCoursePosition = (position: StudyPosition): void => {
  // The next course must be current by now, because `keepStudyPosition` ignores a hold whose
  // course is not the current one.
  courseNavigationPosition = { ...position, courseId: state.currentId };
  releaseTimer.hold(after(HOLD_TIME, releaseCoursePosition));
};

/** The learner's own scrolling always wins. */
export const installStudyPositionRelease = (): void => {
  listen(window, 'wheel touchstart pointerdown keydown', releaseCoursePosition, { passive: true });
};

/** Call it before a redraw, and its result afterwards. */
export const keepStudyPosition = (app: Element): (() => void) => {
  // A held position goes before a fresh capture, which could record a half-settled page.
  const held = courseNavigationPosition?.courseId === state.currentId ? courseNavigationPosition : null;
  const position = held ?? captureStudyPosition();
  layoutWatch.clear();
  return () => {
    if (!position) return;
    const restore = () => restoreStudyPosition(app, position);
    restore();
    // An ordinary redraw is corrected once; only a hold goes on correcting as parts change size,
    // until `layoutWatch` is cleared.
    if (!held) return;
    const lifetime = createLifetime();
    layoutWatch.hold(lifetime.end);
    lifetime.nextFrame(restore);
    const observer = new ResizeObserver(restore);
    lifetime.add(() => observer.disconnect());
    // The study area itself has no box, so its parts are watched.
    app.querySelectorAll('.study-primary > *').forEach((part) => observer.observe(part));
  };
};
