import { monthSchema, yilSchema } from '#shared/contracts/fields.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { lawDayOf, lawDayOfYear } from '#shared/parametre/tax-year.ts';
import type { FiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { rowsOf, type Values } from './fields.ts';

/** Interest on a partner's balance that names no day runs to the end of its periods, or of its ledger's year. */
function lastDayOfBalances(values: Values, years: FiscalYears): string | undefined {
  const days =
    values.kaynak === 'muavin'
      ? rowsOf(values, 'muavin').map(({ yil }) => {
          const year = yilSchema.safeParse(Number(yil)).data;
          return year && years.numberedFrom(year).yearOf(year).endDate;
        })
      : rowsOf(values, 'donemler').map(({ bitis }) => bitis);
  return days.filter(isIsoDate).sort().at(-1);
}

/** The day whose legal values the calculation will take, as far as the fields shown tell it. */
export function legalValuesDay(values: Values, years: FiscalYears): string | null {
  const { donem, hesapTarihi, degerlemeTarihi } = values;
  const day = [hesapTarihi, degerlemeTarihi, lastDayOfBalances(values, years)].find(isIsoDate);
  const month = monthSchema.safeParse(donem).data;
  if (day) return day;
  if (month) return monthEnd(month);
  // Motor vehicle tax is one of the calendar's years.
  const ofCalendar = yilSchema.safeParse(Number(values.hesapYili)).data;
  if (ofCalendar) return lawDayOf(ofCalendar);
  const year = yilSchema.safeParse(Number(values.yil ?? values.hesapDonemiYili)).data;
  return year ? lawDayOfYear(years.numberedFrom(year).yearOf(year)) : null;
}
