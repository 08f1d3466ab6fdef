import { mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { freePath } from '../../files/free-path.ts';

const PREVIEW_DIR_NAME = 'zevra-onizleme';
/** A younger file may still be open in its viewer. */
const PREVIEW_MAX_AGE_MS = 24 * 60 * 60 * 1000;

/** Writes a file that is only looked at, and clears out the old ones; gives its path. */
export async function writePreviewFile(fileName: string, bytes: Uint8Array): Promise<string> {
  const folder = join(tmpdir(), PREVIEW_DIR_NAME);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await Promise.allSettled(
    (await readdir(folder)).map(async (name) => {
      const old = join(folder, name);
      if (Date.now() - (await stat(old)).mtimeMs > PREVIEW_MAX_AGE_MS) await rm(old);
    }),
  );
  // The one before may be open in its viewer, and Windows then lets nobody write it.
  const path = freePath(join(folder, fileName));
  await writeFile(path, bytes);
  return path;
}
