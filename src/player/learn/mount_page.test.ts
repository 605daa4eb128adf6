// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import { askLearnStart } from '../../core/learning/learn_start';
import { METHOD_STEP_IDS } from '../../core/learning/method_steps';
import { state } from '../../core/state';
import { settle } from '../../core/test_clock';
import { playExcerpt } from '../excerpt';
import { learnCommands } from './commands';
import { continueFromCue, togglePlay } from './media/playback';
import { closeLearnPage } from './mount_page';
import { shownPage } from './shown_page';
import { addCourse, openPage, refusal, replies, requests } from './test_page';

describe('a course begins', () => {
  // The start asked for wins over the saved second 41, and restarting wins over both. In the last
  // row the saved time equals the duration, so the film was finished and begins again at 0.
  test.for([
    { asked: undefined, time: 41, plays: false },
    { asked: { plays: true }, time: 41, plays: true },
    { asked: { at: 2 }, time: 2, plays: false },
    { asked: { restarts: true, plays: true }, time: 0, plays: true },
    { asked: { plays: true }, duration: 41, time: 0, plays: true },
  ])('at $time s when $asked, of $duration s', async ({ asked, duration, time, plays }) => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 41, duration } };
    if (asked) askLearnStart(course.id, asked);
    const page = await openPage(course);
    await page.arrive();
    expect([page.facts.currentTime, !page.facts.paused]).toEqual([time, plays]);
    // The request is taken once. If it stayed, the next redraw would throw the learner back to the
    // start.
    expect(state.learnStart).toBeUndefined();
  });

  // The first page is disposed as for a redraw, so the course still counts as the one being
  // visited. Only the pending start makes mountLearnPage take it up again; otherwise second 20
  // would be kept. Second 40 lies in the sentence with index 1.
  test('where it is asked to, also when it was the last one open', async () => {
    const first = await openPage();
    await first.playAt(20);
    first.dispose();
    askLearnStart(first.course.id, { at: 40 });
    const second = await openPage(first.course);
    await second.arrive();
    expect([second.facts.currentTime, state.activeCue]).toEqual([40, 1]);
  });

  test('to play when the learner has asked for it before its address was there', async () => {
    // A promise that never settles keeps the address away, so the film can get it only from the
    // Object.assign below. The wish to play has to outlive the first page, whose media element is
    // retired.
    replies.set('/api/courses', () => new Promise(() => {}));
    const waiting = await openPage(addCourse({ videoPath: '' }));
    togglePlay();
    waiting.dispose();
    const ready = await openPage(Object.assign(waiting.course, { videoPath: 'film.mp4' }));
    expect(ready.facts.paused).toBe(false);
  });

  // The wish to play is held in addressWait, outside any page, and can end in two ways: an
  // interruption goes through pauseEpisode, and so does the timer of LONGEST_WAIT. Six minutes is
  // longer than that limit.
  test.for<[string, () => unknown, boolean]>([
    ['soon', () => {}, true],
    ['after a call', () => window.dispatchEvent(new Event('qlw:media-interrupted')), false],
    ['after a tunnel of six minutes', () => settle(6 * 60_000), false],
  ])('by itself when its address comes %s: %s', async ([, meanwhile, plays]) => {
    replies.set('/api/courses', () => new Promise(() => {}));
    const course = addCourse({ videoPath: '' });
    askLearnStart(course.id, { plays: true });
    const waiting = await openPage(course);
    await meanwhile();
    waiting.dispose();
    const ready = await openPage(Object.assign(course, { videoPath: 'film.mp4' }));
    expect(!ready.facts.paused).toBe(plays);
  });

  // Here the page is never redrawn: awaitAddress hands the film to the element that is already
  // shown. A tap holds the wish, a pause drops it, and a sentence never sets it, because its play
  // event comes while an excerpt is playing.
  test.for<[string, boolean, () => unknown]>([
    ['a failure', true, () => {}],
    ['a second tap', false, () => togglePlay()],
    ['a sentence that was heard', false, () => playExcerpt(shownPage()!.media, { start: 1, end: 3 }).stop()],
    ['a tunnel of six minutes', false, () => settle(6 * 60_000)],
  ])('on the open page, when its address comes after a tap on play and %s: %s', async ([, plays, meanwhile]) => {
    replies.set('/api/courses', refusal(503, '媒体服务繁忙'));
    const { media, facts, line } = await openPage(addCourse({ videoPath: '' }));
    togglePlay();
    await meanwhile();
    expect(line()).toBe('媒体服务繁忙');
    // From here on the requests are no longer refused, and five seconds are enough for the page's
    // next try to bring the address.
    replies.clear();
    await settle(5000);
    // The place is 0 even after the sentence from 1 to 3, since takeAddress resets currentTime
    // before it sets the source. The message has to go in every case, whether the film plays or
    // not.
    expect([media.hasAttribute('src'), !facts.paused, facts.currentTime, line()]).toEqual([true, plays, 0, '']);
  });

  // The address arrives while the excerpt holds the element. It must be forgotten then, so that
  // neither its start at 1 nor the late stop below displaces the saved second 80.
  test('at its place also when a sentence was asked for before its address came, and given up for it', async () => {
    replies.set('/api/courses', refusal(503));
    const course = addCourse({ videoPath: '' });
    state.progress = { [course.id]: { time: 80 } };
    const { media, facts, arrive } = await openPage(course);
    const excerpt = playExcerpt(media, { start: 1, end: 3 });
    replies.clear();
    await settle(5000);
    excerpt.stop();
    togglePlay();
    await arrive();
    expect([facts.currentTime, facts.paused]).toEqual([80, false]);
  });

  // The refusal leaves the course without a path, so takeAddress must ask again instead of waiting
  // for good. The replies are cleared before the old answer is released, which lets that second
  // request succeed.
  test('also when the answer on its way was meant for another learner', async () => {
    let answer = () => {};
    replies.set('/api/courses', () => new Promise((resolve) => (answer = () => resolve(refusal(403)()))));
    const { course, dispose } = await openPage(addCourse({ videoPath: '' }));
    closeLearnPage();
    dispose();
    state.account = { userId: 'child', phone: '' };
    const { media } = await openPage(course);
    replies.clear();
    answer();
    await settle();
    expect(media.hasAttribute('src')).toBe(true);
  });

  // The speed is applied in mountLearnPage before it branches on the address. Were it left to
  // prepareMedia, an element still without a film would run at its default rate, and a task opened
  // now would later return to that.
  test('at the chosen speed, to which a task returns that was opened before the address came', async () => {
    replies.set('/api/courses', () => new Promise(() => {}));
    state.speed = 1.5;
    const { media } = await openPage(addCourse({ videoPath: '' }));
    expect(media.playbackRate).toBe(1.5);
  });

  // A film refused with NotAllowedError gets another try at the next "canplay". AbortError means
  // that something else interrupted the start, and a retry could play against the learner's wish.
  test.for([
    { firstRefusal: 'NotAllowedError', plays: true },
    { firstRefusal: 'AbortError', plays: false },
  ])('at a second try after $firstRefusal: $plays', async ({ firstRefusal, plays }) => {
    const course = addCourse();
    askLearnStart(course.id, { plays: true });
    const page = await openPage(course, { firstRefusal });
    await page.arrive();
    expect(!page.facts.paused).toBe(plays);
  });

  // Two places compete before the metadata is there: 70 from the start request and 40 from the
  // sentence chosen afterwards. The later choice must replace the pending one, not merely be
  // followed by it.
  test('at a sentence that was chosen before anything had loaded', async () => {
    const course = addCourse();
    askLearnStart(course.id, { at: 70 });
    const page = await openPage(course);
    continueFromCue(shownPage()!, 1);
    await page.arrive();
    expect(page.facts.currentTime).toBe(40);
  });

  test('with a sentence that is heard before anything has loaded, and makes no detour', async () => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 80 } };
    const { media, facts, arrive } = await openPage(course);
    const places: number[] = [];
    // Records each write to the position, not just the last, so a short visit to the saved second
    // 80 would show up. The set allows 40 to be written more than once.
    Object.defineProperty(facts, 'currentTime', {
      get: () => places[places.length - 1] ?? 0,
      set: (time: number) => {
        places.push(time);
      },
    });
    playExcerpt(media, { start: 40, end: 44 });
    await arrive();
    expect(new Set(places)).toEqual(new Set([40]));
  });

  // The events imitate an element that loses its seek: it was sent to 41, paused on the way, and
  // reports "seeked" at 0. The page has to send it to 41 once more instead of taking 0 as the
  // learner's place.
  test('at the remembered place, also when a pause on the way there has led back to the start', async () => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 41 } };
    const page = await openPage(course);
    page.happen('loadedmetadata', { readyState: 4 });
    page.happen('seeking');
    page.happen('pause', { paused: true });
    page.happen('seeked', { currentTime: 0 });
    expect(page.facts.currentTime).toBe(41);
  });

  test('where the learner has gone while it was on its way to the remembered place', async () => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 41 } };
    const page = await openPage(course);
    page.happen('loadedmetadata', { readyState: 4 });
    expect(page.facts.currentTime).toBe(41);
    // A seek to 85 during the restore to 41 is the learner's own. It has to cancel the restore, or
    // leaving the page would save 41 and the redrawn page would open there.
    page.happen('seeking', { currentTime: 85 });
    page.dispose();
    const redrawn = await openPage(course);
    await redrawn.arrive();
    expect(redrawn.facts.currentTime).toBe(85);
  });
});

