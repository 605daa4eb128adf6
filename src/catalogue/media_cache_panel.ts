// The panel for the iOS-style shell's cache of played films: its size, its limit, and clearing it.

import * as v from 'valibot';
import { answerClicks } from '../core/clicks';
import { disableControls, selectOptions } from '../core/controls';
import { partOf } from '../core/elements';
import { createLifetime, type Dispose } from '../core/lifetime';
import { html, type MarkupValue } from '../core/markup';
import { shellListener } from '../core/shell/webkit_shell';

const MEGABYTE = 1024 * 1024;
/**
 * In bytes, as the shell counts. The options and the reply schema share this list, so a limit that
 * passes the schema has an option to select.
 */
const LIMITS = [128, 256, 512].map((size) => size * MEGABYTE);
const REPLY_TIMEOUT = 8000;
const READING = '正在读取缓存大小…';

type MediaCacheOperation = { operation: 'statistics' | 'clear' } | { operation: 'setLimit'; bytes: number };

/**
 * A reply with negative or fractional bytes, or with a limit outside the list, is refused as a
 * whole. `playbackReady` may be anything, since `update` compares it strictly with true.
 */
const replySchema = v.object({
  bytes: v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
  limitBytes: v.picklist(LIMITS),
  playbackReady: v.optional(v.unknown()),
});

type MediaCacheReply = v.InferOutput<typeof replySchema>;

/**
 * Zero and a remainder below one megabyte get their own wording, because one byte would otherwise
 * read "0.0 MB". 1,572,864 bytes read "1.5 MB".
 */
const cacheSizeLabel = (bytes: number): string => {
  if (bytes === 0) return '0 MB';
  return bytes < MEGABYTE ? '不足 1 MB' : `${(bytes / MEGABYTE).toFixed(1)} MB`;
};

/** Empty under a host without a cache. */
export const mediaCacheMarkup = (): MarkupValue =>
  shellListener('quillonMediaCache') &&
  html`
    <section class="media-cache-panel" aria-labelledby="media-cache-title">
      <h2 id="media-cache-title">视频缓存</h2>
      <p>仅管理本机视频缓存，不删除学习进度、收藏、录音或登录信息。</p>
      <p data-cache-status role="status" aria-live="polite">${READING}</p>
      <p data-cache-availability></p>
      <label class="v4-select">
        <span>空间上限</span>
        <select data-cache-limit aria-label="视频缓存空间上限" disabled>
          ${selectOptions(LIMITS.map((bytes) => [String(bytes), `${bytes / MEGABYTE} MB`]))}
        </select>
      </label>
      <div class="media-cache-actions">
        <button type="button" class="v3-secondary" data-cache-refresh>刷新</button>
        <button type="button" class="v3-secondary" data-cache-clear disabled>清理视频缓存</button>
      </div>
      <div data-cache-confirm role="group" aria-label="确认清理视频缓存" hidden>
        <p>清理后，再次播放需要联网重新加载。学习记录、录音和账号信息不受影响。</p>
        <button type="button" class="v3-secondary" data-cache-cancel>取消</button>
        <button type="button" class="v3-danger" data-cache-confirm-clear>确认清理</button>
      </div>
    </section>`;

/**
 * Does nothing and returns undefined without the shell's listener or the panel. Otherwise the
 * caller gets the function that ends the panel's lifetime.
 */
export const mountMediaCache = (root: ParentNode): Dispose | undefined => {
  const shell = shellListener('quillonMediaCache');
  const panel = shell && root.querySelector<HTMLElement>('.media-cache-panel');
  if (!shell || !panel) return undefined;
  const lifetime = createLifetime();
  const part = <Found extends HTMLElement>(name: string) => partOf<Found>(panel, `[data-cache-${name}]`);
  const limit = part<HTMLSelectElement>('limit');
  // The last valid reply, undefined until one has come. A failed request leaves it as it was, so
  // the controls can fall back on it.
  let known: MediaCacheReply | undefined;

  // Silence resolves to undefined, which the schema refuses. A timeout therefore rejects just as a
  // malformed reply does, and the caller has one kind of failure to handle.
  const ask = async (message: MediaCacheOperation): Promise<MediaCacheReply> => {
    const silence = new Promise((resolve) => lifetime.after(REPLY_TIMEOUT, () => resolve(undefined)));
    return v.parse(replySchema, await Promise.race([shell.postMessage(message), silence]));
  };

  // Disables the controls until the returned function is called. That function sets the clear
  // button and the limit after `enable()`, so that they follow `known`: clearing needs a size
  // above zero, the limit any valid reply.
  const beBusy = (): Dispose => {
    const enable = disableControls(panel);
    panel.setAttribute('aria-busy', 'true');
    return () => {
      enable();
      panel.removeAttribute('aria-busy');
      part<HTMLButtonElement>('clear').disabled = !known?.bytes;
      limit.disabled = !known;
    };
  };

  const update = async (message: MediaCacheOperation) => {
    const clears = message.operation === 'clear';
    const endBusy = beBusy();
    part('status').textContent = clears ? '正在清理视频缓存…' : READING;
    const reply = await ask(message).catch(() => undefined);
    // The panel may have been ended during the wait; its elements are then left alone.
    if (lifetime.ended) return;
    // Must come before `endBusy`, which reads `known` to decide what may be used.
    known = reply ?? known;
    endBusy();
    // Also runs after a failure, and so takes back a choice that was not confirmed: 512 MB chosen,
    // no answer, and the select shows 256 MB again.
    if (known) limit.value = String(known.limitBytes);
    if (!reply) {
      part('status').textContent = '操作未完成，请重试。学习记录和录音未改动。';
      return;
    }
    part('status').textContent = `${clears ? '清理完成 · ' : ''}已占用 ${cacheSizeLabel(reply.bytes)}`;
    part('availability').textContent =
      reply.playbackReady === true
        ? '再次播放需联网验证原有权限；缓存不代表离线下载。'
        : '本地播放复用尚未启用，等待服务端授权接入。当前仍使用在线播放。';
    // Reached only on success. After a failed clearing the confirmation stays open for another
    // try.
    part('confirm').hidden = true;
    // The button that was just pressed is hidden by now, and the clear button is disabled at zero
    // bytes, so the focus needs another place.
    if (clears) part('refresh').focus();
  };

  // Opening puts the focus on cancel rather than on the button that clears; cancelling returns it
  // to the clear button.
  const askToConfirm = (asks: boolean) => {
    part('confirm').hidden = !asks;
    part(asks ? 'cancel' : 'clear').focus();
  };

  answerClicks(panel, lifetime, {
    '[data-cache-refresh]': () => update({ operation: 'statistics' }),
    '[data-cache-clear]': () => askToConfirm(true),
    '[data-cache-cancel]': () => askToConfirm(false),
    '[data-cache-confirm-clear]': () => update({ operation: 'clear' }),
  });
  lifetime.listen(limit, 'change', () => void update({ operation: 'setLimit', bytes: Number(limit.value) }));
  void update({ operation: 'statistics' });
  return lifetime.end;
};
