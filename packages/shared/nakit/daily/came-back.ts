// Money that a bank sent back: a transfer to a wrong account, a cheque that wasn't honoured.
import { addDays } from '../../dates/iso-date.ts';
import { foldText } from '../../text/folding.ts';
import { STATEMENT_MAX_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';

/** A tax that is refunded was no transfer. */
const SAYS_SO = /^(?=.*\b(iade|iptal|karsiliksiz)).*\b(eft|havale|fast|swift|cek|senet|taksi[dt])/;

/** The movement by which money came back for good: its account shows the sum the other way soon after, and says so. */
export function returnOf(
  money: { companyId: string; bankAccountId: string | null; date: string; amountMinor: bigint },
  unexplained: readonly UnexplainedMovement[],
): UnexplainedMovement | undefined {
  const back = unexplained.find(
    ({ bankAccountId, txDate, amountMinor, standsAlone, text }) =>
      !standsAlone &&
      bankAccountId === money.bankAccountId &&
      BigInt(-amountMinor) === money.amountMinor &&
      txDate >= money.date &&
      txDate <= addDays(money.date, STATEMENT_MAX_TOLERANCE_DAYS.value) &&
      SAYS_SO.test(foldText(text)),
  );
  const isSentAnew =
    back &&
    unexplained.some(
      ({ companyId, currency, txDate, amountMinor }) =>
        companyId === money.companyId &&
        currency === back.currency &&
        BigInt(amountMinor) === money.amountMinor &&
        txDate >= back.txDate,
    );
  return isSentAnew ? undefined : back;
}
