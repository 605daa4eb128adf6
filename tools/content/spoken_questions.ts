// Speaks the questions of a test, each into an MP3 file of its own. Only what has changed is spoken again.

import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { listeningItems, recordingFolder } from '../../server/assessment/bank/bank';
import { slt, type SpokenLine } from '../../server/assessment/bank/item';
import { placementItems, placementRecordingFolder } from '../../server/assessment/placement/bank';
import { readRecordings, recordingFile, recordingListFile, type Recording } from '../../server/assessment/recordings';
import { inProject } from '../project';
import { sampleRate, speak, versionOf, voiceText } from './speech';

/**
 * Keeps the recordings of two question banks in step with their scripts, and makes one sound
 * check. `speakBank` compares a hash of each script with the one in the folder's list, and calls
 * `record` where they differ or the file is gone. `record` has the lines spoken, cuts the end
 * short and passes the samples to ffmpeg. The list is written last: after a run that broke off,
 * the changed scripts are simply spoken again.
 */
interface Script {
  id: string;
  lines: readonly SpokenLine[];
  /** The length of the speech against the voice's own. */
  pace: number;
}

/** Seconds of silence at the end. The learner has to wait for them, so they are short. */
const tail = 0.3;

/** Returns the length of the recording. */
const record = ({ id, lines, pace }: Script, file: string): number => {
  const workFolder = mkdtempSync(join(tmpdir(), 'spoken-question-'));
  try {
    // The lines share the script's id and have no Chinese, as only the sound and the end of the
    // last sentence are used.
    const { sound, sentences } = speak({ lines: lines.map((line) => ({ ...line, id, zh: '' })), pace }, workFolder);
    // Hundredths of a second come to whole samples at this rate. `speak` leaves more silence than
    // this tail, so there is enough sound to cut: a last sentence ending at 4.27 gives 4.57 s.
    const duration = Math.round((sentences.at(-1)!.end + tail) * 100) / 100;
    // Raw samples have no header, so ffmpeg must be told their form. The path is added apart from
    // these options, because they are split at spaces.
    const options = `-v error -y -f s16le -ar ${sampleRate} -ac 1 -i - -b:a 24k -fflags +bitexact -flags +bitexact`;
    mkdirSync(dirname(file), { recursive: true });
    execFileSync('ffmpeg', [...options.split(' '), file], { input: sound.slice(0, duration * sampleRate) });
    return duration;
  } finally {
    rmSync(workFolder, { recursive: true });
  }
};

/** Brings a folder up to the scripts. */
const speakBank = (scripts: Script[], folder: string): void => {
  const made = existsSync(join(folder, recordingListFile)) ? readRecordings(folder) : {};
  const recordings = scripts.map((script): [string, Recording] => {
    const file = join(folder, recordingFile(script.id));
    // The hash covers the text as the voices get it, so a new entry among the misread words renews
    // just the recordings that it touches.
    const lines = script.lines.map((line) => ({ ...line, en: voiceText(line.en) }));
    const version = versionOf({ ...script, lines, tail }).slice(0, 12);
    const earlier = made[script.id];
    return [
      script.id,
      earlier?.version === version && existsSync(file) ? earlier : { duration: record(script, file), version },
    ];
  });
  const wanted = scripts.map(({ id }) => recordingFile(id));
  // Clears out recordings whose question is gone. This has to precede the writing of the list,
  // which is not among the wanted files.
  for (const file of readdirSync(folder)) if (!wanted.includes(file)) rmSync(join(folder, file));
  writeFileSync(join(folder, recordingListFile), `${JSON.stringify(Object.fromEntries(recordings), null, 2)}\n`);
};

/** By band. */
const paces = [1.4, 1.25, 1.12, 1.04, 1];

/**
 * By level. The easier the level, the slower the speech: A2 takes 1.2 times the voice's own
 * length, C1 0.95 times.
 */
const placementPaces = { A2: 1.2, 'A2+': 1.15, B1: 1.1, 'B1+': 1.05, B2: 1, 'B2+': 0.97, C1: 0.95 };

export const makeSpokenQuestions = (): void => {
  speakBank(
    listeningItems.map(({ id, lines, band }) => ({ id, lines, pace: paces[band]! })),
    recordingFolder,
  );
  speakBank(
    placementItems.map(({ id, lines, level }) => ({ id, lines, pace: placementPaces[level] })),
    placementRecordingFolder,
  );
  const soundCheck = inProject('src/web/assets/served/listening-placement/sound-check.mp3');
  const lines = [slt('Hello! If you can hear me clearly, you are ready to begin.')];
  // No version is kept for this one: after a change to its text or pace, the file has to be
  // deleted by hand.
  if (!existsSync(soundCheck)) record({ id: 'sound-check', lines, pace: 1.15 }, soundCheck);
};
