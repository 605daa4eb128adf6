// What counts as one word of an English sentence: letters, with apostrophes and hyphens between them.

export const WORD = /([A-Za-z]+(?:['’-][A-Za-z]+)*)/;

/** The words of a sentence, in order. */
export const wordsOf = (text: string): string[] => text.split(WORD).filter((_piece, place) => place % 2 === 1);
