import { copyBackup } from './copy.ts';
import { readLegacyBackup } from './legacy.ts';
import { packBackup } from './pack.ts';
import { unpackBackup } from './unpack.ts';

export const backupTasks = {
  paketle: packBackup,
  ac: unpackBackup,
  kopyala: copyBackup,
  eskiyiOku: readLegacyBackup,
};
export type BackupTasks = typeof backupTasks;
