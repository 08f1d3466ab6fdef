import { describeDatabase } from './describe.ts';
import { placeBackup } from './place.ts';

/** Work that needs the program's schema, unlike the tasks in `workers`. */
export const restoreTasks = { incele: describeDatabase, yerlestir: placeBackup };
export type RestoreTasks = typeof restoreTasks;
