// Turns the markup of an episode into a working player: first the parts that play, then those that draw, then the first
// request.

import { findAll, partOf } from '../core/elements';
import { createSlot } from '../core/lifetime';
import { listenInBackground } from './background/film_sound';
import { stopEnglishAudio } from '../words/speech';
import { createMediaEngine } from './media/engine';
import { watchEpisodeEnd } from './media/episode_end';
import { watchInterruptions } from './media/interruptions';
import { createRecovery } from './media/recovery';
import { createScrubbing } from './media/scrubbing';
import { createSentencePlayback } from './media/sentence_playback';
import { reportWatchedSentences } from './media/watched_sentences';
import type { PlayerParts } from './player_parts';
import { createPlayer, playsExcerpt, type Player, type SourcePlayerOptions } from './player_record';
import { createPreferences } from './preferences';
import { mountCompletionNote } from './screen/completion_note';
import { mountDifficultSentences } from './screen/difficult_sentences';
import { mountDock } from './screen/dock';
import { mountFullscreen } from './screen/fullscreen';
import { mountHeading } from './screen/heading';
import { mountInlineCue } from './screen/inline_cue';
import { markLowScreen } from './screen/low_screen';
import { mountMiniPlayer } from './screen/mini_player';
import { mountPicture } from './screen/picture';
import { mountReadingFollow } from './screen/reading_follow';
import { mountSettings } from './screen/settings';
import { mountStudyModes } from './screen/study_modes';
import { mountTranscript } from './screen/transcript';
import { createTranscriptList } from './screen/transcript_list';
import { createEpisodeAccess } from './session/episode_access';
import { createLease } from './session/lease';
import { createPositions } from './session/positions';
import { createSourceRequest } from './session/source_requests';
import { createSubtitleLoader } from './session/subtitles';
import { mountReadAlong } from './speaking/read_along';
import { mountShadowPanel } from './speaking/shadow_panel';
import { mountWordPractice } from './words/word_practice';
import { mountWordsPanel } from './words/words_panel';

const TICK = 1000;

/** Calling it closes the player. The result settles when the lease has been given back, and never fails. */
export interface SourcePlayer {
  (): Promise<void>;
  media: HTMLMediaElement;
  /** Whether the player is worth keeping over another page. */
  retainable: () => boolean;
  setFloating: (floating: boolean) => void;
  setMode: (mode: unknown) => void;
  playOn: () => void;
  /**
   * Call it when the account's progress has come. A paused film then moves to the place that another device has
   * reached.
   */
  followAccountPlace: () => void;
}

const createPlayback = (player: Player) => {
  const { options, lifetime } = player;
  const request = createSourceRequest(options, lifetime.signal);
  const lease = createLease(player, request);
  const positions = createPositions(player);
  const subtitles = createSubtitleLoader(player);
  const engine = createMediaEngine(player, { lease, positions });
  const scrubbing = createScrubbing(player, engine);
  const recovery = createRecovery(player, { lease, positions, engine, scrubbing });
  const sentences = createSentencePlayback(player, { positions, engine, scrubbing });
  const access = createEpisodeAccess(player, { request, lease, positions, subtitles, engine, recovery });
  const checkEpisodeEnd = watchEpisodeEnd(player, { positions, engine, recovery, sentences });
  const pulseLockScreen = listenInBackground(player, { positions, engine });

  watchInterruptions(player, { lease, positions, engine });
  reportWatchedSentences(player);
  lifetime.every(TICK, () => {
    checkEpisodeEnd();
    lease.measure();
    pulseLockScreen();
  });
  return { lease, positions, subtitles, engine, sentences, access };
};

/** Several changes at once run `arrange` once, in the second frame, because only then the layout has settled. */
const whenLayoutSettles = ({ root, signals, lifetime }: Player, arrange: () => void): void => {
  const frame = createSlot();
  const schedule = () => frame.hold(lifetime.nextFrame(() => frame.hold(lifetime.nextFrame(arrange))));
  signals.layoutChanged.listen(schedule);
  lifetime.listen(window, 'resize orientationchange', schedule);
  if (typeof ResizeObserver !== 'function') return;
  const observer = new ResizeObserver(schedule);
  for (const box of findAll(root, '.v3-player-study-pane, [data-source-transcript]')) observer.observe(box);
  lifetime.add(() => observer.disconnect());
};

