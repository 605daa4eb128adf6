// @vitest-environment happy-dom
// The study tools in a player, under bad luck: changed and missing subtitles, damaged and full storage.

import { expect, onTestFinished, test, vi } from 'vitest';
import { readAiStatus } from '../../accounts/account_syncs';
import { bindLearningJournal, unbindLearningJournal } from '../../accounts/journal/journal';
import { answerWith } from '../../accounts/test_replies';
import { findAll, partOf } from '../../core/elements';
import { startAppState, state } from '../../core/state';
import { storedKeys } from '../../core/storage/storage';
import { settle } from '../../core/test_clock';
import { cueFingerprint } from '../../player/cue_keys';
import type { SourcePlayerOptions } from '../../source_player/player_record';
import { course, openPlayer } from '../../source_player/test_player';
import { scheduleSentence } from '../lesson/notes_and_marks';
import { readStudyWork, studyStorageKey } from '../model/study_work';
import { studyNavigation, studyPanels } from '../study_frame';
import { mountStudyTools } from './study_tools';

/**
 * Mounts the real navigation, panels and tools in the test player, so the tests go through the
 * same clicks and storage as a learner.
 */
const tools = { study: { navigation: studyNavigation, panels: studyPanels, mount: mountStudyTools } };
/** Nobody is signed in, so the work belongs to the account of the course service. */
const KEY = studyStorageKey({ owner: 'key', learner: '' }, course.id);
/**
 * Cues are written as start, end and text, with times in seconds.
 */
const DANCE = [1, 3, 'Bees dance to talk.'] as const;
const HUM = [4, 6, 'They also hum at night.'] as const;

const storedWork = () => readStudyWork(localStorage, KEY);

/**
 * An archive lies beside the work, under the same key with `:archive:` and a version or a word
 * such as `damaged` after it.
 */
const archives = () => storedKeys(localStorage).filter((key) => key.startsWith(`${KEY}:archive:`));

/**
 * Opens a player on the given cues, in the step "understand" unless the options say otherwise. It
 * does not clear the storage, so a second call within a test plays a later visit. Calling the
 * returned `player()` closes the player.
 */
