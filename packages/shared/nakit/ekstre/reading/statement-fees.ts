// What a bank takes beside its amounts, and the column that holds both.
import { foldText } from '../../../text/folding.ts';
import { type Amounts, type Figures, inOneColumn, type Source } from './amount-sources.ts';
import { feeColumns } from './columns.ts';
import { moneyOut } from './parsed.ts';

export interface Fees {
  columns: readonly number[];
  /** By row: less than nothing is a fee. */
  taken: readonly number[];
}

const OF_SALES = /komisyon|\b(banka|pos)\b/;
/** What is kept back of sales by card beside the fees. */
const RETURNS = /\b(iade|puan|bonus|indirim|iskonto|kargo|hizmet|kesinti)/;

const sumsOf = (amounts: readonly Amounts[], rows: readonly unknown[]): number[] =>
  rows.map((_, row) => amounts.reduce((sum, column) => sum + (column[row] ?? 0), 0));

export function feesIn({ table: { headings, rows }, amountsIn }: Figures): Fees {
  const columns = feeColumns(headings).filter((column) => amountsIn(column).some(Boolean));
  const signed = columns.map((column) => {
    const isSigned = amountsIn(column).some((fee) => (fee ?? 0) < 0);
    return amountsIn(column).map((fee) => (isSigned ? fee : moneyOut(fee ?? 0)));
  });
  return { columns, taken: sumsOf(signed, rows) };
}

/** Beside an amount and its fees the column that holds both is what moved. */
export function netOfFees(figures: Figures, fees: Fees): { source: Source; isIncome: boolean } | null {
  const { amountsIn, free, table } = figures;
  if (!fees.taken.some(Boolean)) return null;
  const nameOf = (column = -1) => foldText(table.headings[column] ?? '');
  const beside = free
    .filter((column) => !fees.columns.includes(column))
    .map((column) => inOneColumn(figures, column));
  const returned = beside.filter(({ columns }) => RETURNS.test(nameOf(columns[0])));
  const printed = sumsOf(fees.columns.map(amountsIn), table.rows);
  /** What comes back brings its fee back: each has the sign of its amount. */
  const isReturnedWith = ({ amounts }: Source) =>
    [-1, 1].every((sign) => printed.some((fee) => fee * sign > 0)) &&
    printed.every((fee, row) => fee * (amounts[row] ?? 0) >= 0);
  const isNet = ({ amounts }: Source, gross: Source) =>
    [gross, ...returned].some((less) =>
      amounts.every((amount, row) => {
        const back = less === gross ? 0 : Math.abs(less.amounts[row] ?? 0);
        const fee = isReturnedWith(gross) ? -(printed[row] ?? 0) : (fees.taken[row] ?? 0);
        const left = (gross.amounts[row] ?? 0) - back + fee;
        // Of a return only the net amount may bear the sign.
        return amount !== null && (amount === left || (amount < 0 && amount === -left));
      }),
    );
  const net = beside.find(
    (source) => !returned.includes(source) && beside.some((gross) => isNet(source, gross)),
  );
  if (!net) return null;
  // What is left of amounts behind a bank's commission are sales: whoever pays bears the fee on top.
  const isIncome =
    fees.columns.some((column) => OF_SALES.test(nameOf(column))) &&
    !fees.columns.some((column) => /stopaj/.test(nameOf(column))) &&
    beside.some((gross) => (gross.columns[0] ?? 0) < (net.columns[0] ?? 0) && isNet(net, gross)) &&
    net.amounts.every((amount) => (amount ?? 0) >= 0);
  return { source: net, isIncome };
}
