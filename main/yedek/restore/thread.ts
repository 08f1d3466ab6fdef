/*
 * Hands the table of restore tasks to `serveTasks`, which serves them by name.
 */
import { serveTasks } from '#workers/serve-task.ts';
import { restoreTasks } from './tasks.ts';

serveTasks(restoreTasks);
