// The screen before the test, with its sound check.

import { createLifetime, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { answerActions } from './actions';
import { introView, type Intro } from './intro_view';
import { playSoundCheck } from './sound_check';

interface IntroOptions extends Pick<Intro, 'draftIndex' | 'previous'> {
  onStart: () => void;
  onResume: () => void;
  onPrevious: () => void;
}

export const mountIntro = (root: HTMLElement, options: IntroOptions): Dispose => {
  const lifetime = createLifetime();
  // A copy that this screen may change; the caller's options stay as they were.
  const intro: Intro = { ...options, soundCheck: 'untried', soundCheckPlayed: false };

  const showSoundCheck = (soundCheck: Intro['soundCheck']) => {
    intro.soundCheck = soundCheck;
    // Once a test sound has finished this stays true, through a replay and even a later failure,
    // so the button goes on offering a replay.
    intro.soundCheckPlayed ||= soundCheck === 'played';
    // The sound can finish after the screen has ended. The root then shows another screen, which a
    // late redraw would overwrite.
    if (!lifetime.ended) updateMarkup(root, introView(intro));
  };

  setMarkup(root, introView(intro));
  answerActions(root, lifetime, {
    start: options.onStart,
    'resume-draft': options.onResume,
    'show-previous': options.onPrevious,
    'sound-check': async () => {
      showSoundCheck('playing');
      // Success and failure both become a state here, so a sound that cannot play is reported in
      // the status line.
      showSoundCheck(
        await playSoundCheck().then(
          () => 'played' as const,
          () => 'failed' as const,
        ),
      );
    },
  });
  return lifetime.end;
};
