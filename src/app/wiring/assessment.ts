// What the main page needs for the start assessment. For a learner who is signed in it is a flow.

import { v3AssessmentEntry } from '../../assessment/entry_page';
import type { Wiring } from './wiring';

export const assessmentWiring = { views: { 'assessment-entry': v3AssessmentEntry } } satisfies Wiring;
