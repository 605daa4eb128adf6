// Scores outside the player: the result in the learn page's sentence panel, and all that a learner has ever practised.

import { scoreAnswers } from '../../accounts/account_syncs';
import type { Commands } from '../../core/clicks';
import { momentLabel } from '../../core/values/device_days';
import { rememberOwner } from '../../core/late_answers';
import { courseById } from '../../core/learning/courses';
import {
  GOOD_FROM,
  readPronunciationRecords,
  readPronunciationSummary,
  type PronunciationRecord,
  type PronunciationResult,
  type ScoredWord,
} from '../../core/learning/pronunciation';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { apiJson, failureMessage, requireJson } from '../../core/session/transport';
import { renderIfShown } from '../../core/shell/idle_redraw';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { scoreHead, wordDetail, wordTone } from './score_views';

const SHOWN_RECORDS = 10;

/**
 * Must run from high to low, since the first bound that is reached decides. A score below 60 finds
 * none and gets the text about the words marked in red.
 */
const bands = [
  { from: 90, label: '非常出色' },
  { from: 80, label: '读得很好' },
  { from: 70, label: '基本准确' },
  { from: 60, label: '建议再练一次' },
];

const pronunciationScoreLabel = (score: number): string =>
  bands.find(({ from }) => score >= from)?.label ?? '重点纠正标红单词';

/**
 * The detail is an error label, a score or the text for an unscored word, and it appears both as
 * the tooltip and beside the word.
 */
const wordChip = (word: ScoredWord): Markup => {
  const detail = wordDetail(word, '未返回单词分数');
  return html`
    <span class="${wordTone(word)}" title="${detail}"><b lang="en">${word.text}</b> <small>${detail}</small></span>`;
};

/**
 * Gives false for an empty list, which leaves the whole group out instead of showing an empty one.
 */
const renderPronunciationWords = (words: ScoredWord[] = []): MarkupValue =>
  words.length > 0 &&
  html`<div class="pronunciation-words" role="group" aria-label="单词级发音结果">${words.map(wordChip)}</div>`;

/** Uses the rounded score, unlike the player's result. */
export const renderPronunciationScores = ({ scores, words }: PronunciationResult): Markup => {
  // The label, the advice and the gain all start from this rounded number, so they agree with the
  // score on display: 79.6 counts as 80 throughout.
  const overall = Math.round(scores.overall);
  const previousBest = state.pronunciationPreviousBest;
  // A previous best of 0 means that there is nothing to compare with, so a first score is not
  // praised as a gain. The difference is rounded again because the best may have decimals: 80 -
  // 79.6 gives 0 and no line.
  const improvement = previousBest > 0 ? Math.round(overall - previousBest) : 0;
  const advice =
    overall >= GOOD_FROM ? '整体表达清晰，可再对照原声模仿重音和节奏。' : '建议放慢速度，重点重读标黄或标红的单词。';
  return html`
    <section class="pronunciation-result" aria-live="polite">
      ${scoreHead(scores, pronunciationScoreLabel(overall))}
      ${improvement > 0 && html`<p>比之前最佳提高 ${improvement} 分</p>`}
      ${renderPronunciationWords(words)}
      <p>${advice}</p>
    </section>`;
};

/**
 * The button leads to the sentence, and from its card a word can be practised. The learn page only knows the courses of
 * the legacy list, which has no slow lessons. Those open in the player.
 */
const sentenceButtons = ({ courseId, cueIndex, start, kind }: PronunciationRecord): Markup => {
  // Built with `html` so that it can be placed inside a tag as markup; a plain string would be
  // escaped there. Both kinds of button share these attributes.
  const place = html`type="button" data-course="${courseId}" data-start-at="${start}"`;
  const onLearnPage = html`${place} data-route="learn" data-cue-index="${cueIndex}"`;
  const inPlayer = html`${place} data-action="openScoredSentence"`;
  // Either way a word's record gets just the button back to its sentence, because reading again is
  // offered for sentences alone.
  return courseById(courseId)
    ? html`
      <button ${onLearnPage}>回到原句</button>
      ${kind === 'sentence' && html`<button ${onLearnPage} data-open-pronunciation="true">再次跟读</button>`}`
    : html`
      <button ${inPlayer} data-mode="watch">回到原句</button>
      ${kind === 'sentence' && html`<button ${inPlayer} data-mode="read">再次跟读</button>`}`;
};

