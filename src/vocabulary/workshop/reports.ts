// The report at the end of a set, and the ways to go on. The daily check-in adds its reminder to the element with the
// class `ws-report`.

import { html, type Markup } from '../../core/markup';
import type { Collection } from '../collection';
import { cat, figures, link, nextReview, primary, secondary, stars, statusLine, workshopAction } from '../pieces';
import { challengeStars, passesLevel, SET_SIZE } from '../rules/daily_practice';
import { challengeKey } from '../rules/practice_records';
import type { WordRow } from '../rules/word_rows';
import { saveChallenge } from './answers';
import { fitView } from './hub';
import { isIndependent, tallyOf, type WordWorkshopSession } from './session';
import { rowsWithIds, start, startToday, todaySelection, wordsAreReady } from './sets';
import { collectionOf, persist, stop, type Workshop, type WorkshopCommands } from './workshop_state';

/**
 * The report of a duel prints "/ 50" as fixed text, which fits five questions for each player at
 * ten points. A change to either number has to reach that text too.
 */
const POINTS = 10;

const levelOutcome = ({ id, results }: WordWorkshopSession, { fields }: Collection): Markup => {
  // Only independent answers count as correct, but the total takes in every result, so an answer
  // given with a hint lowers the score.
  const score = { correct: results.filter(isIndependent).length, total: results.length };
  // The level counts as saved once its key is among the collection's fields. Until then the retry
  // button is shown, and a passed level only promises to unlock the next one.
  const stored = challengeKey(id) in fields;
  const passed = stored ? '达到通关目标，做得很棒！' : '达到通关目标，保存成绩后即可解锁下一关。';
  return html`
    ${!stored && workshopAction('save-report', '重试保存成绩', secondary)}
    <h2>这一关，完成了！</h2>
    <p class="ws-stars">${stars(challengeStars(score))}</p>
    <p>${passesLevel(score) ? passed : '认真练习就是进步，再练一次争取更多星星！'}</p>`;
};

const wordLine = (row: WordRow, missed: boolean): Markup => html`
  <li ${missed && html`class="is-again"`}>
    <b lang="en">${row.card.term}</b><span>${missed ? '需要巩固' : '本组已练'}</span>
    ${!!row.value.dueAt && html`<small>复习 ${nextReview(row)}</small>`}
  </li>`;

export const report = ({ message }: Workshop, session: WordWorkshopSession, words: Collection): Markup => {
  const isLevel = session.purpose === 'challenge';
  const { ids, missed, independent, asked } = tallyOf(session);
  const counts = {
    练习词数: ids.length,
    [isLevel ? '本关任务答对' : '独立答对']: `${independent}/${asked}`,
    需要再练: missed.length,
  };
  const caption = isLevel
    ? '本关任务包括字母提示，关卡成绩与长期记忆分开保存。'
    : '自检不计正确率。听辨、词义、拼写、运用分别记录；到期后再检验。';
  const isLeft = todaySelection(words).sets.length > 0;
  const goOn = isLeft ? ['continue', '继续今日计划'] : ['finish', '完成，返回单词首页'];
  const again = missed.length > SET_SIZE ? `先重练其中 ${SET_SIZE} 个词` : '集中重练这些词';
  // Missed words come first: as long as there are any, the main button offers the retry, and only
  // without them does it lead to today's plan or back to the start. The link to the start is left
  // out below when the button already goes there.
  const [command = '', label] = missed.length > 0 ? ['retry', again] : goOn;
  return html`
    <section class="ws-report">
      <header>
        ${cat('proud')}<small>今天的努力，有迹可循</small>${statusLine(message)}
        ${isLevel ? levelOutcome(session, words) : html`<h2>${session.first ? '这两组' : '这一组'}，完成了！</h2>`}
      </header>
      ${figures(Object.entries(counts))}
      <ul>${rowsWithIds(words, ids).map((row) => wordLine(row, missed.includes(row.card.id)))}</ul>
      <p>${caption}</p>
      <div class="ws-foot">${workshopAction(command, label, primary)}</div>
      ${fitView(words)}${command !== 'finish' && workshopAction('finish', '返回单词首页', link)}
    </section>`;
};

export const duelReport = ({ questions, results }: WordWorkshopSession): Markup => {
  // A result does not name its player; its index leads to the question that does. Four independent
  // answers make 40 points, and answers with help make none.
  const scoreOf = (player: number) =>
    POINTS * results.filter((result) => isIndependent(result) && questions[result.index]?.player === player).length;
  const scores = [scoreOf(0), scoreOf(1)] as const;
  // The sign names the winner: 40 against 30 gives 10 and player 1, the reverse gives -10 and
  // player 2, and 0 is a draw.
  const lead = scores[0] - scores[1];
  const blocks = scores.map(
    (score, player) => html`<div><dt>玩家 ${player + 1}</dt><dd>${score}</dd><dd>分 / 50</dd></div>`,
  );
  return html`
    <section class="ws-duel-report ws-report">
      <strong class="ws-badge" aria-hidden="true">★</strong>
      <h2>${lead === 0 ? '旗鼓相当，一起进步！' : `玩家 ${lead > 0 ? 1 : 2} 赢得本次挑战！`}</h2>
      <dl>${blocks}</dl>
      <p>给彼此一个击掌！继续学习，把今天不会的词记住。</p>
      ${workshopAction('finish', '完成，返回词书', primary)}
    </section>`;
};

/**
 * Guards the ways out of a set. When saving fails it leaves a message and the callers stop, so the
 * set stays and its result can be saved later.
 */
const resultIsSafe = (workshop: Workshop): boolean => {
  const safe = saveChallenge(workshop);
  if (!safe) workshop.message = '关卡成绩未能保存，请重试。';
  return safe;
};

/**
 * The set is stored after it has been taken away, so a reload does not bring it back.
 */
const dropSet = (workshop: Workshop): void => {
  stop(workshop);
  workshop.session = undefined;
  workshop.paused = false;
  persist(workshop);
};

const leave = (workshop: Workshop): void => {
  if (resultIsSafe(workshop)) dropSet(workshop);
};

// The report stays until another set has begun, because only the report knows which words were missed.
export const reportCommands: WorkshopCommands = {
  leave,
  finish: leave,
  continue: async (workshop) => {
    // Both checks come before dropSet. If the words are not ready, the report is still there, and
    // with it the list of missed words.
    if (!resultIsSafe(workshop) || !wordsAreReady(workshop)) return;
    dropSet(workshop);
    await startToday(workshop);
  },
  retry: (workshop) => {
    if (!workshop.session || !resultIsSafe(workshop)) return;
    // The set is not dropped first, unlike in `continue`: the missed words are read from the old
    // session while the arguments for the new one are built.
    start(workshop, { purpose: 'retry', rows: rowsWithIds(collectionOf(workshop), tallyOf(workshop.session).missed) });
  },
  'save-report': (workshop) => {
    workshop.message = saveChallenge(workshop) ? '关卡成绩已保存。' : '仍未能保存，请释放空间或重试。';
  },
};
