// The parts of a mounted player that the practice tools use: words, speaking, the read-along and study.

import type { MediaEngine } from './media/engine';
import type { SentencePlayback } from './media/sentence_playback';
import type { Preferences } from './preferences';
import type { mountFullscreen } from './screen/fullscreen';
import type { InlineCueDialog } from './screen/inline_cue';
import type { ReadingFollow } from './screen/reading_follow';
import type { StudyModes } from './screen/study_modes';
import type { TranscriptList } from './screen/transcript_list';
import type { Lease } from './session/lease';
import type { Positions } from './session/positions';
import type { SubtitleLoader } from './session/subtitles';

/**
 * Only a shape: nothing here runs, and whoever holds such a value shares these objects with the
 * player itself. Every import is type-only, so a tool that depends on it loads none of the modules
 * named above at run time; `mountFullscreen` merely lends its return type.
 */
export interface PlayerParts {
  lease: Lease;
  positions: Positions;
  subtitles: SubtitleLoader;
  engine: MediaEngine;
  sentences: SentencePlayback;
  preferences: Preferences;
  list: TranscriptList;
  follow: ReadingFollow;
  inlineCue: InlineCueDialog;
  modes: StudyModes;
  fullscreen: ReturnType<typeof mountFullscreen>;
}
