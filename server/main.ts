// The learning server's process.

import { plainLine, runCommand } from './command';

await runCommand(process.argv.slice(2)).then(console.log, (error: NodeJS.ErrnoException) => {
  console.error(plainLine(error));
  process.exitCode = 1;
});
