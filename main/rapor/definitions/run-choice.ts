/*
 * Settles which analysis run a report rests on. calistirmaCoz hands back the run or the reason for
 * its absence, calistirmaZorunlu turns that reason into an error, and raporCalistirmasi first
 * reads the choice from the report's parameters.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import { type ReportParams, type RunChoice, raporBaglami } from '#shared/rapor/params.ts';
import type { Db } from '../../db/connection.ts';
import type { RunOfPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import { type RunContext, runForContext } from '../../db/stores/analiz/run-context.ts';

type Found = Extract<RunContext, { status: 'tamam' }>;

/**
 * Checking ok narrows the type: true gives the run with its period, false gives yok with its
 * neden.
 */
export type RunResolution =
  ({ ok: true } & Omit<Found, 'status'>) | { ok: false; yok: Extract<RunContext, { status: 'eksik' }> };

/** The analysis run that a report is about, or why there is none. */
export function calistirmaCoz(db: Db, companyId: string, { periodId, runId }: RunChoice = {}): RunResolution {
  const found = runForContext(db, companyId, periodId, runId);
  if (found.status === 'eksik') return { ok: false, yok: found };
  return { ok: true, run: found.run, period: found.period, secim: found.secim };
}

export function calistirmaZorunlu(db: Db, companyId: string, choice: RunChoice): RunOfPeriod['run'] {
  const found = calistirmaCoz(db, companyId, choice);
  // The lookup's own reason becomes the error's message.
  if (!found.ok) throw new ZvError('DOGRULAMA', found.yok.neden);
  return found.run;
}

export const raporCalistirmasi = (db: Db, companyId: string, params: ReportParams): RunOfPeriod['run'] =>
  calistirmaZorunlu(db, companyId, raporBaglami(params));
