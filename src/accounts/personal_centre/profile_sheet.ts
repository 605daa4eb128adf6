// The sheet "个人资料": name and avatar in one form, the learner's basic facts in another.

import { answerClicks } from '../../core/clicks';
import { findAll, focusQuietly, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, setMarkup, type Markup } from '../../core/markup';
import { browserLearnerId } from '../../core/session/learner_scope';
import { failureMessage, failureStatus } from '../../core/session/transport';
import { state } from '../../core/state';
import { learnerProfileAddress, readLearnerProfileReply, type LearnerProfile } from '../profile/learner_profile';
import { appearanceFields, appearanceFormValue } from '../profile/avatars';
import { PROFILE_UNREACHABLE, profileFields, profileFormValue, type ProfileOptions } from '../profile/profile_form';
import { saveProfile } from '../profile/profile_sync';
import { bindSheet, sheetHead } from './sheet';

const CONFLICT = '资料已有新的修改，当前填写内容已保留。请读取最新资料后核对。';

/** One for each tab. */
const forms = [
  {
    tab: 'appearance',
    label: '头像与名称',
    mark: 'data-appearance-form',
    saveLabel: '保存修改',
    fields: appearanceFields,
    value: appearanceFormValue,
  },
  {
    tab: 'basic',
    label: '基础资料',
    mark: 'data-personal-form',
    saveLabel: '保存资料',
    fields: profileFields,
    value: profileFormValue,
  },
] as const;

type FormKind = (typeof forms)[number];

/**
 * This form gets its fields when it is first opened: with all the avatars they would be the greater part of the page.
 */
const [appearanceForm] = forms;

const tabButton = ({ tab, label }: FormKind) =>
  html`<button type="button" class="v3-tab" data-profile-tab="${tab}">${label}</button>`;

const formView = ({ mark, fields, saveLabel }: FormKind, profile?: LearnerProfile | null) => html`
  <form class="v3-sheet-body" ${mark}>
    <div data-profile-fields>${mark !== appearanceForm.mark && fields(profile)}</div>
    <footer class="v3-sheet-foot">
      <p role="status" data-profile-status></p>
      <button type="button" class="v3-secondary" data-profile-reread hidden>读取最新资料并重新填写</button>
      <button type="submit" class="v3-primary">${saveLabel}</button>
    </footer>
  </form>`;

export const profileSheet = (profile?: LearnerProfile | null): Markup => html`
  <dialog class="v3-profile-sheet" data-profile-dialog aria-labelledby="profile-title">
    ${sheetHead('profile-title', '个人资料')}
    <nav class="v3-sheet-tabs" aria-label="个人资料分类">${forms.map(tabButton)}</nav>
    ${forms.map((kind) => formView(kind, profile))}
  </dialog>`;

const tell = (form: HTMLFormElement, message: string, role: 'status' | 'alert' = 'status'): void => {
  const line = partOf(form, '[data-profile-status]');
  line.setAttribute('role', role);
  line.textContent = message;
};

const offerReread = (form: HTMLFormElement, offered: boolean): void => {
  partOf(form, '[data-profile-reread]').hidden = !offered;
};

interface LeftFields {
  address: string;
  revision: number;
  fields: HTMLElement;
}

/** A redraw finds the fields as they were left, with what was typed, unless the stored profile has changed since. */
const leftFields = new Map<FormKind, LeftFields>();

/** `root` holds the sheet and the identity button that opens it. */
export const mountProfileSheet = (root: HTMLElement, { account, data, api, onSaved }: ProfileOptions): Dispose => {
  const lifetime = createLifetime();
  const dialog = partOf<HTMLDialogElement>(root, '[data-profile-dialog]');
  const opener = partOf(root, '[data-personal-appearance]');
  const address = learnerProfileAddress(account, browserLearnerId());
  const revision = data?.profile?.revision ?? 0;
  /** The revision that each form was filled from. A save must not undo another device's change that came in between. */
  const revisions = { appearance: revision, basic: revision };
  let busy = false;
  const sheet = bindSheet(dialog, lifetime, { opener, isHeld: () => busy });

  const formOf = ({ mark }: FormKind) => partOf<HTMLFormElement>(dialog, `[${mark}]`);

  const fieldsOf = (kind: FormKind) => partOf(formOf(kind), '[data-profile-fields]');

  const fill = (kind: FormKind, profile?: LearnerProfile | null) => setMarkup(fieldsOf(kind), kind.fields(profile));

  const keepFields = (kind: FormKind) => {
    const left = leftFields.get(kind);
    if (left?.address === address && left.revision >= revision) {
      revisions[kind.tab] = left.revision;
      fieldsOf(kind).replaceWith(left.fields);
      // Every save has to be confirmed.
      for (const box of findAll<HTMLInputElement>(left.fields, '[name=confirmed]')) box.checked = false;
    }
    lifetime.add(() => {
      leftFields.delete(kind);
      // Whoever comes back from another page would save what was given up together with something else.
      if (state.view !== 'profile') return;
      leftFields.set(kind, { address, revision: revisions[kind.tab], fields: fieldsOf(kind) });
    });
  };

  const showTab = (tab: string | undefined) => {
    for (const kind of forms) formOf(kind).hidden = kind.tab !== tab;
    for (const button of findAll(dialog, '[data-profile-tab]')) {
      button.setAttribute('aria-pressed', String(button.dataset.profileTab === tab));
    }
  };

  /** One save or re-read at a time. */
  const perform = async (form: HTMLFormElement, work: () => Promise<void>) => {
    if (busy) return;
    const saveButton = partOf<HTMLButtonElement>(form, '[type="submit"]');
    busy = saveButton.disabled = true;
    await work().catch((failure: unknown) => {
      const conflict = failureStatus(failure) === 409;
      tell(form, conflict ? CONFLICT : failureMessage(failure, PROFILE_UNREACHABLE), 'alert');
      if (conflict) offerReread(form, true);
    });
    busy = saveButton.disabled = false;
    // A button that is disabled or hidden drops the focus behind the sheet.
    if (dialog.open && !dialog.contains(document.activeElement)) focusQuietly(saveButton);
  };

  const save = async (kind: FormKind, form: HTMLFormElement) => {
    tell(form, '正在保存…');
    offerReread(form, false);
    await saveProfile(api, address, kind.value(form), revisions[kind.tab]);
    if (lifetime.ended) return;
    sheet.close();
    onSaved();
  };

  const reread = async (kind: FormKind, form: HTMLFormElement) => {
    const { profile } = readLearnerProfileReply(await api(address));
    revisions[kind.tab] = profile?.revision ?? 0;
    fill(kind, profile);
    tell(form, '已读取最新资料，请核对后再保存。');
    offerReread(form, false);
  };

  for (const kind of forms) {
    const form = formOf(kind);
    keepFields(kind);
    lifetime.listen(form, 'submit', (event) => {
      event.preventDefault();
      void perform(form, () => save(kind, form));
    });
    lifetime.listen(partOf(form, '[data-profile-reread]'), 'click', () => void perform(form, () => reread(kind, form)));
  }
  answerClicks(dialog, lifetime, { '[data-profile-tab]': (tab) => busy || showTab(tab.dataset.profileTab) });
  lifetime.listen(opener, 'click', () => {
    if (busy) return;
    if (!fieldsOf(appearanceForm).hasChildNodes()) fill(appearanceForm, data?.profile);
    showTab('appearance');
    sheet.open();
  });
  return lifetime.end;
};
