// Whether the amounts hold their VAT: the book has them without.
import { D } from '../../../../../money/decimal.ts';
import { sumMinor } from '../../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../../sheets/list-cells.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { isVatOf } from '../../../../../sheets/vat-rates.ts';
import { holdsVat } from '../../headings/layout.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import { type CountedList, salesOf } from '../../judged/counted-list.ts';
import { isAdded } from '../../kinds/kind-column.ts';
import { WITHOUT_VAT } from '../../kinds/vat-remarks.ts';
import { type BookList, namedColumns } from '../../list/book-list.ts';
import { ratedRows } from '../../list/tax-sides.ts';
import { partsOf } from '../../rows/parted-entries.ts';
import { hasNetBeside } from '../../rows/row-totals.ts';
import { ask, assumption, count, doubt, type Remark, warning } from '../remark.ts';
import { asWritten } from './own-totals.ts';

const TOLERATED_MINOR = 100;

const hasOddVat = ({ amountMinor, vatRate, vatMinor, asListed }: ImportedEntry) =>
  !asListed && D(vatRate).times(amountMinor).minus(vatMinor).abs().gt(TOLERATED_MINOR);

const vatOfAll = (entries: readonly ImportedEntry[]) => sumMinor(entries.map(({ vatMinor }) => vatMinor));

/** Without a column of rates an entry may hold several. */
function oddVats(list: BookList, entries: readonly ImportedEntry[]): Remark[] {
  const odd = entries.filter((entry) => partsOf(list, entry).some(hasOddVat));
  const areMost = odd.length * 2 > entries.filter(({ vatMinor }) => vatMinor).length;
  const sentence = `${count(odd)} satırda KDV tutarı, tutar ile KDV oranının çarpımına uymuyor.`;
  if (!areMost) return odd.length ? warning(sentence) : [];
  return list.mapping.vatRate === undefined
    ? []
    : doubt(`${sentence} Tutar sütunu KDV dahil ya da yanlış eşlenmiş olabilir.`);
}

/** Whether VAT is that of a rate only once it is taken out of its amount. */
const isWithin = ({ amountMinor, vatMinor }: ImportedEntry): boolean =>
  !isVatOf(vatMinor, amountMinor) && isVatOf(vatMinor, amountMinor - vatMinor);

/** Whether a column has what entries come to with their VAT on top. */
const hasTotal = ({ rows, headings }: BookList, entries: readonly ImportedEntry[]): boolean =>
  headings.some((_, column) =>
    entries.every(({ rowNo, amountMinor, vatMinor }) =>
      readNumber(rows[rowNo - 1]?.[column] ?? null)
        .value?.times(100)
        .eq(amountMinor + vatMinor),
    ),
  );

/** What tells of amounts whether their VAT is in them. */
const TELLS_VAT = /%|\b(?:matrah|haric|dahil|net|kdv ?siz|kdv ?li|oran)/;

/** Sales and purchases with a VAT of their own each: the sales, where neither rates nor totals tell whether it is in them. */
function openVat(list: BookList, entries: readonly ImportedEntry[]): ImportedEntry[] {
  const { headings, mapping } = list;
  const texts = Array.from(headings, normalizeImportText);
  const isTold =
    texts.some((text) => TELLS_VAT.test(text)) ||
    headings.some((heading) => typeof heading === 'string' && heading.endsWith(WITHOUT_VAT));
  if (mapping.vat === undefined || mapping.expenseVat === undefined || isTold) return [];
  const sales = salesOf(entries).filter(({ vatMinor }) => vatMinor > 0);
  return sales.some(({ amountMinor, vatMinor }) => isVatOf(vatMinor, amountMinor)) || hasTotal(list, sales)
    ? []
    : sales;
}

/** Of what has only the rate of its VAT beside it. */
function vatOfRates(list: BookList, entries: readonly ImportedEntry[]): Remark[] {
  const { kinds, isByKinds, mapping, holdRatesVat, taxes } = list;
  const taxed = entries.filter(({ vatMinor }) => vatMinor);
  if (!taxed.length) return [];
  if (holdRatesVat)
    return assumption(
      'KDV, tutarların içinde sayıldı. Üstündeyse tutarın başlığını “Matrah” yapıp dosyayı yeniden seçin.',
    );
  if (holdRatesVat !== null) return [];
  const areCostsRated = ratedRows(list).ofCosts.length > 0 && !taxes.isRateOfIncome;
  const { amount = -1, expenseAmount = -1 } = mapping;
  const ofKinds = kinds.filter(
    (one) => isByKinds && !isAdded(one) && taxed.some(({ kind }) => !one.kind || one.kind === kind),
  );
  return ask(
    ofKinds.length ? ofKinds : namedColumns(list, [amount, ...(areCostsRated ? [expenseAmount] : [])]),
    'Tutarların yanında yalnız KDV oranı var; KDV içlerinde mi üstlerinde mi, listeden anlaşılmıyor: üstlerine eklendi (toplam {toplam}: {sütunlar}).',
    'İçlerindeyse sütunun başlığına “KDV dahil” yazıp dosyayı yeniden seçin.',
    vatOfAll(taxed),
  );
}

export function vatInAmountsRemarks({ list, entries }: CountedList): Remark[] {
  const { rows, headerRow, headings, mapping, holdRatesVat, bookType } = list;
  const columns = [mapping.amount ?? -1, mapping.expenseAmount ?? -1];
  const withVat = columns.filter((column) => holdsVat(headings[column] ?? null));
  const taxed = entries.filter(({ vatMinor }) => vatMinor);
  const isProven =
    ((mapping.vatRate === undefined && taxed.filter(isWithin).length * 2 > taxed.length) ||
      (!holdRatesVat && hasNetBeside(rows, headerRow, entries))) &&
    !hasTotal(list, taxed);
  const isTold = isProven || withVat.length > 0;
  const open = isTold ? [] : openVat(list, entries);
  const own = asWritten(list)[headerRow] ?? [];
  // A sum that was added is that of all columns that hold theirs.
  const asNamedByUser = (column: number) =>
    (cellText(own[column]) ? [own[column]] : own.filter(holdsVat)).map((heading) => ({
      heading: cellText(heading),
    }));
  return [
    ...oddVats(list, entries),
    ...(isProven
      ? doubt(
          `Tutar sütunu KDV dahil görünüyor; KDV hariç tutarın sütununu seçin. Dosyada yoksa ${withVat.length ? '“KDV Oranı” sütunu ekleyip' : 'başlığına “KDV dahil” yazıp'} dosyayı yeniden seçin.`,
        )
      : []),
    // Simple taxation has no VAT of its own: what was paid is the cost.
    ...ask(
      isProven || holdRatesVat || bookType === 'basit_usul' ? [] : withVat.flatMap(asNamedByUser),
      'Tutar sütunu KDV dahil görünüyor: {sütunlar}.',
      'KDV hariç tutarın sütununu seçin. Dosyada yoksa “KDV Oranı” sütunu ekleyip dosyayı yeniden seçin.',
    ),
    ...vatOfRates(list, entries),
    ...ask(
      open.length ? namedColumns(list, [mapping.vat ?? -1]) : [],
      'Satışların KDV’si (toplam {toplam}: {sütunlar}) tutarlarının içinde mi üstünde mi, listeden anlaşılmıyor: üstünde sayıldı.',
      'İçindeyse tutarın başlığına “KDV dahil” yazıp dosyayı yeniden seçin.',
      vatOfAll(open),
    ),
  ];
}
