// Serves files from a folder, with their types, byte ranges and validators. No path can lead out of the folder.

import type { FastifyReply } from 'fastify';

const cacheRules = {
  /** The address changes whenever the content does. */
  versioned: 'public, max-age=31536000, immutable',
  /** The browser keeps a copy, but asks each time whether it is still valid. */
  revalidated: 'no-cache',
  /** Like `revalidated`, for files that only a signed-in learner may get. */
  private: 'private, no-cache',
};

export const sendFile = (reply: FastifyReply, folder: string, path: string, caching: keyof typeof cacheRules) =>
  reply.header('cache-control', cacheRules[caching]).sendFile(path, folder, { cacheControl: false });
