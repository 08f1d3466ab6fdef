import { copyBackup } from './copy.ts';
import { packBackup } from './pack.ts';
import { unpackBackup } from './unpack.ts';

export const backupTasks = { paketle: packBackup, ac: unpackBackup, kopyala: copyBackup };
export type BackupTasks = typeof backupTasks;
