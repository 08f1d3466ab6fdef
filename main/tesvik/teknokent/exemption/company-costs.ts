import type { Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor, sumMinor } from '#shared/money/minor.ts';
import type { UnbookedStaffCost } from '#shared/tesvik/destek/staff-costs.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import { storedLines } from '../../../analiz/views/stored-lines.ts';
import type { Db } from '../../../db/connection.ts';
import { latestRunRef } from '../../../db/stores/analiz/analysis-runs.ts';
import { mainAccountLines } from '../../../db/stores/analiz/trial-balance-sums.ts';
import { findPeriodOfDays } from '../../../db/stores/sirket/periods.ts';
import type { TgbExpenseLine } from '../../../db/stores/tesvik/teknokent/lines.ts';
import { DONEM_KARI_KODU } from '../../../vergi/girdiler/analysis.ts';
import type { DateRange } from './file-days.ts';

/** Fees and differences that nobody types are no reason to ask: less than this part of the books' costs. */
const SMALL_PART = 20;

/** Who has typed one has thought of what the whole company spends. */
const isOfCompany = ({ kind, attribution }: TgbExpenseLine): boolean =>
  kind === 'genel_gider' || attribution?.costClass === 'ortak_gider' || attribution?.treatment === 'ortak';

type AmountReader = (itemCode: string) => Decimal | null;

/** The analysis of exactly these days; none while nobody has loaded their books. */
function runOf(db: Db, companyId: string, { from: startDate, to: endDate }: DateRange) {
  const period = findPeriodOfDays(db, companyId, { startDate, endDate });
  return period && latestRunRef(db, companyId, period.id);
}

function incomeStatement(db: Db, companyId: string, days: DateRange): AmountReader | null {
  const run = runOf(db, companyId, days);
  const lines = run && storedLines(db, run.id, 'gelir_tablosu');
  if (!lines) return null;
  return (code) => {
    const line = lines.find(({ itemCode }) => itemCode === code);
    return line ? (fromFigureDto(line.figure).value ?? null) : null;
  };
}

/** What the books of some days hold of costs beyond those of the projects, where none of these is the whole company's. */
export function costsBesideProjects(
  db: Db,
  companyId: string,
  days: DateRange,
  { expenses, staffCosts }: { expenses: readonly TgbExpenseLine[]; staffCosts: readonly UnbookedStaffCost[] },
): number {
  if (expenses.some(isOfCompany)) return 0;
  const amountOf = incomeStatement(db, companyId, days);
  const [sales, profit] = [amountOf?.('GT.NET_SATIS'), amountOf?.(DONEM_KARI_KODU)];
  if (!sales || !profit) return 0;
  // Other income only hides costs here.
  const costs = decimalToMinor(sales.minus(profit));
  const ofProjects = [
    ...expenses.map(({ kind, amountMinor }) => (kind === 'varlik' ? 0 : amountMinor)),
    ...staffCosts.map(({ costMinor }) => costMinor),
  ];
  const others = costs - Number(sumMinor(ofProjects));
  return others * SMALL_PART > costs ? others : 0;
}

/** By how much the projects have sold more than the books hold of the company's whole income: VAT, or what later periods earn. */
export function salesBeyondBooks(db: Db, companyId: string, days: DateRange, soldMinor: number): number {
  const amountOf = incomeStatement(db, companyId, days);
  const sales = amountOf?.('GT.NET_SATIS');
  if (!amountOf || !sales?.greaterThan(0)) return 0;
  const income = ['GT.DIGER_GELIR', 'GT.OD_GELIR'].reduce(
    (sum, code) => sum.plus(amountOf(code) ?? 0),
    sales,
  );
  const beyond = soldMinor - decimalToMinor(income);
  return beyond * SMALL_PART > soldMinor ? beyond : 0;
}

/** 380 and 480: billed, but earned only after the days. */
const DEFERRED_INCOME = /^[34]80/;

/** What the books of some days leave to later ones of the invoices of their income. */
export function deferredIncome(db: Db, companyId: string, days: DateRange): number {
  const run = runOf(db, companyId, days);
  const lines = run ? mainAccountLines(db, run.trialBalanceId, { sidesApart: false }) : [];
  return lines
    .filter(({ accountCode }) => DEFERRED_INCOME.test(accountCode))
    .reduce((sum, line) => sum + decimalToMinor(line.creditBalance.minus(line.debitBalance)), 0);
}
