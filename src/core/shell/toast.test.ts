// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { showAppDialog } from './dialogs';
import { showToast } from './toast';

test('a message lies on the dialog that is open, and outlasts it', () => {
  const dialog = document.body.appendChild(document.createElement('dialog'));
  showAppDialog(dialog);
  showToast('空间不足');
  expect(dialog.textContent).toBe('空间不足');
  // The toast sits inside the dialog, because that was open when `showToast` chose a host. The
  // `close` event then moves it to the body.
  dialog.close();
  expect([dialog.textContent, document.querySelector('body > .toast')?.textContent]).toEqual(['', '空间不足']);
});
