import { SqlTaskCancelledError } from '#shared/kaynak/sql/errors.ts';
import { assertReadOnlySql } from '#shared/kaynak/sql/guard.ts';
import type { SqlRow, SqlTask, SqlTaskResult } from '#shared/kaynak/sql/task.ts';
import type { SqlDriver } from './driver.ts';

export type SqlProgress = (step: string, progress: number | null) => void;

/** Checks every statement before it connects, then runs them in order. */
export async function runSqlTask(
  { target, steps, connectTimeoutMs, requestTimeoutMs }: SqlTask,
  driver: SqlDriver,
  onProgress: SqlProgress,
  signal?: AbortSignal,
): Promise<SqlTaskResult> {
  const started = performance.now();
  for (const { sql } of steps) assertReadOnlySql(sql);
  const stopIfCancelled = () => {
    if (signal?.aborted) throw new SqlTaskCancelledError();
  };
  stopIfCancelled();
  onProgress('Sunucuya bağlanılıyor', 0.05);
  const session = await driver.open(target, { connectTimeoutMs });
  const results: Record<string, SqlRow[]> = {};
  const truncated: Record<string, boolean> = {};
  try {
    for (const [index, { id, sql, params = {}, label = 'Sorgu çalışıyor', maxRows }] of steps.entries()) {
      stopIfCancelled();
      onProgress(label, (index + 1) / (steps.length + 1));
      // One row more tells whether the cap cut any off.
      const rows = await session.query(sql, params, {
        id,
        timeoutMs: requestTimeoutMs,
        maxRows: maxRows + 1,
      });
      results[id] = rows.slice(0, maxRows);
      truncated[id] = rows.length > maxRows;
    }
  } finally {
    // What was read stays true when the connection fails to close.
    await session.close().catch(() => {});
  }
  onProgress('Okuma tamamlandı', 1);
  return { results, truncated, durationMs: Math.round(performance.now() - started) };
}
