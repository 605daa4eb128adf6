// The player's side of the study modes: the study tools choose the mode, and the player shows its panel.

import { findAll } from '../../core/elements';
import type { StudyMode } from '../../core/learning/study_steps';
import { mayPlayInBackground, playableMode, type Player } from '../player_record';
import type { ReadingFollow } from './reading_follow';

const ownPanels: Partial<Record<StudyMode, string>> = { watch: 'transcript', read: 'shadow' };

export const panelOf = (mode: StudyMode): string => ownPanels[mode] ?? mode;

export const mountStudyModes = (player: Player, follow: ReadingFollow) => {
  const { root, video, options, state, signals, lifetime } = player;

  const showPanel = (name: string) => {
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
    state.mode = mode;
    state.lineEnd = undefined;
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
    showTranscriptPanel: () => showPanel(panelOf('watch')),
    setMode: (asked: unknown) => {
      const mode = playableMode(options, asked);
      if (mode !== state.mode) tools?.setMode(mode);
    },
  };
};
