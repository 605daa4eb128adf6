// What the main page needs for the start assessment, which is a flow for a signed-in learner.

import { v3AssessmentEntry } from '../../assessment/entry_page';
import { followOtherDevices } from '../assessment_flow';
import type { Wiring } from './wiring';

export const assessmentWiring = {
  views: { 'assessment-entry': v3AssessmentEntry },
  listen: followOtherDevices,
} satisfies Wiring;
