// A word as it is taught: its sound, meaning and sentences, the way to their film, and the learner's own note.

import type { WordSkillRecord } from '../../accounts/journal/word_values';
import { firstOfEach } from '../../core/values/lists';
import { boxText, html, type Markup, type MarkupValue } from '../../core/markup';
import { forgetTypedTexts, typedText } from '../../core/storage/typed_texts';
import { asNumber } from '../../core/values/outside';
import { phoneticLabel } from '../../words/core_words';
import { CORE_COURSE, type WordCard } from '../../words/word_card';
import { cardCourseTitle } from '../../words/card_texts';
import { action, cat, figures, fold, lookOfTerm, playLabel } from '../pieces';
import { isDue, isRecalledForLong, isSettled } from '../rules/skill_schedule';
import { memorySkills } from '../rules/word_memory';
import { sightingsOf, wordNoteKey, type SavedCard, type WordNote, type WordRow } from '../rules/word_rows';
import { speak, wordsOf, type Page, type PageCommands, type PageForms } from './page_state';

/**
 * A card met in more places than this gets buttons for its first three; the others still count as
 * film sources.
 */
const MOST_SOURCE_BUTTONS = 3;

/** The places in films where the word was met. Some cards list their own place among the sources, too. */
const filmSources = (card: WordCard): WordCard[] =>
  firstOfEach(
    sightingsOf(card).filter(({ courseId }) => courseId && courseId !== CORE_COURSE),
    ({ courseId, start }) => `${courseId} ${start}`,
  );

/**
 * This reads the same filtered list as the source buttons, so a card with only starter-course
 * sources has no video and the word's own screen draws no link to a film.
 */
export const hasVideo = (card: WordCard): boolean => filmSources(card).length > 0;

export const meaningLabel = ({ meaning }: WordRow): string => meaning || '释义待补充';

const caption = (text: string): Markup => html`<p class="vw-caption">${text} · 柏川编写</p>`;

const inBothLanguages = (sentence?: string, translation?: string): Markup =>
  html`<p lang="en">${sentence}</p>${translation && html`<p>${translation}</p>`}`;

const teachingExample = ({ id, exampleSentence, exampleTranslation }: SavedCard): MarkupValue =>
  exampleSentence &&
  html`
    ${caption('先会这一句')}
    <blockquote data-teaching-example>
      ${inBothLanguages(exampleSentence, exampleTranslation)}${action('example', playLabel('听这句话'), { data: { id } })}
    </blockquote>`;

/**
 * The sentence that came with the card. Its label depends on where it comes from, which is decided
 * by object identity: sightingsOf has to hand back the card itself for the film case, since an
 * equal copy would end up under the practice label.
 */
const ownSentence = (card: SavedCard): MarkupValue => {
  const { id, sentence, translation } = card;
  // When the card's sentence is also its teaching example, it already stands above, so it is not
  // printed a second time.
  if (!sentence || sentence === card.exampleSentence) return '';
  const quotation = html`
    <blockquote>
      ${inBothLanguages(sentence, translation)}${action('sentence', playLabel('读原句'), { data: { id } })}
    </blockquote>`;
  // A word that was added by hand keeps its example from the starter words, even after it was met in a film.
  return filmSources(card)[0] === card
    ? fold(`视频里的原句 · ${cardCourseTitle(card) || '来源课程'}`, quotation)
    : [caption('练习例句'), quotation];
};

/**
 * Each button carries a position in filmSources(card), not a film's id. The source command builds
 * that list again on the tap and picks by the position, so both have to filter and order the
 * sources alike.
 */
const sourceButtons = (card: SavedCard): MarkupValue => {
  // With five film sources the count is 3 and the buttons carry the positions 0, 1 and 2, labelled
  // 1 to 3. With a single source the label has no number.
  const count = Math.min(MOST_SOURCE_BUTTONS, filmSources(card).length);
  const buttons = Array.from({ length: count }, (_, index) =>
    action('source', playLabel(count > 1 ? `原句 ${index + 1}` : '回看视频原句'), {
      data: { id: card.id, 'source-index': index },
    }),
  );
  return count > 0 && html`<div class="vw-sources">${buttons}</div>`;
};

/**
 * The order of the tests decides the label. A settled skill that has become due is no longer
 * called stable: it falls through to its last outcome, so a miss reads as needing work and
 * anything else is told apart by whether help was used.
 */
const skillState = (skill: WordSkillRecord | undefined): string => {
  if (!skill) return '待练习';
  // The clock is read at drawing time, so the label can change between two redraws without a new
  // answer.
  if (isSettled(skill) && !isDue(skill, Date.now())) return isRecalledForLong(skill) ? '跨日回忆稳定' : '跨日辨认稳定';
  if (skill.lastOutcome === 'again') return '待加强';
  return skill.assisted ? '借助提示' : '本次独立完成';
};

/**
 * The four skills are kept apart, so a word can be stable in meaning and still unpractised in
 * spelling. The labels are the object's keys, and their order here is the order on the screen.
 */
const dimensionView = ({ value }: WordRow): Markup => {
  const { meaning, listening, spelling, usage } = memorySkills(value);
  const states = Object.entries({ 词义: meaning, 听辨: listening, 拼写: spelling, 运用: usage });
  return figures(
    states.map(([label, skill]) => [label, skillState(skill)]),
    'vw-skills',
  );
};

/**
 * The dictionary's meaning comes first here, whatever meaning the head of the word shows. The
 * row's meaning stands in when there is none, and a fixed text when both are empty.
 */
