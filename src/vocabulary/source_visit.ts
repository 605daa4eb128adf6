// The options of the source player for word practice: the way back from a word's sentence, the way to a film's word
// pack, and a record of the lines that were watched.

import { rememberOwner } from '../core/late_answers';
import { go } from '../core/routing/router';
import { accountStateKey } from '../core/session/learner_scope';
import type { AppState } from '../core/state';
import { deviceStorage } from '../core/storage/storage';
import type { SourcePlayerOptions } from '../source_player/player_record';
import { closeRetainedPlayer } from '../source_player/retained_player';
import { getVideoWordPack } from '../words/video_packs';
import { isWordPackCue, rememberSeenCue } from './rules/seen_cues';
import { vocabularyFeature } from './word_page';

type PracticeOptions = Pick<SourcePlayerOptions, 'wordPracticeContext' | 'onWatchedCue' | 'onWordPack'>;

/** `visit` is given when the film was opened from a saved word. */
export const wordPracticeOptions = (visit: AppState['v3WordReturn']): PracticeOptions => {
  const sameOwner = rememberOwner();
  const onReturn = () => {
    void closeRetainedPlayer();
    if (!sameOwner()) return;
    if (visit?.returnView !== 'review') vocabularyFeature().restoreFromSource();
    go(visit?.returnView ?? 'learning', visit?.returnId);
  };
  const { start = 0, end = 0, sentence = '', practice = '' } = visit ?? {};
  return {
    wordPracticeContext: visit && { start, end, sentence, practice, onReturn },
    onWatchedCue: (cue) => {
      if (!sameOwner() || !isWordPackCue(getVideoWordPack(cue.courseId), cue)) return;
      rememberSeenCue(deviceStorage(), accountStateKey(), cue);
    },
    onWordPack: (courseId) => {
      if (!sameOwner()) return;
      void closeRetainedPlayer();
      vocabularyFeature().openVideoPack(courseId);
      go('words');
    },
  };
};
