// Clicks, forms and typing on the word page. The workshop gets each event first. The page is redrawn after each event
// that was answered.

import { isRepeatedTap } from '../../core/clicks';
import { closestTo } from '../../core/elements';
import type { Lifetime } from '../../core/lifetime';
import { keepTypedText } from '../../core/storage/typed_texts';
import { hasKey } from '../../core/values/outside';
import { lookupCommands, lookupForms, openLookup } from './lookup';
import { openSection, type Page, type PageCommands, type PageForms } from './page_state';
import { revealNotice } from './page_surface';
import { syncCommands } from './sync_box';
import { ENDS_GROUP_CARD, trainingCommands, trainingForms } from './training_group';
import { noteField, noteForms, wordCommands } from './word_content';
import { detailCommands } from './word_detail';
import { listCommands, listForms } from './word_list';

const commands: PageCommands = {
  'word-home': (page) => openSection(page, 'home'),
  'word-list': (page) => openSection(page, 'list'),
  ...listCommands,
  ...lookupCommands,
  ...detailCommands,
  ...wordCommands,
  ...trainingCommands,
  ...syncCommands,
};

const forms: PageForms = { ...listForms, ...lookupForms, ...noteForms, ...trainingForms };

/** For each name of a field, the member of the page's state that keeps its text. */
const drafts = { 'lookup-term': 'lookupTerm', query: 'query', term: 'addTerm', answer: 'answer' } as const;

const WAYS_HOME = '[data-ws="pause"], [data-ws="finish"], [data-ws="home"]';

// `FormData` would count each line break as two characters, which could push a note over its limit.
const fieldsOf = (form: HTMLFormElement) => (name: string) =>
  (form.elements.namedItem(name) as HTMLInputElement | null)?.value ?? '';

/** This and the next two functions say whether the event was answered. */
const click = (page: Page, event: Event): boolean => {
  const { ui, workshop } = page;
  if (closestTo(event, WAYS_HOME)) Object.assign(ui, { section: 'home', detail: '' });
  if (workshop.click(event)) {
    ui.message = '';
    return true;
  }
  const data = closestTo(event, '[data-vw]')?.dataset;
  if (!data?.vw || !hasKey(commands, data.vw) || (ui.busy && data.vw !== 'pause')) return false;
  if (isRepeatedTap(event) && ENDS_GROUP_CARD.includes(data.vw)) return false;
  ui.message = '';
  commands[data.vw]?.(page, data);
  return true;
};

const submit = (page: Page, event: Event): boolean => {
  const form = closestTo<HTMLFormElement>(event, 'form');
  if (!form) return false;
  event.preventDefault();
  page.ui.message = '';
  if (!page.workshop.submit(form)) forms[form.dataset.vwForm ?? '']?.(page, fieldsOf(form), form.dataset);
  return true;
};

const change = ({ workshop }: Page, event: Event): boolean => workshop.change(event.target as HTMLInputElement);

const input = ({ ui, workshop }: Page, event: Event): void => {
  const field = event.target as HTMLInputElement;
  workshop.input(field);
  if (hasKey(drafts, field.name)) ui[drafts[field.name]] = field.value;
  if (field.form?.dataset.vwForm !== 'note') return;
  keepTypedText(noteField(field.name, field.form.dataset.id), field.value);
};

export const listenToPage = (page: Page, root: HTMLElement, lifetime: Lifetime): void => {
  for (const [type, answer] of Object.entries({ click, submit, change })) {
    lifetime.listen(root, type, (event) => {
      if (!answer(page, event)) return;
      page.render();
      // The same refusal may come twice. Its text does not change then, so it has to be brought into view.
      if (type !== 'change') revealNotice(root);
    });
  }
  lifetime.listen(root, 'input', (event) => input(page, event));
  // Heard on the document, because the frame's header lies outside the page.
  lifetime.listen(document, 'click', (event) => {
    if (!closestTo(event, '[data-v3-word-lookup]')) return;
    openLookup(page);
    page.render();
  });
};
