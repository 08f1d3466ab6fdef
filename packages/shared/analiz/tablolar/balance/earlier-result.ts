import { Decimal, moneyEquals, toMoney, ZERO } from '../../../money/decimal.ts';
import { formatTRY } from '../../../text/display.ts';
import { INCOME_BALANCE_TOLERANCE } from '../income/consistency.ts';
import type { IncomeStatement } from '../income/income-statement.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { accountSum, creditNetOf, hasTurnovers, linesUnder, sumOf } from '../lines/sums.ts';
import type { BalanceSheet, StatementWarning } from './balance-sheet.ts';
import { holdsClosedResult } from './result-moved.ts';

export const EARLIER_RESULT_WARNING = 'ONCEKI_YILIN_SONUCU';
const RESULT = ['590', '591'];
const EARLIER_RESULTS = ['57', '58'];
/** Wherever a result may go from there, but to the owners. */
const OTHER_EQUITY = ['50', '52', '54', ...EARLIER_RESULTS];
const CASH = '10';
const OPEN_RESULT = ['6', '7'];
const MONTHS_OF_QUARTER = 3;
const CLOSING = '690';
const PASSED_ON = '692';
const TAX = '691';
const INCOME = ['60', '64', '67'];
const COSTS = ['61', '62', '63', '65', '66', '68'];
/** Each account of a period's costs, and that of the income statement on which it is reflected. */
const REFLECTED_ON = [
  ['750', '630'],
  ['760', '631'],
  ['770', '632'],
  ['780', '66'],
] as const;

type Balances = readonly Omit<ParsedMizanLine, 'rowNo' | 'accountName'>[];

const turnoverOn = (lines: Balances, accounts: readonly string[], side: 'debitTotal' | 'creditTotal') =>
  sumOf(linesUnder(lines, accounts), (line) => line[side] ?? ZERO);

/** What closed accounts have spent, also where 690 took it straight from class 7. */
function spentBy(lines: Balances): Decimal {
  const straight = REFLECTED_ON.filter(([, own]) => turnoverOn(lines, [own], 'debitTotal').isZero());
  return turnoverOn(lines, [...COSTS, ...straight.map(([cost]) => cost)], 'debitTotal');
}

/** What closed accounts have earned less what they have spent, before tax; wrong by what was corrected there. */
const earnedBy = (lines: Balances): Decimal => turnoverOn(lines, INCOME, 'creditTotal').minus(spentBy(lines));

/** What was put on 590 or 591 and taken off again. */
const resultTaken = (lines: Balances): Decimal =>
  sumOf(linesUnder(lines, RESULT), ({ debitTotal = ZERO, creditTotal = ZERO }) =>
    Decimal.min(debitTotal, creditTotal),
  );

const isAlike = (one: Decimal, other: Decimal) => moneyEquals(one, other, INCOME_BALANCE_TOLERANCE.value);

/**
 * What 590 or 591 still holds of earlier years once a year is closed: all beyond what 692 has passed on to them. Without
 * 692, all beside an account with just what was earned, or a loss beside the profit of a year with tax. Zero where nothing
 * proves it.
 */
