// The constants that tools/build.ts writes into the front-end script.

/** Asset path to drawing, from picture_list.ts and from the drawings that the sheets refer to. */
declare const BUILT_IN_PICTURES: Readonly<Record<string, string>>;

/** Sheet name to style text, for every name of style_list.ts. */
declare const BUILT_IN_SHEETS: Readonly<Record<string, string>>;

/** The text of assets/icon-sprite.svg. */
declare const ICON_SPRITE: string;
