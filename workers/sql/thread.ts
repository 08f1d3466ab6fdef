/*
 * Hands the SQL tasks to `serveTasks` as soon as the module loads.
 */
import { serveTasks } from '../serve-task.ts';
import { sqlTasks } from './tasks.ts';

serveTasks(sqlTasks);
