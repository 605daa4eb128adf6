// The documents about an episode: its summary, its whole text, its exercises and those of its programme.

import type { Course, OfficialDocument } from '../../catalogue/course';
import { documentReaderMarkup } from '../../catalogue/documents/reader_view';
import { mediaUrl } from '../../catalogue/media_address';
import { topicLabel } from '../../catalogue/topics';
import { timeLabel2 } from '../../core/values/labels';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { asList, asRecord, asText, asTexts, hasKey, isRecord, type JsonRecord } from '../../core/values/outside';
import { state } from '../../core/state';
import { subtitleLoadState } from './cue_cards';
import type { LearnCue } from './cues';

/**
 * In order of preference. The first field with text wins, so a blank summary falls through to the
 * description.
 */
const summaryFields = {
  zh: ['summaryZh', 'summary', 'description', 'intro', 'abstract'],
  en: ['summaryEn', 'descriptionEn', 'introEn', 'abstractEn'],
};

const documentKinds = { worksheet: '练习册', transcript: '官方文字稿', 'bilingual-transcript': '中英双语文稿' };

/**
 * A missing member has its own wording: without a date the sentence begins at 本集选自, and without a
 * channel it says 本栏目.
 */
const standardSummary = ({ publishDate, channel, title, topic }: Course): string =>
  `${publishDate ? `${publishDate} 发布，` : ''}本集选自 ${channel || '本栏目'}，围绕《${title || '本集视频'}》展开，` +
  `适合结合字幕进行听读、精听和重点表达积累。主题方向为${topicLabel(topic) || '真实英语'}，学习时可先把握主旨，再回放难句和关键词。`;

export const courseSummaries = (course: Course): { zh: string; en: string } => {
  // Reads the course as a plain record, since the fields are looked up by name. A member that is
  // no text counts as blank.
  const firstOf = (fields: string[]) => fields.map((field) => asText(asRecord(course)[field])).find(Boolean) ?? '';
  const [zh, en] = [firstOf(summaryFields.zh), firstOf(summaryFields.en)];
  // The standard sentence appears only if both languages are blank. With English alone, zh stays
  // empty.
  return { zh: zh || en ? zh : standardSummary(course), en };
};

const documentHeader = (tag: string, heading = '', hint = ''): Markup =>
  html`<header><small>${tag}</small><h2>${heading}</h2>${hint && html`<p>${hint}</p>`}</header>`;

/** The lines are blank until the lower panel fills them. */
export const renderTranscriptDocument = (cues: readonly LearnCue[]): Markup => {
  if (cues.length === 0) return subtitleLoadState();
  // Echo cues get no button but still count in the index, so data-cue stays the position in the
  // whole list: of three cues with an echo in the middle, 0 and 2 remain.
  return html`
    <article class="learning-document transcript-document">
      ${documentHeader('完整文稿', '中英双语逐句阅读', '点击任一句可跳转到对应音频位置。')}
      <div class="document-transcript-lines">
        ${cues.map(({ isEcho }, index) => !isEcho && html`<button type="button" data-cue="${index}"></button>`)}
      </div>
    </article>`;
};

export const transcriptLineContent = ({ start, en, zh }: LearnCue): Markup =>
  html`<time>${timeLabel2(start)}</time><b lang="en">${en}</b>${zh && html`<small>${zh}</small>`}`;

/** Reads a member of one entry of the guide. Empty for a member that is no text. */
type Entry = (member: string) => string;

/**
 * Anything that is no list gives no entries, and members that are no records are dropped before
 * the numbering.
 */
const entriesOf = (list: unknown): Entry[] =>
  asList(list)
    .filter(isRecord)
    .map((entry) => (member) => asText(entry[member]));

const vocabularyCard = (word: Entry): Markup => html`
  <article>
    <b lang="en">${word('term')}</b> <i>${word('partOfSpeech')}</i>
    <p>${word('meaningZh')}</p>
    ${word('exampleEn') && html`<small lang="en">${word('exampleEn')}</small>`}
    ${word('exampleZh') && html`<small>${word('exampleZh')}</small>`}
  </article>`;

/**
 * The answer stays folded away until the learner opens the entry. Chinese comes first in the
 * summary and the answer, with English standing in where it is blank.
 */
const question = (item: Entry, index: number): Markup => html`
  <details>
    <summary>${index + 1}. ${item('questionZh') || item('questionEn')}</summary>
    ${item('questionEn') && html`<p lang="en">${item('questionEn')}</p>`}
    <b>${item('answerZh') || item('answerEn')}</b>
    ${item('answerEn') && html`<small lang="en">${item('answerEn')}</small>`}
  </details>`;

