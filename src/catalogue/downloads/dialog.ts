// The dialog that lists what the account may download of a course, and saves one file at a time.

import { answerClicks, onFirstTap, type Command, type Commands } from '../../core/clicks';
import { disableControls } from '../../core/controls';
import { partOf } from '../../core/elements';
import { rememberOwner } from '../../core/late_answers';
import { catalogCourse, courseById } from '../../core/learning/courses';
import { createSlot } from '../../core/lifetime';
import { html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { asRecord } from '../../core/values/outside';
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
  type DownloadResource,
} from './authorisation';
import { createFileSaver, saveStatusMarkup } from './save_file';

/**
 * In milliseconds. This is how long a dialog may outlast a change of account while no request is
 * finishing.
 */
const OWNER_CHECK_EVERY = 500;

/**
 * Holds the end of the dialog that is open, so that opening another one ends it first, together
 * with its requests.
 */
const openDialog = createSlot();

const dialogMarkup = (): Markup => html`
  <dialog class="v3-profile-sheet v4-download" aria-labelledby="download-title">
    <div class="v3-sheet-body">
      <h2 id="download-title">授权下载</h2>
      <p>文件仅限本人学习，请保留水印。</p>
      <div data-download-resources></div>
      <footer class="v3-sheet-foot">
        ${saveStatusMarkup()}
        <details class="v3-fold" hidden><summary>查看问题信息（可截图反馈）</summary><pre></pre></details>
        <button type="button" class="v3-secondary" data-download-close>关闭</button>
      </footer>
    </div>
  </dialog>`;

/**
 * Each button holds its row's place in the list, which the click handler looks up in `resources`.
 * The two must therefore be replaced together.
 */
const resourceList = (resources: readonly DownloadResource[]): MarkupValue =>
  resources.length === 0
    ? '当前账号在此课程暂无可下载资源；在线播放与阅读不受影响。'
    : resources.map(
        ({ label }, place) =>
          html`<button type="button" data-download-resource="${place}">申请下载 · ${label}</button>`,
      );

const buildTag = (): string =>
  window.__qlwPackagedFrontend ?? document.querySelector<HTMLMetaElement>('meta[name="qlw-ui-version"]')?.content ?? '';

/**
 * Opens the dialog and lists the resources; a press then requests a ticket and hands it to the
 * saver. Closing ends `lifetime`, whose signal goes with each request. Courses from other sources
 * are passed over without a message.
 */
const openResourceDownloads = (course: Course): void => {
  if (course.sourceSystem !== 'learn') return;
  openDialog.clear();
  // Taken before the first request, so that later checks compare with the account that opened the
  // dialog.
  const sameOwner = rememberOwner();
  const { dialog, lifetime } = openAppDialog(dialogMarkup());
  openDialog.hold(lifetime.end);
  const list = partOf(dialog, '[data-download-resources]');
  const diagnostics = partOf<HTMLDetailsElement>(dialog, 'details');
  const { say, forget, save } = createFileSaver(dialog, lifetime);
  let resources: DownloadResource[] = [];

  /** Closes the dialog if its owner has left, so that nothing more is shown or saved in it. */
  const isOpen = () => {
    if (!sameOwner()) lifetime.end();
    return !lifetime.ended;
  };
  // Built anew for each request, so that it carries the device headers of that moment.
  const asker = (): Asker => ({ headers: deviceHeaders(), signal: lifetime.signal });

  const forgetOutcome = () => {
    forget();
    diagnostics.hidden = true;
    diagnostics.open = false;
  };

  // Shows the message for the learner and, in a closed fold, the record for support.
  // `forgetOutcome` hides that again before the next attempt.
  const showProblem = (status: string, failure: unknown, phase: unknown) => {
    say(status);
    diagnostics.hidden = false;
    partOf(diagnostics, 'pre').textContent = JSON.stringify(
      downloadProblemInfo(course, failure, phase, buildTag()),
      null,
      2,
    );
  };

  const download = async (resource: DownloadResource) => {
    forgetOutcome();
    // The whole list is disabled, not just the pressed button, which keeps downloads to one at a
    // time.
    const enable = disableControls(list);
    say('正在向服务端申请下载授权…');
    try {
      const ticket = await requestDownloadTicket(course, resource, asker());
      // The account may have changed while the ticket was on its way. Nothing may be saved then,
      // and the list can stay disabled because the dialog has ended.
      if (!isOpen()) return;
      const outcome = await save(ticket);
      if (isOpen()) say(outcome);
    } catch (failure) {
      // A failure that carries a phase keeps it; one without is put down to the ticket request.
      const { phase = 'ticket' } = asRecord(failure);
      if (isOpen()) showProblem(failureMessage(failure, '下载未完成，请重试。'), failure, phase);
    }
    enable();
  };

  // Serves both the first listing and the retry button, so it clears the last outcome before it
  // asks.
  const listResources = async () => {
    forgetOutcome();
    list.textContent = '正在获取当前账号可下载的资源…';
    say('');
    try {
      // If this throws, the list is replaced by the retry button, and `resources` keeps its old
      // value with no row left to point at it.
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
    // Each request uses up a download, so the second tap of a double tap on "重试" must not hit a file.
    '[data-download-resource]': onFirstTap(({ dataset }) => download(resources[Number(dataset.downloadResource)]!)),
    '[data-download-retry]': listResources,
    '[data-download-close]': lifetime.end,
  });
  // Closes the dialog after a change of account even if the learner touches nothing.
  lifetime.every(OWNER_CHECK_EVERY, isOpen);
  void listResources();
};

/** Only the catalogue knows a course's source, but the download service uses the course's id in the legacy list. */
const courseToDownload = (id: string): Course | undefined => {
  const listed = catalogCourse(id);
  // The open course stands in only for an id that the catalogue does not know. For a listed course
  // without a legacy entry it could be a different course, so the listed one is used alone.
  const legacy = courseById(listed?.sourceId ?? id) ?? (listed ? undefined : currentCourse());
  // The catalogue's members win over the legacy ones, except `id`, which is set last so that it
  // stays the legacy id.
  return legacy ? { ...legacy, ...listed, id: legacy.id } : listed;
};

const openForControl: Command = ({ dataset }) => {
  // A control without a course of its own, or with an empty one, means the current course.
  const course = courseToDownload(dataset.course || state.currentId);
  if (course) openResourceDownloads(course);
};

export const downloadCommands: Commands = { downloadCourse: openForControl, memberDownloads: openForControl };
