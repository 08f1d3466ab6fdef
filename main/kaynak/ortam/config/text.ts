import { readFile, stat } from 'node:fs/promises';
import { decodeTextBytes } from '#shared/text/decode-text.ts';

/** Settings files come as UTF-8, as UTF-16 with its mark, or in the Turkish Windows code page. */
export const decodeConfigText = decodeTextBytes;

/** None for what is no file, can't be read, or is larger: a settings file is never read in part. */
export async function readLimited(path: string, mostBytes: number): Promise<Uint8Array | null> {
  try {
    const file = await stat(path);
    return file.isFile() && file.size <= mostBytes ? await readFile(path) : null;
  } catch {
    return null;
  }
}
