/*
 * Runs the real linter with the project's own configuration over a sample of one statement per
 * line, then maps the reported line numbers back to the statements. Exactly the banned ones must
 * come back.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { inProject } from '../project';

/**
 * Each entry has to stay a single line, or the line numbers no longer match. The calls of
 * `timeout`, `structuredClone` and `replaceChildren` and the write to `innerHTML` match no rule in
 * lint_rules.js, so the configuration has to catch them.
 */
const banned = [
  "root.addEventListener('click', work, { signal });",
  "lifetime.listen(root, 'click', work, { once: true, signal: stop.signal });",
  "root.querySelector('button:focus-visible');",
  'findAll(root, `${row}:is(a, b)`);',
  "closestTo(event, 'a:not(.b, .c)');",
  'AbortSignal.timeout(1);',
  'structuredClone(record);',
  'root.replaceChildren();',
  "root.innerHTML = '';",
  'row?.append(...cells, last);',
  'draw?.(...cells, last);',
  'text.split(/(?<=[.!?]) /);',
  "new RegExp('(?<!a)b');",
  'new RegExp(`(?<!a)${text}`);',
];

/**
 * Near misses of the rules: a `signal` given to `fetch`, a `:not` with one selector, a spread in
 * last place, a named group beside a lookahead.
 */
const allowed = [
  "root.addEventListener('click', work, { once: true });",
  "findAll(root, 'a:not(.b), c:focus-within');",
  "void fetch('/', { signal });",
  'row?.append(first, ...cells);',
  'text.match(/(?<year>\\d+)(?=-)/);',
];

test('the linter keeps out of the front end what Chromium 83 or an old iPhone lacks or gets wrong', () => {
  const project = mkdtempSync(join(tmpdir(), 'lint-'));
  onTestFinished(() => rmSync(project, { recursive: true }));
  for (const file of ['.oxlintrc.json', 'tools/checks/lint_rules.js']) cpSync(inProject(file), join(project, file));
  symlinkSync(inProject('node_modules'), join(project, 'node_modules'));
  mkdirSync(join(project, 'src'));
  const lines = [...banned, ...allowed];
  writeFileSync(join(project, 'src/sample.ts'), lines.join('\n'));

  const { stdout } = spawnSync('node_modules/.bin/oxlint', ['--format=unix', 'src'], {
    cwd: project,
    encoding: 'utf8',
  });
  expect(lines.filter((_line, index) => stdout.includes(`src/sample.ts:${index + 1}:`))).toEqual(banned);
});
