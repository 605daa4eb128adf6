// The word workshop as the word page uses it: the current screen, the answers to events, and the ways in.

import { isRepeatedTap } from '../../core/clicks';
import { closestTo } from '../../core/elements';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { asText, hasKey } from '../../core/values/outside';
import { getVideoWordPack } from '../../words/video_packs';
import type { Collection } from '../collection';
import { back, backLabel, statusLine, workshopAction } from '../pieces';
import { dueWords } from '../rules/daily_practice';
import { hubCommands, overview, planView } from './hub';
import { listenChanges, listenCommands, listenView } from './listen_list';
import { practiceCommands, practiceScreen } from './practice_screen';
import { ANSWER_FIELD, keepTypedAnswer, questionCommands, submitTypedAnswer } from './question_card';
import { duelReport, report, reportCommands } from './reports';
import { rowsWithIds, start, startToday } from './sets';
import { bookChanges, themeBookCommands, themeBooksView } from './theme_books';
import { challengeView, duelView, skillsView, toolChanges, toolCommands, toolsView } from './tool_panels';
import { selectPack, videoBookChanges, videoBookCommands, videoPacksView } from './video_books';
import {
  closePanelWith,
  collectionOf,
  createWorkshopState,
  exposeWord,
  followOtherTabs,
  followRecords,
  pause,
  persist,
  putSetAside,
  restoreDraft,
  stop,
  syncOwner,
  unfinishedSet,
  type Panel,
  type Workshop,
  type WorkshopChanges,
  type WorkshopCommands,
  type WorkshopHost,
} from './workshop_state';

const panels: Record<Panel, (workshop: Workshop, words: Collection) => Markup> = {
  more: toolsView,
  plan: planView,
  skills: skillsView,
  challenge: challengeView,
  duel: duelView,
  'video-packs': videoPacksView,
  'theme-books': themeBooksView,
};

const closePanel = (workshop: Workshop): void => {
  workshop.panel = undefined;
};

const commands: WorkshopCommands = {
  home: closePanel,
  'close-panel': closePanel,
  ...hubCommands,
  ...toolCommands,
  ...themeBookCommands,
  ...videoBookCommands,
  ...practiceCommands,
  ...questionCommands,
  ...reportCommands,
  ...listenCommands,
};

/** These commands end a card. The second tap of a double tap would hit the next card and skip it. */
const ENDS_CARD = [
  ...['study-next', 'turn-ready', 'reveal', 'forgot', 'self-yes', 'self-no', 'next'],
  ...['retry', 'continue', 'finish', 'leave'],
];

const changes: WorkshopChanges = { ...toolChanges, ...bookChanges, ...videoBookChanges, ...listenChanges };

const screen = (workshop: Workshop, words: Collection): MarkupValue => {
  const { listening, session, paused, panel, message } = workshop;
  if (listening) return listenView(workshop, listening, words);
  if (!session || paused) {
    const wayBack = workshopAction('home', backLabel('返回单词首页'), back);
    return panel && html`${wayBack}${panels[panel](workshop, words)}${statusLine(message)}`;
  }
  if (session.stage !== 'report') return practiceScreen(workshop, session, words);
  return session.purpose === 'duel' ? duelReport(session) : report(workshop, session, words);
};

const isActive = ({ listening, session, paused }: Workshop): boolean => Boolean(listening ?? (session && !paused));

/** For other screens. Called when the words are ready. */
const enter = (workshop: Workshop, mode: 'learn' | 'review'): void => {
  // An open list would cover the set.
  workshop.listening = undefined;
  if (unfinishedSet(workshop)) workshop.paused = false;
  else if (mode === 'learn') void startToday(workshop);
  else {
    const rows = dueWords(collectionOf(workshop).rows);
    if (rows.length > 0) start(workshop, { purpose: 'review', rows });
    else workshop.message = '没有到期词，可以选择专项练习。';
  }
};

/** The page calls `syncOwner` before any other function, and redraws afterwards. */
export const createWordWorkshop = (host: WorkshopHost) => {
  const workshop = createWorkshopState(host);

  return {
    overview: (words: Collection) => overview(workshop, words),
    /** Undefined when the page has to show its own content. */
    screen: (words: Collection) => screen(workshop, words),
    /** Whether a set or a listen list fills the screen. */
    active: () => isActive(workshop),
    /** Whether a screen of the workshop lies over the word page. */
    isOpen: () => isActive(workshop) || workshop.panel !== undefined,
    takeMessage: (): string => {
      const { message } = workshop;
      workshop.message = '';
      return message;
    },

    /** This and the next two functions say whether the event was for the workshop. */
    click: (event: Event): boolean => {
      const button = closestTo<HTMLButtonElement>(event, '[data-ws]');
      if (!button) return false;
      const { ws: name = '' } = button.dataset;
      if (isRepeatedTap(event) && ENDS_CARD.includes(name)) return true;
      // Whoever does not want to wait for the new words can leave.
      if (button.disabled || (workshop.busy && name !== 'pause') || !hasKey(commands, name)) return true;
      workshop.message = '';
      commands[name]?.(workshop, button.dataset);
      return true;
    },
    submit: (form: HTMLFormElement): boolean => {
      if (!form.hasAttribute('data-ws-form')) return false;
      workshop.message = '';
      submitTypedAnswer(workshop, asText(new FormData(form).get(ANSWER_FIELD)));
      return true;
    },
    change: (control: HTMLInputElement): boolean => {
      const marker = Object.keys(changes).find((name) => control.hasAttribute(name));
      if (marker) changes[marker]?.(workshop, control);
      return marker !== undefined;
    },
    input: ({ name, value }: HTMLInputElement) => {
      if (name === ANSWER_FIELD) keepTypedAnswer(workshop, value);
    },

    syncOwner: () => syncOwner(workshop),
    followOtherTabs: () => followOtherTabs(workshop),
    followRecords: () => followRecords(workshop),
    stop: () => stop(workshop),
    /** The system has stopped the sound, so the word does not count as heard. */
    interrupt: () => {
      stop(workshop);
      workshop.draft.heard = false;
    },
    /** Called when a recording or a film has silenced the voice. Says whether the listen list was reading. */
    silenced: (): boolean => {
      const wasPlaying = workshop.listening?.playing;
      if (workshop.listening) workshop.listening.playing = false;
      return Boolean(wasPlaying);
    },
    exposeWord: (cardId: string) => exposeWord(workshop, cardId),
    exposureAt: (cardId: string) => workshop.exposure.at(cardId),

    enter: (mode: 'learn' | 'review') => enter(workshop, mode),
    home: () => {
      pause(workshop);
      closePanelWith(workshop, '');
      workshop.listening = undefined;
    },
    closePanel: () => closePanel(workshop),
    openTools: () => {
      putSetAside(workshop);
      workshop.panel = 'more';
    },
    openVideoPack: (courseId: string) => {
      putSetAside(workshop);
      workshop.listening = undefined;
      selectPack(workshop, getVideoWordPack(courseId)?.id);
    },
    practiceWord: (cardId: string) =>
      start(workshop, { purpose: 'practice', rows: rowsWithIds(collectionOf(workshop), [cardId]) }),

    /** Says whether the set is stored. If so, the learner can leave it for a word's film. */
    suspendForSource: (): boolean => {
      workshop.sourceWasPaused = workshop.paused;
      stop(workshop);
      return persist(workshop);
    },
    restoreFromSource: () => {
      restoreDraft(workshop);
      workshop.paused = workshop.sourceWasPaused;
      closePanel(workshop);
    },
  };
};

export type WordWorkshop = ReturnType<typeof createWordWorkshop>;
