// An episode's practice game: a page of the learning server, shown in a frame and watched until it is ready.

import { fullCourseTitle } from '../catalogue/cards/course_title';
import type { Course } from '../catalogue/course';
import { catControlIcon, catControlsEnabled } from '../core/shell/control_icons';
import { catalogCourse } from '../core/learning/courses';
import { partOf } from '../core/elements';
import { v3Frame } from '../core/shell/frame';
import { after, createLifetime, createSlot, type Dispose } from '../core/lifetime';
import { html, type Markup } from '../core/markup';
import { parseAddress } from '../core/values/outside';
import { state } from '../core/state';
import { v3ThemePicker } from '../core/shell/theme_views';

/**
 * Draws the practice page of an episode and follows the game in its frame. `v3Challenge` writes a
 * frame only for an address that `gameAddress` accepts; `mountGameHost` then finds the frame, the
 * status line and the retry button in that markup by their data attributes. After each load and
 * each change in the framed page, `readGamePage` judges it as loading, ready or failed, or finds a
 * course to hand over to. Loading that lasts 15 seconds becomes a failure.
 */
const TITLE = '本集互动练习';
const GAME_PATH = '/game-experience/';
const READY_WITHIN = 15_000;

const statusLines = {
  loading: '正在加载本集练习…',
  ready: '',
  failed: '练习未能加载，请重试。若仍无法打开，请联系客服；学习记录不会被删除。',
};

type GameStatus = keyof typeof statusLines;

/** The frame may use the microphone, so it only shows games of our own server, whatever the catalogue says. */
const gameAddress = (course: Course): string | undefined => {
  // The check is made on the parsed address, so a path such as `/game-experience/../x` counts as
  // `/x` and is refused. A relative address is resolved against the current page.
  const url = parseAddress(course.challenge?.publicPracticeUrl ?? '', location.href);
  return url?.origin === location.origin && url.pathname.startsWith(GAME_PATH) ? url.href : undefined;
};

const noGameCard = (): Markup => html`
  <section class="v3-empty">
    <h1>本集暂无已开放练习</h1>
    <p>原记录保留，可继续浏览其他内容。</p>
    <button type="button" class="v3-secondary" data-route="library">返回发现</button>
  </section>`;

export const v3Challenge = (): Markup => {
  const course = catalogCourse(state.currentId);
  const address = course && gameAddress(course);
  // An unknown course and a refused address end in the same card, which has no frame.
  if (!address) return v3Frame(TITLE, noGameCard());
  return html`
    <main class="v3-challenge-shell">
      <header class="v3-challenge-header">
        <button type="button" class="v3-cat-control" data-route="content" data-course="${course.id}"
          aria-label="返回本期">${catControlsEnabled() ? catControlIcon('back') : '‹'}</button>
        <h1>${TITLE}</h1>
        ${v3ThemePicker()}
        <span>自由练习</span>
      </header>
      <p class="v3-challenge-notice">本轮不保存进度、积分或 XP</p>
      <p class="v3-challenge-notice" data-game-status role="status">${statusLines.loading}</p>
      <button type="button" class="v3-secondary" data-game-retry hidden>重新加载练习</button>
      <iframe class="v3-game-frame" data-v3-game title="${fullCourseTitle(course)} · ${TITLE}" src="${address}"
        allow="microphone; fullscreen"></iframe>
    </main>`;
};

/** A game leads to a course by going to the app's own address. */
const readGamePage = (frame: HTMLIFrameElement): GameStatus | { courseId: string } => {
  // The page cannot be read if it is of another origin, or the browser's error page.
  const page = frame.contentDocument;
  if (!page) return 'failed';
  // This is the address of the document now in the frame, which differs from `src` once the game
  // has navigated.
  const { pathname, searchParams } = new URL(page.URL);
  const contentId = searchParams.get('contentId');
  // `/?contentId=42` gives `kids-42`. This has to come before the path check, which would take the
  // address `/` for a page that is still loading.
  if (pathname === '/' && contentId) return { courseId: `kids-${contentId}` };
  // The blank page that a frame starts with ends here, since the path of `about:blank` is `blank`.
  if (!pathname.startsWith(GAME_PATH) || !page.body) return 'loading';
  if (page.querySelector('#app button, #root button')) return 'ready';
  // A container without a button is a game that is still drawing. A page without the container is
  // no game, such as an error text sent under the game's path.
  return page.querySelector('#app, #root') ? 'loading' : 'failed';
};

export const mountGameHost = (root: HTMLElement, { onCourse }: { onCourse: (id: string) => void }): Dispose => {
  const lifetime = createLifetime();
  const frame = root.querySelector<HTMLIFrameElement>('[data-v3-game]');
  // The card without a game has nothing to watch, but the caller still gets a disposer.
  if (!frame) return lifetime.end;
  const statusLine = partOf(root, '[data-game-status]');
  const retry = partOf(root, '[data-game-retry]');
  const timeout = createSlot();
  const observer = new MutationObserver(() => inspect());

  const stopWatching = () => {
    timeout.clear();
    observer.disconnect();
  };

  // Each status first ends the running limit and the observer, so after `ready` or `failed`
  // changes in the page are ignored until the next load. Only `loading` starts a new limit.
  const show = (status: GameStatus) => {
    stopWatching();
    statusLine.textContent = statusLines[status];
    statusLine.hidden = status === 'ready';
    retry.hidden = status !== 'failed';
    frame.hidden = status === 'failed';
    frame.setAttribute('aria-busy', String(status === 'loading'));
    if (status === 'loading') timeout.hold(after(READY_WITHIN, () => show('failed')));
  };

  const inspect = () => {
    const found = readGamePage(frame);
    if (typeof found === 'object') {
      // Watching ends before the hand-over, so neither a later change in the page nor the time
      // limit can act on this game again.
      stopWatching();
      onCourse(found.courseId);
    } else if (found !== 'loading') {
      show(found);
    }
  };

  const watchPage = () => {
    // Each load brings a new document, so the observer has to move from the old body to the new
    // one.
    observer.disconnect();
    const body = frame.contentDocument?.body;
    if (body) observer.observe(body, { childList: true, subtree: true });
    inspect();
  };

  lifetime.add(stopWatching);
  lifetime.listen(frame, 'load', watchPage);
  lifetime.listen(frame, 'error', () => show('failed'));
  lifetime.listen(retry, 'click', () => {
    // Comes before the reload, so that the old page is no longer observed. Setting `src` to its
    // own value makes the frame load again.
    show('loading');
    frame.setAttribute('src', frame.src);
  });
  show('loading');
  // Has to follow `show`, which disconnects the observer. It also covers a page that had loaded
  // before the listeners were added.
  watchPage();
  return lifetime.end;
};
