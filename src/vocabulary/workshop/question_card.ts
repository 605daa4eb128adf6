// One question: what each mode asks, the three ways to answer, and how an answer is judged.

import type { QuestionMode } from '../../accounts/journal/word_values';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { cat, lookOfTerm, playLabel, primary, secondary, spellingField, workshopAction } from '../pieces';
import { literally, withoutEnglish, type PracticeQuestion } from '../rules/questions';
import { correctSpelling, type WordRow } from '../rules/word_rows';
import { record } from './answers';
import { asksForChoice, LONGEST_ANSWER, type WorkshopDraft } from './session';
import { persist, type Workshop, type WorkshopCommands } from './workshop_state';

export const ANSWER_FIELD = 'workshop-answer';

interface Asked {
  question: PracticeQuestion;
  row: WordRow;
  draft: WorkshopDraft;
}

/**
 * The `heard` flag changes only the line under the button. The learner may answer before the sound
 * has ended.
 */
const audioCard = (instruction: string, { heard }: WorkshopDraft): Markup => html`
  <h2>${instruction}</h2>
  <div class="ws-audio">
    ${workshopAction('hear', playLabel('点击听单词'), secondary)}
    <p>${heard ? '点击可以再听一次' : '听清即可作答，也可重复播放'}</p>
    ${cat('listening')}
  </div>`;

/** Prefers a word that begins with the term to one that only contains it, such as "the" for "he". */
const underlined = (sentence: string, term: string): MarkupValue => {
  const find = (pattern: string) => new RegExp(pattern, 'i').exec(sentence);
  // The whole word is tried first, then the start of a word, then any place. For "run" in "The
  // trunk is running" the first pattern fails and the second finds "running", not the letters
  // inside "trunk".
  const found = find(`\\b${literally(term)}\\b`) ?? find(`\\b${literally(term)}`) ?? find(literally(term));
  if (!found) return sentence;
  // The text is taken from the sentence and not from the term, because the search ignores case:
  // "Run" at the start of a sentence stays as it was written.
  const [written] = found;
  return html`${sentence.slice(0, found.index)}<u>${written}</u>${sentence.slice(found.index + written.length)}`;
};

/**
 * The Record type demands a prompt for each mode, so a new mode does not compile without one.
 * Where the learner has to come up with the word, the meaning passes through withoutEnglish, which
 * keeps the answer out of the prompt.
 */
const prompts: Record<QuestionMode, (asked: Asked) => Markup> = {
  meaning: ({ row }) =>
    html`<h2 lang="en" ${lookOfTerm(row.card.term)}>${row.card.term}</h2>${workshopAction('hear', '听单词发音')}`,
  audio: ({ draft }) => audioCard('听一听，选出正确的意思', draft),
  // An empty writtenAs falls back to the term, which is why this is `||` and not `??`.
  context: ({ row: { card } }) => html`
    <small>这句话里，划线词是什么意思？</small><p lang="en">${underlined(card.sentence ?? '', card.writtenAs || card.term)}</p>`,
  tiles: ({ row }) => html`<h2>${withoutEnglish(row.meaning)}</h2><p>按顺序点选字母，组成英文。</p>`,
  spelling: ({ row }) => html`<h2>${withoutEnglish(row.meaning)}</h2><p>试着回忆，写出英文。</p>`,
  listening: ({ draft }) => audioCard('听一听，写出英文单词', draft),
  usage: ({ question: { sentence, translation } }) => html`
    <small>换个场景，用一用</small><p lang="en">${sentence}</p><p>${translation || '填入适合这个场景的英文单词。'}</p>`,
  recall: ({ row }) => html`
    ${cat('reading')}<small>先想一想，暂时不看英文</small><h2>${withoutEnglish(row.meaning)}</h2>
    <p>你能说出这个词吗？在心里想好，或轻声说出来。</p>`,
};

/**
 * Choosing and confirming are two steps, so a choice can still be changed. A negative
 * selectedChoice means that none is made yet and keeps the confirm button disabled. The letters
 * reach only to the fourth option.
 */
