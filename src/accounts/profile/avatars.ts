// A learner's picture, with or without a crown, and the form in which picture and display name are chosen.

import { classes, html, type Markup } from '../../core/markup';
import { asText } from '../../core/values/outside';
import { AVATAR_CHOICES, avatarChoice, type AvatarChoice } from './avatar_table';
import type { LearnerProfile } from './learner_profile';
import { NAME_LENGTH } from './profile_tables';
import { crownSvg, type CrownAward } from './crowns';

/**
 * Null and undefined are allowed, so a learner without a profile gets the default picture.
 */
type Appearance = Partial<Pick<LearnerProfile, 'name' | 'avatarId'>> | null | undefined;

interface AvatarOptions {
  /**
   * Null and a missing award both mean no crown.
   */
  award?: CrownAward | null;
  size?: 'small' | 'normal' | 'large';
  /** True when something beside the picture says already whose it is. */
  decorative?: boolean;
}

/**
 * With `decorative` the picture gets an empty alternative text and the whole span is hidden from
 * screen readers, so they do not hear the same name twice.
 */
export const avatarView = (profile: Appearance, { award, size = 'normal', decorative }: AvatarOptions = {}): Markup => {
  // The markup carries the id of the picture found, which differs from the stored id when that one
  // is unknown.
  const avatar = avatarChoice(profile?.avatarId);
  return html`
    <span class="${classes('v3-avatar v3-cat-ground', `v3-avatar-${size}`, award && 'has-crown')}" data-avatar-id="${avatar.id}"
      ${award && html`data-avatar-crown="${award.tier}"`} ${decorative && html`aria-hidden="true"`}>
      <span class="v3-avatar-portrait">
        <img src="./assets/v3/${avatar.file}" alt="${!decorative && avatar.label}" decoding="async">
      </span>
      ${award && crownSvg(award)}
    </span>`;
};

const isClassic = ({ id }: AvatarChoice): boolean => !id.startsWith('logo-');

/**
 * Every radio has the same name, so the open group and the folded one together allow a single
 * choice.
 */
const avatarOption = ({ id, label }: AvatarChoice, selected: AvatarChoice) => html`
  <label>
    <input type="radio" name="avatarId" value="${id}" ${id === selected.id && 'checked'}>
    ${avatarView({ avatarId: id }, { decorative: true })}
    <b>${label}</b>
    <span aria-hidden="true">✓</span>
  </label>`;

const avatarPicker = (profile: Appearance): Markup => {
  // Resolved once for both groups. An unknown stored id thus preselects the default, and saving
  // the form replaces the old id.
  const selected = avatarChoice(profile?.avatarId);
  const options = (choices: AvatarChoice[]) =>
    html`<div class="v3-avatar-options">${choices.map((choice) => avatarOption(choice, selected))}</div>`;
  // The classic avatars are folded away, so the summary names the current one when it is among
  // them. Otherwise the learner would see no selected picture.
  return html`
    <fieldset class="v3-avatar-picker">
      <legend>选择我的柏柏猫</legend>
      ${options(AVATAR_CHOICES.filter((choice) => !isClassic(choice)))}
      <details class="v3-fold-line">
        <summary>经典头像${isClassic(selected) && ` · 当前：${selected.label}`}</summary>
        ${options(AVATAR_CHOICES.filter(isClassic))}
      </details>
    </fieldset>`;
};

/**
 * Holds the fields without a form element. The caller supplies the form and later passes it to
 * `appearanceFormValue`, which relies on the names `name` and `avatarId`.
 */
export const appearanceFields = (profile: Appearance): Markup => html`
  <label class="v3-field">
    <span>显示名称</span>
    <input name="name" type="text" maxlength="${NAME_LENGTH}" required autocomplete="nickname"
      placeholder="怎么称呼你？" value="${profile?.name}">
  </label>
  ${avatarPicker(profile)}`;

export const appearanceFormValue = (form: HTMLFormElement) => {
  // Inputs inside the closed fold count too. A field that is absent gives null, which `asText`
  // turns into text.
  const fields = new FormData(form);
  return { action: 'appearance', name: asText(fields.get('name')), avatarId: asText(fields.get('avatarId')) };
};