const furtherUses = ({ card, dictionaryMeaning, meaning }: WordRow): Markup => {
  const { usageNote, exampleSentence, exampleTranslation, collocations = [], dictionaryProvider } = card;
  return html`
    <p>${dictionaryMeaning || meaning || '暂无补充释义'}</p>
    ${usageNote && html`<p>${usageNote}</p>`}
    ${exampleSentence && [caption('换个场景'), inBothLanguages(exampleSentence, exampleTranslation)]}
    ${collocations.length > 0 && html`<p>常见搭配 · ${collocations.join(' · ')}</p>`}
    ${dictionaryProvider?.startsWith('ecdict@') && html`<small>释义参考 ECDICT 开源词典。</small>`}`;
};

/** Only call it for a word that is then drawn, because it notes that the word was shown. */
export const wordContent = ({ workshop }: Page, row: WordRow, { compact = false } = {}): Markup => {
  const { card, note } = row;
  const { id, term } = card;
  // This runs while the markup is being built, before anything is on the screen, so building the
  // content twice also reports the word twice.
  workshop.exposeWord(id);
  return html`
    <section class="vw-word" data-id="${id}">
      <div class="vw-word-head">
        <h2 id="vw-term" lang="en" ${lookOfTerm(term)}>${term}</h2>${action('speak', playLabel(), { data: { id }, label: `听 ${term} 的发音` })}
        <p>${phoneticLabel(term, card)} ${card.partOfSpeech}</p>
        <p id="vw-meaning" class="vw-word-meaning">${meaningLabel(row)}</p>
        ${cat('reading')}
      </div>
      ${teachingExample(card)}${ownSentence(card)}${sourceButtons(card)}
      ${note.note && html`<p class="vw-word-note">我的笔记：${note.note}</p>`}
      ${!compact && dimensionView(row)}
      ${fold('更多释义与用法', furtherUses(row))}
    </section>`;
};

/** The name under which a field's text is kept until it is saved. */
export const noteField = (name: string, id = ''): string => `word-${name}-${id}`;

/**
 * The order matters: notes() takes the two texts apart by position, first the note, then the
 * meaning.
 */
const noteFields = (id?: string): string[] => [noteField('note', id), noteField('meaning', id)];

/**
 * A field that the learner has emptied counts as unsaved as well, because an empty text is not
 * undefined.
 */
export const hasUnsavedNote = ({ card }: WordRow): boolean =>
  noteFields(card.id).some((field) => typedText(field) !== undefined);

/**
 * The form is filled from what was typed but not yet saved, and from the saved note otherwise, so
 * a redraw does not throw away half a sentence.
 */
export const notes = (row: WordRow): Markup => {
  // The defaults apply to undefined alone. If the saved note is "low tide" and the learner has
  // cleared the box, the typed text is '' and the box stays empty instead of filling up again.
  const [note = row.note.note, meaning = row.note.meaning] = noteFields(row.card.id).map(typedText);
  return html`
    <form class="vw-notes" data-id="${row.card.id}" data-vw-form="note">
      <label class="v3-field">
        <span>我的记忆提示</span>
        <textarea name="note" maxlength="800" rows="3" placeholder="联系一个场景、画面或自己的句子">${boxText(note)}</textarea>
      </label>
      <label class="v3-field">
        <span>我的释义（可选）</span>
        <input name="meaning" maxlength="240" placeholder="查证后补充，不会改写词典释义" value="${meaning}">
      </label>
      <button class="v3-secondary">保存提示</button><small>个人联想不当作词源或拼读规则。</small>
    </form>`;
};

/**
 * The change is laid over the row's present note and the whole is stored. That is why saving the
 * texts keeps the unfamiliar mark, and switching the mark keeps the texts. The result tells the
 * caller whether it may go on.
 */
export const saveNote = ({ options }: Page, { card, note }: WordRow, change: Partial<WordNote>): boolean =>
  options.save(wordNoteKey(card), { ...note, ...change });

/**
 * Builds the command for one text of the card. The card is looked up at the tap, not at the
 * drawing, so a button whose word has since left the collection does nothing.
 */
const speaking =
  (field: 'term' | 'exampleSentence' | 'sentence'): PageCommands[string] =>
  (page, { id }) => {
    const card = wordsOf(page).rowOf(id)?.card;
    if (card) speak(page, card, card[field]);
  };

/** The workshop's message is only drawn on its own screens, so the page shows it elsewhere. */
export const showWorkshopMessage = ({ ui, workshop }: Page): void => {
  // On the workshop's own screens the message is left where it is, because taking it here would
  // move it to the page.
  if (!workshop.active()) ui.message = workshop.takeMessage();
};

export const wordCommands: PageCommands = {
  speak: speaking('term'),
  example: speaking('exampleSentence'),
  sentence: speaking('sentence'),
  // The workshop has to agree to be suspended before the page goes to the film. If it does not,
  // the learner stays and sees the workshop's message.
  source: (page, { id, sourceIndex }) => {
    const card = wordsOf(page).rowOf(id)?.card;
    if (!card) return;
    if (page.workshop.suspendForSource()) page.options.go('source', filmSources(card)[asNumber(sourceIndex)]);
    else showWorkshopMessage(page);
  },
};

export const noteForms: PageForms = {
  note: (page, field, { id }) => {
    const row = wordsOf(page).rowOf(id);
    // An unknown word or a refused save ends here, before the typed texts are forgotten. In the
    // other order a failed save would lose what the learner wrote.
    if (!row || !saveNote(page, row, { note: field('note'), meaning: field('meaning') })) return;
    forgetTypedTexts(...noteFields(id));
    page.ui.message = '记忆提示已保存。';
  },
};
