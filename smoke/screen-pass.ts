/*
 * Visits the run's routes once under a changed window, either at the smallest size or in the dark
 * theme, and reports how they fared. The outer function changes the window and restores it; the
 * inner one visits, writes progress for each route and stores the visits in the record under the
 * view's key. A route fails when visitProblems finds something in its visit, and one failed route
 * makes the whole pass fail.
 */
import type { Core } from '#main/start/core.ts';
import { contracts } from '#shared/contracts/registry.ts';
import type { Size } from '#shell/types.ts';
import { setDark } from './probes.ts';
import type { SmokeRecord } from './record.ts';
import type { SmokeRunOptions } from './runner.ts';
import type { TechnicalNames } from './text/terms.ts';
import { visitProblems, visitRoutes } from './visit-routes.ts';

const PARTIAL_RESULT_EVERY = 10;
export const MIN_WINDOW: Size = { width: 1100, height: 700 };

/**
 * The keys also serve as file prefix and record key; the labels appear in progress entries and
 * partial results.
 */
export const VIEW_LABELS = {
  dar: 'En küçük pencere',
  koyu: 'Koyu tema, verisiz şirket',
} as const;
export type View = keyof typeof VIEW_LABELS;

/** One pass over the run's screens; the window is left as it was found. */
export async function passOverScreens(
  options: SmokeRunOptions,
  record: SmokeRecord,
  view: View,
): Promise<{ ok: boolean }> {
  const { window } = options;
  const size = await window.size();
  if (view === 'dar') await window.setSize(MIN_WINDOW);
  if (view === 'koyu') await setDark(window, true);
  try {
    // The await matters: returning the bare promise would run `finally` at once and restore the
    // window while routes are still being visited.
    return await visit(options, record, view);
  } finally {
    if (view === 'dar') await window.setSize(size);
    if (view === 'koyu') await setDark(window, false);
  }
}

/** The program's own names, which no screen may show. */
export function technicalNames({ database }: Core): TechnicalNames {
  const tables = database.sqlite.prepare("SELECT name FROM sqlite_schema WHERE type = 'table'").all();
  return { ipcAdlari: Object.keys(contracts), tabloAdlari: tables.map(({ name }) => String(name)) };
}

async function visit(
  { window, core, routes, dataDir, consoleErrors }: SmokeRunOptions,
  record: SmokeRecord,
  view: View,
) {
  const { progress } = record;
  const label = VIEW_LABELS[view];
  const total = routes.length;
  const startedAt = Date.now();
  progress.write('view-start', { view, label, total });
  const visits = await visitRoutes(window, routes, {
    dataDir,
    consoleErrors,
    filePrefix: view,
    names: technicalNames(core),
    onVisit(seen, position, soFar) {
      const problems = visitProblems(seen);
      const index = position + 1;
      progress.write('route', {
        view,
        label,
        route: seen.route,
        index,
        total,
        ok: !problems.length,
        problems,
      });
      // With 25 routes this stores partial results after 10 and 20; the last five reach the record
      // through the final `set`.
      if (index % PARTIAL_RESULT_EVERY !== 0) return;
      record.set(view, soFar);
      record.writePartial(`${label}: ${index}/${total} rota`);
    },
  });
  // Counts visits, not problems: a route with three problems adds one.
  const failed = visits.filter((seen) => visitProblems(seen).length > 0).length;
  record.set(view, visits);
  progress.write('view', { view, label, count: visits.length, failed, durationMs: Date.now() - startedAt });
  record.writePartial(`${label} bitti`);
  return { ok: failed === 0, count: visits.length, failed };
}
