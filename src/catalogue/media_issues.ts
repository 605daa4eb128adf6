// What keeps a course from being played, such as confirmed defects in the media of single episodes. Code that plays,
// practises or recommends asks here first.

import type { ContentSource } from '../core/session/account_session';
import { isOffered, type Course } from './course';

export interface MediaIssue {
  source: ContentSource;
  /** The id at its source. */
  courseId: string;
  checkedAt: string;
  kind: 'incomplete-media' | 'subtitle-timing';
  severity: 'error' | 'warning';
  blockPlayback: boolean;
  excludeFromRecommendations: boolean;
  /** Subtitle times beyond the media's duration must not be used for practice. */
  needsSentenceTimingReview: boolean;
  mediaDurationSeconds: number;
  subtitleEndSeconds?: number;
  actualBytes?: number;
  minimumCompleteBytes?: number;
  /** How the defect was established; never shown. */
  evidence: string;
  title: string;
  message: string;
}

const CHECKED_AT = '2026-10-11';

const subtitleOverrun = (
  source: ContentSource,
  courseId: string,
  mediaDurationSeconds: number,
  subtitleEndSeconds: number,
): MediaIssue => ({
  source,
  courseId,
  checkedAt: CHECKED_AT,
  kind: 'subtitle-timing',
  severity: 'warning',
  blockPlayback: false,
  excludeFromRecommendations: false,
  needsSentenceTimingReview: true,
  mediaDurationSeconds,
  subtitleEndSeconds,
  evidence: 'The last subtitle ends after the media does.',
  title: '部分字幕时间需要校对',
  message: '本期末尾字幕超出了影片时长。视频可以继续观看，末尾几句暂不适合跟读练习。',
});

const mediaIssues: readonly Readonly<MediaIssue>[] = [
  {
    source: 'kids',
    courseId: 'content-slow-english-0014-1c1618a8',
    checkedAt: CHECKED_AT,
    kind: 'incomplete-media',
    severity: 'error',
    blockPlayback: true,
    excludeFromRecommendations: true,
    needsSentenceTimingReview: true,
    mediaDurationSeconds: 2317.236,
    actualBytes: 312_479_744,
    minimumCompleteBytes: 575_323_085,
    evidence: 'The stored file is smaller than the complete media has to be.',
    title: '本期影片文件不完整',
    message: '这部影片后半段文件缺失，暂时无法完整播放。学习记录会保留，请先选择其他节目。',
  },
  subtitleOverrun('learn', 'cbs-sunday-morning-20260712-xms3l3i51io', 200.11, 208),
  subtitleOverrun('kids', 'content-slow-english-0012-5a402475', 565.221, 591.97),
  subtitleOverrun('kids', 'content-slow-english-0052-73b8e675', 885.749, 915.16),
  subtitleOverrun('kids', 'content-slow-english-0058-df3be3a9', 592.783, 597.7),
  subtitleOverrun('kids', 'content-slow-english-0069-2a4c6782', 1127.422, 1154.13),
];

const idPrefixes = { learn: ['', 'learn:'], kids: ['', 'kids:', 'kids-'] };

const issuesById = new Map(
  mediaIssues.flatMap((issue) => idPrefixes[issue.source].map((prefix) => [prefix + issue.courseId, issue])),
);

/** `id` is the id at the source, with or without the source's prefix. */
export const courseMediaIssue = (source: string | undefined, id = ''): Readonly<MediaIssue> | undefined => {
  const issue = issuesById.get(id.trim());
  return issue?.source === source ? issue : undefined;
};

/** Whether the course can't be played. A transcript of it may still be read. */
export const playbackIsBlocked = (course: Course): boolean =>
  !isOffered(course) ||
  course.status === 'offline' ||
  course.hasMedia === false ||
  (courseMediaIssue(course.sourceSystem, course.sourceId || course.id)?.blockPlayback ?? false);
