// Columns that are never more than what their rows brought, and so count as parts of it though no figure proves them.
import { namesTotal } from '../../../../../sheets/list-total.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { MAYBE_WITHIN } from '../../headings/proven-parts.ts';
import type { BookList } from '../../list/book-list.ts';
import { ask, type Remark } from '../remark.ts';
import { sumIn } from '../told/column-sums.ts';
import { asWritten } from './own-totals.ts';

export function withinTurnoverRemarks(list: BookList): Remark[] {
  const { headings, headerRow } = list;
  const [names = [], ...below] = asWritten(list).slice(headerRow);
  const within = headings.flatMap((heading, column) =>
    heading === MAYBE_WITHIN ? [{ column, heading: cellText(names[column]) }] : [],
  );
  return ask(
    within,
    'Günün toplamını hiç aşmayan sütunlar onun içinde sayıldı (toplam {toplam}): {sütunlar}.',
    'Giderse başlığına “gideri” ekleyip, toplamda olmayan bir gelirse toplamın başlığını “Nakit Satış” yapıp dosyayı yeniden seçin.',
    sumIn(
      below.filter((row) => !row.some(namesTotal)),
      within,
    ),
  );
}
