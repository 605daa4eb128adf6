// Continuous shadowing in the source player: the entry in its speaking panel, and the lending of its media element. All
// players share one engine. It does not score; takes are kept for replay and offered to the own recordings.

import { answerClicks } from '../../core/clicks';
import { showText } from '../../core/controls';
import { findAll, focusQuietly, partOf } from '../../core/elements';
import { lazy } from '../../core/values/lazy';
import { createLifetime, createSlot, type Lifetime } from '../../core/lifetime';
import { elementFrom, html } from '../../core/markup';
import { mediaPosition } from '../../core/media/media_elements';
import { cancellation, failureMessage, isCancelled } from '../../core/session/transport';
import { noteSourceHeard } from '../../source_player/playback_progress';
import type { ReadAlongEntry, ReadAlongHooks } from '../../source_player/speaking/read_along';
import { createContinuousReading, isSameCourse, START_FAILED } from './engine';
import { practiceCues, startPosition } from './practice_cues';
import { continuousCapability, needsTimingRepair, shadowingCourseOf } from './readiness';
import { ACCESS_REFUSED } from './run';
import type { ContinuousReadingAdapter } from './session';
import { NO_SCORE } from './wording';

/** A player whose media is lent to the engine. */
interface ContinuousReadingHost {
  /**
   * These are also the player's identity: `ownHost` compares this object, so a player must pass
   * the same one throughout its life.
   */
  hooks: ReadAlongHooks;
  /** Lasts from the start until the media is returned. */
  job: Lifetime;
  /** The start of the sentence that was practised last, where the player goes on. */
  returnTime: number;
  /**
   * A rate of 0 is stored as 1, so the player never goes on with a rate at which nothing moves.
   */
  returnRate: number;
  /** The button is disabled during the session, so the dialog cannot return the focus to it. */
  startButton: HTMLElement;
  /**
   * Kept here so that another player's `start` can end this loan. Without `restore`, the media is
   * given up and the original is not loaded again.
   */
  release: (options?: { restore: boolean }) => void;
}

/**
 * At most one player lends its media at a time. The adapter looks here at each call, because the
 * shared engine does not know which player it serves.
 */
let activeHost: ContinuousReadingHost | undefined;
/** The restoring of any player. A new start or another restore ends it. */
const restoreInProgress = createSlot();

/**
 * The host is remembered before the wait and compared after it. If another player has taken over
 * meanwhile, or access is gone, the result is a cancellation, which `tell` keeps silent. A missing
 * address for a host that is still wanted is a real error with a message.
 */
const recoverOriginal = async (signal: AbortSignal): Promise<string> => {
  const host = activeHost;
  const isWanted = () => host === activeHost && !signal.aborted && host?.hooks.canPlay();
  const address = isWanted() && (await host?.hooks.recoverOriginal({ signal }));
  if (!isWanted()) throw cancellation('跟读已取消');
  if (!address) throw new Error('未取得可用的原声地址，请返回播放器重试。');
  return address;
};

const returnToPlayer = () => activeHost?.release({ restore: true });

const playerAdapter: ContinuousReadingAdapter = {
  // `run.ts` asks for permission repeatedly during a session, so this must stay cheap and free of
  // side effects. Without a host the first comparison already refuses.
  canPractice: ({ video, course }) => {
    const hooks = activeHost?.hooks;
    if (hooks?.video !== video || !isSameCourse(shadowingCourseOf(hooks.course), course)) return false;
    return !needsTimingRepair(hooks.course) && hooks.canPlay();
  },
  // With scoring off, `keepTake` marks each audible take as unscored and does not queue it, so
  // `assess` merely rejects.
  canScore: () => false,
  assess: () => Promise.reject(new Error('本轮未启用连续跟读评分。')),
  // Called at each change of stage, not just for a new sentence. The source counts as heard once
  // recording begins, which in `practise` comes after the original has played to its end.
  onCueChange: (cue, { stage }) => {
    if (!activeHost) return;
    if (stage === 'recording') noteSourceHeard(activeHost.hooks.course);
    activeHost.returnTime = cue.start;
    activeHost.hooks.onCueChange(cue.cueIndex);
  },
  onRecorded: (cue, take) => activeHost?.hooks.onRecorded(cue.cueIndex, take),
  notify: (message) => activeHost?.hooks.notify(message),
  recoverOriginal: (_course, signal) => recoverOriginal(signal),
  restorePlayer: returnToPlayer,
  player: {
    exit: returnToPlayer,
    // The host is held in a constant because `release` empties `activeHost`. The single practice
    // takes over at once, so nothing is restored in between.
    practiseAlone: (cueIndex) => {
      const host = activeHost;
      host?.release();
      host?.hooks.onSinglePractice(cueIndex);
    },
  },
};

const sharedEngine = lazy(() => createContinuousReading(playerAdapter));

