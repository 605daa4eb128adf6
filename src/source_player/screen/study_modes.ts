// Connects the player to the study tools: they choose the mode, and the player shows its panel, plays what they ask
// for, and reports what it learns.

import { answerClicks } from '../../core/clicks';
import { showAttribute } from '../../core/controls';
import { findAll, findByAttribute, focusSection } from '../../core/elements';
import type { StudyMode } from '../../core/learning/study_steps';
import { createSlot } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import type { StudyToolsHandle } from '../../study/tools/study_tools';
import type { MediaEngine } from '../media/engine';
import type { SentencePlayback } from '../media/sentence_playback';
import { mayPlayInBackground, playableMode, type Player } from '../player_record';
import type { SubtitleLoader } from '../session/subtitles';
import type { InlineCueDialog } from './inline_cue';
import type { ReadingFollow } from './reading_follow';

const ownPanels: Partial<Record<StudyMode, string>> = { watch: 'transcript', read: 'shadow' };

const tabLabels = { transcript: '文稿', shadow: '跟读', words: '单词' };

export const panelOf = (mode: StudyMode): string => ownPanels[mode] ?? mode;

export const panelTabs = (): Markup => html`
  <div role="tablist" aria-label="学习工具">
    ${Object.entries(tabLabels).map(
      ([panel, label]) =>
        html`<button type="button" class="v3-tab" role="tab" data-source-tab="${panel}">${label}</button>`,
    )}
  </div>`;

interface Parts {
  subtitles: SubtitleLoader;
  engine: MediaEngine;
  sentences: SentencePlayback;
  follow: ReadingFollow;
  inlineCue: InlineCueDialog;
}

const mountStudyTools = (
  player: Player,
  parts: Parts,
  onMode: (mode: StudyMode) => void,
): StudyToolsHandle | undefined => {
  const { root, options, state, signals, lifetime } = player;
  const { subtitles, engine, sentences } = parts;
  const { course, owner, learner, coachApi } = options;

  const readListeningMode = () => (state.listensBySentence = tools?.listeningMode() === 'sentence');

  const tools = options.tools?.study?.mount(root, {
    course,
    owner,
    learner,
    coachApi,
    initialMode: state.mode,
    playRange: (start, end) => void sentences.playStudyRange(start, end),
    pause: engine.silence,
    retryMaterials: async () => {
      if (!state.authorization) throw new Error('请先取得本期播放权限');
      await subtitles.load();
    },
    onMode,
    onListeningMode: () => {
      readListeningMode();
      state.loop = undefined;
      sentences.selectRow();
    },
    onMarks: signals.marksChanged.announce,
  });
  if (!tools) return undefined;

  const handOver = createSlot();
  const handOverMaterials = () => {
    tools.setMaterials(state.subtitles, state.authorization?.study ?? {});
    tools.updateCue(sentences.practiceIndex());
    readListeningMode();
  };

  signals.accessChanged.listen(() => {
    if (state.session) tools.setIdentity(state.session.accountKey);
    readListeningMode();
  });
  signals.subtitlesChanged.listen(() => {
    const isLoading = state.subtitles.load === 'loading';
    if (isLoading) tools.setMaterialsState('loading');
    // In a task of its own, because the transcript takes long enough by itself.
    handOver.hold(isLoading ? undefined : lifetime.after(0, handOverMaterials));
  });
  signals.changed.listen(() => tools.updateCue(sentences.practiceIndex()));
  signals.practised.listen(tools.recordPractice);
  lifetime.add(tools.dispose);
  return tools;
};

export const mountStudyModes = (player: Player, parts: Parts) => {
  const { root, video, options, state, signals, lifetime } = player;
  const { engine, follow, inlineCue } = parts;
  const tabs = findAll(root, '[data-source-tab]');

  const showPanel = (name: string) => {
    if (name !== 'transcript') inlineCue.close();
    root.dataset.activePanel = name;
    const panels = findAll(root, '[data-source-panel]');
    const left = panels.find((panel) => panel.contains(document.activeElement));
    for (const panel of panels) panel.hidden = panel.dataset.sourcePanel !== name;
    // The pressed control has gone with its panel.
    if (left?.hidden) focusSection(panels.find((panel) => !panel.hidden));
    for (const tab of tabs) showAttribute(tab, 'aria-selected', tab.dataset.sourceTab === name);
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

  const tools = mountStudyTools(player, parts, onMode);
  if (tools) tools.setMode(state.mode, { navigate: false });
  else showMode();

  const setMode = (asked: unknown, { navigate = true } = {}) => {
    const mode = playableMode(options, asked);
    if (mode !== state.mode) tools?.setMode(mode, { navigate });
  };

  const leadsSomewhere = (panel = '') =>
    panel === 'shadow' ? playableMode(options, 'read') === 'read' : findByAttribute(root, 'data-source-panel', panel);
  for (const tab of tabs) tab.hidden = !leadsSomewhere(tab.dataset.sourceTab);

  answerClicks(root, lifetime, {
    '[data-source-tab="shadow"]': () => tools?.setMode('read'),
    '[data-source-tab]': ({ dataset }) => {
      engine.stopShadow();
      showPanel(dataset.sourceTab!);
      signals.changed.announce();
    },
  });

  return { tools, showPanel, setMode };
};

export type StudyModes = ReturnType<typeof mountStudyModes>;
