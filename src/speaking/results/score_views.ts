// Scores as the player shows them: the result of one take, and the earlier results of the episode.

import {
  GOOD_FROM,
  measuredDimensions,
  validScore,
  type PracticeKind,
  type PronunciationRecord,
  type PronunciationResult,
  type ScoredWord,
  type Scores,
} from '../../core/learning/pronunciation';
import { html, type Markup, type MarkupValue } from '../../core/markup';

/**
 * The limit itself is not weak: 59 is, 60 is not. It holds for words and for single sounds.
 */
const WEAK_BELOW = 60;
/**
 * Limits the chips and also the search for weak words, which gets the shortened list.
 */
const SHOWN_WORDS = 120;
const PRACTISED_WORDS = 3;
const SHOWN_RECORDS = 100;
/** The words that the word card can look up and the word recorder can score. */
const PLAIN_WORD = /^[a-z]+(?:['’-][a-z]+)*$/i;

/**
 * 'None' maps to an empty text on purpose: it is falsy, so `wordDetail` goes on to the score.
 */
const errorLabels = { Omission: '漏读', Insertion: '多读', Mispronunciation: '发音需纠正', None: '' };

/**
 * A missing or malformed accuracy is not weak but unknown, so it must not be compared as if it
 * were a number.
 */
const isWeak = ({ accuracy }: { accuracy?: number }): boolean => validScore(accuracy) && accuracy < WEAK_BELOW;

/**
 * Errors are checked before scores: an omitted word is weak even without an accuracy, and a
 * mispronounced one even with a high accuracy. An inserted word is judged by its score alone, so
 * at 90 it is good.
 */
export const wordTone = (word: ScoredWord): 'weak' | 'medium' | 'good' | 'unscored' => {
  if (word.errorType === 'Omission' || word.errorType === 'Mispronunciation' || isWeak(word)) return 'weak';
  if (!validScore(word.accuracy)) return 'unscored';
  return word.accuracy < GOOD_FROM ? 'medium' : 'good';
};

/**
 * An error label takes the place of the score. The caller supplies the text for a word with
 * neither, as the player and the panel word it differently.
 */
export const wordDetail = ({ errorType, accuracy }: ScoredWord, unscored: string): string =>
  errorLabels[errorType] || (validScore(accuracy) ? `${Math.round(accuracy)} 分` : unscored);

/**
 * The verdict comes from the caller, because the player judges the raw score and the panel the
 * rounded one. Dimensions without a measured value are left out, and without any the whole row is.
 */
export const scoreHead = (scores: Scores, verdict: string): Markup => {
  const measured = measuredDimensions(scores);
  const parts = measured.map(({ label, value }) => html`<span>${label} <b>${Math.round(value)}</b></span>`);
  return html`
    <div class="v3-pronunciation-score"><strong>${Math.round(scores.overall)}</strong><span>${verdict}</span></div>
    ${measured.length > 0 && html`<div class="v3-pronunciation-dimensions">${parts}</div>`}`;
};

const wordChip = (word: ScoredWord): Markup => {
  // Sounds without a valid score are skipped, so the hint names those measured below the limit and
  // nothing else.
  const sounds = word.phonemes.filter(isWeak).map(({ text }) => text);
  return html`
    <span class="${wordTone(word)}">
      <b lang="en">${word.text}</b> <small>${wordDetail(word, '未评分')}</small>
      ${sounds.length > 0 && html`<em>留意：${sounds.join('、')}</em>`}
    </span>`;
};

/**
 * The attributes carry the word and its cue, so whoever answers the click needs no access to the
 * record.
 */
const wordButton = (word: string, cueIndex: number, label: MarkupValue): Markup =>
  html`<button type="button" data-source-word-token="${word}" data-source-word-index="${cueIndex}"
    data-source-word-practice>${label}</button>`;

const weakWordsView = (words: ScoredWord[], cueIndex: number): MarkupValue => {
  // Filters first and cuts afterwards, so that words which cannot be practised do not use up one
  // of the three places. The words keep the order of the reading; the weakest is not moved to the
  // front.
  const weak = words
    .filter((word) => wordTone(word) === 'weak' && PLAIN_WORD.test(word.text))
    .slice(0, PRACTISED_WORDS);
  return (
    weak.length > 0 &&
    html`
      <div class="v3-pronunciation-weak">
        <h3>先练这 ${weak.length} 个词</h3>
        <p>重新录制单词、主动提交后，才会产生独立单词成绩。</p>
        ${weak.map(({ text }) => wordButton(text, cueIndex, html`练 <span lang="en">${text}</span> →`))}
      </div>`
  );
};

/** `record` at least names the sentence and its kind, in case the service has sent no record. */
export const pronunciationResult = (
  { scores, words: allWords = [] }: PronunciationResult,
  { kind, cueIndex = 0, attempts, bestScore }: Partial<PronunciationRecord> = {},
  referenceText = '',
): Markup => {
  // Stops before anything else is drawn, since the head and the verdict both need a valid total.
  if (!validScore(scores.overall)) return html`<p>服务未返回有效总分，请重新提交。</p>`;
  const words = allWords.slice(0, SHOWN_WORDS);
  // Compares the raw score, so 79.6 is displayed as 80 and still asks for another try.
  const good = scores.overall >= GOOD_FROM;
  const unit = kind === 'word' ? '这个词' : '这句';
  return html`
    <section class="v3-pronunciation-result">
      <p>本次跟读：<span lang="en">${referenceText}</span></p>
      ${scoreHead(scores, good ? '整体表达清晰' : '对照原声，再练一遍')}
      <div class="v3-pronunciation-words" role="group" aria-label="单词级发音结果">${words.map(wordChip)}</div>
      ${kind !== 'word' && weakWordsView(words, cueIndex)}
      ${validScore(bestScore) && html`<p>${unit}已练 ${attempts || 1} 次 · 最佳 ${Math.round(bestScore)} 分</p>`}
      <p>${good ? '继续对照原声模仿重音和节奏。' : '先练标出的漏读或发音较弱的词，再完整读一遍。'}</p>
      <small>评分受麦克风、环境噪声和口音影响，仅供练习参考。</small>
    </section>`;
};

/**
 * In a record of kind 'word', `sentence` holds the word itself, so it can be handed to the
 * practice button. A sentence gets a button that carries its start time instead.
 */
const historyRow = (record: PronunciationRecord): Markup => {
  const { kind, sentence, cueIndex, start, attempts, bestScore = 0, latestScore } = record;
  // Becomes false without a valid latest score, and the row then ends after the best one.
  const latest = validScore(latestScore) && ` · 最近 ${Math.round(latestScore)} 分`;
  const action =
    kind === 'word'
      ? wordButton(sentence, cueIndex, '独立单词再练')
      : html`<button type="button" data-study-history-start="${start}">回听原声</button>`;
  return html`
    <article>
      <p lang="en">${sentence}</p>
      <small>练习 ${attempts || 1} 次 · 最佳 ${Math.round(bestScore)} 分${latest}</small>
      ${action}
    </article>`;
};

export const pronunciationHistory = (
  records: readonly PronunciationRecord[],
  courseIds: readonly (string | undefined)[],
  kind: PracticeKind = 'sentence',
): Markup => {
  // Drops unscored records before anything is counted, while a best score of 0 stays in.
  const scoped = records.filter(({ courseId, bestScore }) => courseIds.includes(courseId) && validScore(bestScore));
  const ofKind = (wanted: PracticeKind) => scoped.filter((record) => record.kind === wanted);
  // The limit applies to the rows alone. The counts in the summary come from all records in
  // `scoped`, so 150 sentences are announced even though 100 are listed.
  const rows = ofKind(kind).slice(0, SHOWN_RECORDS);
  // The pressed state is derived from `kind`, so changing the tab takes a new rendering with the
  // other kind.
  const tab = (tabKind: PracticeKind, label: string) => html`
    <button type="button" class="v3-tab" data-score-history-kind="${tabKind}"
      aria-pressed="${String(tabKind === kind)}">${label}</button>`;
  return html`
    <details class="v3-pronunciation-history v3-fold">
      <summary>本期跟读记录 · ${ofKind('sentence').length} 句 · ${ofKind('word').length} 词</summary>
      <div role="group" aria-label="成绩类型">${tab('sentence', '整句')}${tab('word', '单词')}</div>
      ${rows.map(historyRow)}
      ${rows.length === 0 && html`<p>还没有本期${kind === 'word' ? '独立单词' : '整句'}成绩；录音并主动提交评分后显示。</p>`}
    </details>`;
};
