// Builds what a host serves into one flat folder: the pages, both scripts with their maps, the manifest and assets/.
// Style sheets are listed in src/web/style_list.ts, built-in pictures in src/web/picture_list.ts.

import { createHash } from 'node:crypto';
import { cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync, constants, gzipSync } from 'node:zlib';
import * as esbuild from 'esbuild';
import { CUTTER_FILE } from '../src/player/fragments/cutter_loading';
import { frontendBuild } from '../src/web/version';
import { assetFolder, gatherBuiltIn, oldestChromium } from './built_in';
import { bundleFrontEnd } from './front_end_script';
import { lookPage } from './look_page';
import { buildPdfRenderer } from './pdf_renderer/build';
import { inProject, projectFolder, runAsCommand } from './project';

export const scriptOptions = {
  absWorkingDir: projectFolder,
  bundle: true,
  minify: true,
  format: 'iife',
  charset: 'utf8',
  target: `chrome${oldestChromium}`,
  // The bundler would rewrite each `?.` for the sake of one rare form of it, which the linter keeps out.
  supported: { 'optional-chain': true },
  logLevel: 'silent',
} satisfies esbuild.BuildOptions;

/** The baseline's scripts are not kept in this repository; zeros are a digest that no script has. */
const unknownDigest = '0'.repeat(64);

const manifestOf = (script: Buffer) => {
  const digest = createHash('sha256').update(script).digest('hex');
  return {
    sharedFrontendSHA256: digest,
    bytes: script.length,
    source: 'assets/web/PackagedFrontend.js',
    versionCode: 101,
    frontendBuild,
    product: 'summit+slow',
    themes: ['C', 'D'],
    androidPackagedFrontendSHA256: digest,
    androidChromiumTarget: oldestChromium,
    baselineFrontendBuild: 237,
    baselineAndroidPackagedFrontendSHA256: unknownDigest,
    baselineSharedFrontendSHA256: unknownDigest,
  };
};

/** Higher qualities take seconds of every start for a few per cent. */
export const packBrotli = (text: string | Buffer): Buffer =>
  brotliCompressSync(text, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } });

export const packGzip = (text: string | Buffer): Buffer => gzipSync(text, { level: constants.Z_BEST_COMPRESSION });

/** The server sends one of these copies to whoever takes it, in place of packing the script for each request. */
export const packScript = (folder: string): void => {
  const file = join(folder, 'frontend.js');
  writeFileSync(`${file}.br`, packBrotli(readFileSync(file)));
  writeFileSync(`${file}.gz`, packGzip(readFileSync(file)));
};

/** A module of its own, which the script loads on first use. */
const buildFilmCutter = (outFolder: string) =>
  esbuild.build({
    ...scriptOptions,
    entryPoints: ['src/player/fragments/cutter.ts'],
    format: 'esm',
    outfile: join(outFolder, CUTTER_FILE),
  });

const buildBridge = (outFolder: string) =>
  esbuild.build({
    ...scriptOptions,
    entryPoints: { bridge: 'src/web/android-bridge/bridge.ts' },
    outdir: outFolder,
    sourcemap: true,
  });

const writePages = (outFolder: string): void => {
  const notice = readFileSync(inProject('src/web/waiting_notice.html'), 'utf8').trim();
  for (const name of readdirSync(inProject('src/web/pages'))) {
    const page = readFileSync(inProject(`src/web/pages/${name}`), 'utf8');
    writeFileSync(join(outFolder, name), page.replace('<!-- waiting_notice.html -->', notice));
  }
};

const servedPackages = ['idb', 'mp4box', 'pdfjs-dist', 'valibot'];

/** The bundler leaves out the notices with which these may be passed on. */
const writeLicences = (outFolder: string): void => {
  const texts = servedPackages.map((name) => {
    const folder = inProject(`node_modules/${name}`);
    const file = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry))!;
    return `${name}\n\n${readFileSync(join(folder, file), 'utf8').trim()}\n`;
  });
  writeFileSync(join(outFolder, 'assets/licences.txt'), texts.join(`\n${'-'.repeat(80)}\n\n`));
};

export const build = async (outFolder: string): Promise<void> => {
  const [builtIn] = await Promise.all([
    gatherBuiltIn(),
    buildPdfRenderer(outFolder),
    buildFilmCutter(outFolder),
    buildBridge(outFolder),
  ]);
  await bundleFrontEnd(outFolder, builtIn);
  packScript(outFolder);

  writePages(outFolder);
  const served = join(assetFolder, 'served');
  if (existsSync(served)) cpSync(served, join(outFolder, 'assets'), { recursive: true });
  writeLicences(outFolder);
  writeFileSync(join(outFolder, 'look.html'), lookPage(builtIn));
  const manifest = manifestOf(readFileSync(join(outFolder, 'frontend.js')));
  writeFileSync(join(outFolder, 'manifest.json'), `${JSON.stringify(manifest, null, 2)}\n`);
};

/** In one step, because another build may end in the same moment, and a server may read the files of the last one. */
const putInPlace = (made: string, folder: string): void => {
  try {
    rmSync(folder, { recursive: true, force: true });
    renameSync(made, folder);
  } catch (error) {
    if (!['ENOTEMPTY', 'EEXIST'].includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
    putInPlace(made, folder);
  }
};

await runAsCommand(import.meta.url, async () => {
  const made = inProject(`dist-${process.pid}`);
  // So that nothing stays behind when someone interrupts the build either.
  process.once('SIGINT', () => process.exit(130));
  process.once('exit', () => rmSync(made, { recursive: true, force: true }));
  await build(made);
  putInPlace(made, inProject('dist'));
});
