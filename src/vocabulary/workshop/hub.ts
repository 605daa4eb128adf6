// The workshop's home: today's words, the ways to practise, and the daily plan.

import { DAILY_AMOUNTS, DIFFICULTIES } from '../../accounts/journal/word_values';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { isOneOf } from '../../core/values/outside';
import type { Collection } from '../collection';
import { action, figures, fold, link, primary, statusLine, workshopAction } from '../pieces';
import { studyStreak } from '../rules/daily_practice';
import { FIT_KEY, readFit } from '../rules/practice_records';
import { FEEDBACK_LIFE } from '../rules/word_level';
import { setLabel, startToday, todaySelection, type TodaySelection, type TodaysSet } from './sets';
import {
  changePlan,
  closePanelWith,
  collectionOf,
  unfinishedSet,
  type Workshop,
  type WorkshopCommands,
} from './workshop_state';

/**
 * The keys are the difficulties that the buttons send and the journal stores. The `fit` command
 * looks up its thanks here by key, so a new difficulty needs an entry too.
 */
export const fitChoices = {
  hard: { label: '有点难', thanks: '下一组会更轻松，先把基础记牢。' },
  comfortable: { label: '刚刚好', thanks: '已记下，继续保持这个节奏。' },
  easy: { label: '太简单', thanks: '已记下。会结合跨日独立作答，逐步增加难度。' },
};

/** The content of a row that leads to another screen. */
export const wayOn = (title: string, line: string): Markup =>
  html`<b>${title}</b><small>${line}</small><span aria-hidden="true">›</span>`;

/**
 * The first case that holds wins: being busy hides an unfinished set, and an unfinished set hides
 * today's plan. Only the first of today's sets names the button, so a review followed by new words
 * reads as a review.
 */
const mainCaption = (workshop: Workshop, [next]: TodaysSet[]): string => {
  if (workshop.busy) return '正在准备…';
  if (unfinishedSet(workshop)) return '继续练习';
  if (!next) return '今日计划已完成';
  return next.purpose === 'review' ? '开始复习' : '开始学词';
};

/**
 * With 4 words due and 3 new ones, the short advice to review first is enough. Otherwise the sets
 * are named in their order, or the line says that nothing is due. If the recommended words are
 * used up, a hint at lookup and videos is added, even when there are still sets to do.
 */
const todayLine = ({ due, newCount, sets, isUsedUp }: TodaySelection): string => {
  if (due.length > 0 && newCount > 0 && !isUsedUp) return '先复习，再学新词；不用自己挑练习方式。';
  const next = sets.length > 0 ? `这次${sets.map(setLabel).join('，接着')}。` : '现在没有要复习的词。';
  if (isUsedUp) return `${next}推荐的新词都学过了，还可以查词，或从视频里添加。`;
  return sets.length > 0 ? next : `${next}今天的新词也学完了。`;
};

const todayPane = (workshop: Workshop, words: Collection, today: TodaySelection): Markup => {
  const set = unfinishedSet(workshop);
  const count = (known: number) => (words.cardsReady ? known : '—');
  // An unfinished set shows its own progress, for example 3 of 8 questions answered, in place of
  // the day's advice. Before the cards have come there is no advice, and the counts show a dash,
  // so that a zero is not taken for a finished day.
  const line = set
    ? `已完成 ${set.results.length} / ${set.questions.length} 题，进度已暂存。`
    : words.cardsReady && todayLine(today);
  // The counts need just the cards, but starting a set also needs `ready`, so the button can stay
  // disabled after the numbers have appeared.
  const disabled = !words.ready || workshop.busy;
  return html`
    <article class="ws-today" data-word-level="${words.recommendation().level}">
      <header>
        <h3>${set ? '接着上次练习' : '今日学词'}</h3><span>连续 <b>${studyStreak(words.fields, words.now)}</b> 天</span>
      </header>
      ${figures(Object.entries({ 待复习: count(today.due.length), 新词: count(today.newCount) }))}
      <p>${line}</p>
      ${workshopAction(set ? 'resume' : 'today', mainCaption(workshop, today.sets), { ...primary, disabled })}
      <footer>
        <span>每日 ${words.plan().dailyNew} 个新词 · 每组最多 5 个</span>${workshopAction('plan', '调整词量')}
      </footer>
    </article>`;
};

/**
 * An unfinished set can be ended from a fold, which keeps the button out of the way of a stray
 * tap. A finished one that is still held offers its report through the same `resume` command.
 * Without a session there is nothing to show.
 */
