// The study tools beside a playing episode. The player mounts them on its screen, and tells them the owner of the work,
// the subtitles and the current sentence. The tools choose the study mode, and keep the learner's work.

import type { Course } from '../../catalogue/course';
import { answerClicks } from '../../core/clicks';
import { showAttribute, showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import type { OwnerMark } from '../../core/late_answers';
import { validStudyMode, type StudyMode } from '../../core/learning/study_steps';
import { createLifetime } from '../../core/lifetime';
import { isOnTour } from '../../core/routing/covers';
import { canMakeRoom } from '../../core/storage/kept_room';
import type { JsonRecord } from '../../core/values/outside';
import { state } from '../../core/state';
import type { CueLike } from '../../player/cue_keys';
import { bilingualRows, isEcho, lastCueStarted } from '../../player/cue_lists';
import type { Cue } from '../../player/vtt';
import type { PracticeDetail, PracticeKind, Subtitles } from '../../source_player/player_record';
import { difficultCues, scheduleSentence } from '../lesson/notes_and_marks';
import { resolveStudyMaterials } from '../model/study_materials';
import { addPracticeEvent, setStudyDifficult } from '../model/study_work';
import { studyListeningMode } from '../study_pieces';
import { mountStudyCoach } from './coach';
import type { CoachApi } from './coach_client';
import { createStudyFeedback } from './feedback_dialog';
import { mountListenPanel } from './listen_panel';
import type { StudyDesk } from './study_desk';
import { mountThinkPanel } from './think_panel';
import { mountUnderstandPanel } from './understand_panel';
import { createWorkKeeper } from './work_keeper';
import { mountStudyWorkbench } from './workbench';
import { mountWritePanel } from './write_panel';

const SAVED = '练习已保存在本机；账号同步状态见「我的」。';
const NOT_SAVED = '暂未保存：本机存储空间不足，请保留当前页面。';
const SYNC_TO_SAVE = '暂未保存：本机存储空间不足，请先复制文字，再到「我的」同步。';

interface StudyToolsOptions extends OwnerMark, Pick<StudyDesk, 'playRange' | 'pause'> {
  course: Course;
  initialMode: StudyMode;
  coachApi?: CoachApi;
  /** Loads the subtitles again, which then come through `setMaterials`. */
  retryMaterials: () => Promise<void>;
  onMode: (mode: StudyMode) => void;
  onListeningMode: () => void;
  /** Called when a sentence may have been marked or unmarked as difficult. */
  onMarks: () => void;
}

/** Changes the address without a new history entry or a hash change. */
const showModeInAddress = ({ id }: Course, mode: StudyMode): void => {
  const { pathname, search, hash } = location;
  if (hash.startsWith('#watch/')) history.replaceState(history.state, '', `${pathname}${search}#watch/${id}/${mode}`);
};

/** `root` is the player's screen, which has the markup of `studyNavigation` and `studyPanels`. */
export const mountStudyTools = (root: HTMLElement, options: StudyToolsOptions) => {
  const { course, owner, learner, coachApi, playRange, pause } = options;
  const lifetime = createLifetime();
  const statusLine = partOf(root, '[data-study-save-status]');
  let mode = options.initialMode;
  /** The player's rows. Those of the tools lack echoes and rows without English, so the indexes may differ. */
  let cues: readonly Cue[] = [];

  const keeper = createWorkKeeper(course.id, (saved) => {
    if (saved) showText(statusLine, mode === 'watch' ? '' : SAVED);
    else showText(statusLine, canMakeRoom() ? SYNC_TO_SAVE : NOT_SAVED);
  });
  if (owner) keeper.bind({ owner, learner });

  const feedback = createStudyFeedback({ root, lifetime, playRange });
  const desk: StudyDesk = {
    root,
    course,
    lifetime,
    keeper,
    materials: resolveStudyMaterials(course, [], {}),
    materialsState: 'loading',
    current: -1,
    coach: () => {
      if (!coachApi) return 'absent';
      const status = state.aiStatus;
      return status?.settings.coachConfigured && !status.quota.limited && !status.budget.limited ? 'ready' : 'doubtful';
    },
    playRange,
    pause,
    showFeedback: (model, trigger) => {
      pause();
      feedback.show(model, trigger);
    },
    askFor: (control, message) => {
      control?.focus();
      showText(statusLine, message);
    },
  };

  const recordPractice = (kind: PracticeKind, cue: CueLike, detail: PracticeDetail = {}) =>
    keeper.change(addPracticeEvent(keeper.work, kind, cue, detail, new Date().toISOString()));

  /** Says whether the mark was saved. Otherwise it is undone. */
  const markDifficult = (cue: CueLike, difficult: boolean): boolean => {
    const saved = keeper.commit(setStudyDifficult(keeper.work, cue, difficult, new Date().toISOString()));
    if (saved) scheduleSentence(course, cue, difficult);
    options.onMarks();
    return saved;
  };

  const markVisited = () => {
    if (!isOnTour()) keeper.change({ visited: { ...keeper.work.visited, [mode]: true } });
  };

  const drawListening = mountListenPanel(desk, {
    onListeningMode: options.onListeningMode,
    onReview: (row) => recordPractice('review', row),
  });
  const panels: Partial<Record<StudyMode, () => void>> = {
    understand: mountUnderstandPanel(desk),
    listen: drawListening,
    write: mountWritePanel(desk),
    think: mountThinkPanel(desk),
  };
  // Only the current panel is drawn. The others are drawn when their mode is entered.
  const drawPanel = () => panels[mode]?.();

  const setMode = (asked: unknown, { navigate = true } = {}) => {
    closeCoach?.();
    feedback.dismiss();
    closeWorkbench();
    mode = validStudyMode(course, asked);
    if (mode === 'read' || mode === 'write') pause();
    for (const button of findAll(root, '.bcn-mode-strip [data-source-mode]')) {
      showAttribute(button, 'aria-current', button.dataset.sourceMode === mode && 'page');
    }
    markVisited();
    drawPanel();
    options.onMode(mode);
    if (navigate) showModeInAddress(course, mode);
  };

  const closeCoach = coachApi && mountStudyCoach(desk, coachApi);
  const closeWorkbench = mountStudyWorkbench(desk, {
    setMode,
    markDifficult,
    cueIndexOf: ({ start }) => lastCueStarted(cues, start),
  });

  const setMaterialsState = (materialsState: StudyDesk['materialsState']) => {
    desk.materialsState = materialsState;
    if (desk.materials.rows.length === 0 && mode !== 'think') drawPanel();
  };

  const setMaterials = ({ load, rows: en, chinese: zh, isWhole }: Subtitles, material: JsonRecord) => {
    cues = en;
    const sentences = en.filter((_cue, index) => !isEcho(en, index));
    const rows = bilingualRows({ en: sentences, zh });
    const allRows = sentences.length < en.length ? bilingualRows({ en, zh }) : rows;
    desk.materials = resolveStudyMaterials(course, rows, material);
    desk.materialsState = load === 'failed' ? 'failed' : 'loaded';
    desk.current = rows.length > 0 ? 0 : -1;
    // Rows whose Chinese file did not arrive are not new subtitles.
    if (rows.length > 0 && isWhole) keeper.adoptRows(allRows, rows, mode);
    keeper.save();
    drawPanel();
    options.onMarks();
  };

  const retryMaterials = () => {
    if (desk.materialsState === 'loading') return;
    setMaterialsState('loading');
    options.retryMaterials().catch(() => setMaterialsState('failed'));
  };

  // The whole work is written each time, so the next save would undo what another tab has added.
  lifetime.listen(window, 'storage', ({ key }: StorageEvent) => {
    if (!keeper.readAgain(key)) return;
    drawPanel();
    options.onMarks();
  });
  answerClicks(root, lifetime, {
    '[data-study-materials-retry]': retryMaterials,
    '[data-source-mode]': ({ dataset }) => setMode(dataset.sourceMode),
    '[data-study-evidence]': ({ dataset }) => playRange(Number(dataset.studyEvidence), Number(dataset.studyEnd)),
  });

  return {
    setMode,
    recordPractice,
    markDifficult,
    setMaterialsState,
    setMaterials,
    listeningMode: () => studyListeningMode(keeper.work.listeningMode),
    /** The indexes of the difficult sentences among the player's rows. */
    difficultIndexes: (): number[] => {
      const isDifficult = difficultCues(course, keeper.work);
      return cues.flatMap((cue, index) => (isDifficult(cue) ? index : []));
    },
    /** For a learner who is not signed in, the work belongs to the account at the course service. */
    setIdentity: (sourceAccount: string) => {
      if (owner || !keeper.bind({ owner: sourceAccount, learner })) return;
      closeCoach?.();
      markVisited();
      drawPanel();
    },
    updateCue: (index: number) => {
      const current = lastCueStarted(desk.materials.rows, cues[index]?.start ?? -1);
      if (current < 0 || current === desk.current) return;
      desk.current = current;
      if (mode === 'listen') drawListening();
    },
    dispose: () => {
      keeper.close();
      lifetime.end();
    },
  };
};

export type StudyToolsHandle = ReturnType<typeof mountStudyTools>;
