// Plays one bedtime story after another until the timer ends. The latest command wins: every play, pause or failure
// cancels what was under way. Unless something plays, no lease is held.

import type { Course } from '../../catalogue/course';
import { bedtimeEligible } from '../../catalogue/edition_scope';
import { createTurns, type StillCounts } from '../../core/late_answers';
import type { Lifetime } from '../../core/lifetime';
import { asNumber, asRecord, isOneOf } from '../../core/values/outside';
import { ApiError, failureMessage } from '../../core/session/transport';
import { APP_NAME } from '../../core/shell/brand';
import type { AccountHooks } from '../account_hooks';
import { backgroundListening } from '../background/lock_screen';
import { nextBedtimeTrack } from './choice';
import { isLostLine, SOURCE_REQUEST_TIMEOUT } from '../session/source_requests';
import { createBedtimeLease, type BedtimeRequest } from './lease';
import { SLEEP_MINUTES, type BedtimeList, type SleepTimer } from './records';
import { createBedtimeSound, type SoundOptions } from './sound';
import { openBedtimeStore, type BedtimeOwner } from './store';

const HEARTBEAT_EVERY = 10_000;
const CONNECT_LIMIT = 25_000;
/** How long a lease is kept for a browser that waits for a tap. */
const READY_LIMIT = 30_000;

/** The wait before the first retry after a lost connection. Each further wait is twice as long, up to the longest. */
const RETRY_AFTER = 5000;
const LONGEST_RETRY = 5 * 60_000;

/** "waiting" is silent because the connection is lost, and plays on by itself when it is back. */
type BedtimeState = 'idle' | 'loading' | 'ready' | 'playing' | 'buffering' | 'waiting' | 'paused' | 'error';

export interface BedtimeSnapshot extends BedtimeList, SleepTimer {
  state: BedtimeState;
  /** Text for the status line; may be empty. */
  message: string;
  /** Milliseconds until the deadline. */
  remaining: number;
  time: number;
  duration: number;
}

export interface BedtimePlayerOptions extends BedtimeOwner, SoundOptions {
  request: BedtimeRequest;
  catalog: () => readonly Course[];
  random?: () => number;
  /** Awaited before an episode is loaded, so that all other sound has ended by then. */
  beforePlay?: () => Promise<unknown>;
  onSession?: AccountHooks['onSession'];
  onChange?: (snapshot: BedtimeSnapshot) => void;
}

/** Whether there is sound, or will be without a tap. */
export const isRunning = (state: BedtimeState): boolean =>
  ['loading', 'playing', 'buffering', 'waiting'].includes(state);

const wantsTap = (failure: unknown): boolean => asRecord(failure).name === 'NotAllowedError';

