// Every key under which the app stores something on the device. The compiler lets nothing be written under another one,
// so a new record gets its row here first, and goes when its account is deleted. The learner's own recordings lie apart,
// in an indexed database (`private_works.ts`).

import { decodeAttr } from '../markup';
import { asText, hasKey, isText, parseJson } from '../values/outside';

/** These belong to the device or the tab, and outlive every account. */
type DeviceKey =
  | 'quillonDeviceId'
  | 'quillonTimeZone'
  | 'quillonAppearanceV1'
  | 'bcn.transcript.reading.v1'
  | 'bcnAccountWelcomeV2'
  | 'bcnAssessmentCelebrationSound'
  | 'bcnCloudRestoreEpochV1'
  | 'bcnCloudRoomV1'
  | 'bcnDeletionSentV1'
  | `bcnV3DeletedAccount:${string}`
  | 'bcnHomeWeatherCityV1'
  | 'bcnAfterAccount'
  | 'bcnQueueAfterAccount'
  | 'bcnCloudWorkspaceHeaders'
  | 'bcnDeletionHeaders'
  | 'bcnKeptToast';

export const STORAGE_KEY = 'quillonSiteState';
export const PERSONAL_PLAN_STORAGE_KEY = 'quillonPersonalLearningPlanV1';
export const LISTENING_PLACEMENT_STORAGE_KEY = 'quillonListeningPlacementV1';

/** The plan keys name no account, so their texts travel in the account's snapshot, under these field names. */
export const planTextKeys = {
  personalPlan: PERSONAL_PLAN_STORAGE_KEY,
  placementResult: LISTENING_PLACEMENT_STORAGE_KEY,
  placementDraft: 'quillonListeningPlacementDraftV1',
} as const;

/** Each learner space has its own (`learnerStorageKey`). Only the site state says whose space it is. */
export type SpaceKey = typeof STORAGE_KEY | (typeof planTextKeys)[keyof typeof planTextKeys];

interface RecordFamily {
  /** The cloud synchronisation carries these records (`cloud_keys.ts`). */
  mirrored?: true;
  /** What follows the name is not URI-encoded. */
  plain?: true;
}

/** The records of a learner. Their keys go on with the owner, of whom there are several forms (`accountOf`). */
const recordFamilies = {
  quillonAccountStateV1: { mirrored: true },
  qlwJournalImportedV1: { plain: true },
  qlwLearningCenterTabV1: {},
  qlwLearningJournalV1: { mirrored: true },
  qlwLessonWorkV1: { mirrored: true },
  qlwRouteListV1: {},
  bcnActionPlanV1: { mirrored: true },
  bcnBedtimeV1: { mirrored: true },
  bcnBedtimeResumeV1: {},
  bcnCloudConflictV1: {},
  bcnCourseStudyV1: { mirrored: true },
  bcnEditedPlaylistV1: {},
  /** Version and client stand before the owner. */
  bcnFirstLoginTourPending: { plain: true },
  bcnSourceIdentitiesV1: {},
  bcnStudyDaysV1: { mirrored: true },
  bcnTypedTextsV1: {},
  bcnV3CaptionStyle: { plain: true },
  bcnV3Learner: {},
  bcnV3PlayerPrefs: { plain: true },
  /** An identity at a content source stands in place of the owner. */
  bcnV3SourcePosition: { mirrored: true, plain: true },
  bcnWordExposureV1: { mirrored: true },
  bcnWordSeenCuesV1: { mirrored: true },
  bcnWordSessionV1: { mirrored: true },
  bcnWordWorkshopV2: { mirrored: true },
} as const satisfies Record<string, RecordFamily>;

type Families = typeof recordFamilies;

export type MirroredFamily = {
  [Name in keyof Families]: Families[Name] extends { mirrored: true } ? Name : never;
}[keyof Families];

declare const madeHere: unique symbol;

export type StorageKey = DeviceKey | SpaceKey | (string & { [madeHere]: true });

const made = (key: string): StorageKey => key as StorageKey;

const isPlain = (family: keyof Families): boolean => 'plain' in recordFamilies[family];

/** The owner may stand at the head of a list. */
export const recordKey = (
  family: keyof Families,
  owner: string | readonly string[],
  ...details: string[]
): StorageKey => {
  const parts = [isText(owner) ? owner : JSON.stringify(owner), ...details];
  return made([family, ...(isPlain(family) ? parts : parts.map(encodeURIComponent))].join(':'));
};

/** For an address in the cloud, which has kept what follows the family's name as it stood in such a key. */
export const mirroredKey = (family: MirroredFamily, rest: string): StorageKey => made(`${family}:${rest}`);

export const spaceKey = (key: SpaceKey, learner: string): StorageKey =>
  learner ? made(`${key}:learner:${encodeURIComponent(learner)}`) : key;

/** For a copy that is kept beside the record: one that was damaged, or one that a new start has replaced. */
export const copyKey = (key: StorageKey, kind: 'archive' | 'recovery', name: string | number): StorageKey =>
  made(`${key}:${kind}:${name}`);

/** An owner is an account or a learner of it, may be named by the key of the snapshot, and may head a list. */
const accountOf = (owner: string): string => {
  const list = parseJson(owner.replace(/^v3-learner:/, ''));
  if (Array.isArray(list)) return accountOf(asText(list[0]));
  const snapshot = /quillonAccountStateV1:([^:]*)/.exec(owner);
  return snapshot ? accountOf(decodeAttr(snapshot[1])) : owner;
};

/** Empty for a key that names no account. */
export const accountNamedBy = (key: string): string => {
  const [family = '', ...rest] = key.split(':');
  if (!hasKey(recordFamilies, family)) return '';
  return accountOf(isPlain(family) ? rest.join(':') : decodeAttr(rest[0]));
};
