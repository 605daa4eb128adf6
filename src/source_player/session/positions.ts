// The place where the learner stopped: when to save it, where it is saved, and where playback goes on.

import {
  hasEnded,
  ownPosition,
  readPosition,
  sourcePositionKey,
  sourceResumePosition,
  type SourcePosition,
} from '../../core/learning/resume_positions';
import { saveSoon } from '../../core/lifetime';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { isEcho } from '../../player/cue_lists';
import type { Cue } from '../../player/vtt';
import { HAS_METADATA, HAS_PICTURE, hasDuration } from '../../player/media_waits';
import {
  continueVisit,
  movesPlace,
  OPENING,
  SAME_MOMENT,
  visitFromPractice,
  visitTo,
  wasAskedFor,
} from '../../player/watching';
import { stepsBySentence, type Player } from '../player_record';

const SAVE_INTERVAL = 5000;
const SMALLEST_MOVE = 0.5;
/** Milliseconds. In less time, nobody goes on with the film on another device. */
const LONG_REST = 10_000;

type Place = Pick<SourcePosition, 'time' | 'ended'>;

/** `recorded` is the last saved place, or the one at which playback began. Undefined until the film has played. */
export const positionToSave = (
  { currentTime, duration }: Pick<HTMLMediaElement, 'currentTime' | 'duration'>,
  recorded: Place | undefined,
  forced: boolean,
): Place | undefined => {
  if (!hasDuration({ duration })) return undefined;
  const ended = hasEnded({ time: currentTime, duration });
  const place = { time: ended ? duration : currentTime, ended };
  if (forced) return place;
  if (!recorded) return undefined;
  const unmoved = Math.abs(place.time - recorded.time) < SMALLEST_MOVE && ended === recorded.ended;
  // A look at the opening must not replace the place from another day.
  const atOpening = place.time < OPENING && recorded.time < OPENING && !recorded.ended;
  return unmoved || atOpening ? undefined : place;
};