const dictation = (item: Entry, index: number): Markup => html`
  <details>
    <summary>${index + 1}. <span lang="en">${item('promptEn')}</span></summary>
    <b lang="en">${item('answer')}</b>
    ${item('sentenceZh') && html`<p>${item('sentenceZh')}</p>`}
  </details>`;

const prompt = (item: Entry): Markup =>
  html`<li><b lang="en">${item('promptEn')}</b>${item('promptZh') && html`<p>${item('promptZh')}</p>`}</li>`;

const guideSections = (guide: JsonRecord): Markup[] => {
  const numbered = (items: Markup[]) => html`<ol>${items}</ol>`;
  // Gives a list of one section or none, so that spreading it leaves no heading without content.
  // Exercises are not framed, because they write their own numbers; goals and prompts get theirs
  // from the ol.
  const section = (title: string, items: Markup[], frame = (all: Markup[]): MarkupValue => all) =>
    items.length > 0 ? [html`<section><h3>${title}</h3>${frame(items)}</section>`] : [];
  const goals = asTexts(guide.learningGoals).map((goal) => html`<li>${goal}</li>`);
  const words = entriesOf(guide.vocabulary).map(vocabularyCard);
  return [
    ...section('学习目标', goals, numbered),
    ...section('重点词汇', words, (cards) => html`<div class="guide-vocabulary">${cards}</div>`),
    ...section('理解练习', entriesOf(guide.comprehension).map(question)),
    ...section('听写练习', entriesOf(guide.dictation).map(dictation)),
    ...section('表达与讨论', entriesOf(guide.discussion).map(prompt), numbered),
  ];
};

export const renderStudyGuide = ({ title, studyGuide: guide = {} }: Course): Markup => {
  const sections = guideSections(guide);
  // Only the sections count. A guide with nothing but a summary or a note gets the same message as
  // no guide.
  if (sections.length === 0) return html`<p class="empty-card">本期暂未配套课后练习。</p>`;
  const note = asText(guide.editorialNoteZh);
  return html`
    <article class="learning-document study-guide-document">
      ${documentHeader('课后练习', title, asText(guide.summaryZh))} ${sections} ${note && html`<footer>${note}</footer>`}
    </article>`;
};

const documentChoice = ({ path, kind = '', title }: OfficialDocument, selected: boolean): Markup => {
  // Also names the document when it has no title. An unknown or missing kind becomes 配套材料.
  const label = hasKey(documentKinds, kind) ? documentKinds[kind] : '配套材料';
  if (!path) return html`<div class="document-pending"><b>${title || label}</b><small>登录授权后可阅读</small></div>`;
  // The pressed state is made a string, because a bare false is drawn as nothing and the attribute
  // would lose its value.
  return html`
    <button type="button" class="official-document-choice" data-action="readOfficialDocument" data-document-path="${path}"
      aria-pressed="${String(selected)}"><b>${title || label}</b><small>${label} · 站内阅读 PDF</small></button>`;
};

export const renderOfficialDocuments = ({ officialDocuments: documents = [], sourcePage = '' }: Course): Markup => {
  const readable = documents.filter(({ path }) => path);
  // The remembered path may be from another course. Then the first readable document opens; if
  // there is none, selected is undefined and no reader is drawn.
  const selected = readable.find(({ path }) => path === state.officialDocumentPath) ?? readable[0];
  // The link to the programme's page is drawn only for an http or https address, in capitals or
  // not; a missing one has become an empty string and fails the test.
  return html`
    <article class="learning-document official-document-list">
      ${documentHeader('官方材料', '本期配套文档', '优先提供 BBC 官方讲义、练习册与文字稿。')}
      <div class="official-document-grid">
        ${documents.map((entry) => documentChoice(entry, entry === selected))}
        ${documents.length === 0 && html`<p>本期没有单独的 BBC 官方 PDF；可使用“完整文稿”和“课后练习”。</p>`}
      </div>
      ${selected && documentReaderMarkup(mediaUrl(selected.path), selected.title || '官方配套文档')}
      ${
        /^https?:\/\//i.test(sourcePage) &&
        html`<a class="source-page-link" href="${sourcePage}" target="_blank" rel="noopener noreferrer">查看 BBC 原始节目页面 ↗</a>`
      }
    </article>`;
};
