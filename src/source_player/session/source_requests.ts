// The requests to a content source's course service, and the replies that the player relies on.

import type { Course } from '../../catalogue/course';
import type { DeviceHeaders } from '../../core/session/device';
import { addressForOwner } from '../../core/session/learner_scope';
import { createLifetime } from '../../core/lifetime';
import { asRecord, asText, isOneOf, parseAddress, type JsonRecord } from '../../core/values/outside';
import { ApiError, failureCode, isCancelled, uncachedRequest } from '../../core/session/transport';
import { sourceResponseData } from '../../player/source_replies';

const SOURCE_NETWORK_UNAVAILABLE = 'SOURCE_NETWORK_UNAVAILABLE';
export const SOURCE_REQUEST_TIMEOUT = 'SOURCE_REQUEST_TIMEOUT';

/** Whether the course service could not be reached, so that nobody has refused anything. */
export const isLostLine = (failure: unknown): boolean =>
  isOneOf([SOURCE_NETWORK_UNAVAILABLE, SOURCE_REQUEST_TIMEOUT], failureCode(failure));

export type SourceAction = 'session' | 'authorize' | 'heartbeat' | 'stop' | 'disconnect';

/** The differences between the players' requests. */
export interface RequestTerms {
  timeLimit: (action: SourceAction) => number;
  /** Whether the request has to be completed even while the page closes. */
  outlivesPage: (action: SourceAction) => boolean;
  timedOut: string;
  unreachable: string;
}

const filmTerms: RequestTerms = {
  timeLimit: (action) => (action === 'heartbeat' ? 7000 : 20_000),
  // A page that is closed is hidden first. The stop of that pause may be its last request.
  outlivesPage: (action) => action === 'stop',
  timedOut: '连接超时，请检查网络后重试',
  unreachable: '暂时无法连接课程服务，请检查网络后重试。已有学习记录会保留。',
};

export interface SourceSession {
  accountKey: string;
  phoneHint: string;
}

export interface SourceAuthorization {
  video: string;
  /** The addresses of the subtitle files. Empty if the episode lacks that file. */
  en: string;
  zh: string;
  both: string;
  burnedInCaption: string;
  playbackLease: string;
  /** Material for the study tools, which check it themselves. */
  study: JsonRecord;
}

export type MediaTransport = (
  action: SourceAction,
  body: object | undefined,
  request: { headers: DeviceHeaders; signal: AbortSignal; keepalive: boolean },
) => Promise<JsonRecord>;

export type SourceRequest = (action: SourceAction, body?: object) => Promise<JsonRecord>;

export const readSession = ({ accountKey, phoneHint }: JsonRecord): SourceSession => ({
  accountKey: asText(accountKey),
  phoneHint: asText(phoneHint),
});

export const isMediaAddress = (address: string): boolean =>
  address !== '' && isOneOf(['http:', 'https:', 'blob:'], parseAddress(address, location.href)?.protocol);

export const readAuthorization = (reply: JsonRecord): SourceAuthorization => {
  const video = asText(reply.video);
  if (!isMediaAddress(video)) throw new ApiError('视频暂时无法载入，请重试。', { status: 502 });
  return {
    video,
    en: asText(reply.en),
    zh: asText(reply.zh),
    both: asText(reply.both),
    burnedInCaption: asText(reply.burnedInCaption),
    playbackLease: asText(reply.playbackLease),
    study: asRecord(reply.study),
  };
};

const courseService =
  ({ sourceSystem }: Course, unreachable: string): MediaTransport =>
  async (action, body, { headers, signal, keepalive }) => {
    const request = { ...uncachedRequest(headers, body), signal, keepalive };
    const reply = await fetch(addressForOwner(`/api/v3/source/${sourceSystem}/${action}`), request).catch(
      (failure: unknown) => {
        if (isCancelled(failure)) throw failure;
        throw new ApiError(unreachable, { code: SOURCE_NETWORK_UNAVAILABLE });
      },
    );
    return sourceResponseData(reply);
  };

interface SourceRequestOptions {
  course: Course;
  deviceHeaders: () => DeviceHeaders;
  requestMedia?: MediaTransport;
}

/** `ended` cancels all requests but those that outlive the page. */
export const createSourceRequest = (
  options: SourceRequestOptions,
  ended?: AbortSignal,
  terms = filmTerms,
): SourceRequest => {
  const transport = options.requestMedia ?? courseService(options.course, terms.unreachable);
  return async (action, body) => {
    const keepalive = terms.outlivesPage(action);
    const canceller = new AbortController();
    const isAbandoned = () => ended?.aborted && !keepalive;
    const watch = createLifetime();
    if (isAbandoned()) canceller.abort();
    if (ended && !keepalive) watch.listen(ended, 'abort', () => canceller.abort());
    watch.after(terms.timeLimit(action), () => canceller.abort());
    try {
      return await transport(action, body, { headers: options.deviceHeaders(), signal: canceller.signal, keepalive });
    } catch (failure) {
      if (!canceller.signal.aborted || isAbandoned()) throw failure;
      throw new ApiError(terms.timedOut, { code: SOURCE_REQUEST_TIMEOUT });
    } finally {
      watch.end();
    }
  };
};
