/*
 * Sets the net balances of two trial balances side by side and lists the accounts whose balance
 * isn't the same. Both lists are first added up by canonical code, then the codes that differ are
 * sorted and turned into rows. The work is done in generators, so a caller must run their steps to
 * get the result.
 */
import { z } from 'zod';
import { canonicalCode, compareCodes } from '../../analiz/accounts/account-code.ts';
import { forEachInSteps, type Steps, sortedInSteps } from '../../data/steps.ts';

export const syncDifferenceSchema = z.object({
  accountCode: z.string(),
  accountName: z.string(),
  /** Debit less credit; none where the trial balance lacks the account. */
  previousNetMinor: z.int().nullable(),
  currentNetMinor: z.int().nullable(),
  changeMinor: z.int(),
  status: z.enum(['yeni', 'kalkti', 'degisti']),
});
export type SyncDifference = z.output<typeof syncDifferenceSchema>;

interface BalanceLine {
  accountCode: string;
  accountName: string;
  debitBalanceMinor: number;
  creditBalanceMinor: number;
}

function* netsOf(lines: readonly BalanceLine[]) {
  const nets = new Map<string, { name: string; net: number }>();
  yield* forEachInSteps(lines, ({ accountCode, accountName, debitBalanceMinor, creditBalanceMinor }) => {
    const code = canonicalCode(accountCode);
    // Lines that share a canonical code add up under the first one's name; a code that comes out
    // empty is skipped.
    const { name = accountName, net = 0 } = nets.get(code) ?? {};
    if (code) nets.set(code, { name, net: net + debitBalanceMinor - creditBalanceMinor });
  });
  return nets;
}

/** The accounts that came, went or changed their balance. */
export function* diffSyncs(
  earlier: readonly BalanceLine[],
  later: readonly BalanceLine[],
): Steps<SyncDifference[]> {
  const before = yield* netsOf(earlier);
  const after = yield* netsOf(later);
  // A missing account has no net, which is not the same as 0: one that is new with a zero balance
  // still gets a row, as `yeni` with a change of 0.
  const changed = [...new Set([...before.keys(), ...after.keys()])].filter(
    (code) => before.get(code)?.net !== after.get(code)?.net,
  );
  return (yield* sortedInSteps(changed, compareCodes)).map((accountCode) => {
    const [previous, current] = [before.get(accountCode), after.get(accountCode)];
    return {
      accountCode,
      accountName: current?.name || previous?.name || accountCode,
      previousNetMinor: previous?.net ?? null,
      currentNetMinor: current?.net ?? null,
      changeMinor: (current?.net ?? 0) - (previous?.net ?? 0),
      status: previous ? (current ? 'degisti' : 'kalkti') : 'yeni',
    };
  });
}