const choices = ({ question: { options = [] }, draft: { selectedChoice } }: Asked): Markup => {
  const buttons = options.map((option, index) =>
    workshopAction('choice', html`<i class="ws-ring">${'ABCD'[index]}</i><span>${option}</span>`, {
      data: { index },
      pressed: index === selectedChoice,
    }),
  );
  return html`
    <div class="ws-options">${buttons}</div>
    ${workshopAction('check-choice', '确认答案', { ...primary, disabled: selectedChoice < 0 })}`;
};

/**
 * The draft holds places in `tiles`, not letters, which keeps two equal letters apart. With the
 * tiles p, l, a, e, p the places 2, 0, 4, 1, 3 give "apple".
 */
const builtWord = ({ tiles = [] }: PracticeQuestion, { picked }: WorkshopDraft): string =>
  picked.map((index) => tiles[index]).join('');

const letterTiles = ({ question, draft }: Asked): Markup => {
  const built = builtWord(question, draft);
  const tiles = question.tiles?.map((tile, index) => {
    // Only the face of the tile is replaced, since a space would look like an empty button.
    // builtWord still joins the real space.
    const letter = tile === ' ' ? '空格' : tile;
    // A tile is disabled by its place, so the second "p" can still be picked after the first.
    const disabled = draft.picked.includes(index);
    return workshopAction('tile', letter, { data: { index }, label: `字母 ${letter}`, disabled });
  });
  return html`
    <p class="ws-built" aria-label="已选字母">${built ? html`<span lang="en">${built}</span>` : '点选下方字母'}</p>
    <div class="ws-tiles">${tiles}</div>
    <div class="ws-undo">${workshopAction('undo', '退一格', { disabled: !built })}${workshopAction('clear', '重新拼')}</div>
    ${workshopAction('check-tiles', '确认拼写', { ...primary, disabled: !built })}`;
};

const typedAnswer = ({ question, draft }: Asked): Markup => html`
  <form class="ws-write" data-ws-form="answer">
    ${spellingField('ws-answer', ANSWER_FIELD, draft.answer)}
    <button class="v3-primary">${question.mode === 'usage' ? '核对用法' : '确认拼写'}</button>
  </form>`;

const answerAndHelp = (asked: Asked, hint: MarkupValue): Markup => {
  // The test for options comes first, then the one for tiles. Every other mode that gets here is
  // answered by typing; recall does not, as questionCard sends it to selfCheck.
  const control = asksForChoice(asked.question) ? choices : asked.question.mode === 'tiles' ? letterTiles : typedAnswer;
  return html`
    <div class="ws-answer">${control(asked)}</div>
    <div class="ws-help">${workshopAction('hint', '看提示')}${workshopAction('forgot', '还没记住')}</div>
    ${hint}`;
};

/**
 * The answer doubles as the switch: while it is empty only the reveal button is there, and the two
 * self-check buttons come together with the answer.
 */
const selfCheck = (answer: MarkupValue): Markup =>
  answer
    ? html`
      ${answer}
      <p class="ws-guide">自己核对，不打分，也不会直接标为掌握。</p>
      <div class="ws-foot">
        ${workshopAction('self-yes', '我想起来了', primary)}${workshopAction('self-no', '还不太确定', secondary)}
      </div>`
    : html`<div class="ws-answer">${workshopAction('reveal', '想好了，揭晓答案', primary)}</div>`;

export const questionCard = ({ draft, session, host }: Workshop, question: PracticeQuestion, row: WordRow): Markup => {
  const asked = { question, row, draft };
  const recalling = question.mode === 'recall';
  // A recall opens by the draft's own flag, the other modes by the hint of the session.
  const showsWord = recalling ? draft.recallRevealed : session?.hint;
  const word = showsWord && html`<div class="ws-hint">${host.wordContent(row, { compact: true })}</div>`;
  return html`
    <article class="${classes('ws-question', recalling && showsWord && 'is-open')}" data-mode="${question.mode}">
      <div class="ws-prompt">${prompts[question.mode](asked)}</div>
      ${recalling ? selfCheck(word) : answerAndHelp(asked, word)}
    </article>`;
};

