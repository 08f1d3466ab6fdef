/*
 * Gives each backup function the name under which it is served; the exported type is derived from
 * the object itself.
 */
import { copyBackup } from './copy.ts';
import { digestData } from './digest.ts';
import { readLegacyBackup } from './legacy.ts';
import { packBackup } from './pack.ts';
import { unpackBackup } from './unpack.ts';

export const backupTasks = {
  ozetle: digestData,
  paketle: packBackup,
  ac: unpackBackup,
  kopyala: copyBackup,
  eskiyiOku: readLegacyBackup,
};
export type BackupTasks = typeof backupTasks;
