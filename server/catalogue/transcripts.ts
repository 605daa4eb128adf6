// The transcripts. Every episode of the learn source has one: its sentences in both languages, as text and as PDF.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { notFound } from '../core/failures';
import { sendFile } from '../core/files';
import { requireSession } from '../core/guard';
import { queryText } from '../core/input';
import type { RouteFamily } from '../core/services';
import { documentFile, documentLabels, documentsOf, sampleFolder, type DocumentKind, type Episode } from './episode';
import { playableEpisodes, releaseOf, requireEpisode } from './episodes';
import { countPages } from './watermark';

/** The pace of a learner who checks each sentence against its translation. */
const WORDS_A_MINUTE = 50;
/** The time for each further page of words or questions. */
const MINUTES_A_PAGE = 2;

/**
 * Kept by file name for as long as the process runs, so a PDF that is replaced meanwhile shows its
 * old page count and size until a restart.
 */
const measured = new Map<string, { pageCount: number; fileSize: number }>();

const measure = (file: string) => {
  if (!measured.has(file)) {
    const pdf = readFileSync(join(sampleFolder, file));
    measured.set(file, { pageCount: countPages(pdf), fileSize: pdf.length });
  }
  return measured.get(file)!;
};

/**
 * Counts the English words of all sentences, split at spaces, and rounds up: 120 words at 50 a
 * minute make 2.4, so 3 minutes.
 */
const readingMinutes = ({ sentences }: Episode) =>
  Math.ceil(sentences.flatMap(({ en }) => en.split(' ')).length / WORDS_A_MINUTE);

const pdfEntry = (episode: Episode, kind: DocumentKind) => {
  const pdfPath = documentFile(episode, kind);
  // The words of the transcript are already counted in readingMinutes, so only pages beyond the
  // bilingual transcript's add time. If that has 3 pages and this PDF 5, 4 minutes are added; a
  // shorter PDF adds none.
  const furtherPages = measure(pdfPath).pageCount - measure(documentFile(episode, 'bilingual-transcript')).pageCount;
  return {
    kind,
    label: documentLabels[kind],
    pdfPath,
    ...measure(pdfPath),
    readingMinutes: readingMinutes(episode) + MINUTES_A_PAGE * Math.max(0, furtherPages),
  };
};

const indexEntry = (episode: Episode, now: number) => {
  const documents = documentsOf(episode).map((kind) => pdfEntry(episode, kind));
  // The first document also fills the top-level fields of the entry, so the order from documentsOf
  // decides which PDF that is. Its kind stays only in the list.
  const { kind: _kind, label, ...mainPdf } = documents[0]!;
  return {
    courseId: episode.id,
    title: episode.titleZh,
    publishDate: releaseOf(episode, now).day,
    programme: episode.programme,
    libraryGroup: episode.media === 'audio' ? 'podcast' : 'video',
    segmentCount: episode.sentences.length,
    documentLabel: label,
    ...mainPdf,
    documents,
    documentCount: documents.length,
  };
};

export const transcriptRoutes: RouteFamily = (app, services) => {
  for (const base of ['/api/upgrade/transcripts', '/api/v3/transcripts']) {
    app.get(base, (request) => {
      requireSession(services, request);
      return { documents: playableEpisodes('learn').map((episode) => indexEntry(episode, services.now())) };
    });

    app.get<{ Params: { id: string } }>(`${base}/:id`, (request) => {
      requireSession(services, request);
      const { sentences } = requireEpisode('learn', request.params.id);
      return { segments: sentences.map(({ start, end, en, zh }, place) => ({ index: place + 1, start, end, en, zh })) };
    });
  }

  app.get('/api/v3/source/learn/document', (request, reply) => {
    requireSession(services, request);
    const episode = requireEpisode('learn', queryText(request, 'courseId') ?? '');
    // The parameter is only compared with the kinds on offer and never becomes part of a path. A
    // missing or unknown kind finds nothing and ends in 404.
    const kind = documentsOf(episode).find((offered) => offered === queryText(request, 'kind'));
    if (!kind) throw notFound();
    return sendFile(reply, sampleFolder, documentFile(episode, kind), 'private');
  });
};
