// The page of one issue of the magazine: loading it, playing its readings, and saving its handout.

import { answerClicks } from '../../core/clicks';
import { disableControls } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { createLifetime, type Dispose, type Lifetime } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { claimForeground } from '../../core/media/audio_runtime';
import { releaseMediaElement } from '../../core/media/media_elements';
import { brokenReply, failureMessage, failureStatus, isCancelled, type JsonApi } from '../../core/session/transport';
import { isIssueId } from '../discovery/discovery_rules';
import { FORBIDDEN_IN_NAMES, readFreshTicket, TICKET_ADDRESS } from '../downloads/authorisation';
import { createFileSaver, type SaveWords } from '../downloads/save_file';
import { issueMarkup, missingIssue } from './issue_view';
import { issuePath, readIssue, type MagazineIssue } from './issues';

/**
 * The request function is passed in, and authed decides between the controls and the sign-in
 * buttons. The handout is shown unless showDownload is false.
 */
export interface IssuePageOptions {
  id: string;
  authed: boolean;
  request: JsonApi;
  showDownload?: boolean;
  /** When given, it answers the sign-in buttons in place of the click chain. */
  onLogin?: () => void;
}

/**
 * Runs after the issue's markup is in place. A signed-out reader, or an issue without readings,
 * has no audio element, and then there is nothing to connect.
 */
const mountReadings = (page: HTMLElement, id: string, lifetime: Lifetime): void => {
  const audio = page.querySelector('audio');
  if (!audio) return;
  const status = partOf(page, '[data-audio-status]');
  const complain = () => (status.textContent = '朗读暂时无法播放，请检查账号或网络。');

  const play = (button: HTMLElement) => {
    claimForeground();
    for (const other of findAll(page, '[data-narrator]')) other.setAttribute('aria-pressed', String(other === button));
    audio.hidden = false;
    status.textContent = '';
    // The comparison below uses the attribute and not audio.src, since the property returns the
    // full address with its origin and would never equal this path. Each click would then start
    // the reading from the beginning.
    const address = `${issuePath(id)}/${button.dataset.narrator}`;
    // The same narrator goes on where he was, unless the reading has failed and needs a new load.
    if (audio.getAttribute('src') !== address || audio.error) audio.src = address;
    // Browsers reject a pending play when it is paused or given another source. What isCancelled
    // recognises as such is no failure to report, and neither is anything after the page has
    // ended.
    audio.play().catch((failure: unknown) => !lifetime.ended && !isCancelled(failure) && complain());
  };

  answerClicks(page, lifetime, { '[data-narrator]': play });
  lifetime.listen(audio, 'error', complain);
  lifetime.listen(window, 'qlw:media-interrupted', () => audio.pause());
  lifetime.add(() => releaseMediaElement(audio));
};

/**
 * The title is cut to 80 characters before the ending is added, so the name has at most 84 and
 * keeps its ".pdf".
 */
const fileNameOf = ({ title }: MagazineIssue): string =>
  `${title.replace(FORBIDDEN_IN_NAMES, ' ').slice(0, 80) || '今日外刊'}.pdf`;

const UNAVAILABLE = '授权 PDF 暂时不可用，请重新申请。';

const saveWords: SaveWords = {
  choosing: '请在系统面板选择保存位置。',
  fetching: '正在申请下载授权…',
  offered: '已交给浏览器保存 PDF。',
  saved: 'PDF 已保存。',
  failed: 'PDF 保存未完成，请重新申请。',
  refused: UNAVAILABLE,
  wrongType: UNAVAILABLE,
  empty: UNAVAILABLE,
  broken: UNAVAILABLE,
};

/**
 * The section is missing when the issue has no handout or the caller hides it. For a signed-out
 * reader it holds only the sign-in button, so the download handler below has nothing to answer.
 */
const mountHandout = (page: HTMLElement, issue: MagazineIssue, request: JsonApi, lifetime: Lifetime): void => {
  const section = page.querySelector<HTMLElement>('.bcn-issue-pdf');
  if (!section) return;
  const { say, forget, save } = createFileSaver(section, lifetime, saveWords);

  const download = async (): Promise<string> => {
    forget();
    say(saveWords.fetching);
    const reply = await request(TICKET_ADDRESS, issue.download);
    if (lifetime.ended) return '';
    // Both fields come after the spread and so override the reply: the kind is fixed, and the
    // title names the file only if the reply gives no name.
    const named = { ...reply, kind: 'document', fileName: reply.fileName || fileNameOf(issue) };
    return save(readFreshTicket(named));
  };

  answerClicks(section, lifetime, {
    '[data-issue-download]': async () => {
      // The controls are locked during the request, so a second click cannot ask for another
      // ticket. A failure becomes a text in the catch, which lets the same two lines report it and
      // unlock the controls.
      const enable = disableControls(section);
      const outcome = await download().catch((failure: unknown) =>
        failureMessage(failure, 'PDF 暂时不可用，请稍后重试。'),
      );
      if (lifetime.ended) return;
      say(outcome);
      enable();
    },
  });
};

export const mountMagazineDetail = (root: ParentNode, options: IssuePageOptions): Dispose | undefined => {
  const { id, authed, request, showDownload = true, onLogin } = options;
  const page = root.querySelector<HTMLElement>('[data-magazine-detail]');
  if (!page) return undefined;
  const lifetime = createLifetime();

  const load = async () => {
    const issue = readIssue((await request(issuePath(id))).issue);
    // Covers an unreadable issue as well as a reply about another one, so the page never shows an
    // issue under the wrong id.
    if (issue?.id !== id) throw brokenReply();
    if (lifetime.ended) return;
    // The markup goes first, because both mounts look for their elements in it.
    setMarkup(page, issueMarkup(issue, authed, showDownload));
    mountReadings(page, id, lifetime);
    mountHandout(page, issue, request, lifetime);
  };

  const showFailure = (failure: unknown) => {
    const text = failureStatus(failure) === 404 ? '本期外刊尚未发布。' : '外刊暂时无法加载，请返回首页后重试。';
    if (!lifetime.ended) setMarkup(page, missingIssue(text));
  };

  if (onLogin) {
    // Listens on the page and is set up before loading, so it also answers the buttons that the
    // loaded issue brings. Stopping the event keeps handlers further up from following data-route
    // too.
    answerClicks(page, lifetime, {
      '[data-route="login"]': (_button, event) => {
        event.stopPropagation();
        onLogin();
      },
    });
  }
  // An id of the wrong form is turned down before it becomes part of a request path.
  if (isIssueId(id)) load().catch(showFailure);
  else setMarkup(page, missingIssue('本期外刊不存在。'));
  return lifetime.end;
};
