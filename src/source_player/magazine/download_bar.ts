// The bar under the magazine player's heading, which saves the issue's handout or its questions.

import { MAX_TICKET_LIFE } from '../../catalogue/downloads/authorisation';
import { createFileSaver, saveStatusMarkup, type SaveWords } from '../../catalogue/downloads/save_file';
import { issuePath } from '../../catalogue/magazine/issues';
import { answerClicks } from '../../core/clicks';
import { disableControls } from '../../core/controls';
import { partOf } from '../../core/elements';
import { createLifetime, type Lifetime } from '../../core/lifetime';
import { elementFrom, html } from '../../core/markup';
import { failureMessage } from '../../core/session/transport';
import { mediaFolder } from './transport';

/** A little longer than the host may take to begin. */
const LONGEST_SAVE = MAX_TICKET_LIFE + 5000;

/**
 * Also the fallback text when a save rejects.
 */
const FAILED = '下载未完成，请重试。';
const BROKEN = '收到的 PDF 不完整，请重试。';

const saveWords: SaveWords = {
  choosing: '请在系统面板选择保存位置。',
  fetching: '正在获取授权 PDF…',
  offered: '已交给浏览器保存。若未开始，可点击保存链接。',
  saved: '文件已保存。',
  failed: FAILED,
  refused: FAILED,
  wrongType: '收到的文件格式不正确，请重试。',
  empty: BROKEN,
  broken: BROKEN,
};

interface IssueFile {
  button: string;
  path: string;
  fileName: string;
}

/**
 * 'issue-3' gives the file names 第003期-双语讲义.pdf and 第003期-题库与答案.pdf. The order matters, because
 * each button carries its place in this array as `data-issue-file`.
 */
const filesOf = (id: string): IssueFile[] => {
  const issue = `第${id.replace('issue-', '').padStart(3, '0')}期`;
  return [
    { button: '下载本期 PDF', path: `${issuePath(id)}/pdf-download`, fileName: `${issue}-双语讲义.pdf` },
    { button: '下载本期题库', path: `${mediaFolder(id)}/quiz.pdf`, fileName: `${issue}-题库与答案.pdf` },
  ];
};

/** The bar is hidden at first. It works until the lifetime ends. */
export const magazineDownloads = (id: string, lifetime: Lifetime): HTMLElement => {
  const files = filesOf(id);
  const bar = elementFrom(html`
    <nav class="bcn-downloads" aria-label="本期下载" hidden>
      ${files.map(({ button }, place) => html`<button type="button" data-issue-file="${place}">${button}</button>`)}
      ${saveStatusMarkup()}
    </nav>`);
  const { say, forget, save } = createFileSaver(bar, lifetime, saveWords);

  answerClicks(bar, lifetime, {
    '[data-issue-file]': async ({ dataset }) => {
      const { path, fileName } = files[Number(dataset.issueFile)]!;
      // Both buttons stay disabled until this save settles, so one bar never runs two saves at
      // once.
      const enable = disableControls(bar);
      forget();
      partOf(bar, '[data-save-file]').textContent = `保存${fileName.replace('.pdf', '')}`;
      const file = { url: location.origin + path, fileName, kind: 'document' } as const;
      // Each save gets a lifetime of its own inside the bar's. It ends when the bar's lifetime
      // ends, when `LONGEST_SAVE` has passed or when the save has settled, whichever comes first.
      // Ending it by the timer cancels the host's save and leaves the bar usable for another try.
      const waiting = createLifetime();
      const stopWaiting = lifetime.add(waiting.end);
      waiting.after(LONGEST_SAVE, stopWaiting);
      // The ticket expires 5,000 ms before the wait is given up, so a host that starts at the last
      // moment is not cut off.
      const outcome = save({ ...file, expiresAt: Date.now() + MAX_TICKET_LIFE }, waiting);
      // A rejection becomes a message here, so the lines below still run and the buttons come
      // back.
      say(await outcome.catch((failure: unknown) => failureMessage(failure, FAILED)));
      stopWaiting();
      enable();
    },
  });
  return bar;
};
