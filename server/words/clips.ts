// Pronunciation clips, which are made when they are first asked for.

import { notFound, Refusal } from '../core/failures';
import { requireSession } from '../core/guard';
import type { RouteFamily } from '../core/services';
import { createWorker } from '../core/worker';
import type { ClipOrder } from './clip_maker';
import { clipOrderOf } from './pronunciation';

/** Clips of about 4 KB each. */
const keptClips = 2000;
const longestQueue = 20;

export const wordClipRoutes: RouteFamily = (app, services) => {
  const voice = createWorker<ClipOrder, Uint8Array>(new URL('clip_worker.ts', import.meta.url), { timeLimit: 30_000 });
  /** From the moment when they are ordered, so that a class which taps the same new word waits for one clip. */
  const clips = new Map<string, Promise<Uint8Array>>();
  app.addHook('onClose', voice.close);

  const speakClip = (name: string): Promise<Uint8Array> => {
    const order = clipOrderOf(name);
    if (!order) throw notFound();
    if (voice.waiting >= longestQueue) throw new Refusal(429, 'VOICE_BUSY', '发音请求较多，请稍后重试。');
    const clip = voice.run(order).catch((failure: unknown) => {
      clips.delete(name);
      throw failure;
    });
    if (clips.size >= keptClips) clips.delete(clips.keys().next().value!);
    clips.set(name, clip);
    return clip;
  };

  app.get<{ Params: { file: string } }>('/api/word-cards/audio/:file', async (request, reply) => {
    requireSession(services, request);
    const [, name = ''] = /^(.+)\.mp3$/.exec(request.params.file) ?? [];
    const clip = await (clips.get(name) ?? speakClip(name));
    return reply.type('audio/mpeg').header('cache-control', 'private, max-age=86400').send(Buffer.from(clip));
  });
};
