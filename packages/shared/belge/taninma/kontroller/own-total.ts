import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../../../analiz/tablolar/lines/sums.ts';
import { D, type Decimal, ZERO } from '../../../money/decimal.ts';
import { formatTRY } from '../../../text/display.ts';
import { SUBTOTAL_TOLERANCE } from '../mizan/leaf-selection.ts';
import { type MizanReading, type OwnTotal, TOTALLED_COLUMNS, type TotalledColumn } from '../mizan/reading.ts';
import type { ReadingQuestion } from './question.ts';

type Sums = Readonly<Record<TotalledColumn, readonly Decimal[]>>;

const BALANCES = ['debitBalance', 'creditBalance'] as const;
const MAIN_ACCOUNT_LENGTH = 3;
const HALF_LIRA = D('0.5');

const positive = (amount: Decimal) => (amount.isNegative() ? ZERO : amount);

/** Programs sum balances by line, by sub-account or by main account; a single column with its signs or without. */
function balanceSums(
  lines: readonly ParsedMizanLine[],
  isSingle: boolean,
): Pick<Sums, 'debitBalance' | 'creditBalance'> {
  const nets = [
    lines.map(debitNetOf),
    ...[MAIN_ACCOUNT_LENGTH, MAIN_ACCOUNT_LENGTH + 3].map((length) =>
      [...Map.groupBy(lines, ({ accountCode }) => accountCode.slice(0, length)).values()].map((own) =>
        sumOf(own, debitNetOf),
      ),
    ),
  ];
  const debits = [
    sumOf(lines, ({ debitBalance }) => debitBalance),
    ...nets.map((amounts) => sumOf(amounts, positive)),
  ];
  const credits = [
    sumOf(lines, ({ creditBalance }) => creditBalance),
    ...nets.map((amounts) => sumOf(amounts, (net) => positive(net.negated()))),
  ];
  if (!isSingle) return { debitBalance: debits, creditBalance: credits };
  // A balance sheet sums each of its sides.
  const sides = [/^[12]/, /^[3-5]/].map((side) =>
    sumOf(
      lines.filter(({ accountCode }) => side.test(accountCode)),
      debitNetOf,
    ),
  );
  const single = [
    sumOf(lines, debitNetOf),
    ...sides,
    ...debits,
    ...credits,
    ...nets.map((amounts) => sumOf(amounts, (net) => net.abs())),
  ];
  return { debitBalance: single, creditBalance: single };
}

/** Two columns of balances may be headed like turnovers. */
const areBalances = (lines: readonly ParsedMizanLine[]) =>
  lines.every(({ debitTotal = ZERO, creditTotal = ZERO }) => debitTotal.isZero() || creditTotal.isZero());

function sumsOf(lines: readonly ParsedMizanLine[], isSingle: boolean): Sums {
  const balances = balanceSums(lines, isSingle);
  const isBalance = areBalances(lines);
  return {
    debit: [sumOf(lines, ({ debitTotal = ZERO }) => debitTotal), ...(isBalance ? balances.debitBalance : [])],
    credit: [
      sumOf(lines, ({ creditTotal = ZERO }) => creditTotal),
      ...(isBalance ? balances.creditBalance : []),
    ],
    ...balances,
  };
}

const LABELS: Readonly<Record<TotalledColumn, string>> = {
  debit: 'borç',
  credit: 'alacak',
  debitBalance: 'borç bakiyesi',
  creditBalance: 'alacak bakiyesi',
};

/** Amounts without kuruş were rounded one by one. */
const toleranceOf = (lines: readonly ParsedMizanLine[]): Decimal => {
  const isRounded = lines.every(
    ({ debitBalance, creditBalance }) => debitBalance.isInteger() && creditBalance.isInteger(),
  );
  return isRounded
    ? HALF_LIRA.times(lines.length).plus(SUBTOTAL_TOLERANCE.value)
    : D(SUBTOTAL_TOLERANCE.value);
};

interface Mismatch {
  column: TotalledColumn;
  printed: Decimal;
  read: Decimal;
}

/**
 * Balances that come out prove the lines, even if the turnovers hold those of accounts that the list leaves out since
 * they have no balance.
 */
function mismatchOf({ amounts }: Pick<OwnTotal, 'amounts'>, sums: Sums, tolerance: Decimal): Mismatch | null {
  const hasBalances = BALANCES.some((column) => amounts[column]?.isZero() === false);
  for (const column of hasBalances ? BALANCES : TOTALLED_COLUMNS) {
    const printed = amounts[column];
    const [read = ZERO] = sums[column];
    const isSum = (sum: Decimal, total: Decimal) =>
      sum.abs().minus(total.abs()).abs().lessThanOrEqualTo(tolerance);
    if (printed && !sums[column].some((sum) => isSum(sum, printed))) return { column, printed, read };
  }
  return null;
}

type Totalled = Pick<MizanReading, 'ownTotals' | 'columns' | 'endsWithTotal'>;

/** All totals together, of a file that has one for each page or class. */
const joinedTotal = (ownTotals: readonly OwnTotal[]): Pick<OwnTotal, 'amounts'> => ({
  amounts: Object.fromEntries(
    TOTALLED_COLUMNS.flatMap((column) => {
      const amounts = ownTotals.flatMap(({ amounts: own }) => own[column] ?? []);
      return amounts.length ? [[column, sumOf(amounts, (amount) => amount)]] : [];
    }),
  ),
});

/** How the lines depart from the file's own total; none where they agree or the file has no total. */
export function ownTotalMismatch(
  { ownTotals, columns, endsWithTotal }: Totalled,
  lines: readonly ParsedMizanLine[],
): Mismatch | null {
  const last = ownTotals.at(-1);
  if (!last || !endsWithTotal) return null;
  const sums = sumsOf(lines, columns.creditBalance === undefined);
  const tolerance = toleranceOf(lines);
  // Accounts that come twice stand in two trial balances, each with its total.
  const isOneList = new Set(lines.map(({ accountCode }) => accountCode)).size === lines.length;
  const isProven = [...ownTotals, ...(isOneList ? [joinedTotal(ownTotals)] : [])].some(
    (total) => !mismatchOf(total, sums, tolerance),
  );
  return isProven ? null : mismatchOf(last, sums, tolerance);
}

export const hasOwnTotal = ({ ownTotals, endsWithTotal }: Totalled): boolean =>
  endsWithTotal && ownTotals.length > 0;

/** Of a scan there is no other layout: what a stamp covers is typed from the paper. */
export const ownTotalQuestion = ({ column, printed, read }: Mismatch, isScan: boolean): ReadingQuestion => ({
  key: 'toplam',
  text: `Dosyadaki ${LABELS[column]} toplamı ${formatTRY(printed.abs())}, okunan ${formatTRY(read.abs())}. ${
    isScan
      ? 'Taramada okunamayan ya da yanlış okunan tutarlar var; önizlemede kâğıttakiyle karşılaştırıp düzeltin.'
      : 'Satırlar eksik ya da iki kez okunmuş olabilir; öyleyse raporu başka düzende alıp yeniden yükleyin.'
  }`,
  options: [
    {
      value: `${printed.toFixed(2)} ${read.toFixed(2)}`,
      label: isScan
        ? 'Devam et, tutarları önizlemede düzelteceğim'
        : 'Okunan satırlar doğru, dosyanın toplamı yanlış',
    },
  ],
});
