// The bedtime page at work. A snapshot comes several times a second, so the list is only drawn when it has changed.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { bedtimeEligible } from '../../catalogue/edition_scope';
import { answerClicks } from '../../core/clicks';
import { showAttribute, showText, showValue } from '../../core/controls';
import { findAll, findByAttribute, focusQuietly, partOf } from '../../core/elements';
import { timeLabel2 } from '../../core/values/labels';
import { coursesById, isCatalogAwaited, unlessAwaited } from '../../core/learning/courses';
import { createLifetime, type Lifetime } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { hasKey } from '../../core/values/outside';
import { showToast } from '../../core/shell/toast';
import { catButtonContent } from '../../core/shell/control_icons';
import { paintSeekBar, seekBarTime, showOnSeekBar, timeOfDuration } from '../../player/controls/control_state';
import { bedtimeRecommendations, type ListeningHistory } from './choice';
import { bedtimeTabs, listNote, listRows, listTools, SEARCH_LIMIT, type Shelf } from './page_view';
import { isRunning, type BedtimeSnapshot } from './playback';
import type { BedtimePlayer } from './player';

/**
 * Seconds the back button takes off the snapshot's time. The button's wording and icon in
 * page_view.ts say 15 as well, so the two change together.
 */
const REWIND = 15;

/**
 * `catalog` is a function because the courses may arrive or change after the page is mounted, and
 * every draw asks for them afresh. The options also go whole to `bedtimeRecommendations` as the
 * listening history.
 */
interface BedtimeViewOptions extends ListeningHistory {
  player: BedtimePlayer;
  catalog: () => readonly Course[];
}

const idsOf = (courses: readonly Course[]): string[] => courses.map(({ id }) => id);

/**
 * The order of the tests decides the wording. A failed episode is usually still the current one,
 * so the error is asked about before `current`; otherwise the button would offer to continue
 * instead of to retry.
 */
const toggleLabel = ({ state, current }: BedtimeSnapshot): string => {
  if (isRunning(state)) return '暂停';
  if (state === 'error') return '重试播放';
  return current ? '继续听' : '开始听';
};

/**
 * Stopping at the episode's end outranks a running deadline, and both outrank the chosen minutes.
 * The remaining milliseconds are rounded up, so 61,200 is shown as 62 seconds and zero is not
 * shown while part of a second is left.
 */
const timerNote = ({ stopAtEnd, deadline, remaining, minutes, repeat }: BedtimeSnapshot): string => {
  if (stopAtEnd) return '本集结束后停止';
  if (deadline) return `剩余 ${timeLabel2(Math.ceil(remaining / 1000))} · 换集不重置`;
  return `${minutes ? `开始听单后定时 ${minutes} 分钟` : '未设置定时'} · ${repeat ? '播完循环' : '播完停止'}`;
};

/**
 * Wires the bar once and returns the function that draws each snapshot on it. Moving the thumb
 * only repaints the bar; the player seeks on `change`, when the value is committed.
 */
const mountSeekBar = (bar: HTMLInputElement, player: BedtimePlayer, lifetime: Lifetime) => {
  // A bar keeps the focus when it is let go, so the focus cannot tell whether the learner still holds it.
  lifetime.listen(bar, 'input', () => {
    // This mark stands for the learner's hold on the bar. It is removed on `change`, and also on
    // `blur` and `touchcancel`, since a broken-off touch may bring no `change`.
    bar.dataset.dragging = 'true';
    paintSeekBar(bar, player.snapshot().duration);
  });
  lifetime.listen(bar, 'change', () => player.seek(seekBarTime(bar, player.snapshot().duration)));
  lifetime.listen(bar, 'change blur touchcancel', () => delete bar.dataset.dragging);
  return ({ time, duration }: BedtimeSnapshot) => {
    bar.disabled = duration === 0;
    showOnSeekBar(bar, time, duration);
  };
};

/**
 * Finds the controls once, so the player's markup must already be in `root`. Choices go to the
 * player, and the returned function writes the snapshot's values back into the same controls.
 */
