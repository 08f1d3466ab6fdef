import { randomBytes } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Core } from '#main/start/core.ts';
import type { MainWindow } from '#shell/types.ts';
import { call } from './call.ts';
import { firstScreenPainted } from './page-scripts.ts';
import { inPage, settle } from './probes.ts';
import { RESULT_FILE, removeStaleResults, SmokeProgress, stepOk, withoutFailing } from './progress.ts';
import { visitProblems, visitRoutes } from './visit-routes.ts';
import { openBooks, walkToStatements } from './walk/to-statements.ts';

const PARTIAL_RESULT_EVERY = 10;
const VIEW_LABELS = { acik: 'Açık tema', koyu: 'Koyu tema' } as const;
type View = keyof typeof VIEW_LABELS;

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

/** Drives the running program as a user would and writes down what it saw. */
export async function runSmokeTest(options: SmokeRunOptions): Promise<void> {
  const { window, core, dataDir, routes, consoleErrors } = options;
  removeStaleResults(dataDir);
  const progress = new SmokeProgress(dataDir);
  const result: Record<string, unknown> = {
    ok: false,
    partial: true,
    mode: options.mode,
    version: options.appVersion,
    packaged: options.packaged,
    dbPath: core.database.file,
    startedAt: new Date().toISOString(),
  };
  const writeResult = () =>
    withoutFailing(() => writeFileSync(join(dataDir, RESULT_FILE), JSON.stringify(result, null, 2)));
  const writePartial = (note: string) => {
    Object.assign(result, { partialAt: new Date().toISOString(), partialNote: note });
    writeResult();
    progress.write('partial', { note });
  };
  const verdicts: boolean[] = [];

  async function step<T>(name: string, run: () => Promise<T>): Promise<T> {
    const value = await progress.step(name, run);
    verdicts.push(stepOk(value));
    writePartial(`adım: ${name}`);
    return value;
  }

  async function visit(filePrefix: string, view: View): Promise<{ ok: boolean }> {
    const label = VIEW_LABELS[view];
    const total = routes.length;
    const startedAt = Date.now();
    progress.write('view-start', { view, label, total });
    const visits = await visitRoutes(window, routes, {
      dataDir,
      consoleErrors,
      filePrefix,
      onVisit(seen, position, soFar) {
        const problems = visitProblems(seen);
        const index = position + 1;
        const ok = problems.length === 0;
        progress.write('route', { view, label, route: seen.route, index, total, ok, problems });
        if (index % PARTIAL_RESULT_EVERY !== 0) return;
        result[view] = soFar;
        writePartial(`${label}: ${index}/${total} rota`);
      },
    });
    const failed = visits.filter((seen) => visitProblems(seen).length > 0).length;
    result[view] = visits;
    progress.write('view', { view, label, count: visits.length, failed, durationMs: Date.now() - startedAt });
    writePartial(`${label} bitti`);
    return { ok: failed === 0 };
  }

  await inPage(window, firstScreenPainted);
  progress.write('start', {
    mode: options.mode,
    routeCount: routes.length,
    version: options.appVersion,
    packaged: options.packaged,
  });
  const { companyId } = await step('ilk kurulum', () => createSmokeOwnerAndCompany(core));
  await step('açılış bilançosu', () => openBooks(core, companyId));
  await step('ana ekran', () => reloadAndWait(window, 'ana'));
  // Before the screens, which are then seen with figures.
  await walkToStatements({ window, core, dataDir, companyId, consoleErrors }, step);
  await step('ekranlar', () => visit('', 'acik'));
  if (options.mode === 'full')
    await step('ekranlar, koyu tema', async () => {
      await window.run("document.documentElement.classList.add('dark')");
      const seen = await visit('koyu-', 'koyu');
      await window.run("document.documentElement.classList.remove('dark')");
      return seen;
    });

  result.ok = verdicts.every(Boolean);
  result.partial = false;
  writeResult();
}

/** The owner's password lives only in memory. Success signs the owner in. */
async function createSmokeOwnerAndCompany(core: Core): Promise<{ companyId: string; password: string }> {
  const password = `Smoke-${randomBytes(9).toString('base64url')}`;
  await call(core, 'Sahip oluşturulamadı', 'auth.setupOwner', {
    username: 'smoke',
    displayName: 'Smoke Testi',
    password,
    passwordConfirm: password,
  });
  const company = await call(core, 'Şirket oluşturulamadı', 'companies.create', {
    code: 'SMK',
    name: 'Smoke Deneme A.Ş.',
    companyType: 'AS',
    groupRole: 'ana',
    naceCode: '46.90',
  });
  return { companyId: company.id, password };
}

async function reloadAndWait(window: MainWindow, screen: string): Promise<{ ok: boolean; screen: string }> {
  await window.reload();
  await settle(window);
  const seen = await window.run<string>("document.body.dataset.zvScreen ?? ''");
  return { ok: seen === screen, screen: seen };
}
