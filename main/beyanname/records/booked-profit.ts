/*
 * Holds the profit that an annual return declares against the profit of the same year's books, and
 * words the difference as advice. profitLeftBehind tries differenceOf first, which needs balance
 * sheet books through bookedYear, and then singleEntryDifference, which takes the other book
 * types. readYear gives null wherever the books can't speak for the whole year, and then nothing
 * is claimed. Amounts are in kuruş, and bookedYear is kept per record, as other checks of annual
 * returns use it too.
 */
import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { atOnce } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { computeView } from '../../analiz/defter/view.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { latestRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { bookedPeriod } from '../../db/stores/analiz/held-period.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { uncostedIn } from '../../db/stores/analiz/uncosted-sales.ts';
import { currencyDoubtOf, heldBooks } from '../../db/stores/belge/journal-opening.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { knownOfRecord } from '../../db/stores/known-until-written.ts';
import { periodsOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { closedResultInSteps, profitOf } from '../../vergi/girdiler/analysis.ts';
import { filedIncomeReturns } from './filed-income.ts';

/** Some programs print whole lira. */
const ROUNDED_MINOR = 100_00;
/** Returns round their kuruş. */
const SAME_TAX_MINOR = 100;

/** Books from before the return may lack what it knew already; a backup's are as old as the backup. */
export function cameAfter(books: TrialBalanceRow, { filedAt, createdAt }: DeclarationRow): boolean {
  const came = heldBooks(books)?.readOn ?? localDateIso(new Date(books.createdAt));
  const filed = filedAt ?? localDateIso(new Date(createdAt));
  // A filing date has no time, so on the same day the moments of creation decide: books loaded at
  // 15:00 are newer than a return recorded at 10:00. On different days the ISO dates compare as
  // text.
  return came === filed ? books.createdAt > createdAt : came > filed;
}

/** Whether the cost of what was sold isn't booked yet: then the profit of open books is none. */
export function lacksCost(
  db: Db,
  mizan: TrialBalanceRow,
  lines: readonly ParsedMizanLine[],
  days: Days,
): boolean {
  const { netProfitReliable, periodicInventory } = buildIncomeStatement(lines, uncostedIn(db, mizan, days));
  return !netProfitReliable || periodicInventory;
}

/**
 * What the books tell of a year. minor is in kuruş and below zero for a loss. lacksCost is a
 * function because it builds an income statement, which a caller should ask for only when the
 * answer matters.
 */
export interface BookedYear {
  runId: string;
  trialBalanceId: string;
  minor: number;
  isClosed: boolean;
  isNewer: boolean;
  lacksCost(): boolean;
}

/** The profit before tax of a whole year's books, open or closed. */
export const bookedYear = knownOfRecord((db: Db, row: DeclarationRow): BookedYear | null =>
  readYear(db, row),
);

function readYear(db: Db, row: DeclarationRow): BookedYear | null {
  const { companyId, periodLabel, periodId } = row;
  const years = periodsOfFiscalYear(db, companyId, Number(periodLabel));
  // A year can have several periods; the return's own is preferred, and the first stands in if
  // that isn't among them.
  const year = years.find(({ id }) => id === periodId) ?? years[0];
  const run = year && latestRunRef(db, companyId, year.id);
  const books = run?.trialBalanceId ? findById({ db }, trialBalances, run.trialBalanceId) : undefined;
  if (!run || !books || books.detectedKind === 'BEYANNAME') return null;
  const held = bookedPeriod(db, books.id);
  // The books must reach both ends of the year: those that stop in September tell no profit for a
  // calendar year.
  const isWhole =
    held.startDate <= year.startDate && held.endDate >= year.endDate && !heldBooks(books)?.lacksIncome;
  if (!isWhole || !isBalanceSheetBook(bookTypeOfPeriod(db, companyId, year.id))) return null;
  if (currencyDoubtOf(db, books)) return null;
  const of = { runId: run.id, trialBalanceId: books.id, isNewer: cameAfter(books, row) };
  // A profit of exactly zero passes the test below, as a Decimal is an object and thus truthy. No
  // value means that the result must be sought in the closing entries.
  const open = profitOf(db, run.id)?.value;
  if (open)
    return {
      ...of,
      minor: decimalToMinor(open),
      isClosed: false,
      lacksCost: () => lacksCost(db, books, mainAccountLines(db, books.id), year),
    };
  const closed = atOnce(closedResultInSteps(db, companyId, { runId: run.id }));
  // A doubtful closing result counts as none. Closed books don't lack a cost here, as their result
  // is already drawn.
  return closed?.profit.value && !closed.isDoubted
    ? { ...of, minor: decimalToMinor(closed.profit.value), isClosed: true, lacksCost: () => false }
    : null;
}

/** Why an annual return is to be corrected, or the books: they have another profit than it declares. */
export const profitLeftBehind = knownOfRecord(
  (db: Db, row: DeclarationRow): string | null => differenceOf(db, row) ?? singleEntryDifference(db, row),
);

/** Adding up a whole book takes a moment: of older years, their own summaries tell it. */
function singleEntryDifference(db: Db, row: DeclarationRow): string | null {
  const { companyId, periodLabel, periodId } = row;
  const years = periodsOfFiscalYear(db, companyId, Number(periodLabel));
  const year = years.find(({ id }) => id === periodId) ?? years.at(-1);
  // readYear turns these books away and this turns balance sheet books away, so a return gets one
  // of the two explanations at most.
  if (!year || isBalanceSheetBook(bookTypeOfPeriod(db, companyId, year.id))) return null;
  const isLast = filedIncomeReturns(db, companyId).every(
    (one) => one.kind !== 'yillik' || one.periodLabel <= periodLabel,
  );
  if (!isLast) return null;
  // The note may belong to another return of the same year, hence the comparison of ids.
  const note = computeView(db, companyId, year.id).ofAnnualReturn;
  return note?.id === row.id ? note.text : null;
}

function differenceOf(db: Db, row: DeclarationRow): string | null {
  // The defaults build on each other: without a tax due, the whole tax counts as due, and due -
  // tax below becomes 0.
  const { ticariKarMinor: declared, hesaplananMinor: tax = 0, odenecekMinor: due = tax } = storedTotals(row);
  const booked = declared === undefined ? null : bookedYear(db, row);
  if (declared === undefined || !booked) return null;
  const more = booked.minor - declared;
  // Some returns start from the profit after tax; closed books may have set the provision off against what was prepaid.
  const byTax = booked.isClosed ? [tax, -tax, due - tax] : [tax];
  // With a tax of 250,000, books at 1,250,000 and a declared 1,000,000 differ by just that tax, so
  // nothing is told. If 150,000 was prepaid and 100,000 is due, closed books may also lie 150,000
  // lower, which is due - tax. Gaps under 100 lira pass as rounding.
  if (Math.abs(more) < ROUNDED_MINOR || byTax.some((one) => Math.abs(more - one) <= SAME_TAX_MINOR))
    return null;
  // Asked last, since it is the costly test and matters only once a real difference remains.
  if (booked.lacksCost()) return null;
  const advice =
    more > 0
      ? 'Eksik kalan kazanç için düzeltme beyannamesi verin; kendiliğinden verilirse pişmanlıktan yararlanılabilir (VUK md. 371).'
      : 'Kayıtlar doğruysa fazla ödenen vergiyi düzeltme beyannamesiyle geri alabilirsiniz.';
  // Older books may simply lack late entries, so their text also asks for a current trial balance.
  const [books, check] = booked.isNewer
    ? ['Beyannameden sonra gelen defterler', '']
    : ['Beyannameden önce yüklenen defterler', ' Son kayıtlar bu defterlerde yoksa güncel mizanı yükleyin.'];
  return `${books} ona uymuyor: ticari kâr / zarar beyannamede ${formatMoneyMinor(declared)}, defterde ${formatMoneyMinor(booked.minor)}; ${formatMoneyMinor(Math.abs(more))} daha ${more > 0 ? 'yüksek' : 'düşük'}.${check} ${advice}`;
}
