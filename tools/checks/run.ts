// What `npm test` runs: every check, then every test. One failure does not hide the others.

import { spawnSync } from 'node:child_process';
import { installBrowsers } from '../browsers';
import { projectFolder, runAsCommand } from '../project';

type Command = [program: string, ...words: string[]];

/**
 * Run in this order; the keys are the names printed at the start and in the list of failures.
 */
const checks: Record<string, Command> = {
  'types of the front end': ['tsc', '-p', 'src'],
  'types of server, tools and tests': ['tsc', '-p', '.'],
  lint: ['oxlint'],
  format: ['oxfmt', '--check'],
  'dead code': ['knip', '--no-progress'],
  unreached: ['tsx', 'tools/checks/unreached.ts'],
  layers: ['tsx', 'tools/checks/layers.ts'],
  styles: ['tsx', 'tools/checks/styles.ts'],
};

const passes = (name: string, [program, ...words]: Command): boolean => {
  console.log(`▸ ${name}`);
  // The status is null when the program can't be started or is killed by a signal, which counts as
  // a failure too.
  return spawnSync(program, words, { cwd: projectFolder, stdio: 'inherit' }).status === 0;
};

/** The line that says what to install, or nothing when the browsers are there. */
const browserTrouble = (): string | undefined => {
  try {
    installBrowsers();
    return undefined;
  } catch (error) {
    // Handed back instead of thrown, so that the checks and the unit tests still run without
    // browsers.
    return error instanceof Error ? error.message : String(error);
  }
};

await runAsCommand(import.meta.url, async () => {
  const trouble = browserTrouble();
  // Words given on the command line go to vitest alone; the checks never see them.
  const tests: Command = ['vitest', 'run', ...(trouble ? ['--project', 'unit'] : []), ...process.argv.slice(2)];
  // The filter does the running: one command after another, the tests last, each whatever the
  // earlier ones gave.
  const failed = Object.entries({ ...checks, tests })
    .filter(([name, command]) => !passes(name, command))
    .map(([name]) => name);

  if (failed.length > 0) console.error(`Failed: ${failed.join('; ')}. \`npm run fix\` mends lint and format.`);
  if (trouble) console.error(`The browser tests did not run. ${trouble}`);
  // Missing browsers fail the run even when everything that did run has passed.
  if (failed.length > 0 || trouble) process.exitCode = 1;
  else console.log('All checks and tests passed.');
});
