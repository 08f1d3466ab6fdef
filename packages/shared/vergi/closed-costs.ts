import type { ParsedMizanLine } from '../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder } from '../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../money/decimal.ts';

export interface CostLine {
  code: string;
  /** Debit less credit. */
  net: Decimal;
  /** The turnovers, where the trial balance has them; by vouchers, a credit is only what emptied the account. */
  debit?: Decimal | undefined;
  credit?: Decimal | undefined;
}

/** Who hasn't sold yet, or rests for a season, declares a loss. Closed books still have their income accounts. */
export function costsWithoutIncome(lines: readonly Pick<CostLine, 'code' | 'net'>[]): Decimal | null {
  if (lines.some(({ code }) => code.startsWith('6'))) return null;
  const costs = lines
    .filter(({ code }) => code.startsWith('7'))
    .reduce((sum, { net }) => sum.plus(net), ZERO);
  return costs.gt(0) ? costs.neg() : null;
}

export const costLineOf = (line: ParsedMizanLine): CostLine => ({
  code: line.accountCode.trim(),
  net: debitNetOf(line),
  debit: line.debitTotal,
  credit: line.creditTotal,
});

const GROUP = 2;
const RESULT = '690';
const CLOSING_GROUP = '69';

/** The account against which accounts of costs are emptied: each month, before a return or when the year ends. */
function emptiedAgainst(code: string): string | null {
  if (code.startsWith('6')) return RESULT;
  if (code.startsWith('79')) return '798';
  return code.startsWith('7') ? `${code.slice(0, GROUP)}1` : null;
}

/** "771 Genel Yönetim Giderleri Yansıtma Hesabı" */
export const reflectsCosts = (code: string): boolean =>
  code.startsWith('7') && code.startsWith(emptiedAgainst(code) ?? ' ');

const sumOf = (lines: readonly CostLine[], side: 'debit' | 'credit') =>
  lines.reduce((sum, line) => sum.plus(line[side] ?? ZERO), ZERO);

/** Of costs that one account took over from another, as 689 does from 770, none counts twice. */
const isElsewhere = (line: CostLine, lines: readonly CostLine[]) =>
  sumOf(
    lines.filter((other) => other.code !== line.code),
    'debit',
  ).gte(line.credit ?? ZERO);

/**
 * Some offices reflect each quarter's finance costs for its return and take them back: 781 was then debited with more than
 * emptied 780. Tells a line's share of what was credited so.
 */
function takenBackOn(lines: readonly CostLine[]): (line: CostLine) => Decimal {
  const under = (account: string) => lines.filter(({ code }) => code.startsWith(account));
  const takenBack = Decimal.max(sumOf(under('781'), 'debit').minus(sumOf(under('780'), 'credit')), ZERO);
  const credited = sumOf(under('66'), 'credit');
  return ({ code, credit = ZERO }) =>
    code.startsWith('66') && takenBack.lte(credited) && credit.gt(0)
      ? takenBack.times(credit).div(credited)
      : ZERO;
}

/** A profit may wait on 690 for the rest of the closing, beside its tax on 691. */
const isEmpty = ({ code, net }: CostLine): boolean => code.startsWith(CLOSING_GROUP) || net.isZero();

/**
 * Tells what accounts of costs held before they were emptied: their balance is gone by the time of the return that asks for
 * it. The accounts are some of those in the lines.
 */
export function costsBeforeClosing(
  lines: readonly CostLine[],
  accounts: readonly CostLine[],
): (line: CostLine) => Decimal {
  const groups = Map.groupBy(
    lines.filter(({ code }) => emptiedAgainst(code)),
    ({ code }) => emptiedAgainst(code),
  );
  /** What was credited on a group's accounts beside emptying them; null where they weren't emptied. */
  const otherwise = new Map(
    [...groups].map(([account, own]) => {
      const isAgainst = ({ code }: CostLine) => account !== null && code.startsWith(account);
      const emptied = sumOf(own.filter(isAgainst), 'debit');
      // Some offices leave the reflecting account out.
      if (emptied.isZero() || account === RESULT)
        return [account, emptied.gt(0) || own.every(isEmpty) ? ZERO : null];
      const credited = sumOf(own, 'credit').minus(sumOf(own.filter(isAgainst), 'credit'));
      return [account, Decimal.max(credited.minus(emptied), ZERO)];
    }),
  );
  const takenBack = takenBackOn(lines);
  return (line) => {
    const { code, net, credit = ZERO } = line;
    const moved = otherwise.get(emptiedAgainst(code));
    if (!moved || reflectsCosts(code)) return net;
    return credit.gt(0) && moved.gte(credit) && isElsewhere(line, accounts)
      ? net
      : net.plus(credit).minus(takenBack(line));
  };
}

/**
 * Tells what accounts of income have earned: once the year is closed their turnover tells it, with which a correction may be
 * counted.
 */
export function earnedBeforeClosing(lines: readonly CostLine[]): (line: CostLine) => Decimal {
  const isOpen = lines.some((line) => line.code.startsWith('6') && !isEmpty(line));
  return ({ net, credit = ZERO }) => (isOpen || !net.isZero() ? net.neg() : credit);
}

/** A trial balance whose accounts of income show what they earned also once the year is closed. */
export function withIncomeBeforeClosing(lines: readonly ParsedMizanLine[]): ParsedMizanLine[] {
  const earned = earnedBeforeClosing(lines.map(costLineOf));
  return lines.map((line) =>
    line.accountCode.startsWith('6')
      ? { ...line, debitBalance: ZERO, creditBalance: earned(costLineOf(line)) }
      : line,
  );
}

const COSTS_OF_STATEMENT = ['62', '63', '65', '66', '68'];

/** A trial balance whose income statement shows its costs also once the year is closed, as far as the turnovers tell them. */
export function withCostsBeforeClosing(lines: readonly ParsedMizanLine[]): ParsedMizanLine[] {
  const isCost = ({ accountCode }: ParsedMizanLine) => isUnder(accountCode, COSTS_OF_STATEMENT);
  const before = costsBeforeClosing(lines.map(costLineOf), lines.filter(isCost).map(costLineOf));
  return lines.map((line) =>
    isCost(line) ? { ...line, debitBalance: before(costLineOf(line)), creditBalance: ZERO } : line,
  );
}
