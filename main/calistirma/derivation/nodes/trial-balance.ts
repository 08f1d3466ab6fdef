import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import {
  beginWithBalances,
  holdsTurnoversAlone,
  mayHoldTurnoversAlone,
  withOpening,
} from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { ESTIMATE_ACCOUNTS } from '#shared/beyanname/estimates/accounts.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../../db/connection.ts';
import {
  hasMovementTotals,
  linesOfAccounts,
  mizanIcerikIzi,
} from '../../../db/stores/analiz/trial-balance-lines.ts';
import { linesWithMovements } from '../../../db/stores/analiz/trial-balance-steps.ts';
import { mainAccountLines } from '../../../db/stores/analiz/trial-balance-sums.ts';
import { guncelMizan, type TrialBalanceRow } from '../../../db/stores/analiz/trial-balances.ts';
import { heldBooks, journalOpening } from '../../../db/stores/belge/journal-opening.ts';
import { takenBack } from '../../../db/stores/belge/taken-back.ts';
import { knownUntilWritten } from '../../../db/stores/known-until-written.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../../db/stores/sirket/periods.ts';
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
 * program's books opened is no movement, nor is what they took back or moved to another sub-account.
 */
export function mizanLines(db: Db, mizan: TrialBalanceRow): ParsedMizanLine[] {
  const lines = linesWithMovements(linesOfAccounts(db, mizan.id, ESTIMATE_ACCOUNTS));
  if (!hasMovementTotals(db, mizan)) return lines.map(({ debitTotal: _, creditTotal: __, ...line }) => line);
  const noMovements = [...(journalOpening(db, mizan) ?? []), ...takenBack(db, heldBooks(mizan)?.journalId)];
  const without = Map.groupBy(noMovements, ({ accountCode }) => accountCode);
  return lines.map((line) => ({
    ...line,
    debitTotal: line.debitTotal.minus(sumOf(without.get(postedCode(line)) ?? [], (own) => own.debitTotal)),
    creditTotal: line.creditTotal.minus(sumOf(without.get(postedCode(line)) ?? [], (own) => own.creditTotal)),
  }));
}

/**
 * The period that ends the day before this one starts, with its trial balance. Periods of one year are cumulative, so
 * the first quarter doesn't precede the half year.
 */
function oncekiDonem(books: PeriodBooks): { period: FiscalPeriodRow; mizan: TrialBalanceRow } | undefined {
  const dayBefore = addDays(books.period.startDate, -1);
  return listFiscalPeriods(books.db, books.company.id)
    .filter(({ endDate }) => endDate === dayBefore)
    .flatMap((period) => {
      const mizan = currentMizan({ ...books, period });
      return mizan ? { period, mizan } : [];
    })[0];
}

/** A printed trial balance that adds up income since the year began, in its turnovers, too. */
const addsUp = (mizan: TrialBalanceRow): boolean => {
  const source = parseWireJson<SourceInfo>(mizan.sourceInfoJson);
  return Boolean(source?.since && !source.hasOwnTurnovers);
};

const knownStyles = knownUntilWritten<boolean>();

/** Whether the turnovers that a company prints within a year begin with balances: one of them proves it for all. */
function printsBalancesFirst({ db, company, period }: PeriodBooks): boolean {
  const years = companyYears(db, company.id);
  const { startDate } = years.fiscalYearOf(period);
  const known = knownStyles(db);
  const key = `${company.id}|${startDate}`;
  const told = known.get(key);
  if (told !== undefined) return told;
  const printed = listFiscalPeriods(db, company.id)
    .filter((one) => years.fiscalYearOf(one).startDate === startDate)
    .flatMap((one) => {
      const mizan = guncelMizan(db, company.id, one.id);
      if (!mizan || !hasMovementTotals(db, mizan)) return [];
      const lines = mainAccountLines(db, mizan.id, { sidesApart: false });
      return { ...one, lines, addsUp: addsUp(mizan) };
    });
  const proven = printed.some(
    (later) =>
      later.addsUp &&
      printed.some(
        (earlier) => earlier.endDate < later.startDate && beginWithBalances(later.lines, earlier.lines),
      ),
  );
  known.set(key, proven);
  return proven;
}

/** The trial balance with whose balances the turnovers of the period's printed one begin. */
export function turnoversGoOnFrom(books: PeriodBooks, mizan: TrialBalanceRow): TrialBalanceRow | undefined {
  const before = addsUp(mizan) ? oncekiDonem(books)?.mizan : undefined;
  return before && printsBalancesFirst(books) ? before : undefined;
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
  const previous = oncekiDonem(books);
  if (!previous) return undefined;
  const { period, mizan } = previous;
  const own = {
    label: period.label || 'önceki dönem',
    lines: mizanLines(books.db, mizan),
    iz: mizanIzi(books.db, mizan),
  };
  if (!mayHoldTurnoversAlone(own.lines)) return own;
  const before = oncekiKapanis({ ...books, period });
  if (!before) return own;
  const iz = `${own.iz}+${before.iz}`;
  return holdsTurnoversAlone(own.lines, before.lines)
    ? { ...own, iz, lines: withOpening(own.lines, before.lines) }
    : { ...own, iz };
}
