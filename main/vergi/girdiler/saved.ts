// What the tax tools take over from saved calculations and from the calendar.
import { addDays } from '#shared/dates/iso-date.ts';
import { src } from '#shared/money/source-ref.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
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

/** The calendar's rows of a year's provisional periods; the fourth is due in the year after. */
export const geciciVergiSatirlari = (db: Db, year: number) =>
  listTaxCalendar(db, { taxType: GECICI_VERGI_TURU, from: `${year}-01-01`, to: `${year + 1}-12-31` }).flatMap(
    (row) => {
      const label = row.periodLabel ?? '';
      const [, labelYear, quarter] = /^(\d{4})-Ç(\d)/.exec(label) ?? [];
      if (Number(labelYear) === year) return { ...row, donem: Number(quarter) };
      return label === String(year) && row.title.includes('4. dönem') ? { ...row, donem: 4 } : [];
    },
  );

export const geciciVergiTakvimi = ({ db }: { db: Db }, year: number): Map<number, string> =>
  new Map(geciciVergiSatirlari(db, year).map(({ donem, dueDate }) => [donem, dueDate]));