describe('progress', () => {
  test('is recorded every three seconds, at a pause and on leaving, and never falls', async () => {
    const page = await openPage();
    const entry = () => state.progress[page.course.id];
    await page.playAt(0.6);
    expect(entry()).toBeUndefined();
    // Second 71 comes too soon after the entry for 70 to be written, so 70 stands. Each settle
    // gives the recorder its turn, as it does not write within the event itself.
    for (const currentTime of [70, 71]) {
      page.happen('timeupdate', { currentTime });
      await settle();
    }
    expect(entry()).toMatchObject({ time: 70, duration: 100, watchPercent: 70, activeCue: 1 });

    page.happen('pause', { paused: true, currentTime: 30 });
    // A pause writes at once, and the place may go back to 30. The percentage is the highest
    // reached, 70 of 100 s, and must not follow it down.
    expect(entry()).toMatchObject({ time: 30, watchPercent: 70 });
    await page.playAt(32);
    page.dispose();
    expect(entry()?.time).toBe(32);
  });

  // The page opens at a sentence at second 1 while 30 is stored, and that place is given up only
  // for real watching. The 50 s from 45 to 95 are too few; 15 more make 65 and move it to the last
  // position, 65. Reaching the end counts after just 20 s, and choosing to go on from a sentence
  // counts at once.
  test.for<[string, () => void, [from: number, to: number][], number]>([
    ['is heard', togglePlay, [[1, 3.5]], 30],
    ['is watched on from for a moment', togglePlay, [[45, 95]], 30],
    [
      'is watched on from for a minute',
      togglePlay,
      [
        [45, 95],
        [50, 65],
      ],
      65,
    ],
    ['is watched on from to the end', togglePlay, [[80, 100]], 100],
    ['leads to the learner going on from another', () => continueFromCue(shownPage()!, 1), [[40, 41]], 41],
  ])('after a sentence for which the page was opened %s', async ([, play, stretches, place]) => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 30 } };
    askLearnStart(course.id, { at: 1 });
    const page = await openPage(course);
    await page.arrive();
    play();
    for (const [from, to] of stretches) {
      // Steps of one second look like ordinary playback. A single event at the end of the stretch
      // would be a jump and not time watched.
      for (let currentTime = from; currentTime <= to; currentTime += 1) page.happen('timeupdate', { currentTime });
    }
    page.happen('pause', { paused: true });
    expect(state.progress[course.id]?.time).toBe(place);
  });

  // The excerpt ends at 44 while the episode's own place is 80. Plain play belongs to the episode,
  // so the position 41 reported afterwards must not be stored; going on from the sentence makes 41
  // the new place.
  test.for<[string, number, () => void]>([
    ['plays on', 80, togglePlay],
    ['asks to go on from there', 41, () => continueFromCue(shownPage()!, 1)],
  ])('after a sentence that was heard again, when the learner %s, is %i', async ([, place, act]) => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 80 } };
    const page = await openPage(course);
    await page.arrive();
    playExcerpt(page.media, { start: 40, end: 44 });
    page.happen('timeupdate', { currentTime: 44 });
    act();
    page.happen('timeupdate', { currentTime: 41 });
    page.happen('pause', { paused: true });
    expect(state.progress[course.id]?.time).toBe(place);
  });

  test('stays as it is while the film only stands at its place, which the element may round', async () => {
    const course = addCourse();
    const left = { time: 30.000001 };
    state.progress = { [course.id]: left };
    const page = await openPage(course);
    await page.arrive();
    page.happen('timeupdate', { currentTime: 30 });
    await settle();
    // Compares the object itself, not its contents: an equal copy would also mean that something
    // was written. The difference of 0.000001 s is rounding, not movement.
    expect(state.progress[course.id]).toBe(left);
  });

  test('stays when the first sentence is heard again, though that may begin with the film', async () => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 30 } };
    // A start at 0 is a start all the same. takeUpCourse therefore tests for undefined; a test for
    // truth would take this for no request, and second 3 would overwrite the saved 30.
    askLearnStart(course.id, { at: 0 });
    const page = await openPage(course);
    await page.playAt(3);
    page.happen('pause', { paused: true });
    expect(state.progress[course.id]?.time).toBe(30);
  });

  // The saved 100 of 100 s marks a finished film. One second played from 60 to 61 is far too
  // little to turn it back into an unfinished one.
  test('stays at the end of a film that was watched to there and plays on from a sentence for a moment', async () => {
    const course = addCourse();
    state.progress = { [course.id]: { time: 100, duration: 100 } };
    askLearnStart(course.id, { at: 1 });
    const page = await openPage(course);
    await page.playAt(60);
    page.happen('timeupdate', { currentTime: 61 });
    page.happen('pause', { paused: true });
    expect(state.progress[course.id]?.time).toBe(100);
  });

  test('is recorded at once while the page is hidden, which may end it before its next task', async () => {
    const page = await openPage();
    await page.playAt(0.6);
    // With the page hidden, the entry for 50 is expected right after the event, with no settle
    // between. A write put off to a later task might never happen.
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    page.happen('timeupdate', { currentTime: 50 });
    expect(state.progress[page.course.id]?.time).toBe(50);
  });

  test('is recorded also after the clock was set back', async () => {
    const page = await openPage();
    await page.playAt(20);
    // The clock goes back a whole day. If the pause between two entries were measured only as time
    // since the last one, nothing would be written until the day had passed again.
    vi.setSystemTime(Date.now() - 24 * 60 * 60_000);
    await page.playAt(40);
    expect(state.progress[page.course.id]?.time).toBe(40);
  });

  test("is saved for the owner who leaves, and never becomes the next one's", async () => {
    const page = await openPage();
    await page.playAt(30);
    page.facts.currentTime = 32;
    closeLearnPage();
    // Closing must save second 32 synchronously, while state still belongs to the old owner, and
    // let go of the playback lease.
    expect([state.progress[page.course.id]?.time, state.playbackLeaseActive]).toEqual([32, false]);

    state.progress = {};
    // Both a late event of the old element and the disposal of the old page come after the new
    // owner's empty progress is in place. Neither may write into it.
    page.happen('pause', { currentTime: 33 });
    page.dispose();
    expect(state.progress).toEqual({});
  });

  // Readiness needs both the four steps and enough of the film: 85 of 100 s suffices and 79 does
  // not. A stored masteryCompleted outweighs both, even at second 5 with no steps.
  test.for([
    { time: 85, steps: 3, stored: {}, ready: false, completed: false },
    { time: 85, steps: 4, stored: {}, ready: true, completed: false },
    { time: 79, steps: 4, stored: {}, ready: false, completed: false },
    { time: 5, steps: 0, stored: { masteryCompleted: true }, ready: true, completed: true },
  ])('at $time % with $steps steps and $stored is ready: $ready', async ({ time, steps, stored, ready, completed }) => {
    const page = await openPage();
    const done = ['goal-preview', 'first-listen', 'sentence-listen', 'shadowing-score'].slice(0, steps);
    // The step "unknown" must not be counted, so methodSteps equals the number of real ones. The
    // revision has to survive the update, since an entry is merged and not replaced.
    state.learningMethods[page.course.id] = { completedStepIds: [...done, 'unknown'] };
    state.progress[page.course.id] = { ...stored, revision: 7 };
    await page.playAt(time);
    expect(state.progress[page.course.id]).toMatchObject({
      masteryReady: ready,
      completed,
      methodSteps: steps,
      revision: 7,
    });
  });
});

