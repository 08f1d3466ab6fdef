/*
 * Looks up the factory named by the target's `driver` field and calls it with the request time
 * limit; each driver kind needs its key in `DRIVERS`.
 */
import type { SqlTarget } from '#shared/kaynak/sql/task.ts';
import type { SqlDriver } from './driver.ts';
import { createPowerShellDriver } from './powershell/driver.ts';
import { createSqlcmdDriver } from './sqlcmd/driver.ts';
import { createTdsDriver } from './tds-driver.ts';

const DRIVERS = { tds: createTdsDriver, sqlcmd: createSqlcmdDriver, powershell: createPowerShellDriver };

export const createSqlDriver = ({ driver }: SqlTarget, requestTimeoutMs: number): SqlDriver =>
  DRIVERS[driver](requestTimeoutMs);
