// The bilingual text of a course, which is fetched once and kept for as long as its owner stays.

import { rememberOwner } from '../../core/late_answers';
import { asText, hasKey, isRecord, type JsonRecord } from '../../core/values/outside';
import { number } from '../../core/values/readers';
import { deviceHeaders } from '../../core/session/device';
import { failureMessage, uncachedRequest } from '../../core/session/transport';
import { renderWhenIdle } from '../../core/shell/idle_redraw';
import { state } from '../../core/state';
import { transcriptApiPath, transcriptMeta } from './transcript_index';

const UNAVAILABLE = '这篇文稿暂时无法加载';

/** Where a sentence is spoken. An end only comes with a start. */
export interface Passage {
  start?: number;
  end?: number;
}

export interface TranscriptSegment extends Passage {
  index: number;
  en: string;
  zh: string;
}

export interface TranscriptDocument {
  segments: TranscriptSegment[];
}

export const readPassage = (toldStart: unknown, toldEnd: unknown): Passage => {
  const [start, end] = [number(toldStart), number(toldEnd)];
  if (start === undefined || start < 0) return {};
  return { start, end: end !== undefined && end > start ? end : undefined };
};

const readSegment = ({ index, start, end, en, zh }: JsonRecord): TranscriptSegment => ({
  ...readPassage(start, end),
  index: number(index) ?? 0,
  en: asText(en),
  zh: asText(zh),
});

const requestText = async (courseId: string): Promise<TranscriptDocument> => {
  const reply = await fetch(transcriptApiPath(courseId), uncachedRequest(deviceHeaders()));
  if (!reply.ok) throw new Error(UNAVAILABLE);
  const body: unknown = await reply.json();
  if (!isRecord(body) || !Array.isArray(body.segments)) throw new Error('文稿数据格式不完整');
  return { segments: body.segments.filter(isRecord).map(readSegment) };
};

export const keptText = (courseId: string): TranscriptDocument | undefined =>
  hasKey(state.transcriptDocuments, courseId) ? state.transcriptDocuments[courseId] : undefined;

/** Never fails. Redraws the reader if it still shows this transcript, unless a PDF was opened meanwhile. */
export const loadTranscriptDocument = async (courseId: string): Promise<void> => {
  if (!transcriptMeta(courseId) || keptText(courseId) || state.transcriptLoadingId === courseId) return;
  const sameOwner = rememberOwner();
  state.transcriptLoadingId = courseId;
  state.transcriptTextError = '';
  const outcome = await requestText(courseId).catch((failure: unknown) => failureMessage(failure, UNAVAILABLE));
  // Done even after a change of owner. Otherwise the course would seem to be loading for ever.
  if (state.transcriptLoadingId === courseId) state.transcriptLoadingId = '';
  const isShown = state.view === 'transcript' && state.currentId === courseId;
  if (sameOwner()) {
    if (typeof outcome !== 'string') state.transcriptDocuments = { ...state.transcriptDocuments, [courseId]: outcome };
    else if (isShown) state.transcriptTextError = outcome;
  }
  if (isShown) renderWhenIdle('transcript');
};

export const forgetText = (courseId: string): void => {
  delete state.transcriptDocuments[courseId];
  state.transcriptLoadingId = '';
  state.transcriptTextError = '';
};
