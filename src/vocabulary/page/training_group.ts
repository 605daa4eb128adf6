// Finishes the groups of words that an earlier version has left on a device, and begins none. Can be removed at the end
// of 2027, with its style sheet. A group that is unfinished by then is dropped.

import * as v from 'valibot';
import { listOf, text, whole } from '../../accounts/journal/value_shapes';
import { isDistinct } from '../../accounts/journal/word_values';
import { momentLabel } from '../../core/values/device_days';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { stopEnglishAudio } from '../../words/speech';
import type { Collection } from '../collection';
import {
  action,
  back,
  backLabel,
  belowWord,
  figures,
  primary,
  recorderPlace,
  secondary,
  spellingField,
  unreadWords,
} from '../pieces';
import { advanceWord, answerTime, CLOCK_IS_BEHIND } from '../rules/word_memory';
import { correctSpelling, type WordRow } from '../rules/word_rows';
import { isIndependent } from '../workshop/session';
import { speak, wordsOf, type Page, type PageCommands, type PageForms } from './page_state';
import { hasUnsavedNote, notes, saveNote, wordContent } from './word_content';

/**
 * The shape that stored text must have before it is taken up as a group. `hint` may be missing or
 * hold any value, because the code here asks just whether it is truthy.
 */
const groupShape = v.object({
  version: v.literal(1),
  id: text(100),
  /** The ids of the cards in the order of study, and again in the order of the check. */
  ids: listOf(v.string(), 5, 1),
  order: v.array(v.string()),
  stage: v.picklist(['study', 'check', 'report']),
  pos: whole(0),
  results: v.array(v.object({ id: v.string(), correct: v.boolean(), assisted: v.boolean() })),
  hint: v.optional(v.unknown()),
});

export type WordTrainingSession = v.InferOutput<typeof groupShape>;

type Result = WordTrainingSession['results'][number];

/**
 * The shape cannot compare one field with another, so the links between them are checked here.
 * Code further down indexes `order` by `pos` and looks for a single result per card.
 */
const validGroup = (stored: unknown): stored is WordTrainingSession => {
  if (!v.is(groupShape, stored)) return false;
  const { ids, order, pos, results } = stored;
  const areOwn = (named: string[]) => isDistinct(named) && named.every((id) => ids.includes(id));
  // `order` must name as many cards as `ids`, all different and all from it, which makes it a
  // reordering. It also rules out a duplicate in `ids`: ['a', 'a'] would need two different ids in
  // `order`. `pos` may equal the length, since the report is reached by stepping past the last
  // card, from 4 to 5 in a group of five.
  return pos <= ids.length && order.length === ids.length && areOwn(order) && areOwn(results.map(({ id }) => id));
};

const groupKey = (owner: string) => recordKey('bcnWordSessionV1', owner);

/**
 * Nothing is written here, so a record that cannot be used stays in storage. Text that does not
 * parse gives a message; a missing record becomes null, fails the check and leaves the page
 * without a group, silently.
 */
export const restoreGroup = ({ ui, options }: Page): void => {
  try {
    const stored: unknown = JSON.parse(options.storage().getItem(groupKey(ui.owner)) ?? 'null');
    if (validGroup(stored)) ui.session = stored;
  } catch {
    ui.message = '上次训练草稿暂时无法读取，已保留原记录。';
  }
};

/**
 * Without a session this stores null, which `restoreGroup` reads as no group. That is how a
 * finished group is dropped. If storing fails, the group goes on in memory and the learner is
 * told.
 */
const checkpoint = ({ ui, options }: Page): void => {
  if (tryStore(options.storage(), groupKey(ui.owner), JSON.stringify(ui.session ?? null))) return;
  ui.message = '本机空间不足，进度未能保存。请释放空间后重试。';
};

/**
 * One `pos` counts through `ids` during the study and through `order` during the check, so it has
 * to go back to 0 between the two.
 */
