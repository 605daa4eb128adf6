// Moves through the film by its sentences: steps, plays one to its end, repeats one, and plays and pauses.

import { createSlot, gather } from '../../core/lifetime';
import { cueAt, lastCueStarted, pastEchoes } from '../../player/cue_lists';
import type { Cue } from '../../player/vtt';
import type { Stretch } from '../../player/watched_cues';
import { OVERSHOOT } from '../../player/watching';
import { stepsBySentence, type Player } from '../player_record';
import type { Positions } from '../session/positions';
import type { MediaEngine } from './engine';
import type { Scrubbing } from './scrubbing';

/**
 * Milliseconds. The element reports its time only four times a second, which is too late for a caption, and for a stop
 * before the next word.
 */
const WATCH_INTERVAL = 25;
const LINE_END_LEAD = 0.02;
const LOOP_END_LEAD = 0.08;
const PASSAGE_END_LEAD = 0.05;
const WORD_RANGE_END_LEAD = 0.03;
/** The element may land just before the start of the cue that it was sent to. */
const LANDING_TOLERANCE = 0.001;
/** After a shorter seek, the film only plays on. */
const SAME_PLACE = 0.1;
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
  let passageEnd = startAt >= 0 && endAt > startAt && !options.wordPracticeContext ? endAt : undefined;
  /**
   * The place where a sentence that was played alone has ended. It stays the current one, even if the element ran on
   * into the next.
   */
  let restingAt: number | undefined;

  const rows = () => state.subtitles.rows;
  const time = () => (scrubbing.queuedTime() ?? restingAt ?? engine.time()) + LANDING_TOLERANCE;
  const rowStartedBy = (moment: number) => pastEchoes(rows(), lastCueStarted(rows(), moment));
  /** In a pause between two sentences, the earlier one. */
  const playingIndex = () => Math.max(0, rowStartedBy(time()));
  /** Whoever has watched the whole film practises from its beginning. */
  const beginsAgain = () => video.ended && restingAt === undefined && state.mode !== 'watch';
  const practiceIndex = () =>
    state.inlineCue?.kind === 'shadow'
      ? state.inlineCue.index
      : (state.selectedRow ?? state.lent?.row ?? (beginsAgain() ? 0 : playingIndex()));

  /** Beyond either end of the rows, the row itself. */
  const neighbourOf = (index: number, step: number): number => {
    const neighbour = pastEchoes(rows(), index + step, step);
    return rows()[neighbour] ? neighbour : Math.max(0, index);
  };

  /** For commands that seek next: the lease can be kept, since their seek replaces the one under way. */
  const stopPractice = () => engine.stopShadow({ preservePlayback: true });

  const leavePractice = () => {
    stopPractice();
    state.selectedRow = undefined;
  };

  const finishLine = (lineEnd: number) => {
    restingAt = lineEnd - LINE_END_LEAD;
    engine.halt();
    signals.lineFinished.announce();
  };

  const stopAtMarks = () => {
    if (video.paused || video.seeking || state.lent || engine.pendingSeek()) return;
    const { lineEnd, loop, wordRange } = state;
    const now = video.currentTime;
    if (wordRange && now >= wordRange.end - WORD_RANGE_END_LEAD) {
      finishLine(wordRange.end);
      signals.status.announce(`原句播放完毕，返回继续${options.wordPracticeContext?.practice}。`);
    } else if (passageEnd !== undefined && now >= passageEnd - PASSAGE_END_LEAD) {
      passageEnd = undefined;
      engine.halt();
      signals.status.announce('本段播放完毕。可返回学习计划记录收获，或继续观看。');
      signals.hint.announce('本段播放完毕');
    } else if (lineEnd !== undefined && now >= lineEnd - LINE_END_LEAD) {
      finishLine(lineEnd);
    } else if (loop && now >= loop.end - LOOP_END_LEAD) {
      void engine.seekTo(loop.start);
    }
  };

  /** The lists mark their rows in a task of their own. Together with the caption, that would delay the film. */
  const drawSoon = gather(lifetime.afterPaint, signals.changed.announce);
  const showMoment = () => {
    signals.momentReached.announce();
    drawSoon();
  };

  const watchClosely = () => {
    let shown = '';
    const look = () => {
      stopAtMarks();
      const onScreen = `${cueAt(rows(), time())} ${cueAt(state.subtitles.chinese, time())}`;
      if (onScreen !== shown) showMoment();
      shown = onScreen;
    };
    watcher.hold(lifetime.every(WATCH_INTERVAL, look));
  };

  /** Plays a stretch, pauses at its end, and announces `lineFinished`. */
  const playStretch = ({ start, end }: Stretch): Promise<void> => {
    state.lineEnd = end;
    return engine.seekTo(start);
  };

  const noteReplay = (index: number) => {
    const cue = rows()[index];
    if (cue && !video.paused) signals.practised.announce('replay', cue);
  };

  /** Plays one sentence to its end. If a loop is switched on in the mode "listen", it begins there. */
  const listenLine = async (index = practiceIndex(), { select = true } = {}): Promise<void> => {
    const cue = rows()[index];
    if (!cue) return signals.complaint.announce('本期没有独立字幕，可使用手动录音。');
    if (select) state.selectedRow = index;
    await (state.mode === 'listen' && state.loop ? engine.seekTo(cue.start) : playStretch(cue));
    noteReplay(index);
  };

  /** Plays one sentence once, and ends all other practice. */
  const playLine = (index: number) => {
    if (!rows()[index]) return signals.complaint.announce(NOTHING_TO_REPEAT);
    stopPractice();
    state.loop = undefined;
    if (state.selectedRow !== index) state.selectedRow = undefined;
    void listenLine(index, { select: false });
  };

  const playStudyRange = async (start: number, end: number): Promise<void> => {
    const index = Math.max(0, cueAt(rows(), start + LANDING_TOLERANCE));
    stopPractice();
    state.loop = undefined;
    if (state.mode === 'listen') state.selectedRow = index;
    await playStretch({ start, end });
    noteReplay(index);
  };

  const goToRow = async (index: number, play = true): Promise<void> => {
    const cue = rows()[index];
    if (!cue) return;
    leavePractice();
    state.loop = undefined;
    await engine.seekTo(cue.start, { play });
  };

  const watchOnFrom = (index: number) => {
    passageEnd = undefined;
    positions.endVisit();
    void goToRow(index);
  };

  const moveSentence = (step: 1 | -1) => {
    const index = neighbourOf(state.selectedRow ?? rowStartedBy(time()), step);
    const cue = rows()[index];
    leavePractice();
    if (cue && (state.mode === 'read' || stepsBySentence(player))) void listenLine(index);
    else void engine.seekTo(cue?.start ?? time() + step * STEP_WITHOUT_CUES);
  };

  const toggleMedia = () => {
    if (engine.isRunning()) return engine.silence();
    const chosen = scrubbing.queuedTime();
    const place = chosen ?? positions.resumePlaybackTime();
    const index = practiceIndex();
    leavePractice();
    if (stepsBySentence(player) && rows()[index]) void listenLine(index);
    else void engine.seekTo(place, { resumes: chosen === undefined });
  };

  const toggleLoop = () => {
    const cue = rows()[practiceIndex()];
    if (!cue && !state.loop) return signals.complaint.announce(NOTHING_TO_REPEAT);
    signals.mediaReclaimed.announce();
    state.loop = state.loop ? undefined : cue;
    state.lineEnd = !state.loop && stepsBySentence(player) ? cue?.end : undefined;
    signals.changed.announce();
  };

  const toggleRowLoop = (index: number) => {
    const cue = rows()[index];
    stopPractice();
    state.selectedRow = index;
    state.loop = state.loop === cue ? undefined : cue;
    if (state.loop) void engine.seekTo(state.loop.start);
    else engine.halt();
  };

  /**
   * A loop moves to the sentence that was sought. In a pause between two sentences, resuming keeps the loop, and a jump
   * takes the next sentence.
   */
  const loopAfterSeek = (looped: Cue, target: number): Cue => {
    const moment = target + LANDING_TOLERANCE;
    const started = rowStartedBy(moment);
    if (cueAt(rows(), moment) >= 0) return rows()[started]!;
    return Math.abs(target - video.currentTime) < SAME_PLACE ? looped : (rows()[neighbourOf(started, 1)] ?? looped);
  };

  /** The last sentence may end with the media. Says whether a sentence has ended. */
  const finishAtMediaEnd = (): boolean => {
    const { lineEnd, loop } = state;
    if (lineEnd !== undefined) finishLine(lineEnd);
    else if (loop) void engine.seekTo(loop.start);
    else return false;
    return true;
  };

  lifetime.listen(video, 'playing', watchClosely);
  lifetime.listen(video, 'pause emptied', watcher.clear);
  // Timers rest while the screen is off, but this event still comes.
  lifetime.listen(video, 'timeupdate', () => {
    stopAtMarks();
    showMoment();
  });
  lifetime.listen(video, 'play', () => (restingAt = undefined));
  signals.halted.listen(() => (state.lineEnd = undefined));
  signals.seekStarted.listen((target) => {
    restingAt = undefined;
    if (passageEnd !== undefined && target >= passageEnd - PASSAGE_END_LEAD) passageEnd = undefined;
    state.loop &&= loopAfterSeek(state.loop, target);
  });

  return {
    /** The time that the screen shows. */
    time,
    playingIndex,
    /** The sentence for the practice tools. */
    practiceIndex,
    playStretch,
    listenLine,
    playLine,
    playStudyRange,
    goToRow,
    watchOnFrom,
    moveSentence,
    toggleMedia,
    toggleLoop,
    toggleRowLoop,
    finishAtMediaEnd,
    standsAtPassageEnd: (): boolean => Math.abs(endAt - video.currentTime) < OVERSHOOT,
    seek: (target: number) => {
      leavePractice();
      void engine.seekTo(target, { play: engine.isRunning(), record: true });
    },
    scrub: (target: number) => {
      leavePractice();
      scrubbing.queue(target);
    },
    /** Without an index, the choice is cleared. */
    selectRow: (index?: number) => {
      state.selectedRow = index;
      signals.changed.announce();
    },
    /** Call it when the learner goes to another place. Playing then no longer stops at the end of the passage. */
    dropPassageEnd: () => {
      passageEnd = undefined;
    },
  };
};

export type SentencePlayback = ReturnType<typeof createSentencePlayback>;
