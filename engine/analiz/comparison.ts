import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import { PROFIT_TOTALS } from '#shared/analiz/tablolar/income/items.ts';
import { COST_OF_SALES_ITEM_CODE } from '#shared/analiz/tablolar/item-codes.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney, toRatio, ZERO } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import { formatFraction } from '#shared/text/numbers.ts';
import {
  FLOW_TOTAL_KEYS,
  STATEMENT_TOTAL_LABELS,
  type StatementBreakdown,
  type StatementTotals,
} from './totals.ts';

export interface ComparisonRow {
  label: string;
  current: Decimal | null;
  previous: Decimal | null;
  change: Decimal | null;
}

export interface ComparisonDetailRow extends ComparisonRow {
  comment: string | null;
}

export interface PeriodComparison {
  /** The totals of the statements. */
  rows: ComparisonRow[];
  detail?: {
    balance: ComparisonDetailRow[];
    income: ComparisonDetailRow[];
    /** What weighed on the result and what helped it; each text begins with the row's label and a colon. */
    recipe: string[];
    successes: string[];
  };
}

export interface ComparedPeriod {
  totals: StatementTotals;
  breakdown: StatementBreakdown;
  income: Pick<IncomeStatement, 'netProfitReliable' | 'periodicInventory'>;
}

export function comparePeriods(current: ComparedPeriod, previous: ComparedPeriod): PeriodComparison {
  const rows = STATEMENT_TOTAL_LABELS.map(([label, key]) =>
    compared(label, current.totals[key], previous.totals[key]),
  );
  const income = detailRows(incomeItems(current), incomeItems(previous)).map((row) =>
    [current, previous].some((period) => withholds(period, row.label))
      ? { ...row, change: null, comment: UNRELIABLE_NOTE }
      : row,
  );
  // Costs are negative in the statement, so whatever grows there helps the result.
  const textsWhere = (moved: (change: Decimal) => boolean) =>
    income.flatMap(({ label, change, comment }) => (change && moved(change) ? [`${label}: ${comment}`] : []));
  return {
    rows,
    detail: {
      balance: detailRows(groupItems(current), groupItems(previous)),
      income,
      recipe: textsWhere((change) => change.lessThan(0)),
      successes: textsWhere((change) => change.greaterThan(0)),
    },
  };
}

const UNRELIABLE_NOTE = 'Dönemlerden birinde satışların maliyeti kaydedilmediği için karşılaştırılamaz.';
const WITHHELD_ITEMS: readonly string[] = [COST_OF_SALES_ITEM_CODE, ...PROFIT_TOTALS];

/** Without the cost of sales neither its own change nor that of a profit is a real one. */
const withholds = ({ income, breakdown }: ComparedPeriod, label: string): boolean =>
  (!income.netProfitReliable || income.periodicInventory) &&
  breakdown.gt.some((line) => line.label === label && WITHHELD_ITEMS.includes(line.itemCode));

interface Item {
  label: string;
  amount: Decimal;
}

const groupItems = ({ breakdown }: ComparedPeriod): Item[] =>
  breakdown.gruplar.map(({ code, label, amount }) => ({ label: `${code} ${label}`, amount }));

const incomeItems = ({ breakdown }: ComparedPeriod): readonly Item[] => breakdown.gt;

/** An item that only one of the two periods has counts as zero in the other. */
function detailRows(current: readonly Item[], previous: readonly Item[]): ComparisonDetailRow[] {
  if (!current.length || !previous.length) return [];
  const labels = new Set([...current, ...previous].map(({ label }) => label));
  const amountIn = (items: readonly Item[], label: string) =>
    sumOf(
      items.filter((item) => item.label === label),
      ({ amount }) => amount,
    );
  return [...labels].map((label) => {
    const row = compared(label, amountIn(current, label), amountIn(previous, label));
    return { ...row, comment: changeText(row) };
  });
}

const compared = (label: string, current: Decimal | null, previous: Decimal | null): ComparisonRow => ({
  label,
  current,
  previous,
  change: current && previous && toMoney(current.minus(previous)),
});

/** "1.250,00 ₺ arttı (%12,5)" */
function changeText({ label, previous, change }: ComparisonRow): string | null {
  if (!previous || !change) return null;
  if (change.isZero()) return 'Değişmedi';
  const share = previous.isZero()
    ? ''
    : ` (${formatFraction(toRatio(change.abs().dividedBy(previous.abs())))})`;
  // A deduction stands negative: the further it falls, the more it has grown.
  const deduction = /\([-−]\)$/.test(label) && previous.lte(ZERO) && previous.plus(change).lte(ZERO);
  return `${formatTRY(change.abs())} ${change.greaterThan(ZERO) !== deduction ? 'arttı' : 'azaldı'}${share}`;
}

const FLOW_LABELS: readonly string[] = STATEMENT_TOTAL_LABELS.filter(([, key]) =>
  FLOW_TOTAL_KEYS.includes(key),
).map(([label]) => label);

/** Periods of different length: balances still compare, amounts that grow with the period don't. */
export function markIncomeNotComparable({ rows, detail }: PeriodComparison, note: string): PeriodComparison {
  const marked = {
    rows: rows.map((row) => (FLOW_LABELS.includes(row.label) ? { ...row, change: null } : row)),
  };
  if (!detail) return marked;
  const isAboutIncome = (text: string) => detail.income.some(({ label }) => text.startsWith(`${label}:`));
  return {
    ...marked,
    detail: {
      balance: detail.balance,
      income: detail.income.map((row) => ({ ...row, change: null, comment: note })),
      recipe: detail.recipe.filter((text) => !isAboutIncome(text)),
      successes: detail.successes.filter((text) => !isAboutIncome(text)),
    },
  };
}
