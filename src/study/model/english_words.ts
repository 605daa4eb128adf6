// The one way in which English is compared: by its words, whatever their case and punctuation.

import { cleanCue } from '../../player/cue_lists';

export const normalizedWords = (text: string): string[] =>
  cleanCue(text)
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .match(/[a-z0-9]+(?:'[a-z0-9]+)*/g) ?? [];

/** Equal for texts that say the same words. */
export const wordKey = (text: string): string => normalizedWords(text).join(' ');

/** Whether the words of one key stand in the other, whole and in a row. */
export const holdsWords = (key: string, part: string): boolean => part !== '' && ` ${key} `.includes(` ${part} `);
