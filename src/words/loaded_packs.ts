// The word packs in the page. They are no part of the script: the player and the word page load them on first use.

import { deepFreeze } from '../core/frozen';
import { asList } from '../core/outside';
import { fetchJsonPayload, requireJson } from '../core/session/transport';
import { packOfCourse, type VideoWordPack } from './video_packs';

export const PACKS_FILE = 'assets/word-packs.json';

let packs: readonly VideoWordPack[] = [];
let loading: Promise<void> | undefined;
let settled = false;

/** None until they have been loaded. */
export const videoWordPacks = (): readonly VideoWordPack[] => packs;

export const getVideoWordPack = (courseId: string | null | undefined): VideoWordPack | null =>
  packOfCourse(packs, courseId);

/** Whether word practice can begin: with the packs or, when they could not be loaded, without them. */
export const videoPacksSettled = (): boolean => settled;

export const keepVideoPacks = (loaded: readonly VideoWordPack[]): void => {
  packs = deepFreeze(loaded);
  loading = Promise.resolve();
  settled = true;
};

const fetchPacks = async (): Promise<void> => {
  try {
    const reply = requireJson(await fetchJsonPayload(new URL(PACKS_FILE, document.baseURI).href));
    keepVideoPacks(asList(reply.packs) as VideoWordPack[]);
  } catch {
    // The next screen that needs them asks again.
    settled = true;
    loading = undefined;
  }
};

/** Never fails: without packs the callers offer none. */
export const loadVideoPacks = (): Promise<void> => (loading ??= fetchPacks());
