// VAT that stands in columns which weren't read, or which tells of other amounts than those it was read with.
import { ZERO } from '../../../../../money/decimal.ts';
import { decimalToMinor, sumMinor } from '../../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../../sheets/list-cells.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../../../../text/display.ts';
import { SALES_KINDS } from '../../../entries.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { type BookList, namedColumns } from '../../list/book-list.ts';
import { ratedRows, sidedColumns } from '../../list/tax-sides.ts';
import { chargesWithVat } from '../../orders/kept-back.ts';
import { mayHoldGuestTax, type OtherTax } from '../../vat/bill-taxes.ts';
import { salesOfRates, salesOfRatesAlone } from '../../vat/rate-sales.ts';
import { unreadVats, vatDoubts } from '../../vat/vat-headings.ts';
import { ask, assumption, doubt, doubtOf, namesOfSome, type Remark } from '../remark.ts';
import { chargesOf, receivedOf } from './unread-columns.ts';

const asHeadings = (headings: readonly string[]) => headings.map((heading) => ({ heading }));

/** A shop's costs of each day stand there without their VAT; beside nothing but purchases the rate may be theirs, too. */
function unratedPurchases(list: BookList): Remark[] {
  // Purchases and sales are told apart by the kinds of the columns; the rows themselves are read
  // only further down.
  const sides = sidedColumns(list.kinds);
  const bought = sides.filter(({ kind }) => kind === 'emtia_alis');
  // A single column that is neither a purchase nor a sale makes this false, and the question is
  // dropped.
  const isOfTrade = sides.every(
    (one) => bought.includes(one) || SALES_KINDS.some((kind) => kind === one.kind),
  );
  // Asked only where the rate was taken as that of the income, nothing stands beside the list, and
  // it has no other kinds of columns.
  if (!list.taxes.isRateOfIncome || list.beside || !isOfTrade) return [];
  // Reads the purchase columns in the rated rows alone, with unreadable cells as zero. Purchases
  // of 1,000 and 500 there lead to one question with a total of 1,500; without purchase columns
  // the result is empty and nothing is asked.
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
  // The length is checked because !some() is true of an empty list as well, which would call a
  // list without sales untaxed. One received sale with VAT is enough to make this false.
  const isUntaxed = received.length > 0 && !received.some(({ vatMinor }) => vatMinor);
  // The first question depends on the entries, as it says that no VAT was counted. The second is
  // about columns whose VAT was taken from within their amounts, so it is asked whether or not the
  // entries have VAT.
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

/**
 * The Record type makes a new OtherTax fail to compile until it has a text here. Each text ends
 * the sentence that otherTaxes begins, so it starts in lower case and has no full stop of its own.
 */
const OTHER_TAXES: Record<OtherTax, string> = {
  iletisim: 'özel iletişim vergisi sayıldı; ne indirilir ne gider yazılır (6802 md. 39)',
  elektrik: 'elektrik tüketim vergisi sayıldı; indirilmez, KDV’siyle birlikte gider yazılır (KDVK md. 24)',
  bsmv: 'banka ve sigorta muameleleri vergisi sayıldı; indirilmez, gider yazılır (6802 md. 28)',
  harc: 'noter harcı, damga vergisi ve değerli kâğıt bedeli sayıldı; indirilmez, gider yazılır (GVK md. 40)',
  konaklama: 'konaklama vergisi sayıldı; KDV değildir, ödeyen gider yazar (6802 md. 34)',
};

function otherTaxes(entries: readonly ImportedEntry[]): Remark[] {
  // Entries without `besides` are filtered out first, so each group has a tax. A Map keeps the
  // order in which its keys first came, and the remarks follow it.
  const ofTaxes = Map.groupBy(
    entries.filter(({ besides }) => besides),
    ({ besides }) => besides?.tax,
  );
  // One remark for each tax, however many entries it has: extras of 1250 and 750 minor units are
  // shown as one total of 2000. The check of `tax` also narrows the type for the lookup in
  // OTHER_TAXES.
  return [...ofTaxes].flatMap(([tax, some]) =>
    tax
      ? assumption(
          `${namesOfSome(some)}: vergisinin KDV’den fazlası (toplam ${formatMoneyMinor(sumMinor(some.map(({ besides }) => besides?.amountMinor ?? 0)))}) ${OTHER_TAXES[tax]}.`,
        )
      : [],
  );
}

export function vatColumnRemarks(counted: CountedList): Remark[] {
  const { list, entries } = counted;
  const { rows, headerRow, headings, mapping } = list;
  // Empty when no sale was received or no payout was found, which also rules out the first doubt
  // below.
  const charged = chargesOf(counted);
  // Each result has both a heading and an amount, so the same array supplies the names and the
  // total of its question.
  const unread = unreadVats(rows, headerRow, mapping, entries);
  // Used as a name within the question's text and as its condition: when it is empty, nothing is
  // asked about the VAT column.
  const charges = chargesWithVat(rows, headerRow, mapping);
  // VAT comes from the rate alone here. If a sale of 1,200 less charges of 200 leaves the 1,000
  // that was paid out, the three figures close by themselves and leave no room for VAT on top.
  const isAddedOn = charged.length > 0 && mapping.vatRate !== undefined && mapping.vat === undefined;
  // The doubt about guest tax needs a mapped VAT column whose heading has no word that starts with
  // "kdv"; a column that is named as KDV is taken at its word. Wherever nothing was found, an
  // empty array or a -1 column is passed on, so each part can be spread without a check of its
  // own.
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
    ...otherTaxes(entries),
    ...doubtOf(
      headings.some(
        (heading, column) => column === mapping.vat && !/\bkdv/.test(normalizeImportText(heading)),
      )
        ? entries.filter((entry) => mayHoldGuestTax(entry, list.naceCode))
        : [],
      (some) =>
        `${namesOfSome(some)}: vergisinin içinde %2 konaklama vergisi de olabilir; tümü KDV sayıldı. Öyleyse dosyada yerine faturadaki KDV’yi yazıp yeniden seçin.`,
    ),
    ...ask(
      charges ? namedColumns(list, [mapping.vat ?? -1]) : [],
      `“{sütunlar}” sütunu tutarın değil, ondan düşülen “${charges}” sütununun KDV’si görünüyor.`,
      `Öyleyse KDV için bu sütunu seçmeyin; “${charges}” tutarını KDV’siyle ayrıca gider yazın.`,
    ),
  ];
}
