// The tax calendar holds the deadlines of calendar years; a company may close its year in another month.
import { monthEnd, monthOf } from '../dates/months.ts';
import { TAKVIM_VERGI_TURLERI } from '../parametre/seeds/calendar.ts';
import {
  isProvisionalTax,
  isTaxDeadline,
  monthsOfLabel,
  ofisTaxKey,
  provisionalTaxQuarter,
} from '../parametre/tax-deadline.ts';
import { lastReturnDue, yearlyReturnDue } from '../sirket/companies/return-due.ts';
import { UNKNOWN_END } from '../sirket/periods/company-life.ts';
import { FOUNDING_DAY_PLACE } from '../sirket/periods/company-months.ts';
import type { Days, FiscalYears, PeriodDays } from '../sirket/periods/fiscal-year.ts';
import { ownQuarterDay } from '../sirket/periods/own-quarter-day.ts';
import { FULL_YEAR_MONTHS } from '../sirket/periods/periods.ts';
import { titleOfQuarter } from '../sirket/periods/quarter-names.ts';
import { contains } from '../sirket/periods/year-days.ts';
import { formatDateTR } from '../text/dates.ts';

interface CalendarRow {
  taxType: string;
  title: string;
  periodLabel: string;
  note: string | null;
  dueDate: string;
}

const CORPORATE_TAX = ofisTaxKey(TAKVIM_VERGI_TURLERI.kurumlar);
const VEHICLE_TAX = ofisTaxKey(TAKVIM_VERGI_TURLERI.mtv);

/** Whether the deadlines of calendar years are the company's, too. */
export const closesWithCalendar = (years: FiscalYears, period: PeriodDays): boolean =>
  Number(years.fiscalYearOf(period).endDate.slice(5, 7)) === FULL_YEAR_MONTHS;

function onOwnQuarter<Row extends CalendarRow>(row: Row, label: string, years: FiscalYears): Row {
  const quarter = years.taxQuarterNamed(label);
  if (!quarter) return row;
  return {
    ...row,
    title: titleOfQuarter(row.title, quarter),
    dueDate: ownQuarterDay(quarter) ?? row.dueDate,
  };
}

const yearNamedIn = (periodLabel: string) => /\b\d{4}\b/.exec(periodLabel)?.[0];

/** The fiscal year that a corporate tax return declares. */
function declaredYear({ taxType, periodLabel }: CalendarRow, years: FiscalYears) {
  const name = Number(yearNamedIn(periodLabel));
  return name && ofisTaxKey(taxType) === CORPORATE_TAX ? years.numberedFrom(name).yearOf(name) : null;
}

/** The last day for the return of the year in which the company ended. */
function lastReturnDay(row: CalendarRow, years: FiscalYears): string | null {
  const { endedOn } = years;
  const year = endedOn && declaredYear(row, years);
  return year && contains(year, { startDate: endedOn, endDate: endedOn }) ? lastReturnDue(endedOn) : null;
}

/** That of a corporate tax return counts from the end of the year that it declares, the last one from the company's. */
function ownCorporateDay(row: CalendarRow, years: FiscalYears): string | null {
  const year = declaredYear(row, years);
  const isUsual = year && monthOf(year.endDate) === `${yearNamedIn(row.periodLabel)}-${FULL_YEAR_MONTHS}`;
  return lastReturnDay(row, years) ?? (year && !isUsual ? yearlyReturnDue(year.endDate, 'AS') : null);
}

/** A short fiscal year that bears the name of the next one has a return too, but no row of its own. */
export function returnsWithoutRow<Row extends CalendarRow>(rows: readonly Row[], years: FiscalYears) {
  const named = rows.filter(
    ({ taxType, periodLabel }) => ofisTaxKey(taxType) === CORPORATE_TAX && /^\d{4}$/.test(periodLabel),
  );
  return [...new Map(named.map((row) => [row.periodLabel, row])).values()].flatMap((row) => {
    const name = row.periodLabel;
    const opening = years.openingOf(years.numberedFrom(Number(name)).yearOf(Number(name)));
    const year = opening && years.fiscalYearOf(opening);
    if (!year?.startDate.startsWith(name)) return [];
    const days = `${formatDateTR(year.startDate)}–${formatDateTR(year.endDate)}`;
    return { row, days, dueDate: yearlyReturnDue(year.endDate, 'AS') };
  });
}

/** What a company's calendar says of them; `span` is the year or month that it shows. */
export const rowlessReturnsNote = (rows: readonly CalendarRow[], years: FiscalYears, span: string): string =>
  returnsWithoutRow(rows, years)
    .filter(({ dueDate }) => dueDate.startsWith(span))
    .map(
      ({ days, dueDate }) =>
        ` ${days} hesap döneminin kurumlar vergisi beyannamesi listede ayrı satır değildir; son günü ${formatDateTR(dueDate)}.`,
    )
    .join('');

