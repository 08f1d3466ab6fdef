/*
 * Passes the parse tasks to `serveTasks` as soon as the module loads.
 */
import { serveTasks } from '../serve-task.ts';
import { parseTasks } from './tasks.ts';

serveTasks(parseTasks);
