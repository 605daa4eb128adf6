// The form of a question in the bank. Bands 0 and 1 ask in Chinese, so that only the material itself is being tested.

export interface SpokenLine {
  voice: string;
  en: string;
}

interface Question {
  /** Stored attempts name it, so it is never given to another question. */
  id: string;
  band: number;
  skill: string;
  prompt: string;
  /** The right one first. A learner gets them in an order that is drawn for the attempt. */
  options: readonly [string, string, string, string];
}

export type ListeningItem = Question & { lines: readonly SpokenLine[] };
export type ReadingItem = Question & { passage: string };
export type Item = ListeningItem | ReadingItem;

const spokenBy =
  (voice: string) =>
  (en: string): SpokenLine => ({ voice, en });

/** A woman, a man, and a man with a Scottish accent. */
export const [slt, rms, awb] = [spokenBy('slt'), spokenBy('rms'), spokenBy('awb')];
