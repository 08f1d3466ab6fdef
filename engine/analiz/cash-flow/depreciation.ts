import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum, creditNet, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';

export const ACCUMULATED_DEPRECIATION = ['257', '268', '278'];

export interface PeriodDepreciation {
  value: Decimal;
  sources: readonly SourceRef[];
}

/** The fund into which a revaluation raises fixed assets (VUK mükerrer md. 298/Ç). */
export const REVALUATION_FUND = '522';
export const FIXED_ASSETS = ['25', '26', '27'];
/** Land, buildings under construction and advances bear no depreciation. */
const WITHOUT_DEPRECIATION = ['250', '258', '259', '269', '279'];

/** What the depreciable assets cost that left the books, as far as turnovers tell. */
export const soldCost = (lines: readonly ParsedMizanLine[]): Decimal =>
  sumOf(
    lines.filter(
      ({ accountCode }) =>
        isUnder(accountCode, FIXED_ASSETS) &&
        !isUnder(accountCode, [...WITHOUT_DEPRECIATION, ...ACCUMULATED_DEPRECIATION]),
    ),
    ({ creditTotal = ZERO }) => creditTotal,
  );

/**
 * What of the fund sold assets took along: it counts into the gain like their depreciation (VUK mükerrer md. 298/Ç-7), so
 * the equity loses it. A fund that became capital stays in the equity.
 */
export function releasedFund(
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
  ofOwners: Decimal,
): Decimal {
  const fund = [REVALUATION_FUND];
  const shrunk = accountSum(openingLines, fund, 'alacak').minus(accountSum(lines, fund, 'alacak'));
  const soldLand = sumOf(linesUnder(lines, ['250']), ({ creditTotal = ZERO }) => creditTotal);
  return soldCost(lines).plus(soldLand).isZero()
    ? ZERO
    : Decimal.max(ZERO, Decimal.min(shrunk, ofOwners.negated()));
}

/**
 * By how much a revaluation raised the accumulated depreciation: assets and their depreciation rise at one rate, and the
 * fund holds what is between them. A year's end raises what hasn't been sold until then (VUK mükerrer md. 298/Ç-2). Where it
 * was land that rose, the cost of the other assets has not grown by that rate.
 */
function revaluedDepreciation(
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
): Decimal {
  const fundOf = (some: readonly ParsedMizanLine[]) => accountSum(some, [REVALUATION_FUND], 'alacak');
  const accumulatedOf = (some: readonly ParsedMizanLine[]) =>
    accountSum(some, ACCUMULATED_DEPRECIATION, 'alacak');
  const costOf = (some: readonly ParsedMizanLine[]) =>
    accountSum(some, FIXED_ASSETS, 'borc')
      .minus(accountSum(some, WITHOUT_DEPRECIATION, 'borc'))
      .plus(accumulatedOf(some));
  const cost = costOf(openingLines).minus(soldCost(lines));
  const accumulated = accumulatedOf(openingLines).minus(takenByAssets(lines, openingLines));
  const left = cost.minus(accumulated);
  if (left.lessThanOrEqualTo(0) || cost.lessThanOrEqualTo(0)) return ZERO;
  const rate = Decimal.min(
    fundOf(lines).minus(fundOf(openingLines)).dividedBy(left),
    costOf(lines).minus(cost).dividedBy(cost),
  );
  return toMoney(accumulated.times(Decimal.max(rate, ZERO)));
}

/**
 * The depreciation that sold assets took along, as far as turnovers tell: no more than the cost that left the books, and
 * without what was only moved to a new account.
 */
