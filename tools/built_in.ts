// Gathers what travels inside the front-end script besides code: style texts, pictures and the icon sprite.

import { readFileSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import * as esbuild from 'esbuild';
import { builtInPictures } from '../src/web/picture_list';
import { laterSheets, pageSheets } from '../src/web/style_list';
import { inProject, posixPath } from './project';

/** The oldest web view that we serve. */
export const oldestChromium = 83;

export const assetFolder = inProject('src/web/assets');
export const styleFolder = inProject('src/web/styles');

/** A drawing travels as its own text, which packs to half of what its data address would. */
export const drawingIn = (file: string): string => {
  if (!file.endsWith('.svg')) throw new Error(`${file} is not a drawing, so it can't be built in.`);
  return readFileSync(resolve(assetFolder, file), 'utf8').trim();
};

/**
 * Turns a sheet's reference to a drawing into an asset path and enters the drawing into `pictures`.
 * The page puts the data back in when it installs its style, so a drawing travels once however many rules use it.
 */
const drawingsByAssetPath = (pictures: Record<string, string>): esbuild.Plugin => ({
  name: 'drawings by asset path',
  setup: (build) =>
    build.onResolve({ filter: /./ }, ({ kind, path, resolveDir }) => {
      if (kind !== 'url-token') return undefined;
      if (!path.includes('../assets/')) return { path, external: true };
      const file = posixPath(relative(assetFolder, resolve(resolveDir, path)));
      pictures[`assets/v3/${file}`] ??= drawingIn(file);
      return { path: `assets/v3/${file}`, external: true };
    }),
});

export const gatherBuiltIn = async () => {
  const pictures = Object.fromEntries(Object.entries(builtInPictures).map(([path, file]) => [path, drawingIn(file)]));
  const { outputFiles, metafile } = await esbuild.build({
    entryPoints: [...new Set([...Object.values(pageSheets).flat(), ...laterSheets])].map((name) => `./${name}.css`),
    outdir: 'bundled',
    absWorkingDir: styleFolder,
    write: false,
    metafile: true,
    bundle: true,
    minify: true,
    // A single Chinese sign would double the page's style text in memory, and the time that the browser takes to read it.
    charset: 'ascii',
    target: `chrome${oldestChromium}`,
    logLevel: 'silent',
    plugins: [drawingsByAssetPath(pictures)],
  });
  const sheets = Object.fromEntries(
    outputFiles.map(({ path, text }) => [
      posixPath(relative(join(styleFolder, 'bundled'), path)).replace(/\.css$/, ''),
      text,
    ]),
  );
  return {
    // The sheets are read side by side; sorting keeps the script, and so its digest, the same from build to build.
    pictures: Object.fromEntries(Object.entries(pictures).sort(([a], [b]) => (a < b ? -1 : 1))),
    sheets,
    /** Every file of styles/ that went into a sheet. */
    styleFiles: Object.keys(metafile.inputs),
    sprite: readFileSync(resolve(assetFolder, 'icon-sprite.svg'), 'utf8'),
  };
};

export type BuiltIn = Awaited<ReturnType<typeof gatherBuiltIn>>;
