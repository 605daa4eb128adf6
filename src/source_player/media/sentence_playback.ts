// Moving through the film by its sentences: stepping, playing one to its end, looping one, and plain play and pause.

import { createSlot } from '../../core/lifetime';
import { cueAt, lastCueStarted } from '../../player/cue_lists';
import type { Player } from '../player_record';
import type { Positions } from '../session/positions';
import type { MediaEngine } from './engine';
import type { Scrubbing } from './scrubbing';

/** The element reports its time four times a second: late for a caption, and too late to stop before the next word. */
const WATCH_INTERVAL = 25;
const LINE_END_LEAD = 0.02;
const LOOP_END_LEAD = 0.08;
const PASSAGE_END_LEAD = 0.05;
/** The element may land a hair before the start of the cue that it was sent to. */
const LANDING_TOLERANCE = 0.001;
const STEP_WITHOUT_CUES = 10;
const NOTHING_TO_REPEAT = '本期暂无可复读的独立字幕。';

interface Parts {
  positions: Positions;
  engine: MediaEngine;
  scrubbing: Scrubbing;
}

export const createSentencePlayback = (player: Player, { positions, engine, scrubbing }: Parts) => {
  const { video, options, state, signals, lifetime } = player;
  const { startAt = NaN, endAt = NaN } = options;
  const watcher = createSlot();
  let passageEnd = startAt >= 0 && endAt > startAt ? endAt : undefined;
  /** A sentence that was played alone stays the current one, even if the element ran a moment into the next. */
  let restingAt: number | undefined;

  const rows = () => state.subtitles.rows;
  const time = () => (scrubbing.queuedTime() ?? restingAt ?? engine.time()) + LANDING_TOLERANCE;
  /** In a pause between two sentences it is the earlier one. */
  const playingIndex = () => Math.max(0, lastCueStarted(rows(), time()));
  const practiceIndex = () => state.selectedRow ?? playingIndex();
  const keptInRows = (index: number) => Math.max(0, Math.min(index, rows().length - 1));

  const leavePractice = () => {
    state.lineEnd = undefined;
    state.selectedRow = undefined;
  };

  const finishLine = (lineEnd: number) => {
    restingAt = lineEnd - LINE_END_LEAD;
    engine.halt();
  };

  const stopAtMarks = () => {
    if (video.paused || video.seeking || engine.pendingSeek()) return;
    const { lineEnd, loop } = state;
    const now = video.currentTime;
    if (passageEnd !== undefined && now >= passageEnd - PASSAGE_END_LEAD) {
      passageEnd = undefined;
      engine.halt();
      signals.status.announce('本段播放完毕。可返回学习计划记录收获，或继续观看。');
      signals.hint.announce('本段播放完毕');
    } else if (lineEnd !== undefined && now >= lineEnd - LINE_END_LEAD) {
      finishLine(lineEnd);
    } else if (loop?.cue && now >= loop.cue.end - LOOP_END_LEAD) {
      void engine.seekTo(loop.cue.start);
    }
  };

  const watchClosely = () => {
    let shown = '';
    const look = () => {
      stopAtMarks();
      const onScreen = `${cueAt(rows(), time())} ${cueAt(state.subtitles.chinese, time())}`;
      if (onScreen !== shown) signals.changed.announce();
      shown = onScreen;
    };
    watcher.hold(lifetime.every(WATCH_INTERVAL, look));
  };

  /** Plays one sentence and stops at its end. */
  const playLine = (index: number) => {
    const cue = rows()[index];
    if (!cue) return signals.complaint.announce(NOTHING_TO_REPEAT);
    state.loop = undefined;
    state.lineEnd = cue.end;
    if (state.selectedRow !== index) state.selectedRow = undefined;
    void engine.seekTo(cue.start);
  };

  const goToRow = async (index: number, play = true): Promise<void> => {
    const cue = rows()[index];
    if (!cue) return;
    leavePractice();
    state.loop = undefined;
    await engine.seekTo(cue.start, { play });
  };

  const moveSentence = (step: 1 | -1) => {
    const index = keptInRows((state.selectedRow ?? lastCueStarted(rows(), time())) + step);
    const cue = rows()[index];
    leavePractice();
    if (cue && state.mode === 'read') playLine(index);
    else void engine.seekTo(cue?.start ?? time() + step * STEP_WITHOUT_CUES);
  };

  const toggleRowLoop = (index: number) => {
    const cue = rows()[index];
    const wasLooped = state.loop?.cue === cue;
    state.selectedRow = index;
    state.lineEnd = undefined;
    state.loop = wasLooped ? undefined : { cue };
    if (cue && !wasLooped) void engine.seekTo(cue.start);
    else engine.halt();
  };

  /** The last sentence may end together with the media. Says whether the end was that of a sentence. */
  const finishAtMediaEnd = (): boolean => {
    const { lineEnd, loop } = state;
    if (lineEnd !== undefined) finishLine(lineEnd);
    else if (loop?.cue) void engine.seekTo(loop.cue.start);
    else return false;
    return true;
  };

  lifetime.listen(video, 'playing', watchClosely);
  lifetime.listen(video, 'pause emptied', watcher.clear);
  // Timers rest while the screen is off, but this event still comes.
  lifetime.listen(video, 'timeupdate', stopAtMarks);
  lifetime.listen(video, 'play', () => (restingAt = undefined));
  signals.halted.listen(() => (state.lineEnd = undefined));
  signals.seekStarted.listen((target) => {
    restingAt = undefined;
    if (state.loop) state.loop = { cue: rows()[cueAt(rows(), target + LANDING_TOLERANCE)] };
  });

  return {
    /** The moment that the screen shows. */
    time,
    playingIndex,
    practiceIndex,
    playLine,
    goToRow,
    moveSentence,
    toggleRowLoop,
    finishAtMediaEnd,
    toggleMedia: () => {
      if (engine.isRunning()) return engine.halt();
      leavePractice();
      void engine.seekTo(scrubbing.queuedTime() ?? positions.resumePlaybackTime());
    },
    seek: (target: number) => {
      leavePractice();
      void engine.seekTo(target, { play: engine.isRunning(), record: true });
    },
    scrub: (target: number) => {
      leavePractice();
      scrubbing.queue(target);
    },
    toggleLoop: () => {
      const cue = rows()[practiceIndex()];
      if (!cue && !state.loop) return signals.complaint.announce(NOTHING_TO_REPEAT);
      state.lineEnd = undefined;
      state.loop = state.loop ? undefined : { cue };
      signals.changed.announce();
    },
    /** Without an index, no row is chosen any more. */
    selectRow: (index?: number) => {
      state.selectedRow = index === undefined ? undefined : keptInRows(index);
      signals.changed.announce();
    },
    /** The learner has gone to a place of their own choice. */
    dropPassageEnd: () => {
      passageEnd = undefined;
    },
  };
};

export type SentencePlayback = ReturnType<typeof createSentencePlayback>;
