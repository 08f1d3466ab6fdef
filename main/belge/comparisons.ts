// Called by whatever changes a book. A comparison that fails never fails its caller.
import { setImmediate } from 'node:timers/promises';
import { addMonths, monthEnd } from '#shared/dates/months.ts';
import type { KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { type DatabaseHandle, type Db, withTransaction } from '../db/connection.ts';
import { getComparisonResult } from '../db/stores/karsilastirma/comparison-results.ts';
import { getCompany } from '../db/stores/sirket/companies.ts';
import { getFiscalPeriod, listFiscalPeriods } from '../db/stores/sirket/periods.ts';
import type {
  karsilastirmaYenile,
  oncedenHesapla,
  oncedenYaz,
  RefreshContext,
} from '../karsilastirma/refresh.ts';
import type { WriteContext } from '../router/context.ts';
import { provided } from '../runtime/provided.ts';

type Kinds = readonly KarsilastirmaTuru[];

export const comparisons = provided<{
  refresh: typeof karsilastirmaYenile;
  computeAhead: typeof oncedenHesapla;
  writeAhead: typeof oncedenYaz;
}>('karşılaştırmalar');

/** Those that read the ledger. */
export const MUAVIN_KARSILASTIRMALARI: Kinds = ['beyan_muavin', 'ekstre_102', 'efatura_muavin'];

/** One refresh after the other: what began with older books must not replace what newer ones gave. */
const lastRefresh = new WeakMap<Db, Promise<void>>();

/** After the caller's transaction and with pauses: the comparisons of a long trial balance take as long as its analysis. */
export function karsilastirmaArdindan(
  ctx: RefreshContext & { handle: DatabaseHandle },
  periodId: string,
  turler: Kinds,
  runId?: string,
): Promise<void> {
  const before = lastRefresh.get(ctx.db) ?? Promise.resolve();
  const refreshed = before.catch(() => undefined).then(() => refreshPeriod(ctx, periodId, turler, runId));
  lastRefresh.set(ctx.db, refreshed);
  return refreshed;
}

async function refreshPeriod(
  ctx: RefreshContext & { handle: DatabaseHandle },
  periodId: string,
  turler: Kinds,
  runId: string | undefined,
): Promise<void> {
  const { db, handle } = ctx;
  const { refresh, computeAhead, writeAhead } = comparisons.get();
  for (const tur of turler) {
    await setImmediate();
    const period = getFiscalPeriod(db, periodId);
    if (!period || (getCompany(db, period.companyId)?.status ?? 'arsiv') === 'arsiv') return;
    const ready = await writeAhead(ctx, period, await computeAhead(handle, period, tur), runId);
    withTransaction(handle, () => refresh(ctx, { period, turler: [tur], runId, ready }));
  }
}

/** The caller's answer waits for the comparisons of all periods that touch these days. */
export function karsilastirmaTetikleAralik(
  ctx: WriteContext,
  companyId: string,
  from: string | null,
  to: string | null,
  turler: Kinds,
): void {
  ctx.beforeAnswer(async () => {
    for (const { id, status, startDate, endDate } of listFiscalPeriods(ctx.db, companyId))
      if (status !== 'arsiv' && endDate >= (from ?? endDate) && startDate <= (to ?? startDate))
        await karsilastirmaArdindan(ctx, id, turler);
  });
}

/**
 * An invoice may be booked, and its VAT deducted, until the end of the year after its own (KDVK md. 29/3): lists of earlier
 * periods that were compared without these days are compared anew.
 */
export function olderListsComparedAgain(ctx: WriteContext, companyId: string, from: string): void {
  const yearOf = (day: string) => Number(day.slice(0, 4));
  ctx.beforeAnswer(async () => {
    for (const { id, status, endDate } of listFiscalPeriods(ctx.db, companyId)) {
      if (status === 'arsiv' || endDate >= from || yearOf(from) - yearOf(endDate) > 1) continue;
      const compared = getComparisonResult(ctx.db, companyId, id, 'efatura_muavin');
      if (compared && compared.durum !== 'eksik') await karsilastirmaArdindan(ctx, id, ['efatura_muavin']);
    }
  });
}

/**
 * A month lies in every cumulative period of its year, so the return's own period isn't the only one. The month after it
 * is compared without the VAT that this return carries on, and may begin another period. Invoice lists are held against
 * the declared base.
 */
export function karsilastirmaTetikleBeyanname(
  ctx: WriteContext,
  companyId: string,
  periodLabel: string,
): void {
  const months = monthsOfPeriod(periodLabel);
  const last = months.at(-1);
  if (last)
    karsilastirmaTetikleAralik(ctx, companyId, `${months[0]}-01`, monthEnd(addMonths(last, 1)), [
      'beyan_muavin',
      'efatura_muavin',
    ]);
}
