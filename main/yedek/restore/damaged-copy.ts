import { existsSync } from 'node:fs';
import { copyFile, mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { freePath } from '../../files/free-path.ts';

/** Keeps a damaged data file byte for byte, with the log that holds its last writes; gives the copy's path. */
export async function keepDamagedFile(file: string, backupDir: string, now: Date): Promise<string> {
  const copy = freePath(join(backupDir, `zevra-bozuk-veri-${fileStamp(now)}.sqlite`));
  await mkdir(backupDir, { recursive: true });
  await copyFile(file, copy);
  if (existsSync(`${file}-wal`)) await copyFile(`${file}-wal`, `${copy}-wal`);
  return copy;
}
