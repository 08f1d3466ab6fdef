// A term deposit stands until its end: what is put there and what comes back passes the bank's other accounts.
import { compareKeys } from '../../dates/compare-keys.ts';
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import { movesDeposit } from '../ekstre/deposit.ts';
import { mostInterestOf } from '../ekstre/repayment.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { BALANCE_MAX_AGE_DAYS } from '../thresholds.ts';
import { lastDayOf, SAVINGS } from './held-money.ts';
import type { StatementDays } from './told-by-statements.ts';

const LONGEST_STANDING_DAYS = defined(
  92,
  'Vadeli hesapların çoğu üç ay içinde döner ya da faizi eklenerek yenilenir.',
  '2026-01-01',
);

interface Shown extends StatementDays {
  openingMinor: number | null;
  closingMinor: number | null;
}

interface Moved {
  bankAccountId: string;
  txDate: string;
  amountMinor: number;
  description: string;
}

const endOf = ({ closingDate, periodEnd }: StatementDays) => closingDate ?? periodEnd ?? '';

/** A balance that was entered shows no movements, but that there were none if it is still that of the last statement. */
const asShown = ({ companyId, bankAccountId, balanceDate, totalMinor }: EngineBalance): Shown => ({
  companyId,
  bankAccountId: bankAccountId ?? '',
  periodStart: balanceDate,
  periodEnd: balanceDate,
  closingDate: null,
  openingMinor: Number(totalMinor),
  closingMinor: Number(totalMinor),
});

/** The last day until which an account's statements show all of its movements since the day. */
function shownUntil(shown: readonly Shown[], since: string): string {
  let last: Shown | undefined;
  const inOrder = shown.toSorted((a, b) => compareKeys(a.periodStart ?? '', b.periodStart ?? ''));
  for (const next of inOrder) {
    const start = next.periodStart ?? '';
    if (last && endOf(next) <= endOf(last)) continue;
    const goesOn =
      start <= addDays(since, BALANCE_MAX_AGE_DAYS.value) ||
      (last && (start <= endOf(last) || (last.closingMinor ?? NaN) === next.openingMinor));
    if (!goesOn) break;
    last = next;
  }
  return last ? endOf(last) : since;
}

/** The deposits whose balance is older than a forecast may use, but that may stand as they stood. */
export const oldDeposits = (balances: readonly EngineBalance[], asOf: string): EngineBalance[] =>
  balances.filter((row) => {
    const days = daysBetween(lastDayOf(row), asOf) ?? 0;
    return (
      row.accountType === 'vadeli' &&
      days > BALANCE_MAX_AGE_DAYS.value &&
      days <= LONGEST_STANDING_DAYS.value &&
      !balances.some((one) => one.bankAccountId === row.bankAccountId && one.balanceDate > row.balanceDate)
    );
  });

/** Until when a deposit surely stood, by the statements of all other accounts that the company has at its bank. */
export function stoodUntil(
  deposit: EngineBalance,
  balances: readonly EngineBalance[],
  statements: readonly Shown[],
  movements: readonly Moved[],
): string | undefined {
  const { companyId, bankId, currency, balanceDate, totalMinor } = deposit;
  const others = balances.filter(
    (row) =>
      row.companyId === companyId &&
      row.bankId === bankId &&
      row.currency === currency &&
      !SAVINGS.has(row.accountType) &&
      row.closedFrom === null,
  );
  const ids = new Set(others.map(({ bankAccountId }) => bankAccountId));
  const [until] = [...ids]
    .map((id) =>
      shownUntil(
        [...statements, ...others.filter((row) => row.source === 'manuel').map(asShown)].filter(
          ({ bankAccountId }) => bankAccountId === id,
        ),
        balanceDate,
      ),
    )
    .sort();
  const mayMoveIt = ({ txDate, amountMinor, description }: Moved) => {
    const share = amountMinor / Number(totalMinor) - 1;
    return movesDeposit(description) || (share >= 0 && share <= mostInterestOf(balanceDate, txDate));
  };
  const hasMoved = movements.some(
    (line) => ids.has(line.bankAccountId) && line.txDate > balanceDate && mayMoveIt(line),
  );
  return hasMoved ? undefined : until;
}
