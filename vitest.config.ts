import { defineConfig } from 'vitest/config';

// The limits are generous because they only decide how long a failure takes; no test depends on speed.
export default defineConfig({
  test: {
    projects: [
      { test: { name: 'unit', include: ['{src,server,tools}/**/*.test.ts'], testTimeout: 30_000 } },
      {
        test: {
          name: 'browser',
          include: ['tests/browser/**/*.test.ts'],
          globalSetup: 'tests/browser/support/global_setup.ts',
          testTimeout: 120_000,
          hookTimeout: 60_000,
          // On a machine that others keep busy a browser may stand still for a moment. The report says "retry x1" beside
          // a test that needed it; `--retry 0` finds those.
          retry: 1,
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
});
