// Lets the transcript follow the film. When the learner reads elsewhere it stops, and goes on a little later. Also
// keeps the reader's place when the text is hidden or the screen changes its shape.

import { answerClicks } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { createSlot } from '../../core/lifetime';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player } from '../player_record';
import type { Preferences } from '../preferences';
import { watchReadingGestures } from './reading_gestures';
import type { ReadingAnchor, TranscriptList } from './transcript_list';

const RESUME_DELAY = 3000;

interface Parts {
  preferences: Preferences;
  sentences: SentencePlayback;
  list: TranscriptList;
}

export const mountReadingFollow = (player: Player, { preferences, sentences, list }: Parts) => {
  const { root, video, options, state, signals, lifetime } = player;
  const study = partOf(root, '[data-source-study]');
  const { pane } = list;
  const followButton = partOf(pane, '[data-source-follow]');
  const returnButton = partOf(pane, '[data-source-follow-now]');
  const toggles = findAll(study, '[data-transcript-toggle], [data-transcript-inline-toggle]');
  const resumeTimer = createSlot();
  /** Differs from the preference when the text was hidden in fullscreen. It then comes back afterwards. */
  let visible = preferences.current.visible;
  let paused = false;
  let lastFollowed = -1;
  let anchor: ReadingAnchor | undefined;

  const isWanted = () => preferences.current.follow && state.selectedRow === undefined && !state.difficultOnly;
  const isFollowing = () => isWanted() && !paused;
  const isReadingAlong = () => state.mode === 'watch' && root.dataset.activePanel === 'transcript';

  const followCurrent = () => {
    // Before there are rows, measuring would only hold up a film that is just being opened.
    if (state.subtitles.rows.length === 0 || state.inlineCue || !list.isLaidOut()) return;
    lastFollowed = sentences.playingIndex();
    const row = list.approach(lastFollowed);
    list.sizeTail();
    if (row) list.bringToTop(row);
  };

  const draw = () => {
    const { follow } = preferences.current;
    const whileOn = paused || state.difficultOnly ? '暂停' : '开';
    showAttribute(followButton, 'aria-pressed', follow);
    showText(followButton, `自动跟随 · ${follow ? whileOn : '关'}`);
    returnButton.toggleAttribute('hidden', !paused || !visible);
    study.classList.toggle('is-transcript-hidden', !visible);
    for (const toggle of toggles) {
      showAttribute(toggle, 'aria-pressed', visible);
      showText(toggle, visible ? '收起文稿' : '展开文稿');
    }
    if (state.difficultOnly) lastFollowed = -1;
    if (isFollowing() && lastFollowed !== sentences.playingIndex()) followCurrent();
  };

  /** Does nothing when following is switched off or a row is chosen. */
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

  const isHeld = watchReadingGestures(pane, list.element, {
    lifetime,
    counts: () => preferences.current.follow && isReadingAlong(),
    onMove: suspend,
    onActivity: restartResumeTimer,
  });

  /** A list that follows the film needs no anchor. */
  const captureAnchor = () => {
    if (visible && !isFollowing() && list.isLaidOut()) anchor ??= list.readAnchor();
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
    state.difficultOnly = false;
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
    if (state.mode === 'watch' && !options.wordPracticeContext) resume();
  });

  // `arrange` finds the place in the new rows. Measuring them now would hold up a film that is just being opened.
  signals.subtitlesChanged.listen(() => (lastFollowed = sentences.playingIndex()));

  return {
    draw,
    resume,
    setVisible,
    captureAnchor,
    isVisible: () => visible,
    /** Call it when the layout has settled. */
    arrange: () => {
      if (!list.isLaidOut()) return;
      list.sizeTail();
      if (anchor) list.restoreAnchor(anchor);
      else if (isFollowing()) followCurrent();
      anchor = undefined;
      list.writeNearReader();
    },
  };
};

export type ReadingFollow = ReturnType<typeof mountReadingFollow>;
