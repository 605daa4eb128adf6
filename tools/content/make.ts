// `npm run content`: brings server/catalogue/sample/ up to episodes.txt and drawings/. The result is committed, so
// only someone who changes the content needs the programs that this calls. An episode is spoken and filmed again
// only when its voices get another text or pace, when a file is missing, or when it is named:
// `npm run content -- <id>...`.

import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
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
} from '../../server/catalogue/episode';
import { markupText } from '../../src/core/markup';
import { installBrowsers, launchBrowser } from '../browsers';
import { inProject, runAsCommand } from '../project';
import { encodeMedia } from './film';
import { documentMarkup, printDocument } from './handout';
import { readManuscripts, type Manuscript } from './manuscript';
import { makePlanClips } from './plan_clips';
import { makeRecordings } from './recordings';
import { scriptVersion, speak, subtitles, versionOf } from './speech';
import { makeSpokenQuestions } from './spoken_questions';
import { makeWordPacks } from './word_packs';

const readSource = (file: string) => readFileSync(inProject('tools/content', file), 'utf8');

const requirePrograms = () => {
  // `error` is set when a program can't be started at all. An exit code other than 0 after `-h`
  // doesn't count as missing.
  const missing = ['ffmpeg', 'flite'].filter((program) => spawnSync(program, ['-h']).error);
  if (missing.length > 0) throw new Error(`Programs are missing. Run: sudo apt-get install ${missing.join(' ')}`);
  installBrowsers();
};

/** A cover has the shape of a film, since players show it until the first frame has come. */
const stillCover = (drawing: string) =>
  drawing
    .replace(/ data-move="\w+"|\n\s*/g, '')
    .replace(/viewBox="0 0 (\d+) (\d+)"/, (_, width: string, height: string) => {
      // Cuts a 16:9 strip from the middle of the height. A drawing of 640 by 800 gives a height of
      // 360 and a top edge of (800 - 360) / 2 = 220, hence `0 220 640 360`.
      const seenHeight = (Number(width) * 9) / 16;
      return `viewBox="0 ${(Number(height) - seenHeight) / 2} ${width} ${seenHeight}"`;
    });

/**
 * The files that depend on the voices or the drawing. Subtitles and documents aren't among them,
 * since a later step handles those for reused episodes as well.
 */
const filesOf = (episode: Episode): string[] => [
  coverFile(episode),
  mediaFile(episode),
  ...soloNarrators(episode).map((narrator) => soloReadingFile(episode, narrator)),
];

/** The episode with the files of an earlier run, if its voices would say the same again. */
const reuseEpisode = (manuscript: Manuscript, made: Episode[], outputFolder: string): Episode | undefined => {
  const { facts, lines } = manuscript;
  const earlier = made.find(({ id }) => id === facts.id);
  // An episode without lines has nothing to reuse, and `makeEpisode` builds it at once. An episode
  // that wasn't made before has no version to compare, so it ends here too.
  if (lines.length === 0 || earlier?.scriptVersion !== scriptVersion(manuscript)) return undefined;
  // Pairs old and new sentences by place, which relies on an equal script version meaning equally
  // many lines. What speaking added is kept, while id and texts come from the manuscript, so a
  // corrected translation gets in without new sound.
  const sentences = earlier.sentences.map((spoken, place) => {
    const { id, en, zh } = lines[place]!;
    return { ...spoken, id, en, zh };
  });
  const { duration } = earlier;
  const episode = {
    ...facts,
    sentences,
    duration,
    version: versionOf(sentences),
    scriptVersion: earlier.scriptVersion,
  };
  const files = filesOf(episode);
  // All or nothing: the check comes before the first copy, and one missing file has the whole
  // episode made again.
  if (!files.every((file) => existsSync(join(sampleFolder, file)))) return undefined;
  for (const file of files) cpSync(join(sampleFolder, file), join(outputFolder, file));
  return episode;
};

/**
 * Without an earlier list, as on a first run, the result is empty and all episodes are made.
 */
const readMadeEpisodes = (): Episode[] => {
  const file = join(sampleFolder, episodeListFile);
  return existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as Episode[]) : [];
};

