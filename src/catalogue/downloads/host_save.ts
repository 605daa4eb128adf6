// Saving a file through the host, which asks the learner for a place, fetches the file itself, and reports by an event.

import type { Lifetime } from '../../core/lifetime';
import { asRecord, type JsonRecord } from '../../core/values/outside';
import type { DeviceHeaders } from '../../core/session/device';
import { shellListener } from '../../core/shell/webkit_shell';
import type { DownloadTicket } from './authorisation';

type HostSaver = NonNullable<Window['BcnDownloads']>;

export interface HostSave extends DownloadTicket {
  id: string;
  /** The headers for the request that the host sends. */
  headers: DeviceHeaders;
}

const findHostSaver = (): HostSaver | undefined => {
  const shell = shellListener('quillonDownloads');
  return (
    window.BcnDownloads ??
    (shell && {
      save: (save) => void shell.postMessage({ action: 'save', ...save }),
      cancel: ({ id }) => void shell.postMessage({ action: 'cancel', id }),
    })
  );
};

/** False in a plain browser. */
export const hostSavesFiles = (): boolean => findHostSaver() !== undefined;

/**
 * Resolves with the host's report: `status` ("saved", "cancelled" or a failure), `phase`, `code` and `httpStatus`.
 * The learner may take any time to choose a place; a save that is pending when `lifetime` ends is cancelled.
 */
export const saveThroughHost = (save: HostSave, lifetime: Lifetime): Promise<JsonRecord> =>
  new Promise((resolve) => {
    const saver = findHostSaver();
    if (!saver) throw new Error('此版本尚未提供系统文件保存功能，请更新客户端。');
    let pending = true;
    const unlisten = lifetime.listen(window, 'bcn:download', ({ detail }: CustomEvent<unknown>) => {
      if (asRecord(detail).id !== save.id) return;
      pending = false;
      unlisten();
      resolve(asRecord(detail));
    });
    saver.save(save);
    lifetime.add(() => {
      try {
        if (pending) saver.cancel({ id: save.id });
      } catch {
        // The save has been given up, so its report goes nowhere.
      }
      resolve({ status: 'interrupted' });
    });
  });
