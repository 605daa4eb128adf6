// The command that runs the learning server, or does an operator's task beside it. `--help` lists its flags.

import { parseArgs } from 'node:util';
import { addNamedAccount, authoriseDevice } from './accounts/sign_in/administration';
import { describeSampleAccount } from './accounts/sample_account';
import { dataFolderTrouble } from './core/failures';
import { openStore, type Store } from './core/store';
import { answerConversation, listConversations, postNotice } from './onboarding/help_desk';
import { startServer } from './start';
import { describeProvider } from './study/provider';

/**
 * The defaults of the flags are written out here a second time: readFlags holds the ones that
 * count, so change both together.
 */
const usage = `Flags:
  --port <number>       default 8787; 0 takes a free one
  --host <address>      default 127.0.0.1, which only this machine can reach
  --data <folder>       where the store lies; default data
  --memory              keep nothing on disk
  --web <folder>        the built front end; default dist
  --development         also serve the page of tokens and components at /look
  --development-login   offer a sign-in to the sample account that needs no password
In place of starting, also while a server runs on the same data folder:
  --account <name>                  make an account with a name instead of a mobile number
  --account <name> --device <code>  admit the device whose sign-in screen shows this code
  --conversations                   list the learners' questions, with their ids
  --answer <id> --text <words>      answer one; with --close, mark it as dealt with
  --notice <title> --text <words>   post to every inbox, or --to <number or name>; also --link <address>, --important
Settings in the environment: SAMPLE_PASSWORD, SUPPORT_CONTACT, SUPPORT_WECHAT_ID, SUPPORT_WECHAT_QR.
The assistant and the coach need a language model with a "chat completions" address:
  AI_BASE_URL, AI_API_KEY, AI_MODEL   the address without /chat/completions, the key, and the model's name
  AI_PROVIDER                         the provider's name; the coach works only with deepseek
  AI_DAILY_USES                       answers a day for each account; default 50`;

/**
 * In its strict default, parseArgs throws on an unknown flag, a missing value or a stray word. The
 * flags that choose a task by their value have no default, so undefined means not given.
 */
const readFlags = (args: string[]) =>
  parseArgs({
    args,
    options: {
      port: { type: 'string', default: '8787' },
      host: { type: 'string', default: '127.0.0.1' },
      data: { type: 'string', default: 'data' },
      memory: { type: 'boolean', default: false },
      web: { type: 'string', default: 'dist' },
      development: { type: 'boolean', default: false },
      'development-login': { type: 'boolean', default: false },
      account: { type: 'string' },
      device: { type: 'string' },
      conversations: { type: 'boolean', default: false },
      answer: { type: 'string' },
      close: { type: 'boolean', default: false },
      notice: { type: 'string' },
      text: { type: 'string', default: '' },
      to: { type: 'string' },
      link: { type: 'string' },
      important: { type: 'boolean', default: false },
      help: { type: 'boolean', default: false },
    },
  }).values;

/**
 * Shared by two codes: an address that is not on this machine, and a name that cannot be resolved.
 */
const unknownHost = 'This machine has no such address: choose another with --host.';

const listeningTroubles: Record<string, string> = {
  EADDRINUSE: 'The port is taken: stop the program that uses it, or choose another with --port.',
  EACCES: 'The port is reserved: choose one above 1023 with --port.',
  ERR_SOCKET_BAD_PORT: 'The port must be a number from 0 to 65535.',
  EADDRNOTAVAIL: unknownHost,
  ENOTFOUND: unknownHost,
};

/**
 * EACCES can come from a port or from a file. File errors carry a path and skip the port table, so
 * a locked folder leads to the advice of dataFolderTrouble, while a refused port leads to the line
 * about reserved ports. What neither knows keeps its own message.
 */
export const plainLine = (error: NodeJS.ErrnoException): string => {
  const isAboutFiles = error.path !== undefined;
  return (isAboutFiles ? undefined : listeningTroubles[error.code ?? '']) ?? dataFolderTrouble(error) ?? error.message;
};

/** Changes or reads the store. Returns the text to print. */
type Task = (store: Store) => string;

/**
 * Picks the task but does not run it. The first match wins, in the order conversations, answer,
 * notice, account; undefined means that the server is to start.
 */
const taskOf = (flags: ReturnType<typeof readFlags>): Task | undefined => {
  const { account, device, answer, notice, text } = flags;
  // Thrown before a task opens the store. Text of nothing but spaces counts as missing.
  if ((answer ?? notice) !== undefined && !text.trim()) throw new Error('Say what it is to say with --text.');
  if (flags.conversations) return listConversations;
  if (answer !== undefined) return (store) => answerConversation(store, answer, text, flags.close);
  if (notice !== undefined) {
    const priority = flags.important ? 'important' : 'normal';
    return (store) => postNotice(store, { title: notice, body: text, linkUrl: flags.link, priority }, flags.to);
  }
  if (account === undefined) return undefined;
  if (device === undefined) return (store) => `Account ${account}, password ${addNamedAccount(store, account)}`;
  return (store) => {
    authoriseDevice(store, account, device);
    return `The device may now sign in to ${account}.`;
  };
};

/**
 * The task has to be synchronous: the store is closed as soon as it returns, or when it throws. An
 * async task would find it closed after its first await.
 */
const administer = (dataFolder: string, task: Task) => {
  const store = openStore(dataFolder);
  try {
    return task(store);
  } finally {
    store.close();
  }
};

/** Returns the text to print. If it has started a server, that runs until a signal ends it. */
export const runCommand = async (args: string[]): Promise<string> => {
  const flags = readFlags(args);
  if (flags.help) return usage;
  const task = taskOf(flags);
  if (task) return administer(flags.data, task);
  // Text that is no number, such as 80a, becomes NaN, which Node refuses as a port. A null data
  // folder stands for --memory.
  const server = await startServer({
    port: Number(flags.port),
    host: flags.host,
    dataFolder: flags.memory ? null : flags.data,
    webFolder: flags.web,
    development: flags.development,
    developmentLogin: flags['development-login'],
    showsTour: true,
  });
  // Each handler works once. A second signal of the same kind meets Node's default and ends the
  // process, even if closing hangs.
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => void server.close());
  // The origin comes from the server, because with --port 0 the flags do not tell the port.
  return [
    `Open ${server.origin}/`,
    describeSampleAccount(server.store),
    describeProvider(),
    'SMS codes will be printed here.',
  ].join('\n');
};
