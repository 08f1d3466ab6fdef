// What rows leave open by themselves: whether their paper holds, and of which day they are.
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { cellIn } from '../../list/amounts.ts';
import { disputeReader } from '../../rows/row-meaning.ts';
import { askWhether, assumptionOf, count, type Remark, sumOfAll } from '../remark.ts';

const MOST_NAMED = 5;

export function rowStateRemarks({ list, entries }: CountedList): Remark[] {
  const { rows, headings, mapping, days } = list;
  const rowOf = ({ rowNo }: ImportedEntry): Row => rows[rowNo - 1] ?? [];
  const disputeOf = disputeReader(headings, mapping);
  const stateOf = (entry: ImportedEntry) => disputeOf(rowOf(entry));
  const undated = entries.filter((entry) => !cellText(cellIn(rowOf(entry), mapping, 'date')));
  return [
    ...askWhether(
      entries.filter((entry) => stateOf(entry) !== null),
      (some) =>
        `${count(some)} belge ya da iş durumuna göre geçerli olmayabilir, ama sayıldı (toplam ${sumOfAll(some)}): ${[...new Set(some.map((entry) => `“${stateOf(entry)}”`))].slice(0, MOST_NAMED).join(', ')}. Belge geçersiz ya da iş yapılmamış olabilir.`,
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