const mountNowPlaying = (root: HTMLElement, { player, catalog }: BedtimeViewOptions, lifetime: Lifetime) => {
  const part = <Found extends HTMLElement>(name: string) => partOf<Found>(root, `[data-bedtime-${name}]`);
  // The name is spliced into the attribute selector, so `back` becomes
  // `[data-bedtime-action="back"]`.
  const button = (action: string) => part<HTMLButtonElement>(`action="${action}"`);
  const [title, status, time, countdown] = [part('title'), part('status'), part('time'), part('countdown')];
  const [back, toggle, next] = [button('back'), button('toggle'), button('next')];
  const order = part<HTMLSelectElement>('order');
  const timer = part<HTMLSelectElement>('timer');
  const repeat = part<HTMLInputElement>('repeat');
  const drawSeekBar = mountSeekBar(part<HTMLInputElement>('seek'), player, lifetime);

  lifetime.listen(order, 'change', () => player.order(order.value));
  lifetime.listen(timer, 'change', () => player.setTimer(timer.value));
  lifetime.listen(repeat, 'change', () => player.repeat(repeat.checked));

  return (snapshot: BedtimeSnapshot) => {
    const { state, current, message, duration } = snapshot;
    // An episode missing from the catalogue leaves this undefined, and the title falls back to the
    // invitation to choose a list.
    const course = catalog().find(({ id }) => id === current);
    const label = toggleLabel(snapshot);
    showText(title, course ? fullCourseTitle(course) : unlessAwaited('选一份喜欢的听单'));
    // A message from the player takes precedence over the line about listening with the screen
    // locked. Without either, the status is emptied.
    showText(status, message || (state === 'playing' ? '正在收听，可以锁屏。' : ''));
    // Comparing the wording is enough to keep the icon right, because the pause label appears
    // exactly when the state is running. The button's content is thus left alone through the many
    // snapshots in which nothing changed.
    if (toggle.textContent !== label) setMarkup(toggle, catButtonContent(isRunning(state) ? 'pause' : 'play', label));
    back.disabled = duration === 0;
    // A story that isn't known yet would be called unplayable.
    toggle.disabled = isCatalogAwaited() && !isRunning(state);
    next.disabled = snapshot.queue.length === 0 || isCatalogAwaited();
    drawSeekBar(snapshot);
    showText(time, timeOfDuration(snapshot.time, duration));
    showValue(order, snapshot.order);
    // The value has to equal one of the option values in `timerChoices`: `end`, or the minutes as
    // a string.
    showValue(timer, snapshot.stopAtEnd ? 'end' : String(snapshot.minutes));
    repeat.checked = snapshot.repeat;
    showText(countdown, timerNote(snapshot));
  };
};

/** Searches both titles, since the rows show the Chinese one. */
const search = (catalog: readonly Course[], query: string): Course[] => {
  const wanted = query.toLowerCase();
  // The empty defaults keep a missing field from entering the text as the word "undefined", which
  // a query could then match.
  const mentions = ({ titleZh = '', title = '', channel = '' }: Course) =>
    `${titleZh} ${title} ${channel}`.toLowerCase().includes(wanted);
  // Episodes that cannot be played at bedtime are dropped before the cut, so they take up none of
  // the places.
  return catalog.filter((course) => bedtimeEligible(course) && mentions(course)).slice(0, SEARCH_LIMIT);
};

/** An episode that has left the catalogue keeps its row, so that the learner can still move or remove it. */
const coursesOf = (catalog: readonly Course[], ids: readonly string[]): Course[] => {
  // The result has the length and order of `ids`, which the move buttons and the row count rely
  // on.
  const byId = coursesById(catalog);
  return ids.map((id) => byId.get(id) ?? { id, title: '此内容已分离或暂不可用，原收藏仍保留' });
};

/**
 * Joins the player to markup from `bedtimeView` that is already in `root`. Clicks change the
 * player or the shelf, and `update` draws both from a snapshot, asking the player when none is
 * passed. Call `dispose` when the page goes, to end the listeners.
 */
