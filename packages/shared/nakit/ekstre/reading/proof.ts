// Which columns hold a statement's amounts, and on which side they stand, is told by its balances: each is the one
// before plus the amount. Only where they don't run do the headings decide.
import { parseImportCurrency } from '../../../banka/liste/cells.ts';
import { namedCurrency } from '../../../kur/heading-currency.ts';
import { isTotalLabel, namesTotal } from '../../../sheets/list-total.ts';
import { FOLDED_MONTH_NAMES, formatDate } from '../../../text/dates.ts';
import { foldText, valueKey } from '../../../text/folding.ts';
import {
  amountColumns,
  balanceColumns,
  feeColumns,
  isBalanceBefore,
  isBesideAmount,
  type StatementColumns,
  sideColumns,
  sideOf,
  sidesOf,
} from './columns.ts';
import { EkstreFormatError, isUnreadable, moneyOut, readMinor } from './parsed.ts';
import type { StatedSums } from './stated-sums.ts';
import {
  areOfBooks,
  mayBePaid,
  OF_SIDES,
  sideInWords,
  sideOfHeading,
  sidesByWords,
  titlesOfAmounts,
} from './unsigned.ts';

/** The dated rows of a table, as they stand below their headings. */
export interface StatementTable {
  headings: readonly string[];
  columns: StatementColumns;
  rows: readonly { txDate: string; cells: readonly string[] }[];
  /** The numbers outside of them: an opening balance may be among these. */
  others: readonly number[];
  titles: readonly (readonly string[])[];
  stated: StatedSums;
  /** Of a credit card: what is owed on it stands among its movements. */
  isCard: boolean;
}

/** By row; none where no amount stands. */
type Amounts = readonly (number | null)[];

/** One way to read a table. */
export interface AmountReading {
  /** The columns of the amounts. */
  source: readonly number[];
  amounts: Amounts;
  balances: Amounts;
  /** What the balances show to have been taken beside the amounts; none where they hold it. */
  fees: Amounts;
  isNewestFirst: boolean;
  /** Whether nothing tells that its amounts are receipts. */
  isGuess: boolean;
  /** What tells it from the other ways, and the currency that its heading names. */
  label: string;
  currency: string | null;
}

/** Where the amounts may stand: in one column, or in one for each side. */
interface Source {
  columns: readonly number[];
  /** Signed as the headings and the words beside them say. */
  amounts: Amounts;
  /** By row: what it says of the side, in whatever words. */
  marks: readonly string[];
}

/** How a column of balances changes with each row, when its oldest stands first or last. */
interface Chain {
  column: number;
  isNewestFirst: boolean;
  /** Each before the fees that were taken beside its amount. */
  balances: Amounts;
  changes: Amounts;
  fees: Amounts;
  feeColumns: readonly number[];
}

interface Proof {
  source: Source;
  chain: Chain;
  /** The rows whose amount is the change of the balance, and those of them that have its sign, too. */
  hits: number;
  agreeing: number;
}

/** Of fewer rows a column may follow the sides by chance. */
const FEWEST_TO_LEARN_FROM = 6;
const MOST_WORDS_FOR_SIDES = 3;
/** Rows that have to bear them out beyond one for each word, under a heading for sides and under any other. */
const [FEWEST_UNDER_SIDES, FEWEST_UNDER_OTHERS] = [4, 8];
/** Of a balance's changes as many must be amounts before they overrule the signs in the file. */
const SHARE_TO_OVERRULE = 0.8;
const MOST_NUMBER_COLUMNS = 12;

/** Beside an amount that is the balance. */
const CARRIED = /\b(devreden|devir|devri|nakil|nakli|yekun|acilis|bakiye|bakiyesi)\b/;
/** "Ocak 2026 toplamı", but not "Ocak satışları toplamı" */
const OF_MONTH = new RegExp(`^(${FOLDED_MONTH_NAMES.join('|')})( \\d{4})?( ayi| ay)? toplam(i|lari)?$`);
const OF_SALES = /komisyon|\b(banka|pos)\b/;
const LEFT = /\bkalan/;
const ONLY_CARRIED =
  /^(\w+ ){0,2}(devreden|devir|nakli yekun|(acilis|onceki|donem basi) bakiye(si)?)( bakiye(si)?)?$|^((donem|ay|gun|yil) sonu |kapanis |son |guncel |mevcut )?bakiye(si)?$|^(onceki|gecen) (donem|ay|ekstre) (borcu|bakiyesi)$/;
