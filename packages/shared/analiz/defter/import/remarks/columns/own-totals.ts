// What the list itself adds up, in its rows and below them, against what was read of it.

import { sumMinor } from '../../../../../money/minor.ts';
import { totalDoubts } from '../../../../../sheets/list-total.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../../../../text/display.ts';
import { BOOK_ENTRY_KINDS, type BookEntryKind, SALES_KINDS, SPENDING_KINDS } from '../../../entries.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import type { BookList } from '../../list/book-list.ts';
import { OWED_DUES } from '../../owed/dues-owed.ts';
import { cancellationOf } from '../../rows/row-meaning.ts';
import { rowsWithOtherTotal } from '../../rows/row-totals.ts';
import { isTaxedBase } from '../../vat/billed.ts';
import { mistypedTotals } from '../../vat/mistyped-totals.ts';
import { isLessToPay } from '../../withheld/withheld-vat.ts';
import { assumptionOf, count, doubt, doubtOf, namesOfSome, type Remark, rowOfFirst } from '../remark.ts';

/** The list as its user has it, where its rows are still the same. */
export const asWritten = ({ given, rows }: BookList): BookList['rows'] =>
  given?.length === rows.length ? given : rows;

/** Each column of amounts with what was read of it; the expenses' own ones have those of their entries. */
function totalledColumns(
  entries: readonly ImportedEntry[],
  { amount, vat, expenseAmount, expenseVat }: BookList['mapping'],
) {
  // Gives no entry for a column that wasn't chosen, so the caller can spread all four results
  // without testing them. Entries of other kinds are left out, or a cost would be held against the
  // total of the sales.
  const columnOf = (column: number | undefined, field: 'amount' | 'vat', kinds: readonly BookEntryKind[]) => {
    if (column === undefined) return [];
    const own = entries.filter(({ kind }) => kinds.includes(kind));
    // The keys are indexes into `rows`, one less than `rowNo`: the entry of row 5 is found under
    // 4.
    const amountsOf = (key: 'amount' | 'vat') =>
      new Map(own.map((entry) => [entry.rowNo - 1, entry[`${key}Minor`]] as const));
    // An amount column takes its entries' VAT along as `taxes`; a VAT column is compared by
    // itself.
    return field === 'amount'
      ? [{ label: 'tutar', column, amounts: amountsOf('amount'), taxes: amountsOf('vat') }]
      : [{ label: 'KDV', column, amounts: amountsOf('vat') }];
  };
  // Without a column for expenses the other one holds both sides, so entries of all kinds belong
  // to it; with one it keeps the sales alone. This is decided separately for amounts and for VAT:
  // a list with two amount columns and one VAT column splits the first and not the second.
  const kindsBeside = (other: number | undefined) => (other === undefined ? BOOK_ENTRY_KINDS : SALES_KINDS);
  return [
    ...columnOf(amount, 'amount', kindsBeside(expenseAmount)),
    ...columnOf(expenseAmount, 'amount', SPENDING_KINDS),
    ...columnOf(vat, 'vat', kindsBeside(expenseVat)),
    ...columnOf(expenseVat, 'vat', SPENDING_KINDS),
  ];
}

/** A program's total may have cancelled documents or not. */
function againstTotals({ rows, headerRow, mapping }: BookList, entries: readonly ImportedEntry[]): Remark[] {
  const columns = totalledColumns(entries, mapping);
  // Cancelled rows are emptied instead of removed. Removing them would shift the rows below, and
  // the indexes in `columns` would point to the wrong ones.
  const live = rows.map((row) => (cancellationOf(row, mapping) ? [] : row));
  const doubts = totalDoubts(rows, headerRow, columns);
  // A doubt is told if the totals disagree both with the cancelled rows and without them; agreeing
  // in one of the two ways is enough for silence. The texts come from the check with all rows.
  return doubts.length && totalDoubts(live, headerRow, columns).length
    ? doubts.flatMap((text) => doubt(`${text} Dosyadan satır sildiyseniz fark ondan olabilir.`))
    : [];
}

/**
 * Holds each row's own total against what was read of that row, then tries to name the column that
 * explains the gap.
 */
function againstRowTotals(list: BookList, entries: readonly ImportedEntry[]): Remark[] {
  const { rows, headerRow, headings, mapping, kinds, isByKinds } = list;
  // What a flat still owes is in the total that it was asked for.
  if (list.livesOfDues && headings.includes(OWED_DUES)) return [];
  // Columns by kind count beside the mapping just where the list is read by kinds; otherwise there
  // are none to add.
  const counted = isByKinds ? kinds : [];
  const others = rowsWithOtherTotal(rows, headerRow, entries, counted);
  if (!others.length) return [];
  const used = Object.values(mapping);
  // Tries the unused columns one after another as if they had been counted and takes the first
  // with which no row disagrees any more. With 100 read, 20 VAT and a total of 150, a column
  // holding 30 would explain that row, but it has to fit all the others as well.
  const missing = headings.find(
    (heading, column) =>
      cellText(heading) &&
      !used.includes(column) &&
      !rowsWithOtherTotal(rows, headerRow, entries, counted, column).length,
  );
  // If no single column closes the gap everywhere, the text names the possible causes and no
  // column.
  const why =
    missing === undefined
      ? 'bir sütun okunmamış ya da iki kez sayılmış olabilir.'
      : `“${cellText(missing)}” sayılmadı. Başlığına gelirse “geliri”, giderse “gideri”, KDV’siz satış ya da alışsa “KDV’siz” ekleyip dosyayı yeniden seçin.`;
  return doubt(
    `${count(others)} satırda (ilki ${formatInteger(others[0] ?? 0)}. satır) “Toplam” sütunu okunan tutarları tutmuyor: ${why}`,
  );
}

