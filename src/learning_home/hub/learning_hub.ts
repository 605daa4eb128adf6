// The tab "学习" of the current interface: a route to choose, a course to go on with, words, and the quieter tools.

import { cardsHaveCome } from '../../accounts/account_syncs';
import { html, type Markup } from '../../core/markup';
import { v3Frame } from '../../core/shell/frame';
import { state } from '../../core/state';
import { v3PlaylistMarkup } from '../../source_player/queue/queue_view';
import { dueCounts } from '../model/home_options';
import { nextEpisodeCard } from '../playback_history';
import { routeEntryCards } from '../routes/route_overview';

/**
 * Buttons appear in the order in which the labels are written, as string keys keep their insertion
 * order. Each key is the route to open, so renaming one changes where its button leads.
 */
const viewButtons = (labels: Record<string, string>): Markup[] =>
  Object.entries(labels).map(([view, label]) => html`<button type="button" data-route="${view}">${label}</button>`);

/**
 * Both the link in the header and the third button lead to the course records, but only the link
 * adds `data-course` to say which part.
 */
const resumeSection = (): Markup => html`
  <section class="lh-resume">
    <header class="learning-head">
      <h2>继续学习</h2>
      <button type="button" class="v3-link" data-route="course-records"
        data-course="playback/learning">学习记录 ›</button>
    </header>
    <div data-playback-resume="next">${nextEpisodeCard()}</div>
    <nav class="lh-links" aria-label="测评与课程">
      ${viewButtons({
        'assessment-entry': '水平测评',
        'my-plan': '学习计划',
        'course-records': '课程进度',
        library: '全部课程',
      })}
    </nav>
  </section>`;

/** Cards that have not been loaded must not pass for none. */
const wordFigures = (): Markup => {
  // Asked once for both figures, so they change from dash to number together. `dueCounts` is not
  // called before the cards are there; afterwards an empty list honestly shows 0.
  const known = cardsHaveCome();
  return html`
    <dl>
      <div><dt>待复习</dt><dd>${known ? dueCounts().dueWords : '—'}</dd></div>
      <div><dt>已收藏</dt><dd>${known ? state.wordCards.length : '—'}</dd></div>
    </dl>`;
};

/**
 * All these buttons share one route, and `data-word-mode` picks the part of the page. The link in
 * the header sends no mode.
 */
const wordSection = (): Markup => html`
  <section class="lh-words">
    <header class="learning-head">
      <div><h2>单词学习</h2><p>每日学词、查词与练习放在一起</p></div>
      <button type="button" class="v3-link" data-route="words">进入 ›</button>
    </header>
    <div class="lh-sheet">
      ${wordFigures()}
      <button type="button" class="v3-primary" data-route="words" data-word-mode="learn">每日学词 →</button>
      <nav aria-label="单词功能">
        <button type="button" data-route="words" data-word-mode="lookup">查词与添加</button>
        <button type="button" data-route="words" data-word-mode="tools">练习工具</button>
        <button type="button" data-route="words" data-word-mode="list">我的词本</button>
      </nav>
    </div>
  </section>`;

const toolSection = (): Markup => html`
  <section class="lh-more">
    <header class="learning-head"><h2>听读与巩固</h2></header>
    <nav class="lh-tools" aria-label="听读与巩固">
      ${viewButtons({ transcripts: '文稿精读', continuous: '连续跟读', review: '词句复习', bedtime: '睡前听' })}
    </nav>
  </section>`;

/**
 * Builds markup and binds nothing: the buttons work through their data attributes, which click
 * handling elsewhere has to know. The figures are read from the state at this call, so they change
 * only with another rendering. The playlist stands before the hub's own section, not inside it.
 */
export const renderLearningHub = (): Markup => {
  const body = html`
    ${v3PlaylistMarkup('learning')}
    <section class="lh" data-learning-hub>
      <header class="learning-lead"><h2>你的学习空间</h2><p>选一条路线，或接着上次的内容学习。</p></header>
      ${routeEntryCards()}${resumeSection()}${wordSection()}${toolSection()}
    </section>`;
  return v3Frame('学习', body);
};