const study = async (cues: Parameters<typeof openPlayer>[1], options: Partial<SourcePlayerOptions> = {}) => {
  const opened = await openPlayer({ tools, mode: 'understand', ...options }, cues);
  // Setting `value` from a script fires no event, so the input event that typing would cause is
  // sent by hand.
  const write = (value: string) => {
    const box = Object.assign(partOf(opened.root, '[data-study-answer]'), { value });
    box.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // Selects the row before pressing its mark button, as a learner would.
  const markRow = (index: number) => {
    opened.click(`[data-v3-practice-select="${index}"]`);
    opened.click(`[data-v3-practice-hard="${index}"]`);
  };
  return { ...opened, write, markRow };
};

// The second visit lacks HUM. The answer belonged to the former set of sentences and moves to an
// archive, while the mark on DANCE stays. Of two marks, one is left in the count.
test('new subtitles archive the answers, and keep the marks of sentences that are still there', async () => {
  const before = await study([DANCE, HUM]);
  before.write('About bees.');
  [0, 1].forEach(before.markRow);
  await before.player();

  const { text } = await study([DANCE]);
  expect([storedWork().answers, text('[data-v3-difficult-only]')]).toEqual([{}, '只看难句（1）']);
  expect(archives().map((key) => readStudyWork(localStorage, key).answers)).toEqual([{ main: 'About bees.' }]);
});

/** Rolling captions repeat each line for a moment. */
const ROLLING = [DANCE, [3, 3.01, DANCE[2]], HUM] as const;
/**
 * Gives the version that the work is stamped with for these cues. The echo ends at 4 here and at
 * 3.01 in ROLLING, and the tests below expect the same version for both.
 */
const versionOf = (...cues: (typeof DANCE | typeof HUM | readonly [3, 4, string])[]) =>
  cueFingerprint(cues.map(([start, end, en]) => ({ start, end, en })));
const WITH_ECHOES = versionOf(DANCE, [3, 4, DANCE[2]], HUM);
const WITHOUT_ECHOES = versionOf(DANCE, HUM);

// Work stamped with or without the echoes counts as work on this film, and keeps its answer. The
// version of HUM alone stands for other subtitles, so there the answer has to go to an archive.
test.for([
  ['with the echoes', WITH_ECHOES, { main: 'About bees.' }],
  ['without them', WITHOUT_ECHOES, { main: 'About bees.' }],
  ['of other subtitles', versionOf(HUM), {}],
] as const)('of a film with rolling captions, work that has the version %s', async ([, transcriptVersion, answers]) => {
  localStorage.setItem(KEY, JSON.stringify({ transcriptVersion, answers: { main: 'About bees.' } }));
  await study(ROLLING);
  // The version with the echoes is expected in all three cases, so work stamped without them is
  // given the new stamp and not archived.
  expect(storedWork()).toMatchObject({ transcriptVersion: WITH_ECHOES, answers });
  expect(archives()).toHaveLength('main' in answers ? 0 : 1);
});

// Three layers hold answers: the work itself, and two archives with different `updatedAt`. For
// each question the newest layer that has it wins: `a` from the work, `b` from the archive of
// January 2, `c` from that of January 1.
test('answers that scripts have archived for the echoes alone come back once, beside newer ones', async () => {
  const store = (end: string, work: object) => localStorage.setItem(`${KEY}${end}`, JSON.stringify(work));
  store('', { transcriptVersion: WITHOUT_ECHOES, thinking: { a: 'newest' } });
  store(`:archive:${WITH_ECHOES}`, { updatedAt: '2026-01-02', thinking: { a: 'newer', b: 'newer' } });
  store(`:archive:${WITHOUT_ECHOES}`, { updatedAt: '2026-01-01', thinking: { a: 'old', b: 'old', c: 'old' } });
  await study(ROLLING);
  expect(storedWork().thinking).toEqual({ a: 'newest', b: 'newer', c: 'old' });
  // Bringing answers back does not use up the archives; both must still be there. Their order in
  // the storage does not matter.
  const kept = archives().map((key) => readStudyWork(localStorage, key).thinking.a);
  expect(kept).toEqual(expect.arrayContaining(['newer', 'old']));

  // A synchronisation may drop emptied answers.
  store('', { transcriptVersion: WITHOUT_ECHOES });
  // The archives still hold `a`, `b` and `c`, but they have been merged once already. Merging them
  // again would bring back answers that the learner has since emptied.
  await study(ROLLING);
  expect(storedWork().thinking).toEqual({});
});

test('a mark that another device has taken back is gone from the list, the sentence and the advice', async () => {
  answerWith({});
  // Signs in, since the other tests run without an account. The cleanup below puts the state back
  // even if an expectation fails.
  Object.assign(state, { authed: true, account: { userId: 'u1' } });
  bindLearningJournal();
  onTestFinished(() => {
    unbindLearningJournal();
    startAppState();
  });
  const { markRow, player } = await study([DANCE, HUM]);
  [0, 1].forEach(markRow);
  await player();

  // Takes the mark back through the schedule alone, without `markDifficult`, which would also
  // change the stored work. That stands for a change made on another device.
  scheduleSentence(course, { start: DANCE[0], text: DANCE[2] }, false);
  const { click, text } = await study([DANCE, HUM]);
  click('[data-workbench-open]');
  // One of the two marks is left in the count, and the button for DANCE offers to mark it again.
  expect(['[data-v3-difficult-only]', '[data-workbench-favorite]'].map(text)).toEqual(['只看难句（1）', '标记难句']);
  click('[data-workbench-tab="route"]');
  expect(text('[data-workbench-content]')).toContain('还有 1 条难句');
});

test('a subtitle file that fails to arrive costs no answer, and can be asked for again', async () => {
  const before = await study([DANCE]);
  before.write('About bees.');
  await before.player();

  // An address of another origin is never fetched.
  const requestMedia = async () => ({ accountKey: 'key', video: '/bees.mp4', en: '/bees.vtt', zh: '//other.test/zh' });
  // The English rows differ from those of the first visit, and the Chinese file is missing. Rows
  // that are not whole must not count as new subtitles, or the answer would be archived because of
  // a failed download.
  const { root } = await study([DANCE, HUM], { requestMedia });
  expect([storedWork().answers, archives()]).toEqual([{ main: 'About bees.' }, []]);
  expect(partOf(root, '[data-source-subtitles-retry]').hidden).toBe(false);
});

// The time 1.5 lies in DANCE, and "next" leads to HUM, which runs from 4 to 6. Closing at 5.99,
// just before the pause at its end, must save that time and the step "listen".
test('whoever listens sentence by sentence goes on later from the sentence reached', async () => {
  const { click, happen, player, saveCloudPosition } = await study([DANCE, HUM], { mode: 'listen' });
  happen('timeupdate', { currentTime: 1.5 });
  click('[data-study-listening-mode="sentence"]');
  click('[data-source-next]');
  await settle();
  happen('timeupdate', { currentTime: 5.99 });
  await player();
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 5.99, mode: 'listen' });
});

