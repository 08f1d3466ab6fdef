/*
 * Compares the statements of two periods and says in words what moved. Items are matched by label,
 * and the accounts beneath them supply the reason for each change. Changes that would mislead are
 * set to null before any text is made from them, so a withheld figure can't reach the lists of
 * what weighed or helped. For periods of different length, a finished comparison is passed on to
 * have its income side blanked.
 */
import { taxObstacle } from '#shared/analiz/snapshot/tax-obstacle.ts';
import type { BalanceSheet, LineSource } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { PERIOD_RESULT_LABEL, withOneResult } from '#shared/analiz/tablolar/balance/period-result.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import { PROFIT_TOTALS } from '#shared/analiz/tablolar/income/items.ts';
import { COST_OF_SALES_ITEM_CODE } from '#shared/analiz/tablolar/item-codes.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, toRatio, ZERO } from '#shared/money/decimal.ts';
import { formatInteger, formatTRY } from '#shared/text/display.ts';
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
  /**
   * Null means that no change can be told, because an amount is missing or the change was
   * withheld; an unchanged amount has a change of zero.
   */
  change: Decimal | null;
}

export interface ComparisonDetailRow extends ComparisonRow {
  comment: string | null;
}

export interface PeriodComparison {
  /** The totals of the statements. */
  rows: ComparisonRow[];
  /**
   * The function that blanks the income side accepts a comparison without this part and then
   * returns the rows alone.
   */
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
  income: Pick<IncomeStatement, 'netProfitReliable' | 'periodicInventory' | 'lines'>;
  sheet: Pick<BalanceSheet, 'sections'>;
}

export function comparePeriods(current: ComparedPeriod, previous: ComparedPeriod): PeriodComparison {
  const rows = STATEMENT_TOTAL_LABELS.map(([label, key]) =>
    compared(label, current.totals[key], previous.totals[key]),
  );
  const obstacle = obstacleTo(current, previous);
  // This must come before the texts are picked: they skip rows without a change, which keeps
  // withheld items out of both lists.
  const income = incomeRows(current, previous).map((row) =>
    obstacle(row.label) ? { ...row, change: null } : row,
  );
  // Costs are negative in the statement, so whatever grows there helps the result.
  const textsWhere = (moved: (change: Decimal) => boolean) =>
    income.flatMap((row) => (row.change && moved(row.change) ? [`${row.label}: ${changeText(row)}`] : []));
  return {
    rows,
    detail: {
      balance: detailRows(groupItems(current), groupItems(previous)).map(withReason),
      income: income.map((row) =>
        row.change ? withReason(row) : { ...row, comment: obstacle(row.label) ?? UNRELIABLE_NOTE },
      ),
      recipe: textsWhere((change) => change.lessThan(0)),
      successes: textsWhere((change) => change.greaterThan(0)),
    },
  };
}

const UNRELIABLE_NOTE = 'Dönemlerden birinde satışların maliyeti kaydedilmediği için karşılaştırılamaz.';
/**
 * Gross amounts such as sales stay comparable when the cost is missing; only the cost itself and
 * the profits computed from it are withheld.
 */
const WITHHELD_ITEMS: readonly string[] = [COST_OF_SALES_ITEM_CODE, ...PROFIT_TOTALS];

/** Without the cost of sales neither its own change nor that of a profit is a real one. */
const withholds = ({ income, breakdown }: ComparedPeriod, label: string): boolean =>
  (!income.netProfitReliable || income.periodicInventory) &&
  breakdown.gt.some((line) => line.label === label && WITHHELD_ITEMS.includes(line.itemCode));

/** Why the change of an item would say nothing. */
function obstacleTo(current: ComparedPeriod, previous: ComparedPeriod): (label: string) => string | null {
  const amountIn =
    ({ breakdown }: ComparedPeriod) =>
    (itemCode: string) =>
      breakdown.gt.find((line) => line.itemCode === itemCode)?.amount ?? null;
  const ofTax = taxObstacle(amountIn(current), amountIn(previous));
  // An item that just one period has still finds its code here, since the labels of both are
  // collected.
  const codes = new Map(
    [current, previous].flatMap(({ breakdown }) =>
      breakdown.gt.map(({ label, itemCode }) => [label, itemCode] as const),
    ),
  );
  // One unreliable period is enough to withhold the change, and this reason takes precedence over
  // the one about tax.
  return (label) =>
    [current, previous].some((period) => withholds(period, label))
      ? UNRELIABLE_NOTE
      : ofTax(codes.get(label) ?? '');
}

