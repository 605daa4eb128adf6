// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { mountProfile } from './profile_form';
import type { LearnerProfileReply } from './learner_profile';

/**
 * The cases neither save nor reload, so each form shows just what it was handed or what was
 * remembered.
 */
const api = () => Promise.reject(new Error('No request is expected.'));

const open = (account: string, profile?: object) => {
  const root = document.createElement('div');
  const data = profile && ({ profile } as LearnerProfileReply);
  const leave = mountProfile(root, { account, data, api, onSaved: () => {} });
  const field = (name: string) => root.querySelector<HTMLInputElement>(`[name=${name}]`)!;
  return { leave, field };
};

test('a form that was left unsaved is found as it was, by its own account and until the stored profile changes', () => {
  const first = open('mother');
  first.field('name').value = '小雨';
  first.field('confirmed').checked = true;
  first.leave();

  const again = open('mother');
  // The empty age is read as 0 and remembered as undefined, so the field comes back empty and not
  // as 0.
  expect([again.field('name').value, again.field('age').value]).toEqual(['小雨', '']);
  expect(again.field('confirmed').checked).toBe(false);
  again.leave();
  // This form is not left, so the one from "mother" stays remembered, and the next case turns on
  // the revision alone: 1 against 0.
  expect(open('neighbour').field('name').value).toBe('');
  expect(open('mother', { name: '晴晴', revision: 1 }).field('name').value).toBe('晴晴');
});
