// Picking words from a film: the list of films that have a word pack, and one pack with its words to tick.

import { unlessAwaited } from '../../core/learning/courses';
import { html, type Markup } from '../../core/markup';
import type { VideoWord, VideoWordPack } from '../../words/video_packs';
import type { Collection } from '../collection';
import { cardCourseTitle } from '../../words/card_texts';
import { back, backLabel, fold, link, primary, workshopAction } from '../pieces';
import { courseBook } from '../rules/daily_practice';
import { selectVideoWords } from '../rules/recommendations';
import { wordWasSeen } from '../rules/seen_cues';
import { sightingsOf } from '../rules/word_rows';
import { wayOn } from './hub';
import { savedBookSelector } from './theme_books';
import { saveWords } from './word_saving';
import {
  changePlan,
  closePanelWith,
  collectionOf,
  type Workshop,
  type WorkshopChanges,
  type WorkshopCommands,
} from './workshop_state';

/** From the easiest on. */
const CATEGORIES = ['slow', 'L0', 'L1', 'L2', 'L3', 'L4', 'all'];
/**
 * Only the two categories that are no level codes have a name here. The others, such as `L2`, are
 * shown as they stand.
 */
const categoryNames: Partial<Record<string, string>> = { slow: '慢速英语', all: '全部' };

const categoryLabel = (category: string): string => categoryNames[category] ?? category;

const packTitle = ({ courseId, title }: VideoWordPack): string => cardCourseTitle({ courseId, courseTitle: title });

/**
 * `all` matches every pack, also one whose `discoveryLevel` is not among the `CATEGORIES`.
 */
const inCategory = (packs: VideoWordPack[], category: string): VideoWordPack[] =>
  packs.filter(({ discoveryLevel }) => category === 'all' || discoveryLevel === category);

/**
 * Gives `undefined` for an empty id and for one that the collection does not list.
 * `videoPacksView` then shows the list of films instead of a pack.
 */
const chosenPack = ({ videoPackId }: Workshop, words: Collection): VideoWordPack | undefined =>
  words.videoPacks().find(({ id }) => id === videoPackId);

/**
 * The workshop remembers the words that are left out, not the ticked ones. A word therefore counts
 * as ticked until its id is in `excludedVideoWords`, and the result keeps the order of the pack.
 */
const tickedWords = ({ excludedVideoWords }: Workshop, pack: VideoWordPack): VideoWord[] =>
  pack.words.filter(({ id }) => !excludedVideoWords.has(id));

/**
 * Two matches count: a card with the same `senseId`, wherever it came from, or a card with a
 * sighting of exactly this word in this pack.
 */
const isSaved = ({ rows }: Collection, pack: VideoWordPack, word: VideoWord): boolean =>
  rows.some(
    ({ card }) =>
      card.senseId === word.senseId ||
      sightingsOf(card).some(({ videoPackId, videoWordId }) => videoPackId === pack.id && videoWordId === word.id),
  );

/** Opens a pack, and ticks the words that suit the learner and are not saved yet. Without `packId`, shows the list. */
export const selectPack = (workshop: Workshop, packId = ''): void => {
  workshop.panel = 'video-packs';
  workshop.videoPackId = packId;
  // A fresh set, because the ids left out of the pack before must not untick anything in this one.
  workshop.excludedVideoWords = new Set();
  const words = collectionOf(workshop);
  const pack = chosenPack(workshop, words);
  if (!pack) return;
  const { suitable } = selectVideoWords(pack, words.recommendation());
  for (const word of pack.words) {
    // Leaves out what is not suitable and what is saved already. Of five words with three
    // suitable, one of them saved, two stay ticked. The words left out are still in the pack, so
    // the learner can tick them.
    if (!suitable.includes(word) || isSaved(words, pack, word)) workshop.excludedVideoWords.add(word.id);
  }
};

const packList = ({ videoDifficulty }: Workshop, words: Collection): Markup => {
  const { level } = words.recommendation();
  const offered = CATEGORIES.filter((category) => inCategory(words.videoPacks(), category).length > 0);
  // Levels 0 and 1 begin with `slow`, and level 3 with `L3`. If no pack has that category, the
  // next choice is `all`, so the default is never a category without packs while there are packs.
  const own = [level <= 1 ? 'slow' : `L${level}`, 'all'].find((category) => offered.includes(category));
  // A category that the learner pressed wins over the default. An empty `videoDifficulty` means
  // that nothing was pressed.
  const shown = videoDifficulty || (own ?? 'all');
  const categories = offered.map((category) =>
    workshopAction('video-difficulty', categoryLabel(category), {
      look: 'v3-chip',
      data: { 'video-difficulty': category },
      pressed: category === shown,
    }),
  );
  const packs = inCategory(words.videoPacks(), shown).map((pack) => {
    const suitable = selectVideoWords(pack, words.recommendation()).suitable.length;
    const line = `${categoryLabel(pack.discoveryLevel)} 视频 · ${suitable} 个适合你的词`;
    return workshopAction('video-pack', wayOn(packTitle(pack), line), { data: { pack: pack.id } });
  });
  return html`
    <section class="ws-videos ws-panel">
      <header><h2>选择学习词本</h2>${workshopAction('close-panel', '收起', link)}</header>
      <p>当前选词起点 L${level}，每部视频只默认选择适合你的词。${shown === 'slow' && '慢速英语单独分类，仍按词语难度推荐。'}</p>
      <div class="ws-levels" role="group" aria-label="视频分类">${categories}</div>
      ${packs.length > 0 ? html`<div class="ws-list">${packs}</div>` : html`<p>${unlessAwaited('这一分类的词包正在准备，可以先学适级基础词。')}</p>`}
      ${savedBookSelector(words)}
    </section>`;
};

