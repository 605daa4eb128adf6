// The home page of the legacy interface: today's course, and behind it transcripts, paths and levels to explore.

import { byline, isPodcast } from '../../catalogue/transcripts/entries';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { nextEpisodeTexts } from '../../plans/next_episode';
import type { LearningHomeModel } from '../model/home_model';
import { courseFactsWithLevel, leadCard, learningUpgradeCoursePoster, pathGrid } from './cards';
import {
  action,
  button,
  buttonOverCard,
  heading,
  learningUpgradeIcon,
  learningUpgradePageShell,
  notice,
  opensCourse,
  withArrow,
} from './frame';
import { learningUpgradeLevelFinder } from './levels';

const SHOWN_PATHS = 3;

const texts: typeof nextEpisodeTexts = {
  ...nextEpisodeTexts,
  plan: { label: '个人计划 · 下一课', button: '开始今日课程' },
  discover: { label: '先试听，再判断是否适合', button: '开始今日课程' },
  revisit: { label: '已完成课程 · 再听一遍', button: '再听一遍' },
};

const toPlan = html`data-route="my-plan"`;
const toExperience = html`data-experience-open`;

const dailyCourse = ({ course, reason }: NonNullable<LearningHomeModel['next']>): Markup => {
  const { label, button: buttonLabel } = texts[reason];
  const opens = opensCourse(course.id, reason === 'continue');
  return leadCard(
    html`
      <button type="button" class="learning-upgrade-poster" ${opens}
        aria-label="${course.channel}，${buttonLabel}：${course.title}">${learningUpgradeCoursePoster(course)}</button>`,
    html`
      <small>${label}</small>
      <h3>${course.title}</h3>
      <p>${courseFactsWithLevel(course)}</p>
      ${button('primary', opens, [learningUpgradeIcon('play'), buttonLabel])}`,
  );
};

const learningUpgradeTodayCard = (model: LearningHomeModel): Markup => {
  const { next, todayLabel, review } = model;
  if (!next) {
    return html`
      <section class="learning-upgrade-card">
        <h2>今天怎么学</h2>
        <p>${model.catalog.length > 0 ? '暂时没有适合你的课程，可以到精听库看看。' : '暂时没有可用课程，请在精听库检查课程加载情况。'}</p>
        ${button('secondary', html`data-route="library"`, '打开精听库')}
      </section>`;
  }
  const title = next.reason === 'continue' ? '继续上次的学习' : '今天的小目标';
  const toShadowing = html`data-route="learn" data-course="${next.course.id}" data-learning-scene="shadow"`;
  return html`
    <section class="learning-upgrade-today">
      ${heading(todayLabel, title, '', button('link', toPlan, '调整安排'))}
      ${dailyCourse(next)}
      <div class="learning-upgrade-steps">
        <article>
          ${learningUpgradeIcon('headphones')}
          <h3>跟读重点句</h3>
          <p>先听原声，安静时再录音；也可稍后练习。</p>
          ${button('link', toShadowing, '准备跟读 →')}
        </article>
        <article>
          ${learningUpgradeIcon('updates')}
          <h3>词卡复习</h3>
          <p>${review.dueWords} 个待复习词 · ${review.dueSentences} 个表达</p>
          ${button('link', action('review'), withArrow('去复习'))}
        </article>
      </div>
      <p class="learning-upgrade-short">
        今天时间不多？${button('link', toExperience, '短时学习')}${button('link', toPlan, '按原计划')}
      </p>
    </section>`;
};

const transcriptCard = (entry: LearningHomeModel['transcripts'][number]): Markup => {
  const { courseId, title = '', poster, documentLabel, documentCount, pageCount, readingMinutes } = entry;
  const extent = isPodcast(entry)
    ? `${documentLabel || '播客听力文稿'} · ${documentCount || 1} 份 PDF`
    : `中英双语 PDF · ${pageCount || 1} 页 · 约 ${readingMinutes || 1} 分钟`;
  return html`
    <article class="learning-upgrade-document">
      ${buttonOverCard(html`data-route="transcript" data-course="${courseId}"`, `阅读${title}`)}
      <span class="learning-upgrade-document-cover">
        ${poster && html`<img src="${poster}" alt="" loading="lazy">`}
        <span>${isPodcast(entry) ? '播客文稿' : '文稿精读'}</span>
      </span>
      <div><small>${byline(entry)}</small><h3>${title}</h3><p>${extent}</p></div>
      ${learningUpgradeIcon('arrow')}
    </article>`;
};

const seeAll = (does: Markup): Markup => button('link', does, withArrow('查看全部'));

const learningUpgradeTranscriptPreview = ({ transcripts }: LearningHomeModel): MarkupValue =>
  transcripts.length > 0 &&
  html`
    <section>
      ${heading('TRANSCRIPT READING', '文稿精读', '听不清时先读懂，再回到原声中验证。', seeAll(html`data-route="transcripts"`))}
      ${transcripts.map(transcriptCard)}
    </section>`;

const toExplore = (model: LearningHomeModel): Markup => html`
  ${learningUpgradeTranscriptPreview(model)}
  <section>
    ${heading('CURATED ROUTES', '精选专题路线', '', seeAll(action('paths')))}
    ${pathGrid(model.paths.slice(0, SHOWN_PATHS))}
  </section>
  ${learningUpgradeLevelFinder()}`;

const forNewcomer = (model: LearningHomeModel): MarkupValue => [
  notice({
    title: '先体验，再定级',
    text: '先听一小段，了解这里的学习方法。',
    controls: [button('primary', toExperience, '开始短体验 →'), button('link', action('assessment'), '直接做完整定级')],
  }),
  learningUpgradeTodayCard(model),
  toExplore(model),
];

const forReturningLearner = (model: LearningHomeModel): Markup => html`
  ${learningUpgradeTodayCard(model)}
  <button type="button" class="learning-upgrade-way" ${action(model.placementResult ? 'my-plan' : 'assessment')}>
    ${model.placementResult ? '查看或调整学习计划' : '想让推荐更合适？完成听力定级'} ›
  </button>
  <details class="learner-disclosure v3-fold-line">
    <summary>探索文稿、专题与等级说明</summary>
    ${toExplore(model)}
  </details>`;

export const learningUpgradeRenderHome = (model: LearningHomeModel): Markup => {
  const returning = model.personalPlan !== null || Object.keys(model.progress).length > 0;
  return learningUpgradePageShell(
    'home',
    html`
      <header class="learning-upgrade-intro">
        <small>今日学习 · ${model.todayLabel}</small>
        <h1>今天，${returning ? '继续听懂新世界。' : '听懂一点新世界。'}</h1>
        <dl>
          <div><dt>已开始课程</dt><dd>${model.startedCourses}</dd></div>
          <div><dt>本周确认完成</dt><dd>${model.learnedThisWeek}</dd></div>
        </dl>
      </header>
      ${returning ? forReturningLearner(model) : forNewcomer(model)}`,
  );
};
