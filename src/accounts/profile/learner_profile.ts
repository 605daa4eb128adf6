// Who is learning: the profile record, and the server's answer to every read and save of it.

import {
  readAssessmentResult,
  readCompletedAssessment,
  type AssessmentResult,
  type CompletedAssessment,
} from '../../core/learning/assessment_result';
import { asList, asNumber, asText, isRecord, type JsonRecord } from '../../core/values/outside';
import { brokenReply, failureStatus, type JsonApi } from '../../core/session/transport';

export interface LearnerProfile {
  name: string;
  /** Absent while only the appearance has been saved. */
  age?: number;
  schoolStage: string;
  /** Some profiles have it in place of the school stage. */
  grade: string;
  /** The learner's own estimate, and only a starting point. */
  englishLevel: string;
  goal: string;
  avatarId: string;
  /** ISO text; empty until the learner has confirmed the profile. */
  confirmedAt: string;
  /**
   * A save names the revision that its form was filled from. The server refuses it when the profile has changed since.
   */
  revision: number;
}

export interface Learner {
  id: string;
  name: string;
  /** "self" or "child". */
  kind: string;
}

export interface LearnerProfileReply {
  /** "owner", or the id of the learner whose space this is. */
  scope: string;
  profile: LearnerProfile | null;
  complete: boolean;
  latestResult: AssessmentResult | null;
  latestCompletedAssessment: CompletedAssessment | null;
  /** The id of the start assessment that is under way. */
  pendingAttempt: string | null;
  learners: Learner[];
}

const readProfile = (profile: JsonRecord): LearnerProfile => ({
  name: asText(profile.name),
  age: typeof profile.age === 'number' ? profile.age : undefined,
  schoolStage: asText(profile.schoolStage),
  grade: asText(profile.grade),
  englishLevel: asText(profile.englishLevel),
  goal: asText(profile.goal),
  avatarId: asText(profile.avatarId),
  confirmedAt: asText(profile.confirmedAt),
  revision: asNumber(profile.revision),
});

export const readLearners = (learners: unknown): Learner[] =>
  asList(learners)
    .filter(isRecord)
    .map(({ id, name, kind }) => ({ id: asText(id), name: asText(name), kind: asText(kind) }));

/** Throws for a reply that is no profile reply, which must not pass for a learner without a name. */
export const readLearnerProfileReply = (reply: JsonRecord): LearnerProfileReply => {
  if (reply.profile === undefined && reply.complete === undefined) throw brokenReply();
  return {
    scope: asText(reply.scope),
    profile: isRecord(reply.profile) ? readProfile(reply.profile) : null,
    complete: reply.complete === true,
    latestResult: isRecord(reply.latestResult) ? readAssessmentResult(reply.latestResult) : null,
    latestCompletedAssessment: readCompletedAssessment(reply.latestCompletedAssessment) ?? null,
    pendingAttempt: asText(reply.pendingAttempt) || null,
    learners: readLearners(reply.learners),
  };
};

/** What one of the profile forms says. */
type ProfileValue = JsonRecord & { name: string };

/** The address for one of the account's learners; an empty learner means the account's holder. */
export const learnerAddress = (name: string, account: string, learner: string): string =>
  `/api/v3/${name}?account=${encodeURIComponent(account)}&learner=${encodeURIComponent(learner)}`;

/** The address for reading and for saving. */
export const learnerProfileAddress = (account: string, learner: string): string =>
  learnerAddress('learner-profile', account, learner);

const holds = (profile: LearnerProfile | null, sent: ProfileValue): boolean => {
  const facts: JsonRecord = { ...sent, name: sent.name.trim() };
  return profile !== null && Object.entries(profile).every(([fact, stored]) => (facts[fact] ?? stored) === stored);
};

/** If the reply to a save is lost, the repeated save is refused, although the server holds all that it says. */
export const saveLearnerProfile = async (
  api: JsonApi,
  address: string,
  value: ProfileValue,
  revision: number,
): Promise<LearnerProfileReply> => {
  try {
    return readLearnerProfileReply(await api(address, { ...value, revision }));
  } catch (failure) {
    if (failureStatus(failure) !== 409) throw failure;
    const stored = readLearnerProfileReply(await api(address));
    if (!holds(stored.profile, value)) throw failure;
    return stored;
  }
};