/**
 * The order of the checks decides. A saved word says so whatever its level, and a word above the
 * level stays a challenge even if it was just seen in the film.
 */
const wordState = (words: Collection, pack: VideoWordPack, word: VideoWord): string => {
  const { level } = words.recommendation();
  if (isSaved(words, pack, word)) return '已在词本';
  if (word.wordLevel > level) return '挑战词 · 自愿选择';
  if (wordWasSeen(word, pack.courseId, words.seenCues)) return '你刚看过';
  return word.wordLevel === level ? '本级常用' : '基础巩固';
};

const packView = (workshop: Workshop, words: Collection, pack: VideoWordPack): Markup => {
  const { busy, excludedVideoWords } = workshop;
  const { level } = words.recommendation();
  // This narrower selection only decides whether to show the remark that nothing suits the
  // learner. The lists below come from the second selection.
  const { suitable } = selectVideoWords(pack, words.recommendation());
  // Much easier words don't count as suitable, but the learner may tick them.
  const { suitable: upToLevel, optional } = selectVideoWords(pack, { level, easiest: 0 });
  // The tick is worked out from `excludedVideoWords` at each render, so the set and the page can't
  // drift apart.
  const wordLine = (word: VideoWord) => html`
    <label data-word-level="${word.wordLevel}">
      <input type="checkbox" data-video-word="${word.id}" value="${word.id}"
        ${!excludedVideoWords.has(word.id) && 'checked'}>
      <b lang="en">${word.term}</b><span>${word.contextMeaning}</span>
      <small>L${word.wordLevel} · ${wordState(words, pack, word)}</small>
      <q lang="en">${word.exampleSentence || word.sentence}</q>
    </label>`;
  const toTick = (list: VideoWord[]) => html`<div class="ws-pick">${list.map(wordLine)}</div>`;
  const harder = html`<p>难度高于当前起点，默认不选。收藏后可在词表单独练习。</p>${toTick(optional)}`;
  // Counts over the whole pack, so a ticked challenge word is included even while its fold is
  // closed.
  const count = tickedWords(workshop, pack).length;
  const disabled = busy || count === 0 || !words.ready;
  return html`
    <section class="ws-video ws-panel">
      ${workshopAction('video-packs', backLabel('换一部视频'), back)}
      <header>
        <small>${categoryLabel(pack.discoveryLevel)} 视频 · 按 L${level} 选词</small><h2>${packTitle(pack)}</h2>
        <p>适级词优先；基础词不足时，今日推荐会为你补齐。</p>
        ${suitable.length === 0 && html`<p>这部视频暂无适合当前起点的新词，可以先学基础词。</p>`}
      </header>
      ${upToLevel.length > 0 && toTick(upToLevel)}
      ${optional.length > 0 && fold(`可选挑战词 · ${optional.length} 个`, harder)}
      <div class="ws-foot">
        ${workshopAction('add-video-pack', busy ? '正在保存…' : `加入词本 · ${count} 词`, { ...primary, disabled })}
      </div>
      <p>每个词保留视频原句与回看入口；旧词的复习时间不变。</p>
    </section>`;
};

export const videoPacksView = (workshop: Workshop, words: Collection): Markup => {
  const pack = chosenPack(workshop, words);
  return pack ? packView(workshop, words, pack) : packList(workshop, words);
};

const addVideoPack = async (workshop: Workshop): Promise<void> => {
  const pack = chosenPack(workshop, collectionOf(workshop));
  if (!pack) return;
  // The list is fixed before the first request goes out, and both messages below take their total
  // from it.
  const requests = tickedWords(workshop, pack).map(({ id }) => ({ videoPackId: pack.id, videoWordId: id }));
  await saveWords(workshop, requests, {
    saved: () => {
      // The book is changed before the panel closes. If `changePlan` reports no success, the panel
      // stays open and the message about the saved words is not set.
      if (!changePlan(workshop, { book: courseBook(pack.courseId) })) return;
      closePanelWith(workshop, `${requests.length} 个词已保存，接下来的新词先学这一组。`);
    },
    // The panel and the ticks stay as they are, so the learner can send the same choice again.
    // With two of five words saved the message begins with `已保存 2/5 个词`.
    failed: (count, reason) => {
      workshop.message = `已保存 ${count}/${requests.length} 个词。${reason || '请重试，已存单词不会重复新增。'}`;
    },
  });
};

/**
 * Without a category the choice is cleared, and `packList` works out the default again.
 * `selectPack` without an id then leads to the list.
 */
const showCategory = (workshop: Workshop, category = ''): void => {
  workshop.videoDifficulty = category;
  selectPack(workshop);
};

export const videoBookCommands: WorkshopCommands = {
  // `books` clears the chosen category, whereas `video-packs`, the way back from a pack, keeps it.
  books: (workshop) => showCategory(workshop),
  'video-difficulty': (workshop, { videoDifficulty }) => showCategory(workshop, videoDifficulty),
  'video-packs': (workshop) => selectPack(workshop),
  'video-pack': (workshop, { pack }) => selectPack(workshop, pack),
  'add-video-pack': addVideoPack,
};

/**
 * The logic is reversed, since the set holds the words left out: a tick removes the id, and taking
 * the tick away adds it.
 */
export const videoBookChanges: WorkshopChanges = {
  'data-video-word': ({ excludedVideoWords }, { value, checked }) =>
    checked ? excludedVideoWords.delete(value) : excludedVideoWords.add(value),
};
