// The tour's layer over the page. It sends the app to each step's screen, points at a control there, and steps aside
// while the learner tries it. It stores nothing and asks the server nothing.

import { answerClicks, onFirstTap } from '../../core/clicks';
import { showText } from '../../core/controls';
import { closestTo, findAll, focusQuietly, partOf } from '../../core/elements';
import { createLifetime, createSlot, nextFrame, type Dispose } from '../../core/lifetime';
import { elementFrom } from '../../core/markup';
import { coverPage, uncoverPage } from '../../core/routing/covers';
import { routeHash } from '../../core/routing/routes';
import { trapModalFocus } from '../../core/shell/focus';
import { showToast } from '../../core/shell/toast';
import { stopReader } from '../../player/learn/media/speech_reader';
import { pauseBedtime } from '../../source_player/bedtime/host';
import { stopEnglishAudio } from '../../words/speech';
import { answerLostPicture } from './install_guide';
import { createNarration } from './narration';
import { overlayMarkup, panels, showStep, type GuideMode, type TourClient } from './overlay_view';
import { createSpotlight, findTarget } from './spotlight';
import { PROFILE_FORM, type TourStep } from './steps';
import { mountWelcomeFilm } from './welcome_film';

const PROFILE_FIRST_HINT = '这一页要先填好学习者资料才会打开。可以点「我来操作」现在填，也可以看完引导再填。';

export interface Destination {
  view: string;
  id?: string;
}

export interface GuideOptions {
  /** The first step is the install card. */
  steps: readonly TourStep[];
  /** Where the targets are. */
  root: HTMLElement;
  route: () => string;
  navigate: (view: string, id?: string) => void;
  locate: (route: string) => Destination | Promise<Destination>;
  platform: TourClient;
  /** Called however the learner has left the tour. The caller closes the guide. */
  finish: () => void;
  /** Begins with the directory in place of the film. */
  fromHelp?: boolean;
}

export interface Guide {
  close: Dispose;
  refresh: () => void;
}

/** What was done for the current step. */
interface Visit {
  destination?: Destination;
  marked?: HTMLElement;
  /** The triggers of the preparations that are done. */
  prepared: Set<string>;
}

const sayThatNobodyReads = (): void => showToast('这台设备没有中文语音，请看文字讲解。');

const currentLocation = (): string => location.hash.slice(1) || 'home';

/** Hides the app from the keyboard and from screen readers, and restores it exactly. */
const shutOff = (root: HTMLElement): Dispose => {
  const restorers = Object.entries({ inert: '', 'aria-hidden': 'true' }).map(([name, value]) => {
    const before = root.getAttribute(name);
    root.setAttribute(name, value);
    return () => (before === null ? root.removeAttribute(name) : root.setAttribute(name, before));
  });
  return () => restorers.forEach((restore) => restore());
};

