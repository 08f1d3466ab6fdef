import { currentSchemaVersion } from '#main/db/migrations/run.ts';
import type { Core } from '#main/start/core.ts';
import type { MainWindow } from '#shell/types.ts';
import { verifyAutoBackup } from './auto-backup.ts';
import { call } from './call.ts';
import { firstScreenPainted } from './page-scripts.ts';
import { inPage, readyCounts } from './probes.ts';
import { SmokeRecord } from './record.ts';
import { passOverScreens, VIEW_LABELS, type View } from './screen-pass.ts';
import { baglamKur, createSmokeOwnerAndCompany, enableOptionalModules, smokeFxSeed } from './set-up.ts';
import { openBooks, walkToStatements } from './walk/to-statements.ts';

export interface SmokeRunOptions {
  window: MainWindow;
  core: Core;
  dataDir: string;
  mode: 'basic' | 'full' | 'kaynak';
  routes: readonly string[];
  appVersion: string;
  packaged: boolean;
  /** The window's console errors since its start; it grows during the run. */
  consoleErrors: readonly string[];
  kaynakConfig: string | null;
}

/** Drives the running program as a user would and writes down what it saw; true when all was well. */
export async function runSmokeTest(options: SmokeRunOptions): Promise<boolean> {
  const { window, core, dataDir, routes, consoleErrors, mode, packaged, appVersion: version } = options;
  const record = new SmokeRecord(dataDir, {
    mode,
    version,
    packaged,
    dbPath: core.database.file,
    schemaVersion: currentSchemaVersion(core.database.sqlite),
    startedAt: new Date().toISOString(),
  });
  const screens = (view: View) =>
    record.step(`ekranlar: ${VIEW_LABELS[view]}`, () => passOverScreens(options, record, view));

  await inPage(window, firstScreenPainted);
  record.progress.write('start', { mode, routeCount: routes.length, version, packaged });
  const { companyId } = await record.setUp('ilk kurulum', () => createSmokeOwnerAndCompany(core));
  await record.setUp('dönem', () =>
    call(core, 'Dönem açılamadı', 'periods.create', { companyId, year: 2025, interimMonths: 12 }),
  );
  await record.setUp('isteğe bağlı modüller', () => enableOptionalModules(core));
  await record.setUp('kurlar', () => smokeFxSeed(core));
  const walked = await record.setUp('açılış bilançosu', () => openBooks(core));

  if (mode === 'kaynak')
    await record.step('gerçek kaynak', () =>
      Promise.reject(new Error('Bu sürüm gerçek bir kaynağı denetleyemiyor.')),
    );
  // The walk comes before the screens, which are then seen with figures.
  if (await record.step('ana ekran', () => baglamKur(window, core, walked)))
    await walkToStatements({ window, core, dataDir, companyId: walked, consoleErrors }, record);
  await record.step('otomatik yedek', async () => {
    await core.yonetim.scheduler.runNow('backup.auto');
    const backup = await verifyAutoBackup(core);
    return { ok: backup.verified, ...backup };
  });
  await screens('dar');
  if (mode === 'full') {
    for (const view of ['acik', 'koyu'] as const) {
      await record.step(`bağlam: ${VIEW_LABELS[view]}`, () => baglamKur(window, core, walked));
      await screens(view);
    }
    await record.step(`bağlam: ${VIEW_LABELS.bos}`, () => baglamKur(window, core, companyId));
    await screens('bos');
  }

  await record.step('beklemeler', async () => ({ ok: readyCounts['zaman-asimi'] === 0, ...readyCounts }));
  await record.step('konsol', async () => ({ ok: consoleErrors.length === 0, consoleErrors }));
  return record.finish();
}
