// The film with which the tour begins. Its second button leads on at any time.

import { answerClicks } from '../../core/clicks';
import { focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Dispose, type Lifetime } from '../../core/lifetime';
import { releaseMediaElement } from '../../core/media/media_elements';
import { asRecord } from '../../core/values/outside';
import { firstLoginTourIntroAssets } from './addresses';

declare global {
  interface Window {
    /** The film as Base64 text and the address of its poster, when the page carries them. */
    BcnFirstLoginTourIntro?: { video: string; poster?: string };
  }
}

const filmAddress = (lifetime: Lifetime): string => {
  const carried = window.BcnFirstLoginTourIntro;
  if (!carried) return firstLoginTourIntroAssets.video;
  const bytes = Uint8Array.from(atob(carried.video), (sign) => sign.charCodeAt(0));
  const address = URL.createObjectURL(new Blob([bytes], { type: 'video/mp4' }));
  lifetime.add(() => URL.revokeObjectURL(address));
  return address;
};

export const mountWelcomeFilm = (panel: HTMLElement, onDone: () => void): Dispose => {
  const lifetime = createLifetime();
  const video = partOf<HTMLVideoElement>(panel, 'video');
  const playButton = partOf(panel, '[data-guide-play]');
  const skipButton = partOf(panel, '[data-guide-skip]');

  const reportFailure = () => {
    playButton.hidden = true;
    skipButton.textContent = '查看下载与安装说明';
    Object.assign(partOf(panel, '[role="status"]'), {
      hidden: false,
      textContent: '视频暂时无法播放，可以继续查看安装说明。',
    });
  };

  // Playing may also be refused until the learner taps. The film then waits for a tap on its button.
  const play = () =>
    video.play().catch((refusal: unknown) => {
      if (!lifetime.ended && asRecord(refusal).name === 'NotSupportedError') reportFailure();
    });

  lifetime.listen(video, 'play', () => (playButton.textContent = '暂停视频'));
  lifetime.listen(video, 'pause', () => (playButton.textContent = video.currentTime > 0 ? '继续播放' : '播放介绍'));
  lifetime.listen(video, 'error', reportFailure);
  lifetime.listen(video, 'ended', onDone);
  answerClicks(panel, lifetime, {
    '[data-guide-play]': () => (video.paused ? play() : video.pause()),
    '[data-guide-skip]': onDone,
  });
  lifetime.add(() => releaseMediaElement(video));

  video.poster = window.BcnFirstLoginTourIntro?.poster ?? firstLoginTourIntroAssets.poster;
  video.src = filmAddress(lifetime);
  focusQuietly(skipButton);
  void play();
  return lifetime.end;
};
