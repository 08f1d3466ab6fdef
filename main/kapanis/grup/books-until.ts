// How far a company's books go, and what stood in them on an earlier day: a program's vouchers tell it.
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { isTwelveMonths, monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { muavinSec } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { latestRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { bookedPeriod, heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { missingDays } from '../../db/stores/belge/current-ledger.ts';
import { muavinHesapNetleriInSteps } from '../../db/stores/belge/ledger-totals.ts';
import { findPeriodOfLength } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';

type Known = FiscalPeriodRow | undefined;

/** The period as far as the books go that its latest analysis read. */
export function heldBy(db: Db, period: FiscalPeriodRow, read = heldPeriod): FiscalPeriodRow {
  const run = latestRunRef(db, period.companyId, period.id);
  return run ? read(db, run.trialBalanceId) : period;
}

/** The vouchers of a period's books after a day; none where not all of them are known. */
function* vouchersAfter(db: Db, period: FiscalPeriodRow, day: string) {
  const choice = yield* muavinSec(db, { companyId: period.companyId, periodId: period.id });
  if (choice.durum === 'eksik' || choice.muavin.kaynak !== 'yevmiye') return null;
  const { ledger, held } = choice.muavin;
  const wanted = { from: addDays(day, 1), to: heldBy(db, period, bookedPeriod).endDate };
  return held && !missingDays(held, wanted) ? ledger : null;
}

/** The period until a day on which its books are known. */
export function* periodUntil(db: Db, period: FiscalPeriodRow, endDate: string): Steps<Known> {
  const held = heldBy(db, period);
  if (held.endDate === endDate) return held;
  const isWithin = held.startDate <= endDate && endDate < held.endDate;
  if (!isWithin || !(yield* vouchersAfter(db, held, endDate))) return undefined;
  return { ...held, endDate, interimMonths: monthsOfDays({ ...held, endDate }) };
}

/** Of books that are still being kept, the months that are over: each company's were read on another day. */
function* wholeMonths(db: Db, period: FiscalPeriodRow): Steps<FiscalPeriodRow> {
  const held = heldBy(db, period);
  const isRunning = heldBy(db, period, bookedPeriod).endDate < held.endDate;
  const before = addDays(`${monthOf(held.endDate)}-01`, -1);
  return (isRunning && (yield* periodUntil(db, period, before))) || held;
}

/** The company's period of a year and a length. A program's books of a whole year also tell its first months. */
export function* namedBooks(db: Db, companyId: string, year: number, months: number): Steps<Known> {
  const named = findPeriodOfLength(db, companyId, year, months);
  if (named) return yield* wholeMonths(db, named);
  const whole = findPeriodOfLength(db, companyId, year, FULL_YEAR_MONTHS);
  return whole && isTwelveMonths(whole)
    ? yield* periodUntil(db, whole, monthEnd(addMonths(monthOf(whole.startDate), months - 1)))
    : undefined;
}

/** What stood on a day in books that go further; none where they end with it, or the later vouchers aren't known. */
export function* linesUntil(
  db: Db,
  period: FiscalPeriodRow,
  lines: readonly ParsedMizanLine[],
  day: string,
): Steps<ParsedMizanLine[] | null> {
  const held = heldBy(db, period);
  const ledger = day < held.endDate ? yield* vouchersAfter(db, held, day) : null;
  if (!ledger) return null;
  const moved = new Map<string, number>();
  for (const [until, sign] of [
    [held.endDate, 1],
    [day, -1],
  ] as const)
    for (const { kod, netMinor } of yield* muavinHesapNetleriInSteps(db, ledger, [''], until))
      moved.set(canonicalCode(kod), (moved.get(canonicalCode(kod)) ?? 0) + sign * netMinor);
  return lines.map((line) => {
    const code = canonicalCode(line.accountCode);
    const net = debitNetOf(line).minus(fromMinor(moved.get(code) ?? 0));
    moved.delete(code);
    const { rowNo, accountCode, accountName } = line;
    const [debitBalance, creditBalance] = net.isNegative() ? [ZERO, net.negated()] : [net, ZERO];
    return { rowNo, accountCode, accountName, debitBalance, creditBalance };
  });
}
