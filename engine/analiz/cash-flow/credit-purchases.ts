import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, debitNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, ONE, toMoney, ZERO } from '#shared/money/decimal.ts';
import type { BookedAmount } from './cash-flow.ts';
import type { LenderOf } from './current-accounts.ts';
import { ACCUMULATED_DEPRECIATION } from './depreciation.ts';

const ASSETS = { securities: ['11', '24'], fixedAssets: ['25', '26', '27'] } as const;
type Bought = keyof typeof ASSETS;
const KINDS = ['securities', 'fixedAssets'] as const satisfies readonly Bought[];

const CREDITORS = ['320', '329', '336', '420', '429', '436'];

type Lines = readonly ParsedMizanLine[];

interface Owed {
  creditor: ParsedMizanLine;
  bought: Bought;
  /** Without its VAT, which the business pays. */
  net: Decimal;
}

/** What an account was charged on one side in the period, whether its turnovers begin with its opening balance or not. */
function chargedIn(
  lines: Lines,
  openingLines: Lines,
  netOf: (line: ParsedMizanLine) => Decimal,
  paidBy: 'debitTotal' | 'creditTotal',
) {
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

/** One asset was bought of one creditor where just its price was credited to him, and nobody else got or cost as much. */
function owedFor(
  lines: Lines,
  openingLines: Lines,
  vatRate: Decimal | null,
  creditorsOf: (some: Lines) => Lines,
): Owed[] {
  const creditors = chargedIn(creditorsOf(lines), openingLines, creditNetOf, 'debitTotal');
  const pairs = KINDS.flatMap((bought) => {
    const assets = linesUnder(lines, ASSETS[bought]).filter(
      ({ accountCode }) => !isUnder(accountCode, ACCUMULATED_DEPRECIATION),
    );
    const taxes = bought === 'fixedAssets' && vatRate ? [ONE, ONE.plus(vatRate)] : [ONE];
    return chargedIn(assets, openingLines, debitNetOf, 'creditTotal').flatMap((asset) =>
      taxes.flatMap((tax) =>
        creditors
          .filter(({ charged }) => charged.equals(toMoney(asset.charged.times(tax))))
          .map((creditor) => ({ bought, tax, asset: asset.line, creditor })),
      ),
    );
  });
  return pairs
    .filter(({ asset, creditor }) =>
      pairs.every((other) => (other.asset === asset) === (other.creditor.line === creditor.line)),
    )
    .map(({ bought, tax, creditor: { line, charged } }) => ({
      creditor: line,
      bought,
      net: Decimal.min(creditNetOf(line), charged).dividedBy(tax),
    }))
    .filter(({ net }) => net.greaterThan(0));
}

/**
 * By how much the debts for fixed assets and shares grew: nobody has paid for these yet, and whoever pays later invests then
 * (TMS 7 md. 16 and 43).
 */
export function creditPurchases(
  lines: Lines,
  openingLines: Lines,
  vatRate: Decimal | null,
  lenderOf: LenderOf,
): Record<Bought, BookedAmount> {
  // What a sister company or a partner is owed has an item of its own.
  const creditorsOf = (some: Lines) => linesUnder(some, CREDITORS).filter((line) => !lenderOf(line));
  const now = owedFor(lines, openingLines, vatRate, creditorsOf);
  const before = owedFor(openingLines, [], vatRate, creditorsOf).flatMap(({ creditor: was, bought, net }) =>
    creditorsOf(lines)
      .filter(
        (line) => line.accountCode === was.accountCode && !now.some(({ creditor }) => creditor === line),
      )
      .map((creditor) => {
        const left = Decimal.max(creditNetOf(creditor), ZERO).dividedBy(creditNetOf(was));
        return { creditor, bought, net: net.times(Decimal.min(left, ONE).minus(ONE)) };
      }),
  );
  const of = (bought: Bought): BookedAmount => {
    const own = [...now, ...before].filter((owed) => owed.bought === bought && !owed.net.isZero());
    return {
      value: toMoney(sumOf(own, ({ net }) => net)),
      sources: own.map(({ creditor, net }) => mizanRef(creditor, toMoney(net))),
    };
  };
  return { securities: of('securities'), fixedAssets: of('fixedAssets') };
}
