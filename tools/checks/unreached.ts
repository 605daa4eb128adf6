// `npm run unreached`: lists what the product doesn't reach. Read it before writing, so that nothing is written twice.

import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { findAll, parse } from 'css-tree';
import { styleFolder } from '../built_in';
import { filesBelow, inProject, projectFolder, runAsCommand } from '../project';

const isForTests = (file: string): boolean => /\.test\.ts$|(^|\/)test_/.test(file);

const readAll = (folder: string, ending: string): [file: string, text: string][] =>
  filesBelow(folder, ending)
    .filter((file) => !isForTests(file))
    .map((file) => [file, readFileSync(`${folder}/${file}`, 'utf8')]);

const matchesOf = (text: string, pattern: RegExp): string[] => [
  ...new Set([...text.matchAll(pattern)].map(([, name]) => name!)),
];

const usedByTestsOnly = (): string[] => {
  const words = ['--production', '--include', 'files,exports', '--reporter', 'compact', '--no-progress'];
  const { stdout } = spawnSync('knip', words, { cwd: projectFolder, encoding: 'utf8' });
  return stdout.split('\n').filter((line) => /^(src|server)\//.test(line) && !isForTests(line));
};

export const clickNamesWithoutRule = (clickOrder: string, code: string): string[] => {
  const ruled = matchesOf(code, /name: '([a-z-]+)'/g);
  return matchesOf(clickOrder, /^ {2}'([a-z-]+)',$/gm).filter((name) => !ruled.includes(name));
};

const inDataset = (attribute: string): string =>
  attribute.replace(/^data-/, '').replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());

/** The classes, ids and data attributes that a sheet selects and no code names, whole or up to an inserted value. */
export const selectorsWithoutMarkup = (sheet: string, code: string): string[] => {
  const words = new Set(code.match(/[\w-]+/g));
  const beginnings = matchesOf(code, /([\w-]+-)\$\{/g);
  const isNamed = (name: string) =>
    words.has(name) || words.has(inDataset(name)) || beginnings.some((beginning) => name.startsWith(beginning));
  const selected = findAll(parse(sheet), () => true).flatMap((node) => {
    if (node.type === 'ClassSelector' || node.type === 'IdSelector') return node.name;
    return node.type === 'AttributeSelector' && node.name.name.startsWith('data-') ? node.name.name : [];
  });
  return [...new Set(selected)].filter((name) => !isNamed(name));
};

const listUnreached = (): Record<string, string[]> => {
  const code = ['.ts', '.html']
    .flatMap((ending) => readAll(inProject('src'), ending).map(([, text]) => text))
    .join('\n');
  return {
    'Files and exports that only tests use': usedByTestsOnly(),
    'Click names without a rule': clickNamesWithoutRule(
      readFileSync(inProject('src/input/click_order.ts'), 'utf8'),
      code,
    ),
    'Selectors without markup': readAll(styleFolder, '.css').flatMap(([file, sheet]) => {
      const names = selectorsWithoutMarkup(sheet, code);
      return names.length > 0 ? `${file}: ${names.join(', ')}` : [];
    }),
  };
};

await runAsCommand(import.meta.url, async () => {
  for (const [title, lines] of Object.entries(listUnreached())) {
    console.log([`${title} (${lines.length})`, ...lines.map((line) => `  ${line}`)].join('\n'));
  }
});
