// Called by whatever changes a book. A comparison that fails never fails its caller: it gives its error texts.
import { setImmediate } from 'node:timers/promises';
import type { KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { type DatabaseHandle, withTransaction } from '../db/connection.ts';
import { getCompany } from '../db/stores/sirket/companies.ts';
import { getFiscalPeriod, listFiscalPeriods } from '../db/stores/sirket/periods.ts';
import type { karsilastirmaYenile, oncedenHesapla, RefreshContext } from '../karsilastirma/refresh.ts';
import { provided } from '../runtime/provided.ts';

type Kinds = readonly KarsilastirmaTuru[];

export const comparisons = provided<{
  refresh: typeof karsilastirmaYenile;
  computeAhead: typeof oncedenHesapla;
}>('karşılaştırmalar');

/** Those that read the ledger. */
export const MUAVIN_KARSILASTIRMALARI: Kinds = ['beyan_muavin', 'ekstre_102', 'efatura_muavin'];

export function karsilastirmaTetikle(
  ctx: RefreshContext,
  companyId: string,
  periodId: string | null,
  turler: Kinds,
  runId?: string,
): string[] {
  const period = periodId ? getFiscalPeriod(ctx.db, periodId) : undefined;
  if (period?.companyId !== companyId || (getCompany(ctx.db, companyId)?.status ?? 'arsiv') === 'arsiv')
    return [];
  return comparisons.get().refresh(ctx, { period, turler, runId }).hatalar;
}

/** After the caller's transaction and with pauses: the comparisons of a long trial balance take as long as its analysis. */
export async function karsilastirmaArdindan(
  ctx: RefreshContext & { handle: DatabaseHandle },
  periodId: string,
  turler: Kinds,
  runId: string,
): Promise<void> {
  const { db, handle } = ctx;
  const period = getFiscalPeriod(db, periodId);
  if (!period || (getCompany(db, period.companyId)?.status ?? 'arsiv') === 'arsiv') return;
  const { refresh, computeAhead } = comparisons.get();
  for (const tur of turler) {
    await setImmediate();
    const ready = await computeAhead({ db, period }, tur);
    withTransaction(handle, () => refresh(ctx, { period, turler: [tur], runId, ready }));
  }
}

export const karsilastirmaTetikleAralik = (
  ctx: RefreshContext,
  companyId: string,
  from: string | null,
  to: string | null,
  turler: Kinds,
): string[] =>
  listFiscalPeriods(ctx.db, companyId)
    .filter(
      ({ status, startDate, endDate }) =>
        status !== 'arsiv' && endDate >= (from ?? endDate) && startDate <= (to ?? startDate),
    )
    .flatMap(({ id }) => karsilastirmaTetikle(ctx, companyId, id, turler));

/** A month lies in every cumulative period of its year, so the return's own period isn't the only one. */
export function karsilastirmaTetikleBeyanname(
  ctx: RefreshContext,
  companyId: string,
  periodLabel: string,
): string[] {
  const months = monthsOfPeriod(periodLabel);
  return months.length
    ? karsilastirmaTetikleAralik(ctx, companyId, `${months[0]}-01`, `${months.at(-1)}-31`, ['beyan_muavin'])
    : [];
}
