/*
 * Splits the tests into two projects: one runs the program's folders under Node, the other the
 * renderer's tests in happy-dom with the React plugin. Both share the time limits and
 * main/testing/setup.ts. With isolate off, test files in one worker share module state.
 */
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

/** A busy machine is no fault of the code. */
const PATIENCE_MS = 90_000;
/**
 * Below the 90 seconds of a test, so that a poll that never succeeds usually fails with its own
 * assertion first.
 */
const expect = { poll: { timeout: 60_000 } };

export default defineConfig({
  cacheDir: 'dist/test',
  test: {
    maxWorkers: '100%',
    fsModuleCachePath: 'dist/test/modules',
    // Workers, and the threads and programs that tests start, find the sources compiled.
    env: { NODE_COMPILE_CACHE: join(import.meta.dirname, 'dist/test/compiled') },
    projects: [
      {
        test: {
          name: 'program',
          expect,
          testTimeout: PATIENCE_MS,
          hookTimeout: PATIENCE_MS,
          environment: 'node',
          isolate: false,
          setupFiles: 'main/testing/setup.ts',
          experimental: { viteModuleRunner: false },
          include: ['{packages,engine,main,workers,shell,smoke,tools}/**/*.test.ts'],
        },
      },
      {
        plugins: [react()],
        test: {
          name: 'pencere',
          expect,
          isolate: false,
          testTimeout: PATIENCE_MS,
          hookTimeout: PATIENCE_MS,
          environment: 'happy-dom',
          setupFiles: ['renderer/app/testing/setup.ts', 'main/testing/setup.ts'],
          include: ['renderer/**/*.test.{ts,tsx}'],
        },
      },
    ],
  },
});
