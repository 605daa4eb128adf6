// The dialog in which the film of a sentence runs without its sound, under the learner's own voice. It borrows the
// player's video.

import { partOf } from '../../core/elements';
import type { Dispose } from '../../core/lifetime';
import { elementFrom, html } from '../../core/markup';
import { openAppDialog } from '../../core/shell/dialogs';

interface PreviewOptions {
  video: HTMLMediaElement;
  sentence: string;
  /** Called whoever has closed the dialog. */
  onClose: () => unknown;
}

/** Disposing returns the video to its place. */
export const mountDubPreview = (host: HTMLElement, { video, sentence, onClose }: PreviewOptions): Dispose => {
  const { dialog, lifetime } = openAppDialog(
    html`
      <dialog class="v3-cue-dialog v3-private-preview" aria-label="我的原片配音预览">
        <header><h2>我的原片配音</h2><button type="button" aria-label="关闭配音预览">关闭</button></header>
        <div class="v3-private-picture"></div>
        <p lang="en">${sentence}</p>
        <small>正在播放本人录音；原视频仅用于本次预览，不会导出或公开。</small>
      </dialog>`,
    { host },
  );
  const place = elementFrom(html`<span hidden></span>`);
  video.replaceWith(place);
  partOf(dialog, '.v3-private-picture').appendChild(video);
  lifetime.listen(partOf(dialog, 'button'), 'click', lifetime.end);
  lifetime.add(() => place.replaceWith(video));
  lifetime.add(onClose);
  return lifetime.end;
};
