// Builds the folder from which the page loads the PDF renderer on first use: scripts, character maps and fonts.

import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import * as esbuild from 'esbuild';
import { RENDERER_FOLDER } from '../../src/catalogue/documents/renderer';
import { oldestChromium } from '../built_in';
import { inProject } from '../project';

const inPackage = (path: string) => inProject('node_modules/pdfjs-dist', path);

/** The worker asks for the last one when a page holds a JPEG 2000, as many scanned pages do. */
const scripts = {
  'renderer.js': 'legacy/build/pdf.min.mjs',
  'worker.js': 'legacy/build/pdf.worker.min.mjs',
  'wasm/openjpeg_nowasm_fallback.js': 'wasm/openjpeg_nowasm_fallback.js',
};
const dataFolders = ['cmaps', 'standard_fonts', 'wasm'];

const lower = (source: string, outfile: string) =>
  esbuild.build({
    entryPoints: [inPackage(source)],
    inject: [inProject('tools/pdf_renderer/built_ins.js')],
    outfile,
    bundle: true,
    minify: true,
    format: 'esm',
    target: `chrome${oldestChromium}`,
    logLevel: 'silent',
  });

/** The scripts are built, and the page has the renderer do without WebAssembly. */
const isData = (path: string): boolean => !/\.(js|wasm)$/.test(path);

export const buildPdfRenderer = async (webFolder: string): Promise<void> => {
  const folder = join(webFolder, RENDERER_FOLDER);
  await Promise.all([
    ...Object.entries(scripts).map(([name, source]) => lower(source, join(folder, name))),
    ...dataFolders.map((name) => cp(inPackage(name), join(folder, name), { recursive: true, filter: isData })),
  ]);
};
