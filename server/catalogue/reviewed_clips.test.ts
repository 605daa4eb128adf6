/*
 * Holds each plan content review against the sample episode of its course, so that a changed
 * version, cue count or cue time shows up as a failing test.
 */
import { expect, test } from 'vitest';
import { validClip } from '../../src/plans/plan_content';
import { PLAN_CONTENT_REVIEWS } from '../../src/plans/reviewed_clips';
import { courseId } from './courses';
import { playableEpisodes } from './episodes';

test.for(PLAN_CONTENT_REVIEWS)('the review $id is in step with its sample episode', (review) => {
  const { version, sentences } = playableEpisodes().find((episode) => courseId(episode) === review.courseId)!;
  expect(review.contentVersion).toBe(version);
  expect(review.reviewScope).toContain(`all ${sentences.length} subtitle cues`);
  for (const clip of review.clips) {
    // A cue that crosses an edge is left out. With cues 0–4 and 4–9, a clip of 2–9 hears only the
    // second, and 4 is not 2.
    const heard = sentences.filter(({ start, end }) => start >= clip.start && end <= clip.end);
    const words = heard.map(({ en }) => en.toLowerCase()).join(' ');
    expect(validClip(clip)).toBe(true);
    expect([heard[0]?.start, heard.at(-1)?.end]).toEqual([clip.start, clip.end]);
    expect(heard).toContainEqual(expect.objectContaining(clip.echo));
    expect(clip.keywords.filter(({ en }) => !words.includes(en))).toEqual([]);
    expect(Boolean(clip.parentSupport)).toBe(review.adultAccompanimentRequired);
  }
});
