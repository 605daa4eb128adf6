// Bundles the front-end script, and keeps it small: every learner's phone loads and reads the whole of it.

import { join } from 'node:path';
import { RolldownMagicString, rolldown, type Plugin } from 'rolldown';
import { Visitor, parseSync } from 'rolldown/utils';
import type { BuiltIn } from './built_in';
import { layers } from './checks/layers';
import { filesBelow, projectFolder } from './project';

const entry = join(projectFolder, 'src/web/frontend.ts');
const orderedEntry = 'front end in the order of the layers';

/** What the front-end script expects the bundler to fill in. */
export const builtInConstants = (builtIn: BuiltIn) => ({
  BUILT_IN_PICTURES: JSON.stringify(builtIn.pictures),
  BUILT_IN_SHEETS: JSON.stringify(builtIn.sheets),
  ICON_SPRITE: JSON.stringify(builtIn.sprite),
});

/** Code packs best beside code that is like it, which is that of its own layer. Gzip looks back 32 kB only. */
const inOrderOfLayers = (): Plugin => ({
  name: 'order of the layers',
  resolveId: (id) => (id === orderedEntry ? id : undefined),
  load: (id) => {
    if (id !== orderedEntry) return undefined;
    const sourceFolder = join(projectFolder, 'src');
    const files = layers.flatMap((layer) =>
      filesBelow(join(sourceFolder, layer), '.ts')
        .filter((file) => !/\.(test|d)\.ts$/.test(file))
        .map((file) => join(sourceFolder, layer, file)),
    );
    return [...files, entry].map((file) => `import ${JSON.stringify(file)};`).join('\n');
  },
});

/** Indentation in markup shows as one space, so it travels as one. */
const withoutIndentation = (): Plugin => ({
  name: 'markup without indentation',
  transform: {
    filter: { id: /\.ts$/, code: 'html`' },
    handler: (code, id) => {
      const text = new RolldownMagicString(code);
      const { program } = parseSync(id, code);
      new Visitor({
        TaggedTemplateExpression: ({ tag, quasi }) => {
          if (tag.type !== 'Identifier' || tag.name !== 'html') return;
          for (const { start, end } of quasi.quasis) {
            for (const { 0: space, index } of code.slice(start, end).matchAll(/\s*\n\s*/g)) {
              text.overwrite(start + index, start + index + space.length, ' ');
            }
          }
        },
      }).visit(program);
      return { code: text };
    },
  },
});

/**
 * At load, Chromium skips over the body of a `function` inside another one, but reads that of an arrow function in full.
 * So the modules' longer functions change their form; for short ones, the words would weigh more than they save.
 */
const withSkippedFunctions = (): Plugin => ({
  name: 'functions that are skipped at load',
  renderChunk: (code, { fileName }) => {
    const text = new RolldownMagicString(code);
    let depth = 0;
    const enter = () => void (depth += 1);
    const leave = () => void (depth -= 1);
    new Visitor({
      ArrowFunctionExpression: ({ start, end, async, body }) => {
        enter();
        // These words mean something else in a `function`.
        if (depth > 1 || end - start < 150 || /\b(this|arguments|new\.target)\b/.test(code.slice(start, end))) return;
        text.appendLeft(async ? code.indexOf('(', start) : start, 'function');
        const arrow = code.lastIndexOf('=>', body.start);
        const returns = body.type !== 'BlockStatement';
        text.overwrite(arrow, arrow + 2, returns ? '{ return' : ' ');
        if (returns) text.appendRight(end, '}');
      },
      'ArrowFunctionExpression:exit': leave,
      FunctionExpression: enter,
      'FunctionExpression:exit': leave,
      FunctionDeclaration: enter,
      'FunctionDeclaration:exit': leave,
    }).visit(parseSync(fileName, code).program);
    return { code: text };
  },
});

/** For text that stands in strings, templates or patterns. */
export const inAscii = (text: string): string =>
  text.replace(/[^\0-\x7f]/g, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`);

/**
 * For a single Chinese character, Chromium holds the whole script at two bytes a character, and is slower to read it.
 * The minifier escapes strings only, and in capitals, which pack worse among the small letters of the code.
 */
const withEscapedTexts = (): Plugin => ({
  name: 'texts in ASCII',
  renderChunk: (code) => {
    const text = new RolldownMagicString(code);
    for (const { 0: signs, index } of code.matchAll(/[^\0-\x7f]+/g)) {
      text.overwrite(index, index + signs.length, inAscii(signs));
    }
    return { code: text };
  },
  generateBundle: (_, files) => {
    for (const file of Object.values(files)) {
      if (file.type === 'chunk') file.code = file.code.replace(/\\u[\dA-F]{4}/g, (sign) => sign.toLowerCase());
    }
  },
});

export const bundleFrontEnd = async (outFolder: string, builtIn: BuiltIn): Promise<void> => {
  const bundle = await rolldown({
    input: { frontend: orderedEntry },
    platform: 'browser',
    tsconfig: false,
    plugins: [inOrderOfLayers(), withoutIndentation(), withSkippedFunctions(), withEscapedTexts()],
    // The ordered entry names every module, so one that nothing asks for has to fall away.
    treeshake: { moduleSideEffects: (id) => id === entry },
    // Chromium 83 reads ES2020. Named itself, it would have each `?.` rewritten, as `scriptOptions` explains.
    transform: { target: 'es2020', define: builtInConstants(builtIn) },
  });
  // A module packs smaller than the bundler's own function would, and takes only these two lines to be a script.
  await bundle.write({
    dir: outFolder,
    format: 'esm',
    charset: 'ascii',
    minify: true,
    sourcemap: true,
    postBanner: '"use strict";(()=>{',
    postFooter: '})();',
  });
  await bundle.close();
};
