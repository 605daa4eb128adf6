// The built front end: its four pages, its two scripts and the assets that are not built in.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { notFound } from '../core/failures';
import { sendFile } from '../core/files';
import { queryText } from '../core/input';
import type { RouteFamily } from '../core/services';

const sidePages = ['assessment.html', 'v3-cloud-workspace.html', 'v3-account-deletion.html'];
const scripts = ['bridge.js', 'bridge.js.map', 'frontend.js', 'frontend.js.map'];
const FRONT_END = '/__qlw_android__/frontend.js';

/** Only the Android host fills these in. In a browser the bridge has to find them empty. */
const hostPlaceholders = /__QLW_(?:BRIDGE_TOKEN|TABLET)__/g;

export const pageRoutes: RouteFamily = (app, { webFolder, development }) => {
  const readText = (name: string) =>
    readFile(join(webFolder, name), 'utf8').catch(() => {
      throw notFound();
    });
  /** From one day to the next, a browser keeps the compiled script only if it need not ask whether the script still holds. */
  const page = (name: string) => async (_request: unknown, reply: FastifyReply) => {
    const [markup, manifest] = await Promise.all([readText(name), readText('manifest.json')]);
    const { sharedFrontendSHA256: version } = JSON.parse(manifest);
    const served = markup.replace(hostPlaceholders, '').replace(FRONT_END, `${FRONT_END}?v=${version}`);
    return reply.type('text/html; charset=utf-8').send(served);
  };
  const redirect = (from: string, to: string) =>
    app.get(from, (request, reply) => reply.redirect(to + request.url.replace(/^[^?]*/, '')));

  const caching = (request: FastifyRequest) => (queryText(request, 'v') ? 'versioned' : 'revalidated');

  for (const base of ['/', '/study/', '/__web101/']) {
    app.get(base, page('index.html'));
    app.get(`${base}index.html`, page('index.html'));
    app.get<{ Params: { '*': string } }>(`${base}assets/*`, (request, reply) =>
      sendFile(reply, join(webFolder, 'assets'), request.params['*'], caching(request)),
    );
  }
  for (const base of ['/', '/study/']) {
    for (const name of sidePages) app.get(base + name, page(name));
    app.get(`${base}manifest.json`, (_request, reply) => sendFile(reply, webFolder, 'manifest.json', 'revalidated'));
    redirect(`${base}assessment`, `${base}assessment.html`);
  }
  for (const name of scripts) {
    app.get(`/__qlw_android__/${name}`, (request, reply) => sendFile(reply, webFolder, name, caching(request)));
  }
  redirect('/study', '/study/');
  app.get('/favicon.ico', (_request, reply) => reply.code(204).send());
  if (development) app.get('/look', page('look.html'));
};
