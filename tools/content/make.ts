// `npm run content`: brings server/catalogue/sample/ up to episodes.txt and drawings/. The result is committed, so
// only someone who changes the content needs the programs that this calls. An episode is spoken and filmed again
// only when its sentences or files have changed, or when it is named: `npm run content -- <id>...`.

import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import {
  coverFile,
  documentFile,
  documentsOf,
  episodeListFile,
  hasMedia,
  mediaFile,
  narratorVoices,
  sampleFolder,
  soloNarrators,
  soloReadingFile,
  subtitleFile,
  tracks,
  type Episode,
  type Sentence,
} from '../../server/catalogue/episode';
import { installBrowsers, launchBrowser } from '../browsers';
import { inProject, runAsCommand } from '../project';
import { encodeMedia } from './film';
import { printDocument } from './handout';
import { readManuscripts, type Manuscript } from './manuscript';
import { makeRecordings } from './recordings';
import { speak, subtitles, versionOf } from './speech';
import { makeSpokenQuestions } from './spoken_questions';
import { makeWordPacks } from './word_packs';

const readSource = (file: string) => readFileSync(inProject('tools/content', file), 'utf8');

const requirePrograms = () => {
  const missing = ['ffmpeg', 'flite'].filter((program) => spawnSync(program, ['-h']).error);
  if (missing.length > 0) throw new Error(`Programs are missing. Run: sudo apt-get install ${missing.join(' ')}`);
  installBrowsers();
};

/** A cover has the shape of a film, since players show it until the first frame has come. */
const stillCover = (drawing: string) =>
  drawing
    .replace(/ data-move="\w+"|\n\s*/g, '')
    .replace(/viewBox="0 0 (\d+) (\d+)"/, (_, width: string, height: string) => {
      const seenHeight = (Number(width) * 9) / 16;
      return `viewBox="0 ${(Number(height) - seenHeight) / 2} ${width} ${seenHeight}"`;
    });

const filesOf = (episode: Episode): string[] => [
  coverFile(episode),
  mediaFile(episode),
  ...tracks.map((track) => subtitleFile(episode, track)),
  ...soloNarrators(episode).map((narrator) => soloReadingFile(episode, narrator)),
];

const wording = (lines: readonly Pick<Sentence, 'id' | 'en' | 'zh'>[]) =>
  JSON.stringify(lines.map(({ id, en, zh }) => [id, en, zh]));

/** The episode with the files of an earlier run, if those still fit its manuscript. */
const reuseEpisode = ({ facts, lines }: Manuscript, made: Episode[], outputFolder: string): Episode | undefined => {
  const earlier = made.find(({ id }) => id === facts.id);
  if (!earlier || wording(earlier.sentences) !== wording(lines)) return undefined;
  const { sentences, duration } = earlier;
  const episode = { ...facts, sentences, duration, version: versionOf(sentences) };
  const files = filesOf(episode);
  if (!files.every((file) => existsSync(join(sampleFolder, file)))) return undefined;
  for (const file of files) cpSync(join(sampleFolder, file), join(outputFolder, file));
  return episode;
};

const readMadeEpisodes = (): Episode[] => {
  const file = join(sampleFolder, episodeListFile);
  return existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as Episode[]) : [];
};

const makeEpisode = async (manuscript: Manuscript, workFolder: string, outputFolder: string): Promise<Episode> => {
  const { facts, lines } = manuscript;
  if (lines.length === 0) return { ...facts, sentences: [], duration: 0, version: versionOf(facts.id) };

  const output = (file: string) => {
    mkdirSync(dirname(join(outputFolder, file)), { recursive: true });
    return join(outputFolder, file);
  };
  mkdirSync(workFolder);
  const drawing = readSource(`drawings/${manuscript.drawing}.svg`);
  const { sound, sentences, duration } = speak(manuscript, workFolder);
  const episode = { ...facts, sentences, duration, version: versionOf(sentences) };

  writeFileSync(output(coverFile(episode)), stillCover(drawing));
  for (const track of tracks) {
    writeFileSync(output(subtitleFile(episode, track)), subtitles(sentences, track));
  }
  await encodeMedia(episode, { drawing, sound, workFolder }, output(mediaFile(episode)));
  for (const narrator of soloNarrators(episode)) {
    const alone = lines.map((line) => ({ ...line, voice: narratorVoices[narrator] }));
    const material = { drawing, sound: speak({ ...manuscript, lines: alone }, workFolder).sound, workFolder };
    await encodeMedia({ ...episode, media: 'audio' }, material, output(soloReadingFile(episode, narrator)));
  }
  console.log(`${episode.id}: ${duration} s`);
  return episode;
};

/** Prints those that are missing, and all of an episode that was made anew. */
const addDocuments = async (episodes: Episode[], madeAnew: Set<Episode>, outputFolder: string) => {
  const browser = await launchBrowser("today's Chromium");
  try {
    mkdirSync(join(outputFolder, 'documents'));
    for (const episode of episodes.filter(hasMedia)) {
      for (const kind of documentsOf(episode)) {
        const earlier = join(sampleFolder, documentFile(episode, kind));
        const stands = existsSync(earlier) && !madeAnew.has(episode);
        const pdf = stands ? readFileSync(earlier) : await printDocument(browser, episode, kind);
        writeFileSync(join(outputFolder, documentFile(episode, kind)), pdf);
      }
    }
  } finally {
    await browser.close();
  }
};

const makeContent = async () => {
  const manuscripts = readManuscripts(readSource('episodes.txt'));
  const named = process.argv.slice(2);
  const made = readMadeEpisodes().filter(({ id }) => !named.includes(id));
  requirePrograms();
  makeRecordings();
  makeSpokenQuestions();
  const scratch = mkdtempSync(join(tmpdir(), 'sample-content-'));
  try {
    const outputFolder = join(scratch, 'sample');
    const episodes: Episode[] = [];
    const madeAnew = new Set<Episode>();
    for (const [index, manuscript] of manuscripts.entries()) {
      const reused = reuseEpisode(manuscript, made, outputFolder);
      const episode = reused ?? (await makeEpisode(manuscript, join(scratch, String(index)), outputFolder));
      episodes.push(episode);
      if (!reused) madeAnew.add(episode);
    }
    await addDocuments(episodes, madeAnew, outputFolder);
    writeFileSync(join(outputFolder, episodeListFile), `${JSON.stringify(episodes, null, 2)}\n`);

    // The old content goes only now, so a run that fails leaves it whole.
    rmSync(sampleFolder, { recursive: true, force: true });
    cpSync(outputFolder, sampleFolder, { recursive: true });
    makeWordPacks(episodes);
  } finally {
    rmSync(scratch, { recursive: true, force: true });
  }
};

await runAsCommand(import.meta.url, makeContent);
