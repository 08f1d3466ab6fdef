// Whether an accounting program's books were corrected since a period was read: a longer or shorter period of the same
// year may have been read later, or the next year from a database that holds both. Uploads have `corrected-uploads.ts`.

import type { HeldBooks, MonthOfBooks } from '#shared/belge/taninma/outcome.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { hasCorrectedLine } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan, type TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { heldBooks } from '../../db/stores/belge/journal-opening.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { correctedUploadText } from './corrected-uploads.ts';

type Reading = HeldBooks & Required<Pick<HeldBooks, 'months' | 'readAt'>>;

const readingOf = (mizan: TrialBalanceRow | undefined): Reading | null => {
  const { months, readAt, ...held } = (mizan && heldBooks(mizan)) ?? {};
  return months && readAt ? ({ ...held, months, readAt } as Reading) : null;
};

const monthIn = ({ months }: Reading, month: string): MonthOfBooks =>
  months.find((one) => one.month === month) ?? { month, result: 0, mark: 0, balanceMark: 0 };

/** How much more a month earned than it had; none where only its balances can be compared, since it was closed. */
function changeOf(was: MonthOfBooks, is: MonthOfBooks, isClosed: boolean): { more: number | null } | null {
  if (isClosed) return (was.balanceMark ?? is.balanceMark) === is.balanceMark ? null : { more: null };
  return was.mark === is.mark && was.result === is.result ? null : { more: is.result - was.result };
}

const isSameSource = ({ books: a }: Reading, { books: b }: Reading) =>
  a !== undefined && a.database === b?.database && a.firm === b.firm;

/** Whether the books before a trial balance's period were read later and corrected by then: it carried on what they held earlier. */
export function correctedBefore(mizan: TrialBalanceRow, before: TrialBalanceRow): boolean {
  const [own, earlier] = [readingOf(mizan), readingOf(before)];
  return own !== null && earlier !== null && correctedMonths(own, earlier).length > 0;
}

/**
 * The months that earned otherwise than when the same period's books were read before. One that wasn't over had more to
 * come, and what closes a year or moves its profit changes no return.
 */
export function changedMonths(before: TrialBalanceRow | undefined, now: HeldBooks | undefined): string[] {
  const [was, months] = [readingOf(before), now?.months];
  if (!was || !months) return [];
  const end = monthOf(was.endDate);
  return months.flatMap(({ month, result, closes }) => {
    const isWhole = was.until ? month < end : month <= end;
    return isWhole && !closes && monthIn(was, month).result !== result ? month : [];
  });
}

function correctedMonths(own: Reading, earlier: Reading): string[] {
  if (earlier.readAt <= own.readAt || !isSameSource(own, earlier)) return [];
  return earlier.months
    .filter(({ month, mark }) =>
      own.months.some((one) => one.month === month && !one.closes && one.mark !== mark),
    )
    .map(({ month }) => month);
}

/** An entry that was moved to an earlier period counts in both until the later one is read anew. */
function correctedEarlier(db: Db, period: FiscalPeriodRow, own: Reading): string | null {
  for (const { id, startDate } of listFiscalPeriods(db, period.companyId)) {
    const earlier = startDate < period.startDate && readingOf(guncelMizan(db, period.companyId, id));
    if (!earlier) continue;
    // A year's closing entries come from no later month, and of a month that wasn't over more was to come.
    const months = correctedMonths(own, earlier).filter(
      (month) => !monthIn(earlier, month).closes && !(own.until && month >= monthOf(own.endDate)),
    );
    if (months.length)
      return `${formatPeriod(period)} mizanı ${formatDate(own.readAt)} gününde okunan kayıtlardandır. ${formatDate(earlier.readAt)} gününde okunanlarda ${months.map(formatMonth).join(', ')} kayıtları değişmiş; bu mizan o düzeltmeleri içermez. Bu dönemi yeniden senkronlayın.`;
  }
  return null;
}

/** For the user: what the program's books say otherwise now than when this trial balance was read. */
export function correctedBooks(db: Db, trialBalanceId: string | null): string | null {
  const mizan = trialBalanceId ? findById({ db }, trialBalances, trialBalanceId) : undefined;
  const own = readingOf(mizan);
  const period = mizan && getFiscalPeriod(db, mizan.periodId);
  if (!period) return null;
  const { companyId } = mizan;
  // Of a replaced one that is told already.
  if (guncelMizan(db, companyId, period.id)?.id !== mizan.id) return null;
  if (!own) return correctedUploadText(db, mizan);
  const later = listFiscalPeriods(db, companyId)
    .filter(({ id, startDate }) => id !== period.id && startDate >= period.startDate)
    .flatMap(({ id, startDate }) => {
      const reading = readingOf(guncelMizan(db, companyId, id));
      if (!reading) return [];
      const isSameStart = startDate === period.startDate;
      if (!isSameStart && !isSameSource(own, reading)) return [];
      const holds = (month: string) =>
        isSameStart
          ? reading.endDate >= month
          : reading.months.some(
              (one) => one.month === month && (!one.closes || one.balanceMark !== undefined),
            );
      return { ...reading, isSameStart, holds };
    })
    .filter(({ readAt, movedFrom }) => readAt > own.readAt && (movedFrom ?? null) === (own.movedFrom ?? null))
    .sort((a, b) => (a.readAt > b.readAt ? -1 : 1));
  const end = monthOf(own.endDate);
  // Of a month that wasn't over, more was to come.
  const changed = monthRange(monthOf(period.startDate), own.until ? addMonths(end, -1) : end).flatMap(
    (month) => {
      const reading = later.find(({ holds }) => holds(month));
      if (!reading) return [];
      const is = monthIn(reading, month);
      const change = changeOf(monthIn(own, month), is, !reading.isSameStart && is.closes === true);
      return change ? { ...change, month, readAt: reading.readAt } : [];
    },
  );
  const [first] = changed;
  // Who corrected it himself knows better.
  if (hasCorrectedLine(db, mizan.id)) return null;
  if (!first) return correctedEarlier(db, period, own);
  const more = changed.some((one) => one.more === null)
    ? 0
    : changed.reduce((sum, one) => sum + (one.more ?? 0), 0);
  const result = more
    ? `; dönemin sonucu ${formatMoneyMinor(Math.abs(more))} daha ${more > 0 ? 'yüksek' : 'düşük'}`
    : '';
  return `${formatPeriod(period)} mizanı ${formatDate(own.readAt)} gününde okunan kayıtlardandır. ${formatDate(first.readAt)} gününde okunanlarda ${changed.map(({ month }) => formatMonth(month)).join(', ')} kayıtları değişmiş${result}. Bu dönemi yeniden senkronlayın.`;
}