const entryView = () => html`
  <section class="v3-cr-entry" aria-label="连续跟读">
    <h2>连续跟读</h2>
    <p role="status" data-v3-cr-capability></p>
    <button type="button" class="v3-secondary" data-v3-cr-start="manual">手动跟读</button>
    <button type="button" class="v3-secondary" data-v3-cr-start="auto">自动跟读</button>
    <small>${NO_SCORE}</small>
  </section>`;

export const mountV3ContinuousReading = (root: Element, hooks: ReadAlongHooks): ReadAlongEntry => {
  const { video } = hooks;
  const lifetime = createLifetime();
  // Holds the same restore as `restoreInProgress`, but for this player alone. Its `release` can
  // thus end its own restore without touching that of another player.
  const ownRestore = createSlot();
  const entry = root.appendChild(elementFrom(entryView()));

  const readiness = () => continuousCapability(hooks.course, hooks.getCues());
  const ownHost = () => (activeHost?.hooks === hooks ? activeHost : undefined);

  const tell = (failure: unknown, fallback: string) => {
    if (!isCancelled(failure)) hooks.notify(failureMessage(failure, fallback));
  };

  // Doubles as a guard: if a lending player loses its readiness or its access, the session is
  // released. `release` empties `activeHost` before it calls back here, so the second pass finds
  // no host and just updates the text and the buttons.
  const refresh = () => {
    if (lifetime.ended) return;
    const { ready, reason, count, notice } = readiness();
    const active = ownHost() !== undefined;
    if (active && !(ready && hooks.canPlay())) return release();
    showText(partOf(entry, '[data-v3-cr-capability]'), reason || `${count} 句可练 · ${notice}。听一句，再读一句。`);
    for (const button of findAll<HTMLButtonElement>(entry, '[data-v3-cr-start]')) button.disabled = !ready || active;
  };

  // Both slots get the same `end`, so either can abort the restore. An aborted one reports
  // nothing, since something newer has replaced it.
  const restorePlayer = async ({ returnTime: time, returnRate: rate }: ContinuousReadingHost) => {
    const { signal, end } = createLifetime();
    restoreInProgress.hold(end);
    ownRestore.hold(end);
    try {
      await hooks.restorePlayer({ time, rate, signal });
    } catch (failure) {
      if (!signal.aborted) tell(failure, '请在播放器中重新载入原声。');
    }
  };

  const release = ({ restore = false } = {}) => {
    // Comes before the check for a host, because a restore can still be running after the host is
    // gone.
    ownRestore.clear();
    const host = ownHost();
    if (!host) return;
    // The job ends while `activeHost` is still set, so a call back from the engine during `unbind`
    // would still find its player. `refresh` follows once the host is gone: it enables the start
    // button, which could not take the focus before.
    host.job.end();
    activeHost = undefined;
    hooks.onOwnershipChange(false);
    refresh();
    if (!restore || lifetime.ended) return;
    focusQuietly(host.startButton);
    void restorePlayer(host);
  };

  const start = async (startButton: HTMLElement) => {
    if (ownHost()) return;
    const { reason, course, cues } = readiness();
    const refusal = reason || (!hooks.canPlay() && '请先在播放器中完成本期观看权限验证。');
    if (refusal) {
      hooks.notify(refusal);
      return refresh();
    }
    // The order matters: a running restore must not change the media under the new session, and a
    // previous player must let go before this one becomes the host.
    restoreInProgress.clear();
    activeHost?.release();

    const job = createLifetime();
    const returnTime = mediaPosition(video);
    const fit = practiceCues(cues);
    // `startPosition` counts in the list of fit cues, the engine wants the place in the source
    // list. If source cue 1 was dropped, position 1 becomes `cueIndex` 2.
    const startCueIndex = fit[startPosition(fit, returnTime, hooks.getStartCueIndex())]?.cueIndex;
    activeHost = { hooks, job, returnTime, returnRate: video.playbackRate || 1, startButton, release };
    hooks.onOwnershipChange(true);
    refresh();
    try {
      await hooks.prepare({ signal: job.signal });
      // A release during the wait has already cleaned up, so there is nothing left to do. Access
      // is checked again because it may have lapsed meanwhile.
      if (job.ended) return;
      if (!hooks.canPlay()) throw new Error(ACCESS_REFUSED);
      if (!sharedEngine().bind({ video, course, cues })) throw new Error('连续跟读条件已变化，请返回播放器重新载入。');
      // Added only after a successful `bind`, so a refused one is not unbound.
      job.add(sharedEngine().unbind);
      await sharedEngine().start(false, { manual: startButton.dataset.v3CrStart === 'manual', startCueIndex });
    } catch (failure) {
      if (job.ended) return;
      release({ restore: true });
      tell(failure, START_FAILED);
    }
  };

  answerClicks(entry, lifetime, { '[data-v3-cr-start]': start });
  lifetime.listen(window, 'hashchange pagehide', () => release());
  lifetime.add(() => {
    release();
    entry.remove();
  });
  refresh();

  return { refresh, cancel: () => release(), dispose: lifetime.end };
};
