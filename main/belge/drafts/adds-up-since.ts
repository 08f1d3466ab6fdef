// Accounting programs print income and costs as they add up since the fiscal year's first day, whatever the period.
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { ZERO } from '#shared/money/decimal.ts';
import type { Db } from '../../db/connection.ts';
import { periodBefore } from '../../db/stores/analiz/own-turnovers.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { yearsProvenBy } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import type { DraftPlace } from './create.ts';

function sumsOf(db: Db, trialBalanceId: string) {
  const lines = mainAccountLines(db, trialBalanceId, { sidesApart: false });
  const netOf = (accounts: RegExp) =>
    lines.reduce(
      (sum, line) =>
        accounts.test(line.accountCode.trim()) ? sum.plus(line.debitBalance).minus(line.creditBalance) : sum,
      ZERO,
    );
  const hasOwnTurnovers = lines.some(
    ({ accountCode, debitTotal, creditTotal, debitBalance, creditBalance }) =>
      /^[67]/.test(accountCode.trim()) &&
      debitTotal
        ?.minus(creditTotal ?? ZERO)
        .minus(debitBalance)
        .plus(creditBalance)
        .abs()
        .gte(1),
  );
  const moved = (accounts: RegExp) =>
    lines.reduce(
      (sum, { accountCode, debitTotal = ZERO, creditTotal = ZERO }) =>
        accounts.test(accountCode.trim()) ? sum.plus(debitTotal).minus(creditTotal) : sum,
      ZERO,
    );
  return {
    sales: netOf(/^60/),
    openingSales: netOf(/^60/).minus(moved(/^60/)),
    hasTurnovers: lines.some(({ debitTotal, creditTotal }) => debitTotal?.gt(0) || creditTotal?.gt(0)),
    capital: netOf(/^50/),
    results: netOf(/^5[789]/),
    isOlder: !netOf(/^5[478]/).isZero(),
    income: netOf(/^[67]/),
    hasOwnTurnovers,
  };
}

/**
 * Turnovers of the last months alone beside balances of a period that begins its fiscal year: they go on from the trial balance
 * that ended with the sales with which they began.
 */
function turnoversOfLastMonths(
  db: Db,
  { companyId, startDate, endDate }: FiscalPeriodRow,
  { hasTurnovers, hasOwnTurnovers, openingSales }: ReturnType<typeof sumsOf>,
): Pick<SourceInfo, 'hasOwnTurnovers' | 'turnoversSince'> {
  if (!hasTurnovers || !hasOwnTurnovers || openingSales.abs().lt(1)) return {};
  const before = listFiscalPeriods(db, companyId).find((one) => {
    const mizan =
      one.startDate >= startDate && one.endDate < endDate ? guncelMizan(db, companyId, one.id) : undefined;
    return mizan && sumsOf(db, mizan.id).sales.minus(openingSales).abs().lt(1);
  });
  return { hasOwnTurnovers: true, ...(before && { turnoversSince: addDays(before.endDate, 1) }) };
}

/** None where the period begins its fiscal year, or the earlier months' result stands in the equity already. */
export function addsUpSince(
  db: Db,
  { companyId, periodId }: Omit<DraftPlace, 'scale'>,
  { statementSource }: Pick<SourceInfo, 'statementSource'>,
  trialBalanceId: string,
): Pick<SourceInfo, 'since' | 'hasOwnTurnovers' | 'turnoversSince'> {
  const period = getFiscalPeriod(db, periodId);
  if (!period || statementSource) return {};
  const now = sumsOf(db, trialBalanceId);
  const previous = periodBefore(db, period);
  const left = previous && sumsOf(db, previous.mizan.id);
  // A year that ended the day before, as that of a liquidation does, would have left its result in the equity.
  const goesOn = left?.income.abs().gte(1) && now.results.minus(left.results).abs().lt(1);
  const year = yearsProvenBy(db, companyId, {
    ...(now.isOlder && { hasEarlierYears: true }),
    ...(goesOn && { goesOnIn: periodId }),
  }).fiscalYearOf(period);
  if (period.startDate <= year.startDate) return turnoversOfLastMonths(db, period, now);
  // Without its capital it holds only what the period moved.
  if (now.capital.isZero() || now.income.isZero()) return {};
  const [before] = listFiscalPeriods(db, companyId)
    .filter(({ startDate, endDate }) => startDate >= year.startDate && endDate < period.startDate)
    .sort((a, b) => (a.endDate < b.endDate ? 1 : -1))
    .flatMap(({ id }) => guncelMizan(db, companyId, id) ?? []);
  const earlier = before && sumsOf(db, before.id);
  const isCarried =
    earlier?.income.abs().gte(1) && now.results.minus(earlier.results).minus(earlier.income).abs().lt(1);
  return isCarried ? {} : { since: year.startDate, hasOwnTurnovers: now.hasOwnTurnovers };
}