export function earlierResultOn(lines: Balances): Decimal {
  const passedOn = turnoverOn(lines, [PASSED_ON], 'debitTotal');
  const tax = turnoverOn(lines, [TAX], 'creditTotal');
  const balances = linesUnder(lines, RESULT)
    .map(creditNetOf)
    .filter((amount) => !amount.isZero());
  const all = sumOf(balances, (amount) => amount);
  const profit = earnedBy(lines);
  if (passedOn.isZero()) {
    const own = balances.find((amount) => [profit, profit.minus(tax)].some((one) => isAlike(one, amount)));
    if (own && !profit.isZero()) return toMoney(all.minus(own));
    // 690 took just what was earned, at once or income and costs apart: nothing was corrected on the accounts that it closed.
    const [income, costs] = [turnoverOn(lines, INCOME, 'creditTotal'), spentBy(lines)];
    const tookAll = [profit.abs(), Decimal.max(income, costs)].some((one) =>
      (['debitTotal', 'creditTotal'] as const).every((side) =>
        isAlike(turnoverOn(lines, [CLOSING], side), one),
      ),
    );
    // What was taken off the result may be the year's own tax, unless that went to 691.
    const isOwnKept = resultTaken(lines).isZero() || !turnoverOn(lines, [TAX], 'debitTotal').isZero();
    if (!profit.isZero() && tookAll && isOwnKept) return toMoney(all.minus(profit.minus(tax)));
    const losses = balances.filter((amount) => amount.isNegative());
    return tax.isZero() || losses.length === balances.length ? ZERO : sumOf(losses, (amount) => amount);
  }
  if (!passedOn.equals(turnoverOn(lines, [PASSED_ON], 'creditTotal'))) return ZERO;
  // An account of its own holds the year's result.
  const afterTax = passedOn.minus(tax);
  const own = balances.find((amount) =>
    [passedOn, passedOn.neg(), afterTax].some((one) => one.equals(amount)),
  );
  if (own) return toMoney(all.minus(own));
  const isMixed = balances.some((amount) => amount.isNegative() !== all.isNegative());
  if (isMixed || all.abs().lte(passedOn)) return ZERO;
  // Some pass the whole profit on to 692 and take the tax off there: just what was earned and spent proves it.
  const earlier = toMoney(all.abs().minus(isAlike(profit, passedOn) ? afterTax : passedOn));
  return all.isNegative() ? earlier.neg() : earlier;
}

/**
 * What the year before left there and nobody has taken off since, or what is left of it once its tax was. An opening may have
 * moved it already: what was earned has to leave just as much of the balance.
 */
function earlierResultSince(lines: Balances, openingLines: Balances): Decimal {
  const left = sumOf(linesUnder(openingLines, RESULT), creditNetOf);
  const earned = earnedBy(lines);
  if (left.isZero() || earned.isZero()) return ZERO;
  const beyond = sumOf(linesUnder(lines, RESULT), creditNetOf).minus(earned);
  const tax = turnoverOn(lines, [TAX], 'creditTotal');
  const taken = resultTaken(lines);
  const rest = left.isNegative() ? left.plus(taken) : left.minus(taken);
  const kept = [left, rest].find((one) => isAlike(beyond, one) || isAlike(beyond.plus(tax), one));
  return toMoney(kept ?? ZERO);
}

const creditOn = (lines: Balances, accounts: readonly string[]) =>
  sumOf(linesUnder(lines, accounts), creditNetOf);

const isOtherEquitySame = (lines: Balances, openingLines: Balances): boolean =>
  OTHER_EQUITY.every((group) => creditOn(lines, [group]).equals(creditOn(openingLines, [group])));

/** Books that only took over the balances of the year before: not even its cash has moved. */
function isJustOpened(lines: Balances, openingLines: Balances): boolean {
  const [now, before] = [lines, openingLines].map((some) => creditOn(some, [CASH]));
  return now !== undefined && !now.isZero() && before?.equals(now) === true;
}

/**
 * The same where the accounts of the income statement aren't printed: neither that account nor the other equity has moved by
 * it. The year before may have been closed only after its own trial balance was printed.
 */
function earlierResultKept(lines: Balances, openingLines: Balances): Decimal {
  if (!isOtherEquitySame(lines, openingLines)) return ZERO;
  const now = creditOn(lines, RESULT);
  if (isJustOpened(lines, openingLines)) return toMoney(now);
  const left = creditOn(openingLines, [...RESULT, ...OPEN_RESULT]);
  if (left.isZero()) return ZERO;
  if (hasTurnovers(lines)) {
    const taken = left.isNegative()
      ? turnoverOn(lines, ['591'], 'creditTotal')
      : turnoverOn(lines, ['590'], 'debitTotal');
    const isTaxed = now.gt(0) && now.lt(left) && !creditOn(openingLines, OPEN_RESULT).isZero();
    return taken.isZero() ? toMoney(isTaxed ? now : left) : ZERO;
  }
  // A profit may have gone to the owners; a loss can't.
  return left.isNegative() && creditOn(lines, ['591']).lte(left) ? toMoney(left) : ZERO;
}

