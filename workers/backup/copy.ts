/*
 * Writes a backup to a second place and hashes the copy as read back from there, so a fault in
 * writing shows as well.
 */
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import { ZvError } from '#shared/errors/zv-error.ts';

export interface CopyInput {
  from: string;
  /** Must not exist yet. */
  to: string;
  sha256: string;
}

/** Copies a backup and reads the copy back. */
export async function copyBackup({ from, to, sha256 }: CopyInput): Promise<void> {
  // `wx` fails rather than overwrite an existing file, and `flush` forces the data out before the
  // file closes.
  await pipeline(createReadStream(from), createWriteStream(to, { flags: 'wx', flush: true }));
  const digest = createHash('sha256');
  await pipeline(createReadStream(to), digest);
  if (digest.digest('hex') !== sha256) throw new ZvError('IC_HATA', 'Yazılan yedek kopyası doğrulanamadı.');
}
