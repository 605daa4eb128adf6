// What a learner has typed and neither sent nor saved yet. A phone may end the app at any moment, so each keystroke goes
// to the device. Where it has no room, the texts last as long as the page.

import { accountOwner } from '../session/learner_scope';
import { asRecord, isText, parseJson } from '../values/outside';
import { deviceStorage, tryStore } from './storage';
import { recordKey } from './storage_keys';

let texts = new Map<string, string>();
let textsOwner = '';

const textsKey = (owner: string) => recordKey('bcnTypedTextsV1', owner);

const ownTexts = (): Map<string, string> => {
  const owner = accountOwner();
  if (owner !== textsOwner) {
    const stored = Object.entries(asRecord(owner && parseJson(deviceStorage().getItem(textsKey(owner)))));
    texts = new Map(stored.filter((entry): entry is [string, string] => isText(entry[1])));
    textsOwner = owner;
  }
  return texts;
};

/** Undefined when nothing was typed. An emptied field gives an empty text. */
export const typedText = (name: string): string | undefined => ownTexts().get(name);

export const keepTypedText = (name: string, text: string): void => {
  const own = ownTexts().set(name, text);
  if (textsOwner) tryStore(deviceStorage(), textsKey(textsOwner), JSON.stringify(Object.fromEntries(own)));
};

/** Call it for texts that were sent or saved. */
export const forgetTypedTexts = (...names: string[]): void => {
  const own = ownTexts();
  const forgotten = names.filter((name) => own.delete(name));
  if (forgotten.length === 0 || !textsOwner) return;
  const rest = own.size > 0 ? JSON.stringify(Object.fromEntries(own)) : null;
  tryStore(deviceStorage(), textsKey(textsOwner), rest);
};