const mountScreen = (player: Player, playback: ReturnType<typeof createPlayback>) => {
  const { positions, subtitles, engine, sentences, access } = playback;
  const { state, signals } = player;
  const preferences = createPreferences(player);
  mountHeading(player, access);
  const list = createTranscriptList(player, preferences);
  const follow = mountReadingFollow(player, { preferences, sentences, list });
  const inlineCue = mountInlineCue(player, { engine, list });
  const modes = mountStudyModes(player, { subtitles, engine, sentences, follow, inlineCue });
  const showTranscriptPanel = () => {
    engine.stopShadow({ preservePlayback: true });
    modes.showPanel('transcript');
  };
  const fullscreen = mountFullscreen(player, follow, () => picture.controls.reveal());
  const picture = mountPicture(player, { preferences, engine, sentences, toggleFullscreen: fullscreen.toggle });
  const { openSettings, closeSettings } = picture.controls;
  const settings = mountSettings(player, { preferences, subtitles, follow });
  const dock = mountDock(player, { preferences, sentences, follow, showTranscriptPanel });
  const transcript = mountTranscript(player, { preferences, engine, sentences, list, follow, openSettings });
  const mini = mountMiniPlayer(player, { positions, engine, sentences, setMode: modes.setMode });

  // The list follows last, because it measures the marked rows.
  const draw = () => {
    for (const part of state.floating ? [mini] : [mini, settings, picture, dock, transcript, follow]) part.draw();
  };

  const setFloating = (floating: boolean) => {
    if (floating === state.floating) return;
    state.floating = floating;
    if (floating) {
      inlineCue.close();
      // Otherwise a sentence played for practice would run on as the film, from a place that the learner never chose, and
      // a film that waits for the line would begin to sound over another page.
      if (state.lineEnd !== undefined || state.awaitsLine) engine.halt();
      engine.stopShadow({ preservePlayback: true });
      stopEnglishAudio();
      fullscreen.leave();
      closeSettings();
      dock.closeSpeedMenu();
    }
    mini.sync();
    if (!floating && state.mode === 'watch') follow.resume();
    draw();
  };

  signals.changed.listen(draw);
  signals.momentReached.listen(() => state.floating || picture.draw());
  markLowScreen(player.root);
  whenLayoutSettles(player, () => {
    markLowScreen(player.root);
    fullscreen.fit();
    picture.fitCaption();
    follow.arrange();
  });
  draw();
  const parts: PlayerParts = { ...playback, preferences, list, follow, inlineCue, modes, fullscreen };
  return { parts, setFloating, mayFloat: mini.mayShow };
};

/** `root` is the element with the attribute `data-source-player`. */
export const mountSourcePlayer = (root: HTMLElement, options: SourcePlayerOptions): SourcePlayer => {
  const video = partOf<HTMLVideoElement>(root, '[data-source-video]');
  const player = createPlayer(root, video, options);
  const playback = createPlayback(player);
  const { parts, setFloating, mayFloat } = mountScreen(player, playback);
  const { state, signals, lifetime, turns } = player;
  const { lease, positions, engine, sentences, access } = playback;

  const dispose = (): Promise<void> => {
    positions.save();
    turns.cancel();
    parts.inlineCue.close();
    engine.silence();
    lifetime.end();
    engine.clearSource();
    return lease.release();
  };

  // A film that begins again still stands at its end until the service has answered.
  const isOver = () => (video.ended || sentences.standsAtPassageEnd()) && !engine.isRunning();
  const isAtWork = () => state.lent !== undefined || options.wordPracticeContext !== undefined;
  const retainable = () =>
    !lifetime.ended && state.authorization !== undefined && mayFloat() && !isOver() && !isAtWork();

  // A passage that has ended need not stay on screen over another page.
  const closeFinishedPassage = () => {
    if (state.floating && playsExcerpt(player) && isOver()) options.onMiniClose?.();
  };
  signals.changed.listen(() => void lifetime.after(0, closeFinishedPassage));

  const followAccountPlace = () => {
    const place = !state.starting && !engine.pendingSeek() && video.paused ? positions.laterPlace() : undefined;
    if (place === undefined || !state.authorization) return;
    // The learner has gone on elsewhere, and no longer waits for the line here.
    if (state.awaitsLine) engine.halt();
    positions.startFrom(place);
    engine.moveTo(place);
    signals.changed.announce();
  };

  mountCompletionNote(player);
  mountDifficultSentences(player, parts);
  mountShadowPanel(player, parts);
  mountReadAlong(player, parts);
  mountWordsPanel(player, parts);
  mountWordPractice(player, parts);
  void access.inspect();
  const setMode = (mode: unknown) => parts.modes.setMode(mode, { navigate: false });
  const playOn = () => {
    if (!engine.isRunning()) sentences.toggleMedia();
  };
  return Object.assign(dispose, { media: video, retainable, setFloating, setMode, playOn, followAccountPlace });
};
