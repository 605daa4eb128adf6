/*
 * Covers both links between words and film. `wordSourceRange` is asked with fixed cues and saved
 * times close to its tolerances. The tracker is driven through `watcher`, which plays stretches of
 * film as a series of samples on one continuing wall clock, so that calls to `play` follow each
 * other like real playback.
 */
import { describe, expect, test } from 'vitest';
import { makeCue } from './vtt';
import { createWatchedCueTracker, wordSourceRange } from './watched_cues';

describe('the stretch in which a saved word was spoken', () => {
  const cues = [makeCue(3, 5.1, 'Whales  sing'), makeCue(5.1, 7.4, 'at night.'), makeCue(8, 9.8, 'Why?')];
  // Its white space differs from that of the joined cues on purpose, as both sides are cleaned
  // before they are compared.
  const sentence = ' Whales sing\nat night.';

  // Starts may be off by less than 0.06 s and ends by less than 0.12 s, so 3.02 and 7.45 still
  // match. An end that isn't after its start counts as missing: for 9 to 9 the end of the
  // surrounding cue is used. A bare start may lie up to 0.05 s before its cue, as 7.96 does before
  // 8.
  test.for([
    ['a sentence over two cues', { start: 3.02, end: 7.45, sentence }, 7.45],
    ['a sentence without an end', { start: 8.05, sentence: 'Why?' }, 9.8],
    ['times alone', { start: 20, end: 22 }, 22],
    ['a start inside a cue', { start: 9, end: 9 }, 9.8],
    ['a start just before a cue', { start: 7.96 }, 9.8],
  ] as const)('is found from %s', ([, source, end]) => {
    expect(wordSourceRange(source, cues)).toEqual({ start: source.start, end });
  });

  // The times miss narrowly: 3.07 is 0.07 s from the cue's start, and 7.65 and 7.2 are 0.25 and
  // 0.2 s from its end.
  test.for([
    ['the sentence starts elsewhere', { start: 3.07, end: 7.4, sentence }],
    ['it ends earlier', { start: 3, end: 7.65, sentence }],
    ['it ends later', { start: 3, end: 7.2, sentence }],
    ['its words have changed', { start: 3, end: 7.4, sentence: 'Whales sing at noon.' }],
    ['a bare start lies in a pause', { start: 7.5 }],
    ['the start is negative', { start: -1, end: 4 }],
    ['the start is no number', { start: NaN, end: 4 }],
  ] as const)('is unknown when %s', ([, source]) => {
    expect(wordSourceRange(source, cues)).toBeUndefined();
  });
});

describe('watched cues', () => {
  const cues = [makeCue(1, 5, 'First'), makeCue(5, 7, 'Second')];

  const watcher = (onWatched = () => {}) => {
    const watched: number[] = [];
    const tracker = createWatchedCueTracker((_cue, index) => {
      watched.push(index);
      onWatched();
    });
    let wallTime = 0;
    /** Samples the stretch four times a second. */
    const play = (from: number, to: number, { rate = 1, playing = true, seeking = false, visible = true } = {}) => {
      // Film time moves by 0.25 s times the rate for each 250 ms of wall time, so the tracker sees
      // steady playback and no jump.
      for (let time = from; time <= to; time += 0.25 * rate) {
        tracker.sample({ time, wallTime: (wallTime += 250), playing, seeking, visible, rate, cues });
      }
    };
    return { watched, play, reset: tracker.reset, stall: (delay: number) => (wallTime += delay) };
  };

  // The reset between the two runs clears the progress within cues but not the record of those
  // already reported.
  test.for([1, 3])('at rate %d each is reported once, however often it is played', (rate) => {
    const { watched, play, reset } = watcher();
    play(0, 8, { rate });
    reset();
    play(0, 8, { rate });
    expect(watched).toEqual([0, 1]);
  });

  // A cue counts from its beginning if playback joins it at most 0.3 s late: 1.25 is within 1.3,
  // while 1.5 is not.
  test.for([
    [1.25, [0, 1]],
    [1.5, [1]],
  ] as const)('playback that starts at %d s reports %j', ([start, reported]) => {
    const { watched, play } = watcher();
    play(start, 8);
    expect(watched).toEqual(reported);
  });

  // Each interruption comes at 3 s, inside the first cue. Its progress is lost and can't begin
  // again at 3.25, but the second cue starts at 5 and is covered in full. The jump moves 1 s of
  // film in 0.25 s, where 0.6 s is the most allowed.
  test.for<[string, (film: ReturnType<typeof watcher>) => unknown]>([
    ['a pause', ({ play }) => play(3, 3, { playing: false })],
    ['a seek', ({ play }) => play(3, 3, { seeking: true })],
    ['a hidden page', ({ play }) => play(3, 3, { visible: false })],
    ['a reset', ({ reset }) => reset()],
    ['three seconds without a sample', ({ stall }) => stall(3000)],
    ['a jump ahead', ({ play }) => play(4, 4)],
  ])('%s in the middle loses that cue alone', ([, interrupt]) => {
    const film = watcher();
    film.play(0, 3);
    interrupt(film);
    film.play(3.25, 8);
    expect(film.watched).toEqual([1]);
  });

  test('a listener that fails disturbs nothing', () => {
    const { watched, play } = watcher(() => {
      throw new Error('The storage is full');
    });
    // The index is noted before the listener throws. The second cue is still reported, and the
    // first isn't reported again, because a cue is marked before its listener runs.
    play(0, 8);
    expect(watched).toEqual([0, 1]);
  });
});
