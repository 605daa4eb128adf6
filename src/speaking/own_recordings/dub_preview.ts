// The dialog in which the muted film of a sentence runs under the learner's own voice. It borrows the player's video.

import { focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { elementFrom, html } from '../../core/markup';
import { showAppDialog } from '../../core/shell/messages';

interface PreviewOptions {
  video: HTMLMediaElement;
  sentence: string;
  /** The learner wants it closed. */
  onClose: () => void;
}

/** Disposing puts the video back where it stood. */
export const mountDubPreview = (host: HTMLElement, { video, sentence, onClose }: PreviewOptions): Dispose => {
  const lifetime = createLifetime();
  const opener = host.querySelector<HTMLElement>(':focus');
  const dialog = elementFrom<HTMLDialogElement>(html`
    <dialog class="v3-cue-dialog v3-private-preview" aria-label="我的原片配音预览">
      <header><h2>我的原片配音</h2><button type="button" aria-label="关闭配音预览">关闭</button></header>
      <div class="v3-private-picture"></div>
      <p lang="en">${sentence}</p>
      <small>正在播放本人录音；原视频仅用于本次预览，不会导出或公开。</small>
    </dialog>`);
  const place = elementFrom(html`<span hidden></span>`);

  lifetime.listen(partOf(dialog, 'button'), 'click', onClose);
  lifetime.listen(dialog, 'cancel close', (event) => {
    event.preventDefault();
    onClose();
  });
  lifetime.add(() => {
    place.replaceWith(video);
    dialog.close();
    dialog.remove();
    focusQuietly(opener);
  });

  host.appendChild(dialog);
  video.replaceWith(place);
  partOf(dialog, '.v3-private-picture').appendChild(video);
  showAppDialog(dialog);
  return lifetime.end;
};
