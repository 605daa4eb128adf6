// The bedtime player: its playback, the changes to its list, and what page and host do to it. It draws nothing itself.
// After every change, and once a second, `onChange` gets a snapshot.

import { createLifetime, type Lifetime } from '../../core/lifetime';
import { shuffled } from '../../core/values/lists';
import { releaseMediaElement } from '../../core/media/media_elements';
import { asRecord } from '../../core/values/outside';
import { swapNeighbours } from '../queue/play_queue';
import { createBedtimePlayback, isRunning, type BedtimePlayback, type BedtimePlayerOptions } from './playback';
import { ids, LIST_LIMIT, type BedtimeList } from './records';

const TICK = 1000;
/** The length of the queue that begins with an episode from a link. */
const SEEDED_LENGTH = 12;

const createListEdits = (playback: BedtimePlayback, { random }: BedtimePlayerOptions) => {
  const { store, playableIds, pause } = playback;
  const { list, timer } = store;
  const isPlayable = (id: string) => playableIds([id]).length > 0;

  /** Returns the reason if the change could not be stored, and else an empty text. So do the commands that use it. */
  const change = (changes: Partial<BedtimeList>): string => {
    const complaint = store.change(changes);
    playback.report();
    return complaint;
  };

  const extend = (name: 'saved' | 'queue', id: string, fullText: string): string => {
    if (!isPlayable(id)) return '这期节目暂时无法收听';
    if (list[name].length >= LIST_LIMIT) return fullText;
    return change({ [name]: [...list[name], id] });
  };

  /** When the learner starts the player, the timer is set as last time, unless one is running. */
  const armTimer = () => {
    if (!timer.deadline && !timer.stopAtEnd) playback.setTimer(list.minutes);
  };

  const listen = (id?: string): Promise<void> => {
    armTimer();
    return playback.play(id);
  };

  return {
    listen,
    next: (): Promise<void> => {
      armTimer();
      return playback.next({ manual: true });
    },
    /**
     * Makes an episode the current one without playing it. If the queue is empty, the related episodes are added, too.
     */
    select: (id: string, related: readonly string[] = []): void => {
      if (!isPlayable(id)) return;
      const queue = list.queue.length > 0 ? list.queue : playableIds(ids([id, ...related])).slice(0, SEEDED_LENGTH);
      if (id !== list.current) void pause();
      change({ current: id, queue: [...new Set([...queue, id])] });
    },
    startList: async (wanted: readonly string[]): Promise<void> => {
      const queue = ids(playableIds(wanted));
      const [current] = list.order === 'shuffle' ? shuffled(queue, random) : queue;
      if (!current) return playback.tell('暂时没有可播放的故事，请搜索或去发现添加。');
      playback.resetVisited([]);
      change({ queue, current });
      await listen(current);
    },
    /** Makes the episode a favourite, or no longer one. */
    save: (id: string): string => {
      if (!list.saved.includes(id)) return extend('saved', id, `收藏已满 ${LIST_LIMIT} 期，请先取消几期。`);
      return change({ saved: list.saved.filter((saved) => saved !== id) });
    },
    add: (id: string): string =>
      list.queue.includes(id) ? '' : extend('queue', id, `听单已满 ${LIST_LIMIT} 期，请先移除几期。`),
    remove: (id: string): void => {
      const isCurrent = id === list.current;
      if (isCurrent) void pause('已移出当前故事，请选择下一集。');
      change({ queue: list.queue.filter((queued) => queued !== id), current: isCurrent ? '' : list.current });
    },
    move: (id: string, delta: number): void => {
      const queue = swapNeighbours(list.queue, id, delta);
      if (queue !== list.queue) change({ queue });
    },
    order: (value: string): void => {
      playback.resetVisited([list.current]);
      change({ order: value === 'shuffle' ? 'shuffle' : 'sequence' });
    },
    repeat: (repeat: boolean): void => void change({ repeat }),
  };
};

const watchInterruptions = (playback: BedtimePlayback, media: HTMLAudioElement, lifetime: Lifetime): void => {
  const { store, sound, lease, state, pause } = playback;
  const interrupt = (reason: string) => {
    if (isRunning(state()) || state() === 'ready') void pause(reason);
  };
  const keepPlace = () => {
    sound.save();
    store.writeResume();
  };

  // Android may end a hidden web view without another event, so this is the last safe moment to save.
  lifetime.listen(document, 'visibilitychange', () => {
    if (document.hidden) keepPlace();
    playback.watch({ forceHeartbeat: document.hidden });
  });
  lifetime.listen(window, 'qlw:native-pause qlw:native-listening-background', keepPlace);
  lifetime.listen(window, 'pagehide', () => {
    void pause();
    lease.leavePage();
  });
  lifetime.listen(window, 'offline', () => {
    if (isRunning(state())) playback.awaitLine();
    else interrupt('网络已断开，连接恢复后点播放继续。');
  });
  lifetime.listen(window, 'online', playback.goOn);
  lifetime.listen(window, 'bcn:recording-start', () => interrupt('录音时已暂停睡前听。'));
  lifetime.listen(window, 'bcn:foreground-audio', () => interrupt('已暂停睡前听。'));
  lifetime.listen(window, 'qlw:media-interrupted', ({ detail }: CustomEvent<unknown>) => {
    const { allowBackgroundAudio, allowRouteVideo } = asRecord(detail);
    const isSpared = (allowBackgroundAudio || allowRouteVideo) && window.__bcnRetainedAudio?.() === media;
    if (!isSpared) interrupt('播放被打断，点播放继续。');
  });
};

export const createBedtimePlayer = (options: BedtimePlayerOptions) => {
  const { media } = options;
  const lifetime = createLifetime();
  const playback = createBedtimePlayback(options, lifetime);
  const { snapshot, play, pause, stop, setTimer, retainable, lease } = playback;

  watchInterruptions(playback, media, lifetime);
  lifetime.listen(window, 'storage', playback.store.adoptOtherTab);
  lifetime.every(TICK, () => {
    playback.watch();
    playback.publish();
  });

  return {
    ...createListEdits(playback, options),
    snapshot,
    play,
    pause,
    stop,
    setTimer,
    retainable,
    settled: lease.settled,
    seek: (seconds: number): void => {
      playback.sound.seek(seconds);
      playback.report();
    },
    /** Settles once the lease is given back, and never fails. */
    dispose: (): Promise<void> => {
      if (lifetime.ended) return lease.settled();
      const released = pause();
      lifetime.end();
      releaseMediaElement(media);
      return released;
    },
  };
};

export type BedtimePlayer = ReturnType<typeof createBedtimePlayer>;
