// Whether an episode of the source player can be shadowed now, and the text for its entry.

import type { Course } from '../../catalogue/course';
import { courseMediaIssue } from '../../catalogue/media_issues';
import { hasChinese, isOneOf } from '../../core/values/outside';
import { CONTENT_SOURCES } from '../../core/session/account_session';
import { practiceCues, type SourceCue } from './practice_cues';
import type { ShadowingCourse } from './session';

export interface SubtitleRow extends SourceCue {
  translation?: string;
}

export interface ContinuousReadiness {
  ready: boolean;
  /** The reason why it cannot start. Empty if it can. */
  reason: string;
  /** A note on the subtitles. */
  notice: string;
  count: number;
  /** `id` is the id at the source. */
  course: ShadowingCourse;
  cues: SourceCue[];
}

/** Without a translation, the subtitle parser puts the English text into `zh`. */
const continuousCueSnapshot = (rows: readonly SubtitleRow[]): SourceCue[] =>
  rows.map((row) => {
    const { start, end, sourceEnd, sourceLanguage = 'en' } = row;
    const en = (row.en ?? row.text ?? '').trim();
    const zh = [row.translation, row.zh]
      .map((text = '') => text.trim())
      .find((text) => hasChinese(text) && text !== en);
    return { start, end, sourceEnd, en, zh: zh ?? '', sourceLanguage };
  });

export const needsTimingRepair = ({ continuousReadingReview }: Course): boolean =>
  isOneOf(['blocked', 'needs-fix'], continuousReadingReview?.status);

export const shadowingCourseOf = (course: Course): ShadowingCourse => {
  const { sourceId = '', title = '', titleZh, sourceSystem, continuousReadingReview: review } = course;
  return { id: sourceId, title, titleZh, sourceSystem, continuousReadingReview: review && { ...review } };
};

export const continuousCapability = (course: Course, rows: readonly SubtitleRow[]): ContinuousReadiness => {
  const issue = courseMediaIssue(course.sourceSystem, course.sourceId || course.id);
  const mediaEnd = issue?.needsSentenceTimingReview ? issue.mediaDurationSeconds : undefined;
  // An unfit cue is made invalid rather than removed, so that the others keep their index.
  const cues = continuousCueSnapshot(rows).map((cue) =>
    mediaEnd !== undefined && (cue.sourceEnd ?? cue.end) > mediaEnd ? { ...cue, end: NaN, sourceEnd: NaN } : cue,
  );
  const count = practiceCues(cues).length;

  const obstacle = (): string => {
    if (!isOneOf(CONTENT_SOURCES, course.sourceSystem) || !course.sourceId)
      return '本期暂不支持连续跟读，可使用逐句跟读。';
    if (issue?.blockPlayback) return issue.message;
    if (needsTimingRepair(course)) return '本期字幕时序需要修复，暂时不能开始连续跟读。';
    return count === 0 ? '真实英文字幕尚未就绪，暂时不能开始连续跟读。' : '';
  };
  const reason = obstacle();
  const checked = course.continuousReadingReview?.status === 'ready' ? '已核验跟读素材' : '字幕跟读 · 原声尚未完成核验';
  const notice = mediaEnd === undefined ? checked : '仅练习影片时长内的字幕，末尾时点待校对';
  return { ready: !reason, reason, notice, count, course: shadowingCourseOf(course), cues };
};
