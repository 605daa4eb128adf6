// The list of the courses that come with a transcript, which a signed-in learner gets from the server.

import { isCurrentOwner, ownerMark, type OwnerMark } from '../../core/late_answers';
import { asList, asNumber, asText, isRecord, type JsonRecord } from '../../core/values/outside';
import { listOf, number, recordOf, text } from '../../core/values/readers';
import { deviceHeaders } from '../../core/session/device';
import { failureMessage, fetchJsonPayload, requireJson, uncachedRequest } from '../../core/session/transport';
import { v3Enabled } from '../../core/shell/appearance';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { validId, type Course } from '../course';
import { coverAddress } from '../media_address';

const INDEX_TIMEOUT = 19_000;

export interface TranscriptPdfEntry {
  /** Tells this PDF from the transcript's others. */
  kind?: string;
  label?: string;
  title?: string;
  /** Without a path the PDF cannot be opened. */
  pdfPath?: string;
  pageCount?: number;
  readingMinutes?: number;
}

interface TranscriptDetails {
  title?: string;
  /** "newsround" and "podcast" have bookmarks of their own. */
  libraryGroup?: string;
  /** Above 0 when there is a bilingual text. */
  segmentCount?: number;
  readingMinutes?: number;
  /** These two describe the only PDF of an entry without `documents`. */
  documentLabel?: string;
  pdfPath?: string;
  documents?: TranscriptPdfEntry[];
  documentCount?: number;
}

export interface TranscriptMeta extends TranscriptDetails {
  courseId: string;
  /** "YYYY-MM-DD". */
  publishDate: string;
  /** Shown in place of the programme. */
  series: string;
  programme: string;
  /** The pages of the PDF; 0 without one. */
  pageCount: number;
}

let transcriptIndexFlight: { mark: OwnerMark; landed: Promise<void> } | undefined;

const readDetails = recordOf<TranscriptDetails>({
  title: text,
  libraryGroup: text,
  segmentCount: number,
  readingMinutes: number,
  documentLabel: text,
  pdfPath: text,
  documents: listOf(
    recordOf<TranscriptPdfEntry>({
      kind: text,
      label: text,
      title: text,
      pdfPath: text,
      pageCount: number,
      readingMinutes: number,
    }),
  ),
  documentCount: number,
});

const readTranscriptMeta = (entry: JsonRecord): TranscriptMeta => ({
  ...readDetails(entry),
  courseId: asText(entry.courseId),
  publishDate: asText(entry.publishDate),
  series: asText(entry.series),
  programme: asText(entry.programme),
  pageCount: asNumber(entry.pageCount),
});

/** The web site's own build marks its script, and has another address for the transcripts. */
export const transcriptApiPath = (courseId = ''): string => {
  const isWebBuild = v3Enabled() && document.querySelector('script[data-production-entry]');
  return `/api/${isWebBuild ? 'v3' : 'upgrade'}/transcripts${courseId && `/${encodeURIComponent(courseId)}`}`;
};

const requestIndex = () =>
  fetchJsonPayload(transcriptApiPath(), uncachedRequest(deviceHeaders()), INDEX_TIMEOUT)
    .then(requireJson)
    .then(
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
    if (!isCurrentOwner(mark)) return;
    Object.assign(state, outcome);
    signals.transcriptIndexRead.announce();
  });
  transcriptIndexFlight = { mark, landed };
  state.transcriptIndexLoading = true;
  return landed;
};

export const transcriptMeta = (courseId: string): TranscriptMeta | undefined =>
  state.transcriptIndex.find((entry) => entry.courseId === courseId);

export const courseHasTranscript = (courseId: string): boolean => courseId !== '' && Boolean(transcriptMeta(courseId));

/** Empty for a course without a cover, which only the catalogue's own record can tell. */
export const transcriptCoverUrl = ({ id }: Pick<Course, 'id'>, catalog: readonly Course[] = []): string => {
  const course = catalog.find((candidate) => candidate.id === id);
  return course && validId(id) ? coverAddress(course) : '';
};
