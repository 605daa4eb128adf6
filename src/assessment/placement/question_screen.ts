// The screen of one question: hearing it, locking the first answer, and recording what a second hearing has changed.

import { onFirstTap } from '../../core/clicks';
import { closestTo, findAll, focusIsLost, focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { failureMessage } from '../../core/session/transport';
import { answerActions } from './actions';
import type { ListeningBankItem } from './bank';
import { isOwnDraft, saveDraft, type TestRun } from './draft';
import { canLock, passKey, type PlacementAnswer } from './hearing';
import { createItemPlayer } from './item_player';
import { uploadAnswer } from './protocol';
import { questionView } from './question_view';

const stepsByKey: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** The options are announced as radio buttons, among which the arrow keys choose. */
const moveChoice = (event: KeyboardEvent): void => {
  const option = closestTo(event, '.lp-option');
  const step = stepsByKey[event.key];
  // An arrow together with another key belongs to the browser.
  if (!option || !step || event.altKey || event.ctrlKey || event.metaKey) return;
  event.preventDefault();
  const options = findAll(option.parentElement!, '.lp-option');
  const next = options[(options.indexOf(option) + step + options.length) % options.length]!;
  next.focus();
  next.click();
};

interface QuestionOptions {
  run: TestRun;
  item: ListeningBankItem;
  onDone: () => unknown;
}

const toTenths = (seconds: number): number => Math.round(seconds * 10) / 10;

export const mountQuestion = (root: HTMLElement, { run, item, onDone }: QuestionOptions): Dispose => {
  const { hearing, answers } = run;
  const { durationSeconds: duration } = item.audio;
  const lifetime = createLifetime();
  setMarkup(root, questionView(run, item, { position: 0, duration }, Date.now()));

  // The audio element outlasts every redraw, so nothing that is drawn can cut a pass short.
  const draw = () => {
    const steps = partOf(root, '.lp-answer-actions');
    const isStepping = steps.contains(document.activeElement);
    updateMarkup(root, questionView(run, item, player.playhead(), Date.now()));
    // If the focused button has given way to the next step, the Tab key has to lead on from there.
    if (isStepping && focusIsLost()) focusQuietly(steps);
  };
  const saveAndDraw = () => {
    saveDraft(run, Date.now());
    draw();
  };
  const player = createItemPlayer(partOf(root, 'audio'), { hearing, duration, lifetime, onChange: saveAndDraw });

  const endPass = () => {
    const early = hearing.pass !== 'ended';
    player.stop();
    const listened = toTenths(hearing.listenSeconds[passKey(hearing)]);
    return { early, listened, length: toTenths(player.playhead().duration), at: new Date().toISOString() };
  };

  /** The test does not wait for the upload. If it fails nothing is lost, since the completion carries every answer. */
  const upload = (answer: PlacementAnswer) =>
    uploadAnswer(run.token, item.id, answer).catch((failure: unknown) => {
      if (lifetime.ended) return;
      hearing.error = `首听已保存在本机，服务端同步未完成：${failureMessage(failure, '网络连接中断。')}`;
      draw();
    });

  const submitFirstAnswer = () => {
    if (hearing.firstLocked || !canLock(hearing)) return;
    const { early, listened, length, at } = endPass();
    const answer = {
      firstOptionId: hearing.selectedOptionId,
      finalOptionId: hearing.selectedOptionId,
      playCount: hearing.playCount,
      firstListenedSeconds: listened,
      firstAudioDurationSeconds: length,
      firstEndedEarly: early,
      firstAnsweredAt: at,
    };
    answers[item.id] = answer;
    hearing.firstLocked = true;
    saveAndDraw();
    void upload(answer);
  };

  const submitSecondAnswer = () => {
    const { early, listened, length, at } = endPass();
    answers[item.id] = {
      ...answers[item.id]!,
      finalOptionId: hearing.selectedOptionId,
      playCount: hearing.playCount,
      secondListenedSeconds: listened,
      secondAudioDurationSeconds: length,
      secondEndedEarly: early,
      finalAnsweredAt: at,
    };
    saveDraft(run, Date.now());
    onDone();
  };

  answerActions(root, lifetime, {
    choose: ({ dataset }) => {
      hearing.selectedOptionId = dataset.optionId || hearing.selectedOptionId;
      saveAndDraw();
    },
    'submit-first': submitFirstAnswer,
    // These buttons appear where another was pressed, so a double tap would start or skip the second hearing.
    play: onFirstTap(player.play),
    next: onFirstTap(onDone),
    'lock-second': submitSecondAnswer,
    'finish-second': onFirstTap(submitSecondAnswer),
  });
  lifetime.listen(root, 'keydown', moveChoice);
  lifetime.every(1000, draw);
  lifetime.listen(window, 'pagehide', () => {
    player.captureListenPosition();
    // Only the tab that went on with the test saves. One that was forgotten at an earlier question would take later
    // answers away.
    if (isOwnDraft()) saveDraft(run, Date.now());
  });
  return lifetime.end;
};
