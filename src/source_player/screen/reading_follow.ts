// The transcript follows the film, steps aside while the learner reads elsewhere, and comes back a little later.
// It also keeps the learner's place in the text when it is put away or the screen changes its shape.

import { answerClicks } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { createSlot } from '../../core/lifetime';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player } from '../player_record';
import type { Preferences } from '../preferences';
import { watchReadingGestures } from './reading_gestures';

const RESUME_DELAY = 3000;
/** Pixels. A row of which less than this shows is not the one being read. */
const SLIVER = 2;

/** The row at the top of the reading area. Its offset is negative when it is partly scrolled out. */
interface ReadingAnchor {
  index: number;
  offset: number;
  height: number;
}

/** The scrolling of the rows. In fullscreen the whole pane scrolls, otherwise the list in it. */
const createReadingArea = (study: HTMLElement, pane: HTMLElement, list: HTMLElement) => {
  const host = () => (study.classList.contains('is-study-fullscreen') ? pane : list);

  const contentTop = () => {
    const scroller = host();
    const padding = parseFloat(getComputedStyle(scroller).paddingTop) || 0;
    return scroller.getBoundingClientRect().top + scroller.clientTop + padding;
  };

  const scrollRowTo = (row: Element, offset: number, behavior: ScrollBehavior) =>
    host().scrollTo({ top: host().scrollTop + row.getBoundingClientRect().top - contentTop() - offset, behavior });

  return {
    /** False while the list is put away, another panel is shown, or the player floats. */
    isLaidOut: () => list.offsetHeight > 0 && host().clientHeight > 0,
    /** Leaves so much room after the last row that it can reach the top too. */
    sizeTail: () => {
      const lastHeight = list.lastElementChild?.getBoundingClientRect().height ?? 0;
      const tail = `${Math.max(0, Math.ceil(host().clientHeight - lastHeight))}px`;
      if (list.style.getPropertyValue('--v3-follow-tail') !== tail) list.style.setProperty('--v3-follow-tail', tail);
    },
    bringToTop: (index: number) => {
      const row = list.children[index];
      if (!row) return;
      // The next sentence glides up; after a jump through the episode that would only make the reader dizzy.
      const isNear = Math.abs(row.getBoundingClientRect().top - contentTop()) < host().clientHeight;
      scrollRowTo(row, 0, isNear ? 'auto' : 'instant');
    },
    readAnchor: (): ReadingAnchor | undefined => {
      const top = contentTop();
      const rows = Array.from(list.children);
      const index = rows.findIndex((row) => row.getBoundingClientRect().bottom > top + SLIVER);
      const box = rows[index]?.getBoundingClientRect();
      return box && { index, offset: box.top - top, height: box.height };
    },
    restoreAnchor: ({ index, offset, height }: ReadingAnchor) => {
      const row = list.children[index];
      if (!row) return;
      const growth = offset < 0 && height > 0 ? row.getBoundingClientRect().height / height : 1;
      scrollRowTo(row, offset * growth, 'instant');
    },
  };
};

export const mountReadingFollow = (player: Player, preferences: Preferences, sentences: SentencePlayback) => {
  const { root, video, state, signals, lifetime } = player;
  const study = partOf(root, '[data-source-study]');
  const pane = partOf(study, '.v3-player-study-pane');
  const list = partOf(pane, '[data-source-transcript]');
  const followButton = partOf(pane, '[data-source-follow]');
  const returnButton = partOf(pane, '[data-source-follow-now]');
  const toggles = findAll(study, '[data-transcript-toggle], [data-transcript-inline-toggle]');
  const area = createReadingArea(study, pane, list);
  const resumeTimer = createSlot();
  /** May differ from the preference: what is put away in fullscreen comes back after it. */
  let visible = preferences.current.visible;
  let paused = false;
  let lastFollowed = -1;
  let anchor: ReadingAnchor | undefined;

  const isWanted = () => preferences.current.follow && state.selectedRow === undefined;
  const isFollowing = () => isWanted() && !paused;
  const isReadingAlong = () => state.mode === 'watch' && root.dataset.activePanel === 'transcript';

  const followCurrent = () => {
    // Measuring lays the page out at once, which would hold up a film that is just being opened.
    if (state.subtitles.rows.length === 0 || !area.isLaidOut()) return;
    lastFollowed = sentences.playingIndex();
    area.sizeTail();
    area.bringToTop(lastFollowed);
  };

  const draw = () => {
    const { follow } = preferences.current;
    const whileOn = paused ? '暂停' : '开';
    showAttribute(followButton, 'aria-pressed', follow);
    showText(followButton, `自动跟随 · ${follow ? whileOn : '关'}`);
    returnButton.toggleAttribute('hidden', !paused || !visible);
    study.classList.toggle('is-transcript-hidden', !visible);
    for (const toggle of toggles) {
      showAttribute(toggle, 'aria-pressed', visible);
      showText(toggle, visible ? '收起文稿' : '展开文稿');
    }
    if (isFollowing() && lastFollowed !== sentences.playingIndex()) followCurrent();
  };

  /** Does nothing while following is switched off or a row is chosen. */
  const resume = () => {
    if (!isWanted()) return;
    resumeTimer.clear();
    paused = false;
    anchor = undefined;
    signals.changed.announce();
    signals.layoutChanged.announce();
  };

  const mayResumeByItself = () => paused && isWanted() && !video.paused && isReadingAlong() && visible && !isHeld();

  const restartResumeTimer = () => {
    if (mayResumeByItself()) resumeTimer.hold(lifetime.after(RESUME_DELAY, () => mayResumeByItself() && resume()));
    else resumeTimer.clear();
  };

  const suspend = () => {
    paused = true;
    restartResumeTimer();
    draw();
  };

  const isHeld = watchReadingGestures(pane, list, {
    lifetime,
    counts: () => preferences.current.follow && isReadingAlong(),
    onMove: suspend,
    onActivity: restartResumeTimer,
  });

  /** While the list follows, it finds its place by itself. */
  const captureAnchor = () => {
    if (visible && !isFollowing() && area.isLaidOut()) anchor ??= area.readAnchor();
  };

  const setVisible = (shown: boolean, { resume: resumes = false } = {}) => {
    if (!shown) captureAnchor();
    visible = shown;
    if (shown && resumes) resume();
    restartResumeTimer();
    signals.changed.announce();
    signals.layoutChanged.announce();
  };

  const followFromNow = () => {
    preferences.remember({ follow: true, visible: true });
    sentences.selectRow();
    setVisible(true, { resume: true });
  };

  const stopFollowing = () => {
    paused = false;
    preferences.remember({ follow: false });
  };

  answerClicks(study, lifetime, {
    '[data-source-follow]': () => (preferences.current.follow ? stopFollowing() : followFromNow()),
    '[data-source-follow-now]': followFromNow,
    '[data-transcript-toggle]': () => setVisible(!visible),
    '[data-transcript-inline-toggle]': () => {
      setVisible(!visible, { resume: true });
      preferences.remember({ visible });
    },
  });
  lifetime.listen(video, 'play', () => {
    if (state.mode === 'watch') resume();
  });

  return {
    draw,
    resume,
    setVisible,
    captureAnchor,
    isVisible: () => visible,
    /** Call it when the layout has settled. */
    arrange: () => {
      if (!area.isLaidOut()) return;
      area.sizeTail();
      if (anchor) area.restoreAnchor(anchor);
      else if (isFollowing()) followCurrent();
      anchor = undefined;
    },
  };
};

export type ReadingFollow = ReturnType<typeof mountReadingFollow>;
