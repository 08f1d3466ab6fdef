import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import {
  holdsTurnoversAlone,
  mayHoldTurnoversAlone,
  withOpening,
  withoutEarlierIncome,
} from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import { ESTIMATE_ACCOUNTS, TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { isWithheldVat } from '#shared/vergi/kdv/carried.ts';
import { namedByVouchers, vatNettedWith } from '../../../beyanname/records/netted-with.ts';
import type { Db } from '../../../db/connection.ts';
import { periodBefore, turnoversGoOnFrom } from '../../../db/stores/analiz/own-turnovers.ts';
import {
  hasMovementTotals,
  linesOfAccounts,
  mizanIcerikIzi,
} from '../../../db/stores/analiz/trial-balance-lines.ts';
import { linesWithMovements } from '../../../db/stores/analiz/trial-balance-steps.ts';
import { guncelMizan, type TrialBalanceRow } from '../../../db/stores/analiz/trial-balances.ts';
import { heldBooks, journalOpening } from '../../../db/stores/belge/journal-opening.ts';
import { reflectedCosts } from '../../../db/stores/belge/reflected-costs.ts';
import { takenBack, taxesTakenOver, withheldTakenBack } from '../../../db/stores/belge/taken-back.ts';
import type { PeriodBooks } from '../node.ts';

export const MIZAN_GEREKIR = 'dönemin mizanını Veri > Belge yükle ile yükleyin.';

export const currentMizan = ({ db, company, period }: PeriodBooks): TrialBalanceRow | undefined =>
  guncelMizan(db, company.id, period.id);

/** Of its content, not of its version: that also rises when it is analysed. */
export const mizanIzi = (
  db: Db,
  {
    id,
    totalDebitMinor,
    totalCreditMinor,
  }: Pick<TrialBalanceRow, 'id' | 'totalDebitMinor' | 'totalCreditMinor'>,
): string => [id, mizanIcerikIzi(db, id), totalDebitMinor, totalCreditMinor].join(':');

/**
 * The lines that estimates read. A trial balance of balances alone has unknown movements, not none; with what a
 * program's books opened is no movement, nor is what they took back, moved to another sub-account or took over.
 */
export function mizanLines(db: Db, mizan: TrialBalanceRow): ParsedMizanLine[] {
  const printed = linesWithMovements(linesOfAccounts(db, mizan.id, ESTIMATE_ACCOUNTS));
  const lines = namedByVouchers(db, mizan, printed);
  if (!hasMovementTotals(db, mizan)) return lines.map(({ debitTotal: _, creditTotal: __, ...line }) => line);
  const journalId = heldBooks(mizan)?.journalId;
  const noMovements = [
    ...(journalOpening(db, mizan) ?? []),
    ...takenBack(db, journalId, vatNettedWith(db, mizan)),
    ...withheldTakenBack(db, journalId),
    ...taxesTakenOver(db, journalId),
  ];
  const without = Map.groupBy(noMovements, ({ accountCode }) => accountCode);
  const moved = lines.map((line) => ({
    ...line,
    debitTotal: line.debitTotal.minus(sumOf(without.get(postedCode(line)) ?? [], (own) => own.debitTotal)),
    creditTotal: line.creditTotal.minus(sumOf(without.get(postedCode(line)) ?? [], (own) => own.creditTotal)),
  }));
  const reflected = reflectedCosts(db, mizan);
  const [vat] = journalId ? linesUnder(moved, [TURET_HESAPLAR.value.hesaplananKdv]) : [];
  return moved.map((line) => {
    if (reflected && line.accountCode.startsWith('7'))
      return { ...line, creditTotal: minorToDecimal(reflected(line.accountCode)) };
    if (!vat || !isWithheldVat(line)) return line;
    const { accountCode, accountName } = vat;
    return { ...line, accountCode, accountName, debitTotal: ZERO, creditTotal: line.debitTotal.negated() };
  });
}

export interface PreviousClosing {
  label: string;
  lines: readonly ParsedMizanLine[];
  /** Of all the trial balances that tell it. */
  iz: string;
}

/**
 * With what the period before closed. Where its trial balance was printed without its opening, that is what the one
 * before closed with and what has moved since.
 */
export function oncekiKapanis(books: PeriodBooks): PreviousClosing | undefined {
  const previous = periodBefore(books.db, books.period);
  if (!previous) return undefined;
  const { period, mizan } = previous;
  const began = turnoversGoOnFrom(books.db, mizan);
  const printed = mizanLines(books.db, mizan);
  const own = {
    label: period.label || 'önceki dönem',
    lines: began ? withoutEarlierIncome(printed, mizanLines(books.db, began)) : printed,
    iz: mizanIzi(books.db, mizan),
  };
  // One with a capital may have raised it: whoever printed the month before without its opening goes on like that.
  const earlier = mayHoldTurnoversAlone(own.lines) ? undefined : periodBefore(books.db, period);
  const mayLackOpening = earlier
    ? mayHoldTurnoversAlone(mizanLines(books.db, earlier.mizan))
    : mayHoldTurnoversAlone(own.lines);
  if (!mayLackOpening) return own;
  const before = oncekiKapanis({ ...books, period });
  if (!before) return own;
  const iz = `${own.iz}+${before.iz}`;
  return holdsTurnoversAlone(own.lines, before.lines)
    ? { ...own, iz, lines: withOpening(own.lines, before.lines) }
    : { ...own, iz };
}
