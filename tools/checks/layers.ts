// Checks the layers of src/ and looks for circles, on the bundler's own import graph, which leaves types out.

import * as esbuild from 'esbuild';
import { join } from 'node:path';
import { filesBelow, projectFolder, runAsCheck } from '../project';

/** A file imports only from its own folder and from those before it. */
export const layers = [
  'core',
  'catalogue',
  'accounts',
  'words',
  'player',
  'source_player',
  'plans',
  'study',
  'speaking',
  'vocabulary',
  'learning_home',
  'assessment',
  'onboarding',
  'input',
  'app',
  'web',
];

/**
 * This folder belongs to `web` by its path, so the order of layers alone would let the two import
 * each other.
 */
const bridge = 'src/web/android-bridge/';

/**
 * From each file below src/ to the files it imports, all as paths from the project folder.
 */
type ImportGraph = ReadonlyMap<string, readonly string[]>;

/** Starts from every file, so that one which no page reaches yet is checked as well. */
const readImportGraph = async (project: string): Promise<ImportGraph> => {
  const files = filesBelow(join(project, 'src'), '.ts').filter((file) => !/\.(test|d)\.ts$/.test(file));
  // The entry is a made-up module that imports every file. Nothing is written; only the metafile
  // is wanted.
  const { metafile } = await esbuild.build({
    stdin: { contents: files.map((file) => `import './src/${file}';`).join('\n'), resolveDir: project },
    absWorkingDir: project,
    bundle: true,
    packages: 'external',
    metafile: true,
    write: false,
    format: 'esm',
    logLevel: 'silent',
  });
  // Drops the made-up entry and files outside src/ as keys. An outside file still stands among the
  // imports of whoever uses it, which is how `brokenRule` gets to see it. Packages are external
  // and fall out.
  return new Map(
    Object.entries(metafile.inputs)
      .filter(([file]) => file.startsWith('src/'))
      .map(([file, { imports }]) => [file, imports.filter(({ external }) => !external).map(({ path }) => path)]),
  );
};

/**
 * `src/core/a.ts` gives `core`. A file directly in src/ gives its own name, which is no layer, and
 * is reported as such.
 */
const folderOf = (file: string): string => file.split('/')[1] ?? '';

const brokenRule = (file: string, imported: string): string | undefined => {
  if (!imported.startsWith('src/')) return 'the front end imports nothing from outside src/';
  if (file.startsWith(bridge) !== imported.startsWith(bridge)) return 'the bridge is a script of its own';
  const [lower, higher] = [folderOf(file), folderOf(imported)];
  // With `core` at 0 and `player` at 4, `player` may import `core`, but not the other way round.
  // An imported folder that is no layer has index -1 and passes here; its own files are reported
  // by `layerFaults`.
  if (layers.indexOf(higher) <= layers.indexOf(lower)) return undefined;
  return `${lower} lies below ${higher}; pass it in as an argument, or announce a signal`;
};

const layerFaults = (file: string, imports: readonly string[]): string[] => {
  // Stops here because an index of -1 would turn nearly every import of such a file into a fault
  // too.
  if (!layers.includes(folderOf(file))) return [`${file} lies in no layer.`];
  return imports.flatMap((imported) => {
    const rule = brokenRule(file, imported);
    return rule ? [`${file} imports ${imported}, but ${rule}.`] : [];
  });
};

const circles = (graph: ImportGraph): string[] => {
  const found: string[] = [];
  const seen = new Set<string>();
  const walk = (file: string, trail: readonly string[]): void => {
    // Has to come before the look into `seen`, since a file on the trail is already in there. For
    // a → b → c → b the trail is a, b, c; cutting it at b leaves b → c → b.
    if (trail.includes(file)) found.push(`Circle: ${[...trail.slice(trail.indexOf(file)), file].join(' → ')}`);
    if (seen.has(file)) return;
    seen.add(file);
    // The set keeps a file that is imported twice from reporting its circle twice. A file outside
    // src/ has no entry and ends the walk.
    for (const imported of new Set(graph.get(file))) walk(imported, [...trail, file]);
  };
  // Sorted, so that a circle is entered at the same file, and worded the same, in every run.
  for (const file of [...graph.keys()].sort()) walk(file, []);
  return found;
};

export const checkLayers = async (project: string): Promise<string[]> => {
  const graph = await readImportGraph(project);
  return [...[...graph].flatMap(([file, imports]) => layerFaults(file, imports)), ...circles(graph)];
};

await runAsCheck(import.meta.url, () => checkLayers(projectFolder));
