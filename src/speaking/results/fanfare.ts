// The sound of a celebration, made on the spot: four rising tones and five claps.

const TONES = [523.25, 659.25, 783.99, 1046.5];
/**
 * Seconds between two tones and between two claps. The tones start at 0, 0.12, 0.24 and 0.36.
 */
const BEAT = 0.12;
const CLAPS = 5;
/**
 * The last clap starts at 0.58 + 4 × 0.12 = 1.06 and ends at 1.15 seconds, within
 * `FANFARE_LENGTH`. Change these numbers together, or the context closes too early.
 */
const FIRST_CLAP = 0.58;
const CLAP_LENGTH = 0.09;

/** Milliseconds after which the last clap has died away. */
export const FANFARE_LENGTH = 1500;

const scheduleTone = (context: AudioContext, frequency: number, start: number): void => {
  const tone = context.createOscillator();
  const envelope = context.createGain();
  tone.frequency.value = frequency;
  envelope.gain.setValueAtTime(0, start);
  envelope.gain.linearRampToValueAtTime(0.045, start + 0.02);
  // An exponential ramp cannot reach zero, so it ends at a barely audible level before the
  // oscillator stops.
  envelope.gain.exponentialRampToValueAtTime(0.001, start + 0.3);
  tone.connect(envelope).connect(context.destination);
  tone.start(start);
  tone.stop(start + 0.32);
};

/**
 * Random samples whose range shrinks evenly from full to almost nothing.
 */
const fadingNoise = (context: AudioContext): AudioBuffer => {
  const frames = Math.ceil(context.sampleRate * CLAP_LENGTH);
  const noise = context.createBuffer(1, frames, context.sampleRate);
  noise.getChannelData(0).set(Array.from({ length: frames }, (_, at) => (Math.random() * 2 - 1) * (1 - at / frames)));
  return noise;
};

/**
 * A buffer source can be started just once, so a clap needs its own, while the noise is shared.
 */
const scheduleClap = (context: AudioContext, noise: AudioBuffer, start: number): void => {
  const clap = context.createBufferSource();
  const volume = context.createGain();
  clap.buffer = noise;
  volume.gain.value = 0.04;
  clap.connect(volume).connect(context.destination);
  clap.start(start);
};

export const scheduleFanfare = (context: AudioContext): void => {
  // Read once, so that all starts are measured from the same moment.
  const now = context.currentTime;
  const noise = fadingNoise(context);
  TONES.forEach((frequency, beat) => scheduleTone(context, frequency, now + beat * BEAT));
  for (let beat = 0; beat < CLAPS; beat += 1) scheduleClap(context, noise, now + FIRST_CLAP + beat * BEAT);
};
