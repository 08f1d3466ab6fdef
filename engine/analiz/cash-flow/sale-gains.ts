/*
 * Picks the accounts that booked gains or losses on sold securities and fixed assets and adds up
 * what each contributed. Accounts kept for securities alone count by their code; those that hold
 * other income and expenses too must also name a sale and the kind of asset. The same per-account
 * amount goes into the total and into its source references, so the two agree.
 */
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { BookedAmount } from './cash-flow.ts';

const SALE_GAIN_ACCOUNTS = defined(
  { securities: ['645', '655'], mixed: ['649', '659', '679', '689'], losses: ['655', '659', '689'] },
  'MSUGT Tekdüzen Hesap Planı; 649, 659, 679 ve 689 başka gelir ve giderleri de tutar, satışı alt hesabın adı söyler.',
  '1994-01-01',
);

const SALE = /\bsatis/;
const OF_SECURITIES = /\b(hisse|istirak|menkul|ortaklik pay)/;
const OF_FIXED_ASSETS =
  /\b(duran|mdv|sabit kiymet|iktisadi kiymet|demirbas|tasit|arac|makin|tesis|bina|arsa|arazi|tasinmaz|gayrimenkul)/;

/**
 * What the period's result owes to the sale of securities and fixed assets, less than nothing where they lost: the money
 * came from an investment.
 */
export interface SaleGains {
  securities: BookedAmount;
  fixedAssets: BookedAmount;
}

/** A closed account has no balance left; its turnover still tells what was booked on it. */
function gainOn(line: ParsedMizanLine): Decimal {
  const net = creditNetOf(line);
  // A closed loss account with 5,000 on its debit side gives −5,000; any other closed account
  // gives its credit turnover.
  if (!net.isZero()) return net;
  return isUnder(line.accountCode, SALE_GAIN_ACCOUNTS.value.losses)
    ? ZERO.minus(line.debitTotal ?? ZERO)
    : (line.creditTotal ?? ZERO);
}

export function saleGainsOf(lines: readonly ParsedMizanLine[]): SaleGains {
  const { securities, mixed } = SALE_GAIN_ACCOUNTS.value;
  const named = (kind: RegExp) =>
    lines.filter(({ accountCode, accountName }) => {
      // The patterns are plain lower-case letters, so the name has to be folded before it is
      // tested.
      const name = foldChars(accountName);
      return isUnder(accountCode, mixed) && SALE.test(name) && kind.test(name);
    });
  const gain = (of: readonly ParsedMizanLine[]): BookedAmount => ({
    value: toMoney(sumOf(of, gainOn)),
    sources: of.map((line) => mizanRef(line, gainOn(line))),
  });
  const ofSecurities = [
    ...lines.filter(({ accountCode }) => isUnder(accountCode, securities)),
    ...named(OF_SECURITIES),
  ];
  // A name may fit both kinds, so a line already taken for securities is left out of fixed assets
  // and counts once.
  return {
    securities: gain(ofSecurities),
    fixedAssets: gain(named(OF_FIXED_ASSETS).filter((line) => !ofSecurities.includes(line))),
  };
}
