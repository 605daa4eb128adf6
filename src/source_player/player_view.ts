// The player's screen, put together from its parts, or a card with the reason why there is none.

import { fullCourseTitle } from '../catalogue/cards/course_title';
import type { Course } from '../catalogue/course';
import { courseMediaIssue, type MediaIssue } from '../catalogue/media_issues';
import { unlessAwaited } from '../core/learning/courses';
import { isChildLesson } from '../core/learning/study_steps';
import { html, type Markup, type MarkupValue } from '../core/markup';
import { playableMode, type SourcePlayerTools } from './player_record';
import { dockView } from './screen/dock';
import { fullscreenBar } from './screen/fullscreen';
import { completionNote } from './screen/completion_note';
import { headingView, noticeView, type WayBack } from './screen/heading';
import { miniBar } from './screen/mini_player';
import { pictureView } from './screen/picture';
import { settingsView } from './screen/settings';
import { panelOf } from './screen/study_modes';
import { transcriptView } from './screen/transcript';
import { shadowPanelView } from './speaking/shadow_panel';
import { wordsPanelView } from './words/words_panel';

/**
 * Decides which of three screens a course gets, as markup only; nothing is mounted or played here.
 * No course gives the missing card, an issue that blocks playback gives a card with its reason,
 * and everything else gives the full player. The requested mode is checked once, and the
 * navigation, the active panel and the section's attributes all follow that result. Parts that
 * belong to a tool are left out when the tool is absent.
 */
interface ViewOptions extends WayBack {
  mode?: string;
  tools?: SourcePlayerTools;
  /** Stands between the picture and the text. */
  playlist?: Markup;
}

const missingCard = (): Markup => html`
  <article class="v3-card v3-empty">
    <h1>${unlessAwaited('内容暂不可用')}</h1>
    <button type="button" class="v3-secondary" data-route="library">返回发现</button>
  </article>`;

const blockedCard = (course: Course, issue: MediaIssue): Markup => html`
  <article class="v3-card v3-empty" role="status">
    <h1>${issue.title}</h1>
    <p>${fullCourseTitle(course)}</p>
    <p>${issue.message}</p>
    <button type="button" class="v3-secondary" data-route="library">选择其他节目</button>
  </article>`;

/**
 * Without a practice address the `&&` hands back the empty value itself instead of markup, hence
 * the wider return type.
 */
const challengeCard = ({ id, challenge }: Course): MarkupValue =>
  challenge?.publicPracticeUrl &&
  html`
    <article class="v3-card">
      <div>
        <h2>本集互动练习</h2>
        <p>听完原声，继续本集互动练习。</p>
      </div>
      <button type="button" class="v3-secondary" data-route="challenge" data-course="${id}">开始练习 →</button>
    </article>`;

/**
 * The checks run from the strictest down, because the later ones read fields of the course.
 * Options may be left out: the mode is then undefined and is settled by `playableMode`.
 */
export const sourcePlayerView = (course: Course | undefined, options: ViewOptions = {}): Markup => {
  if (!course) return missingCard();
  // `||` rather than `??`, so an empty `sourceId` falls back to the course's own id as well.
  const issue = courseMediaIssue(course.sourceSystem, course.sourceId || course.id);
  // An issue that does not block playback falls through, and its message then stands as a notice
  // above the player.
  if (issue?.blockPlayback) return blockedCard(course, issue);

  const { tools, playlist } = options;
  // Without the study tools a request for "listen" becomes "watch" here, so the markup never names
  // a mode whose panel is not drawn.
  const mode = playableMode({ course, tools }, options.mode);
  // The study section starts `hidden` and the waiting line stands beside it, so this markup alone
  // shows no picture or transcript yet.
  return html`
    <section class="v3-source-player" data-source-player data-course-id="${course.id}" data-study-mode="${mode}"
      data-active-panel="${panelOf(mode)}" data-child-lesson="${String(isChildLesson(course))}">
      ${headingView(course, options)}
      ${tools?.study?.navigation(course, mode)}
      ${issue && html`<p class="v3-media-quality-notice" role="status">${issue.message}</p>`}
      ${noticeView()}
      <section class="v3-source-study v3-paper" data-source-study hidden>
        ${fullscreenBar()}
        <div class="v3-player-stage" data-mini-player>${miniBar(course)}${pictureView(course)}${settingsView()}</div>
        ${dockView()}
        ${playlist}
        <div class="v3-player-study-pane">
          ${completionNote(course, '')}
          ${transcriptView(tools)}
          ${tools?.speaking && shadowPanelView(tools.speaking)}
          ${wordsPanelView(tools)}
          ${tools?.study?.panels()}
        </div>
      </section>
      <div class="v3-player-waiting" aria-hidden="true"><p>正在连接…</p></div>
      ${challengeCard(course)}
    </section>`;
};
