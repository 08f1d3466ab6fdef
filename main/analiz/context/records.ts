import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { type FiscalPeriodRow, getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';

export type Access = Pick<HandlerContext, 'db' | 'assertCompanyAccess'>;

/** The fiscal period, of that company when one is named. */
export function periodOf(db: Db, periodId: string, companyId?: string): FiscalPeriodRow {
  const period = getFiscalPeriod(db, periodId);
  if (!period || (companyId && period.companyId !== companyId))
    throw new ZvError('BULUNAMADI', 'Mali dönem bulunamadı. Veri > Şirketler ekranından dönem ekleyin.');
  return period;
}

/** A period that takes new books: what came into an archived one, nobody would see. */
export function periodInUse(...named: Parameters<typeof periodOf>): FiscalPeriodRow {
  const period = periodOf(...named);
  if (period.status === 'arsiv')
    throw new ZvError('DOGRULAMA', `${period.label} dönemi arşivde. Önce dönemi arşivden çıkarın.`);
  return period;
}

export function requirePeriod(ctx: Access, periodId: string, companyId?: string): FiscalPeriodRow {
  const period = periodOf(ctx.db, periodId, companyId);
  ctx.assertCompanyAccess(period.companyId);
  return period;
}

export function requireTrialBalance(ctx: Access, id: string): TrialBalanceRow {
  const trialBalance = findById(ctx, trialBalances, id);
  if (!trialBalance) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Mizan'));
  ctx.assertCompanyAccess(trialBalance.companyId);
  return trialBalance;
}

export function requireRun(ctx: Access, id: string): AnalysisRunRow {
  const run = getAnalysisRun(ctx.db, id);
  if (!run) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Analiz çalıştırması'));
  ctx.assertCompanyAccess(run.companyId);
  return run;
}

/** As far as the run's books hold it: whatever asks how long it is, or whether it closes a year, asks here. */
export const periodOfStoredRun = (db: Db, run: Pick<AnalysisRunRow, 'trialBalanceId'>): FiscalPeriodRow =>
  heldPeriod(db, run.trialBalanceId);
