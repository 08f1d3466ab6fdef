// What the tax tools take over from saved calculations and from the calendar.
import { addDays } from '#shared/dates/iso-date.ts';
import { src } from '#shared/money/source-ref.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import { readDecimal } from '#shared/text/display.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { storedSonuc } from '#shared/vergi/hesap/transfer.ts';
import type { Db } from '../../db/connection.ts';
import { listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';
import { latestMonthlyVat, type TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';

export const GECICI_VERGI_TURU = TAKVIM_VERGI_TURLERI.gecici;

/** The VAT that a saved month carries forward; `kismi` when that month didn't know its own carry-over. */
export function kayitliDevreden({ resultJson }: TaxCalculationRow) {
  const sonuc = storedSonuc(resultJson);
  const figure = sonuc && kalemOf(sonuc, 'sonrakiDonemeDevreden');
  const devreden = readDecimal(figure?.value);
  return devreden && { devreden, kismi: figure?.status === 'kismi' };
}

export function oncekiKdvDevri(db: Db, companyId: string, month: string) {
  const previous = addDays(`${month}-01`, -1).slice(0, 'YYYY-MM'.length);
  const row = latestMonthlyVat(db, companyId, previous);
  const carried = row && kayitliDevreden(row);
  if (!carried) return null;
  const label = `Kayıtlı KDV hesabı: ${row.title} (${previous} dönemi, sonraki döneme devreden)`;
  return {
    ...carried,
    row,
    source: src('kayit', row.id, label, {
      amount: carried.devreden,
      date: row.asOf,
      table: 'tax_calculations',
    }),
  };
}

/** "2026-Ç3" is the calendar's word for "2026-Q3"; the fourth quarter may bear the year alone. */
function labelOfRow({ periodLabel, title }: { periodLabel: string | null; title: string }): string | null {
  const [, year, quarter] = /^(\d{4})-Ç(\d)/.exec(periodLabel ?? '') ?? [];
  if (year) return `${year}-Q${quarter}`;
  return /^\d{4}$/.test(periodLabel ?? '') && title.includes('4. dönem') ? `${periodLabel}-Q4` : null;
}

/** The calendar's rows of a fiscal year's provisional periods, each with its number in that year. */
export function geciciVergiSatirlari(db: Db, quarters: readonly TaxQuarter[]) {
  const from = quarters[0]?.endDate;
  const rows = from ? listTaxCalendar(db, { taxType: GECICI_VERGI_TURU, from }) : [];
  return rows.flatMap((row) => {
    const quarter = quarters.find(({ label }) => label === labelOfRow(row));
    return quarter ? { ...row, donem: quarter.number } : [];
  });
}

export const geciciVergiTakvimi = (db: Db, quarters: readonly TaxQuarter[]): Map<number, string> =>
  new Map(geciciVergiSatirlari(db, quarters).map(({ donem, dueDate }) => [donem, dueDate]));