/** A profit and a loss don't come of one year: the account that held last year's result holds what is left of it. */
function earlierResultApart(lines: Balances, openingLines: Balances): Decimal {
  const now = RESULT.map((account) => creditOn(lines, [account]));
  const before = RESULT.filter((account) => !creditOn(openingLines, [account]).isZero());
  return before.length === 1 && now.every((amount) => !amount.isZero())
    ? toMoney(creditOn(lines, before))
    : ZERO;
}

/** What closed books still hold of the year before, by the balances with which they opened. */
export function earlierResultBeside(lines: Balances, openingLines: Balances): Decimal {
  const apart = earlierResultApart(lines, openingLines);
  if (!apart.isZero()) return apart;
  return earnedBy(lines).isZero()
    ? earlierResultKept(lines, openingLines)
    : earlierResultSince(lines, openingLines);
}

/**
 * What closed accounts have earned before tax, where the result tells otherwise and less than that was taken off 590 or 591, as
 * last year's tax is: last year's result may be there still, or something was corrected.
 */
export function earnedOtherwise(lines: Balances, profitBeforeTax: Decimal): Decimal | null {
  const earned = earnedBy(lines);
  const beyond = profitBeforeTax.minus(earned).abs();
  return earned.isZero() || isAlike(earned, profitBeforeTax) || resultTaken(lines).gte(beyond)
    ? null
    : toMoney(earned);
}

/**
 * Of closed books beside which nothing tells what 590 or 591 held a year before, unless their own accounts prove that all of
 * it is the period's.
 */
export function earlierResultDoubt(lines: Balances, openingLines: Balances): string | null {
  const result = creditOn(lines, RESULT);
  if (result.isZero() || openingLines.length || !earlierResultOn(lines).isZero()) return null;
  const earned = earnedBy(lines);
  const tax = turnoverOn(lines, [TAX], 'debitTotal');
  const passedOn = turnoverOn(lines, [PASSED_ON], 'debitTotal');
  const own = [earned, passedOn, passedOn.neg()].flatMap((one) =>
    one.isZero() ? [] : [one, one.minus(tax)],
  );
  if (own.some((one) => isAlike(one, result))) return null;
  const told = earned.isZero()
    ? ''
    : ` Gelir ve gider hesaplarının hareketleri vergiden önce ${formatTRY(earned)} gösteriyor.`;
  return `Dönem net sonucu 590/591 bakiyesidir; önceki yılların sonucu 570/580’e aktarılmadıysa onu da içerir.${told}`;
}

/** What a return prints beside its balance sheet. */
export interface PrintedResult {
  income: IncomeStatement;
  openingLines: readonly ParsedMizanLine[];
  /** The year has neither earned nor spent anything yet: all of the result is an earlier one. */
  isUnearned?: boolean;
}

/**
 * Whether a year's first months have neither earned nor spent anything. A list of balances alone doesn't show what was closed, as
 * some do at the end of a quarter.
 */
export function isUnearnedSince(lines: Balances, months: number): boolean {
  const hasMoved = ({ debitTotal, creditTotal }: Balances[number]) =>
    Boolean(debitTotal?.gt(0) || creditTotal?.gt(0));
  const ofResult = linesUnder(lines, OPEN_RESULT);
  return (
    (months % MONTHS_OF_QUARTER !== 0 || lines.some(hasMoved)) &&
    !ofResult.some((line) => hasMoved(line) || !creditNetOf(line).isZero())
  );
}

