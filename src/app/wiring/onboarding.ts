// What the main page needs for guiding and supporting the learner.

import { listen } from '../../core/lifetime';
import { renderAbout, renderLegalDocument } from '../../onboarding/legal_pages';
import { handleSupportKey, supportCommands } from '../../onboarding/support_dialog';
import type { Wiring } from './wiring';

export const onboardingWiring = {
  views: {
    about: renderAbout,
    terms: () => renderLegalDocument('terms'),
    privacy: () => renderLegalDocument('privacy'),
  },
  commands: [supportCommands],
  listen: () => {
    // A tap on the dialog's veil leaves the focus on the body, outside the app root.
    listen(document, 'keydown', handleSupportKey);
  },
} satisfies Wiring;
