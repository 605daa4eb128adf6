// Puts the learning server together and makes it listen.

import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import compression from '@fastify/compress';
import cookies from '@fastify/cookie';
import files from '@fastify/static';
import fastify from 'fastify';
import { addSampleAccount, sampleAccount } from './accounts/sample_account';
import { createSmsCodes, randomSmsCode } from './accounts/sign_in/sms_codes';
import { failureAnswerer, notFound } from './core/failures';
import type { Services } from './core/services';
import { openStore, type Store } from './core/store';
import { installSwitches, type Switches } from './core/switches';
import { routeFamilies } from './routes';

export interface ServerOptions {
  /** 0, the default, takes a free one. */
  port?: number;
  host?: string;
  /** Null, the default, keeps everything in memory. */
  dataFolder?: string | null;
  /** Where the built front end lies. */
  webFolder?: string;
  /** Installs the switches, and keeps SMS codes out of the terminal. */
  testing?: boolean;
  /** Also serves the page of tokens and components at /look. */
  development?: boolean;
  /** Lets every visitor into the sample account through the sign-in screen's preview button. */
  developmentLogin?: boolean;
  /** Greets each account with the guided tour, once. Tests and tools leave it off, and find the tour completed. */
  showsTour?: boolean;
}

export interface RunningServer {
  origin: string;
  store: Store;
  /** Every address that is served, as 'METHOD /path'. */
  addresses: string[];
  /** Throws unless the server was started for testing. */
  readonly switches: Switches;
  close(): Promise<void>;
}

const print = (line: string) => console.log(line);

const realWorld = {
  switches: undefined,
  now: () => Date.now(),
  deliverSms: (phone: string, code: string) => print(`SMS to ${phone}: ${code}`),
  sourcesConfirmDeletion: () => true,
  mediaHasMoved: () => false,
};

const createApp = async () => {
  const answerFailure = failureAnswerer(print);
  const app = fastify({
    // The largest body is a recording of 30 seconds that the device could not convert: 3.8 MB.
    bodyLimit: 4 * 1024 * 1024,
    // For a whole request to arrive, also over a slow line. Without a limit, one that never ends is kept for ever.
    requestTimeout: 5 * 60_000,
    forceCloseConnections: true,
    frameworkErrors: answerFailure,
    // The placement page uses addresses relative to its own folder, and may be served under /study/.
    rewriteUrl: ({ url = '' }) => url.replace(/^\/study(?=\/api\/)/, ''),
  });
  // A form on another site can send plain text, but no JSON.
  app.removeContentTypeParser('text/plain');
  app.addHook('onRequest', async (_request, reply) => {
    reply.headers({ 'cache-control': 'no-store', 'x-content-type-options': 'nosniff' });
  });
  app.setErrorHandler(answerFailure);
  app.setNotFoundHandler(() => {
    throw notFound();
  });
  await app.register(cookies);
  await app.register(files, { serve: false, preCompressed: true });
  await app.register(compression, { encodings: ['gzip'], customTypes: /json/, globalDecompression: false });
  return app;
};

export const startServer = async (options: ServerOptions = {}): Promise<RunningServer> => {
  const { port = 0, host = '127.0.0.1', dataFolder = null, webFolder = 'dist', development = false } = options;
  const app = await createApp();
  const { switches, now, deliverSms, ...courseServices } = options.testing ? installSwitches(app) : realWorld;
  const store = openStore(dataFolder);
  const services: Services = {
    store,
    now,
    print,
    smsCodes: createSmsCodes(now, deliverSms),
    webFolder: resolve(webFolder),
    development,
    showsTour: options.showsTour ?? false,
    developmentLogin: options.developmentLogin ? { phone: sampleAccount.phone, code: randomSmsCode() } : null,
    ...courseServices,
  };
  const addresses: string[] = [];
  app.addHook('onRoute', ({ method, url }) => {
    addresses.push(...[method].flat().map((name) => `${name} ${url}`));
  });
  const close = async () => {
    switches?.reset();
    await app.close();
    store.close();
  };

  try {
    addSampleAccount(services);
    for (const addRoutes of routeFamilies) addRoutes(app, services);
    await app.listen({ port, host });
  } catch (error) {
    await close();
    throw error;
  }

  return {
    origin: `http://${host.includes(':') ? `[${host}]` : host}:${(app.server.address() as AddressInfo).port}`,
    store,
    addresses,
    get switches() {
      if (!switches) throw new Error('Only a server that was started for testing has switches.');
      return switches;
    },
    close,
  };
};