/** The same of statements: all beyond the printed profit is just what stood there a year before. */
function earlierResultPrinted(
  lines: readonly ParsedMizanLine[],
  { income, openingLines }: PrintedResult,
): Decimal {
  const [now, before] = [lines, openingLines].map((some) => accountSum(some, RESULT, 'alacak'));
  if (!income.available || !now || !before || before.isZero()) return ZERO;
  const left = now.minus(income.netProfit);
  return moneyEquals(left, before, INCOME_BALANCE_TOLERANCE.value) ? left : ZERO;
}

export function provenEarlierResult(lines: readonly ParsedMizanLine[], printed?: PrintedResult): Decimal {
  if (printed?.isUnearned) return toMoney(creditOn(lines, RESULT));
  const passedOn = earlierResultOn(lines);
  if (!passedOn.isZero() || !printed) return passedOn;
  return printed.income.available
    ? earlierResultPrinted(lines, printed)
    : earlierResultBeside(lines, printed.openingLines);
}

/**
 * Closed books hold one result. Where last year's never left 590 or 591, it counts as the period's own: neither that
 * account nor those of earlier results have moved by it.
 */
export function earlierResultWarning(
  sheet: BalanceSheet,
  lines: readonly ParsedMizanLine[],
  printed: PrintedResult,
): StatementWarning[] {
  if (!holdsClosedResult(sheet, lines)) return [];
  const { openingLines } = printed;
  const left = provenEarlierResult(lines, printed);
  if (!left.isZero())
    return [
      {
        code: EARLIER_RESULT_WARNING,
        message: `590/591 hesabında önceki yılların ${formatTRY(left)} sonucu duruyor; dönemin net sonucuna katılmadı. Bu tutarı 570 veya 580 hesabına aktarın.`,
      },
    ];
  const [now, before] = [lines, openingLines].map((some) => accountSum(some, RESULT, 'alacak'));
  if (now && RESULT.every((account) => !accountSum(lines, [account], 'alacak').isZero()))
    return [
      {
        code: EARLIER_RESULT_WARNING,
        message: `590 ve 591 hesaplarının ikisi de bakiye veriyor: biri önceki yılların sonucudur, dönem sonucu olarak görünen ${formatTRY(now)} ise ikisinin farkıdır. Önceki yılların sonucunu 570 veya 580 hesabına aktarıp mizanı yeniden yükleyin.`,
      },
    ];
  if (!now || !before || now.isZero() || before.isZero()) return [];
  if (!hasTurnovers(lines))
    return before.gt(0) && now.gte(before) && isOtherEquitySame(lines, openingLines)
      ? [
          {
            code: EARLIER_RESULT_WARNING,
            message: `Özkaynağın öteki hesapları önceki yıldan beri değişmemiş: önceki yılın ${formatTRY(before)} sonucu dağıtılmadıysa 590 hesabında duruyor, dönem sonucu olarak görünen ${formatTRY(now)} onu da içerir. Öyleyse 570 hesabına aktarıp mizanı yeniden yükleyin.`,
          },
        ]
      : [];
  const [carried, earlier] = [lines, openingLines].map((some) => accountSum(some, EARLIER_RESULTS, 'alacak'));
  const taken = sumOf(linesUnder(lines, RESULT), ({ debitTotal = ZERO, creditTotal = ZERO }) =>
    before.isNegative() ? creditTotal : debitTotal,
  );
  if (taken.gte(before.abs()) || !carried || !earlier || !moneyEquals(carried, earlier)) return [];
  return [
    {
      code: EARLIER_RESULT_WARNING,
      message: `590/591 hesabında önceki yılın ${formatTRY(before)} sonucu duruyor; dönem sonucu olarak görünen ${formatTRY(now)} onu da içerir. Önceki yılın sonucunu 570 veya 580 hesabına aktarıp mizanı yeniden yükleyin.`,
    },
  ];
}