/** A row on the company's day, and of the company's own quarter. */
export function onOwnDay<Row extends CalendarRow>(row: Row, years: FiscalYears): Row {
  const quarter = provisionalTaxQuarter(row);
  if (quarter) return onOwnQuarter(row, quarter, years);
  const dueDate = ownCorporateDay(row, years);
  return dueDate ? { ...row, dueDate } : row;
}

/** The first and the last day of the period that a row is about; none when its label doesn't tell. */
export function periodOfRow(row: CalendarRow, years: FiscalYears): Days | null {
  const label = provisionalTaxQuarter(row);
  const quarter = label && years.taxQuarterNamed(label);
  if (quarter) return quarter;
  const months = monthsOfLabel(row.periodLabel);
  if (!months) return null;
  const days = { startDate: `${months.first}-01`, endDate: monthEnd(months.last) };
  const name = yearNamedIn(row.periodLabel);
  // Whose vehicles were given away by June doesn't owe the second half of the year (MTVK md. 8).
  if (name && ofisTaxKey(row.taxType) === VEHICLE_TAX && /\b2\. taksit/i.test(row.periodLabel))
    return { ...days, startDate: `${name}-07-01` };
  return name && ofisTaxKey(row.taxType) === CORPORATE_TAX
    ? { ...days, startDate: years.numberedFrom(Number(name)).yearOf(Number(name)).startDate }
    : days;
}

/** Whether a row is about a time before the company's first day: nobody owes such a return. */
export function isBeforeItsLife(row: CalendarRow, years: FiscalYears): boolean {
  const { beganOn } = years;
  return (
    beganOn !== null && (row.dueDate < beganOn || (periodOfRow(row, years)?.endDate ?? beganOn) < beganOn)
  );
}

/**
 * Whether the company existed in the period that a row is about: nobody owes a return from before his first day, nor one
 * of a period that began after his last, nor provisional tax of a liquidation.
 */
function isOfItsLife(row: CalendarRow, years: FiscalYears): boolean {
  const { beganOn, endedOn, liquidatedFrom } = years;
  if (!isTaxDeadline(row) || !(beganOn || endedOn || liquidatedFrom)) return true;
  const period = periodOfRow(row, years);
  if (liquidatedFrom && period && period.startDate >= liquidatedFrom && isProvisionalTax(row)) return false;
  return !isBeforeItsLife(row, years) && (!endedOn || (period?.startDate ?? row.dueDate) <= endedOn);
}

/** The deadlines that the company has, on its days. */
export const onOwnDays = <Row extends CalendarRow>(rows: readonly Row[], years: FiscalYears): Row[] =>
  rows
    .filter((row) => isOfItsLife(row, years))
    .map((row) => onOwnDay(row, years))
    .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));

/** What a company's calendar says of the days on which it differs from the others'; nothing when it doesn't. */
export function ownDaysNote(rows: readonly CalendarRow[], years: FiscalYears): string {
  const owed = rows.filter((row) => isOfItsLife(row, years));
  const lacksSome = (life: Partial<FiscalYears>) =>
    rows.some(
      (row) => !isOfItsLife(row, { ...years, beganOn: null, endedOn: null, liquidatedFrom: null, ...life }),
    );
  const { beganOn, mayBeOlder, endedOn, liquidatedFrom } = years;
  const before =
    (beganOn && lacksSome({ beganOn })
      ? ` Şirket ${formatDateTR(beganOn)} gününde başladı; daha önce biten dönemlerin son günleri listede yoktur.${mayBeOlder ? ` Daha eskiyse kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.` : ''}`
      : '') +
    (endedOn && lacksSome({ endedOn })
      ? ` Şirketin işi ${endedOn === UNKNOWN_END ? '' : `${formatDateTR(endedOn)} gününde `}sona erdi; daha sonra başlayan dönemlerin son günleri listede yoktur.`
      : '') +
    (liquidatedFrom && lacksSome({ liquidatedFrom })
      ? ` Şirket ${formatDateTR(liquidatedFrom)} gününden beri tasfiyede; tasfiyede geçici vergi ödenmez (KVK md. 17), son günleri listede yoktur.`
      : '');
  const last = owed.some((row) => lastReturnDay(row, years))
    ? ' Son kurumlar vergisi beyannamesi, şirket sona erdikten sonra 30 gün içinde verilir; birleşme ve bölünmede süre ticaret sicili ilanıyla başlar, önceki dönemin verilmemiş beyannamesini de kapsar (KVK md. 17 ve 20).'
    : '';
  const moved = owed.flatMap((row) => {
    const { dueDate } = onOwnDay(row, years);
    return dueDate === row.dueDate || lastReturnDay(row, years)
      ? []
      : `${row.taxType} ${row.periodLabel} için ${formatDateTR(dueDate)}`;
  });
  if (!moved.length) return before + last;
  return `${before}${last} Hesap dönemi takvim yılı olmadığından kurumlar vergisinin ve geçici verginin son günleri şirketin kendi dönemlerinden sayıldı (KVK md. 14; GVK mükerrer md. 120): ${[...new Set(moved)].join(', ')}.`;
}
