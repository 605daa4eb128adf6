// What the word page remembers between redraws, and the record that its views and commands share.

import { failureMessage } from '../../core/session/transport';
import type { WordCard } from '../../words/word_card';
import { speakOfCard } from '../card_voice';
import { readCollection, type Collection, type VocabularyServices } from '../collection';
import type { SavedCard } from '../rules/word_rows';
import type { WordWorkshop } from '../workshop/workshop';
import type { WordTrainingSession } from './training_group';

export const ROWS_PER_PAGE = 30;

export interface VocabularyFeatureOptions extends VocabularyServices {
  /** Opens the catalogue, or the card's sentence in its film. */
  go: (view: 'library' | 'source', card?: WordCard) => void;
}

/** A change of owner replaces the whole record, so a late answer for the last owner changes nothing. */
export interface VocabularyPageState {
  owner: string;
  section: 'home' | 'list' | 'lookup';
  message: string;
  /** A request of the page is under way. */
  busy: boolean;
  /** A set that another screen has asked for. It begins as soon as the words are ready. */
  entry?: 'learn' | 'review';

  filter: string;
  query: string;
  limit: number;
  /** The form that adds a word is open. */
  add: boolean;
  addTerm: string;
  savedPrompt: boolean;
  lookupTerm: string;
  lookupResult?: WordCard;

  /** The id of the card that is shown over the section. */
  detail: string;
  /** How far the list was scrolled when the card was opened. */
  listTop: number;

  /** An unfinished group of five words from an earlier version of the app. */
  session?: WordTrainingSession;
  paused: boolean;
  mode: 'spelling' | 'listening';
  answer: string;
  playback?: 'playing' | 'played';
}

export interface Page {
  options: VocabularyFeatureOptions;
  ui: VocabularyPageState;
  workshop: WordWorkshop;
  render: () => void;
}

/** `data` is that of the clicked button. The page is redrawn afterwards. */
export type PageCommands = Record<string, (page: Page, data: DOMStringMap) => unknown>;

/** By the form's `data-vw-form`. `field` gives a field's text by its name. The page is redrawn afterwards. */
export type PageForms = Record<string, (page: Page, field: (name: string) => string, data: DOMStringMap) => unknown>;

export const blank = (owner: string): VocabularyPageState => ({
  owner,
  section: 'home',
  message: '',
  busy: false,
  filter: 'all',
  query: '',
  limit: ROWS_PER_PAGE,
  add: false,
  addTerm: '',
  savedPrompt: false,
  lookupTerm: '',
  detail: '',
  listTop: 0,
  paused: false,
  mode: 'spelling',
  answer: '',
});

export const wordsOf = ({ options }: Page): Collection => readCollection(options.getData());

/** Closes all that lies over the sections. */
export const openSection = ({ ui, workshop }: Page, section: VocabularyPageState['section']): void => {
  workshop.home();
  Object.assign(ui, { section, entry: undefined, detail: '', add: section === 'lookup', paused: true, message: '' });
};

export const queueEntry = ({ ui }: Page, entry: 'learn' | 'review'): void => {
  const filter = entry === 'review' ? 'due' : 'all';
  // If no set begins, the reason is only shown on the workshop's home.
  Object.assign(ui, { entry, section: 'home', filter, query: '', detail: '', add: false });
};

/** The page is busy until the reply has come. `done` is not called if the owner has changed. */
export const request = async <Reply>(
  page: Page,
  send: () => Promise<Reply>,
  { done, unexplained = '' }: { done?: (reply: Reply) => void; unexplained?: string } = {},
): Promise<void> => {
  const { ui, options, render } = page;
  ui.busy = true;
  render();
  try {
    const reply = await send();
    if (page.ui === ui && options.getData().owner === ui.owner) done?.(reply);
  } catch (failure) {
    ui.message = failureMessage(failure, unexplained);
  }
  ui.busy = false;
  render();
};

export const speak = (page: Page, card: SavedCard, text = '', onEnd?: () => void): void => {
  const { ui, workshop, render } = page;
  // The listen list would wait for ever for the voice that is replaced here.
  workshop.stop();
  const onError = ({ message }: { message: string }) => {
    ui.playback = undefined;
    ui.message = message;
    render();
  };
  speakOfCard(card, text, { onEnd, onError });
};
