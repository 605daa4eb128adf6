// The bar under the magazine player's heading, which saves the issue's handout or its questions.

import { MAX_TICKET_LIFE } from '../../catalogue/downloads/authorisation';
import { offerThroughLink, readFile, requestFile } from '../../catalogue/downloads/browser_save';
import { saveThroughHost } from '../../catalogue/downloads/host_save';
import { issuePath, webPlayer } from '../../catalogue/magazine/issues';
import { answerClicks } from '../../core/clicks';
import { disableControls } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { createLifetime, createSlot, type Lifetime } from '../../core/lifetime';
import { elementFrom, html } from '../../core/markup';
import { deviceHeaders } from '../../core/session/device';
import { failureMessage } from '../../core/session/transport';
import { mediaFolder } from './transport';

/** A little longer than the host may take to fetch the file. */
const HOST_TIMEOUT = MAX_TICKET_LIFE + 5000;
const MAX_MESSAGE_LENGTH = 160;
const FAILED = '下载未完成，请重试。';

interface IssueFile {
  button: string;
  path: string;
  /** Without ".pdf". */
  name: string;
}

const filesOf = (id: string): IssueFile[] => {
  const issue = `第${id.replace('issue-', '').padStart(3, '0')}期`;
  return [
    { button: '下载本期 PDF', path: `${issuePath(id)}/pdf-download`, name: `${issue}-双语讲义` },
    { button: '下载本期题库', path: `${mediaFolder(id)}/quiz.pdf`, name: `${issue}-题库与答案` },
  ];
};

const newSaveId = (): string =>
  `dl${Array.from(crypto.getRandomValues(new Uint8Array(12)), (byte) => byte.toString(16).padStart(2, '0')).join('')}`;

const fetchPdf = async (path: string, signal: AbortSignal): Promise<Blob> => {
  const reply = await requestFile(path, { headers: deviceHeaders(), signal }, FAILED, MAX_MESSAGE_LENGTH);
  const file = await readFile(reply, 'document', '收到的文件格式不正确，请重试。');
  if ((await file.slice(0, 5).text()) !== '%PDF-') throw new Error('收到的 PDF 不完整，请重试。');
  return file;
};

/** The bar begins hidden, and works for as long as the lifetime. */
export const magazineDownloads = (id: string, lifetime: Lifetime): HTMLElement => {
  const files = filesOf(id);
  const bar = elementFrom(html`
    <nav class="bcn-downloads" aria-label="本期下载" hidden>
      ${files.map(({ button }) => html`<button type="button">${button}</button>`)}
      <a hidden></a>
      <p role="status"></p>
    </nav>`);
  const link = partOf<HTMLAnchorElement>(bar, 'a');
  const offeredFile = createSlot();
  const say = (status: string) => (partOf(bar, '[role="status"]').textContent = status);

  const saveInBrowser = async ({ path, name }: IssueFile): Promise<string> => {
    offeredFile.clear();
    link.hidden = true;
    say('正在获取授权 PDF…');
    const file = await fetchPdf(path, lifetime.signal);
    if (lifetime.ended) return '';
    Object.assign(link, { hidden: false, textContent: `保存${name}` });
    offeredFile.hold(offerThroughLink(link, file, `${name}.pdf`));
    return '已交给浏览器保存。若未开始，可点击保存链接。';
  };

  const saveInHost = async ({ path, name }: IssueFile): Promise<string> => {
    say('请在系统面板选择保存位置。');
    const waiting = createLifetime();
    const stopWaiting = lifetime.add(waiting.end);
    waiting.after(HOST_TIMEOUT, stopWaiting);
    const file = { kind: 'document', url: location.origin + path, fileName: `${name}.pdf` } as const;
    const save = { ...file, id: newSaveId(), expiresAt: Date.now() + MAX_TICKET_LIFE, headers: deviceHeaders() };
    const { status } = await saveThroughHost(save, waiting).finally(stopWaiting);
    if (status === 'saved') return '文件已保存。';
    return status === 'cancelled' ? '已取消保存。' : FAILED;
  };

  answerClicks(bar, lifetime, {
    button: async (pressed) => {
      const file = files[findAll(bar, 'button').indexOf(pressed)]!;
      const enable = disableControls(bar);
      say(
        await (webPlayer() ? saveInBrowser : saveInHost)(file).catch((failure: unknown) =>
          failureMessage(failure, FAILED),
        ),
      );
      enable();
    },
  });
  lifetime.add(offeredFile.clear);
  return bar;
};
