// What the controls of the lesson's tasks do.

import { journalFields, journalStatus } from '../../accounts/journal/journal';
import { journalKey } from '../../accounts/journal/journal_rules';
import type { ClickRule } from '../../core/clicks';
import { findAll, focusQuietly } from '../../core/elements';
import { isText } from '../../core/values/outside';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { cueRange } from '../../player/excerpt';
import { getCurrentCues } from '../../player/learn/cues';
import { refreshStudyPanel } from '../../player/learn/lower_panel';
import { togglePlay } from '../../player/learn/media/playback';
import { isPractising } from '../../player/learn/practice_selection';
import { shownPage, type LearnPage } from '../../player/learn/shown_page';
import { showWordPopup } from '../../words/learn_page/popup';
import { lessonCueKey, matchLessonAnchor } from './anchors';
import { closeLessonDialog, lessonDialogIsOpen } from './dialog';
import { playLessonExcerpt, stopLessonRange } from './excerpt';
import { saveLessonWork } from './notes_and_marks';
import { lessonPack } from './packs';
import { reviewedCue } from './task_panels';

/**
 * The value is the text of the attribute that chose the command, which is a place in a list for
 * some commands and a passage for others. It is empty for a plain switch, so such commands ignore
 * it.
 */
type TaskCommand = (value: string, page: LearnPage, control: HTMLElement) => void;

/** The subtitle on the picture has to be hidden, too, or it would show the text that the cards hide. */
export const syncLessonTextVisibility = (): void =>
  void shownPage()?.shell.classList.toggle('lt-hide-overlay', isPractising() && state.lessonHideText);

/**
 * The control is looked up by selector after the refresh, so that focus goes to the element that
 * is in the panel by then and not to one that the refresh may have replaced.
 */
const redrawAround = ({ panel }: LearnPage, selector: string): void => {
  refreshStudyPanel({ keepPlace: true });
  focusQuietly(panel.querySelector<HTMLElement>(selector));
};

/**
 * Playback is toggled only while the media is paused, since a toggle during playback would stop
 * the episode that the learner asked to hear.
 */
const playEpisode: TaskCommand = (_value, { media, slot }) => {
  closeLessonDialog();
  if (media.paused) togglePlay();
  slot.scrollIntoView({ behavior: 'smooth', block: 'center' });
};

/**
 * The passage is matched against the cues that are current at the click. The caller has already
 * stopped any running excerpt, so without a match the learner gets only the message.
 */
const playAnchor: TaskCommand = (anchor) => {
  const range = matchLessonAnchor(getCurrentCues(), anchor);
  if (range) playLessonExcerpt(range);
  else showToast('当前字幕没有匹配片段，请手动回听确认。');
};

/**
 * The place is an index into the current cues, so "3" marks the fourth. Any status other than
 * "hard" counts as understood. If the cue is gone or the work can't be saved, nothing is redrawn
 * and no success is reported.
 */
const markCue: TaskCommand = (place, page, { dataset }) => {
  const index = Number(place);
  const cue = getCurrentCues()[index];
  const value = dataset.lessonStatus === 'hard' ? 'hard' : 'understood';
  if (!cue || !saveLessonWork({ type: 'difficult', key: lessonCueKey(cue), value, text: cue.en, start: cue.start }))
    return;
  redrawAround(page, `[data-lesson-mark="${index}"][data-lesson-status="${value}"]`);
  showToast(value === 'hard' ? `已加入待复习 · ${journalStatus()}` : '已标记听懂，不再列入难句');
};

const toggleFilter: TaskCommand = (_value, page) => {
  state.lessonOnlyDifficult = !state.lessonOnlyDifficult;
  redrawAround(page, '[data-lesson-filter]');
};

/**
 * Entries of this course whose keys continue with "true" are dropped before the redraw, so they
 * can't outlast the switch for the whole list. Deleting during the loop is fine, because the
 * iterator of a Map or Set copes with removed keys.
 */
const toggleText: TaskCommand = (_value, page) => {
  state.lessonHideText = !state.lessonHideText;
  for (const key of state.cueTextVisibility.keys()) {
    if (key.startsWith(`${page.course.id}:true:`)) state.cueTextVisibility.delete(key);
  }
  redrawAround(page, '[data-lesson-hide]');
};

