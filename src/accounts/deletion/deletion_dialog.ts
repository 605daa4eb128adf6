// The dialog in which an account is deleted. The server decides every state; the dialog shows it and offers its step.

import { closestTo, findAll, focusIsLost, focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { elementFrom, setMarkup } from '../../core/markup';
import { showAppDialog } from '../../core/shell/dialogs';
import { asNumber, type JsonRecord } from '../../core/values/outside';
import { readAccountSession, sourceAccountId } from '../../core/session/account_session';
import { SESSION_ADDRESS } from '../../core/session/learner_scope';
import { failureCode, failureMessage } from '../../core/session/transport';
import { NO_ANSWER, type PageRequest } from '../page_requests';
import { learnerProfileAddress, readLearnerProfileReply } from '../profile/learner_profile';
import { cooldownEnd, cooldownSeconds } from '../sign_in/sms_codes';
import { noteDeletionSent } from './deleted_records';
import { deletionDialogFrame, deletionDialogView, deletionWarning } from './deletion_dialog_view';
import { CONFIRMATION, deletionEndpoint, readDeletionStatus, type DeletionStatus } from './deletion_protocol';

/**
 * The reads of session, profile and status all pass this limit. Prepare and commit pass none.
 */
const STATUS_TIMEOUT = 15_000;
const SMS_TIMEOUT = 25_000;
/**
 * Serves both as the fallback text of the commit step and as the error when a commit got no answer
 * and the status read after it did not show completion.
 */
const COMMIT_UNCONFIRMED = '连接中断，注销状态尚未确认，请重新检查后继续。';

type Control = HTMLButtonElement | HTMLInputElement | HTMLSelectElement;

interface DeletionOptions {
  api: PageRequest;
  /** Runs at every "deleted" reply until it has succeeded once. */
  onDeleted: (status: DeletionStatus) => Promise<void>;
}

/** Shows the block of the chosen method and takes the other one out of the form. Both start empty. */
const showChosenMethod = (selector: HTMLSelectElement): void => {
  // The keys must equal the option values of the method select. They are also the endings of the
  // input names, as in `learn-smsCode`.
  const blocks = { password: '[data-delete-password]', smsCode: '[data-delete-sms]' };
  for (const [method, blockSelector] of Object.entries(blocks)) {
    const block = partOf(selector.closest('fieldset')!, blockSelector);
    const shown = selector.value === method;
    block.hidden = !shown;
    // A disabled input is skipped by form validation and by FormData, so the hidden method neither
    // blocks the submit with `required` nor gets sent.
    Object.assign(partOf(block, 'input'), { value: '', required: shown, disabled: !shown });
  }
};

/** By source, what was typed for the chosen method. A source that cannot be verified has no entry. */
const typedCredentials = (form: HTMLFormElement): Record<string, Record<string, string>> => {
  // With `smsCode` chosen for `learn` and 123456 typed, the result is `{ learn: { smsCode:
  // '123456' } }`.
  const typed = new FormData(form);
  return Object.fromEntries(
    findAll<HTMLSelectElement>(form, '[data-delete-method]').map(({ dataset: { deleteMethod: source }, value }) => [
      source,
      { [value]: typed.get(`${source}-${value}`) },
    ]),
  );
};

/** Builds the dialog behind the root's opener button. */
export const mountAccountDeletion = (root: HTMLElement, { api, onDeleted }: DeletionOptions): Dispose => {
  const lifetime = createLifetime();
  const opener = partOf(root, '[data-account-delete-open]');
  const dialog = root.appendChild(elementFrom<HTMLDialogElement>(deletionDialogFrame()));
  /** When the next code may be asked for, by source. Unlike the form, this outlasts a redraw. */
  const cooldownEnds = new Map<string, number>();
  // The last state the server named. A failed request leaves it alone, so the redraw after a
  // failure still offers the step of the last known state.
  let status: DeletionStatus | undefined;
  let family: string[] | undefined;
  // Set only through `lock`. The listeners check it, so that no two steps overlap.
  let busy = false;
  // Turns true only after `onDeleted` has resolved, so a failed run is repeated at the next
  // "deleted" reply.
  let completed = false;

  const tell = (text: string, role: 'status' | 'alert' = 'status') => {
    const line = partOf(dialog, '[data-delete-status]');
    line.setAttribute('role', role);
    line.textContent = text;
  };

  const updateCountdowns = () => {
    for (const button of findAll<HTMLButtonElement>(dialog, '[data-delete-send]')) {
      const left = cooldownSeconds(cooldownEnds.get(button.dataset.deleteSend ?? '') ?? 0);
      button.disabled = busy || left > 0;
      button.textContent = left > 0 ? `${left}秒后重发` : '获取验证码';
    }
  };

  /** Drops typed values and chosen methods, so that no password outlives its request. */
  const draw = () => {
    setMarkup(dialog, deletionDialogView(status, family));
    // The view writes each send button enabled and with its plain label, so running cooldowns must
    // be applied again.
    updateCountdowns();
  };

  /** A redraw takes the focus away. On a phone a focused field would open the keyboard over the message. */
  const focusNextStep = () => {
    if (!dialog.open || !focusIsLost()) return;
    // This takes the first match in document order, not in the order of the selectors: a usable
    // field or checkbox if the form has one, and the refresh button when there is no form.
    const next = dialog.querySelector<HTMLElement>('form input:enabled, form button, [data-delete-refresh]');
    const isTypedInto = next?.matches('input:not([type="checkbox"])');
    if (matchMedia('(hover: hover)').matches || !isTypedInto) focusQuietly(next);
    else focusQuietly(partOf(dialog, '[data-delete-close]'));
  };

  /** Disables every control, and returns the function that gives them back as they were. */
  const lock = (notice: string): Dispose => {
    // Only controls that are enabled now are remembered, so the input of the method not chosen
    // stays disabled after unlocking. A redraw in between would replace these elements, which is
    // why `runStep` draws before locking and after unlocking.
    const enabled = findAll<Control>(dialog, 'button, input, select').filter(({ disabled }) => !disabled);
    const setBusy = (value: boolean) => {
      busy = value;
      for (const control of enabled) control.disabled = value;
      // Has to follow the loop, which on unlocking also enables a send button whose cooldown has
      // just begun.
      updateCountdowns();
    };
    setBusy(true);
    tell(notice);
    return () => setBusy(false);
  };

  // The order matters: the first draw removes typed secrets before the request, and the message
  // comes after the second draw, which empties the status line. A rejected step ends as an alert,
  // so callers need not catch it.
  const runStep = async (step: () => Promise<void>, fallback: string) => {
    draw();
    const unlock = lock('正在处理，请稍候…');
    const error = await step().catch((failure: unknown) => failureMessage(failure, fallback));
    unlock();
    draw();
    if (error) tell(error, 'alert');
    focusNextStep();
  };

  const accept = async (reply: JsonRecord) => {
    const next = readDeletionStatus(reply);
    if (!next) throw new Error('注销服务没有返回明确状态，请重新检查。');
    // Stored before `onDeleted` runs, so the dialog shows the deletion as done even if that
    // callback fails.
    status = next;
    if (next.state !== 'deleted' || completed) return;
    await onDeleted(next);
    completed = true;
  };

  /** Fails once the deletion has begun, since the account is locked then. */
  const nameFamily = async () => {
    const { user } = await api(SESSION_ADDRESS, undefined, STATUS_TIMEOUT);
    const address = learnerProfileAddress(sourceAccountId(readAccountSession(user)), '');
    const { profile, learners } = readLearnerProfileReply(await api(address, undefined, STATUS_TIMEOUT));
    family = [profile?.name ?? '', ...learners.map(({ name }) => name)];
    // Changes the text in place. This runs beside the status request, and a full draw would
    // replace the locked controls or drop what has been typed meanwhile.
    partOf(dialog, '[data-delete-warning]').textContent = deletionWarning(family);
  };

  const readStatus = async () => accept(await api(`${deletionEndpoint}status`, undefined, STATUS_TIMEOUT));

  const post = async (operation: 'prepare' | 'commit', body: object) =>
    accept(await api(deletionEndpoint + operation, { ...body, confirmation: CONFIRMATION }));

  const load = () => {
    // The deletion goes on without the names.
    void nameFamily().catch(() => {});
    return runStep(readStatus, '暂时无法核对注销状态，请重试。');
  };

  const prepare = async (form: HTMLFormElement) => {
    // Read the form first, since the first draw in `runStep` removes it.
    const sourceCredentials = typedCredentials(form);
    // A source without any method has no entry here. The learner is told so without a request, and
    // the other fields keep their contents.
    if (status?.sources.some(({ source }) => !sourceCredentials[source])) {
      return tell('课程身份暂时无法验证，请重新检查状态。', 'alert');
    }
    await runStep(() => post('prepare', { sourceCredentials }), '验证未完成，请重新输入并重试。');
  };

  const sendCommit = async (operationId: string) => {
    // Noted before the request goes out. If the page is lost before the answer,
    // `finishLostDeletion` relies on this note to ask for the receipt at a later start.
    noteDeletionSent(true);
    try {
      await post('commit', { operationId });
    } catch (failure) {
      // The deletion may have started all the same.
      await readStatus().catch(() => undefined);
      // If the status read found the account deleted and `onDeleted` succeeded, the failure no
      // longer counts. A failure of `onDeleted` itself also lands here, and gets a second try
      // through that read.
      if (!completed) throw failureCode(failure) === NO_ANSWER ? new Error(COMMIT_UNCONFIRMED) : failure;
    }
  };

  const commit = async () => {
    // Confirming and resuming both use the id from the latest status, so a retry continues that
    // operation. Without an id nothing is sent.
    const operationId = status?.operationId;
    if (operationId) await runStep(() => sendCommit(operationId), COMMIT_UNCONFIRMED);
  };

  const sendCode = async (source: string) => {
    // Locks without `runStep`, whose redraws would wipe what was typed for the other sources.
    const unlock = lock('正在发送验证码…');
    try {
      const reply = await api(`${deletionEndpoint}sms-send`, { source }, SMS_TIMEOUT);
      cooldownEnds.set(source, cooldownEnd(asNumber(reply.cooldownSeconds)));
      tell('验证码已发送，请查看当前账号绑定手机的短信。');
    } catch (failure) {
      tell(failureMessage(failure, '验证码暂时未发送，请稍后重试。'), 'alert');
    }
    unlock();
  };

  const emptyInputs = () => {
    for (const input of findAll<HTMLInputElement>(dialog, 'input')) input.value = '';
  };

  const close = () => {
    dialog.close();
    emptyInputs();
    opener.focus();
  };

  // Each action gets the value of its attribute. Only `sendCode` uses it, as the source.
  const buttonActions: Record<string, (value: string) => void | Promise<void>> = {
    'data-delete-close': close,
    'data-delete-refresh': load,
    'data-delete-retry': commit,
    'data-delete-send': sendCode,
  };

  lifetime.listen(opener, 'click', () => {
    if (busy) return;
    // `load` draws and locks before it first waits, so the dialog opens with a fresh view.
    void load();
    if (!dialog.open) showAppDialog(dialog);
  });
  lifetime.listen(dialog, 'click', (event) => {
    for (const [attribute, act] of Object.entries(buttonActions)) {
      const button = closestTo(event, `[${attribute}]`);
      if (button && !busy) void act(button.getAttribute(attribute) ?? '');
    }
  });
  lifetime.listen(dialog, 'submit', (event) => {
    event.preventDefault();
    const form = closestTo<HTMLFormElement>(event, 'form');
    if (busy || !form?.reportValidity()) return;
    void (form.hasAttribute('data-delete-prepare') ? prepare(form) : commit());
  });
  lifetime.listen(dialog, 'change', (event) => {
    const selector = closestTo<HTMLSelectElement>(event, '[data-delete-method]');
    if (selector) showChosenMethod(selector);
  });
  // Escape closes the dialog without calling `close`, so the inputs are emptied here. While a step
  // runs, it is held open.
  lifetime.listen(dialog, 'cancel', (event) => (busy ? event.preventDefault() : emptyInputs()));
  lifetime.every(1000, updateCountdowns);
  lifetime.add(() => dialog.remove());
  return lifetime.end;
};
