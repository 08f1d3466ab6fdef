// Amounts that may be in another currency or unit than the lira in which the book is kept.
import { currencyOfHeading, FOREIGN, namedCurrency } from '../../../../../kur/heading-currency.ts';
import { currencyOfSection, currencyOfTitle } from '../../../../../kur/title-currency.ts';
import { readNumber } from '../../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { statedUnit } from '../../../../../sheets/stated-unit.ts';
import { DEFAULT_CURRENCY, formatMoneyMinor } from '../../../../../text/display.ts';
import { foreignColumns, otherwiseConverted } from '../../accounts/foreign-amounts.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { type BookList, namedColumns } from '../../list/book-list.ts';
import { ask, askWhether, doubt, type Remark, sumAndNames } from '../remark.ts';

/** The rows below a heading like "USD Hareketleri", up to the next one. */
function rowsInForeign(rows: readonly Row[], headerRow: number): ReadonlyMap<number, string> {
  // Keyed by the row's number counted from 1, as the entries' `rowNo` is: the row at index 7 is
  // stored under 8. Rows before the first section that names a currency are missing from the map.
  const found = new Map<number, string>();
  let currency: string | null = null;
  for (const [at, row] of rows.entries()) {
    if (at <= headerRow) continue;
    const section = currencyOfSection(row);
    // A row that names no currency keeps the one above it. A section in lira replaces a foreign
    // one, and so ends its stretch, since the default currency isn't stored below.
    currency = section ?? currency;
    // The section's own heading row is left out, for it announces the amounts and isn't one of
    // them.
    if (currency && currency !== DEFAULT_CURRENCY && !section) found.set(at + 1, currency);
  }
  return found;
}

/** What stands above the headings of all amounts. */
function ofTitle({ rows, headerRow, headings, mapping }: BookList): Remark[] {
  // Looks above the heading row alone; a currency named in a column's heading is weighed in the
  // next step.
  const currency = currencyOfTitle(rows.slice(0, headerRow));
  // One amount column that names the lira is enough to overrule the title. A column that wasn't
  // chosen is looked up at -1, where an array has nothing.
  const isInLira = [mapping.amount, mapping.expenseAmount].some(
    (at) => currencyOfHeading(cellText(headings[at ?? -1])) === DEFAULT_CURRENCY,
  );
  // Takes in the heading row too, unlike the currency above, so a unit may also be stated among
  // the headings.
  const unit = statedUnit(rows.slice(0, headerRow + 1));
  return [
    ...(currency && !isInLira
      ? doubt(
          `Dosyanın başlığına göre tutarlar ${currency} cinsinden; defter lirayla tutulur. Öyleyse listeyi TL tutarlarıyla alıp yeniden seçin.`,
        )
      : []),
    ...(unit
      ? doubt(
          `Dosyadaki tutarlar ${unit} TL ile yazılmış, ama TL olarak okundu. Tutarları TL’ye çevirip dosyayı yeniden seçin.`,
        )
      : []),
  ];
}

/**
 * Brings together four signs of another currency: the title, a section, a column's heading, and a
 * conversion that comes to another sum. They are sought independently, so one list can get several
 * of these remarks.
 */
export function currencyRemarks({ list, entries }: CountedList): Remark[] {
  const { rows, headerRow, headings, below, mapping, kinds, isByKinds, bookType } = list;
  const inForeign = rowsInForeign(rows, headerRow);
  const used = Object.values(mapping);
  // An unread foreign column is worth a remark if at least one row that became an entry has a
  // number above zero in it. A column that is empty, holds zeros, or is filled just in rows that
  // weren't read stays unmentioned.
  const unread = foreignColumns(headings, below).filter(
    (column) =>
      !used.includes(column) &&
      entries.some(({ rowNo }) => readNumber(rows[rowNo - 1]?.[column] ?? null).value?.gt(0)),
  );
  // Without a result no doubt is added. With one, the text shows both sums, the converted and the
  // read one, so that the user can judge the difference himself.
  const converted = otherwiseConverted(rows, headerRow, entries, bookType === 'serbest_meslek');
  return [
    ...ofTitle(list),
    ...askWhether(
      entries.filter(({ rowNo }) => inForeign.has(rowNo)),
      (some) =>
        `Listenin bir bölümünün başlığı ${inForeign.get(some[0]?.rowNo ?? 0)} diyor, ama tutarları lira sayıldı ${sumAndNames(some)}. Lira olmayabilirler.`,
    ),
    ...ask(
      isByKinds ? kinds.filter(({ heading }) => namedCurrency(heading) === FOREIGN) : [],
      'Döviz tutarı olabilecek sütunlar lira sayıldı: {sütunlar}.',
      'Lira değillerse sütununu silip dosyayı yeniden seçin.',
    ),
    ...ask(
      namedColumns(list, unread),
      'Başka para birimindeki tutarlar okunmadı: {sütunlar}.',
      'TL tutarlarda yoklarsa TL karşılıklarını ekleyip dosyayı yeniden seçin.',
    ),
    ...(converted
      ? doubt(
          `Döviz tutarları “${converted.rate}” ile ${formatMoneyMinor(converted.convertedMinor)} eder, ama listedeki lira sayıldı (${formatMoneyMinor(converted.readMinor)}). Lira başka bir günün kuruyla ya da masraf düşülerek yazıldıysa doğru tutarı yazıp dosyayı yeniden seçin.`,
        )
      : []),
  ];
}
