// Lets a journey edit records where no screen does. The page gets the front-end script with `test_learner.ts` bundled
// into it, so both share one state and the product needs no hook.

import * as esbuild from 'esbuild';
import type { Learner } from '../../../src/accounts/test_learner';
import { scriptOptions } from '../../../tools/build';
import { gatherBuiltIn } from '../../../tools/built_in';
import { builtInConstants } from '../../../tools/front_end_script';
import { inProject } from '../../../tools/project';
import type { Device } from './harness';

const ENTRY = `import './web/frontend'; export { learner } from './accounts/test_learner';`;

let script: Promise<string> | undefined;

const bundle = async (): Promise<string> => {
  const { outputFiles } = await esbuild.build({
    ...scriptOptions,
    stdin: { contents: ENTRY, resolveDir: inProject('src') },
    define: builtInConstants(await gatherBuiltIn()),
    globalName: 'app',
    write: false,
  });
  return outputFiles[0]!.text;
};

export type RemoteLearner = {
  [Name in keyof Learner]: (...details: Parameters<Learner[Name]>) => Promise<ReturnType<Learner[Name]>>;
};

/** Call it before the first visit. */
export const learnerOn = async (device: Device): Promise<RemoteLearner> => {
  const body = await (script ??= bundle());
  await device.route('**/frontend.js*', (route) =>
    route.fulfill({ body, contentType: 'text/javascript; charset=utf-8' }),
  );
  const call = (name: string, details: unknown[]) =>
    device.evaluate(`app.learner.${name}(...${JSON.stringify(details)})`);
  // Whatever has a `then` would be taken for a promise.
  return new Proxy({} as RemoteLearner, {
    get: (_, name: string) => (name === 'then' ? undefined : (...details: unknown[]) => call(name, details)),
  });
};
