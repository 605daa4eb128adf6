// The box in "账号与安全" that says whether the courses of both content sources can still be opened.

import { partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import type { JsonRecord } from '../../core/values/outside';
import type { ContentSource } from '../../core/session/account_session';
import { failureStatus } from '../../core/session/transport';

export type SourceSession = (source: ContentSource) => Promise<JsonRecord>;

/**
 * `missing` covers a refusal with status 401 and also a successful reply whose `connected` is
 * anything but true.
 */
type Access = 'connected' | 'missing' | 'unavailable';

/** When both are missing, the first is offered for restoring. */
const SOURCE_ORDER = ['kids', 'learn'] as const;

/**
 * The first markup and every repeated check show the same line, so the box does not change its
 * text when the first check starts.
 */
const CHECKING = '正在检查课程访问…';

const accessTexts: Record<Access, string> = {
  connected: '课程访问正常，可在当前账号继续学习。',
  missing: '部分课程需要恢复访问，当前账号和学习记录保持不变。',
  unavailable: '暂时无法检查课程访问，请稍后重试。',
};

/**
 * Both buttons start hidden, since which of them is useful is known only after the check.
 */
export const accessBox = (): Markup => html`
  <div class="v3-access">
    <p role="status" data-access-status>${CHECKING}</p>
    <button type="button" data-account-connect hidden>恢复课程访问</button>
    <button type="button" data-personal-check-courses hidden>重新检查</button>
  </div>`;

/** Only a refusal says that access is gone; any other failure says nothing about it. */
const accessOf = (session: Promise<JsonRecord>): Promise<Access> =>
  session.then(
    ({ connected }) => (connected === true ? 'connected' : 'missing'),
    (failure: unknown) => (failureStatus(failure) === 401 ? 'missing' : 'unavailable'),
  );

export const mountCourseAccess = (box: HTMLElement, sourceSession: SourceSession): Dispose => {
  const lifetime = createLifetime();
  const status = partOf(box, '[data-access-status]');
  const connectButton = partOf(box, '[data-account-connect]');
  const checkButton = partOf(box, '[data-personal-check-courses]');
  // Blocks a second check while one is under way, so two sets of answers cannot overwrite each
  // other.
  let checking = false;

  const checkAccess = async () => {
    if (checking) return;
    checking = true;
    status.textContent = CHECKING;
    // `accessOf` turns a rejected session into a value, so one failing source neither hides the
    // other's answer nor leaves `checking` set. The results keep the order of `SOURCE_ORDER`.
    const found = await Promise.all(SOURCE_ORDER.map((source) => accessOf(sourceSession(source))));
    checking = false;
    // The answers may come after the page was left; from then on the box is not touched.
    if (lifetime.ended) return;

    // Without a missing source `indexOf` gives -1 and the lookup undefined. For ['unavailable',
    // 'missing'] it gives 'learn': the text for missing access wins, and both buttons are shown.
    const missing = SOURCE_ORDER[found.indexOf('missing')];
    const unavailable = found.includes('unavailable');
    status.textContent = missing ? accessTexts.missing : accessTexts[unavailable ? 'unavailable' : 'connected'];
    connectButton.hidden = !missing;
    // The button carries the source to restore, or an empty text while it is hidden.
    connectButton.dataset.accountConnect = missing ?? '';
    checkButton.hidden = !unavailable;
  };

  // The first check starts at once, so mounting the box already sends one request per source.
  lifetime.listen(checkButton, 'click', () => void checkAccess());
  void checkAccess();
  return lifetime.end;
};
