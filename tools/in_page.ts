// Lets a test or a measurement run code of src/ inside a page.

import * as esbuild from 'esbuild';
import { scriptOptions } from './build';
import type { Device } from './devices';

/** Bundles the file as the product is bundled, and gives the open page its exports under the global name. */
export const addModule = async (device: Device, file: string, globalName: string): Promise<void> => {
  const { outputFiles } = await esbuild.build({ ...scriptOptions, entryPoints: [file], globalName, write: false });
  await device.addScriptTag({ content: outputFiles[0]!.text });
};
