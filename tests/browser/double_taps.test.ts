import { test, visit, type Device } from './support/harness';
import { viewOf } from './support/screen';

/** The second tap of a double tap, on what the first one has brought there. */
const tapAgain = async (phone: Device, selector: string) => {
  await phone.hover(selector);
  await phone.mouse.down({ clickCount: 2 });
  await phone.mouse.up({ clickCount: 2 });
};

test('the second tap of a double tap answers nothing on a screen or dialog that the first has opened', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await phone.click('.v3-nav [data-route=profile]');
  await viewOf(phone).toBe('profile');
  await tapAgain(phone, '.v3-nav [data-route=learning]');

  await phone.click('[data-personal-appearance]');
  await tapAgain(phone, '.v3-profile-sheet[open] [data-sheet-close]');
  await phone.click('.v3-profile-sheet[open] [data-sheet-close]');

  await phone.click('.v3-nav [data-route=library]');
  await viewOf(phone).toBe('library');
  await phone.goBack();
  await viewOf(phone).toBe('profile');
});
