// The one way from an operation to an accounting program's database.
import { ZvError } from '#shared/errors/zv-error.ts';
import { MappingIdentifierError, SqlDriverError, UnsafeSqlError } from '#shared/kaynak/sql/errors.ts';
import { type ConnectionTestResult, permissionStep, testResultOf } from '#shared/kaynak/sql/permissions.ts';
import {
  type AdminStep,
  QUERY_IDS,
  type ReadStep,
  type SqlTarget,
  type SqlTaskResult,
} from '#shared/kaynak/sql/task.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { type SqlConnectionSpec, targetOf } from './target.ts';
import type { SqlRunOptions } from './worker-client.ts';

/** An idle LocalDB instance takes many seconds to wake; a year's book is added up within minutes. */
export const TIMEOUTS = { connectTimeoutMs: 30_000, requestTimeoutMs: 180_000 };
export const SQL_CONNECT_TIMEOUT_MS = TIMEOUTS.connectTimeoutMs;
/** Restoring a backup of many gigabytes is one statement. */
export const SQL_ADMIN_TIMEOUT_MS = 3_600_000;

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

/** Runs statements of the administrator's list; failures come as the driver raised them. */
export const sendAdminTask = (
  { runtime, ...options }: ReadContext,
  target: SqlTarget,
  steps: readonly AdminStep[],
): Promise<SqlTaskResult> =>
  runtime.sql.run(
    {
      kind: 'admin',
      target,
      steps,
      connectTimeoutMs: SQL_CONNECT_TIMEOUT_MS,
      requestTimeoutMs: SQL_ADMIN_TIMEOUT_MS,
    },
    options,
  );

/** Runs an operation's reading as a job that its window watches and may cancel. */
export const readAsJob = <Result>(
  runtime: KaynakRuntime,
  ctx: HandlerContext,
  jobId: string,
  work: (read: ReadContext) => Promise<Result>,
): Promise<Result> =>
  runtime.jobs.run(jobId, ctx.requireUser().id, ({ signal, progress }) =>
    work({ runtime, signal, onProgress: progress }).catch((error) => Promise.reject(sqlError(error))),
  );

export async function testConnection(
  read: ReadContext,
  spec: SqlConnectionSpec,
  now: string,
): Promise<ConnectionTestResult> {
  const { results, durationMs } = await runRead(read, spec, [permissionStep]);
  return testResultOf(results[QUERY_IDS.permissions]?.[0], spec, now, durationMs);
}

/** What the permission probe of a task found; a connection that could write ends the work. */
export function requireReadOnly(
  { results, durationMs }: Pick<SqlTaskResult, 'results' | 'durationMs'>,
  spec: SqlConnectionSpec,
  now: string,
): ConnectionTestResult {
  const guard = testResultOf(results[QUERY_IDS.permissions]?.[0], spec, now, durationMs);
  if (guard.rejected) throw new ZvError('DOGRULAMA', guard.message, { rejected: true });
  return guard;
}

export function sqlError(error: unknown): unknown {
  if (error instanceof UnsafeSqlError || error instanceof MappingIdentifierError)
    return new ZvError('DOGRULAMA', error.message);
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
  ctx: Pick<HandlerContext, 'audit'>,
  { id, companyId, name }: DataSourceRow,
  { rows, durationMs, extra }: ReadDetails,
): void {
  const after = { kaynak: name, okunanSatir: rows, sureMs: durationMs, ...extra };
  ctx.audit({ entityTable: 'data_sources', entityId: id, companyId, after });
}
