// The built front end: its four pages, its two scripts and the assets that are not built in.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FastifyReply } from 'fastify';
import { notFound } from '../core/failures';
import { sendFile } from '../core/files';
import { queryText } from '../core/input';
import type { RouteFamily } from '../core/services';

const sidePages = ['assessment.html', 'v3-cloud-workspace.html', 'v3-account-deletion.html'];
const scripts = ['bridge.js', 'bridge.js.map', 'frontend.js', 'frontend.js.map'];

/** Only the Android host fills these in. In a browser the bridge has to find them empty. */
const hostPlaceholders = /__QLW_(?:BRIDGE_TOKEN|TABLET)__/g;

export const pageRoutes: RouteFamily = (app, { webFolder, development }) => {
  const page = (name: string) => async (_request: unknown, reply: FastifyReply) => {
    const markup = await readFile(join(webFolder, name), 'utf8').catch(() => {
      throw notFound();
    });
    return reply.type('text/html; charset=utf-8').send(markup.replace(hostPlaceholders, ''));
  };
  const redirect = (from: string, to: string) =>
    app.get(from, (request, reply) => reply.redirect(to + request.url.replace(/^[^?]*/, '')));

  for (const base of ['/', '/study/', '/__web101/']) {
    app.get(base, page('index.html'));
    app.get(`${base}index.html`, page('index.html'));
    app.get<{ Params: { '*': string } }>(`${base}assets/*`, (request, reply) =>
      sendFile(
        reply,
        join(webFolder, 'assets'),
        request.params['*'],
        queryText(request, 'v') ? 'versioned' : 'revalidated',
      ),
    );
  }
  for (const base of ['/', '/study/']) {
    for (const name of sidePages) app.get(base + name, page(name));
    app.get(`${base}manifest.json`, (_request, reply) => sendFile(reply, webFolder, 'manifest.json', 'revalidated'));
    redirect(`${base}assessment`, `${base}assessment.html`);
  }
  for (const name of scripts) {
    app.get(`/__qlw_android__/${name}`, (_request, reply) => sendFile(reply, webFolder, name, 'revalidated'));
  }
  redirect('/study', '/study/');
  app.get('/favicon.ico', (_request, reply) => reply.code(204).send());
  if (development) app.get('/look', page('look.html'));
};
