// The learners space at work: adding and selecting a profile, and that learner's assessment attempts and notes.

import { closestTo, partOf } from '../../core/elements';
import { createOperationId } from '../../core/values/ids';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import { browserLearnerId } from '../../core/session/learner_scope';
import { failureMessage, type JsonApi } from '../../core/session/transport';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { learnerAddress, readLearners, type Learner } from '../profile/learner_profile';
import { profileFormValue } from '../profile/profile_form';
import { attemptHistoryView, quizView, readAttempt, type BasicAssessmentAttempt } from './basic_assessment';
import { createLearnerNotes } from './learner_notes';
import { learnersScreen, type Material } from './learners_view';

interface LearnersOptions {
  account: string;
  courses: readonly Material[];
  api: JsonApi;
}

/**
 * Draws the space into `root`, starts loading the profiles and returns the function that ends it.
 * Without an account nothing is drawn or listened to, but the caller still gets a function to
 * call.
 */
export const mountV3Learners = (root: HTMLElement, { account, courses, api }: LearnersOptions): Dispose => {
  const lifetime = createLifetime();
  if (!account) return lifetime.end;
  const selectionKey = recordKey('bcnV3Learner', account);
  let learners: Learner[] = [];
  let selected = '';
  let attempt: BasicAssessmentAttempt | undefined;
  let busy = false;

  const tell = (message: string) => {
    partOf(root, '[data-learner-status]').textContent = message;
  };
  // Gets the root and not the note box, since each `draw` renders the screen anew and the box has
  // to be looked up again.
  const notes = createLearnerNotes(root, { account, api, tell });
  // Reads `selected` at the time of the call, so `select` must set it before anything is requested
  // for the new learner.
  const request = (name: string, body?: object) => api(learnerAddress(name, account, selected), body);
  const draw = () => setMarkup(root, learnersScreen(learners, selected, courses));

  /** One action at a time, so that the selected learner stays while an answer about them is awaited. */
  const perform = async (action: () => void | Promise<void>) => {
    // An action that comes meanwhile is dropped, not queued.
    if (busy) return;
    busy = true;
    root.setAttribute('aria-busy', 'true');
    tell('');
    try {
      await action();
    } catch (failure) {
      tell(failureMessage(failure, '未完成，原记录已保留'));
    }
    // The failure was caught above, so this is reached either way and the next action is let in.
    busy = false;
    root.removeAttribute('aria-busy');
  };

  const loadAttempts = async () => {
    // `select` waits for the notes before it comes here, and the space may have ended meanwhile.
    if (lifetime.ended) return;
    const reply = await request('basic-assessment');
    setMarkup(partOf(root, '[data-learner-attempts]'), attemptHistoryView(reply));
  };

  // Called without an attempt it clears the one on show, and `quizView` falls back to the
  // introduction.
  const showAttempt = (shown?: BasicAssessmentAttempt) => {
    attempt = shown;
    setMarkup(partOf(root, '[data-learner-quiz]'), quizView(attempt, selected));
  };

  // The history is loaded again afterwards, because an answer may have completed the attempt
  // listed there.
  const askAboutAttempt = async (body: object) => {
    showAttempt(readAttempt(await request('basic-assessment', body)));
    await loadAttempts();
  };

  // The order matters. `selected` comes first, since the screen and the requests read it; the
  // screen is drawn before `notes.bind`, which fills the note box of the new learner. An empty id
  // selects nobody: it is remembered and unbinds the notes, but nothing is loaded.
  const select = async (id: string) => {
    if (lifetime.ended) return;
    selected = id;
    attempt = undefined;
    tryStore(deviceStorage(), selectionKey, id);
    draw();
    notes.bind(id);
    if (!id) return;
    await notes.sync();
    await loadAttempts();
  };

  const addLearner = async (form: HTMLFormElement) => {
    const reply = await request('learners', { ...profileFormValue(form), kind: new FormData(form).get('kind') });
    // The single profile goes through the reader for lists, so it is checked like the others. If
    // nothing usable comes back, the list stays as it was and the present learner is selected
    // again.
    const added = readLearners([reply.learner]);
    learners = [...learners, ...added];
    await select(added[0]?.id ?? selected);
    // Comes last, since `select` draws the screen anew and an earlier message would be lost with
    // the old status line.
    tell('档案已保存');
  };

  const loadLearners = async () => {
    learners = readLearners((await request('learners')).learners);
    // A learner named in the address goes before the one remembered on this device. If the list
    // has no such id, nobody is selected.
    const wanted = browserLearnerId() || deviceStorage().getItem(selectionKey);
    await select(learners.find(({ id }) => id === wanted)?.id ?? '');
  };

  /** By `data-learner-action`. Each gets the value of its button. */
  const actions = {
    // The attempt's id, revision and question are taken from the attempt on show, so they belong
    // to the question whose option was pressed.
    answer: (option: string) =>
      askAboutAttempt({
        action: 'answer',
        attemptId: attempt?.id,
        revision: attempt?.revision,
        questionId: attempt?.question.id,
        selected: option,
        operationId: createOperationId(),
      }),
    readAttempt: (attemptId: string) => askAboutAttempt({ action: 'read', attemptId }),
    leaveAttempt: () => showAttempt(),
    // Records first, so that the sync includes what is in the box now. A text that cannot be
    // stored is reported by `record` without throwing, and the sync still runs.
    saveNote: () => {
      notes.record();
      return notes.sync();
    },
    syncNotes: notes.sync,
    keepLocal: (key: string) => notes.resolve(key, true),
    takeRemote: (key: string) => notes.resolve(key, false),
  };

  lifetime.listen(root, 'click', (event) => {
    const button = closestTo<HTMLButtonElement>(event, '[data-learner-action]');
    const name = button?.dataset.learnerAction ?? '';
    // The name comes from the markup, so it is checked before it is used to look up an action.
    if (button && hasKey(actions, name)) void perform(() => actions[name](button.value));
  });
  lifetime.listen(root, 'submit', (event) => {
    // Without this the browser would send the form itself and leave the page.
    event.preventDefault();
    void perform(() => addLearner(partOf(root, '[data-learner-form]')));
  });
  lifetime.listen(root, 'change', (event) => {
    if (closestTo(event, '[data-learner-material]')) notes.showStoredNote();
    const list = closestTo<HTMLSelectElement>(event, '[data-learner-select]');
    // A choice that is ignored must not stay in the list, above the cards of another learner.
    if (list && busy) list.value = selected;
    else if (list) void perform(() => select(list.value));
  });
  lifetime.listen(root, 'input', (event) => {
    // Goes past `perform`, so typing is recorded even while another action is running.
    if (closestTo(event, '[data-learner-note]')) notes.record();
  });

  // Has to precede `perform`, which first clears the status line and needs it on the screen.
  draw();
  void perform(loadLearners);
  return lifetime.end;
};
