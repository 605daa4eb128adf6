// The word packs for the build and the server, which have the table at hand. The page loads them with loaded_packs.ts.

import { deepFreeze } from '../core/frozen';
import packTable from './content/video_word_packs.json';
import { videoWordSourceAvailable, type VideoWordPack } from './video_packs';

/** Made by `npm run content` from tools/content/word_packs.txt. */
const VIDEO_WORD_PACK_DATA: readonly VideoWordPack[] = packTable;

export const VIDEO_WORD_PACKS: readonly VideoWordPack[] = deepFreeze(
  VIDEO_WORD_PACK_DATA.filter((pack) => videoWordSourceAvailable(pack)),
);
