import { createHash } from 'node:crypto';
import { createReadStream, existsSync } from 'node:fs';
import { mkdir, open, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { Db } from '../../db/connection.ts';
import { moveFile, whenReleased } from '../../files/held-files.ts';

async function digestOf(path: string): Promise<string> {
  const digest = createHash('sha256');
  await pipeline(createReadStream(path), digest);
  return digest.digest('hex');
}

/** The file is on the disk before it takes its place: the records that name it will be, too. */
async function placeFile(from: string, to: string): Promise<void> {
  const file = await whenReleased(() => open(from, 'r+'));
  try {
    await file.sync();
  } finally {
    await file.close();
  }
  await moveFile(from, to);
}

/**
 * Moves the backup's stored files to the program's: those that are missing there and those that are damaged there.
 * Gives the paths of the missing ones.
 */
export async function placeFiles(from: string, to: string, { statements }: Db): Promise<string[]> {
  const storedDigest = statements.prepare('SELECT sha256 FROM uploaded_files WHERE storage_key = ?');
  const added: string[] = [];
  await mkdir(to, { recursive: true });
  for (const name of await readdir(from)) {
    const [source, target] = [join(from, name), join(to, name)];
    if (!existsSync(target)) {
      await placeFile(source, target);
      added.push(target);
      continue;
    }
    const expected = storedDigest.get(name)?.sha256;
    if ((await digestOf(target)) !== expected && (await digestOf(source)) === expected)
      await placeFile(source, target);
  }
  return added;
}
