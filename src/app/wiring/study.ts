// What the main page needs for studying an episode.

import { syncAiStatus } from '../../accounts/account_syncs';
import { ownerMark } from '../../core/late_answers';
import { catalogCourse } from '../../core/learning/courses';
import { afterPaint, createSlot, listen } from '../../core/lifetime';
import { v3Frame } from '../../core/shell/frame';
import { renderWhenIdle } from '../../core/shell/idle_redraw';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { aiStarterRule, assistantCommands, listenToQuestionBox, renderAiV2 } from '../../study/assistant';
import { stopLessonRange } from '../../study/lesson/excerpt';
import { experienceLessonRule } from '../../study/lesson/experience';
import { methodRules, openPendingReview, showMethodProgress } from '../../study/lesson/method_input';
import { followNotes, handleNoteInput, taskRules } from '../../study/lesson/task_input';
import { studyOverview } from '../../study/overview';
import type { Wiring } from './wiring';

/**
 * Connects the lesson overview, the assistant and the lesson tasks to the main page. Clicks and
 * typing go to the rules and input handlers, and signals bring the method progress and the notes
 * up to date after a save or a journal change.
 */
export const studyWiring = {
  views: {
    content: () => v3Frame('本期学习', studyOverview(catalogCourse(state.currentId), ownerMark())),
    ai: renderAiV2,
  },
  widgets: { learn: openPendingReview },
  clickRules: [aiStarterRule, experienceLessonRule, ...taskRules, ...methodRules],
  commands: [assistantCommands],
  listen: ({ app }) => {
    // Made once, outside the listener, so that all saves share one slot for their pending drawing.
    const methodDrawing = createSlot();
    listenToQuestionBox(app);
    listen(app, 'input', handleNoteInput);
    listen(window, 'qlw:media-interrupted', stopLessonRange);
    // The event comes both on hiding and on showing the page, so `document.hidden` limits the stop
    // to hiding.
    listen(document, 'visibilitychange', () => document.hidden && stopLessonRange());
    // A playing film saves every few seconds. The new figures can wait until the frame is drawn.
    signals.savedOnDevice.listen(() => methodDrawing.hold(afterPaint(showMethodProgress)));
    signals.journalChanged.listen(showMethodProgress);
    signals.journalChanged.listen(followNotes);
    signals.routeRead.listen(({ view, previousView }) => {
      // Only arriving from another view asks for the status. Without the check on `previousView`,
      // each further reading of the route on this view would ask again. The redraw follows when
      // the answer is in.
      if (view === 'ai' && previousView !== 'ai') void syncAiStatus().then(() => renderWhenIdle('ai'));
    });
  },
} satisfies Wiring;
