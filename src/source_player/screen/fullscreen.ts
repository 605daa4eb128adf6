// Shows picture, text and dock alone on the screen: through the platform where that works, and otherwise by filling the
// page.

import { answerClicks } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { closestTo, partOf } from '../../core/elements';
import { createTurns } from '../../core/late_answers';
import { html, type Markup } from '../../core/markup';
import { coverPage, uncoverPage } from '../../core/routing/covers';
import { catButtonClass, catButtonContent } from '../../core/shell/control_icons';
import {
  enterPlatformFullscreen,
  FULLSCREEN_CHANGES,
  fullscreenElement,
  leavePlatformFullscreen,
} from '../../player/controls/platform_fullscreen';
import type { Player } from '../player_record';
import { wordReturnButton } from '../words/word_practice';
import type { ReadingFollow } from './reading_follow';

/** Pixels. */
const TALLEST_CAPTION = 128;

interface Size {
  width: number;
  height: number;
}

export const fullscreenBar = (): Markup => html`
  <div class="v3-fullscreen-topbar">
    ${wordReturnButton()}
    <button type="button" class="${catButtonClass()}" data-fullscreen-exit aria-label="退出全屏">
      ${catButtonContent('restore', '退出全屏', '‹ 退出全屏')}
    </button>
    <button type="button" data-transcript-toggle aria-label="跟随文稿" aria-pressed="true">收起文稿</button>
  </div>`;

/** The height for the picture and a caption below it. The transcript gets the rest. */
export const fullVideoHeight = (screen: Size, picture: Size, captionHeight: number): number => {
  const ratio = picture.width > 0 && picture.height > 0 ? picture.height / picture.width : 9 / 16;
  // The caption gets at most 128 pixels or a fifth of the screen: on a screen 300 high, that is
  // 60.
  const captionRoom = Math.min(captionHeight, TALLEST_CAPTION, screen.height * 0.2);
  // With a caption the limit is 65% of the height, without one 55%. A 16:9 picture on 1200 × 600
  // with a caption of 50 would need 725 and gets 390.
  return Math.round(Math.min(screen.width * ratio + captionRoom, screen.height * (captionRoom > 0 ? 0.65 : 0.55)));
};

const tellHost = (active: boolean): void => {
  try {
    window.BcnPlayerChrome?.setFullscreen(active);
  } catch {
    // The host then keeps its bars, but the page is filled all the same.
  }
};

/**
 * Here the platform's fullscreen is not even tried, and `enter` goes straight to filling the page.
 */
const isOwnWebView = (): boolean => navigator.userAgent.includes('QuillonApp');

export const mountFullscreen = (player: Player, follow: ReadingFollow, onChange: () => void) => {
  const { root, video, signals, lifetime } = player;
  const study = partOf(root, '[data-source-study]');
  const dockButton = partOf(study, '[data-source-fullscreen]');
  const { body } = document;
  const attempts = createTurns();
  // `inline` says that the page is filled without the platform, `applied` what was last drawn. The
  // platform's own state is not copied but read from the document.
  let inline = false;
  let applied = false;
  let platformLeft = Promise.resolve();
  const before = { overflow: '', transcriptVisible: true, scrollX: 0, scrollY: 0 };

  const holdsPlatformScreen = () => fullscreenElement() === study;

  const fit = () => {
    const screen = { width: study.clientWidth, height: study.clientHeight };
    // A section without a size is not laid out, so the last height stays.
    if (!applied || screen.width === 0 || screen.height === 0) return;
    const below = root.dataset.captionPlacement === 'below';
    const captionHeight = below ? partOf(study, '[data-source-current-caption]').scrollHeight : 0;
    const height = fullVideoHeight(screen, { width: video.videoWidth, height: video.videoHeight }, captionHeight);
    root.style.setProperty('--v3-full-video-height', `${height}px`);
  };

  const mark = (active: boolean) => {
    const label = active ? '退出全屏' : '全屏';
    body.classList.toggle('v3-player-fullscreen', active);
    study.classList.toggle('is-study-fullscreen', active);
    showAttribute(dockButton, 'aria-label', label);
    showText(partOf(dockButton, 'span'), label);
  };

  const apply = (active: boolean) => {
    // `setInline` and the platform's change event can both report the same state. Without this
    // check, a second entry would overwrite the remembered transcript visibility.
    if (active === applied) return;
    applied = active;
    if (!video.paused) follow.resume();
    // The reading place has to be taken before `mark` changes the classes and moves the rows.
    follow.captureAnchor();
    if (active) before.transcriptVisible = follow.isVisible();
    else follow.setVisible(before.transcriptVisible);
    mark(active);
    if (!active) window.scrollTo(before.scrollX, before.scrollY);
    fit();
    tellHost(active);
    onChange();
    signals.layoutChanged.announce();
  };

  const setInline = (on: boolean) => {
    if (on === inline) return;
    inline = on;
    if (on) before.overflow = body.style.overflow;
    body.style.overflow = on ? 'hidden' : before.overflow;
    // When the platform takes over from the filled page, `inline` ends but the player stays in
    // fullscreen, so `apply` gets true.
    apply(on || holdsPlatformScreen());
    if (on) coverPage(study, { isOpen: () => inline, close: () => setInline(false) });
    else uncoverPage();
  };

  const leave = () => {
    // Cancelled first, so that a platform refusal that arrives later does not fill the page after
    // the learner has left.
    attempts.cancel();
    setInline(false);
    if (holdsPlatformScreen()) platformLeft = leavePlatformFullscreen();
  };

  const enter = async () => {
    // Read before the request, since fullscreen may move the page; `apply` scrolls back to this
    // place.
    Object.assign(before, { scrollX, scrollY });
    const stillWanted = attempts.take();
    const isGranted = !isOwnWebView() && (await enterPlatformFullscreen(study));
    // Nothing is done when the platform agrees, because its change event calls `apply`.
    if (!isGranted && stillWanted()) setInline(true);
  };

  const toggle = () => {
    // The platform announces its fullscreen when the rows have already moved.
    follow.captureAnchor();
    if (applied) leave();
    else void enter();
  };

  answerClicks(study, lifetime, { '[data-source-fullscreen], [data-fullscreen-exit]': toggle });
  lifetime.listen(document, FULLSCREEN_CHANGES, () => {
    if (holdsPlatformScreen()) setInline(false);
    apply(inline || holdsPlatformScreen());
  });
  lifetime.listen(window, 'bcn:exit-study', () => setInline(false));
  lifetime.listen(document, 'keydown', (event: KeyboardEvent) => {
    // A prevented Escape has already served another control, such as the open speed menu.
    if (event.key === 'Escape' && !event.defaultPrevented && !closestTo(event, 'dialog[open]')) setInline(false);
  });
  // The notice with its retry button lies outside the section that fills the screen.
  signals.failed.listen(leave);
  // Leaving the platform's screen only starts here, and its change event may come when the
  // listener has gone. So the classes and the host are reset directly.
  lifetime.add(() => {
    leave();
    mark(false);
    tellHost(false);
  });

  return { toggle, leave, fit, hasLeft: () => platformLeft };
};
