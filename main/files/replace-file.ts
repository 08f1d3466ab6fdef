import { randomUUID } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { moveFileAtOnce } from './held-files.ts';
import { makeFolderAtOnce } from './make-folder.ts';

/** Writes beside the path and then takes its place: after a failure the path holds what it held before. */
export function replaceFile(path: string, bytes: Uint8Array): void {
  const folder = dirname(path);
  makeFolderAtOnce(folder);
  const partial = join(folder, `~${randomUUID().slice(0, 8)}.tmp`);
  try {
    writeFileSync(partial, bytes, { flag: 'wx', flush: true });
    moveFileAtOnce(partial, path);
  } catch (failure) {
    rmSync(partial, { force: true });
    throw failure;
  }
}
