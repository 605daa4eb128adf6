// The PDFs of an episode, put together from four pages: the text in both languages, words and notes, questions, and
// their answers, which nobody should see while writing.

import type { Browser } from 'playwright-core';
import type { DocumentKind, Episode } from '../../server/catalogue/episode';
import { html, type Markup } from '../../src/core/markup';
import { printPdf } from '../printing';

/**
 * The page break is set between sections, not before each one, so a document doesn't open with an
 * empty page.
 */
const style = `
  body { margin: 0; color: #22282e; font: 11pt/1.55 'Noto Sans CJK SC', sans-serif; }
  section + section { break-before: page; }
  header { padding-bottom: 6pt; border-bottom: 0.5pt solid #c9ced3; color: #5d6670; font-size: 9pt; }
  h1 { margin: 18pt 0 0; font-size: 20pt; }
  h2 { margin: 20pt 0 8pt; color: #1d5468; font-size: 13pt; }
  p { margin: 0; }
  li { margin-bottom: 9pt; }
  .quiet { color: #5d6670; }
  .writing-line { height: 30pt; margin-bottom: 18pt; border-bottom: 0.5pt solid #c9ced3; }
`;

const bilingual = (en: string, zh: string) => html`<p>${en}</p><p class="quiet">${zh}</p>`;

/**
 * The list numbers sentences by their place. That can differ from the number in a sentence's id,
 * which stays the same when another sentence is put before it.
 */
const textPage = ({ title, titleZh, sentences }: Episode) => html`
  <h1>${title}</h1>
  <p class="quiet">${titleZh}</p>
  <h2>双语文稿</h2>
  <ol>${sentences.map(({ en, zh }) => html`<li>${bilingual(en, zh)}</li>`)}</ol>`;

const wordsPage = ({ words, notes }: Episode) => html`
  <h2>本期词语</h2>
  <ol>
    ${words.map(
      (word) => html`
        <li>
          <p><b>${word.term}</b> ${word.phonetic} ${word.partOfSpeech} ${word.meaning}</p>
          ${bilingual(word.exampleEn, word.exampleZh)}
        </li>`,
    )}
  </ol>
  <h2>句子讲解</h2>
  ${notes.map(({ groups, explanation }) => bilingual(groups.join(' / '), explanation))}`;

/**
 * Questions and answers are numbered by separate lists over the same array. Sorting or filtering
 * one page without the other would put answer 3 beside the wrong question.
 */
const questionsPage = ({ questions, goals }: Episode) => html`
  <h2>听后练习</h2>
  <ol>
    ${questions.map(
      ({ questionEn, questionZh }) => html`<li>${bilingual(questionEn, questionZh)}<p class="writing-line"></p></li>`,
    )}
  </ol>
  <h2>我能做到</h2>
  <ul>${goals.map((goal) => html`<li>${goal}</li>`)}</ul>`;

const answersPage = ({ questions }: Episode) => html`
  <h2>参考答案</h2>
  <ol>${questions.map(({ answerEn, answerZh }) => html`<li>${bilingual(answerEn, answerZh)}</li>`)}</ol>`;

/**
 * The order here is the order of the printed pages, so the answers come last, on a page of their
 * own. A new document kind doesn't compile until it has an entry.
 */
const pagesOf: Record<DocumentKind, ((episode: Episode) => Markup)[]> = {
  'bilingual-transcript': [textPage],
  handout: [textPage, wordsPage, questionsPage, answersPage],
  quiz: [questionsPage, answersPage],
};

/**
 * Each section repeats the header, so a sheet still tells its episode when the pages are
 * separated.
 */
export const documentMarkup = (episode: Episode, kind: DocumentKind): Markup => html`
  <!doctype html>
  <html lang="zh-CN">
  <title>${episode.titleZh}</title>
  ${pagesOf[kind].map(
    (page) => html`
      <section>
        <header>${episode.programme} · ${episode.titleZh}</header>
        ${page(episode)}
      </section>`,
  )}`;

/**
 * The style goes to the printer beside the markup, so a comparison of two markups says nothing
 * about it.
 */
export const printDocument = (browser: Browser, markup: Markup): Promise<Buffer> => printPdf(browser, markup, style);
