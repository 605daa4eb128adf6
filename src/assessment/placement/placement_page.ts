// The program of the listening placement page: from the intro through the questions to the result.

import { closestTo, focusQuietly, jumpTo, partOf } from '../../core/elements';
import { isPlanOf, type PersonalLearningPlan, type PlacementResult } from '../../core/learning/placement_records';
import { createLifetime, createSlot, listen, nextFrame, type Dispose } from '../../core/lifetime';
import { setMarkup, type Markup } from '../../core/markup';
import { installAppRuntime } from '../../core/media/audio_runtime';
import { learnerUrl } from '../../core/session/learner_scope';
import { failureMessage, failureStatus } from '../../core/session/transport';
import { installAppearance } from '../../core/shell/appearance';
import { anotherOwnerIsStored, loadLocal } from '../../core/storage/persistence';
import { installCloudEpochGuard } from '../../core/storage/restore_guard';
import { STORAGE_FULL_MESSAGE } from '../../core/storage/storage';
import { answerActions } from './actions';
import { CORE_COUNT } from './bank';
import {
  archiveDraft,
  currentItem,
  draftToken,
  elapsedSeconds,
  newRun,
  removeDraft,
  resumableRun,
  saveDraft,
  type TestRun,
} from './draft';
import { errorView, loadingView, signedOutView, unfinishedView } from './frame';
import { newHearing } from './hearing';
import { mountIntro } from './intro_screen';
import {
  requestAttempt,
  requestBackground,
  requestBoundary,
  requestResult,
  type Attempt,
  type Background,
} from './protocol';
import { mountQuestion } from './question_screen';
import { mountResult } from './result_screen';
import { readStoredPersonalPlan, readStoredResult, storeOutcome } from './stored_outcome';

/** One screen at a time. While a request is awaited the loading view stands, so no step can be taken twice. */
const createStage = (root: HTMLElement) => {
  // Holds what ends the mounted screen. The plain views have nothing to end, so they leave it
  // empty.
  const screen = createSlot();
  const begin = () => {
    focusQuietly(partOf(root, 'main'));
    jumpTo(0);
  };
  // The old screen is ended before the new one is mounted, since both use the same root and the
  // old one could otherwise still answer actions or redraw. The types tie the options to the mount
  // function they are passed to.
  const show = <Options>(mount: (root: HTMLElement, options: Options) => Dispose, options: Options) => {
    screen.clear();
    screen.hold(mount(root, options));
    begin();
  };
  const showPlain = (view: Markup) => {
    screen.clear();
    setMarkup(root, view);
    begin();
  };
  return {
    show,
    showLoading: () => showPlain(loadingView()),
    // Status 401 leads to the signed-out view, whatever the message; other failures are shown as
    // an error, with `message` handed over for the wording.
    showFailure: (failure: unknown, message: string) =>
      showPlain(failureStatus(failure) === 401 ? signedOutView() : errorView(failureMessage(failure, message))),
    showError: (message: string) => showPlain(errorView(message)),
  };
};

/**
 * Shown when the test is answered but its result could not be fetched. The answers stay in the run
 * that `onRetry` holds, so trying again asks no question twice.
 */
const mountUnfinished = (root: HTMLElement, { message, onRetry }: { message: string; onRetry: () => unknown }) => {
  const lifetime = createLifetime();
  setMarkup(root, unfinishedView(message));
  answerActions(root, lifetime, { complete: onRetry });
  return lifetime.end;
};

/**
 * Changes the run in place, and only after the reply has arrived, so a failed request leaves it as
 * it was. If the reply brings no sequence, the present one stays.
 */
const addBoundaryItems = async (run: TestRun): Promise<void> => {
  const { items, sequence = run.sequence } = await requestBoundary(run.token, run.answers);
  // Items the run already has are kept and not added again: with a and b known, a reply of b and c
  // gives a, b, c.
  run.items = [...run.items, ...items.filter(({ id }) => !run.items.some((known) => known.id === id))];
  run.sequence = sequence;
};

