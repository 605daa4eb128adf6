// The sign-in screen of the current interface: signing in, registering, resetting a password, connecting a source.

import { CONTENT_SOURCES, type ContentSource } from '../../core/session/account_session';
import { closestTo, focusIsLost, focusQuietly } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { isOneOf } from '../../core/values/outside';
import { leaveForm, leftForm } from './left_form';
import { plainNumber } from './password_rule';
import {
  clearFeedback,
  clearSecrets,
  isConnectingLogin,
  offerDevices,
  sendAction,
  startScreen,
  submitAction,
  type SignInPurpose,
  type SignInScreen,
} from './screen_state';
import { createSignInActions, type SignInHost } from './sign_in_actions';
import { sendButtonState, signInView } from './sign_in_view';

export interface AccountOptions extends SignInPurpose {
  onSignedIn: SignInHost['onSignedIn'];
  hasNewSession: SignInHost['hasNewSession'];
  onSourceChange?: (source: ContentSource) => void;
  /** Signs in without an account of one's own. Its button is shown only when this is given. */
  onLocal?: () => Promise<void>;
}

const typedFields = ['phone', 'password', 'smsCode'] as const;

const fieldNamed = (root: HTMLElement, name: string) => root.querySelector<HTMLInputElement>(`input[name="${name}"]`);

/** A field that the form does not show keeps its last value. */
const readForm = (root: HTMLElement, { draft }: SignInScreen): void => {
  for (const name of typedFields) draft[name] = fieldNamed(root, name)?.value ?? draft[name];
  draft.acceptedTerms = fieldNamed(root, 'acceptedTerms')?.checked ?? draft.acceptedTerms;
  draft.confirmReplacement = fieldNamed(root, 'confirmReplacement')?.checked ?? false;
  draft.replaceDeviceId = root.querySelector<HTMLInputElement>('[name="replaceDeviceId"]:checked')?.value ?? '';
};

const fillForm = (root: HTMLElement, { draft }: SignInScreen): void => {
  for (const name of typedFields) {
    const field = fieldNamed(root, name);
    if (field) field.value = draft[name];
  }
};

/** The click that sends the form comes before the browser checks the field, also when it is made by the enter key. */
const tidyIdentifier = (root: HTMLElement): void => {
  const field = fieldNamed(root, 'phone');
  if (!field) return;
  field.value = field.value.trim();
  // An account name may look like a number in groups, and stays as it was typed.
  if (field.validity.patternMismatch) field.value = plainNumber(field.value);
};

/** A reply may come while the learner types, so focus, caret and the open help outlast a redraw. */
const keepPlace = (root: HTMLElement): (() => void) => {
  const focused = typedFields.map((name) => fieldNamed(root, name)).find((field) => field === document.activeElement);
  const caret = [focused?.selectionStart ?? null, focused?.selectionEnd ?? null] as const;
  const helpIsOpen = root.querySelector('[data-account-help][open]') !== null;
  return () => {
    root.querySelector('[data-account-help]')?.toggleAttribute('open', helpIsOpen);
    const field = focused && fieldNamed(root, focused.name);
    focusQuietly(field);
    field?.setSelectionRange(...caret);
  };
};

/** A refusal may come with a list of devices or a device code, which can stand below the edge of the screen. */
const revealFeedback = (root: HTMLElement): void => {
  for (const selector of ['.auth-devices', '[data-account-device]', '.auth-feedback:not(:empty)']) {
    root.querySelector(selector)?.scrollIntoView({ block: 'nearest' });
  }
};

/** A typed field comes last, because its keyboard would cover the devices or the device code. */
const fieldToGoOnWith = (root: HTMLElement) =>
  root.querySelector<HTMLElement>('.auth-devices input, [data-account-device-code]') ??
  typedFields.map((name) => fieldNamed(root, name)).find((field) => field && !field.value) ??
  fieldNamed(root, 'smsCode') ??
  fieldNamed(root, 'password');

