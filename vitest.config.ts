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
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
});