function takenByAssets(lines: readonly ParsedMizanLine[], openingLines: readonly ParsedMizanLine[]): Decimal {
  const known = new Set(openingLines.map(({ accountCode }) => accountCode.trim()));
  const accumulated = lines.filter(({ accountCode }) => isUnder(accountCode, ACCUMULATED_DEPRECIATION));
  const [old = [], fresh = []] = [true, false].map((isOld) =>
    accumulated.filter(({ accountCode }) => known.has(accountCode.trim()) === isOld),
  );
  const debits = (of: typeof lines) => sumOf(of, ({ debitTotal = ZERO }) => debitTotal);
  const moved = sumOf(fresh, ({ creditTotal = ZERO }) => creditTotal);
  const taken = Decimal.max(debits(old).minus(moved), ZERO).plus(debits(fresh));
  return Decimal.min(taken, soldCost(lines));
}

/** What the depreciable assets were still worth in the books that left them. */
export const leftValue = (
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
): Decimal => soldCost(lines).minus(takenByAssets(lines, openingLines));

type BalanceOf = (accounts: readonly string[]) => Decimal;

const RESTATED_CAPITAL = ['502', '503'];
const RESTATEMENT_RESULTS = ['648', '658', '698'];

/** The restatement for inflation raises assets, their depreciation and equity without any payment. */
export function wasRestated(now: BalanceOf, before: BalanceOf): boolean {
  // They shrink when they are turned into capital.
  return (
    now(RESTATED_CAPITAL).abs().greaterThan(before(RESTATED_CAPITAL).abs()) ||
    !now(RESTATEMENT_RESULTS).isZero()
  );
}

/**
 * The period's depreciation: by how much the accumulated one grew since the opening balance sheet, but for a
 * revaluation, and what sold assets took along. None when it shrank by more than the turnovers tell, or was restated.
 */
export function periodDepreciation(
  allLines: readonly ParsedMizanLine[],
  allOpeningLines: readonly ParsedMizanLine[],
  moves: readonly CashlessMove[] = [],
): PeriodDepreciation | null {
  // Large trial balances are mostly customers and suppliers.
  const [lines = [], openingLines = []] = [allLines, allOpeningLines].map((some) =>
    linesUnder(some, [...FIXED_ASSETS, REVALUATION_FUND, ...RESTATED_CAPITAL, ...RESTATEMENT_RESULTS]),
  );
  const now = creditNet(lines, ACCUMULATED_DEPRECIATION);
  const before = creditNet(openingLines, ACCUMULATED_DEPRECIATION);
  const taken = takenByAssets(lines, openingLines);
  // Assets that came with a merged company had been written off there.
  const brought = minorToDecimal(
    moves
      .filter(({ accountCode, minor }) => minor > 0 && isUnder(accountCode, ACCUMULATED_DEPRECIATION))
      .reduce((sum, { minor }) => sum + minor, 0),
  );
  const growth = toMoney(now.value.minus(before.value).plus(taken).minus(brought));
  const credits =
    (some: readonly ParsedMizanLine[]): BalanceOf =>
    (accounts) =>
      accountSum(some, accounts, 'alacak');
  if (growth.lessThan(0) || wasRestated(credits(lines), credits(openingLines))) return null;
  const revalued = Decimal.min(growth, revaluedDepreciation(lines, openingLines));
  const opening = before.figure.sources.map((source) => ({
    ...source,
    label: `${source.label} (açılış)`,
    amount: ZERO.minus(source.amount ?? ZERO),
  }));
  const ofRevaluation = src('hesap', REVALUATION_FUND, 'Yeniden değerlemenin birikmiş amortismandaki payı', {
    amount: revalued.negated(),
  });
  const ofSoldAssets = src('hesap', '257', 'Satılan kıymetlerle çıkan birikmiş amortisman', {
    amount: taken,
  });
  const ofMerger = src('hesap', '257', 'Birleşmeyle gelen birikmiş amortisman', {
    amount: brought.negated(),
  });
  return {
    value: growth.minus(revalued),
    sources: [
      ...now.figure.sources,
      ...opening,
      ...(taken.isZero() ? [] : [ofSoldAssets]),
      ...(revalued.isZero() ? [] : [ofRevaluation]),
      ...(brought.isZero() ? [] : [ofMerger]),
    ],
  };
}
