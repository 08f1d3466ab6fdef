/*
 * Runs the steps of a task one after another on a single session and gathers their rows by step
 * id. All statements pass the guard for the task's kind before the driver opens a connection, so a
 * refused one leaves no earlier step carried out. Read steps go through `read`, which also tells
 * whether the cap cut rows off; admin steps go to `execute` and get no entry in `truncated`.
 * Cancelling takes effect between statements and pages, not while one is running.
 */
import { assertAdminSql } from '#shared/kaynak/sql/admin-guard.ts';
import { SqlTaskCancelledError } from '#shared/kaynak/sql/errors.ts';
import { assertReadOnlySql } from '#shared/kaynak/sql/guard.ts';
import type { ReadStep, SqlRow, SqlTask, SqlTaskResult } from '#shared/kaynak/sql/task.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { SqlDriver, SqlSession } from './driver.ts';

export type SqlProgress = (step: string, progress: number | null) => void;

/**
 * Also the default cap of a read step that sets no `maxRows`.
 */
const ADMIN_ROWS = 10_000;

interface Run {
  session: SqlSession;
  timeoutMs: number;
  onProgress: SqlProgress;
  signal: AbortSignal | undefined;
  takePage: TakePage | undefined;
}

/** Takes each page of a paged step, whose rows are then not kept. */
type TakePage = (page: readonly SqlRow[]) => void;

function stopIfCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new SqlTaskCancelledError();
}

/** Checks every statement before it connects, then runs them in order. */
export async function runSqlTask(
  { kind, target, steps, connectTimeoutMs, requestTimeoutMs: timeoutMs }: SqlTask,
  driver: SqlDriver,
  onProgress: SqlProgress,
  signal?: AbortSignal,
  takePage?: TakePage,
): Promise<SqlTaskResult> {
  const started = performance.now();
  for (const { sql } of steps) (kind === 'admin' ? assertAdminSql : assertReadOnlySql)(sql);
  stopIfCancelled(signal);
  onProgress('Sunucuya bağlanılıyor', 0.05);
  const session = await driver.open(target, { connectTimeoutMs });
  const results: Record<string, SqlRow[]> = {};
  const truncated: Record<string, boolean> = {};
  try {
    for (const [index, step] of steps.entries()) {
      const { id, sql, label = 'Sorgu çalışıyor', maxRows = ADMIN_ROWS } = step;
      stopIfCancelled(signal);
      // Three steps report 0.25, 0.5 and 0.75, so that 1 is left for the end of the task.
      onProgress(label, (index + 1) / (steps.length + 1));
      if (kind === 'admin') results[id] = await session.execute(sql, { id, timeoutMs, maxRows });
      else
        [results[id], truncated[id]] = await read(
          { session, timeoutMs, onProgress, signal, takePage },
          { ...step, maxRows },
        );
    }
  } finally {
    // What was read stays true when the connection fails to close.
    await session.close().catch(() => {});
  }
  onProgress('Okuma tamamlandı', 1);
  return { results, truncated, durationMs: Math.round(performance.now() - started) };
}

async function read(
  { session, timeoutMs, onProgress, signal, takePage }: Run,
  { id, sql, params = {}, label = 'Satırlar okunuyor', maxRows, paged }: ReadStep,
): Promise<[rows: SqlRow[], truncated: boolean]> {
  if (!paged) {
    // One row more tells whether the cap cut any off.
    const rows = await session.query(sql, params, { id, timeoutMs, maxRows: maxRows + 1 });
    // With a cap of 25 the query may return 26 rows: 26 means cut and 25 are handed on, while
    // exactly 25 means complete.
    return [rows.slice(0, maxRows), rows.length > maxRows];
  }
  const { pageSize } = paged;
  const rows: SqlRow[] = [];
  for (let pageFrom = 0; ; pageFrom += pageSize) {
    stopIfCancelled(signal);
    // Spread after the step's own parameters, the bounds win over any of the same name. The
    // statement must apply them itself; a new page differs from the last only in these two values.
    const bounds = { pageFrom, pageTo: pageFrom + pageSize };
    const page = await session.query(sql, { ...params, ...bounds }, { id, timeoutMs, maxRows: pageSize });
    // What is left of the cap stays above zero on later pages, because the loop has returned once
    // the cap was reached.
    const kept = page.slice(0, maxRows - pageFrom);
    if (takePage) takePage(kept);
    else for (const row of kept) rows.push(row);
    onProgress(`${label} (${formatInteger(pageFrom + page.length)} satır)`, null);
    if (pageFrom + page.length >= maxRows) return [rows, true];
    // A short page is the last one. A table that ends on a full page below the cap costs one more
    // query, which comes back empty.
    if (page.length < pageSize) return [rows, false];
  }
}