export const mountBedtimeView = (root: HTMLElement, options: BedtimeViewOptions) => {
  const { player, catalog } = options;
  const lifetime = createLifetime();
  const form = partOf(root, '[data-bedtime-search]');
  const field = partOf<HTMLInputElement>(form, 'input');
  const list = partOf(root, '[data-bedtime-list]');
  const drawNowPlaying = mountNowPlaying(root, options, lifetime);
  let shelf: Shelf = { tab: 'queue', query: '' };
  // Kept between draws so that the suggestions hold still while the learner reads them. They are
  // replaced on request, or while they are still empty.
  let recommended = bedtimeRecommendations(catalog(), options);
  // No JSON text is empty, so the first draw goes through.
  let drawnSignature = '';

  const shownCourses = (snapshot: BedtimeSnapshot): Course[] => {
    // A query wins over the tab, which stays chosen underneath and returns when the search is
    // cleared.
    if (shelf.query) return search(catalog(), shelf.query);
    return shelf.tab === 'recommended' ? recommended : coursesOf(catalog(), snapshot[shelf.tab]);
  };

  const drawLibrary = (snapshot: BedtimeSnapshot) => {
    const { queue, saved, current } = snapshot;
    const known = [idsOf(recommended), catalog().length, isCatalogAwaited()];
    // Whatever the rows depend on has to be in here, or a change to it will not be drawn. The
    // playing time is left out on purpose: a snapshot that differs only in time gives the same
    // signature and stops at the next line.
    const signature = JSON.stringify([queue, saved, current, shelf, known]);
    if (signature === drawnSignature) return;
    drawnSignature = signature;
    const courses = shownCourses(snapshot);
    // Limited to `nav`, because the button in an empty list carries the same attribute without
    // being a tab.
    for (const tab of findAll(root, 'nav [data-bedtime-tab]')) {
      showAttribute(tab, 'aria-pressed', tab.dataset.bedtimeTab === shelf.tab);
    }
    updateMarkup(partOf(root, '[data-bedtime-list-tools]'), listTools(shelf));
    showText(partOf(root, '[data-bedtime-list-note]'), listNote(shelf, courses.length));
    updateMarkup(list, listRows(courses, snapshot, shelf));
  };

  const update = (snapshot = player.snapshot()): void => {
    // The catalogue may arrive after the page was drawn.
    if (recommended.length === 0) recommended = bedtimeRecommendations(catalog(), options);
    drawNowPlaying(snapshot);
    drawLibrary(snapshot);
  };

  const showShelf = (tab: string, query = '') => {
    // The tab comes from a data attribute, so an unknown name leaves the shelf as it was. Choosing
    // a tab passes no query and thereby ends a search.
    if (hasKey(bedtimeTabs, tab)) shelf = { tab, query };
    if (!query) field.value = '';
    update();
  };

  const toggle = () => {
    const { state, current, queue } = player.snapshot();
    if (isRunning(state)) return player.pause();
    // With nothing current and nothing queued, the button starts the recommendations, so a first
    // press has something to play.
    return current || queue.length > 0 ? player.listen() : player.startList(idsOf(recommended));
  };

  /** After a move the row is drawn anew, and its button may be disabled or gone. Then the row gets the focus. */
  const keepFocus = (attribute: string, id: string, place: number) => {
    const button = findByAttribute(list, attribute, id);
    if (button?.matches(':enabled')) return focusQuietly(button);
    // A disabled button leads to its own row. If it is gone, the row now at its place is taken, or
    // the last one: after removing the third of three, place 2 is lowered to 1.
    const row = button?.parentElement ?? list.children[Math.min(place, list.children.length - 1)];
    if (!(row instanceof HTMLElement)) return;
    // Lets a script focus the row without adding it to the tab order.
    row.tabIndex = -1;
    focusQuietly(row);
  };

  // Makes one entry for `answerClicks`, keyed by a selector that passes over disabled buttons.
  const onRow = (name: string, act: (id: string) => unknown) => ({
    [`[data-bedtime-${name}]:enabled`]: (button: HTMLElement, event: Event) => {
      const attribute = `data-bedtime-${name}`;
      const id = button.getAttribute(attribute) ?? '';
      // Place and focus are read before `act`, which may cause the row to be redrawn or removed.
      const place = Array.from(list.children).indexOf(button.parentElement!);
      const focused = button === document.activeElement;
      event.stopPropagation();
      act(id);
      if (focused) keepFocus(attribute, id, place);
    },
  });

  /** The status line may be far above the row, so a toast tells the complaint. */
  const complain = (complaint: string) => complaint && showToast(complaint);

  // Some player methods are handed over detached, so they must work without `this`.
  answerClicks(root, lifetime, {
    '[data-bedtime-tab]': ({ dataset }) => showShelf(dataset.bedtimeTab ?? ''),
    ...onRow('play', player.listen),
    ...onRow('save', (id) => complain(player.save(id))),
    ...onRow('add', (id) => complain(player.add(id))),
    ...onRow('remove', player.remove),
    ...onRow('up', (id) => player.move(id, -1)),
    ...onRow('down', (id) => player.move(id, 1)),
    '[data-bedtime-action="toggle"]': toggle,
    '[data-bedtime-action="next"]:enabled': player.next,
    '[data-bedtime-action="back"]:enabled': () => player.seek(player.snapshot().time - REWIND),
    '[data-bedtime-action="start-list"]': () => {
      // The shown courses are collected before the shelf switches to the queue; afterwards they
      // would be the queue itself.
      void player.startList(idsOf(shownCourses(player.snapshot())));
      showShelf('queue');
    },
    '[data-bedtime-action="refresh"]': () => {
      recommended = bedtimeRecommendations(catalog(), options);
      update();
    },
  });
  lifetime.listen(form, 'submit', (event) => {
    event.preventDefault();
    showShelf(shelf.tab, field.value.trim());
  });
  // Emptying the field ends the search at once, while typed text waits for the submit.
  lifetime.listen(field, 'input', () => {
    if (!field.value) showShelf(shelf.tab);
  });

  update();
  return { update, dispose: lifetime.end };
};
