// Reads WebVTT as caption tools really write it into a list of cues that never overlap. Never fails: unreadable parts
// are dropped.

import { hasKey } from '../core/values/outside';

/** The parser does not know the language, so all three texts are the same. A time may be NaN. */
export interface Cue {
  start: number;
  end: number;
  text: string;
  en: string;
  zh: string;
  /** The cue was written to last only a moment. `end` says how long it stays on screen. */
  isTransition?: true;
}

const SHORTEST_DISPLAY = 0.8;
/** Caption tools put a cue shorter than this between two lines. */
const TRANSITION_LENGTH = 0.12;
const GAP_BEFORE_NEXT = 0.02;
const SHORTEST_OVERLAPPED = 0.08;
const LAST_CODE_POINT = 0x10ffff;

const namedReferences = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

export const makeCue = (start: number, end: number, text: string): Cue => ({ start, end, text, en: text, zh: text });

const decodeReference = (reference: string, written: string): string => {
  const name = written.toLowerCase();
  if (!name.startsWith('#')) return hasKey(namedReferences, name) ? namedReferences[name] : reference;
  const codePoint = Number(`0${name.slice(1)}`);
  return codePoint <= LAST_CODE_POINT ? String.fromCodePoint(codePoint) : reference;
};

const decodeTextEntities = (text: string): string =>
  text.includes('&') ? text.replace(/&(#\d+|#x[\da-f]+|[a-z]+);/gi, decodeReference) : text;

const toSeconds = (timestamp: string): number => {
  const parts = /^(?:([^:]*):)?([^:]*):([^:]*)$/.exec(timestamp.replace(',', '.'));
  if (!parts) return Number(timestamp) || 0;
  const [, hours = 0, minutes, seconds] = parts;
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds);
};

// Neither pattern matches a single blank, which is what nearly all white space is.
const foldWhiteSpace = (text: string, preserveLines: boolean): string =>
  text.replace(preserveLines ? /[^\S\n]{2,}|[^\S\n ]/g : /\s{2,}|[^\S ]/g, ' ').trim();

const hasInlineTimestamp = (line: string): boolean => /<\d\d:\d\d:\d\d[.,]\d{3}>/.test(line);

/** Most cues have no references, tags or unusual white space, and need no cleaning. */
const UNTIDY = /[&<]|\s\s|[^\S\n ]/;

const normalizeVttCueText = (written: string, preserveLines: boolean): string => {
  const text = written.trim();
  if (!UNTIDY.test(text)) return preserveLines ? text : text.replace(/\n/g, ' ');
  const lines = text.split(/\s*\n\s*/);
  const joined = lines.join(preserveLines ? '\n' : ' ');
  // In a rolling caption only the line with times is new. The others repeat the cue before.
  const untagged = joined.includes('<')
    ? (lines.filter(hasInlineTimestamp).pop() ?? joined).replace(/<[^>]+>/g, '')
    : joined;
  return foldWhiteSpace(decodeTextEntities(untagged), preserveLines);
};

/** The first word before the arrow, and the first after it. */
const TIMING = /^\s*(\S*?)(?:\s[^]*?)?-->\s*(\S*?)(?:\s|-->|$)/;

const readBlock = (block: string, preserveLines: boolean): Cue | undefined => {
  const arrow = block.indexOf('-->');
  const textStart = block.indexOf('\n', arrow) + 1;
  if (arrow < 0 || textStart === 0) return undefined;
  const text = normalizeVttCueText(block.slice(textStart), preserveLines);
  const timing = block.slice(block.lastIndexOf('\n', arrow) + 1, textStart);
  const [, start = '', end = ''] = TIMING.exec(timing) ?? [];
  return text ? makeCue(toSeconds(start), toSeconds(end), text) : undefined;
};

const withoutRepeats = (cues: readonly Cue[]): Cue[] => {
  const seen = new Set<string>();
  const isFirst = ({ start, end, text }: Cue) => {
    const key = `${start} ${end} ${text}`;
    return !seen.has(key) && seen.add(key);
  };
  // If every cue starts later than the one before, there are no repeats.
  const ascending = cues.every((cue, index) => index === 0 || cue.start > cues[index - 1]!.start);
  return ascending ? [...cues] : cues.filter(isFirst);
};

const isMomentary = ({ start, end }: Cue): boolean => end - start < TRANSITION_LENGTH;

const displayEnd = (cue: Cue, cues: readonly Cue[]): number => {
  const { start, end } = cue;
  const follower = isMomentary(cue) ? cues.find((other) => other.start > start) : undefined;
  return Math.max(end, start + SHORTEST_DISPLAY, follower?.start ?? -Infinity);
};

const endBefore = (start: number, end: number, next: Cue | undefined): number => {
  if (!next || !Number.isFinite(end) || !Number.isFinite(next.start) || end <= next.start) return end;
  return Math.min(next.start, Math.max(start + SHORTEST_OVERLAPPED, next.start - GAP_BEFORE_NEXT));
};

const normalizeParsedCues = (parsed: readonly Cue[]): Cue[] =>
  withoutRepeats(parsed).map((cue, index, cues) => {
    const shown = makeCue(cue.start, endBefore(cue.start, displayEnd(cue, cues), cues[index + 1]), cue.text);
    return isMomentary(cue) ? { ...shown, isTransition: true } : shown;
  });

/** With `preserveLines` the lines of a cue stay apart, which a bilingual file needs. */
export const parseVtt = (text: string, { preserveLines = false } = {}): Cue[] => {
  const cues: Cue[] = [];
  for (const block of text.replace(/\r/g, '').split('\n\n')) {
    const cue = readBlock(block, preserveLines);
    if (cue) cues.push(cue);
  }
  return normalizeParsedCues(cues);
};