const keptSet = (workshop: Workshop): MarkupValue =>
  unfinishedSet(workshop)
    ? fold('本组练习', workshopAction('leave', '结束当前这组', link))
    : workshop.session && workshopAction('resume', '查看上次练习小结', link);

export const overview = (workshop: Workshop, words: Collection): Markup => {
  const today = todaySelection(words);
  // A paused set takes precedence: the hub is not marked as done while one is open, even if
  // today's selection has no sets left.
  const mood = unfinishedSet(workshop) ? 'is-paused' : today.sets.length === 0 && 'is-done';
  return html`
    <section class="${classes('ws-hub', mood)}" aria-label="单词学习中心">
      <header><h2>单词记忆</h2><p>每日学词、查词收藏与专项练习，按自己的节奏完成。</p></header>
      ${todayPane(workshop, words, today)}
      <nav aria-label="单词功能">
        ${action('lookup', wayOn('查词与添加', '查询释义，保存想记住的单词'))}
        ${workshopAction('more', wayOn('练习工具', '选词本、听单词与专项练习'))}
      </nav>
      ${keptSet(workshop)}
    </section>
    ${statusLine(workshop.message)}`;
};

/**
 * Without earlier feedback `chosen` is undefined, which equals no difficulty, so no button is
 * pressed. planView includes these buttons too.
 */
export const fitView = ({ fields }: Collection): Markup => {
  const chosen = readFit(fields)?.difficulty;
  const buttons = Object.entries(fitChoices).map(([difficulty, { label }]) =>
    workshopAction('fit', label, { data: { difficulty }, pressed: difficulty === chosen }),
  );
  return html`<div class="ws-fit" role="group" aria-label="调整推荐难度"><p>这组词适合你吗？</p>${buttons}</div>`;
};

export const planView = (_workshop: Workshop, words: Collection): Markup => {
  const { level, reason } = words.recommendation();
  // The amounts come from the same list that the `quota` command checks, so an amount offered here
  // is also accepted there.
  const amounts = DAILY_AMOUNTS.map((count) =>
    workshopAction('quota', html`<b class="ws-ring">${count}</b><small>词 / 天</small>`, {
      data: { count },
      pressed: count === words.plan().dailyNew,
    }),
  );
  return html`
    <section class="ws-plan ws-panel">
      <header><h2>我的每日计划</h2>${workshopAction('close-panel', '收起', link)}</header>
      <p>新词量不包含到期复习；修改后不会清除已有进度。</p>
      <div class="ws-quota">${amounts}</div>
      <p>每组最多 5 个词，到期复习优先。觉得吃力时可改为每日 3 词，或今天只复习。</p>
      <p>当前起点 L${level} · ${reason}</p>
      ${fitView(words)}
    </section>`;
};

/**
 * The keys are the names given to workshopAction. The second parameter carries the button's data,
 * such as `count` or `difficulty`, and its values have to be checked before use.
 */
export const hubCommands: WorkshopCommands = {
  today: startToday,
  // Also serves to reopen a finished set's report. The draft's `heard` is reset, so that what was
  // heard before the pause does not carry over.
  resume: (workshop) => {
    workshop.paused = false;
    workshop.draft.heard = false;
  },
  plan: (workshop) => (workshop.panel = workshop.panel === 'plan' ? undefined : 'plan'),
  quota: (workshop, { count }) => {
    // A button's '5' becomes 5, while a missing count becomes NaN, which is not in the list and is
    // refused. If the plan cannot be changed, the panel stays open and no success is reported.
    const dailyNew = Number(count);
    if (!isOneOf(DAILY_AMOUNTS, dailyNew) || !changePlan(workshop, { dailyNew })) return;
    closePanelWith(workshop, `每日新词量已设为 ${dailyNew} 个。`);
  },
  fit: (workshop, { difficulty }) => {
    if (!isOneOf(DIFFICULTIES, difficulty)) return;
    const { fields, recommendation, now } = collectionOf(workshop);
    // Feedback is relative to the level before it. If it has moved the level already, the next feedback must not count
    // from there.
    const earlier = readFit(fields);
    // Say feedback was given at level 2 and has moved the recommendation to 3. A second press soon
    // afterwards is stored with level 2 again, not 3. Since the time is renewed with each press,
    // the old level stays the base until FEEDBACK_LIFE passes without feedback.
    const { level } = earlier && now - earlier.at < FEEDBACK_LIFE ? earlier : recommendation();
    // A refused save ends here, so the learner is not thanked for feedback that was not kept.
    if (!workshop.host.save(FIT_KEY, { version: 1, difficulty, level, at: now })) return;
    workshop.message = fitChoices[difficulty].thanks;
  },
};
