// Loads the legacy course list and the learning paths, which signed-in learners of both interfaces get.

import { readCourses } from '../catalogue/course';
import { allTopicsLabel, categoryList } from '../catalogue/legacy_library';
import { loadTranscriptIndex } from '../catalogue/transcripts/transcript_index';
import { rememberOwner } from '../core/late_answers';
import { isRecord } from '../core/values/outside';
import { renderWhenIdle } from '../core/shell/idle_redraw';
import { state } from '../core/state';
import { apiJson, failureMessage, requireJson } from '../core/session/transport';

/** For a reply without paths the built-in ones are shown; after a failure none are. */
const loadLearningPaths = async (): Promise<void> => {
  const sameOwner = rememberOwner();
  const { paths } = await apiJson('/api/upgrade/learning-paths')
    .then(requireJson)
    .catch(() => ({ paths: [] }));
  if (sameOwner()) state.learningPaths = Array.isArray(paths) ? paths.filter(isRecord) : null;
};

/** For a page that shows the paths, in case they failed to load before. */
export const askAgainForLearningPaths = async (): Promise<void> => {
  if (!state.authed || state.learningPaths?.length !== 0) return;
  await loadLearningPaths();
  renderWhenIdle('courses');
};

const loadPathsAndTranscripts = async (): Promise<void> => {
  const sameOwner = rememberOwner();
  await Promise.all([loadLearningPaths(), loadTranscriptIndex()]);
  if (state.authed && sameOwner()) renderWhenIdle('courses');
};

const requestCourseList = () =>
  apiJson('/api/courses')
    .then(requireJson)
    .then(
      (reply) => {
        const courses = readCourses(reply.courses);
        const catalogError = courses.length > 0 ? '' : '当前没有可用课程，请稍后重试。';
        return { courses, liveLocalMode: reply.liveLocalMode === true, catalogError };
      },
      (failure: unknown) => ({ catalogError: failureMessage(failure, '课程目录暂时无法加载') }),
    );

/** Never fails: after a failure the previous list stays, and `catalogError` says why. */
export const loadCatalog = async (): Promise<void> => {
  const sameOwner = rememberOwner();
  const outcome = await requestCourseList();
  if (!sameOwner()) return;
  Object.assign(state, outcome);
  state.categories = categoryList().map(({ name }) => name);
  state.currentId ||= state.courses[0]?.id ?? '';
  if (!state.categories.includes(state.topic)) state.topic = allTopicsLabel;
  state.catalogLoaded = true;
  renderWhenIdle('courses');
  void loadPathsAndTranscripts();
};