describe('subtitles', () => {
  const askedFor = (language: string) => requests.filter((address) => address.endsWith(`.${language}.vtt`)).length;

  test('go on in English while the Chinese file is tried three more times', async () => {
    replies.set('.zh.vtt', refusal(404));
    await openPage();
    // Only 300 ms pass, so the Chinese file is still being retried. The English lines must already
    // be there, with an empty translation beside them.
    await settle(300);
    expect(state.cues[0]).toMatchObject({ en: 'Bees dance.', zh: '' });

    // Subtitles that were loaded once stay when a reload fails.
    replies.set('.en.vtt', () => new Response('<html>'));
    await settle(60_000);
    // Eight requests are two rounds of four: one try and three more, at first and again at the
    // reload. The reload also gets a page instead of English subtitles, yet the two sentences stay
    // and no error shows.
    expect([askedFor('zh'), state.cues.length, state.cuesError]).toEqual([8, 2, '']);
  });

  // With neither film nor subtitle paths, mountLearnPage does not ask for cues, since missing
  // paths would be reported as an error. takeAddress asks once the answer has named them.
  test('that are named only with the film are awaited with it', async () => {
    const [subtitleEnPath, subtitleZhPath] = ['late.en.vtt', 'late.zh.vtt'];
    let answer = () => {};
    const reply = () => new Response(JSON.stringify({ videoPath: 'late.mp4', subtitleEnPath, subtitleZhPath }));
    replies.set('/api/courses', () => new Promise((resolve) => (answer = () => resolve(reply()))));
    await openPage(addCourse({ videoPath: '', subtitleEnPath: undefined, subtitleZhPath: undefined }));
    expect(document.querySelector('.subtitle-error, .subtitle-load-state.is-error')).toBeNull();
    answer();
    await settle();
    expect(document.querySelectorAll('.practice-cue')).toHaveLength(2);
  });

  test('are drawn over the film from its first moment on, and never over its cover', async () => {
    // The sentence starts at 0, so the position alone would already select it while only the cover
    // is shown. The metadata makes the difference.
    replies.set('.en.vtt', () => new Response('WEBVTT\n\n00:00.000 --> 00:03.000\nBees dance.'));
    const { happen } = await openPage();
    const caption = () => document.querySelector('.video-subtitle')?.textContent;
    expect(caption()).toBe('');
    happen('loadedmetadata', { readyState: 1 });
    expect(caption()).toContain('Bees dance.');
  });

  // Each block of such a file repeats the line before it. Block 1 lasts 10 ms and only echoes
  // block 0, so rows 0 and 2 remain, and second 1.995 still belongs to row 0.
  test('of a rolling file show and count each sentence once', async () => {
    const echoed = [
      '00:00.000 --> 00:01.990\nBees<00:00:00.500><c> dance</c>',
      '00:01.990 --> 00:02.000\nBees dance',
      '00:02.000 --> 00:04.000\nBees dance\nThey<00:00:02.500><c> rest</c>',
    ];
    replies.set('.en.vtt', () => new Response(['WEBVTT', ...echoed].join('\n\n')));
    const page = await openPage();
    await page.playAt(1.995);
    const valuesOf = (selector: string, name: string) =>
      [...document.querySelectorAll(selector)].map((element) => element.getAttribute(name));
    expect([state.activeCue, valuesOf('.practice-cue', 'data-cue')]).toEqual([0, ['0', '2']]);
    expect(valuesOf('.practice-cue-secondary [data-practice-select]:not([disabled])', 'data-practice-select')).toEqual([
      '2',
    ]);
    page.happen('timeupdate', { currentTime: 3 });
    await settle();
    // Counting goes by visible sentences, not by index: the row with index 2 is the second of two,
    // in the progress as well as in its label.
    expect(document.querySelector('.cue-progress')?.textContent).toBe('2/2');
    expect(document.querySelector('.practice-cue[data-cue="2"]')?.textContent).toContain('第 2 段');
  });

  test('show the sentence at the target of a jump before its picture has come', async () => {
    const page = await openPage();
    await page.playAt(1.5);
    // There is no "seeked" here, only the start of the jump. The caption has to follow the target
    // at once, or the old sentence would stand over a picture still loading.
    page.happen('seeking', { currentTime: 41 });
    expect(document.querySelector('.video-subtitle')?.textContent).toContain('They rest.');
  });

  test('that never come are told of on the picture and in the list, and are asked for at the next visit', async () => {
    replies.set('.vtt', refusal(500));
    const page = await openPage();
    // After nine seconds the retries are still running, so no error may show; three seconds later
    // they are used up. The two buttons are the one on the picture and the one in the list.
    await settle(9000);
    expect(document.querySelector('.subtitle-error, .subtitle-load-state.is-error')).toBeNull();
    await settle(3000);
    expect(document.querySelectorAll('[data-action="retrySubtitles"]')).toHaveLength(2);
    expect(document.querySelector('.cue-progress')?.textContent).toBe('字幕未载入');

    // Leaving for another view makes the disposal end the visit, unlike a redraw of the learn
    // page. Only then does the next page ask for the subtitles again.
    state.view = 'home';
    page.dispose();
    replies.clear();
    await openPage(page.course);
    expect(document.querySelectorAll('.practice-cue')).toHaveLength(2);
    expect(document.querySelector('.subtitle-error')).toBeNull();
  });

  test('that are asked for again come while the film plays on', async () => {
    replies.set('.vtt', refusal(500));
    const page = await openPage();
    await settle(12_000);
    await page.playAt(1.5);
    replies.clear();
    learnCommands.retrySubtitles!(document.body, new MouseEvent('click'));
    // The error goes as soon as the retry is asked for, before any answer. The page must not be
    // redrawn for it, since that would replace the playing element; the same one is still
    // connected and playing afterwards.
    expect(document.querySelector('.subtitle-error, .subtitle-load-state.is-error')).toBeNull();
    await settle();
    expect([page.media.isConnected, page.facts.paused]).toEqual([true, false]);
    // Four elements: two rows in the list, and the English and the Chinese line of the sentence at
    // 1.5 s.
    expect(document.querySelectorAll('.practice-cue, .video-subtitle .subtitle-line')).toHaveLength(4);
  });

  test('come back to the picture when the learner goes back to a sentence from the pause behind it', async () => {
    const page = await openPage();
    const lines = () => document.querySelectorAll('.video-subtitle:not(.off) .subtitle-line').length;
    await page.playAt(20);
    page.happen('play');
    expect(lines()).toBe(0);
    // Second 20 lies between the sentences, where the caption is switched off. Going back to 1.5
    // has to switch it on again as well as fill it.
    page.happen('timeupdate', { currentTime: 1.5 });
    page.happen('seeked');
    expect(lines()).toBe(2);
  });

  test('of a course that has been left are dropped', async () => {
    const [slow, other] = [addCourse(), addCourse()];
    const late = 'WEBVTT\n\n00:01.000 --> 00:02.000\nToo late.';
    // The answer takes 500 ms and the test waits 1000, so it does arrive, but after the other
    // course has loaded its own. Without a check of whom it is for, it would replace them.
    replies.set(slow.id, () => new Promise((resolve) => setTimeout(() => resolve(new Response(late)), 500)));
    const page = await openPage(slow);
    state.currentId = other.id;
    page.dispose();
    await openPage(other);
    await settle(1000);
    expect([state.cuesCourseId, state.cues[0]?.en]).toEqual([other.id, 'Bees dance.']);
  });
});

// With all four steps done the episode stops and offers a choice, and the next one only if the
// queue holds it. With three steps no button shows, and the address moves on to the next course by
// itself.
test.for([
  { steps: 4, queued: 2, offers: ['重新播放', '下一集 ›'] },
  { steps: 4, queued: 1, offers: ['重新播放'] },
  { steps: 3, queued: 2, offers: [] },
])(
  'after $steps steps, with $queued in the queue, an episode that has ended offers $offers',
  async ({ steps, queued, offers }) => {
    const page = await openPage();
    const next = addCourse();
    state.playlistQueue = [page.course.id, next.id].slice(0, queued);
    state.learningMethods = { [page.course.id]: { completedStepIds: METHOD_STEP_IDS.slice(0, steps) } };
    await page.playAt(99);
    page.happen('ended', { ended: true, paused: true });
    const buttons = document.querySelectorAll('.video-ended-overlay:not([hidden]) > button:not([hidden])');
    expect([...buttons].map(({ textContent }) => textContent)).toEqual(offers);
    expect(location.hash.includes(next.id)).toBe(offers.length === 0);
  },
);
