// The server as a process: what it prints, what it survives, how it gives up, and an operator's tasks beside it.

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, vi } from 'vitest';
import { plainLine, runCommand } from './command';
import { startServer } from './start';
import { createClient, member, outcome, temporaryFolder, test, uploadProgress } from './test_client';

/**
 * Starts `main.ts` as a child process, because signals, exit codes and broken output streams
 * cannot be tried on the test's own process.
 */
const run = (...flags: string[]) => {
  const child = spawn(process.execPath, ['--import', 'tsx', join(import.meta.dirname, 'main.ts'), ...flags], {
    env: { ...process.env, SAMPLE_PASSWORD: '' },
  });
  onTestFinished(() => void child.kill('SIGKILL'));
  // All calls of `printed` share this one iterator. A line that was read and did not fit is gone,
  // so patterns have to be awaited in the order in which the server prints them.
  const lines = createInterface(child.stdout)[Symbol.asyncIterator]();
  return {
    child,
    exit: once(child, 'exit'),
    /** The groups of the pattern in the next printed line that fits it. */
    printed: async (pattern: RegExp) => {
      for (let line = await lines.next(); !line.done; line = await lines.next()) {
        const match = pattern.exec(line.value);
        if (match) return match.slice(1) as [string, string];
      }
      // Reached when the output ends without a match; the error stream then tells why the process
      // gave up.
      throw new Error(`The server ended with: ${await text(child.stderr)}`);
    },
  };
};

const serve = async (folder: string) => {
  // Port 0 lets the system pick a free port, so the real origin is known only from the printed
  // line.
  const server = run('--port', '0', '--data', folder);
  const [origin] = await server.printed(/^Open (\S+)\/$/);
  return { ...server, client: createClient(origin) };
};

test('a process killed in the middle of writing has lost nothing that it answered', async () => {
  const folder = temporaryFolder();
  const { client, child, exit, printed } = await serve(folder);
  const [phone, password] = await printed(/^Sample account: (\d+), password (\S+)$/);
  await client.act('signin', { phone, password });
  const answered: string[] = [];
  // The loop has no end of its own. Each writer stops when its upload rejects because the process
  // is gone, which is why the writers are awaited with `allSettled`.
  const writeUntilKilled = async (writer: number) => {
    for (let count = 0; ; count++) {
      const { body } = await uploadProgress(client, `c${writer}-${count}`, { time: count }, 0);
      // `push` returns the new length, so the kill is sent once, at the 60th answer, while other
      // writers may still have requests under way. Their answers can still be added afterwards.
      if (answered.push(body.accepted[0]) === 60) child.kill('SIGKILL');
    }
  };
  await Promise.allSettled([1, 2, 3, 4].map(writeUntilKilled));
  expect(answered.length).toBeGreaterThanOrEqual(60);
  // The killed process must be gone before a second server opens the same folder.
  await exit;

  const { origin, close } = await startServer({ dataFolder: folder });
  onTestFinished(close);
  const { body } = await createClient(origin).get('/api/learning/progress', { cookie: client.cookie });
  // The stored progress may hold more than `answered`: a write can be committed without its answer
  // arriving. The reverse would be a loss.
  expect(Object.keys(body.progress)).toEqual(expect.arrayContaining(answered));
});

test('an SMS code is printed, and neither password nor cookie reaches the disk', async () => {
  const folder = temporaryFolder();
  const terminal = vi.spyOn(console, 'log').mockImplementation(() => {});
  const { origin, close } = await startServer({ dataFolder: folder });
  // The spy is removed only after closing, so that output during the shutdown stays silent too.
  onTestFinished(() => close().finally(() => terminal.mockRestore()));
  const client = createClient(origin);
  await client.act('sms-send', member);
  const smsCode = /^SMS to \d+: (\d{6})$/.exec(terminal.mock.lastCall?.[0])?.[1];
  expect(outcome(await client.act('register', { ...member, smsCode }))).toBe('ok');
  // Latin-1 turns each byte into one character, so plain text can be found in binary files, the
  // write-ahead log included.
  const disk = readdirSync(folder)
    .map((name) => readFileSync(join(folder, name), 'latin1'))
    .join('');
  const isOnDisk = (value: string) => disk.includes(value);
  // The phone number is stored as the login and has to be found, which proves that the search
  // works for the other two.
  expect([member.phone, member.password, client.cookie.split('=')[1]!].map(isOnDisk)).toEqual([true, false, false]);
});

