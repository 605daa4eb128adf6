// The player's side of the study modes: the study tools choose the mode, and the player shows its panel.

import { findAll } from '../../core/elements';
import type { StudyMode } from '../../core/learning/study_steps';
import type { MediaEngine } from '../media/engine';
import { mayPlayInBackground, playableMode, type Player } from '../player_record';
import type { InlineCueDialog } from './inline_cue';
import type { ReadingFollow } from './reading_follow';

const ownPanels: Partial<Record<StudyMode, string>> = { watch: 'transcript', read: 'shadow' };

export const panelOf = (mode: StudyMode): string => ownPanels[mode] ?? mode;

interface Parts {
  engine: MediaEngine;
  follow: ReadingFollow;
  inlineCue: InlineCueDialog;
}

export const mountStudyModes = (player: Player, { engine, follow, inlineCue }: Parts) => {
  const { root, video, options, state, signals, lifetime } = player;

  const showPanel = (name: string) => {
    if (name !== 'transcript') inlineCue.close();
    root.dataset.activePanel = name;
    for (const panel of findAll(root, '[data-source-panel]')) panel.hidden = panel.dataset.sourcePanel !== name;
    signals.layoutChanged.announce();
  };

  const showMode = () => {
    root.dataset.studyMode = state.mode;
    // The audio runtime spares an element with this mark when the app goes to the background.
    video.dataset.backgroundAudio = String(mayPlayInBackground(player));
    showPanel(panelOf(state.mode));
  };

  const onMode = (mode: StudyMode) => {
    if (mode !== state.mode) engine.stopShadow();
    state.mode = mode;
    showMode();
    if (mode === 'watch') {
      state.selectedRow = undefined;
      state.loop = undefined;
      follow.resume();
    } else {
      follow.setVisible(true);
    }
    options.onStudyMode?.(mode);
    signals.modeChanged.announce();
    signals.changed.announce();
  };

  showMode();
  const tools = options.tools?.study?.mount(root, { mode: state.mode, onMode });
  if (tools) lifetime.add(tools.dispose);

  return {
    showPanel,
    setMode: (asked: unknown) => {
      const mode = playableMode(options, asked);
      if (mode !== state.mode) tools?.setMode(mode);
    },
  };
};

export type StudyModes = ReturnType<typeof mountStudyModes>;
