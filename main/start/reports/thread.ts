/*
 * Entry of the thread that createReportsAside keeps: serves build and evaluate.
 */
import { serveTasks } from '#workers/serve-task.ts';
import { reportTasks } from './tasks.ts';

serveTasks(reportTasks);
