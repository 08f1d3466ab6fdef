import { existsSync, realpathSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { type RolldownOutput, rolldown } from 'rolldown';

const ROOT = join(import.meta.dirname, '..', '..');
export const PACKAGES = realpathSync(join(ROOT, 'node_modules'));

/** The files whose content stands in what a bundler made; `root` is the folder that it worked in. */
export function filesIn({ output }: Pick<RolldownOutput, 'output'>, root: string): string[] {
  const names = output.flatMap((file) => (file.type === 'chunk' ? file.moduleIds : file.originalFileNames));
  return names.map((name) => (name.startsWith('\0') ? name : resolve(root, name)));
}

/** The package that a file belongs to. Helpers that a bundler adds are written "\0vite/…". */
export function packageFolderOf(file: string): string | undefined {
  const helper = /^\0(vite|rolldown)\//.exec(file)?.[1];
  if (helper) return join(PACKAGES, helper);
  return /^.*[\\/]node_modules[\\/](?:@[^\\/]+[\\/])?[^\\/]+/.exec(file.replace(/^\0/, ''))?.[0];
}

/**
 * What the text recognition reads when the program runs. It starts files of its own, which it finds beside itself, so
 * it can't stand in the bundle. Its smaller engines ("-lstm") are never asked for (`legacyCore`).
 */
export async function recognitionFiles(): Promise<string[]> {
  const bundle = await rolldown({
    cwd: ROOT,
    platform: 'node',
    input: ['tesseract.js', 'tesseract.js/src/worker-script/node/index.js'],
    external: /-lstm$/,
    logLevel: 'silent',
  });
  const files = filesIn(await bundle.generate({ format: 'esm' }), ROOT).filter((file) => existsSync(file));
  const beside = files.flatMap((file) => [
    file.replace(/\.js$/, '.wasm'),
    join(packageFolderOf(file) ?? '', 'package.json'),
  ]);
  return [...new Set([...files, ...beside.filter((file) => existsSync(file))])];
}