interface Item {
  label: string;
  amount: Decimal;
  sources: readonly LineSource[];
}

/**
 * The group code becomes part of the label, and the blanking of the period result further down
 * finds its row by exactly this form.
 */
const groupItems = ({ sheet }: ComparedPeriod): Item[] =>
  withOneResult(sheet.sections.flatMap(({ groups }) => groups)).map(
    ({ groupCode, label, amount, sources }) => ({ label: `${groupCode} ${label}`, amount, sources }),
  );

/** The rows of the income statement. A total has no accounts of its own: all that stands above it has made it. */
function incomeRows(current: ComparedPeriod, previous: ComparedPeriod): MovedRow[] {
  const periods = [current.income.lines, previous.income.lines];
  const rows = detailRows(current.income.lines, previous.income.lines);
  return rows.map((row) => {
    // For a total in fourth place these are the three labels before it, gathered from both periods
    // because either may have lines the other lacks. For an ordinary row the index is −1, the
    // slice is empty and the row keeps its own accounts.
    const above = new Set(
      periods.flatMap((lines) => {
        const at = lines.findIndex(({ label, isTotal }) => isTotal && label === row.label);
        return lines.slice(0, Math.max(at, 0)).map(({ label }) => label);
      }),
    );
    if (!above.size) return row;
    // This reads the rows as they were before the mapping, so a subtotal further up doesn't bring
    // in its gathered accounts a second time.
    const made = rows.filter(({ label }) => above.has(label)).map(({ accounts }) => accounts);
    // Each row hands over only its largest moves, which is enough to find the largest of all; the
    // counts are added separately so that the number of accounts not shown stays right.
    return {
      ...row,
      accounts: largestOf(
        made.flatMap(({ largest }) => largest),
        sumOfCounts(made),
      ),
    };
  });
}

interface AccountMove {
  name: string;
  change: Decimal;
}

interface MovedAccounts {
  largest: readonly AccountMove[];
  count: number;
}

interface MovedRow extends ComparisonRow {
  accounts: MovedAccounts;
}

const MOST_ACCOUNTS = 2;

/**
 * Size is judged without the sign, so a fall of 900 ranks before a rise of 200. The count defaults
 * to the number of moves before the cut.
 */
const largestOf = (moves: readonly AccountMove[], count = moves.length): MovedAccounts => ({
  largest: moves.toSorted((a, b) => b.change.abs().comparedTo(a.change.abs())).slice(0, MOST_ACCOUNTS),
  count,
});
const sumOfCounts = (parts: readonly MovedAccounts[]) => parts.reduce((sum, { count }) => sum + count, 0);

/** The accounts under the items, with what each added to the change. */
function accountMoves(current: readonly Item[], previous: readonly Item[]): MovedAccounts {
  const moves = new Map<string, AccountMove>();
  const add = (items: readonly Item[], sign: 1 | -1) => {
    for (const { lineRef, amount } of items.flatMap(({ sources }) => sources)) {
      // A year may write "102.01", the next one "102 01".
      const code = lineRef.accountCode.replace(/[^\p{L}\p{N}]/gu, '');
      const name = [lineRef.accountCode.trim(), lineRef.accountName.trim()].filter(Boolean).join(' ');
      const move = moves.get(code) ?? { name, change: ZERO };
      moves.set(code, { ...move, change: move.change.plus(amount.times(sign)) });
    }
  };
  // With 900 now and 700 before, an account ends at +200; one that only the earlier period has
  // ends at minus its amount. The current period goes first, so its spelling of the name is the
  // one shown.
  add(current, 1);
  add(previous, -1);
  // Accounts that didn't move are dropped here and so aren't counted among the further ones
  // either.
  return largestOf([...moves.values()].filter(({ change }) => !change.isZero()));
}

