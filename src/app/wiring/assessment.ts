// What the main page needs for the start assessment.

import { v3AssessmentEntry } from '../../assessment/entry_page';
import { state } from '../../core/state';
import { laterView } from '../later_view';
import type { Wiring } from './wiring';

export const assessmentWiring = {
  views: {
    'assessment-entry': () =>
      state.authed ? laterView({ name: '学习起点测评', tab: 'learning' }) : v3AssessmentEntry(),
  },
} satisfies Wiring;