/**
 * The place is an index into the expressions of the pack, as written by the card. Sentence and
 * start come from the matched subtitles and not from the pack's own wording. The translation is
 * that of the cue at cueIndex alone.
 */
const offerExpression: TaskCommand = (place, { course }) => {
  const cues = getCurrentCues();
  const expression = lessonPack(course.id)?.expressions[Number(place)];
  const range = expression && matchLessonAnchor(cues, expression.anchor);
  if (!range) return;
  const { term, meaning, usage } = expression;
  const { cueIndex, start, text: sentence } = range;
  const source = {
    courseId: course.id,
    courseTitle: course.title,
    cueIndex,
    start,
    sentence,
    translation: cues[cueIndex]?.zh,
  };
  showWordPopup(
    { term, meaning, basicMeaning: meaning, contextMeaning: usage, ...source },
    '本集精选表达；点击加入我的词卡保存。',
  );
};

/** By the control's attribute. Each command first stops the excerpt. */
const taskCommands: Record<string, TaskCommand> = {
  'data-lesson-start': playEpisode,
  'data-lesson-anchor': playAnchor,
  'data-lesson-mark': markCue,
  'data-lesson-filter': toggleFilter,
  'data-lesson-hide': toggleText,
  'data-lesson-word': offerExpression,
  'data-lesson-stop': () => {},
};

/**
 * The excerpt has to stop before the command runs, because playAnchor starts a new one that a
 * later stop would end. Without a shown page, stopping is all that happens.
 */
const runTaskCommand = (control: HTMLElement, event: MouseEvent): void => {
  event.preventDefault();
  event.stopPropagation();
  stopLessonRange();
  const page = shownPage();
  for (const [attribute, command] of Object.entries(taskCommands)) {
    // An attribute without a value reads as an empty string and still runs its command. Only null
    // means that the control lacks it.
    const value = control.getAttribute(attribute);
    if (page && value !== null) command(value, page, control);
  }
};

/**
 * The selector of the lesson-pack rule is built from the keys of taskCommands, so a new command
 * needs only its entry there to be clickable.
 */
export const taskRules: ClickRule[] = [
  {
    name: 'journal-play',
    selector: '[data-journal-play]',
    // The panel draws this button only when reviewedCue finds a cue. The click repeats that lookup
    // with the cues of its own moment.
    act: () => playLessonExcerpt(cueRange(reviewedCue(getCurrentCues()))),
  },
  { name: 'lesson-close', selector: '[data-lesson-close]', act: () => closeLessonDialog() },
  {
    name: 'close-lesson-first',
    selector: '[data-cue-shadow], [data-panel], [data-route]',
    guard: lessonDialogIsOpen,
    passes: true,
    act: () => closeLessonDialog(),
  },
  {
    name: 'lesson-pack',
    selector: Object.keys(taskCommands)
      .map((attribute) => `[${attribute}]`)
      .join(),
    act: runTaskCommand,
  },
  {
    name: 'stop-excerpt-first',
    selector: '[data-panel], [data-route], [data-cue], [data-cue-play], [data-cue-shadow], [data-action="playPause"]',
    passes: true,
    act: stopLessonRange,
  },
];

const journalNote = ({ dataset }: HTMLTextAreaElement): unknown =>
  journalFields()[journalKey(state.currentId, 'note', dataset.lessonNote ?? '')]?.value;

/**
 * The box's data-lesson-note is a question's index as text. The first one is "0", which passes the
 * check because a string with a character in it is truthy.
 */
export const handleNoteInput = ({ target }: Event): void => {
  if (!(target instanceof HTMLTextAreaElement) || !target.dataset.lessonNote) return;
  saveLessonWork({ type: 'note', id: target.dataset.lessonNote, value: target.value });
  // This compares with the journal after the save, so the mark appears when the typed text did not
  // get there and goes away with the next save that succeeds.
  target.toggleAttribute('data-unsaved', journalNote(target) !== target.value);
};

/** Shows notes that were written on another device. Otherwise the next keystroke here would replace them. */
export const followNotes = (): void => {
  // Boxes marked as unsaved are skipped, because they hold text that the journal doesn't have and
  // that would be lost.
  for (const box of findAll<HTMLTextAreaElement>(document, '[data-lesson-note]:not([data-unsaved])')) {
    const note = journalNote(box);
    if (isText(note) && note !== box.value) box.value = note;
  }
};
