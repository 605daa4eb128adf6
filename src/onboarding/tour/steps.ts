// The tour's steps in the page. They are no part of the script, and are fetched when a tour is to open.

import { asList } from '../../core/values/outside';
import { brokenReply, fetchJsonPayload } from '../../core/session/transport';

export const TOUR_STEPS_FILE = 'assets/tour-steps.json';

/** Clicks `trigger`, once, unless something matches `when` already. */
export interface Preparation {
  trigger: string;
  when: string;
}

export interface TourStep {
  /** Also names the step's recording. */
  id: string;
  /** A view, or one of the places that `locateTourRoute` knows. */
  route: string;
  title: string;
  text: string;
  hint: string;
  /** The finest first. The later ones stand in for a control that is not on the screen just now. */
  targets: string[];
  prepare: Preparation[];
  recordedVoice: boolean;
  /** Said in place of `text` when no target is found. */
  unavailable?: string;
  /** The install card belongs to no topic. */
  topic?: string;
  topicTitle?: string;
  /** The step's place in its topic, from 1. */
  topicStep?: number;
  topicLength?: number;
}

/** Stands in the place of some views until a new learner has filled it in. */
export const PROFILE_FORM = '.v3-onboarding-flow .learner-page';

/** The install card, then the steps of all topics in order. Throws when they can't be had. */
export const loadTourSteps = async (): Promise<readonly TourStep[]> => {
  const { steps } = await fetchJsonPayload(new URL(TOUR_STEPS_FILE, document.baseURI).href);
  if (!asList(steps).length) throw brokenReply();
  return steps as TourStep[];
};
