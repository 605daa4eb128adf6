// From the session check through the authorisation to the first picture. Also deals with failures and disconnects.

import type { StillCounts } from '../../core/late_answers';
import { createSlot } from '../../core/lifetime';
import { failureCode, failureStatus, isCancelled } from '../../core/session/transport';
import { awaitLine, LINE_STAYS_LOST } from '../../player/line_return';
import { MEDIA_START_TIMEOUT } from '../../player/media_waits';
import { PAUSED, type MediaEngine, type SeekTarget } from '../media/engine';
import { RECONNECTING, type Recovery } from '../media/recovery';
import { mayPlayNow, type Player } from '../player_record';
import type { Lease } from './lease';
import type { Positions } from './positions';
import { isLostLine, readSession, type SourceRequest } from './source_requests';
import type { SubtitleLoader } from './subtitles';

interface Parts {
  request: SourceRequest;
  lease: Lease;
  positions: Positions;
  subtitles: SubtitleLoader;
  engine: MediaEngine;
  recovery: Recovery;
}

export const createEpisodeAccess = (player: Player, parts: Parts) => {
  const { video, options, state, signals, lifetime, turns } = player;
  const { request, lease, positions, subtitles, engine, recovery } = parts;
  let startAt = options.wordPracticeContext?.start ?? options.startAt;
  /** The seek that a retry repeats. */
  let failedSeek: SeekTarget | undefined;
  let disconnecting = false;
  const lineWait = createSlot();

  const fail = (failure: unknown) => {
    if (!lifetime.ended && !isCancelled(failure)) signals.failed.announce(failure);
  };

  const dropEpisode = ({ keepSession }: { keepSession: boolean }) => {
    state.authorization = undefined;
    if (!keepSession) state.session = undefined;
    engine.clearSource();
    subtitles.drop();
    signals.accessChanged.announce();
  };

  const startingPoint = (): number =>
    startAt ?? (state.authorization ? positions.resumePlaybackTime() : positions.savedTime());

  const autoplay = async (time: number, stillCounts: StillCounts): Promise<void> => {
    try {
      await engine.play();
    } catch (failure) {
      if (!stillCounts()) return;
      const timedOut = failureCode(failure) === MEDIA_START_TIMEOUT;
      if (recovery.switchToPieces({ timedOut })) {
        engine.loadSource(engine.loadedAddress(), time);
        return autoplay(time, stillCounts);
      }
      if (recovery.reconnect({ from: time })) return;
      if (isCancelled(failure) || timedOut) throw failure;
      throw new Error('视频暂时无法载入，请检查网络后重试。播放位置已保留。');
    }
  };

  /** Without the subtitles, word practice does not know where its sentence ends. */
  const findWordRange = async () => {
    await subtitles.load();
    if (state.wordRange) return;
    throw new Error(`这条原句暂缺准确时间，请返回${options.wordPracticeContext?.practice}；可稍后重试。`);
  };

  const start = async (): Promise<void> => {
    if (state.starting || disconnecting || lifetime.ended) return;
    const stillCounts = turns.take();
    const time = startingPoint();
    state.starting = true;
    engine.stopShadow();
    engine.halt();
    positions.startFrom(time);
    signals.status.announce('正在获取本期播放授权…');
    try {
      const authorization = await lease.authorize(stillCounts);
      if (!authorization) return;
      state.authorization = authorization;
      signals.accessChanged.announce();
      engine.loadSource(authorization.video, time);
      signals.status.announce('已连接原站媒体，正在载入…');
      if (options.wordPracticeContext) await findWordRange();
      else void subtitles.load();
      // Meanwhile the learner may have played, paused or left the page.
      if (!stillCounts() || engine.pendingSeek()) return;
      const mayBegin = state.mode === 'watch' && mayPlayNow(player) && !state.heldBack;
      if (mayBegin && lease.isFresh()) {
        await autoplay(time, stillCounts);
      } else {
        engine.halt();
        signals.status.announce(PAUSED);
      }
    } catch (failure) {
      if (stillCounts()) fail(failure);
    } finally {
      state.starting = false;
    }
  };

  const inspect = async (): Promise<void> => {
    try {
      signals.status.announce('正在检查原站连接…');
      const [reply] = await Promise.all([request('session'), options.beforeStart?.()]);
      if (lifetime.ended) return;
      const session = readSession(reply);
      state.session = session;
      signals.accessChanged.announce();
      options.onSession?.(session);
      await start();
    } catch (failure) {
      if (lifetime.ended || failureStatus(failure) !== 401) return fail(failure);
      dropEpisode({ keepSession: false });
      signals.status.announce('请先登录，再观看本期内容。');
    }
  };

  const disconnect = async (): Promise<void> => {
    if (disconnecting) return;
    disconnecting = true;
    positions.save();
    turns.cancel();
    engine.silence();
    state.authorization = undefined;
    state.followsFilm = false;
    try {
      await lease.release();
      await request('disconnect', {});
      if (lifetime.ended) return;
      dropEpisode({ keepSession: false });
      signals.status.announce('已断开原站连接。');
    } catch (failure) {
      // Without the authorisation no control works. A retry brings the episode back.
      if (!lifetime.ended) dropEpisode({ keepSession: true });
      fail(failure);
    } finally {
      disconnecting = false;
    }
  };

  const playOn = () => engine.seekTo(failedSeek?.time ?? positions.resumePlaybackTime(), { resumes: true });

  /** The line may have been lost before the film could begin. */
  const goOn = (): Promise<void> => {
    if (!state.session) return inspect();
    return state.authorization ? playOn() : start();
  };

  const retry = (): Promise<void> => {
    state.heldBack = false;
    if (!state.session || state.awaitsLine) return goOn();
    return state.authorization && failedSeek ? engine.seekTo(failedSeek.time, failedSeek) : start();
  };

  const playOnWithLine = () => {
    const stop = awaitLine({
      call: () => request('session'),
      readPlace: () => options.refreshPosition?.(),
      goOn: () => void goOn(),
      giveUp: engine.halt,
    });
    state.awaitsLine = true;
    lineWait.hold(() => {
      stop();
      state.awaitsLine = false;
      signals.complaint.announce(LINE_STAYS_LOST);
    });
    signals.changed.announce();
  };

  signals.failed.listen((failure) => {
    const status = failureStatus(failure);
    const denied = status === 401 || status === 403;
    failedSeek = denied ? undefined : engine.pendingSeek();
    const wasToFollow = state.followsFilm && !state.authorization && !state.heldBack;
    // A sentence that was played alone would run on as the film.
    const wasWatched = wasToFollow || (engine.wantsPlayback() && state.lineEnd === undefined);
    const lineIsLost = isLostLine(failure) || !navigator.onLine;
    engine.silence();
    if (wasWatched && lineIsLost) playOnWithLine();
    if (!denied) return;
    positions.save();
    turns.cancel();
    dropEpisode({ keepSession: status === 403 });
    if (state.floating) options.onMiniClose?.();
  });
  signals.seekStarted.listen(() => {
    failedSeek = undefined;
    if (!state.awaitsLine) return;
    lineWait.clear();
    signals.status.announce(RECONNECTING);
  });
  signals.halted.listen(lineWait.clear);
  lifetime.add(lineWait.clear);
  lifetime.listen(video, 'loadedmetadata', () => (startAt = undefined));

  return { inspect, retry, disconnect };
};

export type EpisodeAccess = ReturnType<typeof createEpisodeAccess>;
