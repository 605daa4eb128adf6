// A magazine issue as a film: the source player with the magazine's transport, a download bar and, on the web client,
// the issue's text below it.

import type { Course } from '../../catalogue/course';
import { mountMagazineDetail, type IssuePageOptions } from '../../catalogue/magazine/issue_page';
import { magazineView, missingIssue } from '../../catalogue/magazine/issue_view';
import { issuePath, readIssueFacts, webPlayer, type IssueFacts } from '../../catalogue/magazine/issues';
import { partOf } from '../../core/elements';
import { createLifetime, type Dispose, type Lifetime } from '../../core/lifetime';
import { elementFrom, html, setMarkup } from '../../core/markup';
import { brokenReply } from '../../core/session/transport';
import { mountSourcePlayer } from '../mount_player';
import type { SourcePlayerOptions } from '../player_record';
import { sourcePlayerView } from '../player_view';
import { magazineDownloads } from './download_bar';
import { magazineMediaRequest } from './transport';

interface MagazinePlayerOptions extends IssuePageOptions {
  onLogin: () => void;
  /** Options for the source player. */
  player: Omit<SourcePlayerOptions, 'course' | 'onLogin'>;
}

/**
 * Gives the issue the shape of a course, so that the source player can show it. The duration turns
 * from seconds into minutes: 1,500 seconds become 25.
 */
const issueCourse = ({ id, title, durationSeconds }: IssueFacts): Course => ({
  id: `bcn-magazine-${id}`,
  sourceId: id,
  sourceSystem: 'magazine',
  channel: '今日外刊',
  category: '今日外刊',
  title,
  titleZh: title,
  durationMinutes: durationSeconds / 60,
  status: 'published',
});

/** The film and the narrator silence each other. */
const addIssueText = (player: HTMLElement, film: HTMLMediaElement, options: IssuePageOptions, lifetime: Lifetime) => {
  const text = elementFrom(html`
    <details class="bcn-issue-text v3-fold-line"><summary>双语原文、朗读与练习</summary>${magazineView()}</details>`);
  player.after(text);
  // The download bar already offers the files, so the issue text leaves out its own download.
  const dispose = mountMagazineDetail(text, { ...options, showDownload: false });
  if (dispose) lifetime.add(dispose);
  // Media events such as `play` do not bubble. Only a capturing listener on an ancestor hears
  // them.
  lifetime.listen(text, 'play', () => film.pause(), { capture: true });
  lifetime.listen(player, 'play', () => text.querySelector('audio')?.pause(), { capture: true });
};

/**
 * Returns the dispose function at once, while the issue still loads. Ending the lifetime stops the
 * player, the bar and the issue text together.
 */
export const mountMagazinePlayer = (root: ParentNode, options: MagazinePlayerOptions): Dispose => {
  const { id, request, onLogin } = options;
  const host = partOf(root, '[data-magazine-detail]');
  const lifetime = createLifetime();

  const load = async () => {
    const reply = await request(issuePath(id));
    const issue = readIssueFacts(reply.issue);
    // A reply without readable facts, for another issue or without a title ends in the message at
    // the bottom, before the host is touched.
    if (issue?.id !== id || !issue.title) throw brokenReply();
    // The caller may have disposed of the page during the request. Nothing may be mounted into the
    // host after that.
    if (lifetime.ended) return;

    const course = issueCourse(issue);
    // The styles of the issue page would also apply to the player.
    host.classList.remove('bcn-issue');
    setMarkup(host, sourcePlayerView(course, { tools: options.player.tools }));
    const element = partOf(host, '[data-source-player]');
    // The bar has to be in place before the player mounts, because `onSession` reveals it. Until a
    // session is reported, the learner sees no download buttons.
    const downloads = magazineDownloads(id, lifetime);
    element.dataset.magazinePlayer = '185';
    partOf(element, '.v3-player-heading').after(downloads);
    const onSession = () => (downloads.hidden = false);
    const player = mountSourcePlayer(element, {
      ...options.player,
      course,
      onLogin,
      onSession,
      requestMedia: magazineMediaRequest(id),
    });
    lifetime.add(() => void player());
    host.closest('.v3-shell')?.classList.add('has-magazine-player');
    // The issue text gets the reply that is already here as its answer, so the issue is not
    // requested a second time.
    if (webPlayer())
      addIssueText(element, player.media, { ...options, request: () => Promise.resolve(reply) }, lifetime);
  };

  // After a disposal the host may belong to another page, so it is left alone. Otherwise the
  // lifetime ends first, which takes down whatever was mounted halfway, and then the message
  // replaces the markup.
  load().catch(() => {
    if (lifetime.ended) return;
    lifetime.end();
    setMarkup(host, missingIssue('外刊暂时无法加载，请返回后重试。'));
  });
  return lifetime.end;
};
