// The heading above the picture with its help box, and the notices that say why the episode does not play.

import { answerClicks } from '../../core/clicks';
import { closeWhenLeft } from '../../core/controls';
import { bothCourseTitles, courseCardTitle, fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { originalContentUrl } from '../../catalogue/media_address';
import { partOf } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import { failureMessage } from '../../core/session/transport';
import { playerIcon } from '../../core/shell/control_icons';
import { showToast } from '../../core/shell/toast';
import { AWAITING_LINE } from '../../player/line_return';
import type { Player } from '../player_record';
import type { EpisodeAccess } from '../session/episode_access';
import { wordReturnButton } from '../words/word_practice';

/** The screen to return to, if that is not the episode's overview. */
export interface WayBack {
  /**
   * Matters only when `returnToTranscript` is not set, as `backButton` tests the transcript first.
   * A magazine course heeds neither flag.
   */
  returnToPlan?: boolean;
  returnToTranscript?: boolean;
}

/**
 * The order of the tests decides where the button leads. A magazine course goes back to its list
 * whatever the way back says, then the transcript comes before the plan, and the episode's
 * overview is left for the rest. With both flags set, the route is 'transcript'.
 */
const backButton = ({ id, sourceSystem }: Course, { returnToPlan, returnToTranscript }: WayBack): Markup => {
  // Only routes that concern one episode pass `course`. For 'magazines' and 'my-plan' it is
  // undefined, and `data-course` is left out.
  const button = (route: string, label: string, course?: string) => html`
    <button type="button" data-route="${route}" ${course && html`data-course="${course}"`} aria-label="${label}">
      ${playerIcon('back')}
    </button>`;
  if (sourceSystem === 'magazine') return button('magazines', '返回今日外刊');
  if (returnToTranscript) return button('transcript', '返回文稿精读', id);
  return returnToPlan ? button('my-plan', '返回学习计划') : button('content', '返回本期学习', id);
};

/**
 * The status line and the account row are placeholders that `mountHeading` fills by their data
 * attributes, so renaming one here breaks the lookup there. The line says that it is connecting
 * until the first status arrives.
 */
const helpBox = (course: Course): Markup => {
  const original = originalContentUrl(course);
  return html`
    <details>
      <summary>帮助</summary>
      <div>
        <p>${bothCourseTitles(course)}</p>
        <p data-source-status role="status" aria-live="polite">正在连接…</p>
        <div data-source-identity hidden>
          <span data-source-account></span>
          <button type="button" data-source-disconnect ${course.sourceSystem === 'magazine' && 'hidden'}>断开连接</button>
        </div>
        ${original && html`<a href="${original}" target="_blank" rel="noopener noreferrer">原站播放 ↗</a>`}
      </div>
    </details>`;
};

export const headingView = (course: Course, wayBack: WayBack): Markup => html`
  <header class="v3-player-heading">
    ${backButton(course, wayBack)}
    <div>
      <small>${course.channel}</small>
      <h1 title="${fullCourseTitle(course)}">${courseCardTitle(course)}</h1>
    </div>
    ${wordReturnButton()}
    <button type="button" class="v3-player-home" data-route="home">首页</button>
    ${helpBox(course)}
  </header>`;

/**
 * Every part starts hidden, so no notice appears before a signal asks for one. The outer box has
 * no state of its own: `syncNotice` works it out from the three parts inside.
 */
export const noticeView = (): Markup => html`
  <div class="v3-player-notice" hidden>
    <div data-source-login hidden>
      <p>登录后验证本期观看权限。</p>
      <button type="button" class="v3-primary" data-source-unified-login>登录 / 注册</button>
    </div>
    <p data-source-error role="alert" hidden></p>
    <button type="button" class="v3-secondary" data-source-retry hidden>重试播放</button>
  </div>`;

/**
 * Call it once the heading, the notices and the study area stand in `root`, because most parts are
 * looked up here a single time and kept.
 */
export const mountHeading = ({ root, options, state, signals, lifetime }: Player, access: EpisodeAccess): void => {
  const statusLine = partOf(root, '[data-source-status]');
  const study = partOf(root, '[data-source-study]');
  const notices = partOf(root, '.v3-player-notice');
  const signIn = partOf(notices, '[data-source-login]');
  const errorLine = partOf(notices, '[data-source-error]');
  const retryButton = partOf(notices, '[data-source-retry]');

  // Run this after each change to one of the three parts. The box is hidden only when all three
  // are: with the login shown and the other two hidden, it is visible. It announces a layout
  // change each time, since a notice that comes or goes can move what is around it.
  const syncNotice = () => {
    notices.hidden = signIn.hidden && errorLine.hidden && retryButton.hidden;
    notices.classList.toggle('stands-alone', study.hasAttribute('hidden'));
    signals.layoutChanged.announce();
  };

  // The help box gets every text, the notice only errors. An ordinary status therefore also ends
  // an earlier error, by clearing its line and taking the retry button away.
  const status = (text: string, isError = false) => {
    statusLine.textContent = text;
    statusLine.setAttribute('role', isError ? 'alert' : 'status');
    errorLine.textContent = isError ? text : '';
    errorLine.hidden = !isError;
    // An error leaves the button as it is. That lets the `failed` listener offer a retry, while a
    // complaint adds none of its own.
    if (!isError) retryButton.hidden = true;
    syncNotice();
  };

  // There are three stages. Without a session the login shows, with a session but no authorization
  // the account row shows and the study area stays hidden, and with both the study area opens.
  const showSession = () => {
    const { session, authorization } = state;
    signIn.hidden = session !== undefined;
    partOf(root, '[data-source-identity]').hidden = !session;
    // `||` covers a missing hint and an empty one alike. Without a session the text is still
    // written, but the line above has just hidden its row.
    partOf(root, '[data-source-account]').textContent = `原站账号 ${session?.phoneHint || '已连接'}`;
    study.hidden = !authorization;
    syncNotice();
  };

  signals.status.listen(status);
  signals.complaint.listen((text) => status(text, true));
  signals.failed.listen((failure) => {
    // While a line is awaited, that message wins over whatever the failure itself would say.
    const message = state.awaitsLine ? AWAITING_LINE : failureMessage(failure, '暂时无法播放，请重试');
    // Shown before `status` runs, so that the `syncNotice` in there sees all three parts in their
    // final state.
    retryButton.hidden = false;
    status(message, true);
    // The small player has no room for a notice.
    if (state.floating) showToast(message);
  });
  // Nothing calls `showSession` at mounting, so login, account and study area keep the state of
  // their markup until access first changes.
  signals.accessChanged.listen(showSession);

  answerClicks(root, lifetime, {
    '[data-source-retry]': () => void access.retry(),
    '[data-source-disconnect]': () => void access.disconnect(),
    '[data-source-unified-login]': () => options.onLogin(state.mode),
  });
  closeWhenLeft(partOf(root, '.v3-player-heading details'), lifetime);
};
