// Loads the subtitles of the authorised episode beside the film, which never waits for them.

import { createTurns } from '../../core/late_answers';
import { completeCueSets } from '../../player/cue_lists';
import { fetchCues } from '../../player/subtitle_files';
import type { Cue } from '../../player/vtt';
import { wordSourceRange } from '../../player/watched_cues';
import { NO_SUBTITLES, type Player, type Subtitles } from '../player_record';

export const createSubtitleLoader = ({ options, state, signals, lifetime, turns }: Player) => {
  const loads = createTurns();

  // The word range is worked out from the same rows before either signal goes out, so listeners
  // find the two in step.
  const publish = (subtitles: Subtitles) => {
    state.subtitles = subtitles;
    state.wordRange = wordSourceRange(options.wordPracticeContext, subtitles.rows);
    signals.subtitlesChanged.announce();
    signals.changed.announce();
  };

  /** Never fails. The three files are shown together, so that English never appears without its Chinese. */
  const load = async (): Promise<void> => {
    const { authorization } = state;
    if (!authorization) return;
    const isLatest = loads.take();
    const sameStart = turns.join();
    // Asked again after each wait: a newer load or a new start of the player makes this one stale,
    // and its result is dropped.
    const stillCounts = () => isLatest() && sameStart();
    let anyFailed = false;

    // Gives an empty list instead of rejecting, so `Promise.all` still waits for the other files.
    // An empty address means that the episode lacks the file, which is no failure.
    const loadFile = async (address: string, preserveLines = false): Promise<Cue[]> => {
      if (!address) return [];
      try {
        return await fetchCues(address, { headers: options.deviceHeaders(), signal: lifetime.signal, preserveLines });
      } catch {
        anyFailed = true;
        if (stillCounts()) signals.subtitleFileFailed.announce();
        return [];
      }
    };

    // The earlier rows stay in place while the files load.
    publish({ ...state.subtitles, load: 'loading' });
    const [en, zh, both] = await Promise.all([
      loadFile(authorization.en),
      loadFile(authorization.zh),
      loadFile(authorization.both, true),
    ]);
    if (!stillCounts()) return;
    const sets = completeCueSets({ en, zh, both });
    const hasEnglish = sets.en.length > 0;
    // `failed` needs both a lost file and no English cues. With English present and another file
    // lost, the result is `loaded` with `isWhole` false.
    publish({
      load: anyFailed && !hasEnglish ? 'failed' : 'loaded',
      rows: hasEnglish ? sets.en : both,
      chinese: sets.zh,
      isWhole: !anyFailed,
    });
  };

  // The transcript tells the learner to play the film for another try.
  signals.seekStarted.listen(() => {
    // `load` publishes `loading` before its first wait, so further seeks during the retry do not
    // start another.
    if (state.subtitles.load === 'failed') void load();
  });

  return { load, drop: () => publish(NO_SUBTITLES) };
};

export type SubtitleLoader = ReturnType<typeof createSubtitleLoader>;