const current = ({ stage, ids, order, pos }: WordTrainingSession, words: Collection): WordRow | undefined =>
  words.rowOf((stage === 'study' ? ids : order)[pos]);

/**
 * A result for the current card means that it has been answered: `checkCard` then shows the
 * verdict in place of the form, and `record` refuses a second answer.
 */
const resultOf = ({ results }: WordTrainingSession, { card }: WordRow) => results.find(({ id }) => id === card.id);

/**
 * The test matches the one in `moveOn`. With five cards, `pos` 3 still offers the next word, and
 * `pos` 4 shows the label that ends the stage.
 */
const nextButton = ({ ids, pos }: WordTrainingSession, command: string, lastLabel: string): Markup =>
  html`<div class="ws-foot">${action(command, pos + 1 < ids.length ? '下一个词' : lastLabel, belowWord)}</div>`;

const studyCard = (page: Page, group: WordTrainingSession, row: WordRow): Markup => html`
  <article>
    ${wordContent(page, row)}
    <div class="vw-method-line"><b>看 · 听 · 想</b><p>读一读，听发音核对；联系原句，再用自己的话说说意思。</p></div>
    ${recorderPlace(row.card.id)}${notes(row)}${nextButton(group, 'study-next', '打乱顺序，开始检查')}
  </article>`;

const playbackCaptions = { playing: '正在播放…', played: '已播放，可以作答；需要时可再次听。' };

const prompt = ({ ui: { mode, playback } }: Page, { meaning }: WordRow): Markup =>
  mode === 'listening'
    ? html`
      ${action('listen', '播放单词', secondary)}
      <p data-vw-audio>${playback ? playbackCaptions[playback] : '播放结束后可以作答；请确认媒体音量已开启。'}</p>`
    : html`
      <h2>${meaning || '本词暂缺可用释义'}</h2>
      <p>写出这张词卡的英文拼写。${!meaning && html`<br>补充查证后的释义，或切换到听音拼写再检查。`}</p>`;

const verdict = (page: Page, group: WordTrainingSession, row: WordRow, result: Result): Markup => {
  // Shown when the answer does not count as independent: a correct one was helped by the hint, any
  // other was wrong or given up.
  const shortOfIt = result.correct ? '借助提示完成' : '再记一次，没关系';
  return html`
    <div class="vw-result" role="status">
      <h3>${isIndependent(result) ? '拼写正确' : shortOfIt}</h3>
      ${wordContent(page, row)}
      <p>${isIndependent(result) ? '已记录本次拼写，下次到期后再检查。' : '这个词会优先进入复习，10 分钟后再试。'}</p>
      ${nextButton(group, 'check-next', '查看本组小结')}
    </div>`;
};

/**
 * Spelling from the meaning is impossible when the card has none. Listening needs no meaning, so
 * that mode stays open for such a card.
 */
const lacksPrompt = ({ ui }: Page, { meaning }: WordRow): boolean => ui.mode === 'spelling' && !meaning;

const hintBlock = (page: Page, row: WordRow): MarkupValue => [
  wordContent(page, row),
  row.note.note && html`<p class="vw-word-note">我的提示：${row.note.note}</p>`,
];

const answerForm = (page: Page, { hint }: WordTrainingSession, row: WordRow): Markup => html`
  <form class="ws-write" data-vw-form="answer">
    ${spellingField('vw-answer', 'answer', page.ui.answer)}
    <button class="v3-primary" ${lacksPrompt(page, row) && 'disabled'}>核对拼写</button>
  </form>
  <div class="ws-help">${action('hint', '看提示')}${action('forgot', '还没记住')}</div>
  ${!!hint && html`<div class="ws-hint">${hintBlock(page, row)}</div>`}`;

/**
 * The keys of the two modes are also the names of their commands. They are disabled once there is
 * a result, which was recorded under the mode of that moment.
 */
