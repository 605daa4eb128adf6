// Installs the project's packages where they are missing or out of date. It runs before any package is there.

import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';

const readJson = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined);

const isCurrent = () =>
  Object.entries(readJson('package-lock.json').packages).every(
    ([folder, { version, optional }]) => optional || readJson(`./${folder}/package.json`)?.version === version,
  );

if (!isCurrent()) {
  console.log('Installing packages …');
  // No package needs its install script, and the dictionary's would take a minute and a gigabyte.
  const command = 'npm ci --include=dev --ignore-scripts --loglevel=error';
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit' });
  if (status !== 0) {
    console.error('The packages could not be installed. Check the connection to the npm registry and try again.');
    process.exit(1);
  }
}
