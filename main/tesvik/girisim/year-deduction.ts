import { combineSum } from '#shared/money/combine.ts';
import type { Figure } from '#shared/money/figure.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listGirisDeals } from '../../db/stores/tesvik/girisim/records.ts';
import { buildGirisimlerView } from './startup-view.ts';

/** What a company deducts for the capital that it has put into startups within a fiscal year, or until a day of it. */
export function yatirimciIndirimi(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string | null },
  year: number,
  until?: string,
): Figure | null {
  const own = { companyIds: [companyId] };
  if (!listGirisDeals(db, own).some(({ dealKind }) => dealKind === 'yatirimci_indirimi')) return null;
  const { startDate, endDate } = namedFiscalYear(db, companyId, year, periodId);
  const to = until ?? endDate;
  // What the startup leaves unused later is no part of this year's return.
  const { deals } = buildGirisimlerView(db, { ...own, includeArchived: false, today: to });
  const deducted = deals.flatMap(({ deal: { dealKind, capitalPaidOn }, deduction }) =>
    dealKind === 'yatirimci_indirimi' && capitalPaidOn && capitalPaidOn >= startDate && capitalPaidOn <= to
      ? (deduction?.deduction ?? [])
      : [],
  );
  const sum = deducted.length ? combineSum(deducted.map(fromFigureDto), 'para') : null;
  return sum?.value?.gt(0) ? sum : null;
}
