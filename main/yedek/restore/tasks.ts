import { isSound } from '#workers/backup/pack.ts';
import { describeDatabase } from './describe.ts';
import { placeBackup } from './place.ts';
import { repairDatabase } from './repair.ts';

/** Work that needs the program's schema, unlike the tasks in `workers`. */
export const restoreTasks = {
  incele: describeDatabase,
  onar: repairDatabase,
  saglamMi: isSound,
  yerlestir: placeBackup,
};
export type RestoreTasks = typeof restoreTasks;
