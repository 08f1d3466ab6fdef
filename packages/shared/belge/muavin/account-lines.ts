import { forEachInSteps, type Steps } from '../../data/steps.ts';
import type { LedgerLine } from './rows.ts';

/** Whose line it is: an account's, or that of one of the counterparties that share it. */
export const ownerOf = ({ accountCode, counterpartyCode }: LedgerLine): string =>
  `${accountCode} ${counterpartyCode}`;

export function* linesByOwner(lines: readonly LedgerLine[]): Steps<ReadonlyMap<string, LedgerLine[]>> {
  const owners = new Map<string, LedgerLine[]>();
  yield* forEachInSteps(lines, (line) => {
    const own = owners.get(ownerOf(line));
    if (own) own.push(line);
    else owners.set(ownerOf(line), [line]);
  });
  return owners;
}