export const mountGuide = (options: GuideOptions): Guide => {
  const { steps, root, route, navigate, locate, platform, finish, fromHelp } = options;
  const lifetime = createLifetime();
  const focusedBefore = document.activeElement;
  const overlay = document.body.appendChild(elementFrom(overlayMarkup(platform, steps)));
  const part = (selector: string) => partOf(overlay, selector);
  const spotlight = createSpotlight(overlay);
  const { playVoice, stopVoice } = createNarration();
  const [film, shutRoot, frame] = [createSlot(), createSlot(), createSlot()];
  let mode: GuideMode = 'intro';
  /** -1 before the first step. */
  let index = -1;
  let visit: Visit = { prepared: new Set() };
  let lastVoiced = '';
  /** The last step could not be read aloud. */
  let isSilent = false;

  const prepare = () => {
    for (const { trigger, when } of steps[index]!.prepare) {
      if (visit.prepared.has(trigger)) continue;
      const opener = findTarget(root, [when]) ? null : findTarget(root, [trigger]);
      if (opener !== undefined) visit.prepared.add(trigger);
      if (!opener) continue;
      opener.click();
      schedule();
    }
  };

  const layout = () => {
    frame.clear();
    if (mode !== 'step') return;
    const { targets, text, hint, unavailable = text } = steps[index]!;
    const { destination: { view, id } = {}, marked } = visit;
    const hasArrived = view === route() && routeHash(view, id) === currentLocation();
    if (hasArrived) prepare();
    const target = hasArrived ? findTarget(root, targets) : undefined;
    showText(part('#first-login-copy'), target ? text : unavailable);
    showText(part('[data-guide-hint]'), target && findTarget(root, [PROFILE_FORM]) ? PROFILE_FIRST_HINT : hint);
    spotlight.pointAt(target, target !== marked);
    if (target !== marked) watchHolders(target);
    visit.marked = target;
  };

  const schedule = () => {
    if (mode === 'step' && !frame.filled && !lifetime.ended) frame.hold(nextFrame(layout));
  };

  // A page settles some frames after the phone was turned, and moves the target without a scroll.
  const holders = new ResizeObserver(schedule);
  const watchHolders = (target?: HTMLElement) => {
    holders.disconnect();
    for (let holder = target?.parentElement; holder; holder = holder.parentElement) holders.observe(holder);
  };

  // Holds a playing film, which would talk over the tour and scroll the targets away.
  const holdPlayback = () => {
    if (mode !== 'practice') for (const media of findAll<HTMLMediaElement>(root, 'video, audio')) media.pause();
  };

  // Bedtime listening and the machine voices sound from outside the root.
  const silencePage = () => {
    shutRoot.hold(shutOff(root));
    void pauseBedtime();
    stopEnglishAudio();
    stopReader();
  };

  const display = (next: GuideMode) => {
    mode = next;
    overlay.dataset.step = mode === 'step' || mode === 'practice' ? steps[index]!.id : mode;
    for (const [name, panel] of Object.entries(panels)) part(panel).hidden = name !== mode;
    overlay.classList.toggle('is-practice', mode === 'practice');
    spotlight.hide();
    if (mode === 'practice') {
      shutRoot.clear();
      uncoverPage();
    } else {
      if (!shutRoot.filled) silencePage();
      coverPage(overlay, { isOpen: () => mode !== 'practice' && !lifetime.ended, close: stepBack, outlastsPage: true });
    }
    holdPlayback();
  };

  const showVoiceButton = () => (part('[data-guide-audio]').hidden = index === 0 || isSilent);

  const narrate = (onSilence = () => {}) =>
    playVoice(steps[index]!, (heard) => {
      isSilent = !heard;
      showVoiceButton();
      if (isSilent) onSilence();
    });

  const jump = async (to: number, { interactive = false } = {}) => {
    if (to !== index && steps[index]?.id === 'captions') {
      findTarget(root, ['.v3-player-settings[open] [data-caption-close]'])?.click();
    }
    const step = steps[(index = to)]!;
    const thisVisit: Visit = (visit = { prepared: new Set() });
    display('step');
    showStep(overlay, steps, index);
    showVoiceButton();
    focusQuietly(part('[data-guide-next]'));
    schedule();
    if (index > 0 && step.id !== lastVoiced) {
      lastVoiced = step.id;
      if (interactive) narrate();
      else stopVoice();
    }

    const destination = await (async () => locate(step.route))().catch((): Destination => ({ view: route() }));
    if (lifetime.ended || visit !== thisVisit || mode !== 'step') return;
    visit.destination = destination;
    const { view, id } = destination;
    if (currentLocation() !== routeHash(view, id)) navigate(view, id);
    schedule();
  };

  const advance = () => (index === steps.length - 1 ? finish() : void jump(index + 1, { interactive: true }));

  const leaveFilm = () => {
    film.clear();
    void jump(0);
  };

  /**
   * The phone's "back". Only on the first card does it leave the tour, because a new learner is shown the tour just
   * once.
   */
  const stepBack = () => {
    if (mode === 'intro') leaveFilm();
    else if (mode === 'android') void jump(0);
    else if (mode === 'directory' && index >= 0) void jump(index);
    else if (mode === 'step' && index > 0) void jump(index - 1, { interactive: true });
    else finish();
  };

  const openPage = (page: 'directory' | 'android') => {
    stopVoice();
    display(page);
    part(panels[page]).scrollTop = 0;
    focusQuietly(part(`${panels[page]} button`));
  };

  /** Keeps the bar away from the control that the learner is to try. */
  const liftAboveBar = (target: HTMLElement) => {
    const { top, bottom } = target.getBoundingClientRect();
    const covered = bottom - part(panels.practice).getBoundingClientRect().top;
    if (covered > 0 && covered < top) target.scrollIntoView({ block: 'center', behavior: 'instant' });
  };

  const beginPractice = () => {
    stopVoice();
    display('practice');
    if (visit.marked) liftAboveBar(visit.marked);
    // The target gets the focus. If it has gone or is no control, the button keeps it.
    for (const stop of [part('[data-guide-resume]'), visit.marked]) focusQuietly(stop);
  };

  const answerKey = (event: KeyboardEvent) => {
    // A dialog that the learner has opened lies over the tour, and has to be closed first.
    if (mode === 'practice' && document.querySelector('dialog[open][aria-modal], .support-overlay')) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      if (mode === 'practice') void jump(index);
      else finish();
    } else if (mode !== 'practice') {
      trapModalFocus(event, panels[mode]);
    }
  };

  const pauseMedia = () => (mode === 'intro' ? partOf<HTMLVideoElement>(overlay, 'video').pause() : stopVoice());

  // The page would take the click for one beside an open popup, and close that.
  lifetime.listen(overlay, 'click', (event) => {
    if (!closestTo(event, '[data-guide-play], [data-guide-skip]')) event.stopPropagation();
  });
  answerClicks(overlay, lifetime, {
    '[data-guide-topic]': ({ dataset }) =>
      jump(
        steps.findIndex(({ topic }) => topic === dataset.guideTopic),
        { interactive: true },
      ),
    '[data-guide-menu-close], [data-guide-resume]': () => jump(index < 0 ? 1 : index),
    '[data-guide-install-entry], [data-guide-android-back]': () => jump(0),
    '[data-guide-exit]': finish,
    '[data-guide-next], [data-guide-practice-next]': onFirstTap(advance),
    '[data-guide-audio]': () => narrate(sayThatNobodyReads),
    '[data-guide-menu]': () => openPage('directory'),
    '[data-guide-android]': () => openPage('android'),
    '[data-guide-try]': beginPractice,
    '[data-guide-back]': stepBack,
  });
  lifetime.listen(overlay, 'error', answerLostPicture, { capture: true });
  lifetime.listen(document, 'keydown', answerKey, { capture: true });
  lifetime.listen(window, 'scroll hashchange', schedule, { capture: true, passive: true });
  // After a phone was turned the target lies elsewhere, and the card may lie below the screen.
  lifetime.listen(window, 'resize', () => {
    visit.marked = undefined;
    schedule();
  });
  lifetime.listen(window, 'qlw:native-pause pagehide', pauseMedia);
  lifetime.listen(document, 'visibilitychange', () => document.hidden && pauseMedia());
  lifetime.listen(root, 'playing', holdPlayback, { capture: true });
  const changes = new MutationObserver(schedule);
  changes.observe(root, { childList: true, subtree: true });

  lifetime.add(() => {
    changes.disconnect();
    holders.disconnect();
    stopVoice();
    for (const slot of [film, frame, shutRoot]) slot.clear();
    overlay.remove();
    uncoverPage();
    const focusable = focusedBefore instanceof HTMLElement && focusedBefore.isConnected;
    focusQuietly(focusable ? focusedBefore : visit.marked);
  });

  if (fromHelp) {
    openPage('directory');
  } else {
    display('intro');
    film.hold(mountWelcomeFilm(part(panels.intro), leaveFilm));
  }
  return { close: lifetime.end, refresh: schedule };
};
