// How many days of the month somebody is paid, and for how many he bears premiums.
import { readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { countOf, UnreadableCell } from '../columns/cells.ts';
import { paidWithoutWage } from '../columns/extras.ts';
import type { Layout } from '../columns/layout.ts';
import { cellIn } from '../columns/table.ts';
import { FULL_MONTH } from '../earnings/part-of-month.ts';
import { unpaidDays } from '../sheet/attendance.ts';

/**
 * Of how many days a month is where a list counts those before somebody came and after he went as missing, too: as many
 * are missing as he wasn't there.
 */
export function missingFrom(
  people: readonly { missing: number; daysThere: number }[],
  monthLength: number,
): number | null {
  const partly = people.filter(({ daysThere }) => daysThere < monthLength);
  const isLength = (length: number) =>
    partly.every(({ missing, daysThere }) => missing >= length - daysThere) &&
    partly.some(({ missing, daysThere }) => missing > 0 && missing === length - daysThere);
  return [monthLength, FULL_MONTH].find(isLength) ?? null;
}

/**
 * Of how many of a month's 30 days somebody is paid whose premium days a list counts: of 31 with 5 missing these are 26,
 * but 5 of 30 days' wages are taken off.
 */
export function paidDays(counted: number, missing: number, monthLength: number): number {
  // 29 days of a shorter February are one less than a month's 30.
  if (counted >= monthLength) return counted > monthLength ? Math.min(counted, FULL_MONTH) : FULL_MONTH;
  return missing > 0 && counted + missing === monthLength ? Math.max(FULL_MONTH - missing, 1) : counted;
}

/**
 * None where the list tells of a full month; whoever worked all of one has its full count. `daysThere` are the month's
 * days between his coming and going.
 */
export function daysOf(
  row: Row,
  layout: Layout,
  monthLength: number,
  daysThere: number,
  missingOf: number | null,
): { ofWage: number | null; ofPremium: number | null } {
  const { days, missingDays } = layout.columns;
  const noDays = () => new UnreadableCell(`bu ay prim günü yok${paidWithoutWage(layout, row)}`);
  const cell = cellIn(row, days);
  if (readNumber(cell).value?.isZero() || cellText(cell) === '-') throw noDays();
  const paid = countOf(cell, 'prim günü', 1, 31);
  if (paid !== null) {
    const told = readNumber(cellIn(row, missingDays)).value?.toNumber() ?? 0;
    // 30 may be the whole of any month.
    const unpaid = paid < FULL_MONTH ? unpaidDays(row, layout.headings) : 0;
    const all = [told, unpaid, told + unpaid].find((one) => paid + one === monthLength) ?? told;
    const missing = daysThere === monthLength ? all : 0;
    const ofWage = paidDays(paid, missing, monthLength);
    const ofMonth = ofWage < FULL_MONTH ? monthLength - (FULL_MONTH - ofWage) : FULL_MONTH;
    return { ofWage, ofPremium: paid < monthLength ? paid : ofMonth };
  }
  const counted = countOf(cellIn(row, missingDays), 'eksik gün', 0, monthLength) ?? 0;
  const isPart = missingOf !== null && daysThere < monthLength;
  const missing = isPart ? Math.max(counted - (missingOf - daysThere), 0) : counted;
  if (!missing && daysThere === monthLength) return { ofWage: null, ofPremium: null };
  // Of a month's days those without pay are no premium days (Sosyal Sigorta İşlemleri Yönetmeliği md. 100/3).
  const left = daysThere - missing;
  // A payroll's month has 30 days, also where the calendar's has one more.
  if (left < 1 || missing >= FULL_MONTH) throw noDays();
  const full = daysThere === monthLength ? FULL_MONTH : daysThere;
  return { ofWage: Math.max(full - missing, 1), ofPremium: Math.min(left, FULL_MONTH) };
}
