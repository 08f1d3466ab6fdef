import type { SqlTask } from '#shared/kaynak/sql/task.ts';
import { createSqlDriver } from './create-driver.ts';
import { type ProgramLog, setProgramLogSink } from './program-log.ts';
import { runSqlTask, type SqlProgress } from './run-task.ts';

/** What the thread tells while its task runs. */
export type SqlWorkerMessage =
  { type: 'progress'; report: Parameters<SqlProgress> } | { type: 'log'; line: Parameters<ProgramLog> };

export const sqlTasks = {
  run(task: SqlTask, tell: (message: SqlWorkerMessage) => void) {
    setProgramLogSink((...line) => tell({ type: 'log', line }));
    const driver = createSqlDriver(task.target, task.requestTimeoutMs);
    return runSqlTask(task, driver, (...report) => tell({ type: 'progress', report }));
  },
};
