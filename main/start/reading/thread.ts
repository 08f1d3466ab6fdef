/*
 * Makes start, read, build and evaluate callable from another thread.
 */
import { serveTasks } from '#workers/serve-task.ts';
import { readingTasks } from './tasks.ts';

serveTasks(readingTasks);
