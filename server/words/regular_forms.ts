// Regular forms by their spelling, for words that the dictionaries lack.

/** The words of which this one may be a form: "vlog" for "vlogging", "tidy" for "tidied". */
export const regularBases = (word: string): string[] => {
  const stem = word.replace(/(?:ing|er|est|e?d|e?s)$/, '');
  if (stem === word || stem.length < 2) return [];
  return [stem, `${stem}e`, stem.replace(/i$/, 'y'), stem.replace(/(.)\1$/, '$1')];
};
