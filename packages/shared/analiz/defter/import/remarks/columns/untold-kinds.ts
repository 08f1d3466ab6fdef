// Rows whose words in the column of kinds don't tell whether they are income or costs.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { isReturnPaper } from '../../../../../sheets/paper-names.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { uncountedBy } from '../../../uncounted.ts';
import { numberIn } from '../../headings/cells.ts';
import type { BookList } from '../../list/book-list.ts';
import { minorOf } from '../../rows/entry-of-row.ts';
import type { Skipped } from '../../rows/read-rows.ts';
import { NO_KIND } from '../../rows/readable.ts';
import { ask, minorOfAll, type Remark } from '../remark.ts';

const ASKED =
  '“{sütunlar}” sütunundaki bazı sözler gelir mi gider mi olduğunu söylemiyor; o satırlar sayılmadı (toplam {toplam}).';
const ADVICE = 'Sayılmaları gerekiyorsa listede türlerini “Gelir” ya da “Gider” yapıp dosyayı yeniden seçin.';
/** Among invoices other papers are none, and moved money is neither. */
const NO_ENTRY = /\b(?:fatura|fis|makbuz|irsaliye|dekont|arsiv|siparis|teklif|transfer|virman)/;

export function untoldKindRemarks(list: BookList, skipped: readonly Skipped[]): Remark[] {
  // At -1 a row has no cell, so without a column of kinds the text is empty and no row counts as
  // lost.
  const { kind = -1, amount = -1 } = list.mapping;
  // A row is lost only if it was skipped for NO_KIND, has some text as its kind, has an amount
  // other than zero and isn't explained by isKnown. Rows skipped for other reasons give nothing
  // here.
  const lost = skipped.flatMap(({ rowNo, reason }) => {
    const row = list.rows[rowNo - 1] ?? [];
    const told = row[kind] ?? null;
    // A return paper may be named in any cell of the row; the other two tests look at the kind
    // alone.
    const isKnown = row.some(isReturnPaper) || uncountedBy(told) || NO_ENTRY.test(normalizeImportText(told));
    // Without abs, skipped rows of 250 and -250 would cancel out to 0; so they come to 500.
    const amountMinor = minorOf(numberIn(row, amount).abs());
    return reason === NO_KIND && cellText(told) && amountMinor && !isKnown ? [{ amountMinor }] : [];
  });
  const column = { heading: cellText(list.headings[kind]) };
  // Only questions carry isOfMonth, and they are copied rather than changed in place.
  return ask(lost.length ? [column] : [], ASKED, ADVICE, minorOfAll(lost)).map((remark) =>
    remark.as === 'question' ? { ...remark, question: { ...remark.question, isOfMonth: true } } : remark,
  );
}
