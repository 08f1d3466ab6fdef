/*
 * Starts serving the backup functions by handing their table to `serveTasks`.
 */
import { serveTasks } from '../serve-task.ts';
import { backupTasks } from './tasks.ts';

serveTasks(backupTasks);
