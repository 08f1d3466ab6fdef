import { combineSum } from '#shared/money/combine.ts';
import type { Figure } from '#shared/money/figure.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listGirisIpAssets } from '../../db/stores/tesvik/girisim/records.ts';
import { buildFikriHaklarView } from './ip-view.ts';

/** What patents exempt of a fiscal year's income up to a day, or of the whole year's; none without any income. */
function exemptedByRights(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string | null },
  year: number,
  until?: string,
): Figure | null {
  if (!listGirisIpAssets(db, { companyIds: [companyId] }).length) return null;
  const { startDate, endDate } = namedFiscalYear(db, companyId, year, periodId);
  const to = until ?? endDate;
  // Of a right only its tasks depend on the day that is asked for.
  const { assets } = buildFikriHaklarView(db, { companyIds: [companyId], includeArchived: false, today: to });
  const exempt = assets
    .flatMap(({ incomes }) => incomes)
    .filter(
      ({ income, decision }) =>
        decision !== 'kapsam_disi' && income.incomeOn >= startDate && income.incomeOn <= to,
    )
    .map(({ exemption }) => fromFigureDto(exemption));
  return exempt.length ? combineSum(exempt, 'para') : null;
}

/** None where nothing is exempt, or nobody knows yet whether something is. */
export function patentIstisnasi(...asked: Parameters<typeof exemptedByRights>): Figure | null {
  const sum = exemptedByRights(...asked);
  return sum?.value?.gt(0) ? sum : null;
}

/** Why a patent's income of the year exempts nothing yet. */
export function acikPatentler(...asked: Parameters<typeof exemptedByRights>): string | null {
  const sum = exemptedByRights(...asked);
  return sum && !sum.value
    ? 'Patent ya da faydalı model geliri var, ama istisnası eksik bilgi nedeniyle hesaplanamadı; Fikrî Haklar ekranında tamamlanınca kazançtan düşülür.'
    : null;
}