const recordRow = (record: PronunciationRecord): Markup => {
  // The defaults stand in for scores that are undefined, which would otherwise be displayed as
  // NaN.
  const { courseId, courseTitle, sentence, translation, bestScore = 0, latestScore = 0 } = record;
  return html`
    <article>
      <div><strong>${Math.round(bestScore)}</strong><span>最佳</span></div>
      <div>
        <small>${courseTitle || courseId || '跟读课程'} · ${momentLabel(record.lastPracticedAt)}</small>
        <p lang="en">${sentence}</p>
        ${translation && html`<p>${translation}</p>`}
        <small>练习 ${record.attempts} 次 · 最近 ${Math.round(latestScore)} 分</small>
        ${sentenceButtons(record)}
      </div>
    </article>`;
};

/**
 * `unknown` hides the two counts, so that a failed load is not mistaken for zero practice. The
 * average depends on the number of sentences instead and shows a hyphen when there are none.
 */
const totalsView = (records: readonly PronunciationRecord[], unknown: boolean): Markup => {
  const { practicedSentences, totalAttempts, averageBestScore } = state.pronunciationSummary;
  // A summary without sentences falls back to counting the records at hand: two sentence records
  // and a summary of 0 give 2.
  const sentences = practicedSentences || records.filter(({ kind }) => kind === 'sentence').length;
  return html`
    <dl>
      <div><dt>已练句子</dt><dd>${unknown ? '—' : `${sentences} 句`}</dd></div>
      <div><dt>练习次数</dt><dd>${unknown ? '—' : `${totalAttempts} 次`}</dd></div>
      <div><dt>平均最佳</dt><dd>${sentences > 0 ? `${Math.round(averageBestScore)} 分` : '-'}</dd></div>
    </dl>`;
};

const unavailableNotice = (): Markup => html`
  <div class="v3-notice" role="status">
    <span>跟读记录暂时无法同步，已有评分不会因此删除。</span>
    <button type="button" data-action="retryLearningRecords">重试同步</button>
  </div>`;

/**
 * Keeps two situations apart that look alike in the data: records that could not be read, and a
 * learner who has none.
 */
const emptyView = (unavailable: boolean): Markup => {
  const [title, text] = unavailable
    ? ['暂时无法读取跟读记录', '检查网络后重试；不能将加载失败当作没有评分。']
    : ['还没有跟读评分记录', '在视频字幕句卡中点击“跟读”，即可录音、对比并查看发音评分。'];
  return html`<div class="v3-empty"><h3>${title}</h3><p>${text}</p></div>`;
};

/**
 * A failed load does not hide records that are already in the state: they appear below the notice,
 * with their totals. Only when there are none as well do the counts become unknown.
 */
export const renderPronunciationHistory = (): Markup => {
  const records = state.pronunciationRecords;
  const unavailable = state.pronunciationLoadState === 'unavailable';
  const empty = records.length === 0;
  return html`
    <section class="v3-pronunciation-archive">
      <header>
        <div><span>口语练习</span><h2>跟读记录</h2></div>
        ${!empty && html`<button type="button" data-action="clearPronunciationHistory">清除记录</button>`}
      </header>
      ${unavailable && unavailableNotice()}
      ${totalsView(records, unavailable && empty)}
      ${empty ? emptyView(unavailable) : records.slice(0, SHOWN_RECORDS).map(recordRow)}
      <p>只保存评分和练习记录，原始录音不会长期保存。</p>
    </section>`;
};

/**
 * Nothing is removed in advance: the state changes after the service has answered, so a refusal or
 * a broken answer leaves the list as it was.
 */
const clearPronunciationHistory = async (): Promise<void> => {
  if (!confirm('确认清除所有跟读评分记录吗？原始录音本就不会长期保存。')) return;
  const sameOwner = rememberOwner();
  // Must come before the request. It makes history answers asked for earlier outdated, so they
  // cannot refill the list, and the returned check tells later whether this answer still counts.
  const isNewest = scoreAnswers.change();
  // Remembers the view of the click, so that the redraw is tied to it and not to wherever the
  // learner has gone meanwhile.
  const { view } = state;
  try {
    const { records, summary } = requireJson(await apiJson('/api/pronunciation/history/clear', {}));
    if (!isNewest()) return;
    // Takes over what the service reports as remaining instead of assuming an empty list. If the
    // answer has no readable summary, the old one stays.
    state.pronunciationRecords = readPronunciationRecords(records);
    state.pronunciationSummary = readPronunciationSummary(summary) ?? state.pronunciationSummary;
    renderIfShown(view);
  } catch (failure) {
    // A failure is not announced to somebody else who has signed in since the click.
    if (sameOwner()) showToast(failureMessage(failure, '跟读记录清除失败'));
  }
};

/**
 * The key must match the `data-action` of the button in the archive's header.
 */
export const scoreArchiveCommands: Commands = { clearPronunciationHistory };
