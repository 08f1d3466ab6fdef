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

/** How many rows of the main database belong to the temporary company, in whatever table its data may leak into. */
export function anaVeriTabaniGeciciSayisi({ database }: Core): number {
  const { sqlite } = database;
  const owned = sqlite
    .prepare(
      `SELECT t.name FROM sqlite_schema t JOIN pragma_table_info(t.name) c
        WHERE t.type = 'table' AND c.name = 'company_id'`,
    )
    .all()
    .map(({ name }) => `SELECT company_id AS owner FROM "${name}"`);
  const rows = ['SELECT id AS owner FROM companies', ...owned].join(' UNION ALL ');
  const found = sqlite.prepare(`SELECT count(*) AS adet FROM (${rows}) WHERE owner = ?`);
  return Number(found.get(GECICI_SIRKET_ID)?.adet);
}
