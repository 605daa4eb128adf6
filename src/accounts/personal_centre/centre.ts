// The personal centre at work: its two sheets, the check of course access, and the ways to the account's own pages.

import { findAll, revealSection } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { state } from '../../core/state';
import { mountCompactCloudSync, type HandOffSteps } from '../cloud/cloud_handoff';
import type { ProfileOptions } from '../profile/profile_form';
import { mountCourseAccess, type SourceSession } from './course_access';
import { mountHistorySheet } from './history_sheet';
import { mountProfileSheet } from './profile_sheet';

interface PersonalOptions extends ProfileOptions {
  sourceSession: SourceSession;
  openAccountDeletion: () => void;
  handOff: HandOffSteps;
  onSheetClosed: () => void;
}

/** `root` is the frame that `personalView` draws. */
export const mountPersonal = (root: HTMLElement, options: PersonalOptions): Dispose => {
  const lifetime = createLifetime();
  for (const sheet of findAll(root, 'dialog')) lifetime.listen(sheet, 'close', options.onSheetClosed);
  lifetime.add(mountProfileSheet(root, options));
  lifetime.add(mountHistorySheet(root, options));

  // Sending their requests takes an old phone most of a frame, and both offer nothing before the answers come.
  lifetime.afterPaint(() => {
    const stopCloudPanel = mountCompactCloudSync(root, options.handOff);
    if (stopCloudPanel) lifetime.add(stopCloudPanel);
    const accessBox = root.querySelector<HTMLElement>('.v3-access');
    if (accessBox) lifetime.add(mountCourseAccess(accessBox, options.sourceSession));
  });

  // Only an account that came from a content source has this button and the access box.
  const deleteButton = root.querySelector('[data-account-delete-open]');
  if (deleteButton) lifetime.listen(deleteButton, 'click', options.openAccountDeletion);
  const { requestedSection } = state;
  if (requestedSection) {
    // The place noted on the last visit is restored first.
    lifetime.nextFrame(() => {
      state.requestedSection = undefined;
      revealSection(document.getElementById(requestedSection));
    });
  }
  return lifetime.end;
};
