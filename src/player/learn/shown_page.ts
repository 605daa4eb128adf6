// The learn page that is on the screen. Every redraw replaces it, and its media element with it.

import type { Course } from '../../catalogue/course';
import type { Command } from '../../core/clicks';
import type { StillCounts } from '../../core/late_answers';
import type { Lifetime, Slot } from '../../core/lifetime';
import type { CueRows } from './cue_rows';
import type { LearnPorts } from './ports';

export interface LearnPage {
  course: Course;
  shell: HTMLElement;
  media: HTMLMediaElement;
  /** The media element with everything that lies over it. */
  player: HTMLElement;
  /** Holds the player's place on the page while the player floats. */
  slot: HTMLElement;
  /** The lower panel. A lesson dialog borrows it. */
  panel: HTMLElement;
  panelRows?: CueRows;
  /** The list of sentences beside a fullscreen picture. Null for an audio course. */
  rail: HTMLElement | null;
  railRows?: CueRows;
  /** The lists' next step to the spoken sentence, which waits until the caption is drawn. */
  listDrawing: Slot;
  ports: LearnPorts;
  lifetime: Lifetime;
  sameOwner: StillCounts;
}

let shown: LearnPage | undefined;

export const shownPage = (): LearnPage | undefined => shown;

export const learningVideo = (): HTMLMediaElement | undefined => shown?.media;

export const showPage = (page: LearnPage): void => {
  shown = page;
  page.lifetime.add(() => (shown = undefined));
};

/** For a command that needs the page. Does nothing on any other view. */
export const onPage =
  (act: (page: LearnPage, control: HTMLElement) => unknown): Command =>
  (control) =>
    shown && act(shown, control);

/** Whether continuous shadowing has the element. The page then ignores its times and failures. */
export const isLent = ({ media, ports }: LearnPage): boolean => ports.shadowing.ownsMedia(media);

/** During a reload the element is paused until its data has come, but for the learner it is still playing. */
export const waitsToPlayOn = ({ dataset }: HTMLMediaElement): boolean => dataset.recoveryShouldPlay === 'true';

export const isPlaying = (media: HTMLMediaElement): boolean => !media.paused && !media.ended;
