// Whether the caption stands over the picture or below it, and which cue it shows.

import type { Course } from '../../catalogue/course';
import { partOf } from '../../core/elements';
import type { Cue } from '../vtt';

export const placementLabels = { auto: '自动避让原片字幕', below: '画面下方', overlay: '画面内' };
export type PlacementChoice = keyof typeof placementLabels;
type Placement = Exclude<PlacementChoice, 'auto'>;

type Captioned = Pick<Course, 'burnedInCaption'>;
type PlacedCourse = Pick<Course, 'burnedInCaption' | 'catalogGroup'>;

export const hasBurnedInCaption = ({ burnedInCaption }: Captioned): boolean =>
  Boolean(burnedInCaption) && burnedInCaption !== 'none';

/** The authorisation knows the media better than the catalogue, so its word wins. */
export const captionPlacement = (course: PlacedCourse, media: Captioned, choice: PlacementChoice): Placement => {
  if (choice !== 'auto') return choice;
  const burnedIn = hasBurnedInCaption(media.burnedInCaption ? media : course);
  return course.catalogGroup === 'slow' || burnedIn ? 'below' : 'overlay';
};

const followers = { below: '.v3-player-settings', overlay: '[data-media-controls]' };

export const applyCaptionPlacement = (root: HTMLElement, placement: Placement): void => {
  const caption = partOf(root, '[data-source-current-caption]');
  const follower = partOf(root, followers[placement]);
  if (caption.parentNode !== follower.parentNode) follower.before(caption);
  root.dataset.captionPlacement = placement;
};

// The subtitles of this one episode end a long sentence before the speaker does.
const earlyEnd = { sourceId: 'content-slow-english-0001-dd73ee3f', start: 28.94, end: 44.18, spokenUntil: 45 };

export const displayCaptionIndex = (
  cues: readonly Cue[],
  time: number,
  course: Pick<Course, 'sourceSystem' | 'sourceId'>,
  activeIndex: number,
): number => {
  const affected = course.sourceSystem === 'kids' && course.sourceId === earlyEnd.sourceId;
  if (!affected || activeIndex >= 0 || time < earlyEnd.end || time >= earlyEnd.spokenUntil) return activeIndex;
  return cues.findIndex(({ start, end }) => start === earlyEnd.start && end === earlyEnd.end);
};