const checkCard = (page: Page, group: WordTrainingSession, row: WordRow): Markup => {
  const result = resultOf(group, row);
  const modes = Object.entries({ spelling: '看义拼写', listening: '听音拼写' }).map(([mode, label]) =>
    action(mode, label, { look: 'v3-tab', pressed: mode === page.ui.mode, disabled: !!result }),
  );
  return html`
    <article class="vw-check">
      <div class="vw-check-mode" role="group" aria-label="检查方式">${modes}</div>
      <small>先回忆，再核对</small>
      ${prompt(page, row)}${result ? verdict(page, group, row, result) : answerForm(page, group, row)}
    </article>`;
};

/**
 * A card that has left the collection gets no line but still counts in the figures: five results
 * with one card gone show 5 checked and four lines.
 */
const report = ({ results }: WordTrainingSession, { rowOf }: Collection): Markup => {
  const spelt = results.filter(isIndependent).length;
  const lines = results
    .flatMap(({ id }) => rowOf(id) ?? [])
    .map(
      ({ card, value: { dueAt } }) =>
        html`<li><b lang="en">${card.term}</b><span>${dueAt ? momentLabel(dueAt) : '待同步确认'}</span></li>`,
    );
  return html`
    <section class="vw-summary vw-training">
      <small>一小组，也是一点进步</small><h2>本组完成</h2>
      ${figures(Object.entries({ 已检查: results.length, 独立拼对: spelt, 需要巩固: results.length - spelt }))}
      <p>本组单词已在词本中，复习时间按实际作答逐词安排。</p>
      <ul>${lines}</ul>
      <p>本组小结只反映这次拼写练习。隔天还能想起来，才会逐步计入“已巩固”。</p>
      <p>继续从视频或推荐词组添加单词到单词本，随时进入每日学词。</p>
      ${action('finish', '完成，回到词本', primary)}
    </section>`;
};

export const training = (page: Page, group: WordTrainingSession, words: Collection): Markup => {
  const { stage, pos, ids } = group;
  // This comes before the search for a row, because `pos` is past the last card by now and would
  // find none.
  if (stage === 'report') return report(group, words);
  const row = current(group, words);
  // While the cards are not ready, a missing row does not prove that the card is gone. So this
  // screen offers to pause, which keeps the group, whereas the next one offers to finish, which
  // drops it.
  if (!row && !words.cardsReady) {
    const pause = action('pause', '暂存返回', secondary);
    return html`<section class="v3-empty ws-missing">${unreadWords(words.loading)}${pause}</section>`;
  }
  if (!row) {
    return html`
      <section class="v3-empty ws-missing">
        <h2>这张词卡已不在当前词本</h2><p>已完成记录保留，可以返回重新选择。</p>${action('finish', '回到词本', secondary)}
      </section>`;
  }
  return html`
    <section class="vw-training" data-step="${stage},${pos}">
      <header class="vw-training-head">
        ${action('pause', backLabel('暂存返回'), back)}
        <span>${stage === 'study' ? '认读与联系' : '混组回忆'} · ${pos + 1}/${ids.length}</span>
        <progress max="${ids.length}" value="${pos}" aria-label="本组进度"></progress>
      </header>
      ${(stage === 'study' ? studyCard : checkCard)(page, group, row)}
      <p class="ws-guide">发音与口述不自动评分；拼写和复习记录分别保存。</p>
    </section>`;
};

export const resumeCard = (): Markup =>
  html`<aside class="vw-resume"><b>上次的小组还在这里</b>${action('resume', '继续训练', secondary)}</aside>`;

const currentRow = (page: Page): WordRow | undefined => page.ui.session && current(page.ui.session, wordsOf(page));

/**
 * Both a checked spelling and giving up end here. It does nothing without a group or a row, or if
 * the card already has a result.
 */
