// The thread of the scorer. It decodes a recording twice: for the words that should have been read, and for any
// sequence of sounds. The engine blocks for seconds and takes over uncaught exceptions, so only a worker may load this
// file.

import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import createEngine, { type Decoder, type Segment } from 'soundswallower';
import { answerJobs } from '../core/worker';
import { guessPhones } from '../words/voice';
import { sampleRate } from './recording';

/** More sounds than anybody reads in 30 s. The memory of a decoding grows with their number. */
const mostPhones = 450;

/** Seconds. A reading has to end between two words, but a take that was cut off ends within one. */
const addedSilence = 0.3;

export interface AlignmentJob {
  samples: Float32Array;
  tokens: string[];
  /** In a sentence each word may be missing. A single word may not. */
  mayOmit: boolean;
}

export interface Sound {
  /** The sound in phonetic script. */
  text: string;
  start: number;
  duration: number;
  /** How badly the sound fits its part of the recording, for each second. */
  cost: number;
}

export interface Alignment {
  /** The tokens that can be pronounced, in order. A token that was not heard has no sounds. */
  words: { text: string; sounds: Sound[] }[];
  /** The parts around the words that count as silence or noise. */
  pauses: Sound[];
  /** The sounds that fit best if no words are given. */
  freeSounds: Sound[];
}

const require = createRequire(import.meta.url);
const modelBase = join(dirname(require.resolve('soundswallower')), 'model');
const phoneticScript = require(join(modelBase, 'en-us/phoneset.json')) as Record<string, string>;
const phones = Object.keys(phoneticScript).filter((phone) => phoneticScript[phone] !== '-');

const grammar = (rule: string) => `#JSGF V1.0; grammar g; public <s> = ${rule};`;

const startDecoders = async () => {
  // The package's types do not know `modelBase`.
  const settings = { modelBase, printErr: () => {} };
  const engine = await createEngine(settings);
  // The costs of two decodings can only be compared if every state is scored in every frame.
  const shared = { samprate: sampleRate, compallsen: true, bestpath: false };
  const reader = new engine.Decoder({ ...shared, beam: 1e-100, wbeam: 1e-80, pbeam: 1e-100 });
  const free = new engine.Decoder({ ...shared, beam: 1e-30, wbeam: 1e-20, pbeam: 1e-30, lw: 2 });
  await reader.initialize();
  await free.initialize();
  for (const phone of phones) free.add_words([`_${phone}`, phone]);
  free.set_grammar(grammar(`(${phones.map((phone) => `_${phone}`).join(' | ')})+`));
  return { reader, free };
};

const decoders = startDecoders();

/**
 * The name of the token in the lexicon, to which numbers and unknown names are added here. No other text becomes part
 * of a grammar.
 */
const lexiconEntry = (reader: Decoder, token: string): { name: string; length: number } => {
  const plain = token
    .normalize('NFD')
    .replaceAll('’', "'")
    .replace(/[^ -~]/g, '');
  const known = /^[a-z']+$/i.test(plain) && reader.lookup_word(plain.toLowerCase());
  if (known) return { name: plain.toLowerCase(), length: known.split(' ').length };
  const guessed = plain ? guessPhones(plain).filter((phone) => phones.includes(phone)) : [];
  const name = `_${guessed.join('_')}`;
  const fits = guessed.length > 0 && guessed.length <= mostPhones;
  if (fits && !reader.lookup_word(name)) reader.add_words([name, guessed.join(' ')]);
  return { name, length: guessed.length };
};

const decode = (decoder: Decoder, samples: Float32Array): Segment[] => {
  decoder.start();
  decoder.process_audio(samples, false, true);
  decoder.stop();
  // If no path is left, asking for the alignment would throw.
  return decoder.get_text() ? (decoder.get_alignment({ align_level: 1 }).w ?? []) : [];
};

const soundsOf = ({ w: heard = [] }: Segment): Sound[] =>
  heard.map(({ t, b, d, p }) => ({
    text: phoneticScript[t] ?? t,
    start: b,
    duration: d,
    cost: -Math.log(Math.max(p, 0.0005)) / d,
  }));

const isPause = ({ t }: Segment) => /^[<[(]/.test(t);

/** "was(2)" is the second pronunciation of "was". */
const nameOf = ({ t }: Segment) => t.replace(/\(\d+\)$/, '');

const withSilence = (samples: Float32Array): Float32Array => {
  const longer = new Float32Array(samples.length + addedSilence * sampleRate);
  longer.set(samples);
  return longer;
};

/** Null for a text without anything to pronounce, or with more than fits into a recording. */
const align = async ({ samples, tokens, mayOmit }: AlignmentJob): Promise<Alignment | null> => {
  const { reader, free } = await decoders;
  const entries = tokens.map((text) => ({ text, ...lexiconEntry(reader, text) })).filter(({ length }) => length > 0);
  if (entries.length === 0 || entries.reduce((sum, { length }) => sum + length, 0) > mostPhones) return null;

  // If leaving a word out were much less likely, there would often be no path for half a sentence.
  const rules = entries.map(({ name }) => (mayOmit ? `(/1/ ${name} | /0.001/ <NULL>)` : name));
  reader.set_grammar(grammar(rules.join(' ')));
  const take = withSilence(samples);
  const segments = decode(reader, take);
  const heard = segments.filter((segment) => !isPause(segment));
  const seconds = samples.length / sampleRate;
  // Sounds of a sentence's last word that were cut off with the take are not judged.
  const wasTaken = ({ start, duration }: Sound) => !mayOmit || start + duration <= seconds;
  return {
    freeSounds: heard.length > 0 ? decode(free, take).flatMap(soundsOf) : [],
    pauses: segments.filter(isPause).flatMap(soundsOf),
    words: entries.map(({ text, name }) => ({
      text,
      sounds: heard[0] && nameOf(heard[0]) === name ? soundsOf(heard.shift()!).filter(wasTaken) : [],
    })),
  };
};

answerJobs(align);
