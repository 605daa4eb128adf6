// An episode as `npm run content` describes it in sample/episodes.json, and the names of its files beside that list.

import { fileURLToPath } from 'node:url';

export const sampleFolder = fileURLToPath(new URL('sample', import.meta.url));

export const episodeListFile = 'episodes.json';

export const episodeMarks = [
  'draft',
  'withdrawn',
  'media-issue',
  'burned-in',
  'bilingual-only',
  'handout',
  'for-children',
  'quiz',
  'unlisted',
  'solo-readings',
] as const;

export interface Sentence {
  /** The episode's id and the sentence's number. Stays the same when texts or their order change. */
  id: string;
  start: number;
  end: number;
  en: string;
  zh: string;
}

interface Word {
  term: string;
  partOfSpeech: string;
  phonetic: string;
  meaning: string;
  exampleEn: string;
  exampleZh: string;
}

interface Question {
  questionEn: string;
  questionZh: string;
  answerEn: string;
  answerZh: string;
  wrongChoices: string[];
  /** The sentence with the answer, word for word. */
  anchor: string;
}

interface Note {
  anchor: string;
  explanation: string;
  groups: string[];
}

interface Article {
  title: string;
  en: string;
  zh: string;
}

export interface Episode {
  /** The id at the source. */
  id: string;
  source: 'learn' | 'kids';
  kidsGroup?: string;
  programme: string;
  category: string;
  topic: string;
  tags: string[];
  media: 'video' | 'audio';
  level?: number;
  title: string;
  titleZh: string;
  daysAgo: number;
  marks: (typeof episodeMarks)[number][];
  summary: string;
  goals: string[];
  words: Word[];
  questions: Question[];
  notes: Note[];
  /** Only present in an issue of the magazine. */
  articles?: Article[];
  /** Empty for an episode without files. */
  sentences: Sentence[];
  duration: number;
  /** Changes whenever the subtitles or their times do. */
  version: string;
  /** Changes whenever the text or the pace for the voices does. */
  scriptVersion: string;
}

export const tracks = ['en', 'zh', 'both'] as const;
export type Track = (typeof tracks)[number];

export const hasMedia = (episode: Episode) => episode.sentences.length > 0;

export const coverFile = ({ id }: Episode) => `covers/${id}.svg`;

export const mediaFile = ({ id, media }: Episode) => (media === 'video' ? `videos/${id}.mp4` : `audio/${id}.m4a`);

export const subtitleFile = ({ id }: Episode, track: Track) => `subtitles/${id}.${track}.vtt`;

export const documentLabels = { 'bilingual-transcript': '双语文稿', handout: '学习讲义', quiz: '题库与答案' };
export type DocumentKind = keyof typeof documentLabels;

/** Every episode of the learn source has its text as a PDF. Its marks name the other documents. */
export const documentsOf = ({ source, marks }: Episode): DocumentKind[] =>
  source === 'learn' ? ['bilingual-transcript', ...marks.filter((mark) => mark === 'handout' || mark === 'quiz')] : [];

export const documentFile = ({ id }: Episode, kind: DocumentKind) =>
  kind === 'handout' ? `documents/${id}.pdf` : `documents/${id}.${kind}.pdf`;

export const narratorVoices = { male: 'rms', female: 'slt' };
export type Narrator = keyof typeof narratorVoices;

export const soloNarrators = ({ marks }: Episode): Narrator[] =>
  marks.includes('solo-readings') ? ['male', 'female'] : [];

export const soloReadingFile = ({ id }: Episode, narrator: Narrator) => `audio/${id}.${narrator}.m4a`;
