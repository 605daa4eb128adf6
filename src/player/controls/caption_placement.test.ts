// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { partOf } from '../../core/elements';
import { applyCaptionPlacement, captionPlacement, displayCaptionIndex } from './caption_placement';
import { makeCue } from '../vtt';

// An explicit choice beats everything else. Under `auto`, a media value of 'none' overrides the
// course's 'en', while an empty one falls back to the course. The 'slow' group goes below even
// when the media says 'none'.
test.for([
  [{}, '', 'auto', 'overlay'],
  [{}, '', 'below', 'below'],
  [{}, 'en', 'auto', 'below'],
  [{ burnedInCaption: 'en' }, '', 'auto', 'below'],
  [{ burnedInCaption: 'en' }, 'none', 'auto', 'overlay'],
  [{ catalogGroup: 'slow' }, 'none', 'auto', 'below'],
  [{ catalogGroup: 'slow' }, 'en', 'overlay', 'overlay'],
] as const)('course %j, media with captions %j, choice %s: %s', ([course, burnedInCaption, choice, placement]) => {
  expect(captionPlacement(course, { burnedInCaption }, choice)).toBe(placement);
});

test('the one caption element moves between picture and stage, and only when it must', () => {
  document.body.innerHTML = `
    <div class="v3-player-stage">
      <div class="v3-source-media"><p data-source-current-caption></p><i></i><div data-media-controls></div></div>
      <details class="v3-player-settings"></details>
    </div>`;
  const caption = partOf(document.body, '[data-source-current-caption]');
  // The first overlay step finds the caption already inside the picture and leaves it before the
  // `i`. Only the return from below inserts it anew, directly before the controls, which is why
  // the last step expects a 'div'.
  const steps = (['overlay', 'below', 'overlay'] as const).map((placement) => {
    applyCaptionPlacement(document.body, placement);
    const { parentElement, nextElementSibling } = caption;
    return [document.body.dataset.captionPlacement, parentElement?.className, nextElementSibling?.localName];
  });
  expect(steps).toEqual([
    ['overlay', 'v3-source-media', 'i'],
    ['below', 'v3-player-stage', 'details'],
    ['overlay', 'v3-source-media', 'div'],
  ]);
});

const affected = { sourceSystem: 'kids', sourceId: 'content-slow-english-0001-dd73ee3f' } as const;

// The long sentence is held from 44.18 s up to, but not including, 45 s. A cue that is already
// active wins, and both the source system and the id must match.
test.for([
  [affected, 44.18, -1, 1],
  [affected, 45, -1, -1],
  [affected, 28.5, -1, -1],
  [affected, 44.5, 2, 2],
  [{ ...affected, sourceId: 'another' }, 44.5, -1, -1],
  [{ ...affected, sourceSystem: 'learn' }, 44.5, -1, -1],
] as const)('%j at %d s with active cue %i shows cue %i', ([course, time, active, shown]) => {
  // The times must equal the stored 28.94 and 44.18 exactly, because the cue is looked up by
  // equality. The earlier cue makes the expected index 1 and not simply the first.
  const cues = [makeCue(20, 28, 'Before'), makeCue(28.94, 44.18, 'The long sentence')];
  expect(displayCaptionIndex(cues, time, course, active)).toBe(shown);
});
