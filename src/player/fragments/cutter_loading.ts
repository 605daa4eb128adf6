// The address of the film cutter, which is loaded on first use.

import { createModuleAddress } from '../../core/module_address';
import type * as CutterModule from './cutter';

export const CUTTER_FILE = 'assets/film-cutter-2.4.1.js';

const address = createModuleAddress();

export const loadCutter = async (): Promise<typeof CutterModule> => {
  try {
    return (await import(address.of(CUTTER_FILE))) as typeof CutterModule;
  } catch (failure) {
    address.noteFailure();
    throw failure;
  }
};
