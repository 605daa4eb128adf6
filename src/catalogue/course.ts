// The course record and the catalogue that carries it, and their readers. A member of the wrong kind is left out
// and the rest is kept, so that one odd value never costs the learner a course, let alone the catalogue.

import { CONTENT_SOURCES, type ContentSource } from '../core/session/account_session';
import { asList, asRecord, isText, type JsonRecord } from '../core/values/outside';
import { anyRecord, flag, listOf, number, oneOf, recordOf, text, texts } from '../core/values/readers';

/** The content review that admits a course for an age and a task. */
export interface CourseEligibility {
  reviewId?: string;
  reviewStatus?: string;
  reviewedAt?: string;
  playbackVerified?: boolean;
  ageReview?: string;
  /** Years, both ends included. */
  minAge?: number;
  maxAge?: number;
  adultAccompanimentRequired?: boolean;
  rights?: string;
  rightsEvidence?: string;
  /** The end of the rights; absent means never. */
  expiresAt?: string;
  /** The version of the course that was reviewed. */
  contentVersion?: string;
  readyTasks?: string[];
  practiceBands?: number[];
  topics?: string[];
  practiceClips?: JsonRecord[];
}

export interface MediaGrant {
  /** With "signed-cdn" the media address expires; any other needs no renewal. */
  transport?: string;
  expiresAt?: string;
  refreshAfterSeconds?: number;
}

export interface OfficialDocument {
  /** Empty while the document is not authorised. */
  path?: string;
  kind?: string;
  title?: string;
}

/** Members that only the legacy list has. */
interface LegacyMembers {
  videoPath?: string;
  subtitleEnPath?: string;
  subtitleZhPath?: string;
  mediaGrant?: MediaGrant;
  /** The picture's height in pixels. */
  height?: number;
  sortWeight?: number;
  officialDocuments?: OfficialDocument[];
  sourcePage?: string;
  studyGuide?: JsonRecord;
  audienceLabels?: string[];
  /** The main tag of the card is the first of these four that is given. */
  mainTag?: string;
  primaryTag?: string;
  learningGoal?: string;
  levelLabel?: string;
  auxiliaryTags?: string[];
  secondaryTags?: string[];
}

/** One episode of one content source. Names ending in Date hold "YYYY-MM-DD", names ending in At an ISO time. */
export interface Course extends LegacyMembers {
  id: string;
  /** "magazine" only stands on the record that the magazine player builds for an issue. */
  sourceSystem?: ContentSource | 'magazine';
  /** The id at its source. */
  sourceId?: string;
  status?: string;
  /** False withdraws a course whatever its status. */
  isPublished?: boolean;
  contentVersion?: string;

  channel?: string;
  sourceProgramme?: string;
  catalogProgram?: string;
  /** Only in courses of the kids source: "slow", a stage from "S1" to "S5", or "music". */
  catalogGroup?: string;
  seriesName?: string;
  category?: string;
  learnerCategory?: string;
  /** The second element names the programme. */
  categoryPath?: string[];
  topic?: string;
  keywords?: string;

  /** May begin with programme names, each followed by a bar. */
  title?: string;
  titleZh?: string;
  description?: string;
  summary?: string;
  summaryZh?: string;
  synopsis?: string;

  mediaType?: string;
  poster?: string;
  coverUrl?: string;
  /** Fractions allowed; 0 means unknown. */
  durationMinutes?: number;
  /** "none", or the language of the subtitles that are part of the picture. */
  burnedInCaption?: string;
  subtitleLanguages?: string[];
  hasMedia?: boolean;
  /** The server has reported a problem with the media. */
  mediaIssue?: boolean;
  challenge?: { publicPracticeUrl?: string };

  /** The day of the original programme. */
  publishDate?: string;
  siteUpdateDate?: string;
  siteReleasedAt?: string;
  publishedAt?: string;

  /** The source's own difficulty, from 1 to 5. */
  level?: number;
  learningStage?: string;
  learningStageReviewStatus?: string;
  v3Eligibility?: CourseEligibility;
  continuousReadingReview?: { status?: string };
}

/** The release of an episode, or of a lesson or practice for it. */
export interface ReleaseEvent {
  id?: string;
  contentId?: string;
  kind?: string;
  evidenceRef?: string;
  siteReleasedAt?: string;
  status?: string;
}

export interface CatalogSync {
  /** "current", "sign-in", "unavailable" or "snapshot"; anything else has not been checked online. */
  status?: string;
  checkedAt?: string;
  /** The last verified catalogue was kept in place of a weaker reply. */
  retained?: boolean;
  latestProgramDate?: string;
  /** Only sent by a server that serves from course disks. */
  localState?: string;
  availableCourses?: number;
  /** Announced, but not playable yet. */
  pendingUpdates?: Course[];
  catalogScope?: string;
}

