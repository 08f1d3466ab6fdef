/*
 * Offers the two SQL jobs that the thread can run. Both start with `begin`, which turns log lines
 * and progress reports into messages for `tell`.
 */
import type { SqlTask } from '#shared/kaynak/sql/task.ts';
import { type BooksOrder, readBooks } from './books.ts';
import { createSqlDriver } from './create-driver.ts';
import type { SqlDriver } from './driver.ts';
import { type ProgramLog, setProgramLogSink } from './program-log.ts';
import { runSqlTask, type SqlProgress } from './run-task.ts';

/** What the thread tells while its task runs. */
export type SqlWorkerMessage =
  { type: 'progress'; report: Parameters<SqlProgress> } | { type: 'log'; line: Parameters<ProgramLog> };

type Tell = (message: SqlWorkerMessage) => void;

/**
 * The pair is spread into the last arguments of both jobs, so its order must match their
 * parameters.
 */
function begin({ target, requestTimeoutMs }: SqlTask, tell: Tell): [SqlDriver, SqlProgress] {
  setProgramLogSink((...line) => tell({ type: 'log', line }));
  return [createSqlDriver(target, requestTimeoutMs), (...report) => tell({ type: 'progress', report })];
}

export const sqlTasks = {
  // Without a signal or `takePage`, the cancel checks do nothing and paged rows are kept in the
  // result.
  run: (task: SqlTask, tell: Tell) => runSqlTask(task, ...begin(task, tell)),
  readBooks: (order: BooksOrder, tell: Tell) => readBooks(order, ...begin(order.task, tell)),
};
