// Why a row can't be an entry, and the day of which it is one.

import { cellText } from '../../../../sheets/sheet.ts';
import { DEFAULT_CURRENCY } from '../../../../text/display.ts';
import { BOOK_IMPORT_COLUMN_LABELS, type BookImportMapping } from '../headings/columns.ts';
import { AMOUNT_FIELDS, cellIn, currencyOf, readAmount } from '../list/amounts.ts';
import type { ListRow } from './row-sides.ts';

export class Unreadable extends Error {}

export const NO_AMOUNT = 'Tutar boş.';
export const NO_KIND = 'Kayıt türü okunamadı.';
export const OUTSIDE = 'Tarih mali dönemin dışında.';

export function inPeriod(date: string, { startDate, endDate }: ListRow['period']): string {
  if (date < startDate || date > endDate) throw new Unreadable(OUTSIDE);
  return date;
}

export function dayOfRow({ list: { days }, row, at, period }: ListRow, mapping: BookImportMapping): string {
  const cell = cellIn(row, mapping, 'date');
  const isOwed = !cellText(cell) && days.isOwed(row);
  const untold = isOwed ? days.monthOwed(row) : days.above(at);
  const date = cellText(cell) ? days.readDay(cell) : untold;
  if (!date) throw new Unreadable(isOwed ? 'Ödeme günü boş: henüz ödenmemiş.' : 'Tarih okunamadı.');
  return inPeriod(date, period);
}

/** The book is kept in lira: of a document in another currency only columns that name the lira are read. */
export function assertInLira({ list: { headings, mapping }, row }: ListRow): void {
  for (const field of AMOUNT_FIELDS) {
    const { value } = readAmount(cellIn(row, mapping, field));
    const currency = currencyOf(row, headings, mapping, field);
    if (currency !== DEFAULT_CURRENCY && value?.isZero() === false)
      throw new Unreadable(
        `${BOOK_IMPORT_COLUMN_LABELS[field]} ${currency} ile yazılmış; TL tutarının sütununu seçin ya da kaydı elle girin.`,
      );
  }
}