export interface CatalogPayload {
  courses: Course[];
  events: ReleaseEvent[];
  sync?: CatalogSync;
}

export const readMediaGrant = recordOf<MediaGrant>({ transport: text, expiresAt: text, refreshAfterSeconds: number });

const readEligibility = recordOf<CourseEligibility>({
  reviewId: text,
  reviewStatus: text,
  reviewedAt: text,
  playbackVerified: flag,
  ageReview: text,
  minAge: number,
  maxAge: number,
  adultAccompanimentRequired: flag,
  rights: text,
  rightsEvidence: text,
  // An odd value has to fail as a date. If it were left out, the rights would hold for ever.
  expiresAt: (value) => (value ? (text(value) ?? 'unreadable') : ''),
  contentVersion: text,
  readyTasks: texts,
  practiceBands: listOf(number),
  topics: texts,
  practiceClips: listOf(anyRecord),
});

/** For some members of a course, such as those that a media reply adds. */
export const readCourseMembers = recordOf<Course>({
  id: text,
  sourceSystem: oneOf([...CONTENT_SOURCES, 'magazine'] as const),
  sourceId: text,
  status: text,
  isPublished: flag,
  contentVersion: text,
  channel: text,
  sourceProgramme: text,
  catalogProgram: text,
  catalogGroup: text,
  seriesName: text,
  category: text,
  learnerCategory: text,
  // Each place in the path has a meaning, so an odd element leaves a gap.
  categoryPath: listOf((value) => text(value) ?? ''),
  topic: text,
  keywords: (value) => text(value) ?? texts(value)?.join(','),
  title: text,
  titleZh: text,
  description: text,
  summary: text,
  summaryZh: text,
  synopsis: text,
  mediaType: text,
  poster: text,
  coverUrl: text,
  durationMinutes: number,
  burnedInCaption: text,
  subtitleLanguages: texts,
  hasMedia: flag,
  mediaIssue: Boolean,
  challenge: recordOf({ publicPracticeUrl: text }),
  publishDate: text,
  siteUpdateDate: text,
  siteReleasedAt: text,
  publishedAt: text,
  level: number,
  learningStage: text,
  learningStageReviewStatus: text,
  v3Eligibility: readEligibility,
  continuousReadingReview: recordOf({ status: text }),
  videoPath: text,
  subtitleEnPath: text,
  subtitleZhPath: text,
  mediaGrant: readMediaGrant,
  height: number,
  sortWeight: number,
  officialDocuments: listOf(recordOf<OfficialDocument>({ path: text, kind: text, title: text })),
  sourcePage: text,
  studyGuide: anyRecord,
  audienceLabels: texts,
  mainTag: text,
  primaryTag: text,
  learningGoal: text,
  levelLabel: text,
  auxiliaryTags: texts,
  secondaryTags: texts,
});

const hasId = (members: Partial<Course> | undefined): members is Course => Boolean(members?.id);

/** Leaves out entries without an id. Odd members of the others are dropped. */
export const readCourses = (value: unknown): Course[] => asList(value).map(readCourseMembers).filter(hasId);

const readEvents = listOf(
  recordOf<ReleaseEvent>({
    id: text,
    contentId: text,
    kind: text,
    evidenceRef: text,
    siteReleasedAt: text,
    status: text,
  }),
);

const readSync = recordOf<CatalogSync>({
  status: text,
  checkedAt: text,
  retained: flag,
  latestProgramDate: text,
  localState: text,
  availableCourses: number,
  pendingUpdates: (value) => (Array.isArray(value) ? readCourses(value) : undefined),
  catalogScope: text,
});

/** Undefined for a reply without both lists, which is no catalogue. */
export const readCatalogPayload = (reply: unknown): CatalogPayload | undefined => {
  const { courses, events, sync } = asRecord(reply);
  const releases = readEvents(events);
  if (!Array.isArray(courses) || !releases) return undefined;
  return { courses: readCourses(courses), events: releases, sync: readSync(sync) };
};

export const publishedContent = (course: Course | null | undefined): boolean =>
  course?.status === 'published' && course.isPublished !== false;

/** Unlike `publishedContent`, for courses that may come from the legacy list, where not every one has a status. */
export const isOffered = ({ id, isPublished, status }: Course): boolean =>
  Boolean(id) && isPublished !== false && status !== 'draft';

/** An id that may be stored, or become part of an address. */
export const validId = (id: unknown): id is string => isText(id) && /^[\w-]{1,200}$/.test(id);
