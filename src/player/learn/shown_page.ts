// The learn page that is on the screen. Every redraw replaces it, and its media element with it.

import type { Course } from '../../catalogue/course';
import type { Lifetime } from '../../core/lifetime';
import type { LearnPorts } from './ports';

export interface LearnPage {
  course: Course;
  media: HTMLMediaElement;
  /** The media element with everything that lies over it. */
  player: HTMLElement;
  /** Keeps the player's room while it floats. */
  slot: HTMLElement;
  /** The lower panel. A lesson dialog borrows it. */
  panel: HTMLElement;
  ports: LearnPorts;
  lifetime: Lifetime;
}

let shown: LearnPage | undefined;

export const shownPage = (): LearnPage | undefined => shown;

export const learningVideo = (): HTMLMediaElement | undefined => shown?.media;

export const showPage = (page: LearnPage): void => {
  shown = page;
  page.lifetime.add(() => (shown = undefined));
};
