import { finishedWorkProfit, mayHideFinishedWork } from '#shared/analiz/long-term-work.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import type { MonthOfBooks } from '#shared/belge/taninma/outcome.ts';
import { provisionalRateOn } from '#shared/beyanname/estimates/parameters.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { atOnce } from '#shared/data/steps.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { monthOf } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor, sumMinor } from '#shared/money/minor.ts';
import { parameterDecimal } from '#shared/parametre/versions.ts';
import { isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatTRY } from '#shared/text/display.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { excessTaken, TOLERATED } from '../../analiz/defter/filed-income.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { latestRunRef, type RunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { bookedPeriod } from '../../db/stores/analiz/held-period.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { uncostedIn } from '../../db/stores/analiz/uncosted-sales.ts';
import { finishedByVouchers } from '../../db/stores/belge/finished-works.ts';
import { currencyDoubtOf, heldBooks } from '../../db/stores/belge/journal-opening.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { knownOfRecord } from '../../db/stores/known-until-written.ts';
import { companyYears, paysIncomeTaxOn } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { profitOf } from '../../vergi/girdiler/analysis.ts';
import { quarterReliefs } from '../../vergi/girdiler/year-reliefs.ts';
import { cameAfter, lacksCost } from './booked-profit.ts';
import { isAnnualIncomeTax } from './filed-income.ts';

/** What the books had earned from the fiscal year's first day to a quarter's last. */
interface BookedQuarter {
  runId: string;
  profit: Decimal;
  /** Stock and works whose cost isn't carried to the sales yet: at most that is missing among the costs. */
  uncosted: Decimal | null;
  /** Of works over several years, which no provisional return has to hold. */
  finished: Decimal;
  lines: readonly ParsedMizanLine[];
  /** A trial balance of just these months, which came after the return. */
  isNewer: boolean;
}

export interface Books {
  run: RunRef;
  mizan: TrialBalanceRow;
  /** They end with the quarter. */
  isOwnEnd: boolean;
  /** Their months until then, of a program's books that go on. */
  months: readonly MonthOfBooks[];
}

/** Those that hold the quarter whole. */
function booksIn(
  db: Db,
  companyId: string,
  { id: periodId }: FiscalPeriodRow,
  { startDate, endDate }: Days,
): Books | null {
  const run = latestRunRef(db, companyId, periodId);
  const mizan = run?.trialBalanceId ? findById({ db }, trialBalances, run.trialBalanceId) : undefined;
  if (!run || !mizan || mizan.detectedKind === 'BEYANNAME' || currencyDoubtOf(db, mizan)) return null;
  const held = bookedPeriod(db, mizan.id);
  const { lacksIncome, months = [] } = heldBooks(mizan) ?? {};
  if (held.startDate > startDate || held.endDate < endDate || lacksIncome) return null;
  if (!isBalanceSheetBook(bookTypeOfPeriod(db, companyId, periodId))) return null;
  const [first, last] = [startDate, endDate].map(monthOf) as [string, string];
  const own = months.filter(({ month }) => month >= first && month <= last);
  const isOwnEnd = held.endDate === endDate;
  return isOwnEnd || (own.length && !own.some(({ closes }) => closes))
    ? { run, mizan, isOwnEnd, months: own }
    : null;
}

const profitShown = (db: Db, { run, isOwnEnd, months }: Books): Decimal | null =>
  isOwnEnd ? (profitOf(db, run.id)?.value ?? null) : fromMinor(sumMinor(months.map(({ result }) => result)));

/** None of months within longer books where the cost of what was sold isn't booked yet. */
function bookedBy(
  db: Db,
  row: DeclarationRow,
  books: Books,
  profit: Decimal,
  days: Days,
): BookedQuarter | null {
  const { run, mizan, isOwnEnd, months } = books;
  const lines = mainAccountLines(db, mizan.id);
  const hasCost = months.some(({ costOfSales }) => costOfSales);
  const isCostedLater = !hasCost && !accountSum(lines, ['15', '62'], 'borc').isZero();
  if (!isOwnEnd && (isCostedLater || uncostedIn(db, mizan, days))) return null;
  const isUncosted = isOwnEnd && lacksCost(db, mizan, lines, days);
  const uncosted = isUncosted ? accountSum(lines, ['15', '17'], 'borc') : null;
  const byVouchers = finishedByVouchers(db, mizan, days.endDate);
  if (!byVouchers && mayHideFinishedWork(lines)) return null;
  const finished = byVouchers ?? finishedWorkProfit(lines);
  return { runId: run.id, profit, uncosted, finished, lines, isNewer: isOwnEnd && cameAfter(mizan, row) };
}

interface Declared {
  name: string;
  shown: Decimal;
  /** The profit that it tells of, or at most tells of. */
  profit: Decimal;
  isProfit: boolean;
}

/** Exports, production and prompt payers have up to a quarter less to pay (KVK md. 32/6-8, GVK mükerrer md. 121). */
const LOWEST_RATE = 0.75;

function declaredIn(db: Db, row: DeclarationRow, endDate: string): Declared | null {
  const { ticariKarMinor, matrahMinor, hesaplananMinor } = storedTotals(row);
  const isProfit = ticariKarMinor !== undefined;
  const minor = ticariKarMinor ?? matrahMinor;
  if (minor !== undefined) {
    const shown = fromMinor(minor);
    return { name: isProfit ? 'ticari kâr' : 'matrah', shown, profit: shown, isProfit };
  }
  const taxpayer = paysIncomeTaxOn(db, row.companyId, endDate) ? 'kisi' : 'kurum';
  const rate = parameterDecimal(provisionalRateOn(legalParameterSet(db).set, endDate, taxpayer));
  if (hesaplananMinor === undefined || !rate) return null;
  const shown = fromMinor(hesaplananMinor);
  return { name: 'hesaplanan vergi', shown, profit: shown.div(rate.times(LOWEST_RATE)), isProfit };
}

/** What may have lowered the base of a return, but not the profit of the books. */
function reliefsOf(
  db: Db,
  { companyId, periodId }: DeclarationRow,
  year: number,
  until: string,
  lines: BookedQuarter['lines'],
) {
  const reliefs = atOnce(quarterReliefs(db, { companyId, periodId }, year, until));
  return Decimal.max(reliefs.pastLosses, accountSum(lines, ['580'], 'borc'))
    .plus(exemptDividends(lines))
    .plus(reliefs.ofMinimumToo)
    .plus(reliefs.ofOrdinaryTax);
}

const SHORT =
  '%10’u aşan eksik için ceza ve gecikme faizi istenir (GVK mük. md. 120). Kayıtlar doğruysa düzeltme beyannamesi verin; defterde eksik gider varsa ekleyip mizanı yeniden yükleyin.';
const WITHOUT_PROFIT =
  'Beyannamede istisna, indirim ya da geçmiş yıl zararı düşüldüyse beyannamenin ticari kârını da kaydedin.';
const excess = (isLast: boolean) => `Kayıtlar doğruysa fazla vergiyi ${excessTaken(isLast)}.`;

export interface Difference {
  /** Of the books that tell it. */
  runId: string;
  text: string;
  advice: string;
}

/** The shortest books that hold the months from a fiscal year's first day to a quarter's last. */
export function booksUntil(db: Db, companyId: string, days: Days): Books | null {
  const periods = listFiscalPeriods(db, companyId)
    .filter(
      ({ startDate, endDate }) => monthOf(startDate) === monthOf(days.startDate) && endDate >= days.endDate,
    )
    .toSorted((one, other) => compareKeys(one.endDate, other.endDate));
  let found: Books | null = null;
  for (const period of periods) found ??= booksIn(db, companyId, period, days);
  return found;
}

function differenceOf(db: Db, row: DeclarationRow): Difference | null {
  const { companyId, periodLabel } = row;
  const years = companyYears(db, companyId);
  const quarter = years.taxQuarterNamed(periodLabel);
  const declared = quarter && declaredIn(db, row, quarter.endDate);
  if (!declared) return null;
  const year = years.fiscalYearAt(quarter.startDate);
  const days = { startDate: year.startDate, endDate: quarter.endDate };
  const said = Decimal.max(declared.profit, ZERO);
  const isNear = (booked: Decimal) => said.minus(booked).abs().lte(booked.times(TOLERATED));
  const found = booksUntil(db, companyId, days);
  const shown = found && profitShown(db, found);
  // Of most returns nothing more has to be read.
  const books =
    found && shown && !isNear(Decimal.max(shown, ZERO)) ? bookedBy(db, row, found, shown, days) : null;
  if (!books) return null;
  const { runId, profit, uncosted, finished, lines, isNewer } = books;
  const surely = profit.minus(uncosted ?? ZERO);
  const [least, most] = [surely, surely.minus(finished)]
    .map((one) => Decimal.max(one, ZERO))
    .toSorted((one, other) => one.comparedTo(other)) as [Decimal, Decimal];
  const text = `${periodLabel} geçici vergi beyannamesinde ${declared.name} ${formatTRY(declared.shown)}, defterde dönem kârı ${formatTRY(profit)}${uncosted?.gt(0) ? `, stokların tümü satılmış olsa bile en az ${formatTRY(surely)}` : ''}.`;
  const told = (...advice: readonly string[]): Difference => ({ runId, text, advice: advice.join(' ') });
  if (said.lt(least) && !isNear(least)) {
    if (declared.isProfit) return told(SHORT);
    const taxed = least.minus(reliefsOf(db, row, years.nameAt(days.endDate), days.endDate, lines));
    return said.lt(taxed) && !isNear(taxed) ? told(SHORT, WITHOUT_PROFIT) : null;
  }
  // What isn't deductible raises a base above the profit.
  return declared.isProfit &&
    isNewer &&
    !uncosted &&
    said.gt(most) &&
    !isNear(most) &&
    !isMadeUp(db, row, quarter)
    ? told(excess(quarter.endDate === year.endDate))
    : null;
}

/** Each later return of the year counts from its first day, too. */
function isMadeUp(db: Db, { companyId }: DeclarationRow, { endDate }: Days): boolean {
  const years = companyYears(db, companyId);
  const year = years.fiscalYearAt(endDate);
  const later = years.taxQuartersOf(year).flatMap((one) => (one.endDate > endDate ? one.label : []));
  const ofYear = String(years.nameAt(endDate));
  return listDeclarations(db, {
    companyId,
    kinds: ['gecici', 'kurumlar', 'diger'],
    statuses: ['verildi'],
  }).some((other) =>
    other.kind === 'gecici'
      ? later.includes(other.periodLabel)
      : other.periodLabel === ofYear && (other.kind === 'kurumlar' || isAnnualIncomeTax(other)),
  );
}

/** Where a quarter's return says another profit than the books of its months, whichever came first. */
export const quarterLeftBehind = knownOfRecord((db: Db, row: DeclarationRow): Difference | null =>
  differenceOf(db, row),
);
