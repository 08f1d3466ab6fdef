import { initializeDatabase } from '#main/db/initialize.ts';
import { createFileDialogs } from '#main/files/dialogs.ts';
import type { DataPaths } from '#main/runtime/data-paths.ts';
import { createFileLogger } from '#main/runtime/log/logger.ts';
import { type Core, createCore } from '#main/start/core.ts';
import type { FabrikaSifirlama } from '#main/yonetim/factory-reset/service.ts';
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import type { Scene } from './scene.ts';

/** A second program on data of its own, beside the running one. The scenario closes it and removes its folders. */
export function geciciCekirdek(
  { shortName, stage }: Scene,
  paths: DataPaths,
  fabrikaSifirla?: FabrikaSifirlama,
): Core {
  const appVersion = `smoke-${shortName}`;
  const { handle } = initializeDatabase(paths.dbPath, { backupDir: paths.backupDir, appVersion });
  return createCore({
    database: handle,
    paths,
    shell: stage.shell,
    dialogs: createFileDialogs(stage.shell, { smokeDir: paths.dataDir }),
    logger: createFileLogger(paths.logDir),
    platform: { ...stage.core.yonetim.platform },
    appVersion,
    development: true,
    seedReferenceData: false,
    turetme: false,
    ...(fabrikaSifirla && { fabrikaSifirla }),
  });
}

/** The main database's columns that would name the temporary company if its data leaked there. */
const LEAKS = {
  companies: 'id',
  fiscal_periods: 'company_id',
  trial_balances: 'company_id',
  analysis_runs: 'company_id',
  audit_log: 'company_id',
};

export const anaVeriTabaniGeciciSayisi = ({ database }: Core): number =>
  Object.entries(LEAKS).reduce((found, [table, column]) => {
    const count = database.sqlite.prepare(`SELECT count(*) AS adet FROM ${table} WHERE ${column} = ?`);
    return found + Number(count.get(GECICI_SIRKET_ID)?.adet);
  }, 0);
