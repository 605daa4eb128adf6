// Reports each sentence that the learner has watched from its start to its end.

import { translationOf } from '../../player/cue_lists';
import { createWatchedCueTracker } from '../../player/watched_cues';
import type { Player } from '../player_record';

export const reportWatchedSentences = ({ video, options, state, signals, lifetime }: Player): void => {
  const { course, onWatchedCue } = options;
  // A sentence that is replayed for word practice does not count as watched.
  if (!onWatchedCue || options.wordPracticeContext) return;

  const tracker = createWatchedCueTracker((cue, cueIndex) => {
    const translation = translationOf(cue, state.subtitles.chinese);
    onWatchedCue({ courseId: course.id, start: cue.start, end: cue.end, cueIndex, sentence: cue.text, translation });
  });

  // Film time and wall time go in together, each read at the same moment. Outside the mode "watch"
  // the film counts as not playing.
  lifetime.listen(video, 'timeupdate', () =>
    tracker.sample({
      time: video.currentTime,
      wallTime: performance.now(),
      playing: !video.paused && state.mode === 'watch',
      seeking: video.seeking,
      visible: !document.hidden,
      rate: video.playbackRate,
      cues: state.subtitles.rows,
    }),
  );
  // A pause, a seek or a change of mode resets the tracker, so that pieces from before and after
  // are not joined into one watched sentence.
  lifetime.listen(video, 'pause seeking', tracker.reset);
  signals.seekStarted.listen(tracker.reset);
  signals.modeChanged.listen(tracker.reset);
};