const refreshSendButton = (root: HTMLElement, screen: SignInScreen): void => {
  const button = root.querySelector<HTMLButtonElement>('[data-account-send]');
  if (!button) return;
  const { disabled, label } = sendButtonState(screen);
  button.disabled = disabled;
  button.textContent = label;
};

export const mountAccount = (root: HTMLElement, options: AccountOptions): Dispose => {
  const lifetime = createLifetime();
  const screen = leftForm(options.mode) ?? startScreen(options);
  const { onSignedIn, hasNewSession, onSourceChange, onLocal } = options;
  const setting = { summit: document.documentElement.dataset.product === 'summit', localPreview: Boolean(onLocal) };

  const show = () => {
    if (lifetime.ended) return;
    const restorePlace = keepPlace(root);
    setMarkup(root, signInView(screen, setting));
    root.closest('.auth-shell')?.setAttribute('data-mode', screen.mode);
    fillForm(root, screen);
    restorePlace();
    // The pressed button was disabled during the request, and has lost the focus.
    const answered = screen.error || screen.notice;
    if (answered && focusIsLost()) focusQuietly(fieldToGoOnWith(root));
    revealFeedback(root);
  };
  const actions = createSignInActions(screen, { lifetime, show, onSignedIn, hasNewSession });

  // The list of devices and the device code belong to the account that was tried, so they go when its name is changed.
  const dropDeviceList = () => {
    offerDevices(screen, []);
    root.querySelector('.auth-devices')?.remove();
  };
  const dropDeviceCode = () => {
    screen.pendingDeviceId = '';
    root.querySelector('[data-account-device]')?.remove();
  };

  const chooseSource = (source: string) => {
    if (!isOneOf(CONTENT_SOURCES, source)) return;
    screen.source = source;
    screen.draft.smsCode = '';
    fillForm(root, screen);
    dropDeviceList();
    onSourceChange?.(source);
  };

  const buttons: Record<string, (value: string) => void | Promise<void>> = {
    'data-account-send': () => actions.perform(sendAction(screen)),
    'data-account-remembered': actions.connectRemembered,
    'data-account-recheck': actions.checkRemembered,
    'data-account-local': () => onLocal && actions.enterPreview(onLocal),
    'data-account-mode': (mode) => {
      screen.smsMode = mode === 'sms';
      clearFeedback(screen);
      show();
      focusQuietly(root.querySelector<HTMLElement>('[aria-pressed="true"]'));
    },
    // A password reset turns the form into a sign-in without a change of route, so the router cannot lead back.
    'data-route': (view) => {
      if (view !== options.mode) return;
      screen.mode = view;
      screen.smsMode = false;
      clearFeedback(screen);
      show();
    },
    'data-account-other': () => {
      screen.usePassword = true;
      clearFeedback(screen);
      show();
    },
  };

  lifetime.listen(root, 'input', (event) => {
    readForm(root, screen);
    if (!closestTo(event, '[name="phone"], [name="password"]')) return;
    dropDeviceList();
    dropDeviceCode();
  });
  lifetime.listen(root, 'change', (event) => {
    readForm(root, screen);
    chooseSource(closestTo<HTMLSelectElement>(event, '[name="recoverySource"]')?.value ?? '');
  });
  lifetime.listen(root, 'click', (event) => {
    const button = closestTo(event, 'button');
    if (!button || screen.busy) return;
    tidyIdentifier(root);
    readForm(root, screen);
    for (const { name, value } of button.attributes) void buttons[name]?.(value);
  });
  lifetime.listen(root, 'submit', (event) => {
    event.preventDefault();
    if (screen.busy) return;
    readForm(root, screen);
    void actions.perform(submitAction(screen));
  });
  lifetime.every(1000, () => refreshSendButton(root, screen));
  lifetime.add(() => {
    leaveForm(options.mode, screen);
    clearSecrets(screen);
  });

  if (isConnectingLogin(screen)) void actions.checkRemembered();
  else show();
  return lifetime.end;
};
