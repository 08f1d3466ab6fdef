/*
 * Finds the class 7 accounts that still have a balance and groups them by the part of the income
 * statement that should take them. The account prefix decides; whatever matches no target falls to
 * 'DIGER'. Each group carries a positive amount for notes and sums, and negative sources ready to
 * be added to a statement row.
 */
import { toMoney } from '../../../money/decimal.ts';
import { defined } from '../../../money/defined.ts';
import { rangeLabel } from '../../accounts/account-code.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { creditNetOf, debitNetOf, isUnder, linesUnder, sumOf } from '../lines/sums.ts';
import { TEKDUZEN_VALID_FROM } from '../templates/basis.ts';
import type { UnreflectedAllocation, UnreflectedTarget } from './income-statement.ts';

interface CostTarget {
  target: Exclude<UnreflectedTarget, 'DIGER'>;
  prefixes: readonly string[];
  accountsLabel: string;
}

/** Where the cost accounts of option 7/A go at the end of the period. Those of 7/B tell a kind, not a purpose. */
export const UNREFLECTED_COST_TARGETS = defined<readonly CostTarget[]>(
  [
    { target: 'SMM', prefixes: ['71', '72', '73', '74'], accountsLabel: '710–742 üretim ve hizmet maliyeti' },
    { target: 'FAAL_GID', prefixes: ['75', '76', '77'], accountsLabel: '750–772 faaliyet gideri' },
    { target: 'FIN_GIDER', prefixes: ['78'], accountsLabel: '780–782 finansman gideri' },
  ],
  '1 Sıra No.lu MSUGT, Tekdüzen Hesap Planı 7/A seçeneği: 71–74 üretim ve hizmet maliyetine, 75–77 faaliyet giderlerine (630–632), 78 finansman giderlerine (660–661) yansıtılır.',
  TEKDUZEN_VALID_FROM,
);

/**
 * Fixes the order of the result, whatever the order of the trial balance.
 */
const TARGETS: readonly UnreflectedTarget[] = ['SMM', 'FAAL_GID', 'FIN_GIDER', 'DIGER'];

const targetOf = (accountCode: string) =>
  UNREFLECTED_COST_TARGETS.value.find(({ prefixes }) => isUnder(accountCode, prefixes));

/** Cost accounts that are still open, by the line of the income statement to which they belong. */
export function allocateUnreflected(lines: readonly ParsedMizanLine[]): UnreflectedAllocation[] {
  const open = linesUnder(lines, ['7']).filter((line) => !debitNetOf(line).isZero());
  // Kinds of cost such as 791 match no prefix and end up here as 'DIGER'.
  const byTarget = Map.groupBy(open, ({ accountCode }) => targetOf(accountCode)?.target ?? 'DIGER');
  return TARGETS.flatMap((target) => {
    const own = byTarget.get(target) ?? [];
    const amount = toMoney(sumOf(own, debitNetOf));
    // Accounts of one group offset each other: 770 with 5 and 771 with −5 cancel. A group that
    // nets to zero counts as carried over and is dropped with its accounts.
    if (amount.isZero()) return [];
    const accounts = own.map(({ accountCode }) => accountCode.trim());
    return [
      {
        target,
        amount,
        accounts,
        accountsLabel: targetOf(accounts[0] ?? '')?.accountsLabel ?? rangeLabel(accounts),
        sources: own.map((line) => ({ lineRef: line, amount: toMoney(creditNetOf(line)) })),
      },
    ];
  });
}
