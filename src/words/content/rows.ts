// The form in which built-in words are written: rows between empty lines, and " | " between the parts of a line.

/** Each row as the list of its parts, however they are spread over its lines. */
export const readRows = (table: string): string[][] =>
  table
    .trim()
    .split(/\n\s*\n/)
    .map((row) => row.trim().split(/ \| |\n\s*/));
