import type { Tasks } from '../serve-task.ts';

/** How far a task is; the fraction is null when it can't tell. */
export type ReportStep = (step: string, progress: number | null) => void;

/** What the parse worker does, each in a module of its own. */
export const parseTasks = {} satisfies Tasks;
export type ParseTasks = typeof parseTasks;
