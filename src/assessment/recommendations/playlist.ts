// The playlist under a report: which list shows, keeping it with the attempt, a new batch, and feedback on one row.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { createOperationId } from '../../core/values/ids';
import type { JsonRecord } from '../../core/values/outside';
import { failureStatus } from '../../core/session/transport';
import type { PlanProfile } from '../../plans/plan_content';
import type { CompletedAttempt } from '../start/attempt';
import { buildAssessmentRecommendations } from './engine';
import type { RecommendedRow } from './matching';
import {
  emptyRecommendationState,
  feedbackWith,
  readRecommendationState,
  SAVED_REASON_LENGTH,
  SAVED_TITLE_LENGTH,
  withSavedRows,
  type CourseFeedback,
  type RecommendationState,
  type SavedRecommendationRow,
} from './saved_playlist';

/**
 * `refreshCourses` may be absent or may reject. In both cases a new batch is worked out from what
 * `getCourses` returns.
 */
export interface PlaylistHooks {
  request: (body: object) => Promise<JsonRecord>;
  getCourses: () => readonly Course[];
  getCompletedIds: () => string[];
  refreshCourses?: () => Promise<unknown>;
  getProfile: () => PlanProfile;
  render: () => void;
}

export interface Playlist {
  kind: 'reviewed' | 'course' | 'trial';
  rows: RecommendedRow[];
  /** What the reviewed clips were chosen by. */
  basis?: string;
}

/**
 * The entry is changed in place while requests run. Steps compare it with `current` to notice that
 * another attempt was opened, or the playlist closed, in the meantime.
 */
export interface AttemptPlaylist {
  attempt: CompletedAttempt;
  /** Absent until it has been read. */
  saved?: RecommendationState;
  /** Absent when it could not be worked out. */
  playlist?: Playlist;
  message: string;
  /**
   * Acts as a lock: while it is true, further updates are ignored, not queued.
   */
  busy: boolean;
}

/**
 * Course rows are saved as "trial", so both kinds come back through `kept('trial')`. Texts are
 * trimmed and cut here, which gives `load` the same form to compare with the saved rows.
 */
const savedRecommendationRows = ({ kind, rows }: Playlist): SavedRecommendationRow[] =>
  rows.map(({ course, reason }) => ({
    id: course.id,
    kind: kind === 'reviewed' ? 'reviewed' : 'trial',
    title: (fullCourseTitle(course) || course.id).trim().slice(0, SAVED_TITLE_LENGTH),
    reason: reason.trim().slice(0, SAVED_REASON_LENGTH),
  }));

/**
 * Ordered from least to most worth, since `isLesser` compares positions.
 */
const kindsByWorth = ['trial', 'course', 'reviewed'];

/** A list that was matched to the learner is not replaced by one of a lesser kind. */
const isLesser = (fresh: Playlist, shown: Playlist | undefined): boolean =>
  shown !== undefined && kindsByWorth.indexOf(fresh.kind) < kindsByWorth.indexOf(shown.kind);

