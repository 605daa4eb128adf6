// The markup of one issue of the magazine: cover, readings, articles, words, exercises and the handout.

import { html, type Markup } from '../../core/markup';
import { issueContents, issueNumber, issuePath, type MagazineIssue } from './issues';

/**
 * The keys are the values of NARRATORS, so a new narrator needs a label here.
 */
const narratorLabels = { mix: '播放整期 · 男女合播', male: '男一号', female: '女一号' };

/** Stands in place of an issue that cannot be shown, and leads to the others. */
export const missingIssue = (text: string): Markup => html`
  <article class="v3-card v3-empty" role="status">
    <h1>${text}</h1>
    <button type="button" class="v3-secondary" data-route="magazines">查看往期外刊</button>
  </article>`;

/** Empty at first. The issue page or the magazine player fills it. */
export const magazineView = (): Markup =>
  html`<section data-magazine-detail class="bcn-issue">
      <p class="bcn-issue-notice" role="status"><span role="heading" aria-level="1">正在读取本期外刊…</span></p>
    </section>`;

/**
 * A mixed reading replaces the single voices: 'mix' and 'male' give one button, 'male' and
 * 'female' give two.
 */
const narratorControls = ({ narrators }: MagazineIssue): Markup => {
  const offered = narrators.includes('mix') ? (['mix'] as const) : narrators;
  // No audio element is written in this case, and mountReadings relies on that to stop early.
  if (offered.length === 0) return html`<p>本期朗读暂不可用。</p>`;
  // The value of data-narrator becomes the last part of the audio address in mountReadings, so it
  // must stay the service's own name and not the label.
  const buttons = offered.map(
    (narrator) => html`
      <button type="button" data-narrator="${narrator}" aria-pressed="false">
        <span aria-hidden="true">▶</span> ${narratorLabels[narrator]}
      </button>`,
  );
  // The player starts hidden and without a source. The first click on a narrator gives it both its
  // address and its place on the page.
  return html`
    <div role="group" aria-label="朗读音频">${buttons}</div>
    <audio controls preload="none" aria-label="本期外刊朗读" hidden></audio>`;
};

/**
 * The place is the index from map. Index 0 is the close reading, and the second article, at index
 * 1, is therefore numbered 趣闻 1.
 */
const articleSection = ({ title, en, zh }: MagazineIssue['articles'][number], place: number): Markup => html`
  <section class="bcn-issue-article">
    <small>${place === 0 ? '精读' : `趣闻 ${place}`}</small>
    <h2>${title}</h2>
    <p lang="en">${en}</p>
    <p lang="zh-CN">${zh}</p>
  </section>`;

/**
 * A word without an example gets no span, so no empty element follows the meaning.
 */
const wordRow = ({ term, meaning, example }: MagazineIssue['vocabulary'][number]): Markup =>
  html`<div><dt lang="en">${term}</dt><dd>${meaning}${example && html`<span lang="en">${example}</span>`}</dd></div>`;

/**
 * The browser's own details element keeps the answer folded until the reader opens it, so no
 * handler is needed.
 */
const exercise = ({ question, answer }: MagazineIssue['exercises'][number]): Markup =>
  html`<details class="v3-fold-line"><summary>${question}</summary><p>${answer}</p></details>`;

/**
 * The class, data-issue-download and the status paragraph are what the issue page's script works
 * with, so renaming one of them here breaks the download there.
 */
const handoutSection = (authed: boolean): Markup => html`
  <section class="bcn-issue-pdf">
    <h2>本期 PDF</h2>
    <p>讲义按账号授权下载，带个人水印，仅供本人学习。</p>
    ${
      authed
        ? html`<button type="button" class="v3-secondary" data-issue-download>授权下载 PDF</button>`
        : html`<button type="button" class="v3-secondary" data-route="login">登录后申请下载</button>`
    }
    <p data-download-status role="status"></p>
  </section>`;

/**
 * Signing in affects only the readings and the handout; articles, words and exercises are shown to
 * everyone. The status paragraph of the audio stands outside that choice, because mountReadings
 * looks it up. Without a request body in issue.download no ticket could be asked for, and the
 * handout is left out.
 */
export const issueMarkup = (issue: MagazineIssue, authed: boolean, showDownload: boolean): Markup => html`
  <header>
    <img src="${issuePath(issue.id)}/cover" alt="">
    <p>今日外刊 · ${issueNumber(issue.number)}</p>
    <h1>${issue.title}</h1>
    <p>${issueContents(issue.durationSeconds)}</p>
  </header>
  <section class="bcn-issue-audio">
    <h2>双语听读</h2>
    ${authed ? narratorControls(issue) : html`<button type="button" class="v3-primary" data-route="login">登录后收听</button>`}
    <p data-audio-status role="status"></p>
  </section>
  ${issue.articles.map(articleSection)}
  <section class="bcn-issue-words"><h2>词卡</h2><dl>${issue.vocabulary.map(wordRow)}</dl></section>
  <section class="bcn-issue-tasks"><h2>练习</h2>${issue.exercises.map(exercise)}</section>
  ${showDownload && issue.download && handoutSection(authed)}`;
