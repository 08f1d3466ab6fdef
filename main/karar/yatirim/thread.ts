/*
 * Hands the feasibility calculations in projectTasks to serveTasks, to be answered on a worker
 * thread.
 */
import { serveTasks } from '#workers/serve-task.ts';
import { projectTasks } from './tasks.ts';

serveTasks(projectTasks);