/** What counts by a bill's total alone, where neither its VAT nor the law's shares prove it. */
function countedByTotals(entries: readonly ImportedEntry[]): Remark[] {
  // Compares sizes without their signs, so a return is treated like a bill: 1.050 counted for
  // 1.000 listed gives 50, and -1.050 for -1.000 gives 50 too. An entry without `asListed` gives 0
  // and falls into neither group below.
  const moreIn = ({ asListed, amountMinor }: ImportedEntry) =>
    asListed ? Math.abs(amountMinor) - Math.abs(asListed.amountMinor) : 0;
  // Entries whose difference is explained by `besides`, or whose amount and VAT fit together at
  // the entry's date, need no remark. Signs are dropped here as well, so that returns are tested
  // like sales.
  const unproven = entries.filter(
    ({ besides, amountMinor, vatMinor, entryDate }) =>
      !besides && !isTaxedBase(Math.abs(amountMinor), Math.abs(vatMinor), entryDate),
  );
  // Adds up the differences and not the whole amounts, since just the difference was assumed.
  const named = (some: readonly ImportedEntry[]) =>
    `${formatMoneyMinor(sumMinor(some.map((entry) => Math.abs(moreIn(entry)))))}: ${namesOfSome(some)}`;
  // These are told as assumptions because the difference is already in the counted amount; in
  // `openTotals` it was left out, so the user gets a doubt there.
  return [
    ...assumptionOf(
      unproven.filter((entry) => moreIn(entry) > 0),
      (some) =>
        `Fatura toplamlarında tutar ile KDV’den başka ne varsa (harç, vergi, katkı payı) gider sayıldı (toplam ${named(some)}). Eski borç ya da depozitoysa gider değildir.`,
    ),
    ...assumptionOf(
      unproven.filter((entry) => moreIn(entry) < 0),
      (some) =>
        `Fatura toplamlarının tutar ile KDV’den az olan kısmı indirim sayıldı (toplam ${named(some)}).`,
    ),
  ];
}

/** What a bill's total has in it beside its amount and its VAT, or lacks of them, and neither the law nor the list tells. */
function openTotals({ rows, headings, mapping }: BookList, entries: readonly ImportedEntry[]): Remark[] {
  // Above zero the bill's total has more in it than amount and VAT, below zero it has less. Zero
  // stands for entries with nothing open.
  const openIn = ({ asListed }: ImportedEntry) => asListed?.openMinor ?? 0;
  // Multiplying by the sign lets one test serve both directions: 500 with 1 and -500 with -1 pass,
  // while 0 passes with neither. Rows where less is to be paid because of withheld VAT are left
  // out, as their gap has a known cause.
  const openOn = (sign: number) =>
    entries.filter(
      (entry) => openIn(entry) * sign > 0 && !isLessToPay(rows[entry.rowNo - 1] ?? [], headings, mapping),
    );
  // Sizes are added without their signs, so two shortfalls of -500 and -300 are shown as 800 and
  // not as a negative sum.
  const named = (some: readonly ImportedEntry[]) =>
    `${formatMoneyMinor(sumMinor(some.map((entry) => Math.abs(openIn(entry)))))}: ${namesOfSome(some)}`;
  // In both cases the entry's amount stays as it was read; the texts say when that is right and
  // what to change in the file when it isn't.
  return [
    ...doubtOf(
      openOn(1),
      (some) =>
        `${count(some)} satışın toplamında (${rowOfFirst(some)}) tutarı ile KDV’sinden başka para var, gelir sayılmadı (toplam ${named(some)}). Başkası adına alındıysa (harç, depozito) doğrudur; KDV’siz satıldıysa dosyada tutara ekleyip yeniden seçin.`,
    ),
    ...doubtOf(
      openOn(-1),
      (some) =>
        `${count(some)} faturanın toplamı (${rowOfFirst(some)}) tutarı ile KDV’sinden az, tutarın hepsi sayıldı (fark ${named(some)}). Önceden ödendiyse doğrudur; indirimse dosyada tutardan düşüp yeniden seçin.`,
    ),
  ];
}

/**
 * Goes from single bills to rows and then to the totals below the list. Mistyped totals are sought
 * in the rows as written, so that what is told matches what the user sees in his file.
 */
export const ownTotalRemarks = ({ list, entries }: CountedList): Remark[] => [
  ...openTotals(list, entries),
  ...countedByTotals(entries),
  ...againstRowTotals(list, entries),
  ...mistypedTotals(asWritten(list), list.headerRow).flatMap(doubt),
  ...againstTotals(list, entries),
];