const currentQuestion = ({ session }: Workshop): PracticeQuestion | undefined => session?.questions[session.pos];

/**
 * The draft is replaced and not altered, then stored at once, so a half-finished answer is kept
 * with the set.
 */
const changeDraft = (workshop: Workshop, change: Partial<WorkshopDraft>): void => {
  workshop.draft = { ...workshop.draft, ...change };
  persist(workshop);
};

const takeHint = (workshop: Workshop, change: Partial<WorkshopDraft> = {}): void => {
  // The hint is set before changeDraft, whose call to persist then stores both changes together.
  if (workshop.session) workshop.session.hint = true;
  changeDraft(workshop, change);
};

/**
 * Plurals that are words of their own, and which the Chinese meaning fits as well. A plural with "s" is not taken for the
 * word, since "homeworks" would then be right, too.
 */
const OWN_PLURALS = new Map([
  ['child', 'children'],
  ['foot', 'feet'],
  ['man', 'men'],
  ['mouse', 'mice'],
  ['person', 'people'],
  ['tooth', 'teeth'],
  ['woman', 'women'],
]);

const checkSpelling = (workshop: Workshop, answer: string): void => {
  const { mode, answer: expected } = currentQuestion(workshop) ?? {};
  record(workshop, ({ card: { term } }) => {
    // Only the spelling mode accepts these plurals, because its prompt is the Chinese meaning
    // alone. For "child" it takes "children" as well, while a listening question, where the word
    // was heard, does not.
    const isPlural = mode === 'spelling' && correctSpelling(answer, OWN_PLURALS.get(term) ?? '');
    return { correct: isPlural || correctSpelling(answer, expected ?? term), answer };
  });
};

export const keepTypedAnswer = (workshop: Workshop, typed: string): void =>
  changeDraft(workshop, { answer: typed.slice(0, LONGEST_ANSWER) });

/**
 * Blank input brings a message and no result, so an accidental submit does not count as a mistake.
 */
export const submitTypedAnswer = (workshop: Workshop, typed: string): void => {
  if (typed.trim()) checkSpelling(workshop, typed);
  else workshop.message = '先输入英文，或选择“还没记住”。';
};

export const questionCommands: WorkshopCommands = {
  // The option buttons compare their place with selectedChoice by `===`, so the index is turned
  // into a number first.
  choice: (workshop, { index }) => changeDraft(workshop, { selectedChoice: Number(index) }),
  'check-choice': (workshop) => {
    const question = currentQuestion(workshop);
    const answer = question?.options?.[workshop.draft.selectedChoice];
    // With no option selected the answer is undefined and nothing is recorded. The texts are
    // compared, not the places, so the order of the options does not matter.
    if (answer !== undefined) record(workshop, () => ({ correct: answer === question?.answer, answer }));
  },

  // The Set drops a tile that is already picked and keeps the order of the picks. A stored draft
  // with the same tile twice would be refused by validSession.
  tile: (workshop, { index }) =>
    changeDraft(workshop, { picked: [...new Set([...workshop.draft.picked, Number(index)])] }),
  undo: (workshop) => changeDraft(workshop, { picked: workshop.draft.picked.slice(0, -1) }),
  clear: (workshop) => changeDraft(workshop, { picked: [] }),
  'check-tiles': (workshop) => {
    const question = currentQuestion(workshop);
    if (question) checkSpelling(workshop, builtWord(question, workshop.draft));
  },

  hint: (workshop) => takeHint(workshop),
  // No answer is passed along, so the feedback has no comparison to show.
  forgot: (workshop) => record(workshop, () => ({ correct: false })),
  // This goes through takeHint, so revealing a recall also marks the question as one where help
  // was used.
  reveal: (workshop) => takeHint(workshop, { recallRevealed: true }),
  'self-yes': (workshop) => record(workshop, () => ({ correct: true, selfChecked: true })),
  'self-no': (workshop) => record(workshop, () => ({ correct: false, selfChecked: true })),
};