export const createRecommendationPlaylist = (hooks: PlaylistHooks) => {
  let current: AttemptPlaylist | undefined;

  // Works on the saved state without changing it. New feedback is merged in and its course
  // excluded before anything is saved, so the replacement can be worked out first. With `fresh`,
  // no saved row is kept and the list is filled from unseen courses.
  const computePlaylist = (
    entry: AttemptPlaylist,
    { fresh = false, given }: { fresh?: boolean; given?: CourseFeedback } = {},
  ): Playlist => {
    const { attempt, saved = emptyRecommendationState() } = entry;
    const kept = (wanted: string) =>
      fresh ? [] : saved.rows.filter(({ kind }) => kind === wanted).map(({ id }) => id);
    const profile = attempt.profileSnapshot ?? hooks.getProfile();
    const { rows, refreshReady, basis, courseRows, trialRows } = buildAssessmentRecommendations(
      hooks.getCourses(),
      attempt.result,
      profile,
      {
        previousIds: saved.seenIds,
        selectedIds: kept('reviewed'),
        selectedTrialIds: kept('trial'),
        excludedIds: [...hooks.getCompletedIds(), ...(given ? [given.id] : [])],
        feedback: new Map(Object.entries(feedbackWith(saved, given))),
      },
    );
    // Clips are first shown only if there is a second batch of them. Once shown, the list stays with clips.
    const hadClips = [...saved.rows, ...saved.initialRows].some(({ kind }) => kind === 'reviewed');
    // With 39 clips and none saved before, this falls through to courses or try-outs. Once clips
    // have been saved, a last batch of 15 is still shown as clips.
    if (rows.length > 0 && (hadClips || refreshReady)) return { kind: 'reviewed', rows, basis };
    const courses = courseRows();
    return courses.length > 0 ? { kind: 'course', rows: courses } : { kind: 'trial', rows: trialRows() };
  };

  // A failure leaves the playlist undefined, which the view tells apart from an empty list.
  const recompute = (entry: AttemptPlaylist) => {
    try {
      entry.playlist = computePlaylist(entry);
    } catch {
      entry.playlist = undefined;
    }
  };

  // `entry.saved` changes only after the request has succeeded, so a failed save leaves the old
  // revision and rows for the next try. An attempt that doesn't keep its playlist is updated in
  // memory, without a request.
  const save = async (entry: AttemptPlaylist, playlist: Playlist, feedback?: CourseFeedback) => {
    const { attempt, saved = emptyRecommendationState() } = entry;
    const rows = savedRecommendationRows(playlist);
    const operation = () => ({ attemptId: attempt.id, revision: saved.revision, operationId: createOperationId() });
    entry.saved = attempt.keepsPlaylist
      ? readRecommendationState(await hooks.request({ action: 'recommendation-save', ...operation(), rows, feedback }))
      : withSavedRows(saved, rows, feedback);
  };

  const read = async (entry: AttemptPlaylist) => {
    entry.saved = readRecommendationState(
      await hooks.request({ action: 'recommendation-read', attemptId: entry.attempt.id }),
    );
    if (entry === current) recompute(entry);
  };

  // Reading comes first, because the saved rows decide which ones are kept when the list is
  // recomputed. It is then written back only if it differs from the saved rows, so reopening an
  // unchanged list costs no save. An empty or failed list is not saved.
  const load = async (entry: AttemptPlaylist) => {
    await read(entry);
    const { playlist, saved } = entry;
    if (entry !== current || !playlist?.rows.length) return;
    if (JSON.stringify(savedRecommendationRows(playlist)) !== JSON.stringify(saved?.rows)) await save(entry, playlist);
  };

  // Runs one step at a time for an entry and turns its failure into a message. After a 409 the
  // newer state is read and the list recomputed from it, but the refused change is not repeated.
  // If that read fails too, the general failure message is shown.
  const runGuarded = async (entry: AttemptPlaylist, step: () => Promise<void>) => {
    if (entry.busy) return;
    Object.assign(entry, { busy: true, message: '' });
    hooks.render();
    try {
      await step();
    } catch (failure) {
      const isConflict = entry === current && failureStatus(failure) === 409;
      const caughtUp =
        isConflict &&
        (await read(entry).then(
          () => true,
          () => false,
        ));
      entry.message = caughtUp ? '已载入另一台设备保存的推荐。' : '推荐更新暂时失败。可以重试，测评结果已保存。';
    }
    // Cleared even for an entry that is no longer current, while rendering is left to the current
    // one.
    entry.busy = false;
    if (entry === current) hooks.render();
  };

  const change = async (entry: AttemptPlaylist, given?: CourseFeedback) => {
    // The first read may have failed. Without this retry, the change would be based on an empty
    // state and its revision.
    if (entry.attempt.keepsPlaylist && !entry.saved) await load(entry);
    if (!given) await hooks.refreshCourses?.().catch(() => {});
    if (entry !== current) return;
    const shown = entry.playlist;
    const playlist = computePlaylist(entry, { fresh: !given, given });
    // One row that was not on show is enough. Without any, a request for a new batch ends before
    // saving, whereas feedback is saved regardless.
    const hasNews = playlist.rows.some(({ course }) => !shown?.rows.some((row) => row.course.id === course.id));
    if (!given && (!hasNews || isLesser(playlist, shown))) {
      entry.message = '现在没有足够的新节目可以换批。已保留当前列表。';
      return;
    }
    // Saving comes before the new list is put in place, so a failure leaves the shown list as it
    // was.
    await save(entry, playlist, given);
    entry.playlist = playlist;
    if (given) entry.message = hasNews ? '已保存反馈并替换节目。' : '已保存反馈，更多同类节目补齐后可换。';
    else entry.message = '已换成未展示过的节目。';
  };

  return {
    open: (attempt: CompletedAttempt): void => {
      // Opening the same attempt again keeps its list, message and running work.
      if (current?.attempt.id === attempt.id) return;
      const entry: AttemptPlaylist = { attempt, message: '', busy: false };
      current = entry;
      // Gives a list to show before the saved state arrives. `load` recomputes it after reading.
      recompute(entry);
      if (attempt.keepsPlaylist) void runGuarded(entry, () => load(entry));
      else if (entry.playlist) void save(entry, entry.playlist);
    },
    close: (): void => {
      current = undefined;
    },
    // Hands out the live entry, so a caller that holds on to it sees later changes.
    view: (): Readonly<AttemptPlaylist> | undefined => current,
    /** Saves the feedback and replaces its row; without feedback, asks for a new batch. */
    update: async (given?: CourseFeedback): Promise<void> => {
      const entry = current;
      if (entry) await runGuarded(entry, () => change(entry, given));
    },
  };
};
