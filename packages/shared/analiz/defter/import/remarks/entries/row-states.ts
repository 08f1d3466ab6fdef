// What rows leave open by themselves: whether their paper holds, and of which day they are.
import { monthEnd, monthOf } from '../../../../../dates/months.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../../entries.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { cellIn } from '../../list/amounts.ts';
import { areOwedMonthly, disputeReader } from '../../rows/row-meaning.ts';
import { askWhether, assumptionOf, count, type Remark, sumAndNames, sumOfAll } from '../remark.ts';

/**
 * Asks about rows whose own cells leave doubt: a state that may void the paper, or an income day
 * still to come. Missing days are told as assumptions instead. Each entry is led back to its sheet
 * row by its number, and the state is read there. An entry with a doubtful state is kept out of
 * the question on coming days, so these two do not name it twice.
 */
const MOST_NAMED = 5;

export function rowStateRemarks({ list, entries }: CountedList): Remark[] {
  const { rows, headings, mapping, days } = list;
  // An empty row stands in where the number leads nowhere, so the readers below get no undefined.
  const rowOf = ({ rowNo }: ImportedEntry): Row => rows[rowNo - 1] ?? [];
  const disputeOf = disputeReader(headings, mapping);
  const stateOf = (entry: ImportedEntry) => disputeOf(rowOf(entry));
  const { today } = list;
  const isOfMonth = ({ entryDate }: ImportedEntry) => entryDate === monthEnd(monthOf(entryDate));
  // Where each row is a month's its day is the last one, whenever it was earned. Coming months are asked about as such.
  const areDated = !areOwedMonthly(headings) && !entries.every(isOfMonth);
  // Only the rest of the current month counts here: with today the 10th of March, income of the
  // 20th is asked about and that of the 5th of April is not. Refunds, being negative, are left
  // out.
  const isToCome = (entry: ImportedEntry) =>
    areDated &&
    SALES_KINDS.includes(entry.kind) &&
    entry.amountMinor > 0 &&
    entry.entryDate > today &&
    monthOf(entry.entryDate) === monthOf(today) &&
    stateOf(entry) === null;
  const undated = entries.filter((entry) => !cellText(cellIn(rowOf(entry), mapping, 'date')));
  // The count and sum cover all doubtful entries, but their states are named once each and at most
  // five. A day taken from the row above is told only for rows that are not owed.
  return [
    ...askWhether(
      entries.filter((entry) => stateOf(entry) !== null),
      (some) =>
        `${count(some)} belge ya da iş durumuna göre geçerli olmayabilir, ama sayıldı (toplam ${sumOfAll(some)}): ${[...new Set(some.map((entry) => `“${stateOf(entry)}”`))].slice(0, MOST_NAMED).join(', ')}. Belge geçersiz ya da iş yapılmamış olabilir.`,
    ),
    ...askWhether(
      entries.filter(isToCome),
      (some) =>
        `${count(some)} gelirin günü daha gelmedi ${sumAndNames(some)}. Yapılmamış iş ve teslim edilmemiş mal gelir yazılmaz.`,
    ),
    ...assumptionOf(
      undated.filter((entry) => days.monthOwed(rowOf(entry))),
      (some) => `${count(some)} gelirin tahsil günü boş: ayının tahsil edilmemiş geliri sayıldı.`,
    ),
    ...assumptionOf(
      undated.filter((entry) => !days.isOwed(rowOf(entry)) && days.above(entry.rowNo - 1)),
      (some) => `${count(some)} kaydın günü yazmıyor; üstündeki satırın günü sayıldı.`,
    ),
  ];
}