test('damaged work is kept as JSON before it is written over', async () => {
  localStorage.setItem(KEY, '{"answers":{"main":"half');
  await study([DANCE]);
  // The archive holds the broken text as a JSON string, so parsing it gives that text back instead
  // of failing.
  expect(JSON.parse(localStorage.getItem(`${KEY}:archive:damaged`)!)).toBe('{"answers":{"main":"half');
});

// The two kinds of change fail differently. Typed text stays in memory with a warning until it can
// be written; a mark is taken back at once, so its button has the label of an unmarked sentence
// again.
test('on a full device an answer waits for room, and a mark is undone', async () => {
  const { write, markRow, text, player } = await study([DANCE]);
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  write('About bees.');
  markRow(0);
  expect(['[data-study-save-status]', '[data-source-error]', '[data-v3-practice-hard]'].map(text)).toEqual([
    '暂未保存：本机存储空间不足，请保留当前页面。',
    '难句标记暂未保存，请检查本机存储空间后重试。',
    '没听清',
  ]);
  // Room has to be back before the player closes, because closing makes the last attempt to save
  // the waiting answer.
  full.mockRestore();
  await player();
  expect([storedWork().answers, storedWork().difficultCues]).toEqual([{ main: 'About bees.' }, {}]);
});

// Closing saves the work, as the test above relies on. Here the entry was removed from outside
// while the player was open, and that save must not create it anew.
test('closing the player does not bring back work that was purged', async () => {
  const { write, player } = await study([DANCE]);
  write('About bees.');
  localStorage.clear();
  await player();
  expect(localStorage.getItem(KEY)).toBeNull();
});

// The player counts the row with the note, the tools do not: DANCE is index 1 there and index 0
// here. Using the player's index unchanged would show HUM as sentence 2 of 2.
test('the sentence to listen to is the one that plays, also after a row without English', async () => {
  const { happen, text } = await study([[0, 1, '♪'], DANCE, HUM], { mode: 'listen' });
  happen('timeupdate', { currentTime: 2 });
  expect([text('[data-study-listen-count]'), text('[data-study-listen-text] p')]).toEqual(['第 1 / 2 句', DANCE[2]]);
});

test.for([
  ['write', '暂无适合听写'],
  ['listen', '暂无可供核对的原文'],
] as const)('without English, the step "%s" has a notice that can load it again', async ([mode, why]) => {
  const { click, text } = await study([[0, 1, '♪']], { mode });
  const notice = `[data-source-panel="${mode}"] .v3-empty p`;
  expect(text(notice)).toContain(why);
  // Replaced only after the player has opened, so the first load succeeds and the retry fails.
  vi.stubGlobal('fetch', async () => new Response('', { status: 500 }));
  click(`[data-source-panel="${mode}"] [data-study-materials-retry]`);
  // Read before anything is awaited: the loading notice has to appear with the click, not with the
  // reply.
  expect(text(notice)).toContain('正在载入');
  await settle(10);
  expect(text(notice)).toContain('已有作答不会丢失');
});

test('after a dictation one sees which blank is wrong, until it is written anew', async () => {
  const { root, click, text } = await study([DANCE], { mode: 'write' });
  const blanks = findAll<HTMLInputElement>(root, '[data-study-keyword]');
  ['dance', 'walk'].forEach((word, place) => (blanks[place]!.value = word));
  click('[data-study-dictation-submit]');
  const wrong = () => findAll<HTMLInputElement>(root, '[data-study-keyword][aria-invalid]');
  // The blanks are "dance" and "talk", so only the second is marked. The result line shows the
  // wrong word followed by the right one.
  expect(wrong().map(({ value }) => value)).toEqual(['walk']);
  expect(text('[data-study-dictation-result] [lang]')).toBe('Bees dance to walk talk.');
  // The word is still "walk" here. The input event alone removes the mark, without a new check of
  // the answer.
  wrong()[0]!.dispatchEvent(new Event('input', { bubbles: true }));
  expect(wrong()).toEqual([]);
});

