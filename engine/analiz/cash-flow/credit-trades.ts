import { canonicalCode, postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, debitNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { UnpaidAssets } from '#shared/analiz/unpaid-assets.ts';
import { Decimal, ONE, toMoney, ZERO } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { BookedAmount } from './cash-flow.ts';
import type { LenderOf } from './current-accounts.ts';
import { ACCUMULATED_DEPRECIATION } from './depreciation.ts';

const ASSETS = { securities: ['11', '24'], fixedAssets: ['25', '26', '27'] } as const;
type Traded = keyof typeof ASSETS;
const KINDS = ['securities', 'fixedAssets'] as const satisfies readonly Traded[];

type Lines = readonly ParsedMizanLine[];
type Turnover = 'debitTotal' | 'creditTotal';

interface Side {
  /** Who may be owed the price, or owe it. */
  accounts: readonly string[];
  netOf: (line: ParsedMizanLine) => Decimal;
  paidBy: Turnover;
}

const BUYING: Side = {
  accounts: ['320', '329', '336', '420', '429', '436'],
  netOf: creditNetOf,
  paidBy: 'debitTotal',
};
const SELLING: Side = {
  accounts: ['120', '127', '136', '220', '227', '236'],
  netOf: debitNetOf,
  paidBy: 'creditTotal',
};

interface Open {
  side: Side;
  line: ParsedMizanLine;
  traded: Traded;
  /** Without its VAT, which is the business's. */
  net: Decimal;
}

export interface Books {
  lines: Lines;
  openingLines: Lines;
  /** What the period's sales earned beyond what the assets were worth. */
  gains: () => Readonly<Record<Traded, BookedAmount>>;
}

/** What an account was charged on its side in the period, whether its turnovers begin with its opening balance or not. */
function chargedIn(lines: Lines, openingLines: Lines, { netOf, paidBy }: Omit<Side, 'accounts'>) {
  const before = new Map(openingLines.map((line) => [line.accountCode.trim(), netOf(line)]));
  return lines
    .map((line) => ({
      line,
      charged: toMoney(
        netOf(line)
          .minus(before.get(line.accountCode.trim()) ?? ZERO)
          .plus(line[paidBy] ?? ZERO),
      ),
    }))
    .filter(({ charged }) => charged.greaterThan(0));
}

/** The price of each asset that was bought; of sold ones, the gain may belong to one account or to all. */
function pricesOf(side: Side, traded: Traded, { lines, openingLines, gains }: Books): Decimal[] {
  const all = linesUnder(lines, ASSETS[traded]);
  const isWrittenOff = ({ accountCode }: ParsedMizanLine) => isUnder(accountCode, ACCUMULATED_DEPRECIATION);
  const assets = all.filter((line) => !isWrittenOff(line));
  if (side === BUYING)
    return chargedIn(assets, openingLines, { netOf: debitNetOf, paidBy: 'creditTotal' }).map(
      ({ charged }) => charged,
    );
  const costs = assets.flatMap(({ creditTotal }) => (creditTotal?.greaterThan(0) ? [creditTotal] : []));
  const gain = costs.length ? gains()[traded].value : ZERO;
  if (gain.isZero()) return [];
  const writtenOff = sumOf(all.filter(isWrittenOff), ({ debitTotal = ZERO }) => debitTotal);
  const prices = [sumOf(costs, (cost) => cost), ...costs].map((cost) =>
    toMoney(cost.minus(writtenOff).plus(gain)),
  );
  return prices.filter(
    (price, index) => price.greaterThan(0) && prices.findIndex((other) => other.equals(price)) === index,
  );
}

/** One asset was traded with one party where its account was charged with just the price, and nothing else matches either. */
function openOn(side: Side, books: Books, vatRate: Decimal | null, lenderOf: LenderOf): Open[] {
  // What a sister company or a partner owes or is owed has an item of its own.
  const own = linesUnder(books.lines, side.accounts).filter((line) => !lenderOf(line));
  const parties = chargedIn(own, books.openingLines, side);
  const pairs = KINDS.flatMap((traded) => {
    const taxes = traded === 'fixedAssets' && vatRate ? [ONE, ONE.plus(vatRate)] : [ONE];
    return (parties.length ? pricesOf(side, traded, books) : []).flatMap((price, index) =>
      taxes.flatMap((tax) =>
        parties
          .filter(({ charged }) => charged.equals(toMoney(price.times(tax))))
          .map((party) => ({ traded, tax, asset: side === BUYING ? `${traded} ${index}` : traded, party })),
      ),
    );
  });
  return pairs
    .filter(
      ({ asset, party }, index) =>
        pairs.every((other) => (other.asset === asset) === (other.party.line === party.line)) &&
        pairs.findIndex((other) => other.party.line === party.line) === index,
    )
    .map(({ traded, tax, party: { line, charged } }) => ({
      side,
      line,
      traded,
      net: Decimal.min(side.netOf(line), charged).dividedBy(tax),
    }))
    .filter(({ net }) => net.greaterThan(0));
}

/**
 * By how much the unpaid prices of fixed assets and shares grew, those that the company is owed below zero: whoever pays
 * later invests then (TMS 7 md. 16 and 43). Where a ledger tells it of an account, its amounts needn't.
 */
export function creditTrades(
  books: Books,
  before: Books,
  vatRate: Decimal | null,
  lenderOf: LenderOf,
  told: readonly UnpaidAssets[] = [],
): Record<Traded, BookedAmount> {
  const codeOf = (line: ParsedMizanLine) => canonicalCode(postedCode(line));
  const lineOf = new Map(told.length ? books.lines.map((line) => [codeOf(line), line]) : []);
  const byLedger = told.flatMap(({ accountCode, minor }) => {
    const line = lineOf.get(accountCode);
    return line && lenderOf(line) ? [] : { accountCode, line, amount: minorToDecimal(minor) };
  });
  const isTold = ({ line, traded }: Pick<Open, 'line' | 'traded'>) =>
    traded === 'fixedAssets' && told.some(({ accountCode }) => accountCode === codeOf(line));
  const grown = [BUYING, SELLING].flatMap((side) => {
    const now = openOn(side, books, vatRate, lenderOf);
    const ofLastYear = openOn(side, before, vatRate, lenderOf).flatMap((was) =>
      linesUnder(books.lines, [was.line.accountCode])
        .filter(
          (line) => line.accountCode === was.line.accountCode && !now.some((open) => open.line === line),
        )
        .map((line) => {
          const left = Decimal.max(side.netOf(line), ZERO).dividedBy(side.netOf(was.line));
          return { ...was, line, net: was.net.times(Decimal.min(left, ONE).minus(ONE)) };
        }),
    );
    return [...now, ...ofLastYear].map(({ net, ...open }) => ({
      ...open,
      amount: toMoney(side === BUYING ? net : net.negated()),
    }));
  });
  const of = (traded: Traded): BookedAmount => {
    const own = [
      ...grown.filter((open) => open.traded === traded && !isTold(open)),
      ...(traded === 'fixedAssets' ? byLedger : []),
    ].filter(({ amount }) => !amount.isZero());
    return {
      value: toMoney(sumOf(own, ({ amount }) => amount)),
      sources: own.flatMap(({ line, amount }) => (line ? mizanRef(line, amount) : [])),
    };
  };
  return { securities: of('securities'), fixedAssets: of('fixedAssets') };
}
