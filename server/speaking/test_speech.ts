// Recordings for tests and benchmarks, spoken by the server's own voice, so that none has to be kept in the project.

import { encodeAssessmentWav } from '../../src/speaking/recording/assessment_audio';
import { samplesOfWav, speakText } from '../words/voice';
import { sampleRate } from './recording';

export const wavOf = async (samples: ArrayLike<number>, rate = sampleRate): Promise<Buffer> =>
  Buffer.from(await encodeAssessmentWav(samples, rate).arrayBuffer());

export const silence = (seconds: number): number[] => Array<number>(seconds * sampleRate).fill(0);

/** Has half a second of silence at both ends, like a learner's take. */
export const spokenWav = (text: string): Promise<Buffer> =>
  wavOf([...silence(0.5), ...Array.from(samplesOfWav(speakText(text)), (sample) => sample / 32_768), ...silence(0.5)]);
