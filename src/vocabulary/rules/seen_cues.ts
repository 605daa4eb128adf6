// The subtitle lines of word-pack films that the learner has watched through, and which pack words they cover.

import * as v from 'valibot';
import { MOST_SEEN_CUES } from '../../accounts/cloud/document_rules';
import { text } from '../../accounts/journal/value_shapes';
import { cleanLabel } from '../../core/values/labels';
import { asList, parseJson } from '../../core/values/outside';
import { tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import type { VideoWord, VideoWordPack } from '../../words/video_packs';

const LONGEST_COURSE_ID = 200;
const LONGEST_SENTENCE = 2000;
/**
 * Allowed difference between the times of a cue and those of a word.
 */
const TOLERANCE = 0.05;

const finite = v.pipe(v.number(), v.finite());

/**
 * The index may be anything or absent, as a word on a single cue is matched without it. Words over
 * several cues compare it strictly, so a wrong type just fails to match there.
 */
const seenCue = v.pipe(
  v.object({
    courseId: text(LONGEST_COURSE_ID),
    start: finite,
    end: finite,
    cueIndex: v.optional(v.unknown()),
    sentence: text(LONGEST_SENTENCE),
    at: finite,
  }),
  v.check(({ start, end }) => end > start),
);

export type SeenCue = v.InferOutput<typeof seenCue>;

type Span = Pick<SeenCue, 'start' | 'end'>;
type PlayedCue = Omit<SeenCue, 'at'> & { cueIndex: number };
type PackWord = Pick<VideoWord, 'start' | 'end' | 'cueIndex' | 'cueCount' | 'sentence'>;

/**
 * Each owner has a list of their own.
 */
const recentCueKey = (owner: string) => recordKey('bcnWordSeenCuesV1', owner);

/** Oldest first. */
export const readSeenCues = (storage: Storage, owner: string): SeenCue[] =>
  asList(owner && parseJson(storage.getItem(recentCueKey(owner))))
    .filter((cue) => v.is(seenCue, cue))
    .slice(-MOST_SEEN_CUES);

/**
 * Returns whether the cue was stored. An empty owner, film or sentence, or an end that isn't after
 * the start, is refused before anything is written.
 */
export const rememberSeenCue = (storage: Storage, owner: string, cue: PlayedCue): boolean => {
  const { start, end, cueIndex } = cue;
  // Shortened before the comparison below, since the stored ids are shortened too. Otherwise a
  // long id would never match its earlier entry.
  const courseId = cue.courseId.slice(0, LONGEST_COURSE_ID);
  const entry = { courseId, start, end, cueIndex, sentence: cue.sentence.slice(0, LONGEST_SENTENCE), at: Date.now() };
  if (!owner || !courseId || !entry.sentence || !v.is(seenCue, entry)) return false;
  // Watching a line again replaces its entry, so repeats don't push other lines out of the list.
  const others = readSeenCues(storage, owner).filter((seen) => seen.courseId !== courseId || seen.start !== start);
  // The new entry goes last, and the cut takes from the front, where the oldest are.
  return tryStore(storage, recentCueKey(owner), JSON.stringify([...others, entry].slice(-MOST_SEEN_CUES)));
};

/**
 * A word from 2 to 8 accepts a cue from 1.95 to 8.05.
 */
export const liesWithin = (cue: Span, word: Span): boolean =>
  cue.start >= word.start - TOLERANCE && cue.end <= word.end + TOLERANCE;

/**
 * Looser than `wordWasSeen`: one cue is enough if its text is a part of the word's sentence,
 * because the other parts may still follow.
 */
export const isWordPackCue = (pack: VideoWordPack | null | undefined, cue: PlayedCue): boolean => {
  const sentence = cleanLabel(cue.sentence);
  // Without a pack the course ids differ, so the answer is false. An empty sentence has to be
  // refused here, as it would be contained in any text.
  if (pack?.courseId !== cue.courseId || !sentence || cue.end <= cue.start) return false;
  return pack.words.some(
    (word) =>
      cue.cueIndex >= word.cueIndex &&
      cue.cueIndex < word.cueIndex + (word.cueCount || 1) &&
      liesWithin(cue, word) &&
      cleanLabel(word.sentence).includes(sentence),
  );
};

/** Whether the cues together are the word's whole sentence. */
const makeUp = (cues: SeenCue[], word: PackWord): boolean =>
  Math.abs(cues[0]!.start - word.start) < TOLERANCE &&
  Math.abs(cues[cues.length - 1]!.end - word.end) < TOLERANCE &&
  cleanLabel(cues.map(({ sentence }) => sentence).join(' ')) === cleanLabel(word.sentence);

/** A sentence of several cues only counts if all of them were watched. */
export const wordWasSeen = (word: PackWord, courseId: string, cues: SeenCue[]): boolean => {
  const count = word.cueCount ?? 1;
  // The filter makes a new array, so the sorting below leaves the caller's list in its order.
  const inside = cues.filter((cue) => cue.courseId === courseId && liesWithin(cue, word));
  if (count === 1) return inside.some((cue) => makeUp([cue], word));
  inside.sort((one, other) => one.start - other.start);
  // Expects consecutive indexes without overlap: for a word at index 1, place 2 must hold index 3
  // and start no more than the tolerance before the end of place 1.
  const follows = ({ cueIndex, start }: SeenCue, place: number) =>
    cueIndex === word.cueIndex + place && start >= (inside[place - 1]?.end ?? 0) - TOLERANCE;
  // The equal count rules out missing and additional cues. It also has to come before `makeUp`,
  // which reads the first and last cue and would fail on an empty list.
  return count > 1 && count <= 10 && inside.length === count && inside.every(follows) && makeUp(inside, word);
};
