// The dialog that lists what the account may download of a course, and saves one file at a time.

import { answerClicks, onFirstTap, type Command, type Commands } from '../../core/clicks';
import { disableControls } from '../../core/controls';
import { partOf } from '../../core/elements';
import { rememberOwner } from '../../core/late_answers';
import { catalogCourse, courseById } from '../../core/learning/courses';
import { createSlot } from '../../core/lifetime';
import { html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { asText, hasKey, type JsonRecord } from '../../core/values/outside';
import { deviceHeaders } from '../../core/session/device';
import { failureMessage } from '../../core/session/transport';
import { openAppDialog } from '../../core/shell/dialogs';
import { state } from '../../core/state';
import type { Course } from '../course';
import { currentCourse } from '../legacy_library';
import {
  downloadProblemInfo,
  requestDownloadResources,
  requestDownloadTicket,
  type Asker,
  type DownloadPhase,
  type DownloadResource,
  type DownloadTicket,
} from './authorisation';
import { offerThroughLink, redeemTicket } from './browser_save';
import { hostSavesFiles, saveThroughHost } from './host_save';

const OWNER_CHECK_EVERY = 500;

const hostEndings = { saved: '文件已保存至你选择的位置。', cancelled: '已取消保存。' };

const hostFailures = {
  destination: '系统未能提供保存位置，请重新选择。',
  transfer: '学习资料下载未完成。请查看问题信息，稍后重新申请。',
  save: '系统未能将学习资料写入所选位置。请重新申请并选择可写目录。',
};

const openDialog = createSlot();

const dialogMarkup = (): Markup => html`
  <dialog class="v3-profile-sheet v4-download" aria-labelledby="download-title">
    <div class="v3-sheet-body">
      <h2 id="download-title">授权下载</h2>
      <p>文件仅限本人学习，请保留水印。</p>
      <div data-download-resources></div>
      <footer class="v3-sheet-foot">
        <p data-download-status role="status"></p>
        <div data-save-pdf-row hidden><a data-save-pdf>保存文件</a></div>
        <details class="v3-fold" hidden><summary>查看问题信息（可截图反馈）</summary><pre></pre></details>
        <button type="button" class="v3-secondary" data-download-close>关闭</button>
      </footer>
    </div>
  </dialog>`;

const resourceList = (resources: readonly DownloadResource[]): MarkupValue =>
  resources.length === 0
    ? '当前账号在此课程暂无可下载资源；在线播放与阅读不受影响。'
    : resources.map(
        ({ label }, place) =>
          html`<button type="button" data-download-resource="${place}">申请下载 · ${label}</button>`,
      );

const buildTag = (): string =>
  window.__qlwPackagedFrontend ?? document.querySelector<HTMLMetaElement>('meta[name="qlw-ui-version"]')?.content ?? '';

const newSaveId = (): string => `dl${Date.now()}${Math.random().toString(36).slice(2, 8)}`;

const openResourceDownloads = (course: Course): void => {
  if (course.sourceSystem !== 'learn') return;
  openDialog.clear();
  const sameOwner = rememberOwner();
  const { dialog, lifetime } = openAppDialog(dialogMarkup());
  openDialog.hold(lifetime.end);
  const list = partOf(dialog, '[data-download-resources]');
  const saveRow = partOf(dialog, '[data-save-pdf-row]');
  const diagnostics = partOf<HTMLDetailsElement>(dialog, 'details');
  const offeredFile = createSlot();
  let resources: DownloadResource[] = [];

  /** Closes the dialog when its owner has left, so that nothing more is shown or saved in it. */
  const isOpen = () => {
    if (!sameOwner()) lifetime.end();
    return !lifetime.ended;
  };
  const asker = (): Asker => ({ headers: deviceHeaders(), signal: lifetime.signal });
  const say = (status: string) => (partOf(dialog, '[data-download-status]').textContent = status);

  const forgetOutcome = () => {
    offeredFile.clear();
    saveRow.hidden = diagnostics.hidden = true;
    diagnostics.open = false;
  };

  const showProblem = (status: string, failure: unknown, phase: string) => {
    say(status);
    diagnostics.hidden = false;
    partOf(diagnostics, 'pre').textContent = JSON.stringify(
      downloadProblemInfo(course, failure, phase, buildTag()),
      null,
      2,
    );
  };

  const showHostReport = (report: JsonRecord) => {
    const [status, phase] = [asText(report.status), asText(report.phase)];
    if (hasKey(hostEndings, status)) return say(hostEndings[status]);
    const message = hasKey(hostFailures, phase) ? hostFailures[phase] : '保存未完成。授权可能已使用，请重新申请。';
    return showProblem(message, { code: report.code, status: report.httpStatus }, phase);
  };

  const saveInBrowser = async (ticket: DownloadTicket, by: Asker) => {
    say(ticket.kind === 'document' ? '正在准备带水印的 PDF…' : '正在准备文件…');
    const file = await redeemTicket(ticket, by);
    if (!isOpen()) return;
    saveRow.hidden = false;
    offeredFile.hold(offerThroughLink(partOf(saveRow, 'a'), file, ticket.fileName));
    say(
      typeof file === 'string'
        ? '已取得授权，请点击「保存文件」，链接有效期为 5 分钟。'
        : '已交给浏览器保存。若未开始下载，可点击「保存文件」。',
    );
  };

  const download = async (resource: DownloadResource) => {
    forgetOutcome();
    const enable = disableControls(list);
    say('正在向服务端申请下载授权…');
    let phase: DownloadPhase = 'ticket';
    try {
      const by = asker();
      const ticket = await requestDownloadTicket(course, resource, by);
      if (!isOpen()) return;
      if (hostSavesFiles()) {
        say('请确认保存文件，下载期间保持 App 打开。');
        showHostReport(await saveThroughHost({ ...ticket, id: newSaveId(), headers: by.headers }, lifetime));
      } else {
        phase = 'transfer';
        await saveInBrowser(ticket, by);
      }
    } catch (failure) {
      if (isOpen()) showProblem(failureMessage(failure, '下载未完成，请重试。'), failure, phase);
    }
    enable();
  };

  const listResources = async () => {
    forgetOutcome();
    list.textContent = '正在获取当前账号可下载的资源…';
    say('');
    try {
      resources = await requestDownloadResources(course, asker());
      if (!isOpen()) return;
      setMarkup(list, resourceList(resources));
      say('每次申请都会计入配额；取消或失败可能已使用授权，请确认后再申请。');
    } catch (failure) {
      if (!isOpen()) return;
      setMarkup(
        list,
        html`<p>暂时不能提供下载。</p>
          <button type="button" class="v3-secondary" data-download-retry>重试</button>`,
      );
      showProblem(failureMessage(failure, '获取资源清单失败，请稍后重试。'), failure, 'resources');
    }
  };

  answerClicks(dialog, lifetime, {
    // Each request counts, so the second tap of a double one on "重试" must not meet a file.
    '[data-download-resource]': onFirstTap(({ dataset }) => download(resources[Number(dataset.downloadResource)]!)),
    '[data-download-retry]': listResources,
    '[data-download-close]': lifetime.end,
  });
  lifetime.every(OWNER_CHECK_EVERY, isOpen);
  lifetime.add(offeredFile.clear);
  void listResources();
};

/** Only the catalogue knows a course's source, and the download service knows it by its id in the legacy list. */
const courseToDownload = (id: string): Course | undefined => {
  const listed = catalogCourse(id);
  const legacy = courseById(listed?.sourceId ?? id) ?? (listed ? undefined : currentCourse());
  return legacy ? { ...legacy, ...listed, id: legacy.id } : listed;
};

const openForControl: Command = ({ dataset }) => {
  const course = courseToDownload(dataset.course || state.currentId);
  if (course) openResourceDownloads(course);
};

export const downloadCommands: Commands = { downloadCourse: openForControl, memberDownloads: openForControl };
