// The page of all published issues of the magazine.

import { beijingDay } from '../../core/values/beijing_days';
import { answerClicks } from '../../core/clicks';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, setMarkup, type Markup } from '../../core/markup';
import { listOf } from '../../core/values/readers';
import type { JsonApi } from '../../core/session/transport';
import { issueDuration, issueNumber, issuePath, MAGAZINE_PATH, readIssueFacts, type IssueFacts } from './issues';

const loading = (): Markup => html`<p role="status">正在读取已发布外刊…</p>`;

const failed = (): Markup => html`
  <p role="status">外刊暂时无法加载。</p>
  <button type="button" class="v3-secondary" data-magazine-list-retry>重新加载</button>`;

export const magazineListView = (): Markup => html`
  <section data-magazine-list class="bcn-issues">
    <h1>今日外刊</h1>
    <p>按发布日期查看往期</p>
    <div data-magazine-list-body>${loading()}</div>
  </section>`;

/**
 * The dot between date and duration is written only when both are known, so a missing one leaves
 * no stray separator.
 */
const issueRow = ({ id, number, title, durationSeconds, publishedAt }: IssueFacts): Markup => {
  const day = beijingDay(publishedAt);
  const duration = issueDuration(durationSeconds);
  return html`
    <li>
      <a href="#magazine/${id}" data-route="magazine" data-course="${id}">
        <img src="${issuePath(id)}/cover" alt="" width="88" height="88" loading="lazy">
        <span>
          <small>${issueNumber(number)}</small>
          <b>${title}</b>
          <small><time datetime="${day}">${day}</time>${day && duration && ' · '}${duration}</small>
        </span>
        <span aria-hidden="true">›</span>
      </a>
    </li>`;
};

const magazineListRows = (issues: readonly IssueFacts[]): Markup =>
  issues.length > 0
    ? html`<ol>${issues.map(issueRow)}</ol>`
    : html`<p role="status">首期待发布，发布后会在这里显示。</p>`;

/**
 * Needs the markup of magazineListView to be in the root already, and does nothing without it. The
 * caller must run the returned function when the page goes away.
 */
export const mountMagazineList = (root: ParentNode, request: JsonApi): Dispose | undefined => {
  const body = root.querySelector<HTMLElement>('[data-magazine-list-body]');
  if (!body) return undefined;
  const lifetime = createLifetime();

  const load = async () => {
    // A rejected request turns into undefined, so that it ends in the retry view below instead of
    // escaping from load.
    const reply = await request(`${MAGAZINE_PATH}/issues`).catch(() => undefined);
    const issues = listOf(readIssueFacts)(reply?.issues);
    // The reply can arrive after the page was left, and must not be written then. An empty list
    // still counts as an answer and gets the notice about the first issue, not the failure view.
    if (!lifetime.ended) setMarkup(body, issues ? magazineListRows(issues) : failed());
  };

  // The clicks are answered on the body, because the retry button itself comes and goes with each
  // setMarkup.
  answerClicks(body, lifetime, {
    '[data-magazine-list-retry]': () => {
      setMarkup(body, loading());
      return load();
    },
  });
  void load();
  return lifetime.end;
};
