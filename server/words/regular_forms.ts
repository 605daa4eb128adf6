// Regular forms by their spelling, for words that the dictionaries lack.

/** The words of which this one may be a form: "vlog" for "vlogging", "tidy" for "tidied". */
export const regularBases = (word: string): string[] => {
  const stem = word.replace(/(?:ing|er|est|e?d|e?s)$/, '');
  if (stem === word || stem.length < 2) return [];
  // "paler" belongs to "pale", as a form of "pal" would double the letter.
  return [`${stem}e`, stem, stem.replace(/i$/, 'y'), stem.replace(/(.)\1$/, '$1')];
};