const makeEpisode = async (manuscript: Manuscript, workFolder: string, outputFolder: string): Promise<Episode> => {
  const { facts, lines } = manuscript;
  const script = { scriptVersion: scriptVersion(manuscript) };
  // With nothing to speak, no file is written, and the version comes from the id because there are
  // no sentences to take it from.
  if (lines.length === 0) return { ...facts, sentences: [], duration: 0, version: versionOf(facts.id), ...script };

  const output = (file: string) => join(outputFolder, file);
  // Throws if the folder exists, so each episode needs a work folder of its own; `makeContent`
  // names them by index.
  mkdirSync(workFolder);
  const drawing = readSource(`drawings/${manuscript.drawing}.svg`);
  const { sound, sentences, duration } = speak(manuscript, workFolder);
  const episode = { ...facts, sentences, duration, version: versionOf(sentences), ...script };

  writeFileSync(output(coverFile(episode)), stillCover(drawing));
  await encodeMedia(episode, { drawing, sound, workFolder }, output(mediaFile(episode)));
  // Speaks the same lines again with one voice for all of them. The readings have to be made one
  // after another, since each encoding writes `sound.raw` in the same work folder. Setting the
  // media to audio makes `encodeMedia` leave out the picture even for a video episode.
  for (const narrator of soloNarrators(episode)) {
    const alone = lines.map((line) => ({ ...line, voice: narratorVoices[narrator] }));
    const material = { drawing, sound: speak({ ...manuscript, lines: alone }, workFolder).sound, workFolder };
    await encodeMedia({ ...episode, media: 'audio' }, material, output(soloReadingFile(episode, narrator)));
  }
  console.log(`${episode.id}: ${duration} s`);
  return episode;
};

/**
 * Written on each run, for reused episodes too, because a translation can change while the sound
 * stays.
 */
const addSubtitles = (episodes: Episode[], outputFolder: string) => {
  for (const episode of episodes.filter(hasMedia)) {
    for (const track of tracks) {
      writeFileSync(join(outputFolder, subtitleFile(episode, track)), subtitles(episode.sentences, track));
    }
  }
};

/** Prints those that are missing, and those that say something else than before. */
const addDocuments = async (episodes: Episode[], made: Episode[], outputFolder: string) => {
  const browser = await launchBrowser("today's Chromium");
  try {
    for (const episode of episodes.filter(hasMedia)) {
      const earlier = made.find(({ id }) => id === episode.id);
      for (const kind of documentsOf(episode)) {
        const file = documentFile(episode, kind);
        const markup = documentMarkup(episode, kind);
        // Both sides go through today's template, so only changed episode data shows up as a
        // difference. After a change to the template or its style, name the episodes to have their
        // documents printed again.
        const saysTheSame = earlier && markupText(documentMarkup(earlier, kind)) === markupText(markup);
        const stands = saysTheSame && existsSync(join(sampleFolder, file));
        const pdf = stands ? readFileSync(join(sampleFolder, file)) : await printDocument(browser, markup);
        writeFileSync(join(outputFolder, file), pdf);
      }
    }
  } finally {
    await browser.close();
  }
};

const makeContent = async () => {
  // Comes first, so a mistake in the manuscript stops the run before any program is started.
  const manuscripts = readManuscripts(readSource('episodes.txt'));
  const named = process.argv.slice(2);
  // A named episode is treated as never made, which forces new media and new documents alike.
  const made = readMadeEpisodes().filter(({ id }) => !named.includes(id));
  requirePrograms();
  makeRecordings();
  makeSpokenQuestions();
  const scratch = mkdtempSync(join(tmpdir(), 'sample-content-'));
  try {
    const outputFolder = join(scratch, 'sample');
    // The later steps write straight into these folders and don't create them.
    for (const folder of ['covers', 'videos', 'audio', 'subtitles', 'documents']) {
      mkdirSync(join(outputFolder, folder), { recursive: true });
    }
    const episodes: Episode[] = [];
    for (const [index, manuscript] of manuscripts.entries()) {
      const reused = reuseEpisode(manuscript, made, outputFolder);
      episodes.push(reused ?? (await makeEpisode(manuscript, join(scratch, String(index)), outputFolder)));
    }
    addSubtitles(episodes, outputFolder);
    await addDocuments(episodes, made, outputFolder);
    writeFileSync(join(outputFolder, episodeListFile), `${JSON.stringify(episodes, null, 2)}\n`);

    // The old content goes only now, so a run that fails leaves it whole.
    rmSync(sampleFolder, { recursive: true, force: true });
    // The folder is replaced, not merged, so files of episodes that left the manuscript disappear.
    cpSync(outputFolder, sampleFolder, { recursive: true });
    makeWordPacks(episodes);
    makePlanClips(episodes);
  } finally {
    rmSync(scratch, { recursive: true, force: true });
  }
};

await runAsCommand(import.meta.url, makeContent);
