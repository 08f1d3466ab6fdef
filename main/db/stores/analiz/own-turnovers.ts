// For which days a trial balance tells turnovers: a printed one may add up income since the year began, but not those.
import { beginWithBalances } from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../connection.ts';
import { knownUntilWritten } from '../known-until-written.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from '../sirket/periods.ts';
import { heldPeriod } from './held-period.ts';
import { firstCounterparties, hasMovementTotals } from './trial-balance-lines.ts';
import { linesWithMovements } from './trial-balance-steps.ts';
import { mainAccountLines } from './trial-balance-sums.ts';
import { guncelMizan, type TrialBalanceRow } from './trial-balances.ts';

/**
 * The period that ends the day before this one starts, with its trial balance. Periods of one year are cumulative, so
 * the first quarter doesn't precede the half year.
 */
export function periodBefore(
  db: Db,
  { companyId, startDate }: Pick<FiscalPeriodRow, 'companyId' | 'startDate'>,
): { period: FiscalPeriodRow; mizan: TrialBalanceRow } | undefined {
  const dayBefore = addDays(startDate, -1);
  return listFiscalPeriods(db, companyId)
    .filter(({ endDate }) => endDate === dayBefore)
    .flatMap((period) => {
      const mizan = guncelMizan(db, companyId, period.id);
      return mizan ? { period, mizan } : [];
    })[0];
}

/** A printed trial balance that adds up income since the year began, perhaps in its turnovers, too. */
const addsUp = ({ sourceInfoJson }: Pick<TrialBalanceRow, 'sourceInfoJson'>): boolean => {
  const source = parseWireJson<SourceInfo>(sourceInfoJson);
  return Boolean(source?.since && !source.hasOwnTurnovers);
};

const knownStyles = knownUntilWritten<boolean>();

/** Whether the turnovers that a company prints within a year begin with balances: one of them proves it for all. */
function printsBalancesFirst(db: Db, period: FiscalPeriodRow): boolean {
  const { companyId } = period;
  const years = companyYears(db, companyId);
  const { startDate } = years.fiscalYearOf(period);
  const known = knownStyles(db);
  const key = `${companyId}|${startDate}`;
  const told = known.get(key);
  if (told !== undefined) return told;
  const printed = listFiscalPeriods(db, companyId)
    .filter((one) => years.fiscalYearOf(one).startDate === startDate)
    .flatMap((one) => {
      const mizan = guncelMizan(db, companyId, one.id);
      if (!mizan || !hasMovementTotals(db, mizan)) return [];
      // A small company's main accounts may all have moved more than the month before; its customers haven't.
      const lines = [
        ...mainAccountLines(db, mizan.id, { sidesApart: false }),
        ...linesWithMovements(firstCounterparties(db, mizan.id)),
      ];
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

/** The trial balance with whose balances the turnovers of a printed one begin. */
export function turnoversGoOnFrom(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'periodId' | 'sourceInfoJson'>,
): TrialBalanceRow | undefined {
  const period = addsUp(mizan) ? getFiscalPeriod(db, mizan.periodId) : undefined;
  const before = period && periodBefore(db, period)?.mizan;
  return before && printsBalancesFirst(db, period) ? before : undefined;
}

/**
 * Income adds up since the year began, and no earlier trial balance tells whether all turnovers do: books that were begun
 * within the year with the former ones' balances hold the VAT of their own months alone.
 */
export function mayBeginWithBalances(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'periodId' | 'sourceInfoJson'>,
): boolean {
  const period = addsUp(mizan) ? getFiscalPeriod(db, mizan.periodId) : undefined;
  return period !== undefined && !periodBefore(db, period);
}

/** The same of each later month of such books: the sales add up since a day from which no trial balance is here. */
export function beganAmidYear(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'companyId' | 'sourceInfoJson'>,
): boolean {
  const since = addsUp(mizan) && heldPeriod(db, mizan.id).startDate;
  return (
    since !== false &&
    !listFiscalPeriods(db, mizan.companyId).some(
      ({ id, startDate }) => startDate === since && guncelMizan(db, mizan.companyId, id),
    )
  );
}

/** Its turnovers begin amid the days that its balances add up, and nothing tells when. */
export function lacksFirstTurnovers({ sourceInfoJson }: Pick<TrialBalanceRow, 'sourceInfoJson'>): boolean {
  const source = parseWireJson<SourceInfo>(sourceInfoJson);
  return Boolean(source?.hasOwnTurnovers && !source.since && !source.turnoversSince);
}

/** The first day of the turnovers. */
export function turnoversBeginOn(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'periodId' | 'sourceInfoJson'>,
): string {
  const source = parseWireJson<SourceInfo>(mizan.sourceInfoJson);
  if (source?.turnoversSince) return source.turnoversSince;
  const isOwn = source?.hasOwnTurnovers || turnoversGoOnFrom(db, mizan);
  return ((isOwn && getFiscalPeriod(db, mizan.periodId)) || heldPeriod(db, mizan.id)).startDate;
}
