/*
 * Runs the project's Vite build in memory, with an extra script placed in the page, and returns a
 * map from file name to content.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, type Plugin } from 'vite';

const ROOT = join(import.meta.dirname, '..', '..');

const bridge: Plugin = {
  name: 'zv-bridge',
  // Prepended to the head so that the bridge runs before the page's own scripts.
  transformIndexHtml: () => [
    {
      tag: 'script',
      children: readFileSync(join(import.meta.dirname, 'bridge.js'), 'utf8'),
      injectTo: 'head-prepend',
    },
  ],
};

/** Builds the window as its sources stand now; gives its files by their names. */
export async function buildWindow(): Promise<ReadonlyMap<string, string | Uint8Array>> {
  const built = await build({
    configFile: join(ROOT, 'vite.config.ts'),
    logLevel: 'warn',
    plugins: [bridge],
    define: { 'process.env.NODE_ENV': '"development"', INCLUDE_DEV_ONLY: 'true' },
    build: { write: false, minify: false },
  });
  // Vite may return one result, a list or a watcher; a watcher gives an empty map.
  const outputs = 'output' in built ? [built] : Array.isArray(built) ? built : [];
  return new Map(
    outputs.flatMap(({ output }) =>
      output.map((file) => [file.fileName, file.type === 'chunk' ? file.code : file.source] as const),
    ),
  );
}