/** "102 Bankalar +900.000,00 ₺; 100 Kasa −20.000,00 ₺; 4 hesap daha" */
function withReason({ accounts, ...row }: MovedRow): ComparisonDetailRow {
  const shown = accounts.largest.map(
    ({ name, change }) => `${name} ${change.isNegative() ? '' : '+'}${formatTRY(toMoney(change))}`,
  );
  // Five moved accounts with two shown leave "3 hesap daha".
  const more = accounts.count - shown.length;
  const comment = [...shown, ...(more ? [`${formatInteger(more)} hesap daha`] : [])].join('; ');
  // When no account moved, the comment falls back to the change in words.
  return { ...row, comment: comment || changeText(row) };
}

/** An item that only one of the two periods has counts as zero in the other. */
function detailRows(current: readonly Item[], previous: readonly Item[]): MovedRow[] {
  // If a period has no items at all, there are no rows, rather than a list in which everything
  // seems to have appeared or vanished.
  if (!current.length || !previous.length) return [];
  // Labels keep the order of the current period; those only the previous one has follow at the
  // end.
  const labels = new Set([...current, ...previous].map(({ label }) => label));
  const amountOf = (items: readonly Item[]) => sumOf(items, ({ amount }) => amount);
  return [...labels].map((label) => {
    // Several items with the same label are added together in one row.
    const [now, before] = [current, previous].map((items) => items.filter((item) => item.label === label));
    return {
      ...compared(label, amountOf(now ?? []), amountOf(before ?? [])),
      accounts: accountMoves(now ?? [], before ?? []),
    };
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
  // Only null stops here: a Decimal of zero is an object and therefore truthy.
  if (!previous || !change) return null;
  if (change.isZero()) return 'Değişmedi';
  const current = previous.plus(change);
  // A share of zero can't be computed, so a change from zero is told without a percentage.
  const share = previous.isZero()
    ? ''
    : ` (${formatFraction(toRatio(change.abs().dividedBy(previous.abs())))})`;
  // "Kâr veya zarar azaldı" would tell of a smaller loss.
  if (/Kâr.*Zarar/.test(label) && Decimal.min(previous, current).isNegative()) {
    // From −100 to −150 the change is −50, told as a loss that grew by 50 (%50).
    if (Decimal.max(previous, current).lte(ZERO))
      return `zarar ${formatTRY(change.abs())} ${change.isNegative() ? 'arttı' : 'azaldı'}${share}`;
    // One amount is below zero and the other above it here: from −100 to 50 reads as passing from
    // a loss of 100 to a profit of 50.
    const [from, to] = change.isNegative() ? ['kârdan', 'zarara'] : ['zarardan', 'kâra'];
    return `${formatTRY(previous.abs())} ${from} ${formatTRY(current.abs())} ${to} geçildi`;
  }
  // A deduction stands negative: the further it falls, the more it has grown.
  const deduction = /\([-−]\)$/.test(label) && previous.lte(ZERO) && current.lte(ZERO);
  // A deduction going from −100 to −130 has a change below zero, yet reads "arttı"; an ordinary
  // item does so only when its change is above zero.
  return `${formatTRY(change.abs())} ${change.greaterThan(ZERO) !== deduction ? 'arttı' : 'azaldı'}${share}`;
}

/**
 * In the balance sheet this one group is a result of the period, so it loses its change together
 * with the income rows.
 */
const PERIOD_RESULT = `59 ${PERIOD_RESULT_LABEL}`;

const FLOW_LABELS: readonly string[] = STATEMENT_TOTAL_LABELS.filter(([, key]) =>
  FLOW_TOTAL_KEYS.includes(key),
).map(([label]) => label);

/** Periods of different length: balances still compare, amounts that grow with the period don't. */
export function markIncomeNotComparable({ rows, detail }: PeriodComparison, note: string): PeriodComparison {
  const marked = {
    rows: rows.map((row) => (FLOW_LABELS.includes(row.label) ? { ...row, change: null } : row)),
  };
  if (!detail) return marked;
  const withNote = (row: ComparisonDetailRow) => ({ ...row, change: null, comment: note });
  // The colon keeps a label from matching the text of a longer label that begins with it.
  const isAboutIncome = (text: string) => detail.income.some(({ label }) => text.startsWith(`${label}:`));
  return {
    ...marked,
    detail: {
      balance: detail.balance.map((row) => (row.label === PERIOD_RESULT ? withNote(row) : row)),
      income: detail.income.map(withNote),
      recipe: detail.recipe.filter((text) => !isAboutIncome(text)),
      successes: detail.successes.filter((text) => !isAboutIncome(text)),
    },
  };
}