const createFlow = (
  { show, showLoading, showError, showFailure }: ReturnType<typeof createStage>,
  background: Background,
) => {
  const showResult = (result: PlacementResult, plan: PersonalLearningPlan | undefined) =>
    show(mountResult, { result, plan, background, onRestart: restart });

  // The draft is removed only once the result is here. Until then a failure, or a closed page,
  // leaves it in place.
  const finishTest = async (run: TestRun) => {
    showLoading();
    try {
      const outcome = await requestResult(run.token, run.answers, elapsedSeconds(run, Date.now()));
      removeDraft();
      // The server has result and plan, too, so a full storage loses nothing.
      storeOutcome(outcome);
      const stored = readStoredPersonalPlan();
      // A plan in the reply comes first. A stored plan is used only if it belongs to this very
      // result, so the plan of an earlier test is not shown beside a new level.
      showResult(outcome.result, outcome.plan ?? (isPlanOf(stored, outcome.result) ? stored : undefined));
    } catch (failure) {
      show(mountUnfinished, {
        message: failureMessage(failure, '网络连接中断了。'),
        onRetry: () => finishTest(run),
      });
    }
  };

  // A run whose index has no item is complete, and goes on to the result. Otherwise the draft is
  // saved before the question appears, so that it already names this question if the page is
  // closed at once.
  const showQuestion = (run: TestRun): void => {
    const item = currentItem(run);
    if (!item) return void finishTest(run);
    saveDraft(run, Date.now());
    show(mountQuestion, { run, item, onDone: () => nextQuestion(run) });
  };

  const nextQuestion = async (run: TestRun) => {
    // True at the last core question as long as the sequence has not been extended. With a longer
    // sequence the boundary questions are already there, and are not requested again.
    if (run.index === CORE_COUNT - 1 && run.sequence.length === CORE_COUNT) {
      showLoading();
      try {
        await addBoundaryItems(run);
      } catch (failure) {
        // The index has not moved, so the same question returns with its answer and this message,
        // and going on from it repeats the request.
        run.hearing.error = failureMessage(failure, '边界题载入失败，请重试');
        return showQuestion(run);
      }
    }
    // The copy is made after the boundary items were added, so it includes them. It shares the
    // answers with the old run but gets a hearing of its own, since play count, choice and lock
    // belong to one question.
    showQuestion({ ...run, index: run.index + 1, hearing: newHearing() });
  };

  // An existing draft has to be archived first, because showing the first question saves the new
  // run as the draft. If archiving fails, the test does not start.
  const startTest = (attempt: Attempt) => {
    if (archiveDraft(Date.now())) showQuestion(newRun(attempt, Date.now()));
    else showError('原测评草稿暂时无法备份，请释放存储空间后再开始。');
  };

  // No token is sent, so this does not ask to go on with an earlier attempt.
  const restart = () => {
    showLoading();
    return requestAttempt().then(startTest, (failure: unknown) => showFailure(failure, '无法开始新测试'));
  };

  // The draft is looked up here only for the number on the button; resuming reads it again.
  const showIntro = (attempt: Attempt, previous: PlacementResult | undefined) =>
    show(mountIntro, {
      draftIndex: resumableRun(attempt, Date.now())?.index,
      previous,
      onStart: () => startTest(attempt),
      onResume: () => {
        // The intro may have stood open for a while, so the draft is checked at the moment of the
        // tap. If it can no longer be resumed, the attempt starts from its first question.
        const run = resumableRun(attempt, Date.now());
        if (run) showQuestion(run);
        else startTest(attempt);
      },
      onPrevious: () => previous && showResult(previous, readStoredPersonalPlan()),
    });

  return { showIntro, showResult };
};

const init = async (root: HTMLElement): Promise<void> => {
  const stage = createStage(root);
  stage.showLoading();
  try {
    // The token of a stored draft asks the server to continue that attempt, which the draft needs
    // in order to be resumable. Both requests run side by side.
    const [attempt, background] = await Promise.all([requestAttempt(draftToken()), requestBackground()]);
    // What the server knows is stored before the stored result is read below, so that a result
    // from there can count as the previous one.
    if (!storeOutcome(background)) return stage.showError(STORAGE_FULL_MESSAGE);
    const { showIntro, showResult } = createFlow(stage, background);
    const previous = readStoredResult();
    // The hash leads straight to the plan, but only for a learner with a result; others get the
    // intro.
    if (!previous || location.hash !== '#personalize') return showIntro(attempt, previous);
    showResult(previous, readStoredPersonalPlan());
    // The result has just been mounted, so scrolling waits for the next frame. It also has to come
    // after the jump to the top that showing a screen makes.
    nextFrame(() => root.querySelector('#personalize-plan')?.scrollIntoView({ behavior: 'instant' }));
  } catch (failure) {
    stage.showFailure(failure, '固定题库校验失败');
  }
};

/**
 * Changes the link during the click itself, so links drawn later are covered without being
 * prepared.
 */
const keepLearnerInLink = (event: Event): void => {
  const link = closestTo<HTMLAnchorElement>(event, 'a[href]');
  if (link) link.href = learnerUrl(link.href);
};

export const startPlacementPage = (root: HTMLElement): void => {
  installAppearance();
  installAppRuntime();
  // The plan keys name no account, and a cloud synchronisation that is not taken in now would be laid over them later.
  installCloudEpochGuard(anotherOwnerIsStored);
  loadLocal();
  // This lifetime is never ended: the reload button can appear in a view without a lifetime of its
  // own, so the page answers it throughout.
  answerActions(root, createLifetime(), { reload: () => location.reload() });
  // In the capture phase the address is rewritten before handlers on the link run and before the
  // browser follows it.
  listen(document, 'click', keepLearnerInLink, { capture: true });
  void init(root);
};
