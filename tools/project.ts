// Where the project's files are, and how a tool runs as a command.

import { readdirSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const projectFolder = fileURLToPath(new URL('..', import.meta.url));

export const inProject = (...path: string[]): string => join(projectFolder, ...path);

export const posixPath = (path: string): string => path.replaceAll('\\', '/');

/** The files below a folder that have an ending, as sorted paths relative to that folder. */
export const filesBelow = (folder: string, ending: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith(ending))
    .map(posixPath)
    .sort();

/** Runs `main` if the module was started from the command line. A failure ends in its message, not in a stack. */
export const runAsCommand = async (moduleUrl: string, main: () => Promise<unknown>): Promise<void> => {
  if (!process.argv[1] || realpathSync(process.argv[1]) !== fileURLToPath(moduleUrl)) return;
  try {
    await main();
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    process.exitCode = 1;
  }
};

/** As a command, a check fails with one line for each fault that it finds. */
export const runAsCheck = (moduleUrl: string, findFaults: () => Promise<string[]>): Promise<void> =>
  runAsCommand(moduleUrl, async () => {
    const faults = await findFaults();
    if (faults.length > 0) throw new Error(faults.join('\n'));
  });
