/*
 * Works out the finance expense of a period from the trial balance, together with the accounts
 * that prove it. The cost method is detected or given, and it decides whether the balance still
 * open on the finance cost accounts is added to group 66. The same choice drives the label, the
 * note and the source references, so they must change together.
 */
import { type Decimal, toMoney } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import type { SourceRef } from '../../../money/source-ref.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { mizanRef } from '../lines/source-refs.ts';
import { accountSum, debitNetOf, linesUnder } from '../lines/sums.ts';

/** 7/A keeps costs by purpose and carries them to class 6; 7/B keeps them by kind. */
export type CostMethod = '7A' | '7B';

const GROUP_66 = ['660', '661'];
/** The finance cost account and its transfer account. */
const ACCOUNTS_7A = ['780', '781'];
const PREFIX_7B = ['79'];

const withBalance = (lines: readonly ParsedMizanLine[], prefixes: readonly string[]) =>
  linesUnder(lines, prefixes).filter((line) => !debitNetOf(line).isZero());

/**
 * An open 780 or 781 decides for 7/A even when 79 accounts are open too. With neither in use the
 * answer is 7/A as well, which then adds nothing.
 */
export function detectMethod(lines: readonly ParsedMizanLine[]): CostMethod {
  if (withBalance(lines, ACCOUNTS_7A).length) return '7A';
  return withBalance(lines, PREFIX_7B).length ? '7B' : '7A';
}

export interface FinanceExpense {
  value: Decimal;
  method: CostMethod;
  methodLabel: string;
  group66: Decimal;
  unreflected7A: Decimal;
  figure: Figure;
  sources: readonly SourceRef[];
}

export function finansmanGideri(
  lines: readonly ParsedMizanLine[],
  { yontem = 'otomatik' }: { yontem?: CostMethod | 'otomatik' } = {},
): FinanceExpense {
  const method = yontem === 'otomatik' ? detectMethod(lines) : yontem;
  // Under 7/B nothing joins group 66.
  const added = method === '7A' ? ACCOUNTS_7A : [];
  const group66 = accountSum(lines, GROUP_66, 'borc');
  // The transfer account offsets the cost account, so no cost counts twice: 660 at 60, 780 at 100
  // and 781 at 60 in credit leave 40 open, and the total is 100.
  const unreflected7A = accountSum(lines, added, 'borc');
  const value = toMoney(group66.plus(unreflected7A));
  // Depends on open lines, not on their sum: 780 and 781 that cancel out still get the longer
  // label.
  const methodLabel = methodLabelOf(method, withBalance(lines, added).length > 0);
  const sources = withBalance(lines, [...GROUP_66, ...added]).map((line) =>
    mizanRef(line, toMoney(debitNetOf(line))),
  );
  const note = unreflected7A.isZero()
    ? `Finansman gideri = ${methodLabel}.`
    : `Finansman gideri = ${methodLabel}; 780 hesabında 66 grubuna henüz yansıtılmamış tutar da dahildir.`;
  return {
    value,
    method,
    methodLabel,
    group66,
    unreflected7A,
    figure: figure(value, sources, { unit: 'para', note }),
    sources,
  };
}

function methodLabelOf(method: CostMethod, uses7A: boolean): string {
  if (method === '7B') return '660 + 661 (7/B: gider çeşitleri 79x ile izlenir, 797 eklenmez)';
  return uses7A ? '660 + 661 + (780 − 781) (7/A: yansıtılan tutar bir kez sayılır)' : '660 + 661';
}
