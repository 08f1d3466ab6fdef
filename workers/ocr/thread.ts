/*
 * Starts serving the OCR functions by handing their table to `serveTasks`.
 */
import { serveTasks } from '../serve-task.ts';
import { ocrTasks } from './tasks.ts';

serveTasks(ocrTasks);
