// Turns a drawing and a sound into a film. The camera wanders slowly, and each group of the drawing that carries
// data-move makes the movement of that name.

import { execFile } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Episode } from '../../server/catalogue/episode';
import { sampleRate, subtitles } from './speech';

const width = 640;
const height = 360;
const frameRate = 25;
/** How much of the drawing's width the camera sees. */
const zoom = 0.95;

interface Moment {
  /** From 0 at the start of the film to 1 at its end. */
  progress: number;
  /** Swings between -1 and 1, once in the given seconds. */
  wave(period: number): number;
}

const shift = (x: number, y: number) => `transform="translate(${x.toFixed(3)} ${y.toFixed(3)})"`;

const movements: Record<string, (moment: Moment) => string> = {
  drift: ({ wave }) => shift(9 * wave(24), 0),
  ripple: ({ wave }) => shift(1.5 * wave(4), 0),
  float: ({ wave }) => shift(2 * wave(11), 2.5 * wave(5)),
  hover: ({ wave }) => shift(5 * wave(4.3), 3 * wave(1.9)),
  travel: ({ progress }) => shift(150 * progress - 110, 0),
  glow: ({ wave }) => `opacity="${(0.83 + 0.17 * wave(4)).toFixed(3)}"`,
};

const moveGroups = (drawing: string, time: number, progress: number) =>
  drawing.replace(/data-move="(\w+)"/g, (_, name: string, place: number) => {
    const movement = movements[name];
    if (!movement) throw new Error(`There is no movement "${name}".`);
    // The place in the file serves as a phase, so that two bees don't fly in step.
    return movement({ progress, wave: (period) => Math.sin((2 * Math.PI * time) / period + place) });
  });

/** The camera rises from left to right: a little in a wide drawing, and storey by storey in a tall one. */
const moveCamera = (drawing: string, progress: number) =>
  drawing.replace(/viewBox="0 0 (\d+) (\d+)"/, (_, fullWidth: string, fullHeight: string) => {
    const seenWidth = Number(fullWidth) * zoom;
    const seenHeight = (seenWidth * height) / width;
    const x = (Number(fullWidth) - seenWidth) * progress;
    const y = (Number(fullHeight) - seenHeight) * (0.55 - 0.45 * progress);
    return `width="${width}" height="${height}" viewBox="${x} ${y} ${seenWidth} ${seenHeight}"`;
  });

const writeFrames = (drawing: string, duration: number, workFolder: string) => {
  const count = duration * frameRate;
  for (let frame = 0; frame < count; frame += 1) {
    const picture = moveCamera(moveGroups(drawing, frame / frameRate, frame / count), frame / count);
    writeFileSync(join(workFolder, `${frame}.svg`), picture);
  }
};

const burnedInCaptions = "subtitles=captions.vtt:force_style='FontSize=19,BorderStyle=3,Outline=3,MarginV=14'";
const videoColours = 'scale=out_color_matrix=bt709,format=yuv420p';

// A key frame every second keeps seeks quick. One thread and "bitexact" make the same input give the same bytes.
const pictureInput = `-framerate ${frameRate} -i %d.svg`;
const pictureCodec = `-c:v libx264 -profile:v main -preset slow -tune animation -crf 26 -g ${frameRate} -threads 1`;
const pictureColours = '-colorspace bt709 -color_primaries bt709 -color_trc iec61966-2-1';
const soundInput = `-f s16le -ar ${sampleRate} -ac 1 -i sound.raw`;
const soundCodec = '-c:a aac -ar 32000 -b:a 40k';
// Audio episodes are the long ones. At the voices' own sample rate they need fewer bits for the same sound.
const speechCodec = '-c:a aac -b:a 24k';
const container = '-movflags +faststart -fflags +bitexact -flags +bitexact';

interface Material {
  drawing: string;
  sound: Int16Array;
  workFolder: string;
}

/** Writes the film to `target`, or the sound alone for an audio episode. */
export const encodeMedia = async (episode: Episode, { drawing, sound, workFolder }: Material, target: string) => {
  writeFileSync(join(workFolder, 'sound.raw'), sound);
  const options = [soundInput];
  if (episode.media === 'video') {
    writeFrames(drawing, episode.duration, workFolder);
    const burnsIn = episode.marks.includes('burned-in');
    if (burnsIn) writeFileSync(join(workFolder, 'captions.vtt'), subtitles(episode.sentences, 'en'));
    const filters = burnsIn ? `${burnedInCaptions},${videoColours}` : videoColours;
    options.push(pictureInput, `-vf ${filters}`, pictureCodec, pictureColours);
  }
  const codec = episode.media === 'video' ? soundCodec : speechCodec;
  const words = ['-v error -y', ...options, codec, container].join(' ').split(' ');
  await promisify(execFile)('ffmpeg', [...words, target], { cwd: workFolder });
};
