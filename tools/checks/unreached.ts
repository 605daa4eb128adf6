// Finds what the product doesn't reach: exports that only tests use, click names without a rule, unused selectors.

import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { findAll, parse } from 'css-tree';
import { wirings } from '../../src/app/wiring/all_folders';
import { clickOrder } from '../../src/input/click_order';
import { styleFolder } from '../built_in';
import { filesBelow, inProject, projectFolder, runAsCheck } from '../project';

const isForTests = (file: string): boolean => /\.test\.ts$|(^|\/)test_/.test(file);

const readAll = (folder: string, ending: string): [file: string, text: string][] =>
  filesBelow(folder, ending)
    .filter((file) => !isForTests(file))
    .map((file) => [file, readFileSync(`${folder}/${file}`, 'utf8')]);

const matchesOf = (text: string, pattern: RegExp): string[] => [
  ...new Set([...text.matchAll(pattern)].map(([, name]) => name!)),
];

const mentions = (text: string, name: string): number => text.split(new RegExp(`\\b${name}\\b`)).length - 1;

/** What its own file or a tool calls is reached, although a test may be the only one to import it. */
const usedByTestsOnly = (): string[] => {
  const words = ['--production', '--include', 'files,exports', '--reporter', 'compact', '--no-progress'];
  const { stdout } = spawnSync('knip', words, { cwd: projectFolder, encoding: 'utf8' });
  const tools = readAll(inProject('tools'), '.ts').join('\n');
  return stdout.split('\n').flatMap((line) => {
    const [file = '', listed = ''] = line.split(': ');
    if (!/^(src|server)\//.test(file) || isForTests(file)) return [];
    if (listed === file) return tools.includes(file.replace(/\.ts$/, '')) ? [] : file;
    const own = readFileSync(inProject(file), 'utf8');
    return listed
      .split(', ')
      .flatMap((name) => (mentions(own, name) > 1 || mentions(tools, name) > 0 ? [] : `${file}: ${name}`));
  });
};

const clickNamesWithoutRule = (): string[] => {
  const ruled = wirings.flatMap(({ clickRules = [] }) => clickRules.map(({ name }) => name));
  return clickOrder.filter((name) => name !== 'commands' && !ruled.includes(name));
};

const inDataset = (attribute: string): string =>
  attribute.replace(/^data-/, '').replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());

/** Tells whether the code names something, whole or up to an inserted value. */
const namesIn = (code: string) => {
  const words = new Set(code.match(/[\w-]+/g));
  const beginnings = matchesOf(code, /([\w-]+-)\$\{/g);
  return (name: string): boolean =>
    words.has(name) || words.has(inDataset(name)) || beginnings.some((beginning) => name.startsWith(beginning));
};

/** For a code, finds the classes, ids and data attributes that a sheet selects and the code doesn't name. */
export const selectorsWithoutMarkup = (code: string) => {
  const isNamed = namesIn(code);
  return (sheet: string): string[] => {
    const selected = findAll(parse(sheet), () => true).flatMap((node) => {
      if (node.type === 'ClassSelector' || node.type === 'IdSelector') return node.name;
      return node.type === 'AttributeSelector' && node.name.name.startsWith('data-') ? node.name.name : [];
    });
    return [...new Set(selected)].filter((name) => !isNamed(name));
  };
};

/** What stays although the product doesn't reach it, and why. */
const excused: Record<string, string> = {
  'server/source_player/leases.ts: leaseLog': 'It is how tests see what the server has booked.',
};

const listUnreached = async (): Promise<string[]> => {
  const code = ['.ts', '.html'].flatMap((ending) => readAll(inProject('src'), ending)).join('\n');
  const unmatched = selectorsWithoutMarkup(code);
  return [
    ...usedByTestsOnly().flatMap((found) => (found in excused ? [] : `${found} is used by tests only.`)),
    ...clickNamesWithoutRule().map((name) => `The click name "${name}" has no rule.`),
    ...readAll(styleFolder, '.css').flatMap(([file, sheet]) =>
      unmatched(sheet).map((name) => `${file} selects ${name}, which no markup has.`),
    ),
  ];
};

await runAsCheck(import.meta.url, listUnreached);
