// An episode as the app's two course lists describe it.

import type { Course } from '../../src/catalogue/course';
import { coverFile, documentFile, hasMedia, subtitleFile, type Episode } from './episode';
import { isReleased, releaseOf } from './episodes';
import { legacyStudyGuide } from './study_guides';

const sentencesPerClip = 4;

/** The programmes with which the learn page offers reading along. Its library of such episodes lists the same ones. */
const readAlongProgrammes = ['轻松日常英语', '六分钟话题英语'];

export const courseId = ({ source, id }: Episode) => (source === 'kids' ? `kids-${id}` : id);

export const burnedInCaption = ({ marks }: Episode) => (marks.includes('burned-in') ? 'en' : 'none');

/** Each source has its own form of cover address. The app shows no others. */
const posterOf = (episode: Episode) => {
  if (!hasMedia(episode)) return '';
  return episode.source === 'kids' ? `/api/content-covers/${episode.id}?v=1` : `/media/${coverFile(episode)}`;
};

/** Bands run from 0, slow English, to 4. */
const bandOf = ({ level = 0 }: Episode) => Math.min(level, 4);

/** The opening of an episode is also good for the band below, as a first step up. */
const practiceBandsOf = (episode: Episode) => [...new Set([Math.max((episode.level ?? 0) - 1, 0), bandOf(episode)])];

const openingClip = (episode: Episode) => {
  const opening = episode.sentences.slice(0, sentencesPerClip);
  return {
    id: `${episode.id}-opening`,
    start: opening[0]!.start,
    end: opening.at(-1)!.end,
    band: bandOf(episode),
    skills: ['listening', 'reading'],
    practice: '先不看字幕听一遍开头，说出大意，再对照字幕核对。',
    topics: episode.tags,
    taskTags: ['gist'],
  };
};

const passesReview = (episode: Episode) => hasMedia(episode) && !episode.marks.includes('media-issue');

/** The lowest age in years. */
const youngestOf = ({ source, programme }: Episode) => {
  if (programme === '职场英语') return 16;
  return source === 'kids' ? 4 : 7;
};

const reviewOf = (episode: Episode, now: number) => ({
  reviewId: `review-${episode.version}`,
  reviewStatus: 'approved',
  reviewedAt: releaseOf(episode, now).time,
  playbackVerified: true,
  ageReview: 'approved',
  minAge: youngestOf(episode),
  maxAge: episode.marks.includes('for-children') ? 12 : 120,
  rights: 'approved',
  rightsEvidence: 'own-sample-material',
  contentVersion: episode.version,
  readyTasks: ['watch', 'listen', 'read', 'speak', 'write', 'reason'],
  practiceBands: practiceBandsOf(episode),
  topics: episode.tags,
  adultAccompanimentRequired: false,
  practiceClips: [openingClip(episode)],
});

const membersOfBothLists = (episode: Episode, now: number) => ({
  id: courseId(episode),
  status: episode.marks.includes('draft') ? 'draft' : 'published',
  isPublished: isReleased(episode),
  channel: episode.programme,
  category: episode.category,
  categoryPath: [episode.category, episode.programme],
  topic: episode.topic,
  keywords: episode.tags.join(' '),
  mediaType: episode.media,
  title: episode.title,
  titleZh: episode.titleZh,
  summaryZh: episode.summary,
  description: episode.summary,
  poster: posterOf(episode),
  burnedInCaption: burnedInCaption(episode),
  durationMinutes: episode.duration / 60,
  level: episode.level,
  // The library counts every course with a day, even one that it does not show.
  publishDate: isReleased(episode) ? releaseOf(episode, now).day : undefined,
  contentVersion: episode.version,
  v3Eligibility: passesReview(episode) ? reviewOf(episode, now) : undefined,
});

export const editionCourse = (episode: Episode, now: number): Course => {
  const { day, time } = releaseOf(episode, now);
  return {
    ...membersOfBothLists(episode, now),
    ...(episode.source === 'kids'
      ? { catalogGroup: episode.kidsGroup, catalogProgram: episode.programme }
      : { sourceProgramme: episode.programme }),
    sourceSystem: episode.source,
    sourceId: episode.id,
    hasMedia: hasMedia(episode),
    mediaIssue: episode.marks.includes('media-issue'),
    subtitleLanguages: hasMedia(episode) ? ['en', 'zh'] : [],
    ...(isReleased(episode) && { siteUpdateDate: day, siteReleasedAt: time, publishedAt: time }),
    ...(passesReview(episode) && { continuousReadingReview: { status: 'ready' } }),
  };
};

export const legacyCourse = (episode: Episode, now: number): Course => ({
  ...membersOfBothLists(episode, now),
  sourceSystem: episode.source,
  sourceId: episode.id,
  // The library does not know our news programmes by name, and would list them as culture.
  learnerCategory: episode.topic === 'News English' ? '新闻与世界' : undefined,
  ...(readAlongProgrammes.includes(episode.programme) && { continuousReadingReview: { status: 'ready' } }),
  subtitleEnPath: subtitleFile(episode, 'en'),
  subtitleZhPath: subtitleFile(episode, 'zh'),
  studyGuide: legacyStudyGuide(episode),
  officialDocuments: episode.marks.includes('handout')
    ? [{ path: documentFile(episode, 'handout'), kind: 'bilingual-transcript', title: '双语讲义' }]
    : [],
});
