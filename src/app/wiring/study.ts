// What the main page needs for studying an episode.

import { syncAiStatus } from '../../accounts/account_syncs';
import { ownerMark } from '../../core/late_answers';
import { catalogCourse } from '../../core/learning/courses';
import { v3Frame } from '../../core/shell/frame';
import { renderWhenIdle } from '../../core/shell/idle_redraw';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { aiStarterRule, assistantCommands, listenToQuestionBox, renderAiV2 } from '../../study/assistant';
import { studyOverview } from '../../study/overview';
import type { Wiring } from './wiring';

export const studyWiring = {
  views: {
    content: () => v3Frame('本期学习', studyOverview(catalogCourse(state.currentId), ownerMark()), 'library'),
    ai: renderAiV2,
  },
  clickRules: [aiStarterRule],
  commands: [assistantCommands],
  listen: ({ app }) => {
    listenToQuestionBox(app);
    signals.routeRead.listen(({ view, previousView }) => {
      if (view === 'ai' && previousView !== 'ai') void syncAiStatus().then(() => renderWhenIdle(['ai']));
    });
  },
} satisfies Wiring;
