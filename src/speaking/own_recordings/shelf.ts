// The shelf of an episode's own recordings: keeping a take, hearing it alone or over the film, and deleting it.

import { answerClicks } from '../../core/clicks';
import { focusIsLost, focusQuietly, partOf } from '../../core/elements';
import type { OwnerMark } from '../../core/late_answers';
import { createLifetime, createSlot, type Lifetime } from '../../core/lifetime';
import { html, setMarkup, type Markup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { releaseMediaElement } from '../../core/media/media_elements';
import { failureMessage } from '../../core/session/transport';
import { difficultCueKey } from '../../player/cue_keys';
import { HAS_PICTURE, playMediaWithTimeout } from '../../player/media_waits';
import type { Cue } from '../../player/vtt';
import { mountDubPreview } from './dub_preview';
import { createPrivateWorkStore, privateWorkScope, type ListedWork, type OfferedTake } from './store';

interface ShelfOptions extends OwnerMark {
  course: { id: string };
  video: HTMLMediaElement;
  /** The recorder's take, if it belongs to the sentence that is being practised. */
  getTake: () => OfferedTake | null;
  /**
   * A function, not a list, so that each check compares a recording with the subtitles as they are
   * at that moment.
   */
  getRows: () => readonly Cue[];
  canPlay: () => boolean;
  /** Silences the player. */
  prepare: () => void;
  /** Resolves when the paused film stands at `start`, and will stop by itself at `end`. */
  prepareVideo: (work: { start: number; end: number }) => Promise<void>;
  cancelVideo: () => void;
}

const shelfView = (): Markup => html`
  <details class="v3-fold">
    <summary>我的配音作品 · 仅本机</summary>
    <p>主动保存后可保留自己的录音；同一句再次保存会替换旧录音。原视频不下载、不导出，仍需本期观看权限。</p>
    <div>
      <button type="button" class="v3-secondary" data-work-save>保存本句录音</button>
      <button type="button" class="v3-secondary" data-work-sequence disabled>连续回听</button>
      <button type="button" class="v3-secondary" data-work-stop hidden>停止回听</button>
    </div>
    <label class="v3-check">
      <input type="checkbox" data-work-collect><span>保留接下来的连续跟读录音（仅本期、本次）</span>
    </label>
    <p role="status" data-work-status></p>
    <div data-work-list></div>
  </details>`;

/**
 * The buttons carry the position in `works`, not the id, so a row is only valid for the list it
 * was drawn from. The film preview needs both a video element and a sentence that still exists in
 * the subtitles. A duration of 2340 ms is shown as 2.3.
 */
const workRow = (work: ListedWork, position: number, isCurrent: boolean, hasFilm: boolean): Markup => html`
  <article>
    <p lang="en">${work.en}</p>
    <small>${(work.durationMs / 1000).toFixed(1)} 秒${!isCurrent && ' · 字幕已更新，仅保留本人录音'}</small>
    <div>
      <button type="button" data-work-play="${position}">听录音</button>
      <button type="button" data-work-dub="${position}" ${!(hasFilm && isCurrent) && 'disabled'}>配原片预览</button>
      <button type="button" data-work-delete="${position}">删除录音</button>
    </div>
  </article>`;

/**
 * Ties the audio element and its object URL to one playback. When that ends, the element is
 * released before the URL it reads from is revoked.
 */
const voiceOf = (blob: Blob, playback: Lifetime): HTMLAudioElement => {
  const address = URL.createObjectURL(blob);
  const audio = new Audio(address);
  playback.add(() => {
    releaseMediaElement(audio);
    URL.revokeObjectURL(address);
  });
  return audio;
};

export const mountPrivateWorks = (host: HTMLElement, options: ShelfOptions) => {
  const { owner, learner, course, video } = options;
  const store = createPrivateWorkStore();
  const scope = privateWorkScope(owner, learner, course.id);
  const lifetime = createLifetime();
  // Holds the end of the playback under way; clearing it stops the voice and, for a preview,
  // closes the dialog and restores the film.
  const playing = createSlot();
  // The list as it was last drawn. Positions on the buttons and in a sequence point into it.
  let works: ListedWork[] = [];
  /** A recording is being saved or deleted. Afterwards the places in the list may differ. */
  let busy = false;

  host.classList.add('v3-private-works');
  setMarkup(host, shelfView());
  const part = <Part extends HTMLElement = HTMLButtonElement>(name: string) =>
    partOf<Part>(host, `[data-work-${name}]`);

  // Answers can arrive after the shelf has been disposed of; they are dropped here.
  const showStatus = (text: string) => {
    if (!lifetime.ended) part('status').textContent = text;
  };
  const reasonOf = (failure: unknown) => failureMessage(failure, '请点击后重试回听。');
  const showFailure = (failure: unknown) => showStatus(reasonOf(failure));
  const stopWith = (text: string) => {
    // Asked before the button is hidden, since a hidden element loses the focus and the answer
    // would then be no. The focus moves on to the sequence button.
    const stopHadFocus = part('stop').matches(':focus');
    playing.clear();
    part('stop').hidden = true;
    showStatus(text);
    if (stopHadFocus) focusQuietly(part('sequence'));
  };
  const currentKeys = () => new Set(options.getRows().map(difficultCueKey));

  const redraw = async () => {
    const listed = await store.list(scope);
    if (lifetime.ended) return;
    works = listed;
    // The keys are only computed when there are works to compare. A recording is current if its
    // key equals that of a present row; otherwise it can still be heard, but not over the film.
    const current = works.length > 0 && currentKeys();
    const isCurrent = (work: ListedWork) => current && current.has(difficultCueKey(work));
    // Updates in place, so that a button keeps the focus even if a recording above it has gone.
    updateMarkup(
      part('list'),
      works.map((work, position) => workRow(work, position, isCurrent(work), video.matches('video'))),
    );
    part('sequence').disabled = works.length === 0;
    showStatus(
      works.length > 0
        ? `本期 ${works.length} 句 · 只保存在此设备，不会自动上传或公开。`
        : '还没有保存的作品。录好一句后，可点「保存本句录音」。',
    );
  };

  // Failures of the write and of the redraw both end in the status line instead of being thrown,
  // so exclusively gets to enable the save button again.
  const change = async (write: () => Promise<void>) => {
    try {
      await write();
      if (!lifetime.ended) await redraw();
    } catch (failure) {
      showFailure(failure);
    }
  };

  // Without an owner nothing is written.
  const save = async (take: OfferedTake) => {
    if (!lifetime.ended && owner) await change(() => store.save(scope, take));
  };

  // Failures are thrown for `play` to show. The film is prepared and started here before `play`
  // creates the voice, so the voice does not run ahead of a film that is still loading.
  const startFilm = async (work: ListedWork, playback: Lifetime) => {
    if (!currentKeys().has(difficultCueKey(work)) || !options.canPlay()) {
      throw new Error('请先取得本期播放权限，再预览配音。');
    }
    const wasMuted = video.muted;
    video.muted = true;
    // Registered before the wait below, so that a stop during preparation also cancels the film
    // and gives the player back its earlier mute setting.
    playback.add(() => {
      options.cancelVideo();
      video.pause();
      video.muted = wasMuted;
    });
    await options.prepareVideo(work);
    // Stopped during the wait: this is no error, and `play` makes the same check after the return.
    if (playback.ended) return;
    // canPlay is asked a second time because the permission may have changed while the film was
    // being prepared.
    if (video.error || video.readyState < HAS_PICTURE || !options.canPlay()) throw new Error('原片未能就绪，请重试。');
    // The dialog reports its closing whoever caused it. Once the playback has ended there is
    // nothing left to stop, and the text already chosen for the status line must stay.
    const onClose = () => playback.ended || stopWith('已停止回听。');
    playback.add(mountDubPreview(host, { video, sentence: work.en, onClose }));
    await playMediaWithTimeout(video);
  };

  // Plays one recording by its position. Earlier playback is ended and the player silenced first,
  // so two sounds do not overlap. A position without a work, such as 0 in an empty list, only
  // hides the stop button. After each wait the playback's own lifetime is checked, since a stop or
  // another click may have ended it meanwhile.
  const play = async (position: number, manner: 'alone' | 'dub' | 'in-a-row' = 'alone'): Promise<void> => {
    playing.clear();
    options.prepare();
    const work = works[position];
    part('stop').hidden = !work;
    if (!work) return;
    const playback = createLifetime();
    playing.hold(playback.end);
    showStatus(manner === 'dub' ? '正在准备本句原片…' : '正在打开本机录音…');
    try {
      // The listed works hold no audio, so it is fetched now.
      const kept = await store.get(scope, work.id);
      if (playback.ended) return;
      if (!kept) {
        // The recording was deleted on another page, so the list is drawn again without it.
        await redraw();
        // Thrown after the redraw, because redraw writes its own status text, which this message
        // then replaces. It also ends a sequence at this point.
        throw new Error('这句录音已删除，请重新录制。');
      }
      if (manner === 'dub') await startFilm(work, playback);
      if (playback.ended) return;
      const voice = voiceOf(kept.blob, playback);
      playback.listen(voice, 'error', () => stopWith('录音无法回放，请重新录制；其他作品仍然保留。'));
      // With three works, a sequence started at 0 goes on to 1 and 2; there 2 + 1 is not below 3,
      // so it finishes. The next call of `play` releases the voice that has just ended.
      playback.listen(voice, 'ended', () => {
        if (manner === 'in-a-row' && position + 1 < works.length) void play(position + 1, manner);
        else stopWith('回听完成。可以保留作品，也可以重新跟读这句。');
      });
      window.__qlwAudioRuntime?.preparePlayback();
      await voice.play();
      if (!playback.ended)
        showStatus(`${manner === 'dub' ? '正在预览配音' : '正在回听'} · ${position + 1} / ${works.length}`);
    } catch (failure) {
      // Stopping can itself make a pending wait fail. Such a failure belongs to a playback that is
      // over and is not shown.
      if (!playback.ended) stopWith(reasonOf(failure));
    }
  };

  // Runs one write with the shelf's buttons inactive. The focused element is noted first, because
  // disabling the save button can take the focus away. If that element has left the page, as a
  // deleted row does, the save button receives the focus.
  const exclusively = async (work: () => Promise<void>) => {
    const focused = host.querySelector<HTMLElement>(':focus');
    busy = part('save').disabled = true;
    await work();
    busy = part('save').disabled = false;
    // The focused button was disabled meanwhile, or has gone with its recording.
    if (focused && focusIsLost()) focusQuietly(focused.isConnected ? focused : part('save'));
  };

  const saveCurrentTake = async () => {
    const take = options.getTake();
    if (take) await exclusively(() => save(take));
    else showStatus('请先录制当前句，再保存。');
  };

  // The position may point to no work, hence the check. Playback is stopped only after the learner
  // has confirmed and before the recording is deleted.
  const remove = async (work: ListedWork | undefined) => {
    if (!work || !confirm('删除这句仅保存在本机的录音？无法恢复，评分和学习记录不受影响。')) return;
    stop();
    await exclusively(() => change(() => store.remove(scope, work.id)));
  };

  /** Another sound has taken over, so the status line must no longer say that a recording plays. */
  const stop = () => {
    // If nothing plays, the status line keeps its text, for example a failure message.
    if (playing.filled) stopWith('已停止回听。');
  };
  const refresh = () => void redraw().catch(showFailure);

  // Clicks are ignored while `busy`, because a write can shift the positions and a button would
  // then name another recording.
  answerClicks(host, lifetime, {
    '[data-work-stop]': () => busy || stop(),
    '[data-work-play]': ({ dataset }) => busy || play(Number(dataset.workPlay)),
    '[data-work-dub]': ({ dataset }) => busy || play(Number(dataset.workDub), 'dub'),
    '[data-work-sequence]': () => busy || play(0, 'in-a-row'),
    '[data-work-save]': () => busy || saveCurrentTake(),
    '[data-work-delete]': ({ dataset }) => busy || remove(works[Number(dataset.workDelete)]),
  });
  // Playback ends on either of these window events, and also when the page is hidden.
  lifetime.listen(window, 'qlw:media-interrupted bcn:foreground-audio', stop);
  lifetime.listen(document, 'visibilitychange', () => document.hidden && stop());
  lifetime.add(playing.clear);
  lifetime.add(() => void store.close());
  refresh();

  return {
    stop,
    refresh,
    /** Offers a take of a read-along. It is only kept if the learner has asked for that. */
    recorded: (take: OfferedTake) => {
      // The checkbox itself is the only memory of the wish, so a newly mounted shelf starts
      // without collecting.
      if (part<HTMLInputElement>('collect').checked) void save(take);
    },
    dispose: lifetime.end,
  };
};