const NO_CODE = /^(?!.*\b(no|numarasi|kodu|sira|referans|ref)\b)/;
/** What is kept back of sales by card beside the fees. */
const RETURNS = /\b(iade|puan|bonus|indirim|iskonto|kargo|hizmet|kesinti)/;
const CARD_DEBT = /^((toplam )?(donem|ekstre|hesap ozeti|kart) borcu|(odenecek )?asgari (odeme )?tutar(i)?)$/;

/** Payments in whatever sign a bank prints them; where both signs stand, those of the fewer were taken back. */
function paymentsOf(amounts: Amounts): Amounts {
  const negative = amounts.filter((amount) => (amount ?? 0) < 0).length;
  const positive = amounts.filter((amount) => (amount ?? 0) > 0).length;
  if (!negative || !positive) return amounts.map((amount) => amount && moneyOut(amount));
  return amounts.map((amount) => amount && (negative > positive ? amount : -amount));
}

const range = (length: number) => Array.from({ length }, (_, index) => index);
const isSame = (a: Amounts, b: Amounts) => a.every((amount, row) => (amount || 0) === (b[row] || 0));
const isHit = (amount: number | null | undefined, change: number | null | undefined): change is number =>
  Boolean(change) && Math.abs(amount ?? 0) === Math.abs(change ?? 0);

