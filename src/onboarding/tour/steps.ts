// What a step of the guided tour is.

/** Clicks `trigger` once, unless something on the page matches `when`. */
export interface Preparation {
  trigger: string;
  when: string;
}

export interface TourStep {
  /** Also the name of the step's recording. */
  id: string;
  /** A view, or one of the places that `locateTourRoute` knows. */
  route: string;
  title: string;
  text: string;
  hint: string;
  /** The best target first. The others are for when that is not on the screen. */
  targets: string[];
  prepare: Preparation[];
  recordedVoice: boolean;
  /** Read in place of `text` when no target is found. */
  unavailable?: string;
  /** Absent on the install card, which belongs to no topic. */
  topic?: string;
  topicTitle?: string;
  /** The step's place in its topic, from 1. */
  topicStep?: number;
  topicLength?: number;
}

/** The form that a new learner sees in place of some views until it is filled in. */
export const PROFILE_FORM = '.v3-onboarding-flow .learner-page';
