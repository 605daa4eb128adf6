// The values that each saved preference may take.

export const preferenceChoices = {
  subtitleMode: ['off', 'en', 'zh', 'both'],
  subtitleFont: ['system', 'song', 'hei', 'arial', 'georgia'],
  subtitleColor: ['white', 'yellow', 'green', 'blue', 'black'],
  subtitleBoxColor: ['black', 'transparent', 'white', 'brown', 'blue'],
  subtitleSize: ['small', 'normal', 'large', 'xlarge', 'huge'],
  speed: [0.2, 0.5, 0.7, 1, 1.5, 2, 2.5, 3],
  playlistMode: ['sequential', 'loop', 'shuffle', 'repeat-one'],
  libraryLayout: ['timeline', 'list', 'grid'],
  skin: ['prism', 'studio'],
} as const;

/**
 * Indexing a tuple type with `number` gives the union of its entries, so `Preference<'skin'>` is
 * `'prism' | 'studio'`. Without `as const` above, it would be plain `string`, and a misspelt value
 * would compile.
 */
export type Preference<Name extends keyof typeof preferenceChoices> = (typeof preferenceChoices)[Name][number];
