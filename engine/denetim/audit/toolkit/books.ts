import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { balanceSheetInSteps } from '#shared/analiz/tablolar/balance/build.ts';
import { sectionTotal } from '#shared/analiz/tablolar/balance/read.ts';
import { incomeLine, incomeStatementInSteps } from '#shared/analiz/tablolar/income/build.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import { sumBy } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, hasTurnovers, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import {
  annualizationFactor,
  annualizationText,
  isInterimPeriod,
} from '#shared/sirket/periods/period-length.ts';
import type { AuditPeriod } from '../input.ts';

export interface Amount {
  value: Decimal;
  sources: readonly SourceRef[];
  estimated?: boolean;
  note?: string | undefined;
}

/** A trial balance with its statements, built once for all evaluators. */
export interface Books {
  lines: readonly ParsedMizanLine[];
  byMainAccount: ReadonlyMap<string, readonly ParsedMizanLine[]>;
  sheet: BalanceSheet;
  /** None once the accounts of class 6 are closed. */
  income: IncomeStatement | null;
  /** It carries movement totals. */
  totals: boolean;
  /** They are those of all its months. */
  totalsWhole: boolean;
  /** The balances with which they may begin. */
  carried: Books | null;
}
export type OpenBooks = Books & { income: IncomeStatement };

const MAIN_CODE_LENGTH = 3;

export function* booksOf(
  lines: readonly ParsedMizanLine[],
  { totalsWhole = true, carried = null }: Partial<Pick<Books, 'totalsWhole' | 'carried'>> = {},
): Steps<Books> {
  yield;
  const income = yield* incomeStatementInSteps(lines);
  yield;
  const sheet = yield* balanceSheetInSteps(lines);
  const totals = hasTurnovers(lines);
  yield;
  return {
    lines,
    sheet,
    totals,
    totalsWhole,
    carried,
    byMainAccount: Map.groupBy(lines, ({ accountCode }) => accountCode.trim().slice(0, MAIN_CODE_LENGTH)),
    income: income.available ? income : null,
  };
}

/** The lines of classes, groups or main accounts. */
export const under = ({ byMainAccount }: Books, ...prefixes: string[]): ParsedMizanLine[] =>
  [...byMainAccount].flatMap(([code, lines]) =>
    prefixes.some((prefix) => code.startsWith(prefix)) ? lines : [],
  );

export const debit = (books: Books, ...prefixes: string[]): Amount =>
  sumBy(under(books, ...prefixes), prefixes, 'borc');
export const credit = (books: Books, ...prefixes: string[]): Amount =>
  sumBy(under(books, ...prefixes), prefixes, 'alacak');

export const sumLines = (
  lines: readonly ParsedMizanLine[],
  amountOf: (line: ParsedMizanLine) => Decimal,
): Amount => ({
  value: toMoney(sumOf(lines, amountOf)),
  sources: lines.map((line) => mizanRef(line, amountOf(line))),
});

type MovementField = 'debitTotal' | 'creditTotal';

/** As its movement totals print it; none for a trial balance without them. */
export const printedMovement = (books: Books, prefix: string, field: MovementField): Amount | null =>
  books.totals ? sumLines(under(books, prefix), (line) => line[field] ?? ZERO) : null;

/**
 * Of the months that its movement totals tell, without what was carried into the year: the December VAT that is netted
 * late stands in the new year's opening.
 */
export const toldMovement = (books: Books, prefix: string, field: MovementField): Amount | null =>
  toldMovementOn(books, (of) => under(of, prefix), field);

/**
 * Many trial balances are printed without the accounts that have no balance. What such an account moved is unknown, not zero:
 * VAT that is netted every month, for instance.
 */
export const leavesOutSettled = ({ lines }: Books): boolean =>
  !lines.some((line) => line.debitTotal?.gt(0) && creditNetOf(line).isZero());

/** Who declares no VAT and prints no account of it has none: nothing was left out. */
export const hasNoVat = (books: Books, account: string, declared: Decimal): boolean =>
  books.totals && declared.isZero() && !under(books, account).length;

export function toldMovementOn(
  books: Books,
  linesOf: (books: Books) => readonly ParsedMizanLine[],
  field: MovementField,
): Amount | null {
  if (!books.totals || (!linesOf(books).length && leavesOutSettled(books))) return null;
  const total = sumLines(linesOf(books), (line) => line[field] ?? ZERO);
  if (!books.carried) return total;
  const left = sumOf(linesOf(books), (line) =>
    (line.debitTotal ?? ZERO).minus(line.creditTotal ?? ZERO).plus(creditNetOf(line)),
  );
  // Totals that don't make up the balance by themselves leave the opening out already.
  if (!left.isZero()) return total;
  const carried = sumBy(linesOf(books.carried), [''], field === 'debitTotal' ? 'borc' : 'alacak');
  const value = total.value.minus(carried.value);
  return carried.value.gt(0) && value.gte(0) ? { value, sources: sourcesOf(total, carried) } : total;
}

/** None where the movement totals lack months. */
export const movement = (books: Books, prefix: string, field: MovementField): Amount | null =>
  books.totalsWhole ? toldMovement(books, prefix, field) : null;

/** The credit balances, line by line, of accounts that should have none. */
export const reverseBalances = (books: Books, prefix: string): Amount =>
  sumLines(
    under(books, prefix).filter((line) => creditNetOf(line).gt(0)),
    creditNetOf,
  );

export const sourcesOf = (...amounts: readonly Pick<Amount, 'sources'>[]): SourceRef[] =>
  amounts.flatMap(({ sources }) => sources);

export const netSales = ({ income }: OpenBooks): Amount => ({
  value: income.netSales,
  sources: incomeLine(income, 'GT.NET_SATIS')?.figure.sources ?? [],
});
/** What balances of a single day are set against: three months of sales would make any of them look large. */
export function yearlySales(books: OpenBooks, { interimMonths }: Pick<AuditPeriod, 'interimMonths'>): Amount {
  const sales = netSales(books);
  if (!isInterimPeriod(interimMonths)) return sales;
  return {
    ...sales,
    value: toMoney(sales.value.times(annualizationFactor(interimMonths))),
    estimated: true,
    note: `Net satışlar yıllıklandırıldı (${annualizationText(interimMonths)}).`,
  };
}
export const totalAssets = ({ sheet }: Books): Amount => ({
  value: sheet.totalAssets,
  sources: sheet.totalAssetsFigure.sources,
});
export const equity = ({ sheet }: Books): Decimal => sectionTotal(sheet, 'OZKAYNAK');
/** Without their provision (158) and the advances on orders (159). */
export const stocks = (books: Books): Amount => debit(books, '150', '151', '152', '153', '157');
/** Also rights, leasehold improvements and what is used up: their depreciation counts with that of the others. */
const FIXED_ASSETS = '250 251 252 253 254 255 256 258 260 261 262 263 264 267 271 272 277'.split(' ');
export const grossFixedAssets = (books: Books): Amount => debit(books, ...FIXED_ASSETS);
