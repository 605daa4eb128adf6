// Builds the folder from which the page loads the PDF renderer on first use: module, worker, character maps and fonts.

import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import * as esbuild from 'esbuild';
import { RENDERER_FOLDER } from '../../src/catalogue/documents/renderer';
import { oldestChromium } from '../built_in';
import { inProject } from '../project';

const scripts = { 'renderer.js': 'pdf.min.mjs', 'worker.js': 'pdf.worker.min.mjs' };
const dataFolders = ['cmaps', 'standard_fonts', 'wasm'];

const lower = (source: string, outfile: string) =>
  esbuild.build({
    stdin: {
      contents: `import './built_ins.js'; export * from 'pdfjs-dist/legacy/build/${source}';`,
      resolveDir: inProject('tools/pdf_renderer'),
    },
    outfile,
    bundle: true,
    minify: true,
    format: 'esm',
    target: `chrome${oldestChromium}`,
    logLevel: 'silent',
  });

export const buildPdfRenderer = async (webFolder: string): Promise<void> => {
  const folder = join(webFolder, RENDERER_FOLDER);
  await Promise.all([
    ...Object.entries(scripts).map(([name, source]) => lower(source, join(folder, name))),
    ...dataFolders.map((name) =>
      cp(inProject('node_modules/pdfjs-dist', name), join(folder, name), { recursive: true }),
    ),
  ]);
};
