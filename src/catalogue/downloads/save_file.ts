// Saving one file to the device, from the press to the learner's answer: through the host, which asks for a place, or
// through the browser, which gets the file by a link.

import { partOf } from '../../core/elements';
import { rememberOwner } from '../../core/late_answers';
import { createSlot, type Lifetime } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { deviceHeaders } from '../../core/session/device';
import { ApiError, cancellation } from '../../core/session/transport';
import { createLooseId } from '../../core/values/ids';
import { asNumber, asText, hasKey } from '../../core/values/outside';
import type { DownloadTicket } from './authorisation';
import { missingFileWords, offerThroughLink, redeemTicket } from './browser_save';
import { hostSavesFiles, saveThroughHost } from './host_save';

/** For the resources of a course. The other places hand over their own words. */
const courseWords = {
  ...missingFileWords,
  choosing: '请确认保存文件，下载期间保持 App 打开。',
  fetching: '正在准备带水印的 PDF…',
  offered: '已交给浏览器保存。若未开始下载，可点击「保存文件」。',
  saved: '文件已保存至你选择的位置。',
  /** Stands for all failures of the host. If it is empty, each has a line of its own. */
  failed: '',
};

export type SaveWords = typeof courseWords;

const hostFailures = {
  destination: '系统未能提供保存位置，请重新选择。',
  transfer: '学习资料下载未完成。请查看问题信息，稍后重新申请。',
  save: '系统未能将学习资料写入所选位置。请重新申请并选择可写目录。',
};

/** Shows how a save goes. The link is for browsers that don't begin to save by themselves. */
export const saveStatusMarkup = (): Markup => html`
  <p data-download-status role="status"></p>
  <a data-save-file hidden>保存文件</a>`;

/** Notes the phase for `downloadProblemInfo`. */
const failedAt = (phase: string, failure: unknown): Error => Object.assign(failure as Error, { phase });

const newSaveId = (): string => `dl${createLooseId().replace(/-/g, '').slice(0, 24)}`;

/**
 * `place` holds the `saveStatusMarkup`, or only its status line. The lifetime also ends a save that is under way, and a
 * link that is still offered.
 */
export const createFileSaver = (place: HTMLElement, lifetime: Lifetime, words: SaveWords = courseWords) => {
  const link = place.querySelector<HTMLAnchorElement>('[data-save-file]') ?? document.createElement('a');
  const offeredFile = createSlot();
  lifetime.add(offeredFile.clear);

  const say = (status: string): void => {
    partOf(place, '[data-download-status]').textContent = status;
  };

  const saveInHost = async (ticket: DownloadTicket, waiting: Lifetime): Promise<string> => {
    say(words.choosing);
    const report = await saveThroughHost({ ...ticket, id: newSaveId(), headers: deviceHeaders() }, waiting);
    const [status, phase] = [asText(report.status), asText(report.phase)];
    if (status === 'saved') return words.saved;
    if (status === 'cancelled') return '已取消保存。';
    const reason = hasKey(hostFailures, phase) ? hostFailures[phase] : '保存未完成。授权可能已使用，请重新申请。';
    const facts = { code: asText(report.code), status: asNumber(report.httpStatus) };
    throw failedAt(phase, new ApiError(words.failed || reason, facts));
  };

  const saveInBrowser = async (ticket: DownloadTicket): Promise<string> => {
    const sameOwner = rememberOwner();
    say(ticket.kind === 'document' ? words.fetching : '正在准备文件…');
    const asker = { headers: deviceHeaders(), signal: lifetime.signal };
    const file = await redeemTicket(ticket, asker, words).catch((failure: unknown) => {
      throw failedAt('transfer', failure);
    });
    if (lifetime.ended || !sameOwner()) throw cancellation();
    link.hidden = false;
    offeredFile.hold(offerThroughLink(link, file, ticket.fileName));
    return typeof file === 'string' ? '已取得授权，请点击「保存文件」，链接有效期为 5 分钟。' : words.offered;
  };

  return {
    say,
    /** Takes back the file that the link still offers. */
    forget: (): void => {
      offeredFile.clear();
      link.hidden = true;
    },
    /** Resolves with what to tell the learner at the end. A host's report is awaited for as long as `waiting` lasts. */
    save: (ticket: DownloadTicket, waiting = lifetime): Promise<string> =>
      hostSavesFiles() ? saveInHost(ticket, waiting) : saveInBrowser(ticket),
  };
};
