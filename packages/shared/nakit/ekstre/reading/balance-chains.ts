// Each balance is the one before plus the amount: so balances prove which columns hold the amounts.
import { type Amounts, type Figures, isHit, type Source, type StatementTable } from './amount-sources.ts';
import { isBalanceBefore } from './columns.ts';
import type { Fees } from './statement-fees.ts';

/** How a column of balances changes with each row, when its oldest stands first or last. */
export interface Chain {
  column: number;
  isNewestFirst: boolean;
  /** Each before the fees that were taken beside its amount. */
  balances: Amounts;
  changes: Amounts;
  fees: Amounts;
  feeColumns: readonly number[];
}

export interface Proof {
  source: Source;
  chain: Chain;
  /** The rows whose amount is the change of the balance, and those of them that have its sign, too. */
  hits: number;
  agreeing: number;
}

function chainsOf(column: number, balances: Amounts, rows: StatementTable['rows']): Chain[] {
  const changesFrom = (step: number) =>
    balances.map((balance, row) => {
      const before = balances[row + step];
      return balance === null || before === null || before === undefined ? null : balance - before;
    });
  const chains = [-1, 1].map((step) => ({
    column,
    isNewestFirst: step > 0,
    balances,
    changes: changesFrom(step),
    fees: [],
    feeColumns: [],
  }));
  return (rows.at(0)?.txDate ?? '') > (rows.at(-1)?.txDate ?? '') ? chains.reverse() : chains;
}

/** Balances that stand before each movement, as those that it left: read the other way round they only look like it. */
const asLeftBehind = ({ isNewestFirst, balances, changes, ...chain }: Chain): Chain => {
  const turned = changes.map((change) => change && -change);
  return {
    ...chain,
    isNewestFirst: !isNewestFirst,
    balances: balances.map((balance, row) => {
      const change = turned[row] ?? null;
      return balance === null || change === null ? null : balance + change;
    }),
    changes: turned,
  };
};

/** The same balances, if the fees were taken beside the amounts. */
function besideFees(chain: Chain, { taken, columns }: Fees): Chain {
  const withoutFee = (money: number | null, row: number) =>
    money === null ? null : money - (taken[row] ?? 0);
  return {
    ...chain,
    balances: chain.balances.map(withoutFee),
    changes: chain.changes.map(withoutFee),
    fees: taken,
    feeColumns: columns,
  };
}

/** For each source with the most proven amounts the balances that prove it; none where no balances run. */
export function surestProofs(chains: readonly Chain[], sources: readonly Source[]): Proof[] | null {
  const proofs = sources.flatMap((source) => {
    const ofSource = chains.flatMap((chain): Proof[] => {
      if (source.columns.some((column) => column === chain.column || chain.feeColumns.includes(column)))
        return [];
      const { amounts } = source;
      const hits = chain.changes.filter((change, row) => isHit(amounts[row], change)).length;
      const agreeing = chain.changes.filter((change, row) => change && amounts[row] === change).length;
      return hits * 2 > chain.changes.filter(Boolean).length ? [{ source, chain, hits, agreeing }] : [];
    });
    return ofSource.sort((a, b) => b.hits - a.hits || b.agreeing - a.agreeing).slice(0, 1);
  });
  const most = Math.max(...proofs.map(({ hits }) => hits));
  const likeliest = proofs.filter(({ hits }) => hits === most);
  // Beside gross amounts and fees the net amounts prove the same.
  const plain = likeliest.filter(({ chain }) => !chain.feeColumns.length);
  const surest = plain.length ? plain : likeliest;
  /** Payments alone prove as much as payments and receipts where no receipt follows another row. */
  const isPart = ({ source: { columns } }: Proof) =>
    surest.some(
      ({ source: other }) =>
        other.columns.length > columns.length && columns.every((column) => other.columns.includes(column)),
    );
  return surest.length ? surest.filter((proof) => !isPart(proof)) : null;
}

/** All balances that may run, with the fees taken beside the amounts, too. */
export function chainsIn({ table, amountsIn, named, own, numbers }: Figures, fees: Fees): Chain[] {
  const filled = numbers.filter((column) => amountsIn(column).every((amount) => amount !== null));
  // The account's own balance goes before one that only runs like it.
  const balances = named.length ? [...own, ...named.filter((column) => !own.includes(column))] : filled;
  return balances.flatMap((column) => {
    const isBefore = isBalanceBefore(table.headings[column] ?? '');
    const plain = chainsOf(column, amountsIn(column), table.rows).map((chain) =>
      isBefore ? asLeftBehind(chain) : chain,
    );
    return fees.columns.length && named.length
      ? [...plain, ...plain.map((chain) => besideFees(chain, fees))]
      : plain;
  });
}
