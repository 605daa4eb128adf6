// The learning server's process.

import { plainLine, runCommand } from './command';

// A server in the background may outlive its terminal. What it prints is then lost, but the server goes on.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => undefined);

await runCommand(process.argv.slice(2)).then(console.log, (error: NodeJS.ErrnoException) => {
  console.error(plainLine(error));
  process.exitCode = 1;
});
