// What a book deducts of passenger cars that their owner merely drives himself.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatMoney } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { yuzdeMetni } from '#shared/vergi/hesap/texts.ts';
import { BINEK_KODLARI } from '#shared/vergi/parameter-codes.ts';
import type { Db } from '../../db/connection.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

const CAR = /\b(?:binek|otomobil)/;
const OF_CAR = /\b(?:binek|oto|otomobil\w*|arac\w*|tasit\w*|akaryakit\w*|yakit\w*)\b/;
/** Taxis and others that carry passengers, and the rental of cars. */
const OPERATES_CARS = /^(?:493|7711)/;

/** A book can't tell a car from a van: its user is reminded of what the law leaves of a car's costs. */
export function carNotes(
  db: Db,
  naceCode: string | null,
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
): string[] {
  if (OPERATES_CARS.test((naceCode ?? '').replace(/\D/g, ''))) return [];
  const own = entries.filter(({ date }) => date >= startDate && date <= endDate);
  const isDescribed = (pattern: RegExp, { description }: BookEngineEntry) =>
    pattern.test(normalizeImportText(description));
  const running = own.filter(({ kind, expenseCategory }) => kind === 'gider' && expenseCategory === 'tasit');
  const isParted = own.some((entry) => entry.kind === 'kkeg' && isDescribed(OF_CAR, entry));
  const bought = own.filter(
    (entry) => entry.kind === 'demirbas' && !entry.vat.isZero() && isDescribed(CAR, entry),
  );
  const notes: string[] = [];
  if (running.length && !isParted) {
    const day = lawDayOf(Number(endDate.slice(0, 4)));
    const rate = parameterDecimal(
      resolveParameter(legalParameterSet(db).set, BINEK_KODLARI.giderIndirimOrani, day),
    );
    const total = formatMoney(topla(running.map(({ amount }) => amount)));
    notes.push(
      `Taşıt giderlerinin tamamı (${total}) kazançtan düşüldü. Binek otomobil giderinin ${rate ? `en çok ${yuzdeMetni(rate)} kadarı` : 'yalnız bir kısmı'} indirilir (GVK md. 40/5 ve 68/5): kalanını kanunen kabul edilmeyen gider olarak yazın. Yük taşıtında bu sınır yoktur.`,
    );
  }
  if (bought.length)
    notes.push(
      `Binek otomobilin alış KDV’si (${formatMoney(topla(bought.map(({ vat }) => vat)))}) indirilecek KDV’ye girdi. Bu KDV indirilemez; gider ya da maliyet yazılır (KDVK md. 30/b): otomobili KDV’siz kaydedin.`,
    );
  return notes;
}
