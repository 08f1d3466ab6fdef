import { isSound } from '#workers/backup/pack.ts';
import { describeDatabase } from './describe.ts';
import { placeBackup } from './place.ts';

/** Work that needs the program's schema, unlike the tasks in `workers`. */
export const restoreTasks = { incele: describeDatabase, saglamMi: isSound, yerlestir: placeBackup };
export type RestoreTasks = typeof restoreTasks;