test('a server in the background outlives the terminal to which it prints SMS codes', async () => {
  const { child, client } = await serve(temporaryFolder());
  // With the reading ends gone, the child's next print fails. The second SMS request shows that
  // the process survived the print of the first.
  child.stdout.destroy();
  child.stderr.destroy();
  for (const phone of ['13900000001', '13900000002']) {
    expect(outcome(await client.act('sms-send', { ...member, phone }))).toBe('ok');
  }
});

test('the operator makes a named account and admits its device while the server runs', async () => {
  const folder = temporaryFolder();
  const { client } = await serve(folder);
  // The command runs in the test's process while the server runs in the child, so both work on one
  // data folder at the same time.
  const made = await runCommand(['--data', folder, '--account', 'teacher']);
  const password = /^Account teacher, password (\S+)$/.exec(made)?.[1];
  await runCommand(['--data', folder, '--account', 'teacher', '--device', client.deviceId]);
  expect(outcome(await client.act('signin', { phone: 'teacher', password }))).toBe('ok');
});

test('a start that fails ends the process after one plain line', async ({ server }) => {
  const { child, exit } = run('--port', new URL(server.origin).port, '--memory');
  expect(await text(child.stderr)).toMatch(/^The port is taken.*\n$/);
  // An exit code of 1 and no signal: the process ended by itself.
  expect(await exit).toEqual([1, null]);
});

test.for([
  ['a data folder that is a file', 'learning.sqlite', /^The data folder cannot be read or written.*$/],
  ['a damaged store', '.', /^The store in the data folder is damaged.*$/],
] as const)('%s is named in one plain line', async ([, data, line]) => {
  const folder = temporaryFolder();
  // One file serves both cases. Joined with 'learning.sqlite', the data folder is itself a file;
  // joined with '.', the folder is fine but its store is not a database.
  writeFileSync(join(folder, 'learning.sqlite'), 'This is no database.'.repeat(100));
  // `plainLine` makes of the error what `main.ts` would print. The patterns have no `m` flag, so a
  // second line would fail them.
  expect(await runCommand(['--port', '0', '--data', join(folder, data)]).catch(plainLine)).toMatch(line);
});

test('the operator reads a question, answers it and posts a notice while the server runs', async () => {
  const folder = temporaryFolder();
  const { client, printed } = await serve(folder);
  const [phone, password] = await printed(/^Sample account: (\d+), password (\S+)$/);
  await client.post('/api/auth/login', { phone, password });
  // The subject carries the terminal sequence that clears the screen. The listing has to show its
  // escape character as a space, or a learner's text could act on the operator's terminal.
  await client.post('/api/support/messages/send', { category: 'course', subject: '字幕\u001b[2J', body: '慢了半秒' });

  const listed = await runCommand(['--data', folder, '--conversations']);
  // Without a match the empty list leaves `subject` undefined, and the next expectation reports
  // it.
  const [, id, subject] = /^(\S+) {2}open .*course: (.*)$/m.exec(listed) ?? [];
  expect(subject).toBe('字幕 [2J');
  await runCommand(['--data', folder, '--answer', id!, '--text', '已经修好', '--close']);
  await runCommand(['--data', folder, '--notice', '维护', '--text', '今晚', '--important']);
  expect((await client.get('/api/support/messages')).body).toMatchObject({
    unreadCount: 1,
    conversations: [{ status: 'closed', messages: [{ sender: 'user' }, { sender: 'admin', body: '已经修好' }] }],
  });
  expect((await client.get('/api/notifications')).body.messages[0]).toMatchObject({
    title: '维护',
    priority: 'important',
    isRead: false,
  });
});
