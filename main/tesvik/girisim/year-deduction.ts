import { combineSum } from '#shared/money/combine.ts';
import type { Figure } from '#shared/money/figure.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listGirisDeals } from '../../db/stores/tesvik/girisim/records.ts';
import { buildGirisimlerView } from './startup-view.ts';

type Asked = [db: Db, company: { companyId: string; periodId: string | null }, year: number, until?: string];

/** What a company's capital in startups takes off a fiscal year's earnings, or off those up to a day; none without any. */
function deductedCapital(...[db, { companyId, periodId }, year, until]: Asked): Figure | null {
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
  return deducted.length ? combineSum(deducted.map(fromFigureDto), 'para') : null;
}

/** None where nothing is deducted, or nobody knows yet whether something is. */
export function yatirimciIndirimi(...asked: Asked): Figure | null {
  const sum = deductedCapital(...asked);
  return sum?.value?.gt(0) ? sum : null;
}

/** Why the capital that was put into startups deducts nothing yet. */
export function acikSermayeler(...asked: Asked): string | null {
  const sum = deductedCapital(...asked);
  return sum && !sum.value
    ? 'Girişime sermaye konmuş, ama indirimi eksik bilgi nedeniyle hesaplanamadı; Teknogirişim ve Yatırımcı ekranında tamamlanınca kazançtan düşülür.'
    : null;
}
