// VAT that stands in columns which weren't read, or which tells of other amounts than those it was read with.
import { D, HUNDRED, ZERO } from '../../../../../money/decimal.ts';
import { decimalToMinor, sumMinor } from '../../../../../money/minor.ts';
import { readNumber } from '../../../../../sheets/list-cells.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { holdsCallersTax } from '../../../../../sheets/vat-rates.ts';
import { SALES_KINDS, SPENDING_KINDS } from '../../../entries.ts';
import { numberIn } from '../../headings/cells.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { type BookList, namedColumns } from '../../list/book-list.ts';
import { ratedRows, sidedColumns } from '../../list/tax-sides.ts';
import { chargesWithVat } from '../../orders/kept-back.ts';
import { salesOfRates, salesOfRatesAlone } from '../../vat/rate-sales.ts';
import { unreadVats, vatDoubts } from '../../vat/vat-headings.ts';
import { ask, assumptionOf, doubt, namesOfSome, type Remark } from '../remark.ts';
import { chargesOf, receivedOf } from './unread-columns.ts';

const asHeadings = (headings: readonly string[]) => headings.map((heading) => ({ heading }));

/** A shop's costs of each day stand there without their VAT; beside nothing but purchases the rate may be theirs, too. */
function unratedPurchases(list: BookList): Remark[] {
  const sides = sidedColumns(list.kinds);
  const bought = sides.filter(({ kind }) => kind === 'emtia_alis');
  const isOfTrade = sides.every(
    (one) => bought.includes(one) || SALES_KINDS.some((kind) => kind === one.kind),
  );
  if (!list.taxes.isRateOfIncome || list.beside || !isOfTrade) return [];
  const unrated = ratedRows(list).rated.flatMap((row) =>
    bought.map(({ column }) => decimalToMinor(readNumber(row[column] ?? null).value ?? ZERO)),
  );
  return unrated.some(Boolean)
    ? ask(
        namedColumns(list, [list.mapping.vatRate ?? -1]),
        '“{sütunlar}” yalnız satışların oranı sayıldı; alışlar KDV’siz alındı (toplam {toplam}).',
        'Alışların da oranıysa sütunu alış sütununun ardına taşıyıp dosyayı yeniden seçin.',
        sumMinor(unrated),
      )
    : [];
}

/** What a list tells of its sales by their VAT rates alone. Simple taxation has no VAT of its own. */
function salesByRates(counted: CountedList): Remark[] {
  const { list } = counted;
  const { rows, headerRow, bookType } = list;
  if (bookType === 'basit_usul') return [];
  const received = receivedOf(counted);
  const isUntaxed = received.length > 0 && !received.some(({ vatMinor }) => vatMinor);
  return [
    ...ask(
      isUntaxed ? asHeadings(salesOfRates(rows, headerRow)) : [],
      'Satışlar KDV oranlarına göre ayrılmış ({sütunlar}), ama KDV’leri listede yok: kayıtlar KDV’siz alındı.',
      'KDV’yi bir “KDV” sütununa yazıp dosyayı yeniden seçin.',
    ),
    ...ask(
      asHeadings(salesOfRatesAlone(rows, headerRow)),
      'Satışların yalnız KDV oranları yazılı ({sütunlar}): KDV’leri tutarlarının içinde sayıldı.',
      'Tutarlar KDV’sizse KDV’lerini bir “KDV” sütununa yazıp dosyayı yeniden seçin.',
    ),
    ...unratedPurchases(list),
  ];
}

export function vatColumnRemarks(counted: CountedList): Remark[] {
  const { list, entries } = counted;
  const { rows, headerRow, headings, mapping } = list;
  const charged = chargesOf(counted);
  const unread = unreadVats(rows, headerRow, mapping, entries);
  const charges = chargesWithVat(rows, headerRow, mapping);
  const isAddedOn = charged.length > 0 && mapping.vatRate !== undefined && mapping.vat === undefined;
  return [
    // Nothing was added to the price before the charges were taken off.
    ...(isAddedOn
      ? doubt(
          `Satıştan kesintiler (${charged.map((column) => cellText(headings[column])).join(', ')}) düşülünce ödenen tutar kalıyor: satış KDV dahil görünüyor, KDV ise üstüne eklendi. Öyleyse satışı ve kesintileri KDV’siz yazıp dosyayı yeniden seçin.`,
        )
      : []),
    ...salesByRates(counted),
    ...ask(
      unread,
      'KDV görünen sütunlar okunmadı (toplam {toplam}): {sütunlar}.',
      'Kayıtların KDV’siyse “KDV tutarı” ya da “Giderin KDV tutarı” için bu sütunu seçin.',
      sumMinor(unread.map(({ amountMinor }) => amountMinor)),
    ),
    ...vatDoubts(rows, mapping, entries).flatMap(doubt),
    ...assumptionOf(
      entries.filter(({ rowNo, kind, amountMinor }) => {
        const taxes = [mapping.vat, mapping.expenseVat].map((column) =>
          numberIn(rows[rowNo - 1] ?? [], column ?? -1),
        );
        return (
          SPENDING_KINDS.includes(kind) &&
          taxes.some((tax) => holdsCallersTax(tax, D(amountMinor).div(HUNDRED)))
        );
      }),
      (some) =>
        `Vergisi tutarın %30’u olan faturada %20 KDV, %10 özel iletişim vergisi sayıldı; bu vergi ne indirilir ne gider yazılır (6802 md. 39): ${namesOfSome(some)}.`,
    ),
    ...ask(
      charges ? namedColumns(list, [mapping.vat ?? -1]) : [],
      `“{sütunlar}” sütunu tutarın değil, ondan düşülen “${charges}” sütununun KDV’si görünüyor.`,
      `Öyleyse KDV için bu sütunu seçmeyin; “${charges}” tutarını KDV’siyle ayrıca gider yazın.`,
    ),
  ];
}
