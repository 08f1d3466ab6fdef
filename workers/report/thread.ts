/*
 * Starts serving the report tasks once the module is loaded.
 */
import { serveTasks } from '../serve-task.ts';
import { reportTasks } from './tasks.ts';

serveTasks(reportTasks);
