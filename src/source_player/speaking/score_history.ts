// The learner's earlier scores in this episode, under the recorder.

import { answerClicks } from '../../core/clicks';
import { focusQuietly, partOf } from '../../core/elements';
import {
  asPracticeKind,
  isSamePractice,
  readPronunciationRecords,
  type PracticeKind,
  type PronunciationRecord,
} from '../../core/learning/pronunciation';
import { setMarkup } from '../../core/markup';
import type { PlayerParts } from '../player_parts';
import type { Player } from '../player_record';
import type { SpeakingTools } from './speaking_tools';

/** Returns a function that adds a new record from the service. */
export const mountScoreHistory = (player: Player, { engine }: PlayerParts, tools: SpeakingTools) => {
  const { root, options, state, lifetime } = player;
  const host = partOf(root, '[data-study-score-history]');
  let records: PronunciationRecord[] = [];
  let kind: PracticeKind = 'sentence';

  const refreshScores = () => {
    if (lifetime.ended) return;
    const wasOpen = host.querySelector('details')?.open === true;
    setMarkup(host, tools.pronunciationHistory(records, [options.course.id, options.course.sourceId], kind));
    partOf<HTMLDetailsElement>(host, 'details').open = wasOpen;
  };

  const addRecords = (later: PronunciationRecord[], earlier: PronunciationRecord[]) => {
    records = [...later, ...earlier.filter((one) => !later.some((other) => isSamePractice(one, other)))];
    refreshScores();
  };

  answerClicks(host, lifetime, {
    '[data-score-history-kind]': ({ dataset }) => {
      kind = asPracticeKind(dataset.scoreHistoryKind);
      refreshScores();
      focusQuietly(partOf(host, '[aria-pressed="true"]'));
    },
    '[data-study-history-start]': ({ dataset }) => {
      engine.stopShadow({ preservePlayback: true });
      // A chosen row would keep the panel from following the film to that sentence.
      state.selectedRow = undefined;
      void engine.seekTo(Number(dataset.studyHistoryStart));
    },
  });

  // Tells no failure: the learner has not asked for the list, and an empty one would be untrue.
  options.scoreHistoryApi?.().then(
    // On a slow network, a new score may arrive before the list.
    (reply) => addRecords(records, readPronunciationRecords(reply.records)),
    () => {},
  );

  return (record: PronunciationRecord | undefined) => {
    if (record) addRecords([record], records);
  };
};
