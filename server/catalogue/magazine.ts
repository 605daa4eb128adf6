// The magazine service: its issues, which every visitor may read, and their readings, films and PDFs for members.

import { notFound } from '../core/failures';
import { sendFile } from '../core/files';
import { requireSession } from '../core/guard';
import type { RouteFamily } from '../core/services';
import { sendCopy } from './downloads';
import {
  coverFile,
  documentFile,
  documentsOf,
  mediaFile,
  sampleFolder,
  soloNarrators,
  soloReadingFile,
  subtitleFile,
  tracks,
  type Episode,
} from './episode';
import { issueId, magazineEpisodes, releaseOf, requireIssue } from './episodes';

const base = '/api/v3/magazine';

type IssueRequest = { Params: { issue: string } };

/**
 * The number comes from the id: 'bcn-magazine-issue-7' becomes 'issue-7' and then 7. An id that
 * does not end in this form would give NaN, which JSON turns into null.
 */
const listRow = (episode: Episode, now: number) => ({
  id: issueId(episode),
  number: Number(issueId(episode).replace('issue-', '')),
  title: episode.titleZh,
  durationSeconds: episode.duration,
  publishedAt: releaseOf(episode, now).time,
});

/** The issue's readings by narrator. Both narrators share the episode's own sound. */
const readingsOf = (episode: Episode): [narrator: string, file: string][] =>
  soloNarrators(episode).length > 0
    ? soloNarrators(episode).map((narrator) => [narrator, soloReadingFile(episode, narrator)])
    : [['mix', mediaFile(episode)]];

/**
 * Visitors get this as well, so it names the readings but no files: audio is { mix: true }, or has
 * male and female. A member adds such a name to the issue's address to hear the reading. The
 * download entry is a complete wish for the ticket route, which the app can post unchanged.
 */
const wholeIssue = (episode: Episode, now: number) => ({
  ...listRow(episode, now),
  audio: Object.fromEntries(readingsOf(episode).map(([narrator]) => [narrator, true])),
  articles: episode.articles,
  vocabulary: episode.words.map(({ term, partOfSpeech, meaning, exampleEn }) => ({
    term,
    meaning: `${partOfSpeech} ${meaning}`,
    example: exampleEn,
  })),
  exercises: episode.questions.map(({ questionEn, questionZh, answerEn, answerZh }) => ({
    question: `${questionEn} ${questionZh}`,
    answer: `${answerEn} ${answerZh}`,
  })),
  ...(documentsOf(episode).includes('handout') && { download: { kind: 'magazine', issue: issueId(episode) } }),
});

/** The files for members, by the end of their address. */
const filesOf = (episode: Episode): Map<string, string> => {
  // The narrators themselves are the first keys, so the names in wholeIssue's audio must stay the
  // same as these.
  const files = new Map(readingsOf(episode));
  if (documentsOf(episode).includes('handout')) files.set('pdf-download', documentFile(episode, 'handout'));
  if (documentsOf(episode).includes('quiz')) files.set('player185/quiz.pdf', documentFile(episode, 'quiz'));
  // The subtitles are offered only along with a film. A video issue without solo readings has its
  // film at two addresses, this one and 'mix'.
  if (episode.media === 'video') {
    files.set('player185/episode.mp4', mediaFile(episode));
    for (const track of tracks) files.set(`player185/${track}.vtt`, subtitleFile(episode, track));
  }
  return files;
};

export const magazineRoutes: RouteFamily = (app, services) => {
  // An empty archive is answered with null instead of a 404. Otherwise the first episode is the
  // newest, by the order of magazineEpisodes.
  app.get(`${base}/latest`, () => {
    const [newest] = magazineEpisodes();
    return { issue: newest ? wholeIssue(newest, services.now()) : null };
  });

  app.get(`${base}/issues`, () => ({ issues: magazineEpisodes().map((episode) => listRow(episode, services.now())) }));

  // This server has no weather data. Without any, the greeting shows no icon.
  app.get(`${base}/weather`, () => ({ weather: null }));

  // Fastify prefers a fixed address to one with a parameter, so 'latest', 'issues' and 'weather'
  // never arrive here as an issue.
  app.get<IssueRequest>(`${base}/:issue`, ({ params }) => ({
    issue: wholeIssue(requireIssue(params.issue), services.now()),
  }));

  app.get<IssueRequest>(`${base}/:issue/cover`, ({ params }, reply) =>
    sendFile(reply, sampleFolder, coverFile(requireIssue(params.issue)), 'revalidated'),
  );

  // The session comes first, so a visitor is turned away before learning whether the issue or the
  // file exists. PDFs take the way through sendCopy to get the holder's watermark; the rest goes
  // out unchanged.
  app.get<{ Params: { issue: string; '*': string } }>(`${base}/:issue/*`, (request, reply) => {
    const session = requireSession(services, request);
    const file = filesOf(requireIssue(request.params.issue)).get(request.params['*']);
    if (!file) throw notFound();
    return file.endsWith('.pdf')
      ? sendCopy(reply, services, session, file)
      : sendFile(reply, sampleFolder, file, 'private');
  });
};
