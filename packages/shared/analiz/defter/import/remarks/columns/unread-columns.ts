// What a list takes off its amounts, and columns that may belong to them and weren't read.
import { ZERO } from '../../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import { type CountedList, salesOf } from '../../judged/counted-list.ts';
import { namedColumns } from '../../list/book-list.ts';
import { discountsIn } from '../../orders/discounts.ts';
import { keptBackIn } from '../../orders/kept-back.ts';
import { isPartlyBack } from '../../orders/sold-orders.ts';
import { payoutIn } from '../../orders/taken-off.ts';
import { ask, count, type Remark, sumOfAll, warningOf } from '../remark.ts';

/** What was received and not sent back. */
export const receivedOf = ({ money, returned }: CountedList): ImportedEntry[] =>
  salesOf(money.plain).filter(({ rowNo }) => !returned.has(rowNo));

/** The columns that explain why less was paid out than was sold; what was taken off a purchase is in its price. */
export const chargesOf = (counted: CountedList): readonly number[] =>
  receivedOf(counted).length ? (payoutIn(counted.list.rows, counted.list.headerRow)?.parts ?? []) : [];

/**
 * Meant for normalized headings, with at most one word in front: "satis iade matrahi" and "iadeler
 * kdv" match, "iade tutari" doesn't.
 */
const RETURNED_BASE = /^(?:\w+ )?iade(?:si|ler|leri)? (?:matrah|kdv)/;

/** "Giderler" beside "Yakıt" and "Yevmiye" is what they come to, or they are what it is made of. */
function areCharged({ list: { below, mapping } }: CountedList, charged: readonly number[]): boolean {
  // An unmapped column becomes -1, where a row has no cell. A missing cell and one without a
  // readable number both count as zero.
  const numberIn = (row: Row, column = -1) => readNumber(row[column] ?? null).value ?? ZERO;
  // Every row has to agree exactly: charges of 100 and 200 beside costs of 300 pass, but a single
  // row with 301 makes the whole answer false. Without charges the sum is zero, which equals an
  // empty cost column, so keptBack checks charged.length beside this.
  return (
    mapping.expenseAmount !== undefined &&
    below.every((row) =>
      charged
        .reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO)
        .eq(numberIn(row, mapping.expenseAmount)),
    )
  );
}

/** Taxes and charges that were kept of the amounts, unless `isAsked` about already. */
function keptBack(
  counted: CountedList,
  discounted: number | undefined,
  isAsked: (heading: string) => boolean,
): Remark[] {
  const { list } = counted;
  const { rows, headerRow, headings, mapping, kinds, isByKinds } = list;
  const charged = chargesOf(counted);
  const isAllRead = areCharged(counted, charged);
  // May hold undefined where nothing is mapped or discounted; only column numbers are looked up in
  // it.
  const read = [...Object.values(mapping), discounted];
  // Charges that add up to the cost column are dropped together. Otherwise a charge is dropped
  // when it is mapped, when it is the discount, or when it is a base or VAT of returns, which
  // unreadColumnRemarks asks about by itself.
  const unread = charged.filter(
    (column) =>
      !isAllRead && !read.includes(column) && !RETURNED_BASE.test(normalizeImportText(headings[column])),
  );
  const isOfBothSides = isByKinds && kinds.some(({ kind }) => kind);
  // One column with a kind of its own is enough to skip this search. The last argument is true
  // when no sale is left after the returned ones are taken out.
  const kept =
    isOfBothSides || (charged.length && isAllRead)
      ? []
      : keptBackIn(rows, headerRow, mapping, !receivedOf(counted).length);
  // Both searches may find the same column, and the set keeps its name once. Columns are told
  // apart by heading text from here on, so two with the same heading are asked about as one.
  const names = new Set([...kept, ...unread.map((column) => cellText(headings[column]))]);
  const isCounted = (heading: string) => isByKinds && kinds.some((one) => one.heading === heading);
  return ask(
    [...names].filter((heading) => !isCounted(heading) && !isAsked(heading)).map((heading) => ({ heading })),
    'Vergi ya da kesinti sütunları okunmadı: {sütunlar}.',
    'KDV, stopaj ya da tevkifatsa o alan için bu sütunu seçin; giderse ayrıca yazın.',
  );
}

/** `asked` are columns about which another question is asked. */
export function unreadColumnRemarks(counted: CountedList, asked: readonly { heading: string }[]): Remark[] {
  const { list } = counted;
  const { rows, headerRow, headings, below, mapping, kinds, isByKinds } = list;
  // An isInAmount of null is the undecided answer and the only one that leads to a question; no
  // discounts at all gives undefined, which doesn't.
  const discounts = discountsIn(rows, headerRow, mapping);
  const areReturnsRead = isByKinds && kinds.some(({ isReturned }) => isReturned);
  // rowNo counts from 1, so its row is at rowNo - 1. Amounts of zero or less stay out of the total
  // that the warning gives.
  const partlyBack = receivedOf(counted).filter(
    ({ rowNo, amountMinor }) => amountMinor > 0 && rows[rowNo - 1]?.some(isPartlyBack),
  );
  // One figure above zero is enough; a column of returns that is empty or all zeros raises no
  // question. The index is wrapped in an array so that column 0 isn't lost as a falsy value.
  const sentBack = headings.flatMap((heading, at) =>
    RETURNED_BASE.test(normalizeImportText(heading)) &&
    below.some((row) => readNumber(row[at] ?? null).value?.gt(0))
      ? [at]
      : [],
  );
  // The warning about partly returned orders is given only when neither a discount column nor a
  // kind for returns was found, since either may already tell the amount. keptBack is handed the
  // discount column and the headings asked about elsewhere, so that no column is asked about
  // twice.
  return [
    ...ask(
      discounts?.isInAmount === null && !areReturnsRead ? [discounts] : [],
      '“{sütunlar}” sütunu okunmadı: tutarlardan düşülmüş olup olmadığı listeden anlaşılmıyor.',
      'Düşülmemişse kalan tutarın sütununu ekleyip dosyayı yeniden seçin.',
    ),
    ...warningOf(
      discounts || areReturnsRead ? [] : partlyBack,
      (some) =>
        `${count(some)} siparişin bir kısmı iade edilmiş, ama ne kadarı listede yazmıyor: hepsi satış sayıldı (toplam ${sumOfAll(some)}). İade edilen tutarı satıştan iade olarak ayrıca ekleyin.`,
    ),
    ...keptBack(counted, discounts?.column, (heading) => asked.some((one) => one.heading === heading)),
    ...ask(
      namedColumns(list, sentBack),
      'İade sütunları okunmadı: {sütunlar}.',
      'Tutarlar iadeler düşülmeden yazılmışsa iadeleri düşüp dosyayı yeniden seçin.',
    ),
  ];
}
