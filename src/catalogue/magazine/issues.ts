// An issue of the magazine service: its record, its addresses, its labels, and whether it opens as a film.

import { joinMeta } from '../../core/values/labels';
import { asNumber, asRecord, asText, isRecord, type JsonRecord } from '../../core/values/outside';
import { settings } from '../../core/settings';
import { isIssueId } from '../discovery/discovery_rules';

export const MAGAZINE_PATH = '/api/v3/magazine';

export const NARRATORS = ['mix', 'male', 'female'] as const;

/** The facts that every list of issues has. */
export interface IssueFacts {
  id: string;
  number: number;
  title: string;
  durationSeconds: number;
  publishedAt: string | number;
}

export interface MagazineIssue extends IssueFacts {
  narrators: (typeof NARRATORS)[number][];
  /** The first article is for close reading, the others are short news. */
  articles: { title: string; en: string; zh: string }[];
  vocabulary: { term: string; meaning: string; example: string }[];
  exercises: { question: string; answer: string }[];
  /** The body of the request for the handout's ticket. */
  download?: JsonRecord;
}

export const issuePath = (id: string): string => `${MAGAZINE_PATH}/${id}`;

export const readIssueFacts = (value: unknown): IssueFacts | undefined => {
  const { id: told, number, title, durationSeconds, publishedAt } = asRecord(value);
  const id = asText(told);
  if (!isIssueId(id)) return undefined;
  return {
    id,
    number: asNumber(number) || Number(id.replace('issue-', '')),
    title: asText(title),
    durationSeconds: asNumber(durationSeconds),
    publishedAt: typeof publishedAt === 'number' ? publishedAt : asText(publishedAt),
  };
};

const textRows = <Name extends string>(rows: unknown[], names: Name[]) =>
  rows
    .filter(isRecord)
    .map((row) => Object.fromEntries(names.map((name) => [name, asText(row[name])])) as Record<Name, string>);

export const readIssue = (value: unknown): MagazineIssue | undefined => {
  const facts = readIssueFacts(value);
  const { audio, articles, vocabulary, exercises, download } = asRecord(value);
  if (!facts || !Array.isArray(articles) || !Array.isArray(vocabulary) || !Array.isArray(exercises)) return undefined;
  return {
    ...facts,
    narrators: NARRATORS.filter((narrator) => asRecord(audio)[narrator]),
    articles: textRows(articles, ['title', 'en', 'zh']),
    vocabulary: textRows(vocabulary, ['term', 'meaning', 'example']),
    exercises: textRows(exercises, ['question', 'answer']),
    download: isRecord(download) ? download : undefined,
  };
};

export const issueNumber = (number: number): string => `第 ${String(number).padStart(3, '0')} 期`;

/** Empty for an unknown length. Long readings are told in minutes, too. */
export const issueDuration = (seconds: number): string => {
  const whole = Math.max(0, Math.floor(seconds));
  return [whole >= 60 && `${Math.floor(whole / 60)} 分`, whole % 60 && `${whole % 60} 秒`].filter(Boolean).join(' ');
};

/** Every issue has the same make-up. It may break only after the first dot. */
export const issueContents = (seconds: number): string =>
  `1\u00a0篇精读\u00a0· ${joinMeta(['3 则趣闻', issueDuration(seconds)]).replace(/ /g, '\u00a0')}`;

const appOrigin = (): string => settings.appOrigin || location.origin;

/** As the web site's client, the page saves files in the browser. */
export const webPlayer = (): boolean =>
  document.documentElement.dataset.client === 'web' &&
  [appOrigin(), settings.learnSiteOrigin].includes(location.origin);

/** Only the first four issues were filmed. */
export const useMagazinePlayer = (id: string): boolean =>
  /^issue-[1-4]$/.test(id) && (webPlayer() || (location.origin === appOrigin() && Boolean(window.BcnDownloads?.save)));
