// The section of the due review: how much is due, the items, how far it is synchronised, and the conflicts of two
// devices.

import { journalConflicts, journalFields, journalIsComplete, journalStatus } from '../../accounts/journal/journal';
import { journalStatusTexts } from '../../accounts/journal/journal_client';
import { dueJournalSentences } from '../../accounts/journal/journal_reviews';
import { classes, html, type Markup } from '../../core/markup';
import { state } from '../../core/state';
import { conflictCards, type ConflictWords } from '../../vocabulary/page/conflict_cards';
import { dueWords } from '../../vocabulary/rules/daily_practice';
import { wordRows } from '../../vocabulary/rules/word_rows';
import { newestCardFirst } from '../../words/saved_cards';
import { learningCenterUI } from './centre_state';
import { findReviewCourse, reviewPreview, reviewRound } from './review_items';
import { reviewIsRefreshing, someRecordsAreUnavailable } from './review_refresh';
import { learningReviewBadge, renderReviewScope, reviewScopeModel, type ReviewScopeModel } from './review_scope';

/**
 * Builds one model of what is due from the journal and the saved word cards, and draws the review
 * section and the tab's badge from it. The section has two faces, chosen by
 * learningCenterUI.practice: a preview of the items, or the round in which they are graded. Until
 * the word cards are loaded and the journal is complete for words and difficult sentences, a count
 * of zero is not presented as nothing to do, which is why the badge, the heading and the status
 * lines all ask this check first.
 */
const learningReviewReady = (): boolean =>
  state.wordCardsLoadState === 'ready' && journalIsComplete('word', 'difficult');

export const learningReviewModel = (): ReviewScopeModel => {
  // Read once, so that words and sentences are judged on the same state of the journal.
  const fields = journalFields();
  const rows = wordRows(state.wordCards, fields);
  // Until the journal has arrived, words that were practised on another device look new.
  const newRows = journalIsComplete() ? rows.filter(({ fresh }) => fresh) : [];
  // The sort works in place, which is harmless here: newRows is either the copy that filter made
  // or a new empty array, so the order of rows stays as it was.
  return reviewScopeModel({
    findCourse: findReviewCourse,
    words: dueWords(rows),
    newWords: newRows.sort((one, other) => newestCardFirst(one.card, other.card)),
    sentences: dueJournalSentences(fields),
    scope: learningCenterUI.scope,
  });
};

export const dueBadge = ({ total }: ReviewScopeModel): Markup => {
  const ready = learningReviewReady();
  const label = ready ? `${total} 项到期` : '复习内容尚未全部同步';
  return html`<b data-learning-due aria-label="${label}">${learningReviewBadge(total, ready)}</b>`;
};

const summaryHeading = (due: number): string => {
  const { scope } = learningCenterUI;
  // A positive count is shown even while records are still arriving. Zero needs the readiness
  // check, since it may just mean that nothing has loaded yet. The no-break space keeps the number
  // and its unit on one line.
  if (due > 0) return `${scope ? '本课' : '今天'} ${due}\u00a0项待复习`;
  return learningReviewReady() ? `${scope ? '本课' : '当前'}没有到期任务` : '复习状态待确认';
};

const statusLines = (): Markup[] => {
  const { reviewSessionCompleted: completed } = state;
  // journalStatus() returns the text that is displayed, so failure is recognised by comparing it
  // with that same constant.
  const hasFailed = someRecordsAreUnavailable() || journalStatus() === journalStatusTexts.failed;
  return [
    completed > 0 && `本次已复习 ${completed} 项，已按你的反馈安排下次练习。`,
    !learningReviewReady() && '复习内容尚未全部同步，已有记录仍保留；不能将未载入的内容当作零任务。',
    hasFailed && '部分复习内容尚未同步。请展开下方同步状态重试。',
  ].flatMap((line) => (line ? html`<p role="status">${line}</p>` : []));
};

const summaryAction = (inRound: number): Markup => {
  // Comes before the count, so that a round whose last item was graded still offers the way back
  // to the list.
  if (learningCenterUI.practice) {
    return html`<button type="button" class="v3-secondary" data-learning-review-list>返回复习列表</button>`;
  }
  // New words count here but not in the heading. With nothing due and 4 new words, the heading
  // says that no task is due, and a round can still be started.
  if (inRound > 0) return html`<button type="button" class="v3-primary" data-review-start>开始本轮复习 →</button>`;
  return html`
    <p>全部收藏仍保留，可在下方查看；继续按自己的节奏学习。</p>
    <button type="button" class="v3-secondary" data-learning-tab="courses">继续我的课程</button>`;
};

const summary = ({ words, newWords, sentences }: ReviewScopeModel): Markup => html`
  <header class="lc-summary">
    <small>${learningCenterUI.practice ? '本轮复习' : '今天的复习'}</small>
    <h2>${summaryHeading(words.length + sentences.length)}</h2>
    <p data-review-count>${words.length} 个词卡 · ${sentences.length} 个难句</p>
    ${statusLines()}${summaryAction(words.length + newWords.length + sentences.length)}
  </header>`;

const syncDisclosure = (): Markup => html`
  <details class="v3-fold-line lc-sync" data-learning-disclosure="sync">
    <summary>同步状态与复习方法</summary>
    <div>
      <p data-journal-status>${journalStatus()}</p>
      <p role="status">${state.reviewSyncMessage}</p>
      <button type="button" class="v3-secondary" data-journal-sync ${reviewIsRefreshing() && 'disabled'}>
        ${reviewIsRefreshing() ? '正在同步…' : '同步学习记录'}
      </button>
      <p>先回想，再核对。没记住的10分钟后再练，记住的至少明天再复习。这是自评，不是发音评分。</p>
    </div>
  </details>`;

const conflictWords: ConflictWords = {
  heading: '同一条记录有不同修改',
  remote: '账号中',
  keepLocal: '保留本机版本',
  takeRemote: '采用账号版本',
  refusal: '本机存储不可用，两个版本均已保留；请释放空间后重试。',
};

/**
 * The data-journal-review attribute is how journal updates and the round's focus find this
 * section. The conflicts are those of the whole journal, whatever course is chosen in the scope.
 */
export const renderJournalReview = (model: ReviewScopeModel): Markup => {
  const { practice, scope } = learningCenterUI;
  return html`
    <section class="${classes('lc-due', practice && 'is-practice')}" data-journal-review id="lm-review-review">
      ${summary(model)}${renderReviewScope(model, scope)}${practice ? reviewRound(model) : reviewPreview(model)}
      ${syncDisclosure()}<div id="lm-review-conflicts">${conflictCards(journalConflicts(), conflictWords)}</div>
    </section>`;
};