test('Enter leads from blank to blank and to the result, but not while it confirms a composed word', async () => {
  const { root } = await study([DANCE], { mode: 'write' });
  const blanks = findAll<HTMLInputElement>(root, '[data-study-keyword]');
  const press = (place: number, how: KeyboardEventInit = {}) =>
    blanks[place]!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...how }));
  const hasResult = () => root.querySelector('.v3-study-feedback') !== null;
  blanks[0]!.value = 'dance';
  press(0);
  expect([document.activeElement, hasResult()]).toEqual([blanks[1], false]);
  blanks[1]!.value = 'talk';
  press(1, { isComposing: true });
  // Some browsers report the Enter that confirms a composed word with key code 229 and without
  // `isComposing`, so both signs are tried.
  press(1, { keyCode: 229 });
  expect(hasResult()).toBe(false);
  press(1);
  expect(hasResult()).toBe(true);
});

// Opening "understand" leaves the film running, unlike "read" and "write", which pause it. A mode
// the course does not know must still end on a visible panel.
test('a mode opens its panel beside the playing film, and an unknown one the transcript', async () => {
  const { facts, root, player } = await study([DANCE], { mode: 'watch' });
  player.setMode('understand');
  expect(partOf(root, '[data-source-panel]:not([hidden])').dataset.sourcePanel).toBe('understand');
  expect(facts.paused).toBe(false);
  player.setMode('challenge');
  expect(root.dataset.activePanel).toBe('transcript');
});

test('what another tab has written is shown, and outlasts the next save', async () => {
  const { root, markRow } = await study([DANCE]);
  localStorage.setItem(KEY, JSON.stringify({ ...storedWork(), answers: { main: 'From the other tab.' } }));
  // A browser sends storage events to other documents, not to the one that wrote, so the event is
  // made by hand.
  dispatchEvent(new StorageEvent('storage', { key: KEY }));
  // Marking a row writes the whole work. Had the tools not read the other tab's answer first, this
  // save would erase it.
  markRow(0);
  expect([partOf<HTMLTextAreaElement>(root, '[data-study-answer]').value, storedWork().answers.main]).toEqual([
    expect.stringContaining('From the other tab.'),
    'From the other tab.',
  ]);
});

// The last value says whether the local check stays the main button. The first case has no
// `coachConfigured`, and is expected to count as having a coach; an explicit false, or a used-up
// quota, is not.
test.for([
  ['a coach', { settings: { providerConfigured: true } }, false],
  ['a provider for the chat only', { settings: { providerConfigured: true, coachConfigured: false } }, true],
  ['no uses left', { settings: { providerConfigured: true }, quota: { limited: true } }, true],
] as const)('the check on the device steps back only for a coach that will answer: %s', async ([, status, stays]) => {
  // Set before the player opens, because the panel asks for the state of the coach when it is
  // drawn. The `coachApi` is needed too: without it the coach counts as absent, whatever the
  // status says.
  state.aiStatus = readAiStatus(status);
  const { root } = await study([DANCE], { mode: 'think', coachApi: vi.fn() });
  expect(root.querySelector('[data-thinking-check]') !== null).toBe(stays);
});

test('subtitles that come late leave the comment of the coach on screen', async () => {
  const feedback = { encouragementZh: '很好', explanationZh: '', revisedEn: '', tipsZh: [], evidence: [] };
  const { root, click, text } = await study([DANCE], { mode: 'think', coachApi: async () => feedback });
  partOf<HTMLTextAreaElement>(root, '[data-study-thinking]').value = 'They talk.';
  click('[data-study-ai]');
  click('[data-ai-submit]');
  // Loads the subtitles again after the answer was sent, so the panel is drawn anew around the
  // comment. Replacing its markup as a whole would lose the comment.
  click('[data-source-subtitles-retry]');
  await settle();
  expect(text('[data-ai-result]')).toContain('很好');
});
