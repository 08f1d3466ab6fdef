/*
 * Starts serving the database tasks as soon as the module loads.
 */
import { serveTasks } from '#workers/serve-task.ts';
import { databaseTasks } from './tasks.ts';

serveTasks(databaseTasks);