const record = (page: Page, row: WordRow | undefined, correct: boolean): void => {
  const { ui, options, workshop } = page;
  const group = ui.session;
  if (!group || !row || resultOf(group, row)) return;
  const { id } = row.card;
  // Read before the result is stored, as the hint belongs to the card in hand and `moveOn` resets
  // it.
  const assisted = Boolean(group.hint);
  const evidence = {
    correct,
    assisted,
    mode: ui.mode,
    attemptId: `${group.id}:${id}`,
    exposedAt: workshop.exposureAt(id),
  };
  try {
    // The word's progress is saved first. If that is refused or throws, no result is added, so the
    // card stays open and can be answered again.
    if (!options.save(row.key, advanceWord(row.value, evidence, answerTime(row.value.memory)))) return;
  } catch {
    ui.message = CLOCK_IS_BEHIND;
    return;
  }
  group.results.push({ id, correct, assisted });
  saveNote(page, row, { unfamiliar: !correct || assisted });
  checkpoint(page);
};

/** For a new question. */
const clearAnswer = ({ ui }: Page): void => {
  stopEnglishAudio();
  ui.answer = '';
  ui.playback = undefined;
};

/**
 * `atTheEnd` is spread last, so it overrides the new position. From `pos` 4 of five, the study
 * goes to stage check with `pos` 0, while the check goes to stage report and keeps `pos` 5.
 * Clearing `hint` keeps the next card from counting as assisted.
 */
const moveOn = (page: Page, atTheEnd: Partial<WordTrainingSession>): void => {
  const group = page.ui.session;
  if (!group) return;
  clearAnswer(page);
  const pos = group.pos + 1;
  page.ui.session = { ...group, pos, hint: false, ...(pos >= group.ids.length && atTheEnd) };
  checkpoint(page);
};

/**
 * The hint is left as it is, so a card whose hint was opened still counts as assisted after a
 * change of mode.
 */
const checkBy = (mode: Page['ui']['mode']) => (page: Page) => {
  clearAnswer(page);
  page.ui.mode = mode;
};

/** As in the workshop, the second tap of a double tap must not skip the next card. */
export const ENDS_GROUP_CARD = ['study-next', 'check-next', 'forgot', 'finish'];

export const trainingCommands: PageCommands = {
  pause: (page) => {
    stopEnglishAudio();
    page.ui.paused = true;
    checkpoint(page);
  },
  resume: ({ ui }) => (ui.paused = false),
  finish: (page) => {
    // The session must be gone before `checkpoint` runs, or the finished group would be stored
    // again.
    clearAnswer(page);
    Object.assign(page.ui, { session: undefined, paused: false });
    checkpoint(page);
  },
  'study-next': (page) => {
    const row = currentRow(page);
    if (row && hasUnsavedNote(row)) page.ui.message = '记忆提示尚未保存，请先保存再继续。';
    else moveOn(page, { stage: 'check', pos: 0 });
  },
  'check-next': (page) => moveOn(page, { stage: 'report' }),
  // Stored at once, so the help that was taken still counts after a reload.
  hint: (page) => {
    if (page.ui.session) page.ui.session.hint = true;
    checkpoint(page);
  },
  forgot: (page) => record(page, currentRow(page), false),
  spelling: checkBy('spelling'),
  listening: checkBy('listening'),
  listen: (page) => {
    const { ui, render } = page;
    const card = currentRow(page)?.card;
    if (!card) return;
    ui.playback = 'playing';
    // The redraw that follows the command comes before the sound has ended, so the callback has to
    // draw again to show the new caption.
    speak(page, card, card.term, () => {
      ui.playback = 'played';
      render();
    });
  },
};

export const trainingForms: PageForms = {
  answer: (page, field) => {
    const row = currentRow(page);
    if (!row || lacksPrompt(page, row)) return;
    // Blank text is not recorded as a wrong answer; the learner is asked to write something or to
    // give up.
    if (field('answer').trim()) record(page, row, correctSpelling(field('answer'), row.card.term));
    else page.ui.message = '先写下你想起的单词，或选择“还没记住”。';
  },
};
