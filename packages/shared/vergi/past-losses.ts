/** For so many years a loss may be taken off (GVK md. 88; KVK md. 9/1-a). */
export const YEARS_OF_LOSS = 5;

/** What a balance sheet's result doesn't tell: it makes a loss smaller, and a later year's profit use up more of it. */
export const NOT_DEDUCTIBLE_SINCE = 'zarar yılından bu yana kanunen kabul edilmeyen giderler';

/** Returns in whole lira differ from their books. */
const ROUNDED_MINOR = 100_00;

/** Said of losses where records exempt a part of some year's earnings. */
export const exemptFirst = (exemptMinor: ReadonlyMap<number, number>): string =>
  [...exemptMinor.values()].some((minor) => minor !== 0)
    ? ' Kayıtlardaki teknokent ve patent istisnası her yılın kazancından önce düşüldü, istisnalı faaliyetin zararı geri eklendi.'
    : '';

/** What the books say of a year; a single-entry book's profit already holds what may not be deducted. */
export interface BookedYear {
  year: number;
  /** Which of several fiscal years with this name. */
  part: string | null;
  profitMinor: number;
  /** On the accounts that are meant for it. */
  notDeductibleMinor: number;
  /** Dividends of which a corporation pays no tax: they use up no loss, and a loss is greater by them. */
  dividendsMinor: number;
}

export interface YearResult {
  year: number;
  /** A loss is negative. */
  resultMinor: number;
  /** Income was taxed, and that happens only once it has used up every loss. */
  isTaxed?: boolean;
  /** Of what its return asked tax. */
  baseMinor?: number | undefined;
  /** What may not be deducted is known; without it a return that asked tax of more may have taken off a loss or not. */
  tellsCosts?: boolean;
}

interface Losses<Result> {
  /** Each loss with what the profits since have left of it. */
  all: { of: Result; leftMinor: number }[];
  /** Those that may still be taken off. */
  left: { of: Result; leftMinor: number }[];
  /** What nobody took off in time. */
  expired: { of: Result; leftMinor: number }[];
  /** Years that were taxed though a loss could be taken off, and how much of it; at most so much where they don't tell. */
  forgotten: { of: Result; forgottenMinor: number; isUnsure: boolean }[];
  /** What more may be left: a year of which nothing was taxed had more profit than losses, and what exempted it uses up none. */
  perhapsMinor: number;
}

/** What a year may still take off of the losses before it; `results` begin with the oldest, whose losses go first. */
export const remainingLosses = <Result extends YearResult>(results: readonly Result[], year: number) =>
  lossesUntil(results, year).left;

export function lossesUntil<Result extends YearResult>(
  results: readonly Result[],
  year: number,
): Losses<Result> {
  const forgotten: Losses<Result>['forgotten'] = [];
  let perhapsMinor = 0;
  const losses: { of: Result; leftMinor: number }[] = [];
  // Also a loss that has expired by now took its part of the profits, and left the later ones whole.
  const usableIn = (taken: number) => losses.filter(({ of }) => of.year >= taken - YEARS_OF_LOSS);
  for (const of of results) {
    if (of.resultMinor < 0) losses.push({ of, leftMinor: -of.resultMinor });
    let profit = of.isTaxed ? Number.POSITIVE_INFINITY : Math.max(0, of.resultMinor);
    let usedMinor = 0;
    for (const loss of usableIn(of.year)) {
      const used = Math.min(profit, loss.leftMinor);
      loss.leftMinor -= used;
      profit -= used;
      usedMinor += used;
    }
    const isUnsure = of.isTaxed === true;
    if (of.isTaxed || of.baseMinor) perhapsMinor = 0;
    else if (of.baseMinor === 0 && profit > ROUNDED_MINOR) perhapsMinor += usedMinor;
    // What is left of the profit is what should have been taxed.
    const forgottenMinor = isUnsure ? usedMinor : (of.baseMinor ?? 0) - profit;
    if (of.baseMinor && of.resultMinor > 0 && !(isUnsure && of.tellsCosts))
      forgotten.push({ of, forgottenMinor, isUnsure });
  }
  return {
    all: losses,
    perhapsMinor,
    left: usableIn(year).filter(({ leftMinor }) => leftMinor > 0),
    expired: losses.filter(({ of, leftMinor }) => leftMinor > 0 && of.year < year - YEARS_OF_LOSS),
    forgotten: forgotten.filter(
      ({ of, forgottenMinor }) => forgottenMinor > ROUNDED_MINOR && of.year >= year - YEARS_OF_LOSS,
    ),
  };
}

/** The years since the oldest loss that is left of which no result is known: a profit would have used it up. */
export function untoldYears(
  results: readonly YearResult[],
  left: readonly { of: YearResult }[],
  year: number,
): number[] {
  const known = new Set(results.map((result) => result.year));
  const first = Math.min(year, ...left.map(({ of }) => of.year));
  return Array.from({ length: year - first }, (_, index) => first + index).filter((one) => !known.has(one));
}
