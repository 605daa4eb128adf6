// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { learnCourse } from '../../catalogue/test_courses';
import { difficultCueKey } from '../../player/cue_keys';
import { shortenStoredEvents } from './older_events';
import { studyRoute } from './study_route';
import { addPracticeEvent, readStudyWork, studyStorageKey, workForNewRows } from './study_work';
import { rowsOf } from './test_rows';

const rows = rowsOf('Bees dance.');
const [row] = rows;

/**
 * An event as older scripts stored it, with all members of the row beside the key. JSON.stringify
 * leaves out a score that is undefined, so the replays are stored without one.
 */
const olderEvent = (kind: string, at: string, score?: number) => ({
  kind,
  cueKey: difficultCueKey(row),
  ...row,
  at,
  score,
});

test("each learner's older events are shortened, and a sentence that is practised again still counts once", () => {
  const practiceEvents = [
    olderEvent('replay', 'Monday'),
    olderEvent('replay', 'Friday'),
    olderEvent('score', 'Monday', 80),
    olderEvent('score', 'Friday', 80),
  ];
  // The third record has a list where its answers should be a record, so it counts as damaged and
  // must not be rewritten.
  const records = { parent: { practiceEvents }, child: { practiceEvents }, damaged: { answers: [], practiceEvents } };
  const keyOf = (learner: string) => studyStorageKey({ owner: 'family', learner }, 'c1');
  for (const [learner, work] of Object.entries(records)) localStorage.setItem(keyOf(learner), JSON.stringify(work));
  shortenStoredEvents(localStorage);
  const learners = Object.keys(records);
  // The sentence itself is the sign that a record still has its long events.
  const untouched = learners.filter((learner) => localStorage.getItem(keyOf(learner))?.includes('Bees'));
  expect(untouched).toEqual(['damaged']);
  for (const learner of learners) {
    const work = addPracticeEvent(readStudyWork(localStorage, keyOf(learner)), 'replay', row!, {}, 'Sunday');
    // The damaged record is still long in storage, yet must give the same figures as the shortened
    // ones. The replays of Monday, Friday and Sunday are one sentence, while both scores count.
    const figures = studyRoute(learnCourse('c1'), workForNewRows(work, rows, 'listen'));
    expect(figures).toMatchObject({ replayed: 1, scores: 2 });
  }
});
