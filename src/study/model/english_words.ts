// Compares English texts by their words, whatever their case and punctuation.

import { cleanCue } from '../../player/cue_lists';

export const normalizedWords = (text: string): string[] =>
  cleanCue(text)
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .match(/[a-z0-9]+(?:'[a-z0-9]+)*/g) ?? [];

/** The same key for texts with the same words. */
export const wordKey = (text: string): string => normalizedWords(text).join(' ');

/** Whether one key has all words of the other, in the same order and without others between. */
export const holdsWords = (key: string, part: string): boolean => part !== '' && ` ${key} `.includes(` ${part} `);
