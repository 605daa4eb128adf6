// The form of a question in the bank. Bands 0 and 1 ask in Chinese, so that only the English material is tested.

export interface SpokenLine {
  voice: string;
  en: string;
}

interface Question {
  /** Part of stored attempts, so it is never used for another question. */
  id: string;
  band: number;
  skill: string;
  prompt: string;
  /** The right option comes first. For each attempt the order is drawn anew. */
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
