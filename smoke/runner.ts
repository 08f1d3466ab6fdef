/*
 * Builds a company with a period, modules and rates, then follows one of three roads: the real
 * source alone, the named scenarios alone, or the whole check of walk, screens and scenarios. One
 * SmokeRecord goes through them all and keeps the verdicts; the Stage carries the window, the core
 * and the company to the scenarios. Set-up failures end the run, while failed checks are noted and
 * the next one is tried. The waits and the console are judged last, when the steps before have
 * added to them.
 */
import { currentSchemaVersion } from '#main/db/migrations/run.ts';
import type { SmokePart, SmokeShare } from '#main/start/command-line.ts';
import type { Core } from '#main/start/core.ts';
import type { MainWindow, Shell } from '#shell/types.ts';
import { verifyAutoBackup } from './auto-backup.ts';
import { call } from './call.ts';
import { readyCounts } from './probes.ts';
import { readRealSource } from './real-source.ts';
import { SmokeRecord } from './record.ts';
import { SCENARIOS } from './scenarios/list.ts';
import { runJob } from './scene/run-job.ts';
import { runScenario } from './scene/run-scenario.ts';
import { type Stage, unexpectedErrors } from './scene/scene.ts';
import { passOverScreens, VIEW_LABELS, type View } from './screen-pass.ts';
import { baglamKur, createSmokeOwnerAndCompany, enableOptionalModules, smokeFxSeed } from './set-up.ts';
import { openBooks, walkToStatements } from './walk/to-statements.ts';

export interface SmokeRunOptions {
  shell: Shell;
  window: MainWindow;
  core: Core;
  dataDir: string;
  mode: 'basic' | 'full' | 'kaynak';
  routes: readonly string[];
  /** Plays only these, and nothing beside them. */
  scenarios?: readonly string[] | undefined;
  /** Does only this share of the run. */
  part?: SmokePart | undefined;
  /** What it does of its screens and scenarios. */
  share?: SmokeShare | undefined;
  appVersion: string;
  packaged: boolean;
  /** The window's console errors since its start; it grows during the run. */
  consoleErrors: readonly string[];
  /**
   * Path of the JSON that describes the server; read in mode 'kaynak' alone, where null makes the
   * step fail rather than the run stop.
   */
  kaynakConfig: string | null;
}

/** Drives the running program as a user would and writes down what it saw; true when all was well. */
export async function runSmokeTest(options: SmokeRunOptions): Promise<boolean> {
  const { shell, window, core, dataDir, routes, consoleErrors, mode, packaged, appVersion } = options;
  const record = new SmokeRecord(dataDir, {
    mode,
    version: appVersion,
    packaged,
    dbPath: core.database.file,
    schemaVersion: currentSchemaVersion(core.database.sqlite),
    startedAt: new Date().toISOString(),
  });
  record.progress.write('start', { mode, routeCount: routes.length, version: appVersion, packaged });
  // What follows needs this company, so a throw here leaves runSmokeTest; the result file then
  // still says ok: false, as the record wrote at its start.
  const owner = await record.setUp('ilk kurulum', () => createSmokeOwnerAndCompany(core));
  await record.setUp('dönem', () =>
    call(core, 'Dönem açılamadı', 'periods.create', {
      companyId: owner.companyId,
      year: 2025,
      interimMonths: 12,
    }),
  );
  await record.setUp('isteğe bağlı modüller', () => enableOptionalModules(core));
  await record.setUp('kurlar', () => smokeFxSeed(core));
  const stage: Stage = {
    shell,
    window,
    core,
    dataDir,
    appVersion,
    consoleErrors,
    expectedErrors: [],
    ...owner,
  };

  // This mode wins over a list of scenarios, which is then left unplayed.
  if (mode === 'kaynak')
    await record.step('gerçek kaynak', () => readRealSource(core, owner.companyId, options.kaynakConfig));
  else if (options.scenarios) {
    await record.step('ana ekran', () => baglamKur(window, core, owner.companyId));
    await playScenarios(stage, record, options.scenarios);
  } else await checkAll(options, stage, record);

  await record.step('beklemeler', async () => ({ ok: readyCounts['zaman-asimi'] === 0, ...readyCounts }));
  await record.step('konsol', async () => {
    const errors = unexpectedErrors(stage, consoleErrors);
    return { ok: errors.length === 0, consoleErrors: errors };
  });
  return record.finish();
}

async function checkAll(options: SmokeRunOptions, stage: Stage, record: SmokeRecord): Promise<void> {
  const { window, core, companyId } = stage;
  const { rest = 0, of = 1 } = options.share ?? {};
  // Deals the list out by place: with rest 1 of 3, seven items give those at places 1 and 4.
  // Without a share, 0 of 1 keeps the whole list, and shares with the same of and a different rest
  // don't overlap.
  const shareOf = <Item>(list: readonly Item[]) => list.filter((_, place) => place % of === rest);
  const routes = shareOf(options.routes);
  const full = options.mode === 'full';
  const does = (part: SmokePart) => !options.part || options.part === part;
  const screens = (view: View) =>
    record.step(`ekranlar: ${VIEW_LABELS[view]}`, () =>
      passOverScreens({ ...options, routes }, record, view),
    );

  if (does('dar')) {
    // The walk comes before the screens, which are then seen with figures.
    const walked = await record.setUp('açılış bilançosu', () => openBooks(core));
    // The walk needs the window on the company whose books were opened, so it is left out when
    // that fails.
    if (await record.step('ana ekran', () => baglamKur(window, core, walked)))
      await walkToStatements({ ...stage, companyId: walked }, record);
    await record.step('otomatik yedek', async () => {
      // The program has taken one by itself: where nothing has changed since, that one is the newest.
      const { ok, message } = await runJob(core, 'backup.auto');
      const backup = await verifyAutoBackup(core);
      return { ok: ok && backup.verified, message, ...backup };
    });
    await screens('dar');
  }
  // Runs whichever part is asked for, since the narrow part leaves the window on the walked
  // company.
  await record.step(`bağlam: ${VIEW_LABELS.koyu}`, () => baglamKur(window, core, companyId));
  // Before the scenarios, some of which fill this company.
  if (full && does('koyu')) await screens('koyu');
  // Filtered before it is dealt out, so places count within the scenarios that this mode plays.
  if (does('senaryolar'))
    await playScenarios(
      stage,
      record,
      shareOf(SCENARIOS.filter(({ inWindow }) => full || !inWindow)).map(({ code }) => code),
    );
}

async function playScenarios(stage: Stage, record: SmokeRecord, codes: readonly string[]): Promise<void> {
  for (const code of codes) {
    const scenario = SCENARIOS.find((one) => one.code === code);
    // An unknown code becomes a failed step under that code, so a misspelt one can't pass
    // unnoticed.
    await record.step(scenario?.name ?? code, () =>
      scenario ? runScenario(scenario, stage) : Promise.reject(new Error(`Böyle bir senaryo yok: ${code}`)),
    );
  }
}
