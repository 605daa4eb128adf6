// The keys of the site state and the plan texts, and the families of keys that hold one owner's records.

/** Like the three plan keys, it is scoped to the active learner by `learnerStorageKey`. */
export const STORAGE_KEY = 'quillonSiteState';
export const PERSONAL_PLAN_STORAGE_KEY = 'quillonPersonalLearningPlanV1';
export const LISTENING_PLACEMENT_STORAGE_KEY = 'quillonListeningPlacementV1';
const LISTENING_PLACEMENT_DRAFT_STORAGE_KEY = 'quillonListeningPlacementDraftV1';

export const STUDY_DAYS_FAMILY = 'bcnStudyDaysV1:';
export const TYPED_TEXTS_FAMILY = 'bcnTypedTextsV1:';
export const EDITED_PLAYLIST_FAMILY = 'bcnEditedPlaylistV1:';

/** The plan keys name no account, so their texts travel in the account's snapshot, under these field names. */
export const planTextKeys = {
  personalPlan: PERSONAL_PLAN_STORAGE_KEY,
  placementResult: LISTENING_PLACEMENT_STORAGE_KEY,
  placementDraft: LISTENING_PLACEMENT_DRAFT_STORAGE_KEY,
};

/** The owner's journal, lesson and learning-centre keys. */
export const studyKeyFamilies = (owner: string): string[] => [
  ...['qlwLearningCenterTabV1:', 'qlwLearningJournalV1:', 'qlwLessonWorkV1:'].map(
    (family) => family + encodeURIComponent(owner),
  ),
  `qlwJournalImportedV1:${owner}`,
];

/** A family matches whole segments only, so that the owner "12" never takes the keys of "123" along. */
export const isInFamily = (key: string, family: string): boolean => key === family || key.startsWith(`${family}:`);