/** Every way to read the amounts for which as much speaks as for any other; mostly it is one. */
export function readAmounts(table: StatementTable): AmountReading[] {
  const { headings, columns, rows } = table;
  const known = new Map<number, Amounts>();
  const amountsIn = (column: number): Amounts => {
    const amounts = known.get(column) ?? rows.map(({ cells }) => readMinor(cells[column] ?? ''));
    known.set(column, amounts);
    return amounts;
  };
  const side = sideColumn(table);
  const words = rows.map(({ cells }) => valueKey(cells[side]));
  const sides = sidesOf(words) ?? words.map(sideOf);
  const single = (column: number): Source => {
    const texts = rows.map(({ cells }) => cells[column] ?? '');
    // Where receipts alone have a sign, the others are payments.
    const arePlusesMarked =
      texts.some((text) => text.includes('+')) && !texts.some((text) => /[-−(]/.test(text));
    // Codes that look like sides, but are none.
    const isContradicted = amountsIn(column).some((amount, row) => (amount ?? 0) < 0 && sides[row] === 'in');
    const paid = paymentsOf(
      amountsIn(column).map((amount, row) => (sides[row] === 'out' && !isContradicted ? amount : null)),
    );
    return {
      columns: [column],
      marks: isContradicted ? words.map(() => '') : words,
      amounts: amountsIn(column).map((amount, row) =>
        amount !== null && arePlusesMarked && !texts[row]?.includes('+')
          ? moneyOut(amount)
          : (paid[row] ?? amount),
      ),
    };
  };
  /** A row on whose both sides money stands moved the difference; other columns only hold one of two. */
  const pair = ([debit, credit]: readonly [number, number], areSides: boolean): Source => {
    const [out, into] = [
      paymentsOf(amountsIn(debit)),
      paymentsOf(amountsIn(credit)).map((paid) => paid && -paid),
    ];
    return {
      columns: [debit, credit],
      marks: out.map((amount) => (amount ? 'out' : 'in')),
      amounts: out.map((amount, row) =>
        areSides &&
        [debit, credit].some(
          (column) => /\p{L}/u.test(rows[row]?.cells[column] ?? '') && isUnreadable(rows[row]?.cells[column]),
        )
          ? null
          : amount
            ? amount + (areSides ? (into[row] ?? 0) : 0)
            : into[row] || (amount ?? into[row] ?? null),
      ),
    };
  };

  /** Beside what was paid in several currencies the column that differs from it in all but the account's own. */
  const inAccountCurrency = (column: number): number => {
    const amounts = amountsIn(column);
    const currencies = [...headings.keys()]
      .map((at) => rows.map(({ cells }) => parseImportCurrency(cells[at])))
      .filter((codes) => codes.every(Boolean) && new Set(codes).size > 1);
    const isConverted = (other: number) => {
      const converted = amountsIn(other);
      return currencies.some((codes) => {
        const areEqual = codes.map((_, row) => isHit(amounts[row], converted[row]));
        const ownCodes = new Set(codes.filter((_, row) => areEqual[row]));
        return (
          ownCodes.size === 1 &&
          codes.every((code, row) => Boolean(converted[row]) && areEqual[row] === ownCodes.has(code))
        );
      });
    };
    if (!currencies.length) return column;
    return [...headings.keys()].find((other) => other !== column && isConverted(other)) ?? column;
  };

  const { named, own } = balanceColumns(headings);
  const numbers = range(headings.length)
    .filter((column) => column !== columns.date && amountsIn(column).some(Boolean))
    .slice(0, MOST_NUMBER_COLUMNS);
  const filled = numbers.filter((column) => amountsIn(column).every((amount) => amount !== null));
  // The account's own balance goes before one that only runs like it.
  const balances = named.length ? [...own, ...named.filter((column) => !own.includes(column))] : filled;
  const feesIn = feeColumns(headings).filter((column) => amountsIn(column).some(Boolean));
  const fees = rows.map((_, row) =>
    feesIn.reduce((sum, column) => {
      const isSigned = amountsIn(column).some((fee) => (fee ?? 0) < 0);
      const fee = amountsIn(column)[row] ?? 0;
      return sum + (isSigned ? fee : moneyOut(fee));
    }, 0),
  );
  const chains = balances.flatMap((column) => {
    const isBefore = isBalanceBefore(headings[column] ?? '');
    const plain = chainsOf(column, amountsIn(column), rows).map((chain) =>
      isBefore ? asLeftBehind(chain) : chain,
    );
    return feesIn.length && named.length
      ? [...plain, ...plain.map((chain) => besideFees(chain, fees, feesIn))]
      : plain;
  });
  const free = numbers.filter((column) => !named.includes(column));
  const onSides = sideColumns(headings).map((sides) => pair(sides, true));
  /** The same amounts in one column tell less than on their sides. */
  const isOnSides = ({ amounts }: Source) =>
    onSides.some((other) =>
      amounts.every((amount, row) => Math.abs(amount ?? 0) === Math.abs(other.amounts[row] ?? 0)),
    );
  const plainest = amountColumns(headings);
  const whole = plainest
    .filter((column) => !onSides.length || !isBesideAmount(headings[column] ?? ''))
    .map((column) => single(inAccountCurrency(column)))
    .filter((source) => !isOnSides(source));
  /** A card's purchases may stand beside what the month asks for of them: all of it, or an instalment. */
  const isPartOf = (part: Source, { columns: [column = -1], amounts }: Source) => {
    const sizes = part.amounts.map((amount, row) => [Math.abs(amount ?? 0), Math.abs(amounts[row] ?? 0)]);
    return (
      namedCurrency(headings[column] ?? '') === namedCurrency(headings[part.columns[0] ?? -1] ?? '') &&
      sizes.every(([own = 0, all = 0]) => own <= all && Boolean(own) === Boolean(all)) &&
      [true, false].every((areEqual) => sizes.some(([own, all]) => own && (own === all) === areEqual))
    );
  };
  const isAmount = (column: number) =>
    !isBesideAmount(headings[column] ?? '') &&
    !LEFT.test(foldText(headings[column] ?? '')) &&
    !feesIn.includes(column);
  const inParts = onSides.length
    ? []
    : free
        .filter((column) => isAmount(column) && !plainest.includes(column))
        .filter((column) => !whole.some(({ columns: [own] }) => own === column))
        .map(single)
        .filter((part) => whole.some((source) => isPartOf(part, source)));
  const inOneColumn = [...whole, ...inParts];
  /** Two columns of which each row fills one are its sides, whatever their headings. */
  const halves = onSides.length
    ? []
    : (inOneColumn.length ? inOneColumn.flatMap(({ columns: own }) => own) : free).flatMap((own) =>
        free.flatMap((other) =>
          other !== own &&
          !feesIn.includes(other) &&
          NO_CODE.test(foldText(headings[other] ?? '')) &&
          namedCurrency(headings[own] ?? '') === namedCurrency(headings[other] ?? '') &&
          rows.every(
            ({ cells }, row) =>
              cells.some(namesTotal) || Boolean(amountsIn(own)[row]) !== Boolean(amountsIn(other)[row]),
          )
            ? [own < other ? ([own, other] as const) : ([other, own] as const)]
            : [],
        ),
      );
  const [[a, b] = []] = halves;
  const byHeading =
    a !== undefined && b !== undefined
      ? halfSides(headings, a, b).map((sides) => pair(sides, true))
      : [...inOneColumn, ...onSides];
  const surest =
    surestProofs(chains, [...byHeading, ...free.map(single)]) ??
    surestProofs(
      chains,
      free.flatMap((a) => free.flatMap((b) => (a < b ? [pair([a, b], false)] : []))),
    );

  /** Beside an amount and its fees the column that holds both is what moved. */
  const beside = fees.some(Boolean) ? free.filter((column) => !feesIn.includes(column)).map(single) : [];
  const returned = beside.filter(({ columns: [column = -1] }) =>
    RETURNS.test(foldText(headings[column] ?? '')),
  );
  const printed = rows.map((_, row) =>
    feesIn.reduce((sum, column) => sum + (amountsIn(column)[row] ?? 0), 0),
  );
  /** What comes back brings its fee back: each has the sign of its amount. */
  const isReturnedWith = ({ amounts }: Source) =>
    [-1, 1].every((sign) => printed.some((fee) => fee * sign > 0)) &&
    printed.every((fee, row) => fee * (amounts[row] ?? 0) >= 0);
  const isNet = ({ amounts }: Source, gross: Source) =>
    [gross, ...returned].some((less) =>
      amounts.every((amount, row) => {
        const back = less === gross ? 0 : Math.abs(less.amounts[row] ?? 0);
        const fee = isReturnedWith(gross) ? -(printed[row] ?? 0) : (fees[row] ?? 0);
        const left = (gross.amounts[row] ?? 0) - back + fee;
        // Of a return only the net amount may bear the sign.
        return amount !== null && (amount === left || (amount < 0 && amount === -left));
      }),
    );
  const netOfFees = beside
    .filter((source) => !returned.includes(source) && beside.some((gross) => isNet(source, gross)))
    .slice(0, 1);

  // A number of another kind may fit the balances of a short list, too.
  // Of two rows another amount may look like what the first one left.
  const isLeft = (column: number) => named.length > 0 || LEFT.test(foldText(headings[column] ?? ''));
  const fitting = surest?.filter(
    ({ source, chain, hits }) => byHeading.includes(source) && (hits > 1 || isLeft(chain.column)),
  );
  // Without a balance that is called so a few numbers fit each other by chance.
  const proofs = fitting?.length ? fitting : named.length || !byHeading.length ? surest : null;
  const found = proofs
    ? proofs.map(({ source, chain }) => ({ source, chain, balance: chain.column }))
    : (netOfFees.length ? netOfFees : halves.length || !inOneColumn.length ? byHeading : inOneColumn).map(
        (source) => ({
          source,
          chain: null,
          balance: own[0] ?? -1,
        }),
      );
  /** What may still be drawn runs like the balance, but isn't it. */
  const balancesIn = (column: number) =>
    column >= 0 && (!named.length || own.includes(column)) ? amountsIn(column) : rows.map(() => null);
  const readings = found.flatMap(({ source, chain, balance }) => {
    const label = source.columns.map((column) => headings[column]).join(', ');
    // Without balances or net amounts nothing tells whether an amount holds its fee.
    const isFeeTold = chain?.feeColumns.length
      ? true
      : fees.some((fee, row) => fee && isHit(source.amounts[row], chain?.changes[row]));
    const areFeesOpen = !netOfFees.length && fees.some(Boolean) && !isFeeTold;
    const ways = areFeesOpen
      ? [
          { fees: [], ofFees: 'masraf tutarın içinde' },
          { fees, ofFees: 'masraf ayrıca ödendi' },
        ]
      : [{ fees: chain?.fees ?? [], ofFees: '' }];
    // What is left of amounts behind a bank's commission are sales: whoever pays bears the fee on top.
    const isIncome =
      !chain &&
      netOfFees.includes(source) &&
      feesIn.some((column) => OF_SALES.test(foldText(headings[column] ?? ''))) &&
      !feesIn.some((column) => /stopaj/.test(foldText(headings[column] ?? ''))) &&
      beside.some((gross) => (gross.columns[0] ?? 0) < (source.columns[0] ?? 0) && isNet(source, gross)) &&
      source.amounts.every((amount) => (amount ?? 0) >= 0);
    // What bears no fee beside others that do may be a rent of the terminal, or money that was taken back.
    const isGuess = !fees.every(Boolean);
    const sided = isIncome
      ? [{ amounts: movedAmounts(table, source, chain), isGuess }]
      : withSides(table, source, chain);
    return sided.flatMap(({ amounts, note, isGuess = false }) =>
      ways.map(({ fees: taken, ofFees }) => ({
        amounts,
        isGuess,
        source: source.columns,
        balances: balancesIn(balance),
        fees: taken,
        isNewestFirst: chain?.isNewestFirst ?? false,
        label: [label, note, ofFees].filter(Boolean).join(' · '),
        currency: namedCurrency(label),
      })),
    );
  });
  return readings.filter(
    ({ amounts, fees: taken }, at) =>
      !readings
        .slice(0, at)
        .some((earlier) => isSame(amounts, earlier.amounts) && isSame(taken, earlier.fees)),
  );
}

/** Payments first; both ways where their headings don't tell. */
function halfSides(headings: readonly string[], a: number, b: number): [number, number][] {
  const [first, second] = [a, b].map((column) => sideOfHeading(headings[column] ?? ''));
  const ways: [number, number][] = [
    [a, b],
    [b, a],
  ];
  if (first === second) return ways;
  return first === 'out' || second === 'in' ? ways.slice(0, 1) : ways.slice(1);
}

/** The column that names each row's side, whatever its heading. */
function sideColumn({ headings, columns, rows }: StatementTable): number {
  if (columns.side >= 0) return columns.side;
  return headings.findIndex((heading, column) => {
    const words = rows.map(({ cells }) => cells[column] ?? '');
    // Single letters may be anything's.
    const mayBeLetters =
      !heading || /^[a-z] [a-z]$/.test(foldText(heading)) || OF_SIDES.test(foldText(heading));
    return (
      column !== columns.description &&
      (mayBeLetters || words.some((word) => word.length > 1)) &&
      new Set(words).size <= MOST_WORDS_FOR_SIDES &&
      sidesOf(words) !== null
    );
  });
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
function besideFees(chain: Chain, fees: Amounts, feesIn: readonly number[]): Chain {
  const withoutFee = (money: number | null, row: number) =>
    money === null ? null : money - (fees[row] ?? 0);
  return {
    ...chain,
    balances: chain.balances.map(withoutFee),
    changes: chain.changes.map(withoutFee),
    fees,
    feeColumns: feesIn,
  };
}

/** For each source with the most proven amounts the balances that prove it; none where no balances run. */
function surestProofs(chains: readonly Chain[], sources: readonly Source[]): Proof[] | null {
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

/** What is blocked, told twice or only announced leaves the balance as it was, where all others change it by their amount. */
function idleRows({ amounts }: Source, chain: Chain | null): (row: number) => boolean {
  const changes = chain?.changes ?? [];
  const moved = changes.filter(Boolean).length;
  const idle = changes.filter((change, row) => change === 0 && amounts[row]).length;
  const isProven =
    moved > 1 && moved >= idle && changes.every((change, row) => !change || isHit(amounts[row], change));
  return (row) => isProven && changes[row] === 0;
}

/**
 * The rows that name a sum and hold that of the rows next to them, such as each day's. What card machines took in is
 * called a sum, too: it isn't that of its neighbours.
 */
function sumRows({ rows, columns }: StatementTable, amounts: Amounts): ReadonlySet<number> {
  // Or nothing at all stands there, where all others are explained.
  const isNameless = rows.map(({ cells }) => !cells[columns.description]);
  const areMostNamed = isNameless.filter(Boolean).length * 2 < rows.length;
  const isNamed = rows.map(({ cells }, row) => cells.some(namesTotal) || (areMostNamed && isNameless[row]));
  const named = range(rows.length).filter((row) => isNamed[row] && !rows[row]?.cells.some(isTotalLabel));
  const areSums = (step: number) => {
    const parts = named.map((row) => {
      const own: number[] = [];
      for (let at = row + step; isNamed[at] === false; at += step) own.push(amounts[at] ?? 0);
      // Beside words for the sides a sum has none, or is that of both.
      const sums = [own, own.map(Math.abs)].map((parts) => parts.reduce((sum, amount) => sum + amount, 0));
      return own.length && sums.some((sum) => Math.abs(sum) === Math.abs(amounts[row] ?? 0)) ? own.length : 0;
    });
    return parts.every(Boolean) && parts.some((count) => count > 1);
  };
  return new Set(areSums(-1) || areSums(1) ? named : []);
}

/** Whether a row only repeats the balance with which the table begins, or sums up the others. */
function isNoMovement(
  { rows, isCard }: StatementTable,
  row: number,
  amount: number,
  balance: number | null,
): boolean {
  const texts = rows[row]?.cells.map(foldText) ?? [];
  if (
    texts.some(
      (text) => isTotalLabel(text) || OF_MONTH.test(text) || (namesTotal(text) && CARRIED.test(text)),
    )
  )
    return true;
  return balance === null
    ? (row === 0 || row === rows.length - 1) &&
        texts.some((text) => ONLY_CARRIED.test(text) || (isCard && CARD_DEBT.test(text)))
    : Math.abs(amount) === Math.abs(balance) && texts.some((text) => CARRIED.test(text));
}

/** The amounts without those of rows that moved nothing: sums, what was carried forward and what is only announced. */
function movedAmounts(table: StatementTable, source: Source, chain: Chain | null): Amounts {
  const sums = sumRows(table, source.amounts);
  const isIdle = idleRows(source, chain);
  return source.amounts.map((amount, row) =>
    amount &&
    (isIdle(row) ||
      (chain?.changes[row] === 0 && table.rows[row]?.cells.some(namesTotal)) ||
      (sums.has(row) && !chain?.changes[row]) ||
      isNoMovement(table, row, amount, chain?.balances[row] ?? null))
      ? 0
      : amount,
  );
}

/** The amounts with the signs that the balances give them; two ways when they leave one row's open. */
function withSides(
  table: StatementTable,
  source: Source,
  chain: Chain | null,
): { amounts: Amounts; note?: string; isGuess?: boolean }[] {
  const amounts = movedAmounts(table, source, chain);
  const [single] = amounts;
  if (single && amounts.length === 1) {
    const balance = readMinor(table.rows[0]?.cells[table.columns.balance] ?? '');
    const sign = signFromOpening(table, single, balance);
    if (sign) return [{ amounts: [sign * Math.abs(single)] }];
  }
  if (!chain) return withoutBalances(table, source, amounts);
  const proven = amounts.map((amount, row) => {
    const change = chain?.changes[row];
    return isHit(amount, change) ? change : null;
  });
  const agrees = proven.every((change, row) => change === null || change === amounts[row]);
  const [hits, steps] = [proven, chain?.changes ?? []].map((changes) => changes.filter(Boolean).length);
  // In a list of chosen movements equal amounts may follow each other by chance.
  if (agrees) return oldestBySide(table, source, chain, amounts);
  if ((hits ?? 0) < (steps ?? 0) * SHARE_TO_OVERRULE) return [{ amounts }];

  const { ofMark, ofWord } = signsByWords(table, source, proven);
  const signed = amounts.map((amount, row) => {
    if (!amount || proven[row]) return proven[row] ?? amount;
    const side = sideInWords(table.rows[row]?.cells.join(' ') ?? '');
    const sign =
      ofMark(row) ??
      signFromOpening(table, amount, chain?.balances[row] ?? null) ??
      (side && (side === 'out' ? -1 : 1)) ??
      ofWord(row) ??
      null;
    return sign && sign * Math.abs(amount);
  });
  const open = signed.flatMap((amount, row) => (amount === null && amounts[row] ? [row] : []));
  const [only, another] = open;
  if (only === undefined) return [{ amounts: signed }];
  if (another !== undefined)
    throw new EkstreFormatError(
      `Tutarların işareti yok ve ${open.length} hareketin giriş mi çıkış mı olduğu bakiyeden anlaşılmıyor. Ekstreyi bankadan borç ve alacak sütunlarıyla ya da işaretli tutarlarla yeniden alın.`,
    );
  const size = Math.abs(amounts[only] ?? 0);
  return [size, -size].map((amount) => ({
    amounts: signed.with(only, amount),
    note: `${formatDate(table.rows[only]?.txDate)} hareketi ${amount > 0 ? 'hesaba giriş' : 'hesaptan çıkış'}`,
  }));
}

/** Where all others are receipts and nothing bears a sign, no balance tells whether the oldest movement is one, too. */
function oldestBySide(
  table: StatementTable,
  { columns: [column = -1, another], marks }: Source,
  { isNewestFirst, balances }: Chain,
  amounts: Amounts,
): { amounts: Amounts; note?: string }[] {
  const row = isNewestFirst ? amounts.length - 1 : 0;
  const [amount, balance] = [amounts[row], balances[row] ?? null];
  const isSigned =
    another !== undefined ||
    marks.some(sideOf) ||
    table.rows.some(({ cells }) => /[-+−(]|\d ?[BA]$/.test(cells[column] ?? ''));
  if (!amount || balance === null || isSigned) return [{ amounts }];
  const side = sideInWords(table.rows[row]?.cells.join(' ') ?? '');
  const sign = signFromOpening(table, amount, balance) ?? (side && (side === 'out' ? -1 : 1));
  if (sign) return [{ amounts: amounts.with(row, sign * amount) }];
  // A receipt, unless the account was overdrawn before it or its words speak of a payment.
  if (balance >= amount && !mayBePaid(table.rows[row]?.cells.join(' ') ?? '')) return [{ amounts }];
  return [amount, -amount].map((own) => ({
    amounts: amounts.with(row, own),
    note: `${formatDate(table.rows[row]?.txDate)} hareketi ${own > 0 ? 'hesaba giriş' : 'hesaptan çıkış'}`,
  }));
}

/** Where no balance proves the sides, words may. */
function withoutBalances(
  { titles, headings, rows, stated, isCard }: StatementTable,
  { columns, marks }: Source,
  amounts: Amounts,
): { amounts: Amounts; note?: string; isGuess?: boolean }[] {
  const [column = -1, another] = columns;
  const areDebits =
    another === undefined
      ? marks.every((mark) => /^(b|a|borc|alacak)$/.test(mark))
      : /borc/.test(valueKey(headings[column]));
  if (areDebits && areOfBooks(titles, rows, amounts))
    return [{ amounts: amounts.map((amount) => amount && -amount) }];
  if (another !== undefined) return [{ amounts }];
  const isSigned =
    isCard ||
    marks.some(sideOf) ||
    rows.some(({ cells }, row) => (amounts[row] ?? 0) < 0 || /[-+−(]/.test(cells[column] ?? ''));
  if (isSigned) return [{ amounts }];
  const plain = rows.map(({ cells }) => cells.filter((cell) => /\p{L}/u.test(cell)));
  return sidesByWords({
    amounts,
    rows: plain,
    headings,
    cells: rows.map(({ cells }) => cells),
    titles: titlesOfAmounts(titles, headings, column),
    stated,
  });
}

/** The sides that the proven rows teach: each word always stands with the same one. */
function signsByWords({ headings, rows }: StatementTable, { marks, columns }: Source, proven: Amounts) {
  const taught = proven.filter(Boolean).length;
  const lessonOf = (wordOf: (row: number) => string, mostWords: number, fewest = 0) => {
    const signs = new Map<string, number>();
    for (const [row, change] of proven.entries()) {
      if (!change) continue;
      const word = wordOf(row);
      if (signs.has(word) && signs.get(word) !== Math.sign(change)) return null;
      signs.set(word, Math.sign(change));
    }
    // Under two headings one side tells the other.
    const [only, another] = signs;
    if (columns.length === 2 && only && !another) signs.set(only[0] === 'in' ? 'out' : 'in', -only[1]);
    // So many rows beyond one for each word don't follow it by chance.
    return taught - signs.size >= fewest && new Set(signs.values()).size === 2 && signs.size <= mostWords
      ? (row: number) => signs.get(wordOf(row))
      : null;
  };
  const beside = lessonOf((row) => marks[row] ?? '', Number.POSITIVE_INFINITY);
  const lessons =
    beside || taught < FEWEST_TO_LEARN_FROM
      ? []
      : range(headings.length).flatMap((column) =>
          columns.includes(column)
            ? []
            : (lessonOf(
                (row) => valueKey(rows[row]?.cells[column]),
                MOST_WORDS_FOR_SIDES,
                OF_SIDES.test(foldText(headings[column] ?? '')) ? FEWEST_UNDER_SIDES : FEWEST_UNDER_OTHERS,
              ) ?? []),
        );
  return {
    ofMark: beside ?? (() => undefined),
    ofWord: (row: number) => {
      const signs = new Set(lessons.map((lesson) => lesson(row)));
      return signs.size === 1 ? [...signs][0] : undefined;
    },
  };
}

/** The oldest row follows the opening balance, if one stands above or below the table. */
function signFromOpening({ others }: StatementTable, amount: number, balance: number | null): number | null {
  if (balance === null) return null;
  const signs = [1, -1].filter((sign) => others.includes(balance - sign * Math.abs(amount)));
  return signs.length === 1 ? (signs[0] ?? null) : null;
}
