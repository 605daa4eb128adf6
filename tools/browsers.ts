// The browsers that we test in, the real Chromium 83, today's, and WebKit: how they are installed and started.

import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { createServer, type AddressInfo } from 'node:net';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Readable } from 'node:stream';
import { brotliDecompressSync } from 'node:zlib';
import { chromium, type Browser, type BrowserType } from 'playwright-core';
import { chromium as chromium83 } from 'playwright-for-chromium-83';

export const browserNames = ['Chromium 83', "today's Chromium"] as const;
export type BrowserName = (typeof browserNames)[number];

const cacheFolder = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'learning-front-end');
const oldFolder = join(cacheFolder, 'chromium-83');

const executables: Record<BrowserName, string> = {
  'Chromium 83': join(oldFolder, 'chromium'),
  "today's Chromium": process.env.CHROMIUM || '/usr/bin/chromium',
};

/** No later driver can click in Chromium 83. What the tests ask of a browser, both drivers can do. */
const drivers: Record<BrowserName, BrowserType> = {
  'Chromium 83': chromium83 as unknown as BrowserType,
  "today's Chromium": chromium,
};

/** Chromium 83 comes packed inside an npm package, so this needs no network. */
const unpackOldChromium = (): void => {
  if (existsSync(oldFolder)) return;
  const packageFolder = dirname(createRequire(import.meta.url).resolve('chrome-aws-lambda/package.json'));
  const unpack = (name: string) => brotliDecompressSync(readFileSync(join(packageFolder, 'bin', `${name}.br`)));

  // The folder gets its name last, so a run that is interrupted or overtaken leaves no half browser under it.
  mkdirSync(cacheFolder, { recursive: true });
  const draft = mkdtempSync(`${oldFolder}-`);
  try {
    writeFileSync(join(draft, 'chromium'), unpack('chromium'), { mode: 0o755 });
    mkdirSync(join(draft, 'swiftshader'));
    execFileSync('tar', ['-x', '-C', join(draft, 'swiftshader')], { input: unpack('swiftshader.tar') });
    if (!existsSync(oldFolder)) renameSync(draft, oldFolder);
  } finally {
    rmSync(draft, { recursive: true, force: true });
  }
};

const lacksLibraries = (executable: string): boolean =>
  execFileSync('ldd', [executable], { encoding: 'utf8' }).includes('not found');

const hasChineseFont = (): boolean => Boolean(spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout);

/** A file of each package that the system has to have. The last three let WebKit be driven, have a screen and play films. */
const packageFiles = {
  chromium: executables["today's Chromium"],
  'webkit2gtk-driver': '/usr/bin/WebKitWebDriver',
  xvfb: '/usr/bin/Xvfb',
  'gstreamer1.0-libav': '/usr/lib/x86_64-linux-gnu/gstreamer-1.0/libgstlibav.so',
};

const missingSystemPackages = (): string[] => [
  ...(lacksLibraries(executables['Chromium 83']) ? ['libnss3', 'libexpat1'] : []),
  ...(hasChineseFont() ? [] : ['fontconfig', 'fonts-noto-cjk']),
  ...Object.entries(packageFiles).flatMap(([name, file]) => (existsSync(file) ? [] : [name])),
];

/** Never asks for a password: where that would be needed, nothing is installed. */
const aptGet = (...words: string[]): void => {
  const command = ['DEBIAN_FRONTEND=noninteractive', 'apt-get', '-qq', '-y', ...words];
  if (process.getuid?.() === 0) spawnSync('env', command, { stdio: 'ignore' });
  else spawnSync('sudo', ['-n', 'env', ...command], { stdio: 'ignore' });
};

export const installBrowsers = (): void => {
  if (process.platform !== 'linux' || process.arch !== 'x64') {
    throw new Error('Chromium 83 runs on x64 Linux only: run this in a Debian container.');
  }
  unpackOldChromium();
  const wanted = missingSystemPackages();
  if (wanted.length === 0) return;

  console.log(`Installing ${wanted.join(', ')} …`);
  aptGet('update');
  aptGet('install', '--no-install-recommends', ...wanted);
  const missing = missingSystemPackages();
  if (missing.length > 0)
    throw new Error(`The browsers are not complete. Run: sudo apt-get install ${missing.join(' ')}`);
};

/** Starts a headless browser that may play sound without a tap and has a microphone, which beeps or plays a WAV. */
export const launchBrowser = (name: BrowserName, microphoneFile?: string): Promise<Browser> =>
  drivers[name].launch({
    executablePath: executables[name],
    args: [
      '--autoplay-policy=no-user-gesture-required',
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      ...(microphoneFile ? [`--use-file-for-fake-audio-capture=${microphoneFile}%noloop`] : []),
    ],
  });

const freePort = async (): Promise<number> => {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
};

/** WebKit speaks plain WebDriver, and shows itself only on a screen, so it gets one that nobody sees. */
export const startWebKitDriver = async () => {
  const screen = spawn(packageFiles.xvfb, ['-displayfd', '3'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] });
  const [display] = await once(screen.stdio[3] as Readable, 'data');
  const port = await freePort();
  const env = { ...process.env, DISPLAY: `:${String(display).trim()}` };
  const driver = spawn(packageFiles['webkit2gtk-driver'], [`--port=${port}`], { stdio: 'ignore', env });
  return {
    /** It may not answer at once. */
    address: `http://127.0.0.1:${port}`,
    /** Its browsers end with the screen. */
    stop: () => {
      driver.kill();
      screen.kill();
    },
  };
};
