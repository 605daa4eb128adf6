// The children's episodes whose content was reviewed, and the practice clips cut from them on their subtitle times.

import reviews from './reviewed_clips.json';
import type { PlanDemand } from './starting_point';

/** Also stored with every recommendation. */
export const PLAN_REVIEW_VERSION = '20261009-preschool-v2';

export interface PlanClip {
  readonly id: string;
  readonly start: number;
  readonly end: number;
  readonly demand: PlanDemand;
  readonly keywords: readonly { en: string; zh: string }[];
  readonly question: string;
  readonly answer: string;
  /** The sentence to listen to and repeat. */
  readonly echo: { start: number; end: number; en: string; zh: string };
  /** Present on every clip that is practised with an adult. */
  readonly parentSupport?: string;
}

export interface PlanContentReview {
  readonly id: string;
  readonly courseId: string;
  /** The version of the course that was reviewed. The review holds for no other. */
  readonly contentVersion: string;
  readonly reviewerType: string;
  readonly reviewedAt: string;
  readonly reviewScope: string;
  /** Years, both ends included. */
  readonly minAge: number;
  readonly maxAge: number;
  readonly adultAccompanimentRequired: boolean;
  readonly rightsEvidence: string;
  readonly expiresAt?: string;
  readonly readyTasks: readonly string[];
  readonly topics: readonly string[];
  readonly clips: readonly PlanClip[];
}

/** Made by `npm run content` from tools/content/plan_clips.txt. */
export const PLAN_CONTENT_REVIEWS = reviews as readonly PlanContentReview[];
