// The one way from an operation to an accounting program's database.
import { ZvError } from '#shared/errors/zv-error.ts';
import { SqlDriverError, UnsafeSqlError } from '#shared/kaynak/sql/errors.ts';
import type { ReadStep, SqlTaskResult } from '#shared/kaynak/sql/task.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { type SqlConnectionSpec, targetOf } from './target.ts';
import type { SqlRunOptions } from './worker-client.ts';

/** An idle LocalDB instance takes many seconds to wake; a year's book is added up within minutes. */
const TIMEOUTS = { connectTimeoutMs: 30_000, requestTimeoutMs: 180_000 };

export interface ReadContext extends SqlRunOptions {
  runtime: Pick<KaynakRuntime, 'sql' | 'tools'>;
}

export async function runRead(
  { runtime, ...options }: ReadContext,
  spec: SqlConnectionSpec,
  steps: readonly ReadStep[],
): Promise<SqlTaskResult> {
  const target = targetOf(spec, runtime.tools());
  try {
    return await runtime.sql.run({ kind: 'read', target, steps, ...TIMEOUTS }, options);
  } catch (error) {
    throw sqlError(error);
  }
}

export function sqlError(error: unknown): unknown {
  if (error instanceof UnsafeSqlError) return new ZvError('DOGRULAMA', error.message);
  if (!(error instanceof SqlDriverError)) return error;
  const { message, code } = error;
  return new ZvError('DOGRULAMA', message, { code, ...(code === 'localdb_kapali' && { tool: 'localdb' }) });
}

interface ReadDetails {
  /** By step. */
  rows: Record<string, number>;
  durationMs: number;
  extra?: Record<string, unknown>;
}

/** Notes in the audit trail who read how much of a source. */
export function auditRead(
  ctx: HandlerContext,
  { id, companyId, name }: DataSourceRow,
  { rows, durationMs, extra }: ReadDetails,
): void {
  const after = { kaynak: name, okunanSatir: rows, sureMs: durationMs, ...extra };
  ctx.audit({ entityTable: 'data_sources', entityId: id, companyId, after });
}
