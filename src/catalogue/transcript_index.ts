// The list of the courses that come with a transcript, which a signed-in learner gets from the server.

import { isCurrentOwner, ownerMark, type OwnerMark } from '../core/late_answers';
import { asList, asNumber, asText, isRecord, type JsonRecord } from '../core/outside';
import { deviceHeaders } from '../core/session/device';
import { failureMessage, fetchJsonPayload, uncachedRequest } from '../core/session/transport';
import { state } from '../core/state';
import { validId, type Course } from './course';
import { coverAddress } from './media_address';

const INDEX_TIMEOUT = 19_000;

export interface TranscriptMeta {
  courseId: string;
  /** "YYYY-MM-DD". */
  publishDate: string;
  /** Shown in place of the programme. */
  series: string;
  programme: string;
  /** Of its PDF; 0 without one. */
  pageCount: number;
}

let transcriptIndexFlight: { mark: OwnerMark; landed: Promise<void> } | undefined;

const readTranscriptMeta = ({ courseId, publishDate, series, programme, pageCount }: JsonRecord): TranscriptMeta => ({
  courseId: asText(courseId),
  publishDate: asText(publishDate),
  series: asText(series),
  programme: asText(programme),
  pageCount: asNumber(pageCount),
});

const requestIndex = () =>
  fetchJsonPayload('/api/upgrade/transcripts', uncachedRequest(deviceHeaders()), INDEX_TIMEOUT).then(
    ({ documents }) => ({
      transcriptIndex: asList(documents).filter(isRecord).map(readTranscriptMeta),
      transcriptError: '',
    }),
    (failure: unknown) => ({ transcriptError: failureMessage(failure, '文稿目录暂时无法加载') }),
  );

/** Never fails and never redraws. Calls for the same owner share the request that is under way. */
export const loadTranscriptIndex = (): Promise<void> => {
  if (transcriptIndexFlight && isCurrentOwner(transcriptIndexFlight.mark)) return transcriptIndexFlight.landed;
  const mark = ownerMark();
  const landed = requestIndex().then((outcome) => {
    if (transcriptIndexFlight?.mark !== mark) return;
    transcriptIndexFlight = undefined;
    state.transcriptIndexLoading = false;
    if (isCurrentOwner(mark)) Object.assign(state, outcome);
  });
  transcriptIndexFlight = { mark, landed };
  state.transcriptIndexLoading = true;
  return landed;
};

/** Only the catalogue's own record can say whether a course has a cover. Empty for none. */
export const transcriptCoverUrl = ({ id }: Pick<Course, 'id'>, catalog: readonly Course[] = []): string => {
  const course = catalog.find((candidate) => candidate.id === id);
  return course && validId(id) ? coverAddress(course) : '';
};
