// The bytes of the front-end script, with code, style and pictures apart.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { packBrotli, packGzip } from '../build';
import { gatherBuiltIn } from '../built_in';
import { budget, type Row } from './measurement';

const sizeOf = (text: string) => ({ raw: Buffer.byteLength(text) / 1000, packed: packGzip(text).length / 1000 });

/**
 * Without a limit the spread adds nothing, and the row shows its size alone.
 */
const row = (what: string, ours: number, limit?: number): Row => ({
  what,
  unit: 'kB',
  ours,
  ...(limit && budget(limit)),
});

export const measureSizes = async ({ webFolder }: { webFolder: string }): Promise<Row[]> => {
  const builtIn = await gatherBuiltIn();
  const script = readFileSync(join(webFolder, 'frontend.js'), 'utf8');
  // A drawing is taken out only where it stands in the script exactly as it was gathered. One that
  // the build had altered would stay in and count as code.
  const withoutPictures = Object.values(builtIn.pictures).reduce((text, drawing) => text.replace(drawing, ''), script);
  const codeAndStyle = sizeOf(withoutPictures);
  const style = sizeOf(Object.values(builtIn.sheets).join(''));
  const pictures = sizeOf(Object.values(builtIn.pictures).join(''));
  return [
    row('code', codeAndStyle.raw - style.raw),
    row('code, gzip', codeAndStyle.packed - style.packed),
    row('style', style.raw),
    row('style, gzip', style.packed),
    row('code and style', codeAndStyle.raw),
    row('code and style, gzip', codeAndStyle.packed, 610),
    row('code and style, brotli', packBrotli(withoutPictures).length / 1000),
    row('pictures', pictures.raw, 1000),
    row('pictures, gzip', pictures.packed),
  ];
};