export const createBedtimePlayback = (options: BedtimePlayerOptions, lifetime: Lifetime) => {
  const { media, catalog, random } = options;
  const turns = createTurns();
  const lease = createBedtimeLease(options.request);
  const store = openBedtimeStore(options, (full) => (message = full));
  const sound = createBedtimeSound(options, store, lifetime);
  const { list, timer } = store;

  let state: BedtimeState = store.wasListening ? 'paused' : 'idle';
  let message = store.wasListening ? '已保留上次收听位置，点播放继续。' : '';
  let stateSince = 0;
  /** Between two episodes the lock screen's session has to be kept. */
  let inTransition = false;
  /** The current episode is to begin at its start, and has not been heard yet. */
  let beginsAnew = false;
  let retryAfter = RETRY_AFTER;
  let sleepRevision = 0;
  let visited = new Set<string>();
  /** Ids of episodes whose media has failed since something last played for a while. */
  const suspects = new Set<string>();

  const remainingSleep = () => Math.max(0, timer.deadline - Date.now());
  const timeIsUp = () => timer.deadline > 0 && remainingSleep() === 0;
  const isSounding = () => state === 'playing' || state === 'buffering';

  const playableCourse = (id: string) => catalog().find((course) => course.id === id && bedtimeEligible(course));

  /** Goes through the catalogue once, however long the list is. */
  const playableIds = (wanted: readonly string[]): string[] => {
    const playable = new Set(catalog().flatMap((course) => (bedtimeEligible(course) ? [course.id] : [])));
    return wanted.filter((id) => playable.has(id));
  };

  const snapshot = (): BedtimeSnapshot => ({
    ...list,
    ...timer,
    ...sound.progress(),
    state,
    message,
    remaining: remainingSleep(),
  });

  const lockScreen = backgroundListening(media, {
    title: () => sound.title() ?? `${APP_NAME} · 随身听`,
    remainingSleep,
    revision: () => sleepRevision,
    keepAlive: () =>
      inTransition || state === 'waiting' || (media.ended && isSounding() && !timer.stopAtEnd && !timeIsUp()),
    onStop: (command) => {
      if (command === 'sleep') void stop();
      else void pause(command === 'stale' ? '后台连接中断，点播放继续。' : '播放已暂停。');
    },
  });
  lifetime.add(lockScreen.dispose);

  const report = () => options.onChange?.(snapshot());

  const publish = () => {
    lockScreen.pulse();
    report();
  };

  const enter = (next: BedtimeState, text: string) => {
    if (next !== 'loading') inTransition = false;
    state = next;
    message = text;
    stateSince = Date.now();
  };

  const comeToRest = (next: 'waiting' | 'paused' | 'error', text: string): Promise<void> => {
    if (lifetime.ended) return lease.settled();
    turns.cancel();
    enter(next, text);
    sound.save();
    // If the device is full, the message must still say why the sound has ended.
    message = text;
    // Pausing an element without a source makes the browser look for one.
    if (!media.paused) media.pause();
    if (next !== 'error') store.writeResume();
    publish();
    return lease.release();
  };

  /** Settles when the lease has been given back. */
  const pause = (reason = '已暂停，点播放继续。'): Promise<void> => comeToRest('paused', reason);

  const awaitLine = (): void => {
    suspects.delete(list.current);
    void comeToRest('waiting', '网络已断开，连接恢复后自动继续。');
  };

  /**
   * After a tap the learner is told of the failure. While a story plays, the player waits for the connection by itself,
   * because the learner may be asleep.
   */
  const fail = (failure: unknown): void => {
    if (isLostLine(failure) && (inTransition || isSounding())) return awaitLine();
    void comeToRest('error', failureMessage(failure, '暂时无法播放，检查网络后点重试。'));
  };

  const changeTimer = (deadline: number, stopAtEnd = false) => {
    Object.assign(timer, { deadline, stopAtEnd });
    sleepRevision += 1;
  };

  const stop = (reason = '定时时间已到，晚安。'): Promise<void> => {
    changeTimer(0);
    return pause(reason);
  };

  const setTimer = (value: number | string): void => {
    const minutes = asNumber(value, -1);
    if (value === 'end') {
      changeTimer(0, true);
      message = '听完本集后停止。';
      store.change({});
    } else if (isOneOf(SLEEP_MINUTES, minutes)) {
      changeTimer(minutes && Date.now() + minutes * 60_000);
      message = minutes ? `从现在起 ${minutes} 分钟后停止；换集或暂停都不重置。` : '已关闭定时。';
      store.change({ minutes });
    }
    publish();
  };

  const notePlaying = () => {
    enter('playing', '');
    beginsAnew = false;
    retryAfter = RETRY_AFTER;
    lease.startCounting();
    sound.notePlaying();
    visited.add(list.current);
    publish();
  };

  const connect = async (course: Course, fresh: boolean, isCurrent: StillCounts): Promise<void> => {
    await options.beforePlay?.();
    const granted = isCurrent() && (await lease.authorize(course, isCurrent, sound.reusableAddress(course.id)));
    if (!granted || !isCurrent()) return;
    options.onSession?.(course, granted.track.accountKey);
    sound.load(granted.track, granted.address, fresh);
    if (timeIsUp()) return stop();
    // The audio runtime spares an element with this mark when the app goes to the background.
    media.dataset.backgroundAudio = 'true';
    const plays = await media.play().then(
      () => true,
      (failure: unknown) => {
        if (!media.error) throw failure;
        // The element's own event reports that.
        return false;
      },
    );
    if (plays && isCurrent()) notePlaying();
  };

  /** Plays before any wait, so that the browser still counts the learner's tap. */
  const playPrepared = async (): Promise<void> => {
    const isCurrent = turns.join();
    await media.play().catch((failure: unknown) => {
      if (isCurrent() && !wantsTap(failure)) fail(failure);
    });
  };

  /** Without an id, the current episode goes on. `fresh` begins at its start, wherever listening had stopped. */
  const play = async (id?: string, { fresh = false, automatic = false } = {}): Promise<void> => {
    if (lifetime.ended) return;
    if (timeIsUp()) return stop();
    const course = playableCourse(id ?? playableIds([list.current, ...list.queue])[0] ?? '');
    // While the catalogue is missing, the episode may still be there.
    if (!course) return fail(catalog().length > 0 && new Error('这期内容已不可用，请从听单移除或选择其他故事。'));
    if (!fresh && state === 'ready' && lease.heldFor() === course.id && lease.age() < READY_LIMIT)
      return playPrepared();

    const isCurrent = turns.take();
    inTransition = automatic || isRunning(state);
    beginsAnew = fresh;
    enter('loading', '正在连接本集原声…');
    sound.save();
    if (!media.paused) media.pause();
    store.change({ current: course.id, queue: [...new Set([...list.queue, course.id])] });
    report();
    try {
      await connect(course, fresh, isCurrent);
    } catch (failure) {
      if (!isCurrent()) return;
      if (!wantsTap(failure)) return fail(failure);
      enter('ready', '授权完成，再点一次播放。');
      publish();
    }
  };

  const follower = (queue = playableIds(list.queue)) =>
    nextBedtimeTrack(queue, list.current, { ...list, visited: [...visited] }, random);

  const next = ({ manual = false } = {}): Promise<void> => {
    if (timer.stopAtEnd && !manual) return stop('本集已结束，晚安。');
    const id = follower();
    if (!id) return stop('听单已播完。');
    if (visited.has(id)) visited.clear();
    return play(id, { fresh: true, automatic: true });
  };

  /**
   * The browser reports a broken file and a lost connection alike. So the file gets a second try as soon as the course
   * service can be reached. After that the next story plays.
   */
  const failMedia = (): void => {
    const { current } = list;
    const isRepeated = suspects.has(current);
    suspects.add(current);
    const isListening = inTransition || isSounding();
    if (isListening && !isRepeated) return void play(current, { fresh: beginsAnew, automatic: true });
    const others = playableIds(list.queue).filter((id) => id === current || !suspects.has(id));
    const id = isListening && !timer.stopAtEnd && follower(others);
    if (id && id !== current) return void play(id, { fresh: true, automatic: true });
    void comeToRest('error', '原声加载失败，检查网络后点重试。');
  };

  const goOn = (): void => {
    if (state !== 'waiting') return;
    retryAfter = Math.min(retryAfter * 2, LONGEST_RETRY);
    void play(undefined, { fresh: beginsAnew, automatic: true });
  };

  const keepLease = (forced: boolean) => {
    if (!lease.heldFor() || (!forced && lease.age() < HEARTBEAT_EVERY)) return;
    const isCurrent = turns.join();
    lease.heartbeat(isCurrent).then(
      () => isCurrent() && suspects.clear(),
      (failure: unknown) => {
        if (isCurrent()) fail(failure);
      },
    );
  };

  /** Ends what has run out of time, counts the seconds that were heard, and sends a heartbeat when it is due. */
  const watch = ({ forceHeartbeat = false } = {}): void => {
    if (timeIsUp()) return void stop();
    if (state === 'ready' && lease.age() >= READY_LIMIT) return void pause('点播放继续收听。');
    if (state === 'waiting' && navigator.onLine && Date.now() - stateSince >= retryAfter) return goOn();
    if ((state === 'loading' || state === 'buffering') && Date.now() - stateSince > CONNECT_LIMIT) {
      return fail(new ApiError('原声连接超时，点重试继续；不会跳过这集。', { code: SOURCE_REQUEST_TIMEOUT }));
    }
    if (!isSounding() || media.paused || media.ended) return;
    if (state === 'playing') lease.countListened();
    keepLease(forceHeartbeat);
  };

  const mediaEvents: Record<string, () => unknown> = {
    ended: () => {
      sound.save();
      if (isSounding()) void next();
    },
    timeupdate: () => {
      watch();
      report();
    },
    waiting: () => {
      if (state !== 'playing') return;
      enter('buffering', '正在缓冲，播放位置已保留。');
      report();
    },
    // Headphones and the system's controls start and stop the element directly.
    playing: () => {
      if (media.paused) return;
      if ((isRunning(state) || state === 'ready') && lease.heldFor() === list.current) notePlaying();
      else media.pause();
    },
    pause: () => media.paused && !media.ended && !media.error && isSounding() && pause(),
    error: () => media.error && isRunning(state) && state !== 'waiting' && failMedia(),
  };
  for (const [type, react] of Object.entries(mediaEvents)) lifetime.listen(media, type, react);

  return {
    store,
    lease,
    sound,
    state: () => state,
    snapshot,
    playableIds,
    play,
    pause,
    stop,
    awaitLine,
    goOn,
    next,
    setTimer,
    watch,
    report,
    publish,
    /** Whether the sound may go on over another page and in the background. */
    retainable: () =>
      !lifetime.ended && isRunning(state) && (inTransition || state === 'waiting' || lease.heldFor() !== undefined),
    tell: (text: string): void => {
      message = text;
      report();
    },
    /** A shuffle begins again, as if only these had been heard. */
    resetVisited: (heard: readonly string[]): void => {
      visited = new Set(heard);
    },
  };
};

export type BedtimePlayback = ReturnType<typeof createBedtimePlayback>;
