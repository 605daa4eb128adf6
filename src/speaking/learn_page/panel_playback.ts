// What sounds in the sentence panel: the sentence's original or the learner's take, and never both.

import { createLifetime, createSlot, type Lifetime } from '../../core/lifetime';
import { state } from '../../core/state';
import { cueRange, playExcerpt, type ExcerptPhase } from '../../player/excerpt';
import { getCurrentCues } from '../../player/learn/cues';
import { learningVideo } from '../../player/learn/shown_page';
import { pauseEpisode } from '../../player/learn/media/pausing';
import { stopReader } from '../../player/learn/media/speech_reader';
import { stopLessonRange } from '../../study/lesson/excerpt';
import { setPronunciationPlayback, showExcerptProgress, showPanelError } from './panel_drawing';

const originalLabels: Record<ExcerptPhase, string> = {
  loading: '正在加载本段原声…',
  playing: '正在播放原声',
  ended: '原声播放结束',
  cancelled: '原声已停止',
  error: '原声未能播放',
};

/**
 * Holds the end of the one playback that may sound. Clearing it stops that playback.
 */
const sounding = createSlot();

/**
 * The playback ends before the label is emptied, so the empty label is what remains.
 */
export const stopPronunciationSourcePlayback = (): void => {
  sounding.clear();
  setPronunciationPlayback('');
};

export const silencePage = (): void => {
  stopLessonRange();
  stopPronunciationSourcePlayback();
  stopReader();
  pauseEpisode();
};

/** The lifetime ends when this playback is stopped or replaced. */
const beginPlayback = (): Lifetime => {
  // The silence comes first: it clears the slot, and would end the new lifetime at once if that
  // were held already.
  silencePage();
  const lifetime = createLifetime();
  sounding.hold(lifetime.end);
  // Removes the error of an earlier attempt.
  showPanelError('');
  return lifetime;
};

/** Says whether the original has played to its end. */
export const playOriginal = async (): Promise<boolean> => {
  const lifetime = beginPlayback();
  const excerpt = playExcerpt(learningVideo(), cueRange(getCurrentCues()[state.pronunciationCueIndex]), {
    onState: (phase, error) => {
      // A playback that was stopped or replaced may still report a phase, which must not overwrite
      // the label of its successor.
      if (lifetime.ended) return;
      // Loading counts as active too, so the learner can stop an original that has not begun to
      // sound. The label is set before the error redraws the panel.
      setPronunciationPlayback(originalLabels[phase], phase === 'loading' || phase === 'playing');
      if (error) showPanelError(error);
    },
    onProgress: showExcerptProgress,
  });
  lifetime.add(excerpt.stop);
  // Both checks are needed: the excerpt may finish and still be replaced before this line goes on.
  return (await excerpt.done) === 'ended' && !lifetime.ended;
};

export const playTake = async (audio: HTMLAudioElement): Promise<void> => {
  const lifetime = beginPlayback();
  // Serves both the error event and a rejected play(). Stopping the take pauses the audio, which
  // makes a pending play() reject, and the check keeps that from being shown as a failure.
  const fail = () => {
    if (lifetime.ended) return;
    setPronunciationPlayback('录音暂未播放');
    showPanelError('录音未能播放，请再次点击“我的录音”；如仍失败，请重新录制。');
  };
  lifetime.add(() => audio.pause());
  lifetime.listen(audio, 'ended', () => setPronunciationPlayback('我的录音播放结束'));
  lifetime.listen(audio, 'error', fail);
  // The same audio element may be played again, so it is set back to the start each time.
  audio.currentTime = 0;
  setPronunciationPlayback('正在播放我的录音', true);
  window.__qlwAudioRuntime?.preparePlayback();
  // Waits only until playing has begun or failed. The end of the take arrives later, through the
  // listener above.
  await audio.play().catch(fail);
};