export const createPositions = (player: Player) => {
  const { video, options, state, signals, lifetime } = player;
  let recorded: Place | undefined;
  /** Used in place of the media time while the element is empty or broken. */
  let lastKnownTime = 0;
  /** Counts no attempt that is refused: whoever hears each sentence again never watches on for the whole interval. */
  let lastSaveAt = 0;
  let pausedAt = 0;
  /** The place that the account knows, as far as this film has read or written it. */
  let sharedPlace: number | undefined;
  /**
   * The film stands where a sentence was practised, and not where it was watched to. Stays true when the practice has
   * ended. Choosing a row does not count: a learner who leaves one chosen and watches on must not lose the place.
   */
  let standsAtPractice = false;
  const { startAt = 0, endAt } = options;
  /** Begins with the part for which the film was opened. Without an end, that is a sentence that was scored. */
  let visit = startAt > 0 || endAt !== undefined ? visitTo(startAt, endAt) : undefined;

  const isWatched = (ended: boolean): boolean => {
    const { load, rows } = state.subtitles;
    const isWithin = ({ start }: Cue) => start >= startAt - SAME_MOMENT && start < (endAt ?? 0) - SAME_MOMENT;
    const isSentence = endAt === undefined || load === 'loading' || rows.filter(isWithin).length === 1;
    const passage = isSentence ? undefined : { reachesOldPlace: video.currentTime >= savedTime() };
    return movesPlace({ practised: standsAtPractice, visit, passage, ended });
  };

  const notePractice = (time = video.currentTime) => {
    const hasPractised = standsAtPractice;
    const playsOneLine = state.lineEnd !== undefined && !stepsBySentence(player);
    standsAtPractice = playsOneLine || state.loop !== undefined || state.lent !== undefined;
    if (hasPractised && !standsAtPractice) visit = visitFromPractice(visit, time, savedTime());
  };

  const noteWatching = () => {
    if (!video.paused) notePractice();
    if (!visit || standsAtPractice) return;
    const { rows } = state.subtitles;
    const sentences = rows.filter((_, index) => !isEcho(rows, index));
    visit = continueVisit(visit, video, sentences, savedPlace()?.time);
  };

  const savedPlace = (): Place | undefined => {
    const key = state.session && sourcePositionKey(options.course, state.session.accountKey, options.learner);
    return sourceResumePosition(key ? readPosition(deviceStorage(), key) : undefined, options.readCloudPosition?.());
  };

  const savedTime = (): number => {
    const place = savedPlace();
    return place && !place.ended ? place.time : 0;
  };

  /** Where playing goes on. After the end of the episode that is its start, or the start of the repeated sentence. */
  const resumePlaybackTime = (): number => {
    const readable = video.currentTime > 0 || (video.readyState >= HAS_METADATA && !video.error);
    const time = readable ? video.currentTime : lastKnownTime || savedTime();
    const atEnd = hasDuration(video) ? hasEnded({ time, duration: video.duration }) : video.ended;
    return atEnd ? (state.loop?.start ?? 0) : time;
  };

  const save = ({ forced = false } = {}) => {
    const { session, authorization, mode } = state;
    if (!session || !authorization || state.lent || video.seeking || options.wordPracticeContext) return;
    const place = positionToSave(video, recorded, forced);
    if (!place) return;
    const { time, ended } = place;
    if (!isWatched(ended)) return options.noteHeard?.();
    lastSaveAt = Date.now();
    recorded = place;
    const revision = options.readCloudPosition?.()?.revision ?? 0;
    const position = { time, duration: video.duration, mode, ended, updatedAt: new Date().toISOString(), revision };
    const key = sourcePositionKey(options.course, session.accountKey, options.learner);
    if (!tryStore(deviceStorage(), key, JSON.stringify(ownPosition(position)))) signals.positionNotStored.announce();
    options.saveCloudPosition?.(position, session);
    sharedPlace = savedTime();
  };

  lifetime.listen(video, 'playing', () => {
    recorded ??= { time: video.currentTime, ended: false };
  });
  lifetime.listen(video, 'pause', () => {
    pausedAt = Date.now();
    save();
  });
  lifetime.listen(video, 'timeupdate seeking', noteWatching);
  lifetime.listen(video, 'timeupdate', () => {
    if (video.readyState >= HAS_PICTURE && !video.error && !video.seeking) lastKnownTime = video.currentTime;
    if (Math.abs(Date.now() - lastSaveAt) > SAVE_INTERVAL) saveSoon(lifetime, save);
  });
  signals.seekStarted.listen((time) => {
    notePractice(time);
    // An empty element stands at 0, whatever was played.
    const isJump = [video.currentTime, lastKnownTime].every((place) => Math.abs(time - place) > SAME_MOMENT);
    if (isJump && !standsAtPractice && !wasAskedFor(visit)) visit = undefined;
    lastKnownTime = time;
  });

  return {
    savedTime,
    resumePlaybackTime,
    save,
    /** The learner watches on from a sentence, and no longer only the part for which the film was opened. */
    endVisit: () => {
      visit = undefined;
      // Otherwise a new one could begin there.
      standsAtPractice = false;
    },
    /** After that, nothing is saved until the film has played. */
    startFrom: (time: number) => {
      recorded = undefined;
      lastKnownTime = time;
      sharedPlace = savedTime();
      pausedAt = Date.now();
    },
    /** The place that another player has reached while this film was paused. */
    laterPlace: (): number | undefined => {
      const place = savedTime();
      const isAway = standsAtPractice || wasAskedFor(visit) || state.lent || options.wordPracticeContext;
      return !isAway && place !== sharedPlace ? place : undefined;
    },
    hasRested: () => video.paused && Date.now() - pausedAt > LONG_REST,
  };
};

export type Positions = ReturnType<typeof createPositions>;
