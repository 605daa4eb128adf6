// From the paths in a course record to the addresses that the page loads: media, covers, documents, source links.

import { CONTENT_SOURCES, type ContentSource } from '../core/session/account_session';
import { remembered } from '../core/values/lazy';
import { isOneOf, parseAddress } from '../core/values/outside';
import { settings } from '../core/settings';
import { publishedContent, validId, type Course } from './course';

const PROXY = '/media';

export const isOnMediaHost = (url: URL | undefined): url is URL =>
  Boolean(settings.mediaHost) && url?.hostname === settings.mediaHost.toLowerCase();

/** Browsers resolve dot segments, even encoded ones. Such a path could then reach any address of the origin. */
const staysInStore = (path: string): boolean =>
  parseAddress(path, 'https://store')?.pathname.startsWith(`${PROXY}/`) ?? false;

const hasDotSegment = (path: string): boolean => /(^|\/)\.\.?(\/|$)/.test(path);

/** The address from which a media file loads directly; empty for a path that would leave the media store. */
export const mediaUrl = (value = ''): string => {
  if (/^https?:\/\//i.test(value)) {
    const url = parseAddress(value);
    return isOnMediaHost(url) && !url.searchParams.has('auth_key') ? PROXY + url.pathname : value;
  }
  if (!value || hasDotSegment(value)) return '';
  if (value.startsWith(`${PROXY}/`)) return staysInStore(value) ? value : '';
  return `${PROXY}/${value.split('/').map(encodeURIComponent).join('/')}`;
};

/** The address of the same file on the learning server, which needs no signature. */
export const sameOriginMediaProxyUrl = (value = ''): string => {
  if (!value || value.startsWith(`${PROXY}/`)) return mediaUrl(value);
  const url = parseAddress(value, location.origin);
  return isOnMediaHost(url) ? PROXY + url.pathname : mediaUrl(value.replace(/\?.*/s, ''));
};

/** An iPad presents itself as a desktop, and only its touch points give it away. */
const isIosLikeBrowser = (): boolean =>
  /iPhone|iPad|iPod|CriOS|FxiOS/i.test(navigator.userAgent) ||
  (navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1);

const prefersSameOriginPlayback = (): boolean => isIosLikeBrowser() || /MicroMessenger/i.test(navigator.userAgent);

export const preferredPlaybackUrl = (value = ''): string =>
  prefersSameOriginPlayback() ? sameOriginMediaProxyUrl(value) : mediaUrl(value);

/** The other of the two addresses, for when the preferred one fails. */
export const alternatePlaybackUrl = (value = ''): string =>
  prefersSameOriginPlayback() ? mediaUrl(value) : sameOriginMediaProxyUrl(value);

const isUnder = (url: URL, ...folders: string[]): boolean => folders.some((folder) => url.pathname.startsWith(folder));

const isKidsCover = (url: URL, site: URL): boolean =>
  url.origin === site.origin &&
  isUnder(url, '/api/content-covers/') &&
  Array.from(url.searchParams.keys()).every((name) => name === 'v');

const isLearnCover = (url: URL, site: URL): boolean => {
  if (url.search) return false;
  if (url.origin === site.origin && isUnder(url, '/assets/posters/', '/assets/uploads/covers/')) return true;
  return (url.host === site.host || isOnMediaHost(url)) && isUnder(url, '/covers/', '/media/covers/');
};

interface SourceSite {
  origin: 'learnSiteOrigin' | 'kidsSiteOrigin';
  /** Stands before an episode's id. */
  episodePath: string;
  isCover: (url: URL, site: URL) => boolean;
}

const sourceSites: Record<ContentSource, SourceSite> = {
  learn: { origin: 'learnSiteOrigin', episodePath: '/#learn/', isCover: isLearnCover },
  kids: { origin: 'kidsSiteOrigin', episodePath: '/?contentId=', isCover: isKidsCover },
};

/** Whether the course is published at one of the sources, under an id by which it can be asked for. */
export const isOfferedAtSource = (course: Course): course is Course & { sourceSystem: ContentSource } =>
  publishedContent(course) && validId(course.sourceId) && isOneOf(CONTENT_SOURCES, course.sourceSystem);

/** The episode on its source's own site; empty where the deployment knows no such site. */
export const originalContentUrl = (course: Course): string => {
  if (!isOfferedAtSource(course)) return '';
  const { origin, episodePath } = sourceSites[course.sourceSystem];
  return settings[origin] && settings[origin] + episodePath + course.sourceId;
};

/** The public cover at the course's own source, if there is one. The picture itself comes from `coverAddress`. */
export const publicCoverUrl = ({ sourceSystem, poster, coverUrl }: Partial<Course> = {}): string => {
  const cover = (poster || coverUrl)?.trim();
  if (!cover || !isOneOf(CONTENT_SOURCES, sourceSystem)) return '';
  const { origin, isCover } = sourceSites[sourceSystem];
  // Without a site of its own, a source is served by the learning server.
  const site = new URL(settings[origin] || location.origin);
  const url = parseAddress(cover, site.href);
  return url && !url.username && !url.password && isCover(url, site) ? url.href : '';
};

/** Where the picture of a course loads from; empty when it has none to show. */
export const coverAddress = remembered(
  (course: Course): string => publicCoverUrl(course) && `/api/v3/cover?course=${encodeURIComponent(course.id)}`,
);

/** One PDF of a course through the source service or, where that is not `enabled`, the `fallback`. */
export const originalDocumentUrl = (
  course: Course,
  { pdfPath, kind = '' }: { pdfPath?: string; kind?: string } = {},
  { enabled = true, fallback = '' } = {},
): string => {
  if (!pdfPath) return '';
  if (!enabled) return fallback;
  return `/api/v3/source/learn/document?courseId=${encodeURIComponent(course.id)}&kind=${encodeURIComponent(kind)}`;
};
